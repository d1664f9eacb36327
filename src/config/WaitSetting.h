#pragma once

#include "config/Configurations.h"

// A duration that the player has to wait on the way into the city. A mistake in the sheet (2147483647 instead of 0.1) would
// lock players out for good, so a value outside the limits is replaced by the default.
//     static const WaitSetting kRetryWait{"ServerLocatorRetryWait", 1, 30};      default and maximum, in seconds
//     static const TimeoutSetting kLoginTimeout{"LoginTimeout", 10, 60};         the same, but never 0 (no limit)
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
