#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/army/Army.h"
#include "battle/flow/CombatMgr.h"
#include "config/Deadline.h"
#include "net/KNetworkClient.h"
#include "server/Battles.h"
#include "server/Fights.h"
#include "server/World.h"
#include "support/GameTest.h"

namespace kelmor
{
namespace
{
using namespace proto;

// Simulated players and events, seen through the whole game.
using LivingWorldTest = GameTest;

TEST_F(LivingWorldTest, WhatWasFoughtWhileThePlayerWasAwayCanBeWatched)
{
    MsgCombatEndReq end;
    std::vector<BattleHero> defenders;
    server.With("practice", [&](practice::Player& owner) { // with soldiers and a tower
        const MsgPlayerDataRsp& data = owner.Get<MSG_PLAYER_DATA_RSP>();
        DefenderInfo placed = data.defenders;
        placed.tower = ShootingTower{.type = data.towerBlueprints.at(0).type, .x = 2, .y = 2, .donatedOwner = std::string()};
        placed.defTroop = data.troops.at(0).index;
        defenders = practice::DefendersOf(owner, placed);
    });
    server.With("player", [&](practice::Player& player) {
        MsgCombatInitRsp battle{.mode = BATTLE_MODE_SIEGE, .scene = "battle/Mines", .configuredHeros = defenders};
        for (const MsgHeroInfo& hero : player.World().Everybody().front()->Get<MSG_PLAYER_DATA_RSP>().heroInfo)
            if (battle.playerHeroes.size() < 5) battle.playerHeroes.push_back(hero.heroInfo);
        const auto fought = practice::FightOut(player, battle);
        ASSERT_TRUE(fought);
        end = *fought;
    });
    using Health = std::map<std::pair<std::string, Team>, int>;
    Health told, left;
    for (const CombatHeroStatus& one : end.heroStatus) told[{std::string(one.heroId), one.ownedBy}] = one.hp;
    ASSERT_GE(told.size(), 7u);

    ASSERT_TRUE(EnterCity());
    CombatMgr::Instance().RequestCombatReplay(end.battleId, RM_InstantReplay);
    ASSERT_TRUE(Wait("the field", [] { return Battle::Current().isReplay && !CombatObjMgr::GetAllArmies().empty(); }, 60));
    const auto isOver = [&] {
        for (const Army* army : CombatObjMgr::GetAllArmies()) left[{army->GetHero().info.id, army->ICO_Team}] = army->Health();
        return CombatMgr::Instance().IsIdle();
    };
    EXPECT_TRUE(Wait("the end", isOver, 300));
    EXPECT_EQ(left, told);
}

TEST_F(LivingWorldTest, TheClocksOfPlayersFollowADevelopersLeap)
{
    ASSERT_TRUE(EnterCity());
    const Deadline deadline = Deadline::After(7200);
    const int before = KUtility::NowSecond();
    KNetworkClient::Instance().RequestGm("pass", "3600");
    Run(2);
    FetchPushes();
    EXPECT_NEAR(KUtility::NowSecond() - before, 3600, 10);
    EXPECT_NEAR(deadline.Remaining(), 3600, 10);
}

} // namespace
} // namespace kelmor
