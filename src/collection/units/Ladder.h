#pragma once

#include <algorithm>
#include <cstdint>

// Raises levels, stars or ranks by a table of the experience needed.
//     const Ladder troopLevels{[](int level) { return troopExp.Get(level).expToNext; }};
//     const Height now = troopLevels.Climb({troop.level, troop.exp}, gain, player.Level(), Ladder::OneShort);
//     if (now == Height{troop.level, troop.exp}) return TellFull();
// The practice server uses the same class with its own table.
namespace kelmor
{

struct Height
{
    int step = 1;
    int exp = 0; // since the step was reached
    bool operator==(const Height&) const = default;
};

class Ladder
{
public:
    // The experience that can remain at the highest step.
    enum Rest
    {
        Nothing,
        OneShort, // one less than for the next step
        Anything
    };

    // `need` returns the experience for the next step, 0 after the last.
    explicit constexpr Ladder(int (*need)(int step)) : m_need(need) {}
    int Need(int step) const { return m_need(step); }

    // Has no effect above the highest step.
    Height Climb(Height from, int gain, int highest, Rest rest) const
    {
        if (from.step > highest || gain <= 0) return from;
        std::int64_t exp = std::int64_t{from.exp} + gain;
        Height to = from;
        for (int need; to.step < highest && (need = m_need(to.step)) > 0 && exp >= need; ++to.step) exp -= need;
        if (to.step >= highest || m_need(to.step) <= 0) {
            const int need = m_need(to.step);
            const std::int64_t most = need <= 0 || rest == Nothing ? 0 : rest == OneShort ? need - 1 : exp;
            exp = std::min(exp, most);
        }
        to.exp = static_cast<int>(exp);
        return to == from || (to.step == from.step && to.exp < from.exp) ? from : to;
    }

    // The experience until the highest step is full. The last item may exceed it; the rest is lost.
    int Room(Height from, int highest, Rest rest) const
    {
        if (from.step > highest) return 0;
        std::int64_t room = -std::int64_t{from.exp};
        int step = from.step, need = m_need(step);
        for (; step < highest && need > 0; need = m_need(++step)) room += need;
        if (need > 0 && rest != Nothing) room += rest == OneShort ? need - 1 : INT32_MAX;
        return static_cast<int>(std::clamp<std::int64_t>(room, 0, INT32_MAX));
    }

    // Converts to the total experience since the first step.
    int Total(Height height) const
    {
        std::int64_t total = height.exp;
        for (int step = 1; step < height.step; ++step) total += m_need(step);
        return static_cast<int>(std::min<std::int64_t>(total, INT32_MAX));
    }
    Height At(int total) const
    {
        Height height{1, std::max(total, 0)};
        for (int need; (need = m_need(height.step)) > 0 && height.exp >= need; ++height.step) height.exp -= need;
        return height;
    }

private:
    int (*m_need)(int step);
};

} // namespace kelmor
