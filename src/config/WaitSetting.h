#pragma once

#include "config/Configurations.h"

// A setting that the player, or the game for him, waits for on the way into the city. One wrong cell (0.1 that became
// 2147483647) would keep him out for ever: what is longer than anybody waits counts as not set.
//     static const WaitSetting kRetryWait{"ServerLocatorRetryWait", 1, 30};      seconds: usually, and at most
//     static const TimeoutSetting kLoginTimeout{"LoginTimeout", 10, 60};         likewise; none at all would be for ever
namespace kelmor
{

class WaitSetting
{
public:
    WaitSetting(const char* key, float usual, float most, float least = 0)
        : m_seconds(key, usual), m_usual(usual), m_most(most), m_least(least)
    {}
    operator float() const
    {
        const float seconds = m_seconds;
        return seconds >= m_least && seconds <= m_most ? seconds : m_usual;
    }

private:
    Setting<float> m_seconds;
    float m_usual, m_most, m_least;
};

class TimeoutSetting : public WaitSetting
{
public:
    TimeoutSetting(const char* key, float usual, float most) : WaitSetting(key, usual, most, 0.1f) {}
};

} // namespace kelmor
