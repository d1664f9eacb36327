#pragma once

#include "engine/Text.h"

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

// Lists in order. The key of each row is worked out once, and equal rows keep their order; what shall be largest first is
// negative in the key.
//     heroes.Show(Ordered(rows, [](const UIHeroCouncilInfo& hero) { return std::tuple(Group(hero), -hero.power,
//     Folded(hero.id)); }));
namespace kelmor
{

inline std::string Folded(std::string_view text) { return ToLower(text); } // letter case doesn't matter

template <class Row, class Key>
std::vector<Row> Ordered(std::vector<Row> rows, const Key& key)
{
    using Value = std::invoke_result_t<const Key&, const Row&>;
    std::vector<std::pair<Value, std::size_t>> order;
    order.reserve(rows.size());
    for (const Row& row : rows) order.emplace_back(std::invoke(key, row), order.size());
    std::ranges::sort(order); // equal keys: by place
    std::vector<Row> ordered;
    ordered.reserve(rows.size());
    for (const auto& [value, place] : order) ordered.push_back(std::move(rows[place]));
    return ordered;
}

// What the player sees of a list: the order and the filter that they chose, and the ids as shown. "Next" follows them.
template <class Order, class Filter>
struct ListChoice
{
    Order order{};
    Filter filter{};
    std::vector<std::string> ids;

    // Another one, a step away; round the ends.
    std::string Next(std::string_view id, int step = 1) const
    {
        const auto place = std::ranges::find(ids, id);
        if (place == ids.end()) return ids.empty() ? std::string(id) : ids.front();
        const auto count = static_cast<std::ptrdiff_t>(ids.size());
        return ids[static_cast<std::size_t>((((place - ids.begin()) + step) % count + count) % count)];
    }
};

} // namespace kelmor
