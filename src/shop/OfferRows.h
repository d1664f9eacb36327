#pragma once

#include "config/Days.h"
#include "config/SheetRows.h"
#include "engine/Text.h"
#include "proto/shared.pb.h"

#include <cmath>
#include <optional>
#include <string>
#include <vector>

// Offers that stay for a while, as the game and its server read them.
namespace kelmor
{

struct ResTimelyTrigger
{
    std::string id, type, activePackage, icon;
    std::vector<int> months;
    int monthStart = 0, monthEnd = 0;

    // How many days come after today; none: it isn't on. One until the 31st ends with each month.
    std::optional<int> DaysLeft(const Days& clock) const
    {
        const proto::KDate date = clock.Date();
        if (type != "monthly" || std::ranges::find(months, date.month) == months.end() || date.day < monthStart) return {};
        const int first = Days::Of({.year = date.year, .month = date.month, .day = 1});
        const int next = Days::Of({.year = date.year + date.month / 12, .month = date.month % 12 + 1, .day = 1});
        const int left = std::min(first + monthEnd, next) - 1 - clock.Today();
        return left < 0 ? std::nullopt : std::optional(left);
    }
};

// The sheet "HeroPowerUpPackage": what makes a hero stronger (its first row) and what soldiers (its second).
struct ResRankItemPackage
{
    int id = 0;
    std::string PackageId1, PackageId2, title, icon;
    float activeHour = 0;
    std::int64_t End(std::int64_t triggered) const // both in milliseconds since 1970
    {
        return triggered + std::lround(activeHour * 3600) * 1000;
    }
};

inline void DescribeRankItemPackage(Columns<ResRankItemPackage>& column)
{
    column("Id", &ResRankItemPackage::id);
    column("Active Package Id 1", &ResRankItemPackage::PackageId1);
    column("Active Package Id 2", &ResRankItemPackage::PackageId2);
    column("Title", &ResRankItemPackage::title);
    column("Package Life Time Hour", &ResRankItemPackage::activeHour);
    column("Icon", &ResRankItemPackage::icon);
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
