#include "collection/units/UseItem.h"

#include "engine/Find.h"
#include "net/Send.h"
#include "player/Player.h"
#include "player/Price.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

static std::vector<ItemUseRow>& Rows()
{
    static std::vector<ItemUseRow> rows;
    return rows;
}

void ItemUses::Add(const ItemUseRow& row) { Rows().push_back(row); }

const ItemUseRow* ItemUses::Of(const ItemDef& item, UnitKind on)
{
    return FindIn(Rows(), [&](const ItemUseRow& one) { return one.on == on && one.item(item); });
}

void TurnIntoStones(const ItemDef&, std::string_view unit, int count) { Me().ModItem(ItemMgr::GetHeroStoneId(unit), count); }
void TellOfStones(const ItemDef& item, std::string_view unit, int count)
{
    if (item.IsProprietaryWildcard())
        Send<MSG_USE_PROPRIETARY_WILDCARD_STONE_REQ>({.heroDefId = std::string(unit), .item = item.id, .count = count}, Ahead);
    else
        Send<MSG_USE_WILDCARD_STONE_REQ>({.heroDefId = std::string(unit), .item = item.id, .count = count, .isTroop = false},
                                         Ahead);
}

ItemUse::ItemUse() { OnTellAll().Add(*this, &ItemUse::End); }

bool ItemUse::Step(std::string_view id, UnitKind on, std::string_view unit, int count)
{
    const ItemDef* item = ItemMgr::GetInfo(id);
    const ItemUseRow* row = item ? ItemUses::Of(*item, on) : nullptr;
    if (!row || unit.empty() || count < 1 || (row->fits && !row->fits(*item, unit))) return false;
    if (m_count > 0 && (m_row != row || m_item != id || m_unit != unit)) End();
    count = std::min({count, row->room(*item, unit), Price{proto::GameItem, 1, item->id}.Held()});
    if (count < 1 || !Spend({proto::GameItem, count, item->id})) return false;
    m_row = row;
    m_item = id;
    m_unit = unit;
    m_count += count;
    row->apply(*item, m_unit, count);
    return true;
}

void ItemUse::End()
{
    const int count = std::exchange(m_count, 0); // reset first, because sending calls End again
    const ItemDef* item = count > 0 ? ItemMgr::GetInfo(m_item) : nullptr;
    if (item) m_row->send(*item, m_unit, count);
}

} // namespace kelmor
