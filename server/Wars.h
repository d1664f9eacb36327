#pragma once

#include "alliance/war/WarRules.h"
#include "proto/practice.pb.h"
#include "server/World.h"

// A war of two alliances for the places on a map. Every minute one member of each alliance attacks, even if no player is
// online. Simulated players are as strong as the real player on or against their side.
//     const std::int64_t war = Declare(player, theirs);
//     if (const StandingWar* war = WarOf(player)) ...
namespace kelmor::practice
{

const StandingWar* FindWar(World& world, std::int64_t id);
StandingWar& ChangeWar(World& world, std::int64_t id);
const StandingWar* WarOf(const Player& player); // the latest war of the player's alliance; null if there was none

WarHours HoursOf(const StandingWar& war);
bool IsAtWar(World& world, const StandingAlliance& alliance);
std::int64_t RestsUntil(World& world, const StandingAlliance& alliance); // ms since 1970; 0 if it has never fought

// The alliances that would accept a war, the weakest first.
std::vector<const StandingAlliance*> WarOpponents(Player& player);
int RatingOf(const StandingAlliance& alliance);
std::vector<const StandingAlliance*> WarRanking(Player& player); // also decides the alliance's rewards
int WarPowerOf(Player& player, const StandingAlliance& alliance);
// Starts a war of the player's alliance against another one, as if `minutesAgo` minutes ago. Returns its id.
std::int64_t Declare(Player& player, std::int64_t theirs, int minutesAgo = 0);

// ---- the places

AllianceWarNode* FindPlace(StandingWar& war, std::string_view node);
const AllianceWarNode* FindPlace(const StandingWar& war, std::string_view node);
const AllianceWarAlliance* SideOf(const StandingWar& war, std::int64_t alliance);
const ResAllianceWarTier& TierOf(const AllianceWarNode& place);
bool IsShielded(const AllianceWarNode& place); // for a short time after it was taken
std::vector<BattleHero> WhoStandsAt(World& world, const StandingWar& war, const AllianceWarNode& place);
// The towers of the place, which defend it for either side: as fighters, and as the client receives them.
std::vector<BattleHero> TowersAt(const StandingWar& war, const AllianceWarNode& place);
std::vector<ShootingTower> TowerListOf(const StandingWar& war, const AllianceWarNode& place);
// The player conquers the place and gets the points for it.
void Take(StandingWar& war, AllianceWarNode& place, Player& who);
void Hold(StandingWar& war, AllianceWarNode& place, World& world); // after an attack has failed: adds points and walls
void CountPlaces(StandingWar& war);                                // updates how much each side gains

// Tells both alliances that a player has "captured" a place or made a "retreat" from it.
void AnnouncePlace(const StandingWar& war, const AllianceWarNode& place, const Player& who, const char* deed);
void AnnounceCore(const StandingWar& war, const AllianceWarNode& place, const Player& who);

int BonusFor(const StandingAlliance& beaten);    // more alliance coins for a strong opponent
int CoinsFor(const AllianceWarAlliance& beaten); // alliance coins

} // namespace kelmor::practice
