#pragma once

#include "server/Player.h"

// Visitors that stay on the campaign map for a while. One comes after every third victory, in turn, but never together with
// something that has just been unlocked:
//     const Visitor goblins{Visitor::Goblins, [](Player& player, const ResCampaignInfo& node) { ... return true; }};
// The function returns false if the visitor can't come now. Then it is the next one's turn.
namespace kelmor
{
struct ResCampaignInfo;
}

namespace kelmor::practice
{

struct Visitor
{
    enum Turn
    {
        Ambush,
        Treasure,
        Trader,
        Goblins,
        MiniBoss,
        kTurns
    }; // in this order
    // `node`: the one that the player has just won.
    Visitor(Turn turn, bool (*comes)(Player& player, const ResCampaignInfo& node));
};

void VisitRoad(Player& player, const ResCampaignInfo& node, bool isFirstVictory); // call after each campaign victory
bool VisitRoad(Player& player, const ResCampaignInfo& node,
               std::string_view who); // lets this visitor come now, for example "Trader"; false if it can't

} // namespace kelmor::practice
