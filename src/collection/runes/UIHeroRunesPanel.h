#pragma once

#include "collection/heroes/HeroMgr.h"
#include "collection/runes/UIRunePopInfoPanel.h"
#include "net/Pending.h"

namespace kelmor
{

inline Message<UIHeroPromotedInfo> OnRunesChanged_{"OnRunesChanged"}; // what it has done to the hero

// Runes on the hero screen: his six places and what his sets bring; beside them what lies in the bag, for one place or of one
// set; below, the chosen rune and what it would do to him.
class UIHeroRunesPanel : public Component
{
    COMPONENT(UIHeroRunesPanel)
    Rows<UISlotRuneItem> slotItems;
    Ref<UILabel> labelSets, noSet;
    Ref<UIRunePopInfoPanel> runeInfo;
    // The list, and the menu of sets.
    Ref<UILabel> runeSetName, labelRuneLimit, labelEmpty;
    Rows<UIRuneListItem> gridRunes;
    Rows<UIRuneMenuItem> gridMenus;
    Ref<UIButton> btnBackToMenu, leftButton, rightButton, runeSlotExpandSlot, runeAttr, btnRunePreset;

    void Show(std::string_view heroId);
    static void Open(int rune); // from elsewhere: on the hero screen, this one chosen

protected:
    void Created() override;
    void Enabled() override;

private:
    void Fill();
    void FillList();
    std::vector<UIRuneRow> Listed() const;
    void TellChanges(const HeroMgr::Entry& hero);
    void RunesChanged(int) { FillSoon(); }
    void FillSoon() // once for all of a frame
    {
        if (!IsPending(&Self::Fill)) Later(0.0, &Self::Fill);
    }
    void HandleItemSelected(const Thing& thing);
    void ShowPlace(int slot);
    void ChooseAgain(int rune);
    void ShowMenu();
    void Previous() { Step(-1); }
    void Next() { Step(1); }
    void Step(int places);
    Process Expand();
    Process FilterAttributes();
    void ShowPresets();

    std::string m_hero;
    HeroMgr::Entry m_before;                   // him, as he was shown last
    std::vector<std::string> m_runeAttributes; // main ones that the list is narrowed to; none: all
    std::string m_set;                         // whose runes are listed; empty: those of the place
    int m_slot = 0;                            // 0: of any place
    int m_rune = 0;                            // the chosen one; 0: none
    bool m_isMenu = false;
    Pending m_expansion;
};

} // namespace kelmor
