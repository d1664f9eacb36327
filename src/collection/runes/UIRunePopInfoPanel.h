#pragma once

#include "collection/runes/RuneCells.h"
#include "collection/runes/RuneChanges.h"

namespace kelmor
{

inline Message<> EnableMutiSelect_{"EnableMutiSelect"}; // the player wants to choose several

Text RuneName(const UIRuneItemInfo& rune);
std::string SetLines(const std::vector<proto::Rune>& worn); // what complete sets bring, ready to be shown

// One rune in full, whoever owns it; also its tool-tip.
class UIRuneTips : public Component
{
    COMPONENT(UIRuneTips)
    Ref<UIRuneListItem> runeItemValue;
    Ref<UILabel> runeName, statsInfo, setStat2;
    void Show(const UIRuneRow& row);
};

// One of the player's own, what it would do to a hero, and what can be done with it. Which buttons there are, the layout says.
//     runeInfo->Show(m_rune, hero.id);
class UIRunePopInfoPanel : public UIRuneTips
{
    COMPONENT(UIRunePopInfoPanel)
    Ref<UILabel> labelPowerChange;
    Rows<UIRuneChangeItem> statGrid; // what it would change
    Ref<UIAmount> sellValue;
    Ref<UIButton> btnUse, btnRemove, btnUpgrade, btnSell, btnSelect, btnCheckBox;

    // In the bag, or worn by this hero, who may put it on; without one the player chooses whom. Another number: it hides.
    void Show(int rune, std::string_view heroId = {});

protected:
    void Created() override
    {
        statGrid->SetRoom({244, 156});
        statGrid->gap = 2; // four lines
    }

private:
    void ShowChanges(const proto::Rune& rune);
    Process Use();
    Process Remove();
    void Upgrade();
    void Sell();
    void Select() { SendUp(EnableMutiSelect_); }
    void SetFavorite();

    int m_rune = 0;
    std::string m_hero;
};

} // namespace kelmor
