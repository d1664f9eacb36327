#pragma once

#include "proto/battle.pb.h"
#include "proto/pvp.pb.h"
#include "server/Player.h"

#include <optional>

// Fights between people without a client.
namespace kelmor::practice
{

// Really fought, by the game's own rules: whatever the player may watch, or where his own heroes stand. Both sides play by
// themselves. Answers what a client would have reported, and keeps the log as one of the owner's battles.
//     const auto end = FightOut(player, {.mode = BATTLE_MODE_SIEGE, .playerHeroes = attackers, .configuredHeros = defenders});
//     if (!end) ...                                                 the program practice_fighter failed
// Buildings of a city may help those who are attacked.
std::optional<MsgCombatEndReq> FightOut(Player& owner, MsgCombatInitRsp battle, std::vector<SiegeBuilding> helpers = {});

// As if the one had attacked the other in the arena, each with those who defend him.
std::optional<MsgCombatEndReq> FightOut(Player& one, const Player& other);

// One side of a fight, as it is told to whoever sees it.
BattleInfoPlayer SideOf(const Player& player, int power, int ratingChange = 0);

// Decided by power, where only the result counts. `chance` in [0, 1]: Chance(Now(), place), the same at every catching up.
bool Beats(int power, int other, float chance);

} // namespace kelmor::practice
