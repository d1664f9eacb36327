#pragma once

#include "proto/practice.pb.h"
#include "server/Player.h"

// The highest tier that a player has won in a mode with tiers, and the time it took. Rankings show both.
//     NoteWon(player, dungeon.defId, dungeon.tier, report.duration, battle.battleId);
namespace kelmor::practice
{

inline constexpr const char* kCrusade = "Crusade"; // dungeons have their own names

void NoteWon(Player& player, std::string_view place, int tier, int seconds = 0, std::int64_t battleId = 0);
BestFight BestOf(const Player& player, std::string_view place); // tier 0: none

} // namespace kelmor::practice
