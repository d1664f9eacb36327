#pragma once

#include "collection/units/UseItem.h"
#include "engine/ui/UIPictures.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// An item to feed: a finger that rests on it feeds on, instead of hearing what it is.
class UIExpItem : public UIThingCell
{
    COMPONENT(UIExpItem)
    UIExpItem() { SetSize({104, 104}); }
    static const TypeInfo& CellFor(const Thing& thing);
    bool Show(const Thing& thing);

protected:
    void Created() override;

private:
    void Press(const bool& down);
};
// With its name beside it.
class UINamedExpItem : public UIExpItem
{
    PLAIN_COMPONENT(UINamedExpItem)
    UINamedExpItem() { SetSize({208, 72}); }

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
};

// The items that one hero, troop or tower takes. A tap uses one. A finger that rests uses one after the other, and the server
// hears of all together when it lifts.
//     expItemListView->Show("XP", UnitKind::Hero, hero.id);
class UIExpItemListView : public Component
{
    COMPONENT(UIExpItemListView)
    Rows<UIExpItem> items;
    Ref<UILabel> labelEmpty;
    float width = 860;
    bool named = false;

    void Show(std::string tag, UnitKind on,
              std::string unit); // all items with this in their tag that the unit takes, or one of "Stone;Wildcard"; empty: all
    bool IsHeld() const { return !m_held.empty(); }
    Event<> onReleased;
    static constexpr double kFirst = 0.5, kNext = 0.04; // seconds until a resting finger uses the first one, and then each

protected:
    void Created() override { items->SetRoom({width, 128}); }
    void Enabled() override;
    void Disabled() override { End(); }
    void Update() override;

private:
    void Hold(const std::string& item);
    void Release(const std::string&) { End(); }
    void Tap(const Thing& item);
    void End();
    void AskForItems();
    void Fill();
    bool Use(const std::string& item);

    std::string m_tag, m_unit, m_held;
    UnitKind m_on = UnitKind::Hero;
    double m_next = 0;
    bool m_isUsed = false, m_isAsked = false;
    ItemUse m_use;
};

} // namespace kelmor
