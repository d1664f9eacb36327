#pragma once

#include "engine/Component.h"

namespace kelmor
{

// Handles the device's back key if no button does. In the city, on the map and in battles, the second press leaves the game.
class BackKey : public Component
{
    PLAIN_COMPONENT(BackKey)
    static bool ShouldPromptToQuit();

private:
    void Update() override;
    void HandleMinimize();

    double m_lastMinimizeTime = -1e9; // real time
};

} // namespace kelmor
