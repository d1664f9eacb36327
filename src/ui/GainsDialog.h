#pragma once

#include "engine/ui/UIRows.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"
#include "ui/stage/ChestOpenViewer.h"

namespace kelmor
{

// What the player has received: see ShowGains. What a mission keeps for its best lies in a chest, which opens first.
class DialogGameThingGainsNew : public Dialog<UIGameThingGainsSnapshot>
{
    COMPONENT(DialogGameThingGainsNew)
    static constexpr int REWARD_ITEM_MAX = 99;
    Ref<UILabel> titleValue, descTitle, descValue;
    Ref<ChestOpenViewer> displayViewer;
    Rows<UIThingCell> rewards;
    Ref<UILabel> labelRelicInfo;
    Ref<UIButton> btnOkay;

protected:
    void Created() override { displayViewer->SetSize({520, 400}); }
    void Fill(const UIGameThingGainsSnapshot& gains) override;

private:
    Process OpenChest();
    void ShowRewards(bool areShown);
    void Okay();
};

} // namespace kelmor
