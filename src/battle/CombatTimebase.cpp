#include "battle/CombatTimebase.h"

#include "battle/Battle.h"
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
    float step = 0, total = 0;
    bool isPaused = false;
    int owner = -1;
    Event<> onPause, onUnpause;
};
Session<State> s;

void Advance()
{
    s->step = s->isPaused ? 0 : static_cast<float>(Clock::Frame());
    s->total += s->step;
    EnergyMgr::Update();
}
const BattleWork s_work{BattleStep::Clock, &Advance, &CombatTimebase::Reset};
} // namespace

void CombatTimebase::Update() { BattleWork::UpdateAll(); }

float CombatTimebase::DeltaTime() { return s->step; }
float CombatTimebase::TotalTime() { return s->total; }
bool CombatTimebase::CombatPaused() { return s->isPaused; }
Event<>& CombatTimebase::OnPause() { return s->onPause; }
Event<>& CombatTimebase::OnUnpause() { return s->onUnpause; }

void CombatTimebase::PauseCombat()
{
    if (s->isPaused) return LogError("the battle is paused already");
    s->isPaused = true;
    Post::TimebaseEnable(false);
    s->onPause();
}

void CombatTimebase::UnpauseCombat()
{
    if (!s->isPaused) return LogError("the battle isn't paused");
    s->isPaused = false;
    Post::TimebaseEnable(true);
    s->onUnpause();
}

bool CombatTimebase::RequestOwn(int id, proto::Team)
{
    if (s->owner != -1 && s->owner != id) return false;
    s->owner = id;
    return true;
}

void CombatTimebase::ReleaseOwn(int id)
{
    if (s->owner == id) s->owner = -1;
}

int CombatTimebase::Owner() { return s->owner; }

void CombatTimebase::Reset()
{
    s->step = s->total = 0;
    s->isPaused = false;
    s->owner = -1;
}

} // namespace kelmor
