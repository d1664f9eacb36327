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
    static const ResSpellInfo* GetSpellInfo(std::string_view spellBookId); // null if the id is unknown
    static int GetRank(const ResSpellInfo& spell);                         // its colour rank; -1 if there is none
    static int InventorySlotCount();                                       // places for ready spells and those being brewed
    static int PendingSlotCount();                                         // places for waiting spells
};

struct MgrResSpellGrowthInfo
{
    static int GetMaxLevelLimit(std::string_view spellBookId); // 0 if the id is unknown
};

} // namespace kelmor
