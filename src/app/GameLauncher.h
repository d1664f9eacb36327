#pragma once

#include "core/ITask.h"
#include "engine/Process.h"
#include "engine/Tweener.h"

namespace kelmor
{

class StartUp;

// Runs first: shows the splash screen and the loading screen, and loads the UI and the core. Each restart loads its scene
// again.
class GameLauncher : public Component, public ITask
{
    COMPONENT(GameLauncher)

    std::vector<Ref<Object>> tempObjects;     // destroyed when the splash begins
    std::vector<Ref<Object>> splashObjects;   // moved below the UI's root, and destroyed after the splash
    std::vector<Ref<Tweener>> launchTweeners; // one after the other

    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override;
    std::string TaskDescription() const override;

    static float CalcTotalProgress(int step, float stepProgress);

private:
    void Created() override;
    void Started() override { LaunchGameProcess(); }
    Process LaunchGameProcess();
    Task<void> ShowSplash();
    Task<bool> LoadCore();
    Task<void> FollowStartUp();
    Process NotifyCorruptedAppData(std::string detail);

    int m_step = 0; // 0: loads the core, 1: the core starts, 2: done
    float m_loadProgress = 0;
    std::string m_stepDescription = "Loading ..."; // until the start-up has its own text
    Ref<StartUp> m_startUp;
};

} // namespace kelmor
