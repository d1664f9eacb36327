#pragma once

#include "modes/challenges/ChallengeRows.h"
#include "server/Player.h"

// Rules shared by the daily, special and random challenges.
namespace kelmor::practice
{

bool HasWon(const Player& player, const std::string& node); // on the campaign map

// `count` enemies of one level, with the colour rank and the stars of players at that level, or at the level `rankedAs`.
std::vector<DailyChallengeHeroDifference> AllAs(std::size_t count, int level, int rankedAs = 0);

ChallengePurse PurseOf(const std::string& mode); // by the settings "DailyChallengeGoldMultiply2" and so on

// The ranking of the special challenge that is running, or else of each player's last one, the best first. Rewards depend on
// it. A tier that was swept ranks behind the same tier won in a fight.
struct SpecialPlace
{
    Player* who = nullptr;
    int tier = 0, time = 0; // duration of the last fight, in seconds; 0: the tier was swept
    std::int64_t battleId = 0;
    bool IsSwept() const { return time == 0; }
};
std::vector<SpecialPlace> SpecialRanking(World& world);

} // namespace kelmor::practice
