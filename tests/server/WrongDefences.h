#pragma once

#include "proto/collection.pb.h"

#include <limits>
#include <vector>

namespace kelmor::practice
{

// Defences that every mode must refuse, made from an accepted one that has two heroes or more.
//     for (const auto& [why, defence] : WrongDefences(good)) EXPECT_FALSE(Save(defence)) << why;
struct WrongDefence
{
    const char* why;
    proto::DefenderInfo defence;
};
inline std::vector<WrongDefence> WrongDefences(const proto::DefenderInfo& good)
{
    std::vector<WrongDefence> wrong;
    const auto add = [&](const char* why, auto change) {
        wrong.push_back({why, good});
        auto& heroes = wrong.back().defence.heros;
        change(heroes[0], heroes[1]);
    };
    add("behind the field", [](auto& first, auto&) { first.column = 100; });
    add("in front of it", [](auto& first, auto&) { first.column = -1; });
    add("beside it", [](auto& first, auto&) { first.row = std::numeric_limits<int>::max(); });
    add("two in a cell", [](auto& first, auto& second) {
        second.row = first.row;
        second.column = first.column;
    });
    add("a hero twice", [](auto& first, auto& second) { second.id = first.id; });
    add("an unknown hero", [](auto& first, auto&) { first.id = "HC999"; });
    add("a tower in a hero's cell", [](auto&, auto&) {});
    wrong.back().defence.tower = proto::ShootingTower{.type = "Arrow", .x = good.heros[0].row, .y = good.heros[0].column};
    return wrong;
}

} // namespace kelmor::practice
