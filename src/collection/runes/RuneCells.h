#pragma once

#include "collection/runes/RuneViews.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// The rune in a Thing's detail.
struct RuneDetail : PassbyRecord
{
    explicit RuneDetail(proto::Rune rune) : rune(std::move(rune)) {}
    proto::Rune rune;
};

// A rune in a list: its set, stars and rank, and in a corner its slot. A tap is sent upwards. An empty record shows an
// empty frame.
class UIRuneListItem : public UIThingCell
{
    PLAIN_COMPONENT(UIRuneListItem)
    UIRuneListItem() { SetSize({112, 112}); }
    bool Show(const UIRuneRow& row);
    void SetChosen(bool isChosen);

protected:
    void ShowPlace(int slot, Thing thing); // shows an empty slot
    void Draw(Canvas& canvas, const Rect& area) const override;

private:
    proto::Rune m_rune;
    bool m_isChosen = false, m_isTicked = false;
};

// One of a hero's six slots: the rune in it, or how many runes fit.
struct UIRuneSlot
{
    UIRuneSlotMenuInfo bag;
    std::optional<UIRuneRow> worn;
    std::string Key() const { return "slot" + std::to_string(bag.slot); }
};
class UISlotRuneItem : public UIRuneListItem
{
    PLAIN_COMPONENT(UISlotRuneItem)
    bool Show(const UIRuneSlot& slot);
    static std::vector<UIRuneSlot> Of(const std::vector<proto::Rune>& worn); // all six, in the order of kRunePlaces
};

// A rune set, and how many of its runes are in the bag.
class UIRuneMenuItem : public UIThingCell
{
    PLAIN_COMPONENT(UIRuneMenuItem)
    UIRuneMenuItem() { SetSize({108, 150}); }
    bool Show(const UIRuneSetInfo& set);
    void SetChosen(bool isChosen) { GetObject().SetLocalScale(Vec3(isChosen ? 1.0f : 0.9f)); }
};

} // namespace kelmor
