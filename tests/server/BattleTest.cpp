#include "PracticeClient.h"
#include "engine/Files.h"
#include "engine/Find.h"
#include "proto/battle.pb.h"
#include "proto/collection.pb.h"
#include "proto/event.pb.h"
#include "proto/practice.pb.h"
#include "proto/shop.pb.h"
#include "server/Battles.h"
#include "server/Time.h"
#include "server/World.h"

#include <filesystem>

namespace kelmor::practice
{
namespace
{

class BattleTest : public ServerTest
{
protected:
    void SetUp() override { ansa = Enter("ansa"); }

    // Returns the answer's record; `news` contains the other messages.
    template <MessageId request, MessageId answer>
    std::optional<RecordOf<answer>> Ask(RecordOf<request> record)
    {
        news = ansa.Send(ansa.Request<request>(std::move(record)));
        for (MsgProto& message : news.messages) {
            if (message.header->id != answer) continue;
            error = message.header->err;
            const auto* body = message.body->Find(BodyOf<answer>::kField);
            return body ? std::optional(*body) : std::nullopt;
        }
        ADD_FAILURE() << "no " << EnumName(answer);
        return {};
    }
    std::optional<MsgCombatInitRsp> Begin(const std::string& node, CampaignDifficulty difficulty = CampaignDifficultyNormal)
    {
        return Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(
            {.mode = BATTLE_MODE_CAMPAIGN, .campaignName = node, .encounterDifficulty = difficulty});
    }
    // As the client reports it; so many of each side have fallen.
    std::optional<MsgCombatEndRsp> End(const MsgCombatInitRsp& battle, std::size_t own, std::size_t enemies,
                                       CombatResult result = CombatResult_Victory)
    {
        MsgCombatEndReq report{
            .battleId = battle.battleId, .result = result, .duration = 50, .enableCommandSegmentSender = isLogSent};
        for (std::size_t i = 0; i < battle.playerHeroes.size(); ++i)
            report.heroStatus.push_back({.heroId = battle.playerHeroes[i].id, .hp = i < own ? 0 : 100, .ownedBy = TEAM_FRIEND});
        for (std::size_t i = 0; i < battle.configuredHeros.size(); ++i)
            report.heroStatus.push_back(
                {.heroId = battle.configuredHeros[i].memHero->id, .hp = i < enemies ? 0 : 100, .ownedBy = TEAM_ENEMY});
        return Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(std::move(report));
    }
    std::optional<MsgCombatEndRsp> Fight(const std::string& node, std::size_t own = 0)
    {
        const auto battle = Begin(node);
        if (!battle) return {};
        Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>({.battleId = battle->battleId});
        return End(*battle, own, battle->configuredHeros.size());
    }
    MsgPlayerDataRsp Data()
    {
        MsgPlayerDataRsp data;
        server.With("ansa", [&](Player& player) { data = player.Get<MSG_PLAYER_DATA_RSP>(); });
        return data;
    }

