#pragma once

#include "core/Happenings.h"
#include "net/KNetworkClient.h"
#include "player/PlayerMgr.h"
#include "social/quests/Goals.h"
#include "support/GameTest.h"

// What quests and seasons have in common: both count deeds, open along the road, and have days.
namespace kelmor
{

// Different numbers for whatever may be asked of him.
struct Somebody final : Reached
{
    int Level() const override { return 7; }
    int BuildingLevel(proto::BuildingType) const override { return 3; }
    int Heroes(int stars) const override { return 6 - stars; }
    int HeroesOfKind(int stars) const override { return 5 - stars; }
    int AwakenedHeroes(int, std::string_view awakening) const override { return awakening == "Storm" ? 1 : 2; }
    int Nodes(int stars, std::string_view) const override { return 5 - stars; }
};

struct GoalCase
{
    const char* what;
    Goal goal;
    Happening deed;
    int after; // from 1 on; -1: it isn't concerned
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
    // For server and game.
    static void Pass(int seconds)
    {
        KNetworkClient::Instance().RequestGm("pass", std::to_string(seconds));
        Run(2);
        FetchPushes();
    }
    static int Has(const char* item) { return PlayerMgr::GetLocalPlayer()->ItemCount(item); }
};

} // namespace kelmor
