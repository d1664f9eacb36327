#pragma once

#include "config/SheetColumns.h"

namespace kelmor
{

// The sheet "PlayerBuffInfo": a temporary bonus, for example on gold or food.
struct ResPlayerBuff
{
    std::string id, icon, locTag;
    std::string type; // name of a PlayerBuffType
    int amount = 0;   // in 1/10000: 10000 doubles the income
};

inline void DescribePlayerBuff(Columns<ResPlayerBuff>& column)
{
    column("Id", &ResPlayerBuff::id).Key();
    column("Icon", &ResPlayerBuff::icon);
    column("locTag", &ResPlayerBuff::locTag);
    column("Type", &ResPlayerBuff::type);
    column("Amount", &ResPlayerBuff::amount);
}

} // namespace kelmor
