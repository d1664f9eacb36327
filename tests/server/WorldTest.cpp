#include "PracticeClient.h"
#include "engine/Find.h"
#include "engine/Random.h"
#include "proto/battle.pb.h"
#include "proto/event.pb.h"
#include "proto/practice.pb.h"
#include "server/Alliances.h"
#include "server/Calendar.h"
#include "server/Fights.h"
#include "server/Mail.h"
#include "server/Residents.h"
#include "server/Time.h"
#include "server/Wars.h"

// A boss for all players, and time that passes between requests.
namespace kelmor::practice
{

namespace
{

constexpr int kHour = 3600, kDay = 24 * kHour;
constexpr std::time_t kEight = 1'766'563'200; // in the morning of a day B

std::vector<int> s_days; // the days on which the visitor of days B came
const InCalendar guest{"Guest", {.begin = [](World&, const Occasion& now) { s_days.push_back(now.start / kDay % 3); }}};

class WorldTest : public ServerTest
{
protected:
    WorldTest()
    {
        s_saidTime = kEight + 300;
        server.With("ansa", [](Player& player) {
            MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
            data.name = "Ansa";
            for (const char* boss : {"Ice", "Thorn"}) {
                MemBattleTeam team{.type = BattleTeam_WorldBoss, .secondaryType = boss};
                for (const MsgHeroInfo& hero : data.heroInfo) team.heroes.push_back({.heroId = hero.heroInfo->id});
                data.battleTeam.push_back(team);
            }
            data.resources.resize(std::max<std::size_t>(data.resources.size(), ResEnd));
            data.resources[ResFoodCurrency] = 1000;
        });
        ansa = Enter("ansa");
    }
    ~WorldTest() override { s_saidTime = 0; }

    template <MessageId request, MessageId answer>
    RecordOf<answer> Ask(RecordOf<request> record = {})
    {
        return Find<answer>(ansa.Send(ansa.Request<request>(std::move(record)))).value_or(RecordOf<answer>());
    }
    std::vector<Mail> Letters() { return Find<MSG_MAIL_LIST_RSP>(ansa.Send(ansa.Request(MSG_MAIL_LIST_REQ)))->mails; }
    auto Board() { return Ask<MSG_WORLDBOSS_HISTORY_REQ, MSG_WORLDBOSS_HISTORY_RSP>().totalDamageHistory; }
    MsgCombatInitRsp Begin(const std::string& boss)
    {
        const auto battle =
            Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>({.mode = BATTLE_MODE_WORLDBOSS, .campaignName = boss});
        Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>({.battleId = battle.battleId});
        return battle;
    }
    int End(MsgCombatEndReq report)
    {
        return Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(std::move(report)).worldBossCampaignResult->damageDealt;
    }

