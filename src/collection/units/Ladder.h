#pragma once

#include <algorithm>
#include <cstdint>

// Growth by a table: so much experience makes the next level, star or rank.
//     const Ladder troopLevels{[](int level) { return troopExp.Get(level).expToNext; }};
//     const Height now = troopLevels.Climb({troop.level, troop.exp}, gain, player.Level(), Ladder::OneShort);
//     if (now == Height{troop.level, troop.exp}) return TellFull();
// The practice server climbs the same way, over its own table.
namespace kelmor
{

struct Height
{
    int step = 1;
    int exp = 0; // above the step
    bool operator==(const Height&) const = default;
};

class Ladder
{
public:
    // What may remain above the highest step.
    enum Rest
    {
        Nothing,
        OneShort, // of the next step
        Anything
    };

    // Need: what the next step asks for, 0 at the end.
    explicit constexpr Ladder(int (*need)(int step)) : m_need(need) {}
    int Need(int step) const { return m_need(step); }

    // Who is full already stays as he is: nothing is taken.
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

    // How much more it takes. Who is nearly full takes one more item all the same: the rest of it is lost.
    int Room(Height from, int highest, Rest rest) const
    {
        if (from.step > highest) return 0;
        std::int64_t room = -std::int64_t{from.exp};
        int step = from.step, need = m_need(step);
        for (; step < highest && need > 0; need = m_need(++step)) room += need;
        if (need > 0 && rest != Nothing) room += rest == OneShort ? need - 1 : INT32_MAX;
        return static_cast<int>(std::clamp<std::int64_t>(room, 0, INT32_MAX));
    }

    // For those who are known by all that they ever got.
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
