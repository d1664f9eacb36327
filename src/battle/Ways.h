#pragma once

#include "core/Nodes.h"
#include "engine/Words.h"

namespace kelmor
{

namespace proto
{
struct MsgCombatEndRsp;
}
struct Battle;

// The place that follows a battle, after the report or if the player leaves early.
//     BattleWay WarWay(const Battle&, const MsgCombatEndRsp& end)      // in the mode's row, or in its feature's functions
//     {
//         if (!end.firstTimeVictory) return {.to = AllianceWarMap};
//         return {.to = AllianceWarMap, .then = DefendDeploy, .with = {key::DefendedPlace = node}}; // to defend it
//     }
struct BattleWay
{
    bool (*next)() = nullptr; // starts the next battle in place of this one; false: not possible, use the other fields
    ContextNodeType to = ContextNodeType::None;   // None: back to the place where it was requested
    bool isAlways = false;                        // also if the player didn't come from there; otherwise the city follows
    ContextNodeType then = ContextNodeType::None; // opened immediately afterwards; going back from it leads to `to`
    NodeParameters with{};                        // how the last of them is entered
    Text warning{};                               // shown on the way; empty: none
};

// `end` has no result if the player leaves early.
BattleWay WayOf(const Battle& battle, const proto::MsgCombatEndRsp& end);
void Follow(BattleWay way);

} // namespace kelmor
