#pragma once

#include "collection/runes/RuneCells.h"

namespace kelmor
{

inline Message<> EnableMutiSelect_{"EnableMutiSelect"}; // the player wants to choose several

// One rune in full, what it would do to a hero, and what can be done with it. Which buttons there are, the layout says.
//     runeInfo->Show(m_rune, hero.id);
class UIRunePopInfoPanel : public Component
{
    COMPONENT(UIRunePopInfoPanel)
    Ref<UIRuneListItem> runeItemValue;
    Ref<UILabel> runeName, setStat2, stats, labelPowerChange, labelChanges;
    Ref<UIAmount> sellValue;
    Ref<UIButton> btnUse, btnRemove, btnUpgrade, btnSell, btnSelect, btnCheckBox;

    // In the bag, or worn by this hero, who may put it on; without one the player chooses whom. Another number: it hides.
    void Show(int rune, std::string_view heroId = {});

private:
    void Fill(const proto::Rune& rune);
    void Use();
    Process Remove();
    void Upgrade();
    void Sell();
    void Select() { SendUp(EnableMutiSelect_); }
    void SetFavorite();

    int m_rune = 0;
    std::string m_hero;
};

Text RuneName(const UIRuneItemInfo& rune);

// The tool-tip of a rune.
class UIRuneTips : public Component
{
    COMPONENT(UIRuneTips)
    Ref<UIRuneListItem> runeItemValue;
    Ref<UILabel> runeName, stats, setStat2;
    void Show(const UIRuneRow& row);
};

} // namespace kelmor
