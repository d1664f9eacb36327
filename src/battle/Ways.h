#pragma once

#include "core/Nodes.h"

namespace kelmor
{

namespace proto
{
struct MsgCombatEndRsp;
}
struct Battle;

// Where a battle leads its player, from the report or before it.
//     BattleWay WarWay(const Battle&, const MsgCombatEndRsp& end)      // in the mode's row, or in its feature's functions
//     {
//         if (!end.firstTimeVictory) return {.to = AllianceWarMap};
//         return {.to = AllianceWarMap, .then = DefendDeploy, .with = {key::DefendedPlace = node}};    // who takes it holds it
//     }
struct BattleWay
{
    bool (*next)() = nullptr; // begins the next battle in the place of this one; false: it can't, and the rest holds
    ContextNodeType to = ContextNodeType::None;   // None: one step back, to where it was asked for
    bool isAlways = false;                        // also if he didn't come by there; else he finds himself in the city
    ContextNodeType then = ContextNodeType::None; // he goes on to there at once; one step back from it leads to the first
    NodeParameters with{};                        // how the last of them is entered
};

// `end` has no result if he leaves before it.
BattleWay WayOf(const Battle& battle, const proto::MsgCombatEndRsp& end);
void Follow(BattleWay way);

} // namespace kelmor
