#pragma once

#include "collection/spells/SpellRows.h"

#include <vector>

// Lookups in the spell sheets, by the spell book's id.
//     if (const ResSpellInfo* spell = MgrResSpellInfo::GetSpellInfo("Spell_Rain")) icon->SetName(spell->icon);
namespace kelmor
{

struct MgrResSpellInfo
{
    static const std::vector<ResSpellInfo>& GetSpellInfos();
    static const ResSpellInfo* GetSpellInfo(std::string_view spellBookId); // null for an unknown one
    static int GetRank(const ResSpellInfo& spell);                         // its colour rank; -1: none
    static int InventorySlotCount();                                       // spells that are ready or being brewed
    static int PendingSlotCount();                                         // those that wait for a place there
};

struct MgrResSpellGrowthInfo
{
    static int GetMaxLevelLimit(std::string_view spellBookId); // 0 for an unknown one
};

} // namespace kelmor
