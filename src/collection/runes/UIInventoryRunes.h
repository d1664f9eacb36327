#pragma once

#include "collection/runes/UIRunePopInfoPanel.h"

#include <set>

namespace kelmor
{

// A set by which the list can be filtered.
struct UIRuneFilterInfo : UIRuneSetInfo
{
    bool isOn = false;
};
class UIRuneFilter : public UIThingCell
{
    PLAIN_COMPONENT(UIRuneFilter)
    UIRuneFilter() { SetSize({67, 67}); }
    bool Show(const UIRuneFilterInfo& filter);
};

// The runes in the bag, with filters by set and a choice of order. Can sell one rune or several together.
class UIInventoryRunes : public Component
{
    COMPONENT(UIInventoryRunes)
    Rows<UIRuneListItem> gridItems;
    Rows<UIRuneFilter> gridMenus;
    Ref<UIButton> buttonToggleSort;
    Ref<UILabel> labelEmpty, labelRuneLimit;
    Ref<UIRunePopInfoPanel> runePanel;
    // Shown while the player selects several.
    Ref<UILabel> labelRuneCount;
    Ref<UIAmount> labelTotalPrice;
    Ref<UIButton> btnMutiSell, btnDeSelect;

    void Choose(int rune); // also scrolls to it

protected:
    void Created() override;
    void Enabled() override;

private:
    void RunesChanged(int) // updates at most once each frame
    {
        if (!IsPending(&Self::Fill)) Later(0.0, &Self::Fill);
    }
    void Fill();
    void FillSets();
    void FillSelected();
    std::vector<UIRuneRow> Listed() const;
    void HandleItemSelected(const Thing& thing);
    void ChangeOrder();
    void ShowAnew();
    void Select(bool isOn);
    void EnableMutiSelect() { Select(true); }
    void DisableMutiSelect() { Select(false); }
    Process RequestMutiSell();

    std::set<std::string> m_sets;         // empty: all
    std::vector<std::string> m_setsOrder; // those with most runes first, as when the page was opened
    std::set<int> m_ticked;
    std::size_t m_order = 0;
    int m_rune = 0;
    bool m_isMutiSelectMode = false;
};

} // namespace kelmor
