#pragma once

#include "collection/items/ItemDef.h"
#include "collection/units/UnitRecords.h"
#include "engine/Ref.h"

#include <vector>

// Uses items on a hero, troop or tower. A tap uses one, holding uses one after another. They are applied at once and sent to
// the server together when released.
//     game.uses.Add({.item = &IsElixir, .on = UnitKind::Troop, .room = &TroopRoom, .apply = &AddTroopExp,
//                    .send = &SendTroopExp});
//     if (!m_use.Step(item, UnitKind::Troop, troop)) m_use.End();           // ItemUse m_use;
namespace kelmor
{

struct ItemUseRow
{
    bool (*item)(const ItemDef& item) = nullptr; // whether this row applies to the item
    UnitKind on = UnitKind::Hero;
    bool isScarce = false; // the player is asked before the first use, unless the item can only be used on this unit
    // Whether the item can be used on this unit; otherwise it isn't listed. Null: on all.
    bool (*fits)(const ItemDef& item, std::string_view unit) = nullptr;
    // How many more can be used on the unit. If none, this function tells the player why.
    int (*room)(const ItemDef& item, std::string_view unit) = nullptr;
    void (*apply)(const ItemDef& item, std::string_view unit, int count) = nullptr;
    void (*send)(const ItemDef& item, std::string_view unit, int count) = nullptr;
};

// For stones that can be used for any unit: turns them into stones of this unit.
void TurnIntoStones(const ItemDef& item, std::string_view unit, int count);
void TellOfStones(const ItemDef& item, std::string_view unit, int count);

// The number of items with this experience that fit into the room. The last one may exceed it, unless no further level can come
// and more than half of the item would be lost.
inline int ItemsFor(int room, int exp, bool canRise = true)
{
    return room < 1 || (!canRise && room < exp / 2) ? 0 : (room + exp - 1) / exp;
}

class ItemUses
{
public:
    void Add(const ItemUseRow& row);
    static const ItemUseRow* Of(const ItemDef& item, UnitKind on); // null if it can't be used there
};

// Uses of one item on one unit during a touch. Another item or unit ends it. So does any other request, because the server must
// receive an elixir before the upgrade that it allowed. Call End when the widget is hidden.
class ItemUse : public Living
{
public:
    ItemUse();
    ~ItemUse() override { End(); }

    // False if nothing was used. The player has been told why.
    bool Step(std::string_view item, UnitKind on, std::string_view unit, int count = 1);
    void End();
    bool IsActive() const { return m_count > 0; }

private:
    const ItemUseRow* m_row = nullptr;
    std::string m_item, m_unit;
    int m_count = 0;
};

} // namespace kelmor
