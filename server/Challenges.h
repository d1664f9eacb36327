#pragma once

#include "modes/challenges/ChallengeRows.h"
#include "server/Player.h"

// What the fights that somebody is dared to have in common.
namespace kelmor::practice
{

bool HasWon(const Player& player, const std::string& node); // on the road

// Enemies of one level, with the rank and the stars that somebody of that level has.
std::vector<DailyChallengeHeroDifference> AllAs(std::size_t count, int level);

ChallengePurse PurseOf(const std::string& mode); // by the settings "DailyChallengeGoldMultiply2" and so on

// How far everybody has come in the special challenge that runs, or else in his last one: the best first. By this it is paid.
struct SpecialPlace
{
    Player* who = nullptr;
    int tier = 0, time = 0; // s, of the last fight
    std::int64_t battleId = 0;
};
std::vector<SpecialPlace> SpecialRanking(World& world);

} // namespace kelmor::practice
