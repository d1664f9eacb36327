#pragma once

#include "proto/battle.pb.h"
#include "proto/pvp.pb.h"
#include "server/Player.h"

#include <optional>

// Fights between simulated players.
namespace kelmor::practice
{

// Simulates the fight with the game's own battle rules; both sides play automatically. Needed if the player can watch the fight
// or if the player's own heroes take part. Returns what a client would report, and stores the log as one of the owner's
// battles.
//     const auto end = FightOut(player, {.mode = BATTLE_MODE_SIEGE, .playerHeroes = attackers, .configuredHeros = defenders});
//     if (!end) ...                                                 the program practice_fighter failed
// `helpers`: buildings that support the defenders.
std::optional<MsgCombatEndReq> FightOut(Player& owner, MsgCombatInitRsp battle, std::vector<SiegeBuilding> helpers = {});

// Simulates an arena fight of `one` against `other`, each with the own defenders.
std::optional<MsgCombatEndReq> FightOut(Player& one, const Player& other);

// One side of a fight, as histories and rankings show it.
BattleInfoPlayer SideOf(const Player& player, int power, int ratingChange = 0);

// Decides a fight by power alone, if only the result matters. `chance` is in [0, 1]; Chance(Now(), place) gives the same number
// whenever the same moment is processed.
bool Beats(int power, int other, float chance);

} // namespace kelmor::practice
