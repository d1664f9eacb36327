#pragma once

#include <cmath>

namespace kelmor
{

// The price in gems for skipping a wait and for missing gold and food.
inline int GemCostOf(int seconds, int gold = 0, int food = 0)
{
    const float time = static_cast<float>(seconds);
    return static_cast<int>(std::ceil(time / 360 + std::sqrt(time) + static_cast<float>((gold + food) / 100)));
}

} // namespace kelmor
