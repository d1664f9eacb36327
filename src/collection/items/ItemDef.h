#pragma once

#include "collection/items/ItemRows.h"

#include <vector>

// Lookups in the item sheet.
//     if (const ItemDef* item = ItemMgr::GetInfo("Elixir_Small")) icon->SetName(item->icon);
namespace kelmor
{

class ItemMgr
{
public:
    static const ItemDef* GetInfo(std::string_view id); // null for an unknown one
    static const std::vector<ItemDef>& All();
    static std::string GetHeroStoneId(std::string_view unit)
    {
        return "Stone_" + std::string(unit);
    } // also a troop's or tower's
    static void Init();

    // Stones that count as any other of their kind.
    static bool IsHeroWildcard(const ItemDef& item);
    static bool IsTroopWildcard(const ItemDef& item);
    static bool IsUnitWildcard(const ItemDef& item);
    static bool IsMagicWildcard(const ItemDef& item);
};

} // namespace kelmor
