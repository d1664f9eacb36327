#pragma once

#include "collection/items/ItemDef.h"
#include "collection/units/UnitRecords.h"
#include "engine/Ref.h"

#include <vector>

// Using items on a hero, troop or tower: a tap uses one, a finger that rests one after the other. Each is done here at once;
// the server hears of all together when the finger lifts.
//     game.uses.Add({.item = &IsElixir, .on = UnitKind::Troop, .room = &TroopRoom, .apply = &AddTroopExp, .send =
//     &SendTroopExp}); if (!m_use.Step(item, UnitKind::Troop, troop)) m_use.End();                        // ItemUse m_use;
namespace kelmor
{

struct ItemUseRow
{
    bool (*item)(const ItemDef& item) = nullptr; // whether it is one of these
    UnitKind on = UnitKind::Hero;
    // Whether it is anything for this one; else it isn't offered. Null: for all of them.
    bool (*fits)(const ItemDef& item, std::string_view unit) = nullptr;
    // How many more the unit takes. Whoever takes none tells the player why.
    int (*room)(const ItemDef& item, std::string_view unit) = nullptr;
    void (*apply)(const ItemDef& item, std::string_view unit, int count) = nullptr;
    void (*send)(const ItemDef& item, std::string_view unit, int count) = nullptr;
};

// For stones that count as any other of their kind: they become the unit's own.
void TurnIntoStones(const ItemDef& item, std::string_view unit, int count);
void TellOfStones(const ItemDef& item, std::string_view unit, int count);

class ItemUses
{
public:
    void Add(const ItemUseRow& row);
    static const ItemUseRow* Of(const ItemDef& item, UnitKind on); // null: it can't be used there
};

// One finger. It belongs to one item and one unit: another one ends what came before, and so does any other deed, because the
// server has to hear of an elixir before the upgrade that it allowed. Whoever is hidden ends it as well.
class ItemUse : public Living
{
public:
    ItemUse();
    ~ItemUse() override { End(); }

    // False: nothing was used; the player knows why.
    bool Step(std::string_view item, UnitKind on, std::string_view unit, int count = 1);
    void End();
    bool IsActive() const { return m_count > 0; }

private:
    const ItemUseRow* m_row = nullptr;
    std::string m_item, m_unit;
    int m_count = 0;
};

} // namespace kelmor