    Client ansa;
};

TEST_F(WorldTest, ABossIsHuntedWhileNobodyAsksAndPaysOnce)
{
    const std::string boss(Ask<MSG_WORLDBOSS_UPDATE_REQ, MSG_WORLDBOSS_UPDATE_RSP>().campaignId);
    const std::size_t hunters = Board().size();
    s_saidTime = kEight + 900;
    EXPECT_GT(Board().size(), hunters);

    const auto battle = Begin(boss);
    std::optional<MsgCombatEndReq> end;
    server.With("ansa", [&](Player& player) { end = FightOut(player, battle); });
    ASSERT_TRUE(end);
    end->battleId = battle.battleId;
    s_saidTime = kEight + 1000; // others go on meanwhile
    const int damage = End(*end);
    EXPECT_GT(damage, 0);

    PracticeServer again({.data = folder.path + "/server"}); // it is started anew
    again.Set([](Settings& settings) { settings.packed = "no"; });
    const auto entry = nlohmann::json::parse(ServerTest::Ask(again.Address() + "login?username=ansa&key=").Bytes());
    ansa = {again.Address(), entry["id"], entry["session"], entry["session_key"]};
    const auto board = Board();
    const auto own = std::ranges::find(board, "Ansa", [](const auto& row) { return std::string(row.name); });
    ASSERT_NE(own, board.end());
    EXPECT_EQ(own->damage, damage);

    const auto late = Begin(boss);
    s_saidTime = kEight + 2000; // the boss is gone, but the running fight continues
    EXPECT_EQ(End({.battleId = late.battleId, .result = CombatResult_Defeat}), 0);
    const auto letters = Letters();
    ASSERT_EQ(letters.size(), 1u);
    EXPECT_EQ(letters[0].sendTime, (kEight + 1800) * 1000);
    Ask<MSG_MAIL_OP_REQ, MSG_MAIL_OP_RSP>({.mailId = letters[0].mailId, .op = MAIL_CLAIM});
    EXPECT_TRUE(Letters().empty());
}

TEST_F(WorldTest, OnlyWhoStandsThereIsWounded)
{
    const auto battle = Begin(std::string(Ask<MSG_WORLDBOSS_UPDATE_REQ, MSG_WORLDBOSS_UPDATE_RSP>().campaignId));
    EXPECT_EQ(End({.battleId = battle.battleId,
                   .result = CombatResult_Defeat,
                   .heroStatus = {{.heroId = "Nobody", .hp = 1, .causalty = 1000, .ownedBy = TEAM_ENEMY}}}),
              0);
    EXPECT_EQ((Ask<MSG_WORLDBOSS_RECORD_REQ, MSG_WORLDBOSS_RECORD_RSP>().enemyHeroes.size()), battle.configuredHeros.size())
        << "an invented enemy can't be beaten, so the boss would never fall";
}

TEST_F(WorldTest, EachFormOfASmallBossFallsOnce)
{
    const auto change = [&](const auto& what) {
        server.With("ansa", [&](Player& player) { what(player, player.World().Change<Dares>(player.Id())); });
    };
    change([](Player& player, Dares& state) {
        state.miniBeaten.assign(3, false);
        state.miniBoss = MiniBoss{.miniBossId = "Plate", .endTime = NowMilliseconds() + 1'800'000, .chapter = 1};
        player.Change<MSG_PLAYER_DATA_RSP>().battleTeam.back().type = BattleTeam_MiniBoss;
        player.Change<MSG_PLAYER_DATA_RSP>().battleTeam.back().secondaryType = "";
    });
    const auto prizes = [&] { // the weakest is asked for, the prize of the strongest is named
        const auto battle = Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(
            {.mode = BATTLE_MODE_MINIBOSS, .campaignName = "Ember", .miniBossId = "Plate"});
        Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>({.battleId = battle.battleId});
        MsgCombatEndReq end{.battleId = battle.battleId, .result = CombatResult_Victory};
        for (const MemHero& hero : battle.playerHeroes)
            end.heroStatus.push_back({.heroId = hero.id, .hp = 10, .ownedBy = TEAM_FRIEND});
        return Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(std::move(end)).rewards.size();
    };
    EXPECT_GT(prizes(), 0u);
    change([](Player&, Dares& state) { state.miniBoss.Make().usedHeroId.clear(); }); // as if others fought
    EXPECT_EQ(prizes(), 0u);
}

TEST_F(WorldTest, APrizeNotChosenWhenTheGameIsClosedComesByLetter)
{
    const auto prizes = [&] {
        std::vector<std::vector<GameThingInfo>> all;
        for (const Mail& letter : Letters())
            if (letter.title == "MAIL/UNCHOSEN") all.push_back(letter.attachments);
        return all;
    };
    const auto comeAgain = [&] {
        ansa = Enter("ansa");
        ansa.Send(ansa.Request<MSG_PLAYER_DATA_REQ>({}));
    };
    comeAgain();
    const auto battle = Begin(std::string(Ask<MSG_WORLDBOSS_UPDATE_REQ, MSG_WORLDBOSS_UPDATE_RSP>().campaignId));
    std::optional<MsgCombatEndReq> end;
    server.With("ansa", [&](Player& player) { end = FightOut(player, battle); });
    end->battleId = battle.battleId;
    const auto offered = Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(std::move(*end)).worldBossCampaignResult->lootDrops;
    ASSERT_GT(offered.size(), 1u);
    ansa.Send(ansa.Request<MSG_PLAYER_DATA_REQ>({})); // the client only loads again: its report is still open
    EXPECT_TRUE(prizes().empty());
    comeAgain();
    ASSERT_EQ(prizes().size(), 1u);
    ASSERT_EQ(prizes()[0].size(), 1u);
    EXPECT_EQ(prizes()[0][0].key, offered[0].key);
    EXPECT_EQ(prizes()[0][0].count, offered[0].count);
    comeAgain();
    EXPECT_EQ(prizes().size(), 1u);
}

TEST_F(WorldTest, AnAmbushStillWaitsAfterTheNextLogIn)
{
    server.With("ansa", [](Player& player) {
        player.Change<MSG_RANDOM_CHALLENGE_RSP>().info =
            RandomChallengeInfo{.challengeId = "Ambush", .chapter = 1, .endTime = NowMilliseconds() + 60'000};
    });
    const auto told = [&] { return Find<MSG_RANDOM_CHALLENGE_RSP>(ansa.Send(ansa.Request<MSG_PLAYER_DATA_REQ>({}))); };
    const auto news = told();
    ASSERT_TRUE(news);
    EXPECT_EQ(news->info->challengeId, "Ambush");
    EXPECT_FALSE(news->sendMessage) << "it is no news";
    s_saidTime = s_saidTime + 61;
    EXPECT_FALSE(told());
}

TEST_F(WorldTest, WhoPlaysHearsOnceWhatIsTrueByThen)
{
    const auto told = [&] { return Find<MSG_WORLDBOSS_UPDATE_RSP>(ansa.Send(ansa.Request(MSG_MAIL_LIST_REQ))); };
    s_saidTime = kEight + 1810;
    EXPECT_FALSE(told()) << "who has just logged in is about to ask for everything";
    ansa.Send(ansa.Request<MSG_PLAYER_DATA_REQ>({}));
    EXPECT_FALSE(told());
    s_saidTime = kEight + 10 * kHour + 70; // four other bosses came and went without a request of this player
    const auto news = told();
    ASSERT_TRUE(news);
    EXPECT_EQ(news->usedTime, 70);
    EXPECT_FALSE(told());
}

TEST_F(WorldTest, WhoPlaysOverMidnightHearsOfTheNewDay)
{
    server.With("ansa", [](Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = "C1_E2_Elite", .score = 90});
    });
    const auto come = ansa.Send(ansa.Request<MSG_PLAYER_DATA_REQ>({}));
    const auto first = Find<MSG_DAILY_CHALLENGE_RSP>(come);
    ASSERT_TRUE(first);
    s_saidTime = kEight + kDay;
    const auto next = ansa.Send(ansa.Request(MSG_MAIL_LIST_REQ));
    const auto second = Find<MSG_DAILY_CHALLENGE_RSP>(next);
    ASSERT_TRUE(second);
    EXPECT_EQ(second->dailyChallenge->startTime, first->dailyChallenge->startTime + kDay);
    EXPECT_TRUE(Find<MSG_QUEST_UPDATE_RSP>(next));
    const auto season = Find<MSG_UPDATE_SEASON_RSP>(next);
    ASSERT_TRUE(season);
    EXPECT_EQ(season->info->currentDay, 2);
    EXPECT_FALSE(Find<MSG_DAILY_CHALLENGE_RSP>(ansa.Send(ansa.Request(MSG_MAIL_LIST_REQ))));
}

class WarServerTest : public WorldTest
{
protected:
    // The player fights for a place without an owner.
    WarServerTest()
    {
        server.With("ansa", [](Player& player) {
            const std::int64_t own = AlliancesAround(player).front()->detail->allianceId;
            Seat(ChangeAlliance(player.World(), own), player, AlliancePosMember);
            std::ranges::find(ChangeAlliance(player.World(), own).seats, player.Id(), &AllianceSeat::userId)->since = 1;
            MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
            MemBattleTeam team = data.battleTeam.back();
            team.type = BattleTeam_War;
            team.secondaryType = "";
            data.battleTeam.push_back(team);
            player.Give({{.thing = GameWarToken, .count = 5}, {.thing = GameFoodCurrency, .count = 50}});
            Declare(player, WarOpponents(player).front()->detail->allianceId, 2);
        });
        battle = Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>({.mode = BATTLE_MODE_ALLIANCE_WAR, .warNode = "Post2"});
        Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>({.battleId = battle.battleId});
    }
    MsgCombatEndRsp Win()
    {
        MsgCombatEndReq end{.battleId = battle.battleId, .result = CombatResult_Victory, .duration = 100};
        for (const MemHero& hero : battle.playerHeroes)
            end.heroStatus.push_back({.heroId = hero.id, .hp = 10, .ownedBy = TEAM_FRIEND});
        return Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(std::move(end));
    }

