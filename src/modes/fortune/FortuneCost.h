#pragma once

#include <algorithm>
#include <string>

namespace kelmor
{

// The setting with the next card's price, after this number of draws on the same day. Used by the client and by the server.
inline std::string FortuneCostSetting(int draws, int lastChange)
{
    const int number = std::min(draws + 1, lastChange);
    return "FortuneTellerGemCost" + (draws > 0 && number > 1 ? std::to_string(number) : "");
}

} // namespace kelmor
