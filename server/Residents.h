#pragma once

#include "proto/collection.pb.h"
#include "server/Player.h"

// People whom no client plays: those of the sheet "PracticePeople", the same for everybody, and each player's own rivals. They
// are accounts like all others, so their cards, heroes and names are known everywhere. What they do is told by the features.
namespace kelmor::practice
{

struct Resident
{
    std::string name, portrait, frame, alliance;
    int level = 1, star = 1, rank = 1;
    std::vector<std::string> heroes;
    int rating = 0, likes = 0;
    bool hidesStats = false; // from who isn't in the same alliance
    int dungeonTier = 0, crusaderTier = 0, challengeTier = 0, warScore = 0;
    std::string position; // in the alliance: Leader, Officer; empty: Member
    int awayDays = 0;     // since he was last seen
};
const Resident* FindResident(const Player& player); // null: somebody plays him, or he is somebody's rival
bool IsPlayed(const Player& player);

int PowerOf(const MemHero& hero);
HeroInfo InfoOf(const MemHero& hero); // as others are shown him
int PowerOfAll(const std::vector<BattleHero>& heroes);
int TeamPowerOf(const Player& player);                   // of the best five
std::vector<std::string> BestFive(const Player& player); // their ids

// Who defends him, where he has placed them. Each resident and rival has a weakness of his own, a door for whoever looks at his
// team: see "PracticeDefences". A player who has never placed anybody has none.
DefenderInfo DefenceOf(const Player& player);

// Those of the sheet "PracticeRivals", each at his share of the player's best five: they rise with him and never fall. Nobody
// else meets them.
std::vector<Player*> Rivals(Player& player);

} // namespace kelmor::practice
