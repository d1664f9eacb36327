#pragma once

#include "core/Happenings.h"
#include "net/KNetworkClient.h"
#include "player/PlayerMgr.h"
#include "social/quests/Goals.h"
#include "support/GameTest.h"

// Shared by the tests of quests and seasons. Both count what the player does, are unlocked by the campaign and have daily
// parts.
namespace kelmor
{

// A different number for each thing that may be asked about the player.
struct Somebody final : Reached
{
    int Level() const override { return 7; }
    int BuildingLevel(proto::BuildingType) const override { return 3; }
    int Heroes(int stars) const override { return 6 - stars; }
    int HeroesOfKind(int stars) const override { return 5 - stars; }
    int FirstStarsOf(std::string_view hero) const override { return hero == "HC001" ? 2 : 1; }
    int AwakenedHeroes(int, std::string_view awakening) const override { return awakening == "Storm" ? 1 : 2; }
    int Nodes(int stars, std::string_view) const override { return 5 - stars; }
};

struct GoalCase
{
    const char* what;
    Goal goal;
    Happening deed;
    int after; // the count afterwards, starting from 1; -1 if it isn't counted
};

class TravelTest : public GameTest
{
protected:
    void Won(std::initializer_list<const char*> nodes)
    {
        server.With("player", [&](practice::Player& me) {
            for (const char* node : nodes)
                me.Change<proto::MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = node, .score = 100, .playCount = 1});
        });
    }
    // Moves the clocks of server and client forward.
    static void Pass(int seconds)
    {
        KNetworkClient::Instance().RequestGm("pass", std::to_string(seconds));
        Run(2);
        FetchPushes();
    }
    static int Has(const char* item) { return PlayerMgr::GetLocalPlayer()->ItemCount(item); }
};

} // namespace kelmor
