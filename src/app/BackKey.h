#pragma once

#include "engine/Component.h"

namespace kelmor
{

// The device's back key where no button takes it: on the city, the map and the battle it leads out of the game, at the second
// press.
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
