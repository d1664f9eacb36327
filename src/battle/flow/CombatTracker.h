#pragma once

#include "proto/battle.pb.h"
#include "proto/battle_log.pb.h"

#include <string>
#include <vector>

namespace kelmor
{

// What the player did in a battle. It goes to the server with the result.
struct CombatTracker
{
    float CombatTime = 0;                                     // seconds, without pauses
    bool AutoBattleModeUsed = false, Use2XBattleMode = false; // at any time
    std::vector<std::string> abilityFired;                    // his heroes' active abilities, in this order

    proto::MsgBattleTrack LoadBattleTracking() const;
    static void TraceStart(); // both for analytics
    void TracePlay(const proto::MsgCombatEndRsp& result) const;
};

int CountOf(const proto::MsgCombatEndRsp& result, proto::GameThing thing); // of the rewards
// How strong an army's hero is, as the hero screen says it.
int PowerOfArmy(const class Army& army);

} // namespace kelmor
