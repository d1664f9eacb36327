#pragma once

#include "collection/runes/RuneCells.h"
#include "engine/ui/UIButton.h"
#include "ui/Dialog.h"

namespace kelmor
{

// ---- selling

// Asks the player and sells the runes, from the bag or worn by this hero. True if they were sold.
Outcome<bool> SellRunes(std::vector<int> runes, std::string_view heroId = {}, const std::string& context = "");

struct UIRuneSellInfo
{
    std::vector<UIRuneRow> runes;
    std::string hero;
};
class UIRuneSellConfirmPanel : public Dialog<UIRuneSellInfo>
{
    COMPONENT(UIRuneSellConfirmPanel)
    Ref<UILabel> labelTitle, sellItemName;
    Rows<UIRuneListItem> items;
    Ref<UIAmount> labelPrice;
    Ref<UIButton> btnConfirm, btnClose;

protected:
    void Created() override;
    void Fill(const UIRuneSellInfo& info) override;

private:
    Process Confirm();
};

// ---- upgrading, and binding to a hero

struct UIRuneUpgradeInfo
{
    int rune = 0;
    std::string hero; // the hero that wears it, or whose screen shows it
};

// An attribute with its value and the bonuses of the next rank and of binding.
struct UIRuneStatRow
{
    UIRuneStatsInfo stat;
    bool canRoll = false;
};
inline Message<int> RollRuneStat_{"RollRuneStat"}; // the attribute's index
class UIRuneStatItem : public Component
{
    COMPONENT(UIRuneStatItem)
    Ref<UILabel> name, value, upgradeValue;
    Ref<UIButton> rollStat;
    bool Show(const UIRuneStatRow& row);

private:
    void Roll() { SendUp(RollRuneStat_, m_index); }
    int m_index = 0;
};

class UIRuneUpgradeConfirmPanel : public Dialog<UIRuneUpgradeInfo>
{
    COMPONENT(UIRuneUpgradeConfirmPanel)
    Ref<UIRuneListItem> runeItemValue;
    Ref<UILabel> runeName, cappedLabel;
    Rows<UIRuneStatItem> stats;
    Ref<UIProgress> upgradeProgressBar;
    Ref<UIAmount> upgradeValue;
    Ref<UIButton> btnUpgrade, btnBindRune, btnUnBuind, btnClose;
    float progressAnimationTime = 0.4f; // seconds

protected:
    void Created() override;
    void Fill(const UIRuneUpgradeInfo& info) override;

private:
    void Changed(int) // new values are shown when the bar is full
    {
        if (!m_flash.IsRunning()) Refresh();
    }
    void Refresh();
    void Upgrade();
    Process Bind();
    Process Unbind();
    void Roll(const int& index);
    Process PlayFlashEffect();

    Process m_flash;
};

} // namespace kelmor
