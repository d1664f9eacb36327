#pragma once

#include "collection/heroes/HeroMgr.h"
#include "collection/runes/UIRunePopInfoPanel.h"
#include "net/Pending.h"

namespace kelmor
{

inline Message<UIHeroPromotedInfo> OnRunesChanged_{"OnRunesChanged"}; // with the effect on the hero

// The runes tab of the hero screen: the hero's six slots with the bonuses of complete sets, the runes in the bag for one slot
// or of one set, and the selected rune with its effect on the hero.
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
    static void Open(int rune); // opens the hero screen with this rune selected

protected:
    void Created() override;
    void Enabled() override;

private:
    void Fill();
    void FillList();
    std::vector<UIRuneRow> Listed() const;
    void TellChanges(const HeroMgr::Entry& hero);
    void RunesChanged(int) { FillSoon(); }
    void FillSoon() // updates at most once each frame
    {
        if (!IsPending(&Self::Fill)) Later(0.0, &Self::Fill);
    }
    void HandleItemSelected(const Thing& thing);
    void ShowPlace(int slot);
    void ChooseAgain(int rune);
    void ShowMenu();
    void CloseMenu();
    void Previous() { Step(-1); }
    void Next() { Step(1); }
    void Step(int places);
    Process Expand();
    Process FilterAttributes();
    void ShowPresets();

    std::string m_hero;
    HeroMgr::Entry m_before;                   // the hero as shown last
    std::vector<std::string> m_runeAttributes; // main attributes by which the list is filtered; empty: all
    std::string m_set;                         // the listed set; empty: runes for the slot are listed
    int m_slot = 0;                            // 0: any slot
    int m_rune = 0;                            // the selected rune; 0: none
    bool m_isMenu = false;
    Pending m_expansion;
};

} // namespace kelmor
