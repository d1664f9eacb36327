#pragma once

#include "engine/Calendar.h"

#include <string>
#include <string_view>

// Numbers and times as the player reads them. Their words stand in the game's texts, under "TIME_…" and "DATETIME_…".
namespace kelmor::KUtility
{

// The largest unit and, unless singleNum, the next one: "2h 5m", "3d". Seconds are rounded first.
std::string GetFriendlyTimeString(double seconds, bool singleNum = false);
std::string GetFriendlyTimeString(TimeSpan time, bool singleNum = false);

std::string DayTimeToString(double timeOfDay, bool alwaysKeepHour = false); // "01:02:05", "02:05"
std::string DateTimeToString(DateTime time);                                // "yesterday 23:10:00", beyond that with the date
std::string DateTimeToMinute(DateTime time);                                // the same where nobody asks for seconds

std::string GetFriendlyBytes(int bytes, int percision = 1); // "1.5KB"
std::string GetStarString(int star);                        // one "★" for each

// A price as a store writes it, with its number multiplied: "9,99 €" becomes "19,98 €". The last mark in the number is
// the decimal one, unless exactly three digits follow it and no other kind of mark stands before it. What is no price
// comes back unchanged.
std::string GetFakeDiscount(std::string_view formattedPrice, double fakeDiscountParam);

} // namespace kelmor::KUtility
