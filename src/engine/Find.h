#pragma once

#include "engine/Find.h"

#include <algorithm>
#include <concepts>
#include <functional>
#include <memory>
#include <ranges>
#include <utility>

namespace kelmor
{

// The first element of a list that has a value, or nullptr. Instead of a value it can be a condition.
//     if (const Hero* hero = FindIn(heroes, id, &Hero::id)) Show(*hero);
//     return FindIn(heroes, [](const Hero& hero) { return hero.level > 10; });
template <std::ranges::borrowed_range Range, class Wanted, class Member = std::identity>
auto FindIn(Range&& range, const Wanted& wanted, Member member = {}) -> decltype(std::addressof(*std::ranges::begin(range)))
{
    const auto found = [&] {
        if constexpr (std::indirect_unary_predicate<Wanted, std::projected<std::ranges::iterator_t<Range>, Member>>)
            return std::ranges::find_if(range, std::ref(wanted), std::move(member));
        else
            return std::ranges::find(range, wanted, std::move(member));
    }();
    return found == std::ranges::end(range) ? nullptr : std::addressof(*found);
}

// Whether an element of a list has a value:
//     if (Contains(heroes, id, &Hero::id)) …
template <std::ranges::input_range Range, class Value, class Member = std::identity>
bool Contains(Range&& range, const Value& value, Member member = {})
{
    return std::ranges::find(range, value, std::move(member)) != std::ranges::end(range);
}

} // namespace kelmor
