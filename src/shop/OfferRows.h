#pragma once

#include "config/Days.h"
#include "config/SheetRows.h"
#include "engine/Find.h"
#include "engine/Text.h"
#include "proto/shared.pb.h"

#include <cmath>
#include <optional>
#include <string>
#include <vector>

// The sheets of temporary offers, which client and server share.
namespace kelmor
{

// Times are in milliseconds since 1970.
inline std::int64_t OfferEnd(std::int64_t begun, float hours) { return begun + std::lround(hours * 3600) * 1000; }

// The sheet "CampaignFinishTrigger": packages offered after the first victory at a campaign node.
struct ResCampaignTrigger
{
    int id = 0;
    std::string activePackageId1, activePackageId2, icon, title;
    float activeHour = 0;
    std::string node; // only read by the server
    bool Holds(std::string_view package) const { return activePackageId1 == package || activePackageId2 == package; }
};
inline void DescribeCampaignTrigger(Columns<ResCampaignTrigger>& column)
{
    column("Id", &ResCampaignTrigger::id).Key();
    column("Active Package Id 1", &ResCampaignTrigger::activePackageId1);
    column("Active Package Id 2", &ResCampaignTrigger::activePackageId2);
    column("Icon", &ResCampaignTrigger::icon);
    column("Title", &ResCampaignTrigger::title);
    column("Package Life Time Hour", &ResCampaignTrigger::activeHour);
    column("Node", &ResCampaignTrigger::node);
}

struct ResTimelyTrigger
{
    std::string id, type, activePackage, icon;
    std::vector<int> months;
    int monthStart = 0, monthEnd = 0;

    // The number of days left after today; empty if the offer isn't available. An offer until the 31st ends with the month.
    std::optional<int> DaysLeft(const Days& clock) const
    {
        const proto::KDate date = clock.Date();
        if (type != "monthly" || !Contains(months, date.month) || date.day < monthStart) return {};
        const int first = Days::Of({.year = date.year, .month = date.month, .day = 1});
        const int next = Days::Of({.year = date.year + date.month / 12, .month = date.month % 12 + 1, .day = 1});
        const int left = std::min(first + monthEnd, next) - 1 - clock.Today();
        return left < 0 ? std::nullopt : std::optional(left);
    }
};

// The sheet "HeroPowerUpPackage": its first row contains the packages for a new hero, the second those for new soldiers.
struct ResRankItemPackage
{
    std::string PackageId1, PackageId2;
    float activeHour = 0;
};

inline void DescribeRankItemPackage(Columns<ResRankItemPackage>& column)
{
    column("Active Package Id 1", &ResRankItemPackage::PackageId1);
    column("Active Package Id 2", &ResRankItemPackage::PackageId2);
    column("Package Life Time Hour", &ResRankItemPackage::activeHour);
}

inline void DescribeTimelyTrigger(Columns<ResTimelyTrigger>& column)
{
    column("Id", &ResTimelyTrigger::id).Needed().Key();
    column->type = ToLower(column.Get<std::string>("Type"));
    for (const std::string& month : Split(column.Get<std::string>("Month"), ';'))
        if (const auto number = Parse<int>(month)) column->months.push_back(*number);
    column("Monthly Start", &ResTimelyTrigger::monthStart);
    column("Monthly End", &ResTimelyTrigger::monthEnd);
    column("Active Package", &ResTimelyTrigger::activePackage);
    column("Icon", &ResTimelyTrigger::icon);
}

} // namespace kelmor
