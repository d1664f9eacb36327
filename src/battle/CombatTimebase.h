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

    // One fighter at a time has the clock to himself, during his active ability: he alone moves while it is paused.
    static bool RequestOwn(int id, proto::Team team);
    static void ReleaseOwn(int id);
    static bool IsOwner(int id);
    static int Owner(); // -1: nobody
    static proto::Team GetOwnerTeam();

    // How fast the whole game runs. The player's double speed lasts until it is finished as such; what abilities ask for
    // meanwhile changes nothing.
    static void RequestSpeedup(float scale = 2, bool use2XInBattle = false);
    static void SpeedupFinish(bool finish2XInBattle);
    static void LastBlow(); // for a moment all is slow
    static void TvSyncOn(); // to where the others are in a broadcast battle
    static void TvSyncOff();

    static void Reset(bool resetTime = true);

protected:
    void Update() override; // the whole frame
};

} // namespace kelmor
