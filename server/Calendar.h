#pragma once

#include "server/Time.h"
#include "server/World.h"

#include <optional>

// Events that start and end by the server's clock. The sheet "Calendar" has their times; their features say what happens:
//     const InCalendar boss{"WorldBoss", {.begin = &Appear, .step = &Wound, .end = &Reward}};
// Nothing runs between two requests. The next request first processes everything that has become due, in order, with Now() set
// to the time of each event.
namespace kelmor::practice
{

struct Occasion
{
    std::string name;
    int start = 0, end = 0; // s since 1970
    int number = 0;         // counts the event's occurrences
};

struct OccasionDeeds
{
    void (*begin)(World&, const Occasion&) = nullptr; // called exactly once for each occurrence, like `end`
    void (*step)(World&, const Occasion&) = nullptr;  // every "Step" seconds in between
    void (*end)(World&, const Occasion&) = nullptr;
};

struct InCalendar
{
    InCalendar(const std::string& name, OccasionDeeds deeds);
};

// For regular rewards: this occurrence, and at most 30 before it that a long absence has skipped. Each is returned once.
std::vector<Occasion> Unpaid(World& world, const Occasion& now);

std::optional<Occasion> Running(const std::string& name, int at = Now());
int NextStart(const std::string& name); // after now; with an empty name, of any event; 0: never
std::vector<std::string> CalendarNames();

} // namespace kelmor::practice
