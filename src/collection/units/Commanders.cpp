/*
 * Looks up hero offices and eggs in their sheets, along with the power they add. Both offices
 * share one table class and differ only in the sheet's name. Items and eggs are found by key,
 * other columns by scanning the rows, and a missing row ends in null, 0, false or an empty text.
 */
#include "collection/units/Commanders.h"

#include "collection/heroes/HeroTables.h"
#include "engine/Find.h"

#include <algorithm>

namespace kelmor
{

namespace
{
SheetTable<ResHeroEgg> s_eggs{"HeroEgg", &DescribeEgg, {.repeated = Repeated::Refuse}};

template <class Test>
const ResCommander* First(const SheetTable<ResCommander>& table, const Test& test)
{
    return FindIn(table.Rows(), test);
}
} // namespace

const CommanderTable MgrResSoloCommander{"SoloCommanderInfo"}, MgrResTeamCommander{"TeamCommanderInfo"};

CommanderTable::CommanderTable(std::string sheet) : m_rows(std::move(sheet), &DescribeCommander, {.repeated = Repeated::Refuse})
{}

const ResCommander* CommanderTable::GetResCmdByHeroId(std::string_view heroId) const
{
    return First(m_rows, [&](const ResCommander& row) { return row.heroId == heroId; });
}

const ResCommander* CommanderTable::GetCmdAbility(std::string_view cmdId, std::string_view heroId) const
{
    // Both columns must match, whereas GetPowerById goes by the office id alone.
    return First(m_rows, [&](const ResCommander& row) { return row.id == cmdId && row.heroId == heroId; });
}

std::string CommanderTable::GetHeroIconByItemId(std::string_view itemId) const
{
    const ResCommander* row = GetCommanderInfoByItemId(itemId);
    const HeroDef* hero = row ? HeroTables::GetDef(row->heroId) : nullptr;
    return hero ? hero->portrait : std::string();
}

int CommanderTable::GetPowerById(std::string_view cmdId) const
{
    const ResCommander* row = First(m_rows, [&](const ResCommander& one) { return one.id == cmdId; });
    return row ? row->power : 0;
}

const std::vector<ResHeroEgg>& MgrResHeroEgg::GetAllRes() { return s_eggs.Rows(); }
const ResHeroEgg* MgrResHeroEgg::GetResHeroEggById(std::string_view eggId) { return s_eggs.Find(eggId); }

bool MgrResHeroEgg::IncludeProfession(std::string_view eggId, std::string_view profession)
{
    const ResHeroEgg* row = GetResHeroEggById(eggId);
    // Even "All" needs a known egg: an unknown id gives false.
    return row && (profession == "All" || Contains(row->professions, profession));
}

int MgrResHeroEgg::GetPowerById(std::string_view eggId, int eggLevel)
{
    const ResHeroEgg* row = GetResHeroEggById(eggId);
    // Levels below 1 must stop here, because the cast to an unsigned type would turn -1 into a
    // huge number that then counts as the last level.
    if (!row || row->power.empty() || eggLevel < 1) return 0;
    // Level 1 is at index 0. With powers 10, 25 and 40, level 2 gives 25, and level 5 is cut to 3
    // and gives 40.
    return row->power[std::min(static_cast<std::size_t>(eggLevel), row->power.size()) - 1];
}

int GetEggLevel(std::string_view eggId, const std::vector<proto::HeroEggInfo>& eggs)
{
    for (const proto::HeroEggInfo& egg : eggs)
        if (egg.eggId == eggId) return egg.eggLevel;
    // Level 0 fits MgrResHeroEgg::GetPowerById, which gives no power for it.
    return 0;
}

} // namespace kelmor
