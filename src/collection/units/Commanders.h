#pragma once

#include "collection/units/CommanderRows.h"
#include "config/SheetTable.h"
#include "proto/collection.pb.h"

// A hero's offices as solo or team commander, and eggs. Each is paid with items and adds an ability and some power.
//     if (const ResCommander* row = MgrResSoloCommander.GetCmdAbility(hero.commander->soloCmdId, hero.id)) ...
namespace kelmor
{

class CommanderTable
{
public:
    explicit CommanderTable(std::string sheet);

    const ResCommander* GetCommanderInfoByItemId(std::string_view itemId) const { return m_rows.Find(itemId); }
    const ResCommander* GetResCmdByHeroId(std::string_view heroId) const; // the hero's first office
    const ResCommander* GetCmdAbility(std::string_view cmdId, std::string_view heroId) const;
    std::string GetHeroIconByItemId(std::string_view itemId) const; // empty if the item belongs to no hero
    int GetPowerById(std::string_view cmdId) const;

private:
    SheetTable<ResCommander> m_rows;
};
extern const CommanderTable MgrResSoloCommander, MgrResTeamCommander;

namespace MgrResHeroEgg
{
const std::vector<ResHeroEgg>& GetAllRes();
const ResHeroEgg* GetResHeroEggById(std::string_view eggId);
bool IncludeProfession(std::string_view eggId, std::string_view profession); // true for "All"
int GetPowerById(std::string_view eggId, int eggLevel);                      // higher levels count like the last one
} // namespace MgrResHeroEgg
int GetEggLevel(std::string_view eggId, const std::vector<proto::HeroEggInfo>& eggs); // 0 if the egg isn't among them

} // namespace kelmor