    MsgCombatInitRsp battle;
};

TEST_F(WarServerTest, AVictoryAfterTheEndOfTheWarGivesThePriceBack)
{
    s_saidTime = s_saidTime + 1200;
    const auto answer = Win();
    EXPECT_EQ(answer.result, CombatResult_Victory);
    EXPECT_EQ(std::ranges::count(answer.rewards, GameWarToken, &GameThingInfo::thing), 1);
}

TEST_F(WarServerTest, WhoChangesSidesDuringAFightTakesNoPlaceForTheNewOne)
{
    server.With("ansa", [](Player& player) {
        const auto& sides = WarOf(player)->detail->alliances;
        const std::int64_t own = AllianceOf(player)->detail->allianceId;
        const std::int64_t other = sides[sides[0].allianceId == own ? 1 : 0].allianceId;
        Unseat(player);
        Seat(ChangeAlliance(player.World(), other), player, AlliancePosMember);
    });
    const auto answer = Win();
    EXPECT_EQ(answer.result, CombatResult_Victory);
    EXPECT_EQ(std::ranges::count(answer.rewards, GameWarToken, &GameThingInfo::thing), 1) << "the price";
    server.With("ansa", [](Player& player) { EXPECT_NE(FindPlace(*WarOf(player), "Post2")->defenderId, player.Id()); });
}

TEST_F(WorldTest, AFightCountsForTheMomentAtWhichItBegan)
{
    const std::string boss(Ask<MSG_WORLDBOSS_UPDATE_REQ, MSG_WORLDBOSS_UPDATE_RSP>().campaignId);
    s_saidTime = kEight + 1790;
    const auto hunt = Begin(boss);
    std::optional<MsgCombatEndReq> report;
    server.With("ansa", [&](Player& player) { report = FightOut(player, hunt); });
    report->battleId = hunt.battleId;
    s_saidTime = kEight + 1900;
    EXPECT_EQ((Ask<MSG_WORLDBOSS_UPDATE_REQ, MSG_WORLDBOSS_UPDATE_RSP>().campaignId), "");
    EXPECT_GT(End(*report), 0) << "he has gone meanwhile";

    server.With("ansa", [](Player& player) {
        MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
        for (const char* node : {"C1_E2_Elite", "C2_E3_Normal"}) data.campaignHistory.push_back({.name = node, .score = 90});
        MemBattleTeam team = data.battleTeam.back();
        team.type = BattleTeam_DailyChallenge;
        team.secondaryType = "";
        data.battleTeam.push_back(team);
        team.type = BattleTeam_Dungeon;
        team.secondaryType = "goblins";
        data.battleTeam.push_back(team);
    });
    const auto begin = [&](MsgCombatInitReq request) {
        auto battle = Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(std::move(request));
        Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>({.battleId = battle.battleId});
        return battle;
    };
    const auto winOverMidnight = [&](MsgCombatInitReq request) {
        s_saidTime = (s_saidTime / kDay + 1) * kDay - 60;
        const auto battle = begin(std::move(request));
        s_saidTime = s_saidTime + 120;
        MsgCombatEndReq end{.battleId = battle.battleId, .result = CombatResult_Victory, .duration = 100};
        for (const MemHero& hero : battle.playerHeroes)
            end.heroStatus.push_back({.heroId = hero.id, .hp = 10, .ownedBy = TEAM_FRIEND});
        return Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(std::move(end));
    };
    const auto challenge = [&] { return *Ask<MSG_DAILY_CHALLENGE_REQ, MSG_DAILY_CHALLENGE_RSP>().dailyChallenge; };
    const std::string dare(challenge().challengeId);
    EXPECT_FALSE(winOverMidnight({.mode = BATTLE_MODE_DAILY_CHALLENGE, .dailyChallengeId = dare}).rewards.empty());
    EXPECT_FALSE(challenge().isDone) << "today's is another one";

    const auto food = [&] {
        int held = 0;
        server.With("ansa", [&](Player& player) { held = player.Get<MSG_PLAYER_DATA_RSP>().resources[ResFoodCurrency]; });
        return held;
    };
    Ask<MSG_DUNGEON_QUERY_REQ, MSG_DUNGEON_NTY>({.open = {"goblins"}});
    const int before = food();
    const MsgCombatInitReq dungeon{.mode = BATTLE_MODE_DUNGEON, .dungeonId = "goblins"};
    EXPECT_TRUE(winOverMidnight(dungeon).realmResult.Has());
    const int paid = food();
    EXPECT_LT(paid, before) << "on a Thursday";
    const auto again = begin(dungeon);
    EXPECT_GT(again.battleId, 0);
    EXPECT_EQ(again.shareDescId, "goblins;2") << "the chat names the tier";
    EXPECT_EQ(food(), paid) << "Friday's first try is free";
}

TEST_F(WorldTest, WhatBelongsToNobodyAloneIsKept)
{
    server.With("ansa", [](Player& player) {
        player.World().Change<StandingBoss>("7").id = "seven";
        player.World().Change<StandingBoss>("8").id = "eight";
    });
    server.With("ansa", [](Player& player) { player.World().Drop<StandingBoss>("7"); });
    PracticeServer again({.data = folder.path + "/server"});
    again.With("ansa", [](Player& player) {
        EXPECT_THAT(player.World().Names<StandingBoss>(),
                    testing::AllOf(testing::Contains("8"), testing::Not(testing::Contains("7"))));
        EXPECT_EQ(player.World().Get<StandingBoss>("8").id, "eight");
        EXPECT_EQ(player.World().Get<StandingBoss>("7").id, "");
    });
}

TEST_F(WorldTest, SomeComeOnEachThirdDay)
{
    s_days.clear();
    ASSERT_TRUE(ReplaceFile(folder.path + "/sheets/Calendar.csv",
                            "Category,Name,Every,Lasts,From,Step,Day\nall,Guest,43200,1800,3600,0,B\n"));
    PracticeServer other({.data = folder.path + "/other", .sheets = folder.path + "/sheets"});
    for (int day = 0; day < 7; ++day) {
        other.With("ansa", [](Player&) {});
        s_saidTime = s_saidTime + kDay;
    }
    EXPECT_THAT(s_days, testing::ElementsAre(1, 1, 1, 1));
}

TEST_F(WorldTest, EachPlayerHasAMidnightOfHisOwn)
{
    ansa.Send(ansa.Request<MSG_PLAYER_DATA_REQ>({.timeZoneOffset = -7 * 3600})); // it is 1:05 there
    server.With("ansa", [](Player& player) {
        EXPECT_TRUE(DaysOf(player).IsToday(Now() - kHour));
        EXPECT_FALSE(DaysOf(player).IsToday(Now() - 2 * kHour));
        player.Change<MSG_PLAYER_DATA_RSP>().settings.Make().settings.push_back({.key = "TimeZone", .value = "36000"});
        EXPECT_EQ(DaysOf(player).Left(), 5 * kHour + 3300); // the client's clock shows 18:05
    });
}

TEST_F(WorldTest, NobodyMovesHisMidnightTwiceADay)
{
    const auto zone = [&](int asked) {
        return int(Ask<MSG_PLAYER_UPDATE_TIME_ZONE_REQ, MSG_PLAYER_UPDATE_TIME_ZONE_RSP>({.timeZone = asked}).timeZone);
    };
    EXPECT_EQ(zone(kHour), kHour);
    s_saidTime = s_saidTime + kDay - 1;
    EXPECT_EQ(zone(2 * kHour), kHour);
    ansa.Send(ansa.Request<MSG_USER_OPTION_SETTINGS_CHANGE_REQ>(
        {.settings = UserSettings{.settings = {{.key = "TimeZone", .value = "7200"}}}}));
    ansa.Send(ansa.Request<MSG_USER_OPTION_SETTINGS_CHANGE_REQ>({}),
              ansa.Request<MSG_PLAYER_DATA_REQ>({.timeZoneOffset = 7200}));
    server.With("ansa", [](Player& player) { EXPECT_EQ(ZoneOf(player), kHour); });
    s_saidTime = s_saidTime + 1;
    EXPECT_EQ(zone(2 * kHour), 2 * kHour);

    Client berit = Enter("berit"); // her device travels
    for (const int hours : {0, 1, 2}) {
        const auto data =
            Find<MSG_PLAYER_DATA_RSP>(berit.Send(berit.Request<MSG_PLAYER_DATA_REQ>({.timeZoneOffset = hours * kHour})));
        ASSERT_TRUE(data);
        const auto& settings = data->settings->settings;
        EXPECT_EQ(settings.empty() ? "" : settings.back().value.Get(), hours < 2 ? "" : "3600")
            << "the client counts as the server does";
    }
    berit.Send(berit.Request<MSG_USER_OPTION_SETTINGS_CHANGE_REQ>({.settings = UserSettings()}));
    const auto again = Find<MSG_PLAYER_DATA_RSP>(berit.Send(berit.Request<MSG_PLAYER_DATA_REQ>({.timeZoneOffset = kHour})));
    ASSERT_TRUE(again && !again->settings->settings.empty());
    EXPECT_EQ(again->settings->settings.back().value, "3600") << "the saved options replace those of the client";
    server.With("berit", [](Player& player) { EXPECT_EQ(ZoneOf(player), kHour); });
}

TEST_F(WorldTest, AmongThemselvesTheStrongerMostlyWin)
{
    const auto wins = [](int other) {
        int won = 0;
        for (int i = 0; i < 1000; ++i) won += Beats(1000, other, Chance(static_cast<int>(kEight) + 60 * i, 1));
        return won;
    };
    EXPECT_NEAR(wins(930), 920, 40);
    EXPECT_NEAR(wins(1000), 500, 60);
    EXPECT_NEAR(wins(1070), 80, 40);
}

TEST_F(WorldTest, RivalsAnswerLettersAndALeaderAsksOnce)
{
    std::string wat;
    server.With("ansa", [&](Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().level = 30;
        wat = Rivals(player).front()->Id();
        const StandingAlliance& table = *AlliancesAround(player).front();
        Seat(ChangeAlliance(player.World(), table.detail->allianceId), player, AlliancePosMember);
    });
    ansa.Send(ansa.Request<MSG_MAIL_SEND_REQ>({.toUserId = wat, .title = "Well fought", .text = "Once more?"}));
    for (int minutes = 1; minutes < 4; ++minutes) {
        s_saidTime = s_saidTime + 60;
        const auto letters = Letters();
        EXPECT_EQ(std::ranges::count(letters, "MAIL/RAID_CALL", &Mail::title), minutes == 1);
        EXPECT_EQ(std::ranges::count(letters, wat, &Mail::senderId), 1);
        for (const Mail& read : letters)
            if (read.senderId != wat) Ask<MSG_MAIL_OP_REQ, MSG_MAIL_OP_RSP>({.mailId = read.mailId, .op = MAIL_DELETE});
    }
}

TEST_F(WorldTest, NobodyFillsAnothersMailbox)
{
    Client berit = Enter("berit");
    const auto write = [&](int number) {
        const MsgSet news = berit.Send(
            berit.Request<MSG_MAIL_SEND_REQ>({.toUserId = ansa.user, .title = std::to_string(number), .text = "Hello"}));
        return ErrorCode(news.messages.front().header->err);
    };
    for (int i = 1; i <= 20; ++i) EXPECT_EQ(write(i), NONE);
    EXPECT_EQ(write(21), NOT_ENOUGH_SPACE) << "no letter is lost before it is read";
    Ask<MSG_MAIL_OP_REQ, MSG_MAIL_OP_RSP>({.mailId = Letters()[4].mailId, .op = MAIL_READ});
    EXPECT_EQ(write(22), NONE);
    const auto letters = Letters();
    EXPECT_EQ(letters.size(), 20u);
    EXPECT_EQ(letters.front().title, "1");
    EXPECT_EQ(letters.back().title, "22");
}

TEST_F(WorldTest, ALettersThingsAreTakenOnceThoughTheyBringAnother)
{
    server.With("ansa", [](Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = "C3_E1_Normal", .score = 90});
        Post(player, {.title = "First"});
        Post(player, {.title = "Experience", .attachments = {{.thing = GameExp, .count = 5000}}}); // each level brings a parcel
    });
    const std::int32_t taken = Letters().at(1).mailId;
    const auto take = [&] {
        const MsgSet news = ansa.Send(ansa.Request<MSG_MAIL_OP_REQ>({.mailId = taken, .op = MAIL_CLAIM}));
        return ErrorCode(news.messages.front().header->err);
    };
    EXPECT_EQ(take(), NONE);
    const auto letters = Letters();
    EXPECT_GT(letters.size(), 1u);
    EXPECT_FALSE(Contains(letters, taken, &Mail::mailId)) << "the client removes the letter with this number";
    EXPECT_EQ(take(), MAIL_NOT_FOUND);
    server.With("ansa", [](Player& player) { EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().exp, 5000); });
}

