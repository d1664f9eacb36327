#pragma once

#include "config/Days.h"
#include "config/SheetRows.h"
#include "engine/Text.h"
#include "proto/shared.pb.h"

#include <optional>
#include <string>
#include <vector>

// Offers of certain days of the month, as the game and its server read them.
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
