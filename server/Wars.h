#pragma once

#include "alliance/war/WarRules.h"
#include "proto/practice.pb.h"
#include "server/World.h"

// Two alliances fight for the places of a map. Each minute somebody of each side attacks, whoever looks; those whom nobody
// plays fight at the height of the player against whom, or beside whom, they stand.
//     const std::int64_t war = Declare(player, theirs);
//     if (const StandingWar* war = WarOf(player)) ...
namespace kelmor::practice
{

const StandingWar* FindWar(World& world, std::int64_t id);
StandingWar& ChangeWar(World& world, std::int64_t id);
const StandingWar* WarOf(const Player& player); // the latest of his alliance; null: there was none

WarHours HoursOf(const StandingWar& war);
bool IsAtWar(World& world, const StandingAlliance& alliance);
std::int64_t RestsUntil(World& world, const StandingAlliance& alliance); // ms since 1970; 0: it has never fought

// Who would accept a war, the weakest first.
std::vector<const StandingAlliance*> WarOpponents(Player& player);
int RatingOf(const StandingAlliance& alliance);
std::vector<const StandingAlliance*> WarRanking(Player& player); // as he sees it, and as his alliance is paid
int WarPowerOf(Player& player, const StandingAlliance& alliance);
// His alliance against another one, so many minutes ago. Its number.
std::int64_t Declare(Player& player, std::int64_t theirs, int minutesAgo = 0);

// ---- the places

AllianceWarNode* FindPlace(StandingWar& war, std::string_view node);
const AllianceWarNode* FindPlace(const StandingWar& war, std::string_view node);
const AllianceWarAlliance* SideOf(const StandingWar& war, std::int64_t alliance);
const ResAllianceWarTier& TierOf(const AllianceWarNode& place);
bool IsShielded(const AllianceWarNode& place); // it has just been taken
std::vector<BattleHero> WhoStandsAt(World& world, const StandingWar& war, const AllianceWarNode& place);
// Among them the towers of the place, whoever defends it; and as the client tells of them.
std::vector<BattleHero> TowersAt(const StandingWar& war, const AllianceWarNode& place);
std::vector<ShootingTower> TowerListOf(const StandingWar& war, const AllianceWarNode& place);
// He has won there. What it brings him comes with the place.
void Take(StandingWar& war, AllianceWarNode& place, Player& who);
void Hold(StandingWar& war, AllianceWarNode& place, World& world); // whoever defends it
void CountPlaces(StandingWar& war);                                // how much each side gains from now on

// Both sides read who has "captured" a place, or made a "retreat" from it.
void AnnouncePlace(const StandingWar& war, const AllianceWarNode& place, const Player& who, const char* deed);
void AnnounceCore(const StandingWar& war, const AllianceWarNode& place, const Player& who);

int CoinsFor(const AllianceWarAlliance& beaten); // alliance coins

} // namespace kelmor::practice
