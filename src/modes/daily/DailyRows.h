#pragma once

#include "config/SheetColumns.h"

// The sheets of daily rewards, used by the client and by the server.
namespace kelmor
{

// The sheet "DailyLoginReward": each tab is a table, and its rows are the days of a month.
struct DailyRewardPart
{
    std::string name; // as loot tables name things
    int count = 0;
};
struct ResDailyReward
{
    std::string table;
    int dayOfMonth = 0;
    std::string abGroupId, loot;
    std::vector<DailyRewardPart> rewards;
};
inline void DescribeDailyReward(Columns<ResDailyReward>& column)
{
    column.Category(&ResDailyReward::table).Key();
    column("Day Of Month", &ResDailyReward::dayOfMonth);
    column("ab group id", &ResDailyReward::abGroupId);
    column("Loot Table", &ResDailyReward::loot);
    column.Numbered(1, 3, &ResDailyReward::rewards, [](Columns<DailyRewardPart>& part) {
        part("Reward {}", &DailyRewardPart::name).Needed();
        part("Reward Qty {}", &DailyRewardPart::count).Needed();
    });
}

// The sheet "DailyBuff": the additional rewards of victories during the blessing.
struct ResDailyBuff
{
    std::string id, type; // type: as loot tables name it
    int amount = 0;       // percent
    bool enable = false;
};
inline void DescribeDailyBuff(Columns<ResDailyBuff>& column)
{
    column("Id", &ResDailyBuff::id).Key();
    column("Type", &ResDailyBuff::type);
    column("Amount", &ResDailyBuff::amount);
    column.Flag("Enable", &ResDailyBuff::enable);
}

} // namespace kelmor
