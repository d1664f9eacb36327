#include "server/Calendar.h"

#include "engine/Guard.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "proto/practice.pb.h"
#include "server/Players.h"
#include "server/Sheet.h"
#include "server/Time.h"

#include <algorithm>
#include <limits>
#include <map>

namespace kelmor::practice
{

namespace
{

struct CalendarRow
{
    std::string name, day;                        // A, B or C: only on every third day
    int every = 0, lasts = 0, from = 0, step = 0; // seconds
};
const ServerSheet<CalendarRow> rows{"Calendar", [](Columns<CalendarRow>& column) {
                                        column("Name", &CalendarRow::name).Key();
                                        column("Every", &CalendarRow::every);
                                        column("Lasts", &CalendarRow::lasts);
                                        column("From", &CalendarRow::from);
                                        column("Step", &CalendarRow::step);
                                        column("Day", &CalendarRow::day);
                                    }};
constexpr int kDay = 86'400, kNever = std::numeric_limits<int>::max();

std::map<std::string, OccasionDeeds>& Deeds()
{
    static std::map<std::string, OccasionDeeds> deeds;
    return deeds;
}

bool IsItsDay(const CalendarRow& row, int second) { return row.day.empty() || row.day.front() - 'A' == second / kDay % 3; }

std::optional<Occasion> At(const CalendarRow& row, int second)
{
    if (row.every < 1) return {};
    const int number = (second - row.from) / row.every, start = row.from + number * row.every;
    if (second >= start + row.lasts || !IsItsDay(row, start)) return {};
    return Occasion{row.name, start, start + row.lasts, number};
}

// The next time after `second` at which the event starts, ends or takes a step.
int NextAfter(const CalendarRow& row, int second)
{
    if (row.every < 1) return kNever;
    if (const auto now = At(row, second)) {
        const int step = row.step > 0 ? now->start + ((second - now->start) / row.step + 1) * row.step : now->end;
        return std::min(step, now->end);
    }
    int start = row.from + ((second - row.from) / row.every + 1) * row.every;
    for (const int latest = start + 3 * std::max(row.every, kDay); !IsItsDay(row, start); start += row.every)
        if (start > latest) return kNever; // never on its day
    return start;
}

// If a function throws, the error is logged and the others still run. It isn't called again.
void Do(void (*deed)(World&, const Occasion&), World& world, const Occasion& occasion)
{
    try {
        if (deed) deed(world, occasion);
    } catch (const std::exception& trouble) {
        LogError("{}: {}", occasion.name, trouble.what());
    }
}

} // namespace

InCalendar::InCalendar(const std::string& name, OccasionDeeds deeds)
{
    if (!Deeds().emplace(name, deeds).second) throw std::logic_error("Two features for " + name);
}

std::optional<Occasion> Running(const std::string& name, int at) { return At(rows.Get(name), at); }

std::vector<Occasion> Unpaid(World& world, const Occasion& now)
{
    constexpr std::size_t kMost = 1 + 30;
    auto& paid = world.Change<WorldClock>().paid;
    auto last = std::ranges::find(paid, now.name, &RunningOccasion::name);
    if (last == paid.end()) last = paid.insert(paid.end(), {.name = now.name, .start = now.start - 1});
    std::vector<Occasion> unpaid;
    const CalendarRow& row = rows.Get(now.name);
    for (int start = now.start; row.every > 0 && start > last->start && unpaid.size() < kMost; start -= row.every)
        if (const auto one = At(row, start)) unpaid.push_back(*one);
    last->start = now.start;
    return unpaid;
}

std::vector<std::string> CalendarNames()
{
    std::vector<std::string> names;
    for (const CalendarRow& row : rows.Rows()) names.push_back(row.name);
    return names;
}

int NextStart(const std::string& name)
{
    int first = kNever;
    for (const CalendarRow& row : rows.Rows()) {
        if (row.every < 1 || !(name.empty() || EqualsIgnoringCase(name, row.name))) continue;
        int start = row.from + ((Now() - row.from) / row.every + 1) * row.every;
        for (const int latest = start + 3 * std::max(row.every, kDay); !IsItsDay(row, start) && start <= latest;)
            start += row.every;
        if (IsItsDay(row, start)) first = std::min(first, start);
    }
    return first == kNever ? 0 : first;
}

bool World::Lives() { return s_lives || s_saidTime != 0; }

void World::CatchUp()
{
    if (m_isCatchingUp || !Lives()) return;
    m_players.HoldClock();
    const int now = Now();
    int lived = Get<WorldClock>().lived;
    const auto due = [&](int second) {
        int next = kNever;
        for (const CalendarRow& row : rows.Rows()) next = std::min(next, NextAfter(row, second));
        return next;
    };
    if (lived == 0) { // a new world starts in the middle of running events, so begin them
        lived = now;
        for (const CalendarRow& row : rows.Rows())
            if (const auto running = At(row, now)) lived = std::min(lived, running->start - 1);
        Change<WorldClock>().lived = lived;
    }
    if (due(lived) > now) return;

    m_isCatchingUp = true;
    const Guard isThere = [this] {
        s_moment = 0;
        m_isCatchingUp = false;
    };
    for (int next = due(lived); next <= now; next = due(lived)) {
        // After a long absence, only the first and the last day are processed.
        if (next - Get<WorldClock>().lived > kDay && now - next > kDay) next = due(now - kDay);
        s_moment = lived = next;
        for (const CalendarRow& row : rows.Rows()) {
            const OccasionDeeds& deeds = Deeds()[row.name];
            const auto running = At(row, next);
            auto& known = Change<WorldClock>().running;
            const auto before = std::ranges::find(known, row.name, &RunningOccasion::name);
            const bool isNew = running && (before == known.end() || before->start != running->start);
            if (before != known.end() && (!running || isNew)) {
                const int number = row.every > 0 ? (before->start - row.from) / row.every : 0; // 0: no longer in the sheet
                const Occasion over{row.name, before->start, before->start + row.lasts, number};
                known.erase(before);
                Do(deeds.end, *this, over);
            }
            if (isNew) {
                Change<WorldClock>().running.push_back({.name = row.name, .start = running->start});
                Do(deeds.begin, *this, *running);
            } else if (running && row.step > 0 && (next - running->start) % row.step == 0) {
                Do(deeds.step, *this, *running);
            }
        }
    }
    Change<WorldClock>().lived = lived;
}

} // namespace kelmor::practice
