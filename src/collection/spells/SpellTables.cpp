#include "collection/spells/SpellTables.h"

#include "collection/items/ItemDef.h"
#include "config/Configurations.h"
#include "config/SheetTable.h"

namespace kelmor
{

namespace
{
const Setting<int> kInventorySlots{"SpellInventorySlotCount", 3}, kPendingSlots{"SpellPendingSlotCount", 2};

SheetTable<ResSpellInfo> s_spells{"SpellInfo", &DescribeSpell, {.repeated = Repeated::Refuse}};
SheetTable<ResSpellGrowthInfo> s_growth{"SpellGrowthInfo", &DescribeSpellGrowth, {.repeated = Repeated::Refuse}};
} // namespace

const std::vector<ResSpellInfo>& MgrResSpellInfo::GetSpellInfos() { return s_spells.Rows(); }
const ResSpellInfo* MgrResSpellInfo::GetSpellInfo(std::string_view spellBookId) { return s_spells.Find(spellBookId); }
int MgrResSpellInfo::InventorySlotCount() { return kInventorySlots; }
int MgrResSpellInfo::PendingSlotCount() { return kPendingSlots; }

int MgrResSpellInfo::GetRank(const ResSpellInfo& spell)
{
    if (spell.rank >= 0) return spell.rank;
    const ItemDef* book = ItemMgr::GetInfo(spell.id);
    return book ? book->colorRank : -1;
}

int MgrResSpellGrowthInfo::GetMaxLevelLimit(std::string_view spellBookId) { return s_growth.Get(spellBookId).maxLevel; }

} // namespace kelmor