TEST_F(WorldTest, ARaidsLootIsForThoseWhoFought)
{
    constexpr const char* kBoss = "Hunt_Rask";
    const auto letters = [&](std::vector<AllianceRaidsTry> tries) {
        server.With("ansa", [&](Player& player) {
            const std::int64_t table = AlliancesAround(player).front()->detail->allianceId;
            if (!AllianceOf(player)) Seat(ChangeAlliance(player.World(), table), player, AlliancePosMember);
            player.World().Change<StandingRaid>(std::to_string(table) + "-11") = {
                .chapter = 11,
                .state = AllianceRaidsInProcess,
                .end = Now() + kHour,
                .bosses = {{.campaign = kBoss, .tries = std::move(tries), .fell = Now()}, {.campaign = "Hunt_Oak"}}};
        });
        const auto chapter =
            *Ask<MSG_ALLIANCE_RAIDS_CHAPTER_DETAIL_REQ, MSG_ALLIANCE_RAIDS_CHAPTER_DETAIL_RSP>({.chapter = 11}).chapter;
        Ask<MSG_ALLIANCE_RAIDS_LOOT_REQUEST_REQ, MSG_ALLIANCE_RAIDS_LOOT_REQUEST_RSP>(
            {.campaign = kBoss, .loot = chapter.records.at(0).drops.at(0)});
        ansa.Send(ansa.Request(MSG_ALLIANCE_DETAIL_REQ));
        s_saidTime = s_saidTime + 120;
        return std::ranges::count(Letters(), "MAIL/RAID_LOOT", &Mail::title);
    };
    EXPECT_EQ(letters({}), 0);
    EXPECT_EQ(letters({{.userId = ansa.user, .tryCount = 1, .totalDamage = 5}}), 1);
}

