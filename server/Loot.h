#pragma once

#include "proto/shared.pb.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace kelmor::practice
{

// Draws loot from the tables of the sheet "LootInfo". The same seed gives the same things, so repeating a request brings
// nothing better.
//     Loot loot(battle.battleId);
//     loot.Roll("C1", 2);
//     player.Give(loot.things);
struct Loot
{
    explicit Loot(std::uint64_t seed) : m_seed(seed) {}
    void Roll(std::string_view table, int times = 1); // a table that doesn't exist drops nothing
    void Offer(std::string_view table, int choices);  // adds different things of which the player may take one
    // Draws one row of the table that isn't marked in `taken`. Returns its index, -1 if none is left.
    int Draw(std::string_view table, const std::vector<bool>& taken) { return Draw(table, taken, 0); }
    static std::size_t Size(std::string_view table); // number of rows
    void Add(proto::GameThing thing, int count);
    void Add(std::string_view drop, int count); // `drop` as in the tables: "Gold", a rune's or an item's name

    std::vector<proto::GameThingInfo> things;

private:
    int Draw(std::string_view table, const std::vector<bool>& taken, int depth);
    std::uint64_t Chance(std::uint64_t below);
    std::uint64_t m_seed;
};

} // namespace kelmor::practice
