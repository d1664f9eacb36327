#include "AnsaTest.h"
#include "WrongDefences.h"
#include "proto/battle.pb.h"
#include "proto/player.pb.h"
#include "server/Deeds.h"

#include <set>

// The practice server's sieges: production over time, rules of raids, and attacks while the player is away.
namespace kelmor::practice
{

namespace
{

class SiegeServerTest : public AnsaTest
{
protected:
    SiegeServerTest() : AnsaTest({"HC004", "HC005", "HC006", "HC007", "HC008", "HC009", "HC010", "HC011", "HC012"})
    {
        server.With("ansa", [](Player& player) {
            player.Change<MSG_PLAYER_DATA_RSP>().level = 15;
            player.Give({{.thing = GameFoodCurrency, .count = 60}, {.thing = GameGoldCurrency, .count = 9000}});
            player.Change<MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = "C1_E4_Elite", .score = 90});
            Did(player, {.kind = GAME_EVENT_TYPE_PLAYERLEVEL, .level = 15});
        });
    }
    MsgSiegeHistoryRsp Past(Client& client)
    {
        return Find<MSG_SIEGE_HISTORY_RSP>(client.Send(client.Request(MSG_SIEGE_HISTORY_REQ))).value_or(MsgSiegeHistoryRsp());
    }
    static DefenderInfo Of(const char* first, const char* second)
    {
        return {.heros = {{.id = first, .row = 2, .column = 0}, {.id = second, .row = 1, .column = 0}}};
    }
    bool Guard(Client& client, SiegeBuildingType building, DefenderInfo guards)
    {
        return Ask<MSG_SIEGE_SAVE_DEFENDER_TEAM_REQ, MSG_SIEGE_SAVE_DEFENDER_TEAM_RSP>(
                   client, {.building = building, .defender = std::move(guards)})
                   .building == building;
    }
    void SetTeam(std::vector<std::string> heroes)
    {
        server.With("ansa", [&](Player& player) {
            MemBattleTeam team{.type = BattleTeam_Siege};
            for (const std::string& id : heroes)
                team.heroes.push_back(
                    {.heroId = id, .column = 0, .row = static_cast<int>(team.heroes.size()), .hasValidPos = true});
            player.Change<MSG_PLAYER_DATA_RSP>().battleTeam = {team};
        });
    }
    MsgCombatInitRsp Begin(Client& client, const std::string& opponent, SiegeBuildingType building)
    {
        auto battle = Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(
            client, {.mode = BATTLE_MODE_CITY_SIEGE, .siegeOpponentId = opponent, .siegeOpponentBuilding = building});
        if (battle.battleId > 0) Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>(client, {.battleId = battle.battleId});
        return battle;
    }
    // Reports a victory like a client.
    MsgCombatEndRsp Win(Client& client, const std::string& opponent, SiegeBuildingType building)
    {
        return Win(client, Begin(client, opponent, building));
    }
    MsgCombatEndRsp Win(Client& client, const MsgCombatInitRsp& battle)
    {
        if (battle.battleId < 1) return {};
        MsgCombatEndReq end{.battleId = battle.battleId, .result = CombatResult_Victory, .duration = 20};
        for (const MemHero& hero : battle.playerHeroes)
            end.heroStatus.push_back({.heroId = hero.id, .hp = 10, .ownedBy = TEAM_FRIEND});
        return Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(client, std::move(end));
    }
    int Obsidian()
    {
        int held = 0;
        server.With("ansa", [&](Player& player) {
            const auto& resources = player.Get<MSG_PLAYER_DATA_RSP>().resources;
            held = resources.size() > ResSiegeCurrency ? resources[ResSiegeCurrency] : 0;
        });
        return held;
    }
};

