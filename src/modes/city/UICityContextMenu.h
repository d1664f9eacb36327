#pragma once

#include "config/Timers.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "modes/city/ICityInfoProvider.h"
#include "ui/ScreenAdapter.h"

#include <optional>

namespace kelmor
{

// Sent by a button to its menu, with the button's `message`.
inline Message<std::string> OnMenuButtonClick_{"OnMenuButtonClick"};

class UICityContextMenuButton : public UIButton
{
    COMPONENT(UICityContextMenuButton)
    Ref<UISprite> icon;
    Ref<UILabel> label;
    std::string message;

private:
    void Tapped() override { SendUp(OnMenuButtonClick_, message); }
};

class UICityContextMenuButtonBattle : public UICityContextMenuButton
{
    COMPONENT(UICityContextMenuButtonBattle)
    Ref<UILabel> notification;
    void SetBattleNum(int count);
};

// Finishes a construction at once for gems.
class UICityContextMenuButtonFinish : public UICityContextMenuButton
{
    COMPONENT(UICityContextMenuButtonFinish)
    Ref<UILabel> labelCost;
    void SetFinishCost(int cost) { labelCost->SetText(std::to_string(cost)); }
};

class UICityContextMenuButtonTrain : public UICityContextMenuButton
{
    COMPONENT(UICityContextMenuButtonTrain)
    Ref<UILabel> labelTime;
    void SetTrainingTimeRemaining(float seconds);
    void SetTimeVisible(bool visible) { labelTime->GetObject().SetActive(visible); }

protected:
    void Update() override;

private:
    void WriteTime();
    std::optional<GameTimer> m_timer;
};

// The buttons of the city's screen. Also opens the selected building.
class UICityContextMenu : public FollowsScreen
{
    COMPONENT(UICityContextMenu)
public:
    Ref<UICityContextMenuButtonBattle> buttonBattle;
    Ref<UICityContextMenuButton> buttonSiege;
    Ref<UIButton> buttonGuideBuildings;

    void SetInfoProvider(ICityInfoProvider* provider) { m_infoProvider = provider; }
    // Sets the selected building, and opens it unless this is only an update.
    void SetContext(proto::BuildingType building, bool isUpdate, const std::string& context);

private:
    void Fit() override;
    void GuideBuildings();
    void OnMenuButtonClick(const std::string& message);
    void Enter(const std::string& context);
    void EnterBattle();
    void EnterSiege();

    Ref<ICityInfoProvider> m_infoProvider;
    proto::BuildingType m_selectedBuilding = proto::BUILDING_NONE;
};

} // namespace kelmor
