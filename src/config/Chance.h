#pragma once

#include "engine/Random.h"

#include <string>
#include <string_view>
#include <utility>

namespace kelmor::KUtility
{

template <class List>
void Shuffle(List& list)
{
    for (int left = static_cast<int>(list.size()); left > 1; --left)
        std::swap(list[static_cast<std::size_t>(Random::Whole(0, left))], list[static_cast<std::size_t>(left - 1)]);
}

// Returns a default value for an empty list.
template <class List>
typename List::value_type GetRandom(const List& list)
{
    if (list.empty()) return {};
    return list[static_cast<std::size_t>(Random::Whole(0, static_cast<int>(list.size())))];
}

// Adds a random parameter, so that no cache can answer the request.
inline std::string AntiCacheRandomize(std::string_view url)
{
    const auto part = [] { return std::to_string(Random::Whole(1'000'000, 8'000'000)); };
    return std::string(url) + "?p=" + part() + part();
}

} // namespace kelmor::KUtility
