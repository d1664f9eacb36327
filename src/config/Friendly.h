#pragma once

#include "engine/Calendar.h"

#include <string>
#include <string_view>

// Formats numbers and times for the player. The words are in the game's texts, under "TIME_…" and "DATETIME_…".
namespace kelmor::KUtility
{

// The largest unit and, unless singleNum, the next one: "2h 5m", "3d". Seconds are rounded first.
std::string GetFriendlyTimeString(double seconds, bool singleNum = false);
std::string GetFriendlyTimeString(TimeSpan time, bool singleNum = false);

std::string DayTimeToString(double timeOfDay, bool alwaysKeepHour = false); // "01:02:05", "02:05"
std::string DateTimeToString(DateTime time);                                // "yesterday 23:10:00", or with the date
std::string DateTimeToMinute(DateTime time);                                // the same without seconds

std::string GetFriendlyBytes(int bytes, int percision = 1); // "1.5KB"
std::string GetStarString(int star);                        // one "★" for each star

// Multiplies a formatted price and keeps its format: "9,99 €" becomes "19,98 €". The last separator is the decimal mark, unless
// exactly three digits follow it and it is the only kind of separator. A text that isn't a price is returned unchanged.
std::string GetFakeDiscount(std::string_view formattedPrice, double fakeDiscountParam);

} // namespace kelmor::KUtility
