#pragma once

#include "config/TextMap.h"
#include "engine/Numbers.h"

namespace kelmor
{

namespace proto
{
enum GameThing : std::int32_t;
enum ResourceType : std::int32_t;
struct GameThingInfo;
} // namespace proto

// Parses words in design sheets.
struct GlobalConfig
{
    // Accepts an exact name, a number, or names separated by commas.
    template <class E>
    static E ParseEnum(std::string_view text, E fallback = {})
    {
        return Parse<E>(text).value_or(fallback);
    }

    // Ignores upper and lower case. Returns the value with this name, otherwise the first one whose name contains the text,
    // otherwise zero.
    template <class E>
    static E ParseContainEnum(std::string_view text)
    {
        thread_local TextMap<E> known; // one for each thread: the practice server reads sheets, too
        const auto found = known.find(text);
        if (found != known.end()) return found->second;
        const auto value = FindNamed(EnumEntries<E>(), text);
        if (!value) return E{};
        return known.emplace(text, static_cast<E>(*value)).first->second;
    }

    // Rewards and costs: "Gold:100;Item:potion:2". Throws std::invalid_argument for a count that is no number.
    static std::vector<proto::GameThingInfo> ParseGameThing(std::string_view text);
    // The resource that stores this currency in the player's record; ResNone for everything else.
    static proto::ResourceType TransResourceType(proto::GameThing thing);

private:
    static std::optional<std::int64_t> FindNamed(std::span<const EnumEntry> entries, std::string_view text);
};

} // namespace kelmor