TEST_F(WorldTest, PrizesOfALongAbsenceWait)
{
    server.With("ansa", [&](Player& player) {
        player.World().Change<StandingBoss>().hunters.push_back({.userId = ansa.user, .tryCount = 1, .totalDamage = 5});
    });
    s_saidTime = s_saidTime + 40 * kDay;
    const std::vector<Mail> letters = Letters();
    ASSERT_EQ(letters.size(), 1u);
    EXPECT_EQ(letters[0].sendTime, (kEight + 1800) * 1000) << "the evening of the hunt";
    s_saidTime = s_saidTime + 29 * kDay;
    EXPECT_EQ(Letters().size(), 1u);
    s_saidTime = s_saidTime + 2 * kDay;
    EXPECT_TRUE(Letters().empty());
}

TEST_F(WorldTest, AFinishedQuestOutlastsAChangeOfTheTimeZone)
{
    const auto finished = [&] {
        const auto news = ansa.Send(ansa.Request<MSG_PLAYER_DATA_REQ>({.timeZoneOffset = 0}));
        int count = 0;
        server.With("ansa", [&](Player& player) {
            count = static_cast<int>(
                std::ranges::count(player.Get<MSG_PLAYER_DATA_RSP>().quests, QUEST_STATE_TYPE_COMPLETE, &QuestNode::state));
        });
        return count;
    };
    finished();
    server.With("ansa", [](Player& player) {
        for (QuestNode& quest : player.Change<MSG_PLAYER_DATA_RSP>().quests) quest.state = QUEST_STATE_TYPE_COMPLETE;
    });
    const int before = finished();
    s_saidTime = s_saidTime + 9 * kHour; // 17:05, when the next day has begun in Tokyo
    Ask<MSG_PLAYER_UPDATE_TIME_ZONE_REQ, MSG_PLAYER_UPDATE_TIME_ZONE_RSP>({.timeZone = 9 * kHour});
    EXPECT_EQ(finished(), before);
    s_saidTime = s_saidTime + kDay;
    EXPECT_LT(finished(), before) << "until the midnight there";
}

