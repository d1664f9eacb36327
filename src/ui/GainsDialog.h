#pragma once

#include "engine/ui/UIRows.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// What the player has received: see ShowGains.
class DialogGameThingGainsNew : public Dialog<UIGameThingGainsSnapshot>
{
    COMPONENT(DialogGameThingGainsNew)
    static constexpr int REWARD_ITEM_MAX = 99;
    Ref<UILabel> titleValue, descTitle, descValue, labelRelicInfo;
    Rows<UIThingCell> rewards;
    Ref<UIButton> btnOkay;

protected:
    void Fill(const UIGameThingGainsSnapshot& gains) override;

private:
    void Okay() { Reply(true); }
};

} // namespace kelmor
