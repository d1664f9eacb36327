#pragma once

#include "battle/Plan.h"
#include "core/NodeParameters.h"
#include "engine/Process.h"
#include "proto/pvp.pb.h"

namespace kelmor
{

struct Battle;

// A team that defends a place for the player: in the arena, in a fortress, on a node of a war. Part of the mode's
// BattleModeFeature.
//     const DefenceRules fortress{.plan = &PlanOf, .load = &DefendersOf, .save = &SaveDefenders};
//     const BattleModeFeature sieges{BATTLE_MODE_CITY_SIEGE, {.defence = &fortress}};
//     SwitchIn(ContextNodeType::DefendDeploy, {key::Defence = BATTLE_MODE_CITY_SIEGE, key::DefendedPlace = "fortress1"});
// Afterwards the player returns to the screen from which the editor was opened.
struct DefenceRules
{
    BattlePlan (*plan)(const std::string& place) = nullptr;             // the permitted heroes and their number; it isn't sent
    proto::DefenderInfo (*load)(const std::string& place) = nullptr;    // as it was saved
    proto::DefenderInfo (*suggest)(const std::string& place) = nullptr; // the armies to start with while nobody defends it
    Task<bool> (*save)(std::string place, proto::DefenderInfo defenders) = nullptr; // false: the player stays on the field
    const char* ground = "PvP Scene";  // the setting that names the field; the default is also used if another one is empty
    const char* hint = "DEFENCE/HINT"; // shown while the player places the armies
    bool canBeTried = false;           // the player may fight against this defence
    bool beginsWithTeam = false;       // the player first chooses the team, then places it

    // Towers that belong to the place: the player then places no others, and can move them only if `movesTowers` allows
    // it; their cells are saved with the defence.
    std::vector<proto::BattleHero> (*towers)(const std::string& place) = nullptr;
    bool (*movesTowers)() = nullptr;
};

namespace key
{
inline const NodeKey<proto::BattleMode> Defence{"Defence", proto::BATTLE_MODE_SIEGE}; // the arena's
inline const NodeKey<std::string> DefendedPlace{"DefendedPlace"};
} // namespace key

const DefenceRules& DefenceOf(const Battle& battle); // the arena's for a battle that is none
// Saves a new team for the arena without opening the field: new heroes get free cells.
void SaveArenaDefence(const struct TeamBaseInfo& team, const std::string& towerUid);
bool AreTowersFixed(const Battle& battle); // a defence with towers that the player can't move

} // namespace kelmor
