#pragma once

#include "proto/collection.pb.h"
#include "server/Player.h"

// Simulated players: the residents of the sheet "PracticePeople", who are the same for all players, and each player's own
// rivals. They have ordinary accounts, so their cards, heroes and names work everywhere. Their actions are defined by the
// features.
namespace kelmor::practice
{

struct Resident
{
    std::string name, portrait, frame, alliance;
    int level = 1, star = 1, rank = 1;
    std::vector<std::string> heroes;
    int rating = 0, likes = 0;
    bool hidesStats = false; // from players outside the alliance
    int dungeonTier = 0, crusaderTier = 0, challengeTier = 0, warScore = 0;
    std::string position; // in the alliance: Leader, Officer; empty: Member
    int awayDays = 0;     // since the last log-in
};
const Resident* FindResident(const Player& player); // null if this is a real player or a rival
bool IsPlayed(const Player& player);
bool IsSimulated(const std::string& account); // whether an account of this name belongs to a resident or a rival

// Without simulated players. A copy, because rivals may be created while it is used.
std::vector<Player*> PlayersOf(World& world);

int PowerOf(const MemHero& hero);                         // without runes: rivals are measured by it
int ShownPowerOf(const MemHero& hero);                    // as the game shows it
HeroInfo InfoOf(const MemHero& hero);                     // as other players see the hero
int TeamPowerOf(const Player& player);                    // of the best five
std::vector<std::string> BestFive(const Player& player);  // their ids
int PercentOf(const Player& rival, const Player& player); // the rival's team power in percent of the player's

// The player's arena defence. Each resident and rival has a weakness that attackers can find: see "PracticeDefences". Empty for
// a player who has never placed defenders.
DefenderInfo DefenceOf(const Player& player);

// The player's rivals, by the sheet "PracticeRivals". Each has a share of the power of the player's best five heroes and grows
// with it, but never gets weaker. Only this player meets them.
std::vector<Player*> Rivals(Player& player);

} // namespace kelmor::practice