    Client ansa;
    MsgSet news;
    ErrorCode error = NONE;
    bool isLogSent = true; // in parts, during the fight
};

TEST_F(BattleTest, AVictoryIsPaidOnceAndOpensTheNextNode)
{
    EXPECT_FALSE(Begin("C1_E2_Normal"));
    EXPECT_EQ(error, CAMPAIGN_PRE_NODE_NOT_ALLOW);
    const MsgPlayerDataRsp before = Data();
    const auto battle = Begin("C1_E1_Normal");
    ASSERT_TRUE(battle);
    EXPECT_EQ(battle->playerHeroes.size(), 3u);
    ASSERT_EQ(battle->configuredHeros.size(), 2u);
    EXPECT_EQ(battle->configuredHeros[0].memHero->id, "Reaver");
    EXPECT_NE(battle->scene, "");
    EXPECT_FALSE(End(*battle, 0, 2)) << "nobody has fought yet";
    Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>({.battleId = battle->battleId});
    EXPECT_EQ(error, NONE);

    const auto end = End(*battle, 1, 2);
    ASSERT_TRUE(end);
    EXPECT_EQ(end->result, CombatResult_Victory);
    EXPECT_EQ(end->score, 70);
    EXPECT_EQ(end->starNum, 2);
    EXPECT_TRUE(end->firstTimeVictory);
    EXPECT_THAT(end->deadHeroes, testing::ElementsAre("HC001"));
    EXPECT_FALSE(end->rewardsFirstConquering.empty());
    EXPECT_TRUE(end->rewardsFullStar.empty());
    // The totals follow the answer, whose rewards the client adds itself.
    ASSERT_EQ(news.messages.back().header->id, MSG_GAME_DATA_UPDATE_NTY);
    const MsgPlayerDataRsp after = Data();
    EXPECT_EQ(news.messages.back().body->Find(MessageBody::gameDataUpdateNty)->data->exp, after.exp);
    EXPECT_GT(after.exp, before.exp);
    EXPECT_GT(after.resources[ResGoldCurrency], before.resources[ResGoldCurrency]);
    EXPECT_LT(after.resources[ResFoodCurrency], before.resources[ResFoodCurrency]);

    const auto told = End(*battle, 0, 2); // repeated after a lost answer
    ASSERT_TRUE(told);
    EXPECT_EQ(told->score, 70);
    server.With("ansa", [](Player& player) {
        const MsgPlayerBehaviourInfoRsp& deeds = player.Get<MSG_PLAYER_BEHAVIOUR_INFO_RSP>();
        EXPECT_THAT((std::array{+deeds.totalEncounter, +deeds.encounterVictory, +deeds.totalKills}),
                    testing::ElementsAre(1, 1, 2));
    });
    EXPECT_FALSE((Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>({.battleId = battle->battleId})));
    EXPECT_EQ(error, BATTLE_ALREADY_FINISHED) << "a battle can't be fought and paid twice";
    ASSERT_TRUE(End(*battle, 0, 2));
    EXPECT_EQ(Data().exp, after.exp);
    const auto again = Fight("C1_E1_Normal");
    ASSERT_TRUE(again);
    EXPECT_EQ(again->oldStar, 2);
    EXPECT_TRUE(again->rewardsFirstConquering.empty());
    EXPECT_FALSE(again->rewardsFullStar.empty());
    EXPECT_TRUE(Begin("C1_E2_Normal"));
    EXPECT_FALSE(Begin("C1_E1_Elite"));
}

// The client warns of both losses before the fight, but only if there is no room at all.
TEST_F(BattleTest, ManaAndRunesWithoutRoomAreLostButGiftsAreNot)
{
    constexpr int kMost = 13'000, kWon = 48; // mana at level 9; of the first fight
    for (const auto& [held, after] : {std::pair{kMost - 1, kMost - 1 + kWon}, {kMost, kMost}, {kMost + 100, kMost + 100}}) {
        server.With("ansa", [&](Player& player) {
            player.Change<MSG_PLAYER_DATA_RSP>().level = 9;
            player.Change<MSG_PLAYER_DATA_RSP>().resources[ResAbilityCurrency] = held;
        });
        const auto end = Fight("C1_E1_Normal");
        ASSERT_TRUE(end);
        EXPECT_EQ(Data().resources[ResAbilityCurrency], after);
        const auto* told = FindIn(end->rewards, GameAbilityCurrency, &GameThingInfo::thing);
        EXPECT_EQ(told ? int(told->count) : 0, after - held);
    }
    server.With("ansa", [](Player& player) {
        player.Give({{.thing = GameAbilityCurrency, .count = 50}});
        player.Change<MSG_PLAYER_DATA_RSP>().runes.resize(199);
        std::vector<GameThingInfo> won(3, {.thing = GameRune, .count = 1, .rune = Rune{.id = 1}}),
            more{{.thing = GameGoldCurrency, .count = 5}, won[0]};
        DropIfFull(player, GameRune, {&won, &more});
        EXPECT_EQ(won.size(), 3u) << "there is room for one";
        EXPECT_EQ(more.size(), 2u);
        player.Change<MSG_PLAYER_DATA_RSP>().runes.resize(200);
        DropIfFull(player, GameRune, {&won, &more});
        EXPECT_TRUE(won.empty());
        EXPECT_EQ(more.size(), 1u);
    });
    EXPECT_EQ(Data().resources[ResAbilityCurrency], kMost + 150);
}

TEST_F(BattleTest, SoldiersTrustWhomTheyWinWith)
{
    server.With("ansa", [](Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().troops = {
            {.type = "Pikemen", .index = "1", .unlock = true, .heroId = "HC001", .tacitValue = 59, .tacitMaxValue = 60},
            {.type = "Crossbows", .index = "2", .unlock = true, .tacitValue = 50, .tacitMaxValue = 60}};
    });
    for (const int before : {59, 60}) { // no further than it can get
        const auto end = Fight("C1_E1_Normal");
        ASSERT_TRUE(end);
        EXPECT_EQ(end->resultHeroes.at(0).lastTacit, before);
        EXPECT_FALSE(end->resultHeroes.at(1).lastTacit.Has()) << "nobody follows him";
        EXPECT_EQ(Data().troops[0].tacitValue, 60);
    }
    EXPECT_EQ(Data().troops[1].tacitValue, 50) << "they weren't there";
}

TEST_F(BattleTest, BlessingsAndBoostsAddWhatTheirSheetsSay)
{
    const auto goldOf = [this] { // the node's fixed reward; random ones follow it
        const auto end = Fight("C1_E1_Normal");
        const auto* gold = FindIn(end->rewards, GameGoldCurrency, [](const auto& reward) { return GameThing(reward.thing); });
        return gold ? int(gold->count) : 0;
    };
    const int usual = goldOf();
    ASSERT_GT(usual, 0);
    server.With("ansa", [](Player& player) { player.World().Change<DaysGifts>(player.Id()).blessed = Now(); });
    EXPECT_EQ(goldOf(), usual + usual / 2);
    server.With("ansa", [](Player& player) { player.World().Change<DaysGifts>(player.Id()).blessed = Now() - 3600; });
    EXPECT_EQ(goldOf(), usual) << "it lasts an hour";

    server.With("ansa", [](Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().gemCurrency = 30; });
    news = ansa.Send(ansa.Request<MSG_PREMIUM_SHOP_BUY_REQ>({.packageId = "sub_rich_day"}));
    const auto told = Find<MSG_PLAYER_BUFFS_NTY>(news);
    ASSERT_TRUE(told);
    ASSERT_FALSE(told->buffs->bonus.empty());
    EXPECT_EQ(Data().buffs->bonus.size(), 2u) << "gold and mana";
    EXPECT_NEAR(static_cast<double>(told->buffs->bonus[0].endTime - NowMilliseconds()), 86'400'000, 60'000);
    EXPECT_EQ(goldOf(), usual + usual / 2);
    server.With("ansa", [](Player& player) {
        for (PlayerBuffItem& boost : player.Change<MSG_PLAYER_DATA_RSP>().buffs.Make().bonus)
            boost.endTime = NowMilliseconds() - 1;
    });
    EXPECT_EQ(goldOf(), usual);
}

TEST_F(BattleTest, FiveFightAtMostEachOnceAndNoStatue)
{
    server.With("ansa", [](Player& player) {
        MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
        const MemHero one = data.heroInfo.at(0).heroInfo;
        data.heroInfo.clear();
        data.battleTeam = {{.heroes = {{.heroId = "HC001"}}, .type = BattleTeam_Campaign}};
        for (int i = 1; i <= 7; ++i) {
            MemHero& hero = data.heroInfo.emplace_back().heroInfo.Make();
            hero = one;
            hero.id = "HC00" + std::to_string(i);
            if (i == 2) hero.state = HERO_STATE_STATUE;
            data.battleTeam[0].heroes.push_back({.heroId = hero.id});
        }
    });
    const auto battle = Begin("C1_E1_Normal");
    ASSERT_TRUE(battle);
    std::vector<std::string> fighters;
    for (const MemHero& hero : battle->playerHeroes) fighters.emplace_back(hero.id);
    EXPECT_THAT(fighters, testing::ElementsAre("HC001", "HC003", "HC004", "HC005", "HC006"));
}

TEST_F(BattleTest, WhatCantBeIsNoVictory)
{
    struct Case
    {
        std::size_t own, enemies;
        CombatResult told, believed;
    };
    for (const Case& c : {Case{3, 2, CombatResult_Victory, CombatResult_Defeat},
                          {0, 1, CombatResult_Victory, CombatResult_Defeat},
                          {0, 2, CombatResult_Retreat, CombatResult_Retreat},
                          {0, 2, CombatResult_Defeat, CombatResult_Defeat}}) {
        const MsgPlayerDataRsp before = Data();
        const auto battle = Begin("C1_E1_Normal");
        ASSERT_TRUE(battle);
        Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>({.battleId = battle->battleId});
        const auto end = End(*battle, c.own, c.enemies, c.told);
        ASSERT_TRUE(end);
        EXPECT_EQ(end->result, c.believed);
        ASSERT_EQ(end->rewards.size(), 1u);
        EXPECT_EQ(end->rewards.front().thing, GameFoodCurrency) << "it comes back";
        EXPECT_EQ(Data().resources, before.resources) << "a defeat is free";
    }
}

TEST_F(BattleTest, WhoeverNeverFoughtHasNothingToStartOrEnd)
{
    EXPECT_FALSE((Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>({.battleId = 0})));
    EXPECT_EQ(error, BATTLE_NOT_EXIST);
    EXPECT_FALSE((Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>({.battleId = 0})));
    EXPECT_EQ(error, BATTLE_NOT_EXIST);
}

TEST_F(BattleTest, AFightIsPaidBeforeItBegins)
{
    const auto food = [&] { return int(Data().resources[ResFoodCurrency]); };
    const auto start = [&](const MsgCombatInitRsp& battle) {
        return Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>({.battleId = battle.battleId}).has_value();
    };
    const int before = food();
    const auto battle = Begin("C1_E1_Normal");
    ASSERT_TRUE(battle);
    const std::vector<GameThingInfo> all{{.thing = GameFoodCurrency, .count = before}};
    server.With("ansa", [&](Player& player) { EXPECT_TRUE(player.Take(all)); });
    EXPECT_FALSE(start(*battle));
    EXPECT_EQ(error, NOT_ENOUGH_FOOD) << "it has been eaten meanwhile";
    EXPECT_FALSE(End(*battle, 0, 2)) << "and nobody fights";
    server.With("ansa", [&](Player& player) { player.Give(all); });
    EXPECT_TRUE(start(*battle));
    const int during = food();
    EXPECT_LT(during, before);
    start(*battle);
    EXPECT_EQ(food(), during) << "whoever asks twice pays once";
    const auto next = Begin("C1_E1_Normal");
    ASSERT_TRUE(next);
    EXPECT_EQ(food(), before) << "a fight that was never ended is free, too";
    start(*next);
    EXPECT_FALSE(Begin("C1_E7_Normal"));
    EXPECT_EQ(food(), before) << "who asks for another fight has left this one";
    EXPECT_EQ(End(*next, 0, 2)->result, CombatResult_Defeat);
}

TEST_F(BattleTest, TheLogComesInPiecesAndIsToldToWhoeverAsks)
{
    const auto battle = Begin("C1_E1_Normal");
    ASSERT_TRUE(battle);
    ASSERT_TRUE((Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>({.battleId = battle->battleId})));
    const auto send = [&](int from, int to) {
        MsgCombatCommandSet part{.header = MsgCombatCommandSetHeader{
                                     .battleId = battle->battleId, .mode = BATTLE_MODE_CAMPAIGN, .scene = battle->scene}};
        for (int i = from; i < to; ++i) part.commands.push_back({.header = CombatCommandHeader{.sequenceNum = i}});
        const auto answer = Ask<MSG_COMBAT_REPLAY_SEGMENT_REQ, MSG_COMBAT_REPLAY_SEGMENT_RSP>(
            {.battleId = battle->battleId, .sequenceIndex = from, .replayData = std::move(part)});
        return answer ? int(answer->sequenceSize) : -1;
    };
    EXPECT_EQ(send(0, 2000), 2000);
    EXPECT_EQ(send(4000, 4500), 2000) << "some between are missing";
    EXPECT_EQ(send(2000, 4000), 4000);
    EXPECT_EQ(send(2000, 4000), 4000) << "sent again";
    EXPECT_EQ(send(4000, 4500), 4500);
    EXPECT_EQ(send(4500, 700'000), 4500) << "no client could read all that";

    ansa = Enter("berit"); // another player
    const auto log =
        Ask<MSG_COMBAT_REPLAY_REQ, MSG_COMBAT_REPLAY_RSP>({.battleId = battle->battleId, .replayMode = RM_InstantReplay});
    ASSERT_TRUE(log);
    EXPECT_EQ(log->replayMode, RM_InstantReplay);
    EXPECT_EQ(log->ownerName, "Ansa");
    EXPECT_EQ(log->replayData->header->scene, battle->scene);
    ASSERT_EQ(log->replayData->commands.size(), 4500u);
    for (int i = 0; i < 4500; ++i) ASSERT_EQ(log->replayData->commands[std::size_t(i)].header->sequenceNum, i);
    EXPECT_FALSE((Ask<MSG_COMBAT_REPLAY_REQ, MSG_COMBAT_REPLAY_RSP>({.battleId = 5, .replayMode = RM_InstantReplay})));
    EXPECT_EQ(error, BATTLE_INFO_NOT_EXIST);
}

TEST_F(BattleTest, AVictoryCountsThoughItsLogCantBeWritten)
{
    server.With("ansa", [](Player& player) {
        std::filesystem::remove_all(player.BattleFolder());
        ASSERT_TRUE(ReplaceFile(player.BattleFolder(), "a file in place of the folder"));
    });
    isLogSent = false;
    const auto end = Fight("C1_E1_Normal");
    ASSERT_TRUE(end);
    EXPECT_EQ(end->result, CombatResult_Victory);
    EXPECT_GT(Data().exp, 0);
}

TEST_F(BattleTest, ASweepTakesTicketsAndFoodForEach)
{
    ansa = Enter("practice");
    const auto count = [&](const char* item) {
        int number = 0;
        server.With("practice", [&](Player& player) {
            const auto& items = player.Get<MSG_PLAYER_DATA_RSP>().items;
            number = std::ranges::find(items, item, &PropertyItem::name)->number;
        });
        return number;
    };
    const auto held = [&](ResourceType type) {
        int amount = 0;
        server.With("practice", [&](Player& player) { amount = player.Get<MSG_PLAYER_DATA_RSP>().resources[type]; });
        return amount;
    };
    server.With("practice", [](Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().resources[ResGoldCurrency] = 100; });
    const int tickets = count("Raid_Ticket"), food = held(ResFoodCurrency);
    const auto answer = Ask<MSG_CAMPAIGN_RAID_REQ, MSG_CAMPAIGN_RAID_RSP>(
        {.raidCount = 3, .raidCampaign = "C1_E2_Normal", .challangeTicketsCount = 0});
    ASSERT_TRUE(answer);
    EXPECT_GE(answer->rewards.size(), 9u) << "each brings experience, gold and mana at least";
    int found = 0, gold = 0;
    for (const GameThingInfo& reward : answer->rewards) {
        if (reward.key == "Raid_Ticket") found += reward.count;
        if (reward.thing == GameGoldCurrency) gold += reward.count;
    }
    EXPECT_EQ(count("Raid_Ticket"), tickets - 3 + found);
    EXPECT_GT(gold, 0);
    EXPECT_EQ(held(ResGoldCurrency), 100 + gold);
    EXPECT_LT(held(ResFoodCurrency), food);
    EXPECT_FALSE((Ask<MSG_CAMPAIGN_RAID_REQ, MSG_CAMPAIGN_RAID_RSP>(
        {.raidCount = 1, .raidCampaign = "C3_E7_Normal", .challangeTicketsCount = 0})));
    EXPECT_EQ(error, CAMPAIGN_RECORD_NOT_SUPPORT_RAID);
}

} // namespace
} // namespace kelmor::practice
