#include "battle/CombatTimebase.h"

#include "battle/Battle.h"
#include "battle/CombatTimescale.h"
#include "battle/EnergyMgr.h"
#include "battle/Post.h"
#include "config/Session.h"
#include "engine/Engine.h"
#include "engine/Log.h"

namespace kelmor
{
namespace
{
struct State
{
    float total = 0;
    bool isPaused = false;
    int owner = -1;
    proto::Team ownerTeam = proto::TEAM_UNKNOWN;
    Event<> onPause, onUnpause;
    CombatTimescale timescale;
};
Session<State> s;

void Advance()
{
    s->timescale.Update();
    s->total += CombatTimebase::DeltaTime();
    EnergyMgr::Update();
}
const BattleWork s_work{BattleStep::Clock, &Advance, [] { CombatTimebase::Reset(); }};
} // namespace

void CombatTimebase::Update() { BattleWork::UpdateAll(); }

float CombatTimebase::DeltaTime() { return s->isPaused ? 0 : static_cast<float>(Clock::Frame()); }
float CombatTimebase::TotalTime() { return s->total; }
bool CombatTimebase::CombatPaused() { return s->isPaused; }
Event<>& CombatTimebase::OnPause() { return s->onPause; }
Event<>& CombatTimebase::OnUnpause() { return s->onUnpause; }

void CombatTimebase::PauseCombat()
{
    if (s->isPaused)
        return LogError("Combat timebase: attempt to pause combat when combat is already paused.  OnPause event will not be "
                        "raised.");
    s->onPause();
    s->isPaused = true;
    Post::TimebaseEnable(false);
}

void CombatTimebase::UnpauseCombat()
{
    if (!s->isPaused)
        return LogError("Combat timebase: attempt to unpause combat when combat is not paused.  OnUnpause event will not be "
                        "raised.");
    s->onUnpause();
    s->isPaused = false;
    Post::TimebaseEnable(true);
}

bool CombatTimebase::RequestOwn(int id, proto::Team team)
{
    if (s->owner != -1 && s->owner != id) return false;
    s->owner = id;
    s->ownerTeam = team;
    return true;
}

void CombatTimebase::ReleaseOwn(int id)
{
    SpeedupFinish(false);
    if (s->owner == -1) return LogWarning("Attempt to release timebase with null owner.");
    if (s->owner != id)
        return LogWarning("Attempt to release timebase with incorrect owner. Releasing owner: {}, current owner : {}", id,
                          s->owner);
    s->owner = -1;
    s->ownerTeam = proto::TEAM_UNKNOWN;
}

bool CombatTimebase::IsOwner(int id) { return s->owner != -1 && s->owner == id; }
int CombatTimebase::Owner() { return s->owner; }
proto::Team CombatTimebase::GetOwnerTeam() { return s->ownerTeam; }

void CombatTimebase::RequestSpeedup(float scale, bool use2XInBattle) { s->timescale.RequestSpeedup(scale, use2XInBattle); }
void CombatTimebase::SpeedupFinish(bool finish2XInBattle) { s->timescale.RequestSpeedupFinish(finish2XInBattle); }
void CombatTimebase::LastBlow() { s->timescale.LastBlow(); }
void CombatTimebase::TvSyncOn() { s->timescale.TvSyncOn(); }
void CombatTimebase::TvSyncOff() { s->timescale.TvSyncOff(); }

void CombatTimebase::Reset(bool resetTime)
{
    if (s->owner != -1) LogWarning("CombatTimebase has been reset with a non-null owner.");
    s->owner = -1;
    s->ownerTeam = proto::TEAM_UNKNOWN;
    if (s->isPaused) { // without a command, because no battle is running that could log it
        s->onUnpause();
        s->isPaused = false;
    }
    if (resetTime) s->total = 0;
    s->timescale.Reset();
}

} // namespace kelmor
