#pragma once

#include "config/SheetRows.h"
#include "proto/shared.pb.h"

#include <string>
#include <vector>

// The sale's tasks, as the game and its server read them.
namespace kelmor
{

struct ResSalePromotion
{
    int id = 0;
    std::string desc;    // {0}: the date of its end
    std::string endTime; // date and time
    std::string theme;   // of the city
};
inline void DescribeSale(Columns<ResSalePromotion>& column)
{
    column("ID", &ResSalePromotion::id).Key();
    column("Desc", &ResSalePromotion::desc);
    column("EndTime", &ResSalePromotion::endTime);
    column("Theme", &ResSalePromotion::theme);
}

struct ResSalePromotionTask
{
    int id = 0, gemBuy = 0, gemSpend = 0;
    std::string titleKey, descKey, tierTag;
    std::vector<proto::GameThingInfo> rewards;
    bool haveCityTheme = false; // its first reward is another look of the city
    int Goal() const { return gemBuy + gemSpend; }

    // A player who already owns that look gets the second reward so many times instead.
    std::vector<proto::GameThingInfo> RewardsFor(bool ownsTheme, int times) const
    {
        if (!haveCityTheme || !ownsTheme || rewards.empty()) return rewards;
        std::vector<proto::GameThingInfo> others(rewards.begin() + 1, rewards.end());
        for (proto::GameThingInfo& thing : others) thing.count = thing.count * times;
        return others;
    }
};
inline void DescribeSaleTask(Columns<ResSalePromotionTask>& column)
{
    column("ID", &ResSalePromotionTask::id).Key();
    column("GemBuy", &ResSalePromotionTask::gemBuy);
    column("GemSpend", &ResSalePromotionTask::gemSpend);
    column("TitleKey", &ResSalePromotionTask::titleKey);
    column("DescKey", &ResSalePromotionTask::descKey);
    column("TierTag", &ResSalePromotionTask::tierTag);
    column("HaveCityTheme", &ResSalePromotionTask::haveCityTheme);
    for (const char* number : {"1", "2"}) {
        const auto thing = column.Get<proto::GameThing>(std::string("RewardThing") + number);
        const int count = column.Get<int>(std::string("RewardCount") + number);
        if (thing != proto::GameNone && count > 0)
            column->rewards.push_back(
                {.thing = thing, .count = count, .key = column.Get<std::string>(std::string("RewardID") + number)});
    }
}

} // namespace kelmor
