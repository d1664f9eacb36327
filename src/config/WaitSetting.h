#pragma once

#include "config/Configurations.h"

// A setting that the player, or the game for him, waits for on the way into the city. One wrong cell (0.1 that became
// 2147483647) would keep him out for ever: what is longer than anybody waits, or no time at all, counts as not set.
//     static const WaitSetting kLoginTimeout{"LoginTimeout", 10, 60};          seconds: usually, and at most
namespace kelmor
{

class WaitSetting
{
public:
    WaitSetting(const char* key, float usual, float most) : m_seconds(key, usual), m_usual(usual), m_most(most) {}
    operator float() const
    {
        const float seconds = m_seconds;
        return seconds >= 0 && seconds <= m_most ? seconds : m_usual;
    }

private:
    Setting<float> m_seconds;
    float m_usual, m_most;
};

} // namespace kelmor
