#pragma once

#include "engine/ui/UIRows.h"
#include "modes/festival/SpecialEventMgr.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIPortrait.h"
#include "ui/UIThingCell.h"
#include "ui/stage/UISceneView.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// The running festival, or the last one.
struct UISpecialEventInfo
{
    std::string ending; // id in the sheet "EndingEvent"; empty while the festival runs
};
// The festival's building as it is now; hidden if nothing is on or being prepared.
class UIFestivalBuilding : public UISceneView
{
    PLAIN_COMPONENT(UIFestivalBuilding)
    void Show(EventAreaBuildingState state);
};

class GameDialogSpecialEvent : public Dialog<UISpecialEventInfo>
{
    COMPONENT(GameDialogSpecialEvent)
    Ref<UILabel> labelTitle, content;
    Ref<UIFestivalBuilding> building;
    Ref<UIStage> previewTexture;
    Ref<UIButton> buttonEvent, buttonClose;

protected:
    void Created() override;
    void Fill(const UISpecialEventInfo& info) override;

private:
    void AreaChanged();
    void Go();
    void Leave() { Reply(true); }
};

// A boss of the festival.
struct UIEventBossInfo
{
    int tier = 0;
    std::string name;
    const std::string& Key() const { return name; }
};
class UIEventBossItem : public UIWidget
{
    COMPONENT(UIEventBossItem)
    Ref<UIPortrait> icon;
    Ref<UILabel> labelName, labelDesc, labelTier;
    Ref<UIButton> btnAttack;
    bool Show(const UIEventBossInfo& boss);

private:
    void Attack();
    void Draw(Canvas& canvas, const Rect& area) const override;
    std::string m_name;
};

// The festival's screen, with its currency, store and bosses.
class GameScreenEvent : public ProviderScreen<SpecialEventMgr>
{
    COMPONENT(GameScreenEvent)
    Ref<UILabel> labelTitle;
    Ref<UIAmount> panelEventCurrency;
    Ref<UIGameResourcePanel> resPanel;
    Rows<UIEventBossItem> bosses;
    Ref<UIButton> buttonClose, buttonShop;

protected:
    void Attach(SpecialEventMgr& event) override;
    void Fill(SpecialEventMgr& event) override;

private:
    void OpenShop();
};

} // namespace kelmor
