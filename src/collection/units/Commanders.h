#pragma once

#include "collection/units/CommanderRows.h"
#include "config/SheetTable.h"
#include "proto/collection.pb.h"

// What a hero brings besides his own abilities: an office as solo or team commander, and the egg that he carries. Each is
// earned with items, and adds an ability and some power.
//     if (const ResCommander* row = MgrResSoloCommander.GetCmdAbility(hero.commander->soloCmdId, hero.id)) ...
namespace kelmor
{

class CommanderTable
{
public:
    explicit CommanderTable(std::string sheet);

    const ResCommander* GetCommanderInfoByItemId(std::string_view itemId) const { return m_rows.Find(itemId); }
    const ResCommander* GetResCmdByHeroId(std::string_view heroId) const; // his first
    const ResCommander* GetCmdAbility(std::string_view cmdId, std::string_view heroId) const;
    std::string GetHeroIconByItemId(std::string_view itemId) const; // empty: nobody's
    int GetPowerById(std::string_view cmdId) const;

private:
    SheetTable<ResCommander> m_rows;
};
extern const CommanderTable MgrResSoloCommander, MgrResTeamCommander;

namespace MgrResHeroEgg
{
const std::vector<ResHeroEgg>& GetAllRes();
const ResHeroEgg* GetResHeroEggById(std::string_view eggId);
bool IncludeProfession(std::string_view eggId, std::string_view profession); // "All" takes every egg
int GetPowerById(std::string_view eggId, int eggLevel);                      // beyond the last level as at the last
} // namespace MgrResHeroEgg
int GetEggLevel(std::string_view eggId, const std::vector<proto::HeroEggInfo>& eggs); // 0: he has none of these

} // namespace kelmor
