#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "modes/city/ICityInfoProvider.h"

namespace kelmor
{

// A button's command, to the menu it belongs to.
inline Message<std::string> OnMenuButtonClick_{"OnMenuButtonClick"};

class UICityContextMenuButton : public UIButton
{
    COMPONENT(UICityContextMenuButton)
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

// The city's own buttons, and the way into the building that was chosen.
class UICityContextMenu : public Component
{
    COMPONENT(UICityContextMenu)
public:
    Ref<UICityContextMenuButtonBattle> buttonBattle;
    Ref<UICityContextMenuButton> buttonSiege;
    Ref<UIButton> buttonGuideBuildings;

    void SetInfoProvider(ICityInfoProvider* provider) { m_infoProvider = provider; }
    // What is chosen now; an update opens nothing.
    void SetContext(proto::BuildingType building, bool isUpdate, const std::string& context);

protected:
    void Enabled() override;

private:
    void Fit();
    void GuideBuildings();
    void OnMenuButtonClick(const std::string& message);
    void Enter(const std::string& context);
    void EnterBattle();
    void EnterSiege();

    Ref<ICityInfoProvider> m_infoProvider;
    proto::BuildingType m_selectedBuilding = proto::BUILDING_NONE;
};

} // namespace kelmor
