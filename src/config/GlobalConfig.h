#pragma once

#include "config/TextMap.h"
#include "engine/Numbers.h"

namespace kelmor
{

// What design data says in words.
struct GlobalConfig
{
    // An exact name, a number, or names with commas between.
    template <class E>
    static E ParseEnum(std::string_view text, E fallback = {})
    {
        return Parse<E>(text).value_or(fallback);
    }

    // In any letter case: the value that bears this name, else the first one whose name contains the text, else the zero value.
    template <class E>
    static E ParseContainEnum(std::string_view text)
    {
        static TextMap<E> known;
        const auto found = known.find(text);
        if (found != known.end()) return found->second;
        const auto value = FindNamed(EnumEntries<E>(), text);
        if (!value) return E{};
        return known.emplace(text, static_cast<E>(*value)).first->second;
    }

private:
    static std::optional<std::int64_t> FindNamed(std::span<const EnumEntry> entries, std::string_view text);
};

} // namespace kelmor
