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

    // One fighter at a time has the clock to himself, during his active ability.
    static bool RequestOwn(int id, proto::Team team);
    static void ReleaseOwn(int id);
    static int Owner(); // -1: nobody

    static void Reset();

protected:
    void Update() override; // the whole frame
};

} // namespace kelmor
