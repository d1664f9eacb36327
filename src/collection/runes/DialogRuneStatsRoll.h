#pragma once

#include "collection/runes/RuneViews.h"
#include "engine/ui/UIRows.h"
#include "net/Pending.h"
#include "player/Price.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// An additional attribute of a bound rune that can be rolled again.
struct UIRuneStatRollInfo
{
    int rune = 0, index = 0;
    std::string hero;
};
bool CanRoll(const UIRuneItemInfo& rune, const UIRuneStatsInfo& stat);

// A possible result, for example "Armour 4 - 25".
class UIRuneOutcomeItem : public UILabel
{
    PLAIN_COMPONENT(UIRuneOutcomeItem)
    UIRuneOutcomeItem();
    bool Show(const std::string& line);
};

// Only rolls for gems can improve the attribute. The player sees the result and accepts or declines it.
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
    void OnBackKey() override // a result that has been paid for can't be skipped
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
