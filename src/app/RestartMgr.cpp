#include "app/RestartMgr.h"

#include "app/Launch.h"
#include "assets/ResourceMgr.h"
#include "battle/flow/CombatMgr.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "core/Restart.h"
#include "engine/Background.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/Scenes.h"
#include "engine/ui/UIInput.h"
#include "engine/ui/UITouch.h"

#include <algorithm>

namespace kelmor
{

static const Setting<int> kAutoRestartTime{"AutoRestartTime", 900}; // seconds away

void RestartMgr::Created() { On(OnRestartAsked(), &RestartMgr::RestartGame); }
void RestartMgr::Destroyed() { SetRestarting(false); }

void RestartMgr::AppPaused() { m_pauseTime = Clock::Real(); }
void RestartMgr::AppResumed()
{
    const auto left = std::exchange(m_pauseTime, {}); // empty: restoring a minimised window also calls this
    const CombatMgr* battle = CombatMgr::Exists() ? &CombatMgr::Instance() : nullptr;
    if (battle && !battle->IsIdle()) return; // the fight or the changes to a defence would be lost
    const Object* selected = UITouch::Selected();
    const auto* field = selected ? selected->Get<UIInput>() : nullptr;
    if (field && !field->Value().empty()) return; // the player is writing
    if (left && Clock::Real() - *left > kAutoRestartTime) Restart("the player was away for long");
}

void RestartMgr::RestartGame(double delay)
{
    const double time = Clock::Real() + delay;
    m_scheduledTime = IsRestarting() ? std::min(m_scheduledTime, time) : time;
    if (!IsRestarting()) RestartGameProcess();
}

Process RestartMgr::RestartGameProcess()
{
    SetRestarting(true);
    co_await Until([this] { return !RestartHold::Any() && Clock::Real() >= m_scheduledTime; });
    Log("RestartGameProcess");
    Preferences::Save();
    ResourceMgr::UnloadAll();
    KillAll();
    co_await EndOfFrame();
    SessionBase::DropAll();
    KillAll();              // objects that were created while others ended
    Clock::SetTimeScale(1); // a battle's pause ends with it
    co_await EndOfFrame();
    static_cast<void>(FreeUnused());
    SetRestarting(false);
    Launch();
}

void RestartMgr::KillAll() const
{
    ForgetBackgroundWork(); // a scene that is being read must not wake among the next ones
    for (Object* root : std::vector(Object::Roots()))
        if (root != &GetObject()) root->DestroyNow(); // at once, so that nothing else runs in this frame
}

} // namespace kelmor
