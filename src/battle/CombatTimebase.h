#pragma once

#include "engine/Singleton.h"
#include "proto/shared.pb.h"

namespace kelmor
{

// The battle's clock. Its frame is the only one of the rules: see BattleStep. A close-up pauses it, the game's clock runs on.
//     place += speed * CombatTimebase::DeltaTime();
class CombatTimebase : public Singleton<CombatTimebase>
{
    PLAIN_COMPONENT(CombatTimebase)

    static float DeltaTime(); // 0 while paused
    static float TotalTime(); // without pauses
    static bool CombatPaused();

    static void PauseCombat();
    static void UnpauseCombat();
    static Event<>& OnPause();
    static Event<>& OnUnpause();

    // During an active ability, its caster owns the clock: while the clock is paused, only the caster moves.
    static bool RequestOwn(int id, proto::Team team);
    static void ReleaseOwn(int id);
    static bool IsOwner(int id);
    static int Owner(); // -1: none
    static proto::Team GetOwnerTeam();

    // The speed of the whole game, handled by CombatTimescale. The player's double speed lasts until it is switched off;
    // meanwhile, requests of abilities have no effect.
    static void RequestSpeedup(float scale = 2, bool use2XInBattle = false);
    static void SpeedupFinish(bool finish2XInBattle);
    static void LastBlow(); // slow motion for a moment
    static void TvSyncOn(); // catches up with the other viewers of a broadcast battle
    static void TvSyncOff();

    static void Reset(bool resetTime = true);

protected:
    void Update() override; // runs all steps of the battle for this frame
};

} // namespace kelmor
