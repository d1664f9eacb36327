#pragma once

#include <algorithm>
#include <string>

namespace kelmor
{

// The setting that tells what the next card costs, after so many draws of this day. Game and server ask the same.
inline std::string FortuneCostSetting(int draws, int lastChange)
{
    const int number = std::min(draws + 1, lastChange);
    return "FortuneTellerGemCost" + (draws > 0 && number > 1 ? std::to_string(number) : "");
}

} // namespace kelmor
