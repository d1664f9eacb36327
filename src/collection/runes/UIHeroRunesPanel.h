#pragma once

#include "collection/runes/RuneSnapshot.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// A rune in a list: its set, its stars, the frame of its rank. A tap is told to whoever lies above.
class UIRuneListItem : public UIThingCell
{
    PLAIN_COMPONENT(UIRuneListItem)
    UIRuneListItem() { SetSize({104, 112}); }
    bool Show(const UIRuneItemInfo& rune);
    void SetChosen(bool isChosen);
};

// One of a hero's six places: the rune that he wears there, or room for one.
class UISlotRuneItem : public UIRuneListItem
{
    PLAIN_COMPONENT(UISlotRuneItem)
    struct Slot
    {
        int slot = 0;
        std::optional<UIRuneItemInfo> rune;
        int Key() const { return slot; }
    };
    bool Show(const Slot& slot);
};

// Runes on the hero screen: what he wears, what his sets bring, and what lies in the bag.
class UIHeroRunesPanel : public Component
{
    COMPONENT(UIHeroRunesPanel)
    Rows<UISlotRuneItem> slotItems;
    Rows<UIRuneListItem> gridRunes;
    Ref<UILabel> runeSetName, labelSets, labelRuneLimit, labelEmpty;
    Ref<UIToggle> toggleSlot; // only what fits the chosen place
    // The chosen one.
    Ref<UIPanel> runeInfo;
    Ref<UIRuneListItem> runeItemValue;
    Ref<UILabel> runeName, runeStats, runeNext;
    Ref<UIButton> btnUse, btnRemove, btnUpgrade, btnSell, btnFavorite;
    Ref<UIAmount> upgradeCost;

    void Show(std::string_view heroId);

protected:
    void Created() override;
    void Enabled() override;

private:
    RuneSnapshot* Runes() const;
    std::optional<UIRuneItemInfo> Chosen() const; // as it is now
    void Fill();
    void FillInfo();
    void HandleUpdateRuneItems(int) { Later(0.0, &Self::Fill); } // once for all of a frame
    void HandleItemSelected(const Thing& rune);
    void FilterChanged(bool) { Fill(); }
    void Use();
    void Remove();
    void Upgrade();
    void Favorite();
    Process Sell();

    std::string m_hero;
    int m_slot = 1, m_rune = 0; // 0: none
};

} // namespace kelmor
