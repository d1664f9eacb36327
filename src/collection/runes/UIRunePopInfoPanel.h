#pragma once

#include "collection/runes/RuneCells.h"
#include "collection/runes/RuneChanges.h"

namespace kelmor
{

inline Message<> EnableMutiSelect_{"EnableMutiSelect"}; // the player wants to select several

Text RuneName(const UIRuneItemInfo& rune);
Text RuneDescription(const UIRuneItemInfo& rune);           // its slot, values, what the next rank adds, and its set
std::string SetLines(const std::vector<proto::Rune>& worn); // the bonuses of complete sets, as a finished text

// A rune with all details, also of another player. Also used as tool-tip.
class UIRuneTips : public Component
{
    COMPONENT(UIRuneTips)
    Ref<UIRuneListItem> runeItemValue;
    Ref<UILabel> runeName, statsInfo, setStat2;
    void Show(const UIRuneRow& row);

protected:
    bool m_tellsSlot = true;
};

// One of the player's runes, with its effect on a hero and buttons for what can be done with it. The template chooses the
// buttons.
//     runeInfo->Show(m_rune, hero.id);
class UIRunePopInfoPanel : public UIRuneTips
{
    COMPONENT(UIRunePopInfoPanel)
    Ref<UILabel> labelPowerChange;
    Rows<UIRuneChangeItem> statGrid; // stats that it would change
    Ref<UIAmount> sellValue;
    Ref<UIButton> btnUse, btnRemove, btnUpgrade, btnSell, btnSelect, btnCheckBox;

    // Shows a rune from the bag, or worn by this hero. Without a hero, the player chooses one for the rune. Hides if there is
    // no such rune.
    void Show(int rune, std::string_view heroId = {});

protected:
    void Created() override
    {
        statGrid->SetRoom({244, 132});
        statGrid->gap = 2; // leaves room for four lines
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