TEST_F(SiegeServerTest, WhoeverGuardsDigs)
{
    Client ansa = Enter("ansa");
    server.With("ansa", [](Player& player) {
        EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().siegeInfo->buildings.size(), 2u);
        EXPECT_EQ(player.Get<MSG_MAIL_LIST_RSP>().mails.size(), 1u);
    });
    ASSERT_TRUE(Guard(ansa, SIEGE_BUILDING_FORTRESS1, Of("HC001", "HC002")));
    EXPECT_FALSE(Guard(ansa, SIEGE_BUILDING_CITADEL, Of("HC002", "HC003"))) << "she stands in the fortress";
    for (const auto& [why, guards] : WrongDefences(Of("HC001", "HC002")))
        EXPECT_FALSE(Guard(ansa, SIEGE_BUILDING_FORTRESS1, guards)) << why;
    s_saidTime = kNoon + 600;
    const auto gathered = Ask<MSG_SIEGE_GATHER_REQ, MSG_SIEGE_GATHER_RSP>(ansa, {.buildings = {SIEGE_BUILDING_FORTRESS1}});
    EXPECT_EQ(gathered.buildings.size(), 1u);
    EXPECT_EQ(Obsidian(), 100);
    s_saidTime = kNoon + 603;
    Ask<MSG_SIEGE_GATHER_REQ, MSG_SIEGE_GATHER_RSP>(ansa, {.buildings = {SIEGE_BUILDING_FORTRESS1}});
    EXPECT_EQ(Obsidian(), 100) << "nothing is given twice";
    s_saidTime = kNoon + kDay;
    Ask<MSG_SIEGE_GATHER_REQ, MSG_SIEGE_GATHER_RSP>(ansa, {.buildings = {SIEGE_BUILDING_FORTRESS1}});
    EXPECT_EQ(Obsidian(), 200) << "it was full long ago";
    const auto built = Ask<MSG_SIEGE_BUILD_REQ, MSG_SIEGE_BUILD_RSP>(ansa, {.type = SIEGE_BUILDING_FORTRESS3});
    EXPECT_NE(built.building->type, SIEGE_BUILDING_FORTRESS3) << "one after the other";
}

TEST_F(SiegeServerTest, ARaidTakesOneBuildingAfterTheOther)
{
    Client ansa = Enter("ansa");
    const auto list = Ask<MSG_SIEGE_OPPONENT_LIST_REQ, MSG_SIEGE_OPPONENT_LIST_RSP>(ansa, {.refresh = false});
    ASSERT_EQ(list.opponents.size(), 5u);
    std::set<int> stores;
    for (const SiegeOpponentInfo& one : list.opponents) stores.insert(one.resource);
    EXPECT_GT(stores.size(), 2u) << "each has dug another heap";
    const std::string aim = list.opponents[0].userId;
    SetTeam({"HC001", "HC002", "HC003"});
    EXPECT_EQ(Win(ansa, aim, SIEGE_BUILDING_FORTRESS1).result, CombatResult_Unknown) << "no raid has begun";
    const auto begun = Ask<MSG_SIEGE_ATTACK_REQ, MSG_SIEGE_ATTACK_RSP>(ansa, {.opponentId = aim});
    ASSERT_TRUE(begun.attack.Has());
    EXPECT_EQ(begun.attack->endTime, (kNoon + 1800) * 1000);
    EXPECT_EQ(Win(ansa, aim, SIEGE_BUILDING_CITADEL).result, CombatResult_Unknown) << "the fortresses come first";
    EXPECT_EQ(Win(ansa, aim, SIEGE_BUILDING_FORTRESS1).result, CombatResult_Victory);
    const int plundered = Obsidian();
    EXPECT_GT(plundered, 0);
    EXPECT_TRUE(Past(ansa).attackHistory.empty()) << "a raid that still runs isn't lost";
    s_saidTime += 3600;
    const auto now = Ask<MSG_SIEGE_OPPONENT_LIST_REQ, MSG_SIEGE_OPPONENT_LIST_RSP>(ansa, {.refresh = true});
    const auto raided = std::ranges::find(now.opponents, aim, &SiegeOpponentInfo::userId);
    ASSERT_NE(raided, now.opponents.end()) << "though others are offered";
    for (std::size_t i = 0; i < raided->buildings.size(); ++i)
        EXPECT_EQ(raided->buildings[i].lootRes,
                  raided->buildings[i].type == SIEGE_BUILDING_FORTRESS1 ? 0 : begun.attack->opponentBuildings[i].lootRes.Get())
            << "as at the raid's start, without what is taken";
    s_saidTime -= 3600;
    EXPECT_EQ(Win(ansa, aim, SIEGE_BUILDING_FORTRESS2).result, CombatResult_Unknown) << "they have fought today";
    SetTeam({"HC004", "HC005", "HC006", "HC007"});
    EXPECT_EQ(Win(ansa, aim, SIEGE_BUILDING_FORTRESS2).result, CombatResult_Unknown) << "three may go there";
    const MsgCombatEndRsp end = Win(ansa, aim, SIEGE_BUILDING_CITADEL);
    EXPECT_EQ(end.result, CombatResult_Victory);
    EXPECT_GT(end.siegeSelf->ratingOffset, 0);
    EXPECT_GT(end.siegeLootRes, plundered);
    const auto past = Past(ansa);
    ASSERT_EQ(past.attackHistory.size(), 1u);
    EXPECT_EQ(past.attackHistory[0].battles.size(), 2u);
    EXPECT_EQ(past.attackHistory[0].result, CombatResult_Victory);

    Ask<MSG_SIEGE_OPPONENT_LIST_REQ, MSG_SIEGE_OPPONENT_LIST_RSP>(ansa, {.refresh = true});
    server.With("ansa", [&](Player& player) {
        const SiegeInfo& beaten = *player.Other(aim)->Get<MSG_PLAYER_DATA_RSP>().siegeInfo;
        EXPECT_LT(beaten.rating, list.opponents[0].rating) << "a beaten rival doesn't rise with the player";
    });
}

