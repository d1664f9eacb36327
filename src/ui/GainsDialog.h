#pragma once

#include "engine/ui/UIRows.h"
#include "ui/Dialog.h"
#include "ui/UIReportLabelControl.h"
#include "ui/UIThingCell.h"
#include "ui/stage/ChestOpenViewer.h"

namespace kelmor
{

// A reward in the list. After it has appeared, it counts up to the player's new amount.
struct Gain
{
    Thing thing;
    bool isThere = false;
};

class UIGainCell : public UIWidget
{
    COMPONENT(UIGainCell)
    Ref<UIThingCell> item;
    Ref<UIReportLabelControl> total; // with the limit
    UIGainCell() { SetSize({156, 238}); }
    bool Show(const Gain& gain);
    const Thing& Shown() const { return item->Shown(); }

private:
    Process Count(Thing thing);
    Process m_count;
    std::string m_counted; // the thing whose amount is shown
};

// Shows what the player has received, one thing after another: see ShowGains. Special rewards of missions are in a chest, which
// opens first.
class DialogGameThingGainsNew : public Dialog<UIGameThingGainsSnapshot>
{
    COMPONENT(DialogGameThingGainsNew)
    static constexpr int REWARD_ITEM_MAX = 99;
    Ref<UILabel> titleValue, descTitle, descValue;
    Ref<ChestOpenViewer> displayViewer;
    Rows<UIGainCell> rewards;
    Ref<UILabel> labelRelicInfo;
    Ref<UIButton> btnOkay;
    void OnBackKey() override { Okay(); }

protected:
    void Created() override { displayViewer->SetSize({520, 400}); }
    void Fill(const UIGameThingGainsSnapshot& gains) override;

private:
    Process OpenChest();
    Process SkipChest();
    void ShowRewards(bool areShown);
    Process HandOut();
    void Okay(); // while the chest is closed, opens it at once
    int m_openings = 0;
    Process m_chest;
};

} // namespace kelmor
