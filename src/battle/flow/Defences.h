#pragma once

#include "battle/Plan.h"
#include "core/NodeParameters.h"
#include "engine/Process.h"
#include "proto/pvp.pb.h"

namespace kelmor
{

struct Battle;

// Whom the player leaves somewhere to fight for him: in the arena, in a fortress, on a node of a war. Hangs on its mode.
//     const DefenceRules fortress{.plan = &PlanOf, .load = &DefendersOf, .save = &SaveDefenders};
//     const BattleModeFeature sieges{BATTLE_MODE_CITY_SIEGE, {.defence = &fortress}};
//     SwitchIn(ContextNodeType::DefendDeploy, {key::Defence = BATTLE_MODE_CITY_SIEGE, key::DefendedPlace = "fortress1"});
// All of it leads back to where that was said.
struct DefenceRules
{
    BattlePlan (*plan)(const std::string& place) = nullptr; // who may stand there, and how many; nothing is sent by it
    proto::DefenderInfo (*load)(const std::string& place) = nullptr;
    Task<bool> (*save)(std::string place, proto::DefenderInfo defenders) = nullptr; // false: the player stays on the field
    const char* ground = "PvP Scene";                                               // the setting that names the field
    bool canBeTried = false;                                                        // he may attack them himself
    // Towers of the place itself, beside whoever defends it: then the player builds none of his own. Where they stand is
    // his choice only if it says so; it is saved with the rest.
    std::vector<proto::BattleHero> (*towers)(const std::string& place) = nullptr;
    bool (*movesTowers)() = nullptr;
};

namespace key
{
inline const NodeKey<proto::BattleMode> Defence{"Defence", proto::BATTLE_MODE_SIEGE}; // the arena's
inline const NodeKey<std::string> DefendedPlace{"DefendedPlace"};
} // namespace key

const DefenceRules& DefenceOf(const Battle& battle); // the arena's for a battle that is none
// Others defend him in the arena, without a look at the field: whoever is new gets a free cell.
void SaveArenaDefence(const struct TeamBaseInfo& team, const std::string& towerUid);
bool AreTowersFixed(const Battle& battle);           // a defence with towers that the player can't move

} // namespace kelmor