TEST_F(SiegeServerTest, ARaidThatBeginsWithRoomBringsAllThatItPromised)
{
    Client ansa = Enter("ansa");
    server.With("ansa", [](Player& player) { player.Give({{.thing = GameSiegeCurrency, .count = 990}}); }); // of 1000
    const SiegeOpponentInfo aim =
        Ask<MSG_SIEGE_OPPONENT_LIST_REQ, MSG_SIEGE_OPPONENT_LIST_RSP>(ansa, {.refresh = false}).opponents.at(0);
    Ask<MSG_SIEGE_ATTACK_REQ, MSG_SIEGE_ATTACK_RSP>(ansa, {.opponentId = aim.userId});
    std::vector<std::vector<std::string>> teams{{"HC001", "HC002", "HC003"}, {"HC004", "HC005", "HC006"}, {"HC007"}};
    std::ranges::reverse(teams);
    for (const SiegeBuilding& building : aim.buildings) {
        if (building.type == SIEGE_BUILDING_CITADEL) continue;
        SetTeam(teams.back());
        teams.pop_back();
        ASSERT_EQ(Win(ansa, aim.userId, building.type).result, CombatResult_Victory);
    }
    SetTeam(teams.back());
    ASSERT_EQ(Win(ansa, aim.userId, SIEGE_BUILDING_CITADEL).result, CombatResult_Victory);
    EXPECT_EQ(Obsidian(), 990 + aim.resource);
}

TEST_F(SiegeServerTest, AHeroWhoseSoldiersHaveFoughtTakesTheUsualOnes)
{
    Client ansa = Enter("ansa");
    std::string pikemen;
    server.With("ansa", [&](Player& player) {
        MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
        pikemen = data.troops.at(0).index;
        data.troops.at(0).unlock = true;
        for (MsgHeroInfo& hero : data.heroInfo)
            if (hero.heroInfo->id == "HC010") hero.heroInfo.Make().troopId = std::stoi(pikemen);
    });
    const std::string aim =
        Ask<MSG_SIEGE_OPPONENT_LIST_REQ, MSG_SIEGE_OPPONENT_LIST_RSP>(ansa, {.refresh = false}).opponents.at(0).userId;
    Ask<MSG_SIEGE_ATTACK_REQ, MSG_SIEGE_ATTACK_RSP>(ansa, {.opponentId = aim});
    SetTeam({"HC001", "HC002", "HC003"});
    server.With("ansa", [&](Player& player) {
        for (BattleTeamHero& hero : player.Change<MSG_PLAYER_DATA_RSP>().battleTeam.at(0).heroes) hero.troopId = pikemen;
    });
    ASSERT_EQ(Win(ansa, aim, SIEGE_BUILDING_FORTRESS1).result, CombatResult_Victory);
    SetTeam({"HC010"});
    const MsgCombatInitRsp battle = Begin(ansa, aim, SIEGE_BUILDING_FORTRESS2);
    ASSERT_EQ(battle.playerHeroes.size(), 1u);
    EXPECT_EQ(battle.playerHeroes[0].troopId, 0);
}

