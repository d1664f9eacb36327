#pragma once

#include "engine/ui/UIRows.h"
#include "ui/Dialog.h"
#include "ui/UIReportLabelControl.h"
#include "ui/UIThingCell.h"
#include "ui/stage/ChestOpenViewer.h"

namespace kelmor
{

// A reward in its place. Once it has come it counts up to what the player has of it now.
struct Gain
{
    Thing thing;
    bool isThere = false;
};

class UIGainCell : public UIWidget
{
    COMPONENT(UIGainCell)
    Ref<UIThingCell> item;
    Ref<UIReportLabelControl> total; // and how many there can be
    UIGainCell() { SetSize({156, 238}); }
    bool Show(const Gain& gain);
    const Thing& Shown() const { return item->Shown(); }

private:
    Process Count(Thing thing);
    Process m_count;
    std::string m_counted; // whose amount it tells
};

// What the player has received, one after the other: see ShowGains. What a mission keeps for its best lies in a chest, which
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

protected:
    void Created() override { displayViewer->SetSize({520, 400}); }
    void Fill(const UIGameThingGainsSnapshot& gains) override;

private:
    Process OpenChest();
    void ShowRewards(bool areShown);
    Process HandOut();
    int m_openings = 0;
    void Okay();
};

} // namespace kelmor
