#pragma once

#include <cstdint>

// Food, tickets and tokens that time produces. The practice server counts by the same rule.
namespace kelmor
{

// What has been produced since the timer, which moves on by whole intervals; 0 for nothing. A full store leaves the timer
// where it is: it begins anew when something is spent.
inline int ModProductRes(int held, int limit, int interval, int amount, int now, int& timer)
{
    if (held >= limit || interval <= 0 || timer <= 0 || now - timer < interval) return 0;
    const int times = (now - timer) / interval;
    const std::int64_t produced = std::int64_t(times) * amount;
    if (held + produced > limit) return limit - held;
    timer += times * interval;
    return static_cast<int>(produced);
}

} // namespace kelmor