TEST_F(WorldTest, ASeasonHasSevenDaysInEachTimeZone)
{
    const auto ask = [&] { return *Ask<MSG_UPDATE_SEASON_REQ, MSG_UPDATE_SEASON_RSP>().info; };
    ASSERT_EQ(ask().currentDay, 1);
    s_saidTime = s_saidTime + 6 * kDay;
    ASSERT_EQ(ask().currentDay, 7);
    server.With("ansa", [](Player& player) { // takes all points of the day
        player.Change<MSG_PLAYER_DATA_RSP>().seasonEvent.Make().currentEventNode.clear();
    });
    Ask<MSG_PLAYER_UPDATE_TIME_ZONE_REQ, MSG_PLAYER_UPDATE_TIME_ZONE_RSP>({.timeZone = -kHour}); // it is 7:05 there
    const SeasonEventData last = ask();
    EXPECT_EQ(last.currentDay, 7);
    EXPECT_EQ(last.season, "1");
    EXPECT_TRUE(last.currentEventNode.empty()) << "the same tasks don't come again";
    EXPECT_EQ(last.remainingTime, (17 * kHour - 300) * 1000);
    s_saidTime = s_saidTime + 17 * kHour;
    EXPECT_EQ(ask().season, "2");
}

TEST_F(WorldTest, AFinishedTaskCountsThoughTheGameWasClosed)
{
    const auto season = [&] { return *Ask<MSG_UPDATE_SEASON_REQ, MSG_UPDATE_SEASON_RSP>().info; };
    const auto tasks = season().currentEventNode;
    ASSERT_FALSE(tasks.empty());
    server.With("ansa", [](Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().seasonEvent.Make().currentEventNode.back().state = QUEST_STATE_TYPE_COMPLETE;
    });
    s_saidTime = s_saidTime + kDay;
    const SeasonEventData next = season();
    EXPECT_GT(next.playerActiveness, 0);
    EXPECT_EQ(next.currentEventNode.size(), tasks.size());
    EXPECT_EQ(season().playerActiveness, next.playerActiveness) << "once";
}

