#pragma once

#include "config/Days.h"
#include "config/SheetRows.h"
#include "proto/city.pb.h"
#include "proto/shared.pb.h"

#include <string>
#include <vector>

namespace kelmor
{

// The sheet "StoreInfo": stores and temporary merchants.
struct ResStoreInfo
{
    std::string storeName, abGroupId;
    std::vector<int> autoRefreshTime;     // when its goods change: 830 is half past eight by the player's clock
    std::vector<int> arriveTime;          // for merchants that arrive at fixed times
    int triggerCD = 0, triggerChance = 0; // for merchants that follow a victory: hours between visits, per cent
    int unlockLevel = 0;                  // from this level on the player is told when the merchant is absent
    bool autoRefreshable = false, manualRefreshable = false;
    int keepTime = 0;                   // seconds that a merchant stays; 0: it is always there
    std::string prefab, merchantPrefab; // the airship; the merchant
    proto::Requirement requirement = proto::NoRequirement;
    std::string soundAction, locTagRefresh, dockedIcon;
    proto::BuildingType buildingType = proto::BUILDING_NONE;
    bool adsBuy = false;   // one ware is free after a video
    bool useReset = false; // it closes with its phase

    bool IsTriggerMerchant() const { return triggerCD >= 1 && triggerChance > 0; }
    bool IsTimeMerchant() const { return keepTime > 0; }
    bool IsAirship() const { return !prefab.empty(); }
};

// Times such as "0830;2030". Leaves out what isn't a number.
inline std::vector<int> ReadTimes(const std::string& cell)
{
    std::vector<int> times;
    for (const std::string& entry : Split(cell, ';'))
        if (const auto time = Parse<int>(Trim(entry))) times.push_back(*time);
    return times;
}

inline void DescribeStore(Columns<ResStoreInfo>& column)
{
    column("Name", &ResStoreInfo::storeName).Needed().Key();
    column("ab group id", &ResStoreInfo::abGroupId).TestGroup();
    column->autoRefreshTime = ReadTimes(column.Get<std::string>("Auto Refresh Time"));
    column->arriveTime = ReadTimes(column.Get<std::string>("Arrive time"));
    column("Trigger CD", &ResStoreInfo::triggerCD);
    column("Trigger Chance", &ResStoreInfo::triggerChance);
    column("Unlock Level", &ResStoreInfo::unlockLevel);
    column("Auto Refreshable", &ResStoreInfo::autoRefreshable);
    column("Manual Refreshable", &ResStoreInfo::manualRefreshable);
    column("Keep Time", &ResStoreInfo::keepTime);
    column("Prefab", &ResStoreInfo::prefab);
    column("Merchant Prefab", &ResStoreInfo::merchantPrefab);
    column("Requirement", &ResStoreInfo::requirement);
    column("Sound Action", &ResStoreInfo::soundAction);
    column("LocTagRefresh", &ResStoreInfo::locTagRefresh);
    column("DockedIcon", &ResStoreInfo::dockedIcon);
    column("Ads Buy", &ResStoreInfo::adsBuy);
    column("Building Type", &ResStoreInfo::buildingType, Match::Contains);
    column("UseReset", &ResStoreInfo::useReset);
}

// Daily recurring times. They are compared with seconds since 1970 by the player's local clock.
namespace timesOfDay
{
inline constexpr std::int64_t kDay = 86'400, kNever = 0;
inline std::int64_t On(const Days& clock, std::int64_t second) { return second - clock.Start() + clock.Today() * kDay; }
inline std::int64_t SecondOf(int time) { return time / 100 * 3600 + time % 100 * 60; }

inline std::int64_t Last(const std::vector<int>& times, std::int64_t now) // the latest that isn't after it
{
    std::int64_t last = kNever;
    for (const int time : times) {
        const std::int64_t today = now - now % kDay + SecondOf(time);
        last = std::max(last, today > now ? today - kDay : today);
    }
    return last;
}
inline std::int64_t Next(const std::vector<int>& times, std::int64_t now) // the first that is after it
{
    std::int64_t next = kNever;
    for (const int time : times) {
        std::int64_t today = now - now % kDay + SecondOf(time);
        if (today <= now) today += kDay;
        next = next == kNever ? today : std::min(next, today);
    }
    return next;
}
} // namespace timesOfDay

} // namespace kelmor
