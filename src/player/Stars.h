#pragma once

namespace kelmor
{

// Converts a battle's score in per cent to stars.
constexpr int StarsOf(int score)
{
    if (score < 1 || score > 100) return 0;
    return score < 50 ? 1 : score < 80 ? 2 : 3;
}

} // namespace kelmor
