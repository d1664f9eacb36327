#pragma once

#include "core/ITask.h"
#include "core/Starts.h"
#include "engine/Component.h"

#include <vector>

namespace kelmor
{

// Everything between the first picture and the log-in, in nine steps that the loading screen shows. StartUp.cpp lists what is
// started, in order.
class StartUp : public Component, public ITask
{
    COMPONENT(StartUp)
    static constexpr int TOTAL_START_STEP = 9;

    std::vector<std::string> coreSystems{"core_buildings"}; // templates created with the core

    Process StartGameCore(); // once
    Event<> onReady;         // raised when the player can log in

    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override { return float(m_startStep) / TOTAL_START_STEP; }
    std::string TaskDescription() const override { return m_stepDescription; }

private:
    void Created() override;
    Task<void> Show(int step, const char* description);
    Task<void> UpdateAssets();
    Task<void> InitManagers();
    Task<void> WaitForAccount();
    void CreateCoreSystems();

    int m_startStep = 0;
    std::string m_stepDescription;
};

} // namespace kelmor
