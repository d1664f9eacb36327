#pragma once

#include "server/Time.h"
#include "server/World.h"

#include <optional>

// What comes and goes by the server's clock. When stands in the sheet "Calendar", so that somebody who plans an evening sees it
// at a glance; what it brings about is said by its feature:
//     const InCalendar boss{"WorldBoss", {.begin = &Appear, .step = &Wound, .end = &Reward}};
// Nothing runs between two requests: the next one lives through all that was due meanwhile, in order, and Now() is each time
// the moment at which it happens.
namespace kelmor::practice
{

struct Occasion
{
    std::string name;
    int start = 0, end = 0; // s since 1970
    int number = 0;         // counts on: whose turn is it?
};

struct OccasionDeeds
{
    void (*begin)(World&, const Occasion&) = nullptr; // exactly once for each occasion, and so is its end
    void (*step)(World&, const Occasion&) = nullptr;  // every "Step" seconds in between
    void (*end)(World&, const Occasion&) = nullptr;
};

struct InCalendar
{
    InCalendar(const std::string& name, OccasionDeeds deeds);
};

std::optional<Occasion> Running(const std::string& name, int at = Now());
int NextStart(const std::string& name);   // after now; without a name the first of all; 0: never
std::vector<std::string> CalendarNames(); // of all its rows

} // namespace kelmor::practice
