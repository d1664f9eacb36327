#pragma once

#include "engine/Text.h"

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

// Sorts lists. The key of each row is calculated once, and rows with equal keys keep their order. Use negative numbers in the
// key to sort from large to small.
//     heroes.Show(Ordered(rows, [](const UIHeroCouncilInfo& hero) { return std::tuple(Group(hero), -hero.power,
//     Folded(hero.id)); }));
namespace kelmor
{

inline std::string Folded(std::string_view text) { return ToLower(text); } // ignores upper and lower case

template <class Row, class Key>
std::vector<Row> Ordered(std::vector<Row> rows, const Key& key)
{
    using Value = std::invoke_result_t<const Key&, const Row&>;
    std::vector<std::pair<Value, std::size_t>> order;
    order.reserve(rows.size());
    for (const Row& row : rows) order.emplace_back(std::invoke(key, row), order.size());
    std::ranges::sort(order); // equal keys are sorted by position
    std::vector<Row> ordered;
    ordered.reserve(rows.size());
    for (const auto& [value, place] : order) ordered.push_back(std::move(rows[place]));
    return ordered;
}

// A list with the player's choice of order and filter, and the ids as shown.
template <class Order, class Filter>
struct ListChoice
{
    Order order{};
    Filter filter{};
    std::vector<std::string> ids;

    // The id that many places further; continues at the other end.
    std::string Next(std::string_view id, int step = 1) const
    {
        const auto place = std::ranges::find(ids, id);
        if (place == ids.end()) return ids.empty() ? std::string(id) : ids.front();
        const auto count = static_cast<std::ptrdiff_t>(ids.size());
        return ids[static_cast<std::size_t>((((place - ids.begin()) + step) % count + count) % count)];
    }
};

} // namespace kelmor
