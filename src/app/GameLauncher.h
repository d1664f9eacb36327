#pragma once

#include "core/ITask.h"
#include "engine/Process.h"
#include "engine/Tweener.h"

namespace kelmor
{

class StartUp;

// The first thing there is: shows the splash, then the loading screen, and brings in the interface and the core. Its scene
// is loaded anew by each restart.
class GameLauncher : public Component, public ITask
{
    COMPONENT(GameLauncher)

    std::vector<Ref<Object>> tempObjects;     // go when the splash begins
    std::vector<Ref<Object>> splashObjects;   // move below the interface's root, and go after the splash
    std::vector<Ref<Tweener>> launchTweeners; // one after the other

    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override { return CalcTotalProgress(m_step, m_stepProgress); }
    std::string TaskDescription() const override { return m_stepDescription; }

    static float CalcTotalProgress(int step, float stepProgress);

private:
    void Created() override;
    void Started() override { LaunchGameProcess(); }
    Process LaunchGameProcess();
    Task<void> ShowSplash();
    Task<StartUp*> LoadCore();
    Task<void> FollowStartUp(Ref<StartUp> startUp);
    Process NotifyCorruptedAppData(std::string detail);

    int m_step = 0; // 0: loads the core, 1: the core starts, 2: done
    float m_stepProgress = 0;
    std::string m_stepDescription = "Loading ...";
};

} // namespace kelmor
