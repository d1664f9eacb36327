#pragma once

#include "collection/runes/RuneViews.h"
#include "engine/ui/UIRows.h"
#include "net/Pending.h"
#include "player/Price.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// One further attribute of a bound rune, to be rolled anew.
struct UIRuneStatRollInfo
{
    int rune = 0, index = 0;
    std::string hero;
};
bool CanRoll(const UIRuneItemInfo& rune, const UIRuneStatsInfo& stat);

// What may become of it: "Armour 4 - 25".
class UIRuneOutcomeItem : public UILabel
{
    PLAIN_COMPONENT(UIRuneOutcomeItem)
    UIRuneOutcomeItem();
    bool Show(const std::string& line);
};

// For gold it can't become better than it was, for gems it can. The player sees what has come, and takes it or leaves it.
class DialogRuneStatsRoll : public Dialog<UIRuneStatRollInfo>
{
    COMPONENT(DialogRuneStatsRoll)
    Ref<UILabel> labelMainTitle, labelMainDesc;
    Rows<UIRuneOutcomeItem> goldGrid, gemGrid;
    Ref<UIAmount> goldCostLabel, gemCostLabel;
    Ref<UIButton> btnGoldRoll, btnGemRoll, btnNoticfication, btnClose;

protected:
    void Created() override;
    void Fill(const UIRuneStatRollInfo& info) override;
    void OnBackKey() override // what is paid is looked at
    {
        if (!m_roll.IsBusy()) Close();
    }

private:
    std::vector<std::string> Outcomes(const proto::RuneAttr& attribute, bool useGem) const;
    void RollForGold() { Roll(false); }
    void RollForGems() { Roll(true); }
    Process Roll(bool useGem);
    void Explain();
    Pending m_roll;
};

} // namespace kelmor
