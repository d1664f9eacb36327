#pragma once

#include "server/Player.h"

// Whoever stops on the road for a while. They take turns, one after every third victory, and never beside something that has
// just opened:
//     const Visitor goblins{Visitor::Goblins, [](Player& player, const ResCampaignInfo& node) { ... return true; }};
// Who can't come now answers false: then it is the next one's turn.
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
    // `node`: where the player has just won.
    Visitor(Turn turn, bool (*comes)(Player& player, const ResCampaignInfo& node));
};

void VisitRoad(Player& player, const ResCampaignInfo& node, bool isFirstVictory);  // after each victory there
bool VisitRoad(Player& player, const ResCampaignInfo& node, std::string_view who); // now, if he can come: "Trader"

} // namespace kelmor::practice
