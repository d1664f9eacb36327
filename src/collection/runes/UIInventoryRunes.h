#pragma once

#include "collection/runes/UIRunePopInfoPanel.h"

#include <set>

namespace kelmor
{

// A set that the list may be narrowed to.
struct UIRuneFilterInfo
{
    std::string set, icon;
    bool isOn = false;
};
class UIRuneFilter : public UIThingCell
{
    PLAIN_COMPONENT(UIRuneFilter)
    UIRuneFilter() { SetSize({76, 76}); }
    bool Show(const UIRuneFilterInfo& filter);
};

// The runes in the bag: of some sets or all, in an order of the player's choice, and to be sold one by one or several at once.
class UIInventoryRunes : public Component
{
    COMPONENT(UIInventoryRunes)
    Rows<UIRuneListItem> gridItems;
    Rows<UIRuneFilter> gridMenus;
    Ref<UIButton> buttonToggleSort;
    Ref<UILabel> labelEmpty, labelRuneLimit;
    Ref<UIRunePopInfoPanel> runePanel;
    // While several are being chosen.
    Ref<UILabel> labelRuneCount;
    Ref<UIAmount> labelTotalPrice;
    Ref<UIButton> btnMutiSell, btnDeSelect;

    void Choose(int rune); // and shows where it lies

protected:
    void Created() override;
    void Enabled() override;

private:
    void RunesChanged(int) // once for all of a frame
    {
        if (!IsPending(&Self::Fill)) Later(0.0, &Self::Fill);
    }
    void Fill();
    void FillSelected();
    std::vector<UIRuneRow> Listed() const;
    void HandleItemSelected(const Thing& thing);
    void ChangeOrder();
    void Select(bool isOn);
    void EnableMutiSelect() { Select(true); }
    void DisableMutiSelect() { Select(false); }
    Process RequestMutiSell();

    std::set<std::string> m_sets; // none: all
    std::set<int> m_ticked;
    std::size_t m_order = 0;
    int m_rune = 0;
    bool m_isMutiSelectMode = false;
};

} // namespace kelmor