// The loot has been shared out while the player still looked at the report, or after the player closed the game there.
TEST_F(WorldTest, ALateRequestForARaidsLootFollowsTheDamage)
{
    std::string kit, berit;
    server.With("berit", [&](Player& player) { berit = player.Id(); });
    server.With("ansa", [&](Player& player) {
        player.World().Everybody();
        kit = player.World().FindByName("Kit")->Id();
        Seat(ChangeAlliance(player.World(), AlliancesAround(player).front()->detail->allianceId), player, AlliancePosMember);
    });
    const struct
    {
        const char* what;
        std::string before; // who has asked for the first item
        int damage;         // by that member
        bool isClosed;      // the game, instead of a request
        std::string gets;   // which item comes by letter
    } cases[] = {{"a weaker resident", kit, 4, false, "Stone_HC011"},
                 {"a stronger resident", kit, 6, false, ""},
                 {"a player", berit, 4, false, ""},
                 {"left at the report", kit, 4, true, "Stone_HC011"},
                 {"left, and the first is gone", berit, 4, true, "Stone_HC007"}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        server.With("ansa", [&](Player& player) {
            player.Change<MSG_MAIL_LIST_RSP>().mails.clear();
            player.World().Change<StandingRaid>(std::to_string(AllianceOf(player)->detail->allianceId) + "-11") = {
                .chapter = 11,
                .state = AllianceRaidsInProcess,
                .end = Now() + kHour,
                .bosses = {{.campaign = "Hunt_Rask",
                            .tries = {{.userId = ansa.user, .tryCount = 1, .totalDamage = 5},
                                      {.userId = one.before, .tryCount = 1, .totalDamage = one.damage}},
                            .queues = {{.itemId = "Stone_HC011", .userIds = {one.before}}},
                            .fell = Now() - 60,
                            .shared = true,
                            .choosing = {ansa.user}},
                           {.campaign = "Hunt_Oak"}}};
        });
        if (one.isClosed) {
            ansa = Enter("ansa");
            ansa.Send(ansa.Request<MSG_PLAYER_DATA_REQ>({}));
        } else {
            ansa.Send(ansa.Request<MSG_ALLIANCE_RAIDS_LOOT_REQUEST_REQ>(
                {.campaign = "Hunt_Rask", .loot = GameThingInfo{.thing = GameItem, .count = 1, .key = "Stone_HC011"}}));
        }
        std::string got;
        for (const Mail& letter : Letters())
            if (letter.title == "MAIL/RAID_LOOT") got += letter.attachments.at(0).key;
        EXPECT_EQ(got, one.gets);
    }
}

// The residents and the player's rivals fight each boss, and leave its last tenth to the players.
TEST_F(WorldTest, EveryBossIsBroughtToItsLastTenth)
{
    std::int64_t street = 0;
    server.With("ansa", [&](Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().level = 30;
        for (MsgHeroInfo& hero : player.Change<MSG_PLAYER_DATA_RSP>().heroInfo) {
            hero.heroInfo.Make().level = 30;
            hero.heroInfo.Make().colorRank = 7;
        }
        for (const StandingAlliance* one : AlliancesAround(player))
            if (one->detail->name == "Mill Street") street = one->detail->allianceId;
        Seat(ChangeAlliance(player.World(), street), player, AlliancePosMember);
    });
    const struct
    {
        int start;
        std::string place;
        double least; // of the health; the player's rivals are only as strong as the player
    } cases[] = {{0, "", 0.88}, {25, "TenHeroBoss", 0.88}, {49, "AllianceMiniBoss-" + std::to_string(street), 0.3}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.place);
        s_saidTime = kEight + one.start * kHour + 1790;
        server.With("ansa", [&](Player& player) {
            const StandingBoss& boss = player.World().Get<StandingBoss>(one.place);
            ASSERT_FALSE(boss.wounds.empty());
            const CombatHeroState& leader = boss.wounds.front();
            EXPECT_FALSE(leader.defeat);
            EXPECT_GT(leader.casualty, one.least * leader.maxHp);
            EXPECT_LT(leader.casualty, 0.92 * leader.maxHp);
        });
    }
}

