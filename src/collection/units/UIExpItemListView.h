#pragma once

#include "collection/units/UseItem.h"
#include "engine/ui/UIPictures.h"
#include "ui/UIThingCell.h"

#include <set>

namespace kelmor
{

// An item that can be used on a unit. Holding it uses further ones instead of showing a tool-tip.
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
    void SlipOff(const Ref<Object>& pressed);
};
// The same with its name.
class UINamedExpItem : public UIExpItem
{
    PLAIN_COMPONENT(UINamedExpItem)
    UINamedExpItem() { SetSize({208, 72}); }

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
};

// The items that can be used on a hero, troop or tower. A tap uses one. Holding uses one after another and sends them to the
// server together when released. Items that have been used up keep their place while the list is open, so that quick taps don't
// use the next ones. Before the first item that is scarce and could be used on other units, too, the player is asked.
//     expItemListView->Show("XP", UnitKind::Hero, hero.id);
class UIExpItemListView : public Component
{
    COMPONENT(UIExpItemListView)
    Rows<UIExpItem> items;
    Ref<UILabel> labelEmpty;
    float width = 860;
    bool named = false;

    // `tag`: an item's id or a part of the items' tags, or several such as "Stone;Wildcard"; empty: all.
    void Show(std::string tag, UnitKind on, std::string unit);
    bool IsHeld() const { return !m_held.empty(); }
    Event<> onReleased;
    static constexpr double kFirst = 0.5, kNext = 0.04; // seconds until holding uses the first item, and between the next ones

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override { End(); }
    void Update() override;

private:
    void Hold(const std::string& item);
    void Release(const std::string&);
    void Scrolls();
    void Tap(const Thing& item);
    void End();
    void AskForItems();
    void Fill();
    void KeepUsedUp(std::vector<Thing>& things) const;
    bool Use(const std::string& id);
    Process AskFirst(std::string item, std::string name);

    std::string m_tag, m_unit, m_held;
    UnitKind m_on = UnitKind::Hero;
    double m_next = 0;
    int m_finger = 0;              // the one that holds m_held
    std::set<int> m_down, m_spent; // fingers on the items, and those whose release isn't a tap for this unit
    bool m_isAsked = false;
    bool m_isNew = true;     // the list shows another unit or has been opened again
    bool m_isAgreed = false; // until then: the player has agreed to use scarce items
    ItemUse m_use;
};

} // namespace kelmor
