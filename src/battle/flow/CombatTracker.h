#pragma once

#include "proto/battle.pb.h"
#include "proto/battle_log.pb.h"

#include <string>
#include <vector>

namespace kelmor
{

// The player's actions in a battle, sent to the server with the result.
struct CombatTracker
{
    float CombatTime = 0;                                     // seconds, without pauses
    bool AutoBattleModeUsed = false, Use2XBattleMode = false; // at any time
    std::vector<std::string> abilityFired; // the active abilities of the player's heroes, in the order of use

    proto::MsgBattleTrack LoadBattleTracking() const;
    static void TraceStart(); // both for analytics
    void TracePlay(const proto::MsgCombatEndRsp& result) const;
};

int CountOf(const proto::MsgCombatEndRsp& result, proto::GameThing thing); // of the rewards
// The hero's power, as shown on the hero screen.
int PowerOfArmy(const class Army& army);

} // namespace kelmor
