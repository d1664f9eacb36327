#include "config/Friendly.h"

#include "config/ServerTime.h"
#include "config/Values.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "engine/TextFormat.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace kelmor::KUtility
{
namespace
{
template <class... Args>
std::string Say(std::string_view key, const Args&... args)
{
    return Format(Localisation::Get(key), args...);
}

// Formats a unit together with the next smaller one. If only the larger unit is shown, it is rounded.
std::string SayUnits(std::string_view key, std::string_view smallerKey, int units, int smaller, int roundUpFrom, bool singleNum)
{
    if (smaller != 0 && !singleNum) return Say(smallerKey, units, smaller);
    return Say(key, units + (smaller >= roundUpFrom ? 1 : 0));
}

constexpr bool IsDigit(char c) { return c >= '0' && c <= '9'; }

struct Price
{
    double value;
    bool commaDecimals;
};

// Accepts digits with "." and "," between them, and the spaces and apostrophes that some countries use to group digits.
std::optional<Price> ReadPrice(std::string_view number)
{
    std::string marked; // without the characters that only group digits
    for (const std::string_view group : {" ", "\u00A0", "\u202F", "'", "\u2019"})
        marked = ReplaceAll(marked.empty() ? number : marked, group, "");
    if (marked.find_first_not_of("0123456789.,") != marked.npos) return {};

    const std::size_t last = marked.find_last_of(".,");
    if (last == marked.npos) {
        const auto value = Parse<double>(marked);
        return value ? std::optional<Price>({*value, false}) : std::nullopt;
    }
    const char mark = marked[last];
    const std::size_t otherMark = marked.find(mark == ',' ? '.' : ',');
    const bool isGroup = marked.size() - last - 1 == 3 && otherMark == marked.npos;
    std::string whole = marked.substr(0, isGroup ? marked.size() : last);
    if (!isGroup && whole.find(mark) != whole.npos) return {}; // two decimal marks
    std::erase_if(whole, [](char c) { return !IsDigit(c); });
    const auto value = Parse<double>(isGroup ? whole : whole + "." + marked.substr(last + 1));
    if (!value) return {};
    return Price{*value, (mark == ',') != isGroup};
}
} // namespace

std::string GetFriendlyTimeString(double seconds, bool singleNum)
{
    return GetFriendlyTimeString(TimeSpan::Seconds(std::nearbyint(seconds)), singleNum);
}

std::string GetFriendlyTimeString(TimeSpan time, bool singleNum)
{
    const double total = time.TotalSeconds();
    if (total < ONE_MINUTE_SECOND) return Say("TIME_SECOND", total < 0.1 ? 0 : Round(total));
    if (total < ONE_HOUR_SECOND)
        return SayUnits("TIME_MINUTE", "TIME_MINUTE_SECOND", time.Minutes(), time.Seconds(), 30, singleNum);
    if (total < ONE_DAY_SECOND) return SayUnits("TIME_HOUR", "TIME_HOUR_MINUTE", time.Hours(), time.Minutes(), 30, singleNum);
    return SayUnits("TIME_DAY", "TIME_DAY_HOUR", time.Days(), time.Hours(), 12, singleNum);
}

std::string DayTimeToString(double timeOfDay, bool alwaysKeepHour)
{
    const auto whole = Truncate<std::int64_t>(timeOfDay);
    const std::string rest = fmt::format("{:02}:{:02}", whole % ONE_HOUR_SECOND / 60, whole % 60);
    return whole >= ONE_HOUR_SECOND || alwaysKeepHour ? fmt::format("{:02}:{}", whole / ONE_HOUR_SECOND, rest) : rest;
}

static std::string WithDay(DateTime time, const std::string& clock)
{
    const DateTime today = UserNow();
    if (time.Year() == today.Year()) switch (time.DayOfYear() - today.DayOfYear()) {
        case 0:
            return Say("DATETIME_TODAY", clock);
        case 1:
            return Say("DATETIME_TOMORROW", clock);
        case -1:
            return Say("DATETIME_YESTERDAY", clock);
        }
    return fmt::format("{:04}-{:02}-{:02} {}", time.Year(), time.Month(), time.Day(), clock);
}

std::string DateTimeToString(DateTime time) { return WithDay(time, DayTimeToString(time.TimeOfDay().TotalSeconds(), true)); }
std::string DateTimeToMinute(DateTime time) { return WithDay(time, fmt::format("{:02}:{:02}", time.Hour(), time.Minute())); }

std::string GetFriendlyBytes(int bytes, int percision)
{
    constexpr int kKilo = 1024, kMega = 1024 * 1024;
    if (bytes < kKilo) return fmt::format("{}B", bytes);
    const bool isMega = bytes >= kMega;
    return fmt::format("{:.{}f}{}", static_cast<double>(bytes) / (isMega ? kMega : kKilo), std::clamp(percision, 0, 9),
                       isMega ? "MB" : "KB");
}

std::string GetStarString(int star)
{
    constexpr int kMost = 99; // ratings come from the server, so they need a limit
    std::string stars;
    for (int i = 0; i < std::min(star, kMost); ++i) stars += "★";
    return stars;
}

std::string GetFakeDiscount(std::string_view formattedPrice, double fakeDiscountParam)
{
    const std::size_t start = formattedPrice.find_first_of("0123456789");
    if (fakeDiscountParam == 1 || start == formattedPrice.npos) return std::string(formattedPrice);
    const std::size_t end = formattedPrice.find_last_of("0123456789") + 1;
    const auto price = ReadPrice(formattedPrice.substr(start, end - start));
    if (!price) return std::string(formattedPrice);

    const double value = price->value * fakeDiscountParam;
    const bool isWhole = std::abs(value - std::round(value)) < 0.005;
    std::string number = isWhole ? Format("{0:N0}", std::round(value)) : Format("{0:N}", value);
    if (price->commaDecimals)
        for (char& c : number) c = c == ',' ? '.' : c == '.' ? ',' : c;
    return fmt::format("{}{}{}", formattedPrice.substr(0, start), number, formattedPrice.substr(end));
}

} // namespace kelmor::KUtility
