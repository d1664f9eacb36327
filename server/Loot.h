#pragma once

#include "proto/shared.pb.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace kelmor::practice
{

// What tables of the sheet "LootInfo" drop. The same seed drops the same things: nobody tries again for better ones.
//     Loot loot(battle.battleId);
//     loot.Roll("C1", 2);
//     player.Give(loot.things);
struct Loot
{
    explicit Loot(std::uint64_t seed) : m_seed(seed) {}
    void Roll(std::string_view table, int times = 1); // a table that doesn't exist drops nothing
    void Offer(std::string_view table, int choices);  // of which one may be taken: no two alike
    // One row of the table itself that isn't among the taken ones. Its place in the table; -1 if none is left.
    int Draw(std::string_view table, const std::vector<bool>& taken) { return Draw(table, taken, 0); }
    static std::size_t Size(std::string_view table); // its rows
    void Add(proto::GameThing thing, int count);
    void Add(std::string_view drop, int count); // as tables name it: "Gold", a rune's or an item's name

    std::vector<proto::GameThingInfo> things;

private:
    int Draw(std::string_view table, const std::vector<bool>& taken, int depth);
    std::uint64_t Chance(std::uint64_t below);
    std::uint64_t m_seed;
};

} // namespace kelmor::practice