TEST_F(WorldTest, TheBossesOfTwoAlliancesPayOnce)
{
    s_saidTime = kEight + 49 * kHour + 60;
    const auto join = [&](std::size_t which) {
        server.With("ansa", [&](Player& player) {
            if (AllianceOf(player)) Unseat(player);
            const std::int64_t id = AlliancesAround(player)[which]->detail->allianceId;
            Seat(ChangeAlliance(player.World(), id), player, AlliancePosMember);
        });
        ansa.Send(ansa.Request(MSG_ALLIANCE_MINI_UPDATE_REQ)); // the boss comes with its first player
        server.With("ansa", [&](Player& player) {
            const std::string place = "AllianceMiniBoss-" + std::to_string(AllianceOf(player)->detail->allianceId);
            auto& hunters = player.World().Change<StandingBoss>(place).hunters;
            hunters.push_back({.userId = player.Id(), .tryCount = 1, .totalDamage = which == 0 ? 1 : 1'000'000'000});
        });
    };
    join(0);
    join(1);
    s_saidTime = kEight + 49 * kHour + 1801;
    std::vector<std::string> places;
    for (const Mail& letter : Letters())
        if (letter.title == "MAIL/ALLIANCE_BOSS") places.emplace_back(letter.content);
    EXPECT_EQ(places, std::vector<std::string>{"1"}) << "the better one";
}

TEST_F(WorldTest, EachRecordAndEachHoldersTeamPaysOnce)
{
    server.With("ansa", [](Player& player) {
        player.World().Everybody();
        MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
        data.campaignHistory.push_back({.name = "C3_E7_Normal", .score = 90});
        data.battleTeam.push_back(data.battleTeam.back());
        data.battleTeam.back().type = BattleTeam_GuinnessChallenge;
        data.battleTeam.back().secondaryType.Clear();
    });
    const auto win = [&](int seconds, CampaignDifficulty against) {
        const auto battle = Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(
            {.mode = BATTLE_MODE_GUINNESS_CHALLENGE, .encounterDifficulty = against, .guinnessChallengeId = "Rask"});
        Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>({.battleId = battle.battleId});
        MsgCombatEndReq end{.battleId = battle.battleId, .result = CombatResult_Victory, .duration = seconds};
        for (const MemHero& hero : battle.playerHeroes)
            end.heroStatus.push_back({.heroId = hero.id, .hp = 10, .ownedBy = TEAM_FRIEND});
        std::string keys;
        for (const GameThingInfo& reward : Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(std::move(end)).rewards)
            keys += std::string(reward.key) + " ";
        return keys;
    };
    constexpr auto kEnemies = CampaignDifficultyNormal, kHolder = CampaignDifficultyElite;
    const std::string silver = "ChestSilverKey ", gold = "ChestGoldKey ";
    EXPECT_EQ(win(58, kEnemies), silver + gold);
    EXPECT_EQ(win(57, kEnemies), "");
    EXPECT_EQ(win(90, kHolder), silver) << "the player's own five";
    EXPECT_EQ(win(90, kHolder), "");
    s_saidTime = s_saidTime + kDay + 60; // Hedda is back
    EXPECT_EQ(win(90, kHolder), silver);
    EXPECT_EQ(win(50, kEnemies), "") << "who takes the record again and again";
}

TEST_F(WorldTest, RivalsRiseWithThePlayer)
{
    server.With("ansa", [](Player& player) {
        for (const int level : {1, 10, 30}) {
            for (MsgHeroInfo& hero : player.Change<MSG_PLAYER_DATA_RSP>().heroInfo) hero.heroInfo.Make().level = level;
            const double power = TeamPowerOf(player);
            for (const Player* rival : Rivals(player)) {
                EXPECT_GT(TeamPowerOf(*rival) / power, 0.87);
                EXPECT_LT(TeamPowerOf(*rival) / power, 1.12);
            }
        }
        for (MsgHeroInfo& hero : player.Change<MSG_PLAYER_DATA_RSP>().heroInfo) hero.heroInfo.Make().star = 5;
        for (const Player* rival : Rivals(player)) EXPECT_LT(rival->Get<MSG_PLAYER_DATA_RSP>().level, 40);

        constexpr int kLast = 50;
        for (MsgHeroInfo& hero : Rivals(player).front()->Change<MSG_PLAYER_DATA_RSP>().heroInfo)
            hero.heroInfo.Make().level = kLast + 17; // as in older accounts
        for (MsgHeroInfo& hero : player.Change<MSG_PLAYER_DATA_RSP>().heroInfo) {
            hero.heroInfo.Make().level = kLast;
            hero.heroInfo.Make().colorRank = 5;
        }
        const double power = TeamPowerOf(player);
        for (const Player* rival : Rivals(player)) {
            EXPECT_LE(rival->Get<MSG_PLAYER_DATA_RSP>().level, kLast);
            EXPECT_GT(TeamPowerOf(*rival) / power, 0.87) << "by ranks and stars";
        }
    });
}

} // namespace
} // namespace kelmor::practice
