#include "config/Days.h"

#include "config/Values.h"
#include "engine/Calendar.h"
#include "proto/shared.pb.h"

#include <algorithm>

namespace kelmor
{
using KUtility::ONE_DAY_SECOND;

int Days::Of(std::int64_t second) const
{
    const std::int64_t shown = second + m_zone;
    return static_cast<int>(shown / ONE_DAY_SECOND - (shown % ONE_DAY_SECOND < 0 ? 1 : 0));
}

int Days::Of(const proto::KDate& date)
{
    // An invalid date counts as long past.
    if (date.year < 1 || date.year > 9999 || date.month < 1 || date.month > 12 || date.day < 1) return -1'000'000;
    const DateTime first = DateTime::Of(date.year, date.month, 1, 0, 0, 0, TimeKind::Utc);
    return static_cast<int>(first.ToUnix() / ONE_DAY_SECOND) + std::min(date.day, 31) - 1;
}

std::int64_t Days::Start() const { return std::int64_t{Today()} * ONE_DAY_SECOND - m_zone; }
int Days::Left() const { return static_cast<int>(Start() + ONE_DAY_SECOND - m_now); }

proto::KDate Days::Date(int day) const
{
    const DateTime date = DateTime::FromUnix(std::int64_t{day} * ONE_DAY_SECOND);
    return {.year = date.Year(), .month = date.Month(), .day = date.Day()};
}
proto::KDate Days::Date() const { return Date(Today()); }

} // namespace kelmor
