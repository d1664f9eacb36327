#pragma once

#include "engine/Color.h"

#include <string>
#include <vector>

namespace kelmor
{

// Things in a package, by name, with their number.
struct ResSimpleReward
{
    std::string thing;
    int count = 0;
};

// The sheet "MonthlyPackage": one day of a package.
struct ResMonthlyPackage
{
    std::string id, abGroupId;
    int day = 0;
    std::string loot;
    std::vector<ResSimpleReward> rewards;
};

// The sheet "PerpetualPackage".
struct ResPenpetualPackage
{
    std::string id, abGroupId;
    std::string loot;
    std::vector<ResSimpleReward> rewards;
};

// The sheet "ItemFrameRank": the colour of an item's frame.
struct ItemFrameRank
{
    int rank = 0;
    Color color = kWhite;
};

} // namespace kelmor