TEST_F(SiegeServerTest, WhoClosesTheGameHasLostHisFight)
{
    Client ansa = Enter("ansa");
    const std::string aim =
        Ask<MSG_SIEGE_OPPONENT_LIST_REQ, MSG_SIEGE_OPPONENT_LIST_RSP>(ansa, {.refresh = false}).opponents.at(0).userId;
    Ask<MSG_SIEGE_ATTACK_REQ, MSG_SIEGE_ATTACK_RSP>(ansa, {.opponentId = aim});
    SetTeam({"HC001", "HC002", "HC003"});
    ASSERT_GT(Begin(ansa, aim, SIEGE_BUILDING_FORTRESS1).battleId, 0);
    ansa = Enter("ansa");
    const auto load = [&] { return Find<MSG_PLAYER_DATA_RSP>(ansa.Send(ansa.Request<MSG_PLAYER_DATA_REQ>({}))); };
    EXPECT_EQ(load()->siegeInfo->attack->usedHeroes.size(), 3u);
    EXPECT_EQ(Win(ansa, aim, SIEGE_BUILDING_FORTRESS1).result, CombatResult_Unknown) << "they have fought today";
    SetTeam({"HC004", "HC005", "HC006"});
    const MsgCombatInitRsp battle = Begin(ansa, aim, SIEGE_BUILDING_FORTRESS1);
    load();
    EXPECT_EQ(Win(ansa, battle).result, CombatResult_Victory) << "who is only loaded anew fights on";
}

TEST_F(SiegeServerTest, OneRaidAtMostComesWhileHeIsAwayAndCanBeAvenged)
{
    Enter("ansa");
    s_saidTime = kNoon + kDay;
    {
        Client ansa = Enter("ansa");
        EXPECT_TRUE(Past(ansa).defendHistory.empty()) << "nothing was guarded";
        ASSERT_TRUE(Guard(ansa, SIEGE_BUILDING_FORTRESS1, Of("HC001", "HC002")));
        ASSERT_TRUE(Guard(ansa, SIEGE_BUILDING_CITADEL, Of("HC003", "HC004")));
    }
    s_saidTime = kNoon + 2 * kDay;
    Client ansa = Enter("ansa");
    const auto past = Past(ansa);
    ASSERT_EQ(past.defendHistory.size(), 1u);
    const SiegeBattleHistory& raid = past.defendHistory[0];
    ASSERT_GE(raid.battles.size(), 1u);
    ASSERT_LE(raid.battles.size(), 3u);
    for (const SingleSiegeBattle& fight : raid.battles) {
        const auto log = Ask<MSG_COMBAT_REPLAY_REQ, MSG_COMBAT_REPLAY_RSP>(
            ansa, {.battleId = fight.common->battleId, .replayMode = RM_HistoryReplay});
        ASSERT_TRUE(log.replayData->header.Has());
        EXPECT_EQ(log.replayData->header->siegeTowerBotId.size(), fight.building == SIEGE_BUILDING_CITADEL ? 1u : 0u);
    }
    const std::int64_t battle = raid.battles[0].common->battleId;
    const auto raider = Ask<MSG_SIEGE_REVENGE_REQ, MSG_SIEGE_REVENGE_RSP>(ansa, {.battleId = battle});
    EXPECT_EQ(raider.opponent->userId, raid.opponentId);
    const auto revenge =
        Ask<MSG_SIEGE_ATTACK_REQ, MSG_SIEGE_ATTACK_RSP>(ansa, {.opponentId = raid.opponentId, .revengeBattleId = battle});
    EXPECT_TRUE(revenge.attack.Has());
    EXPECT_TRUE(Past(ansa).defendHistory[0].hasBeenRevenged);
}

} // namespace

} // namespace kelmor::practice
