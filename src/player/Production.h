#pragma once

#include <cstdint>

// Food, tickets and tokens that are produced over time. The practice server uses the same function.
namespace kelmor
{

// Returns the amount produced since `timer`, and moves `timer` forward by whole intervals. 0 if nothing was produced. At the
// limit `timer` doesn't change; it restarts when the player spends something.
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
