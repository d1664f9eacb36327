#include "config/Configurations.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "modes/events/EventHub.h"
#include "modes/events/LevelPackage.h"
#include "modes/events/SeasonCounting.h"
#include "platform/Trace.h"
#include "server/Deeds.h"
#include "support/MoreSheets.h"
#include "support/PlayerTest.h"
#include "support/TravelTest.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"

namespace kelmor
{
using namespace proto;

namespace
{

// ---- what counts

TEST(SeasonCountingTest, WhereItDiffersFromQuests)
{
    const GoalCase cases[] = {
        {"a building by its level, and then as often as wanted",
         {GAME_EVENT_TYPE_UPGRADEBUILDING, 8, 3, "Castle"},
         {.kind = GAME_EVENT_TYPE_UPGRADEBUILDING},
         8},
        {"heroes by what they began with",
         {GAME_EVENT_TYPE_ACQUIREHEROES, 9, 2},
         {.kind = GAME_EVENT_TYPE_ACQUIREHEROES, .id = "HC001"},
         3},
        {"a hero who begins with too few of them",
         {GAME_EVENT_TYPE_ACQUIREHEROES, 9, 3},
         {.kind = GAME_EVENT_TYPE_ACQUIREHEROES, .id = "HC001"},
         -1},
        {"nodes of the road as many as are won",
         {GAME_EVENT_TYPE_CAMPAIGN, 9, 1, "C1"},
         {.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = "C1_E1_Normal", .count = 100},
         4},
        {"a set of runes in any letter case",
         {GAME_EVENT_TYPE_EQUIPRUNE, 9, 0, "ironSET"},
         {.kind = GAME_EVENT_TYPE_EQUIPRUNE, .id = "IronSet", .won = true},
         2},
        {"sweeps all at once",
         {GAME_EVENT_TYPE_CAMPAIGN_RAID, 9, 0, "C1"},
         {.kind = GAME_EVENT_TYPE_CAMPAIGN_RAID, .id = "C1_E1", .count = 5},
         6},
        {"a rank above the one that is wanted",
         {GAME_EVENT_TYPE_PROMOTEHEROES, 9, 3},
         {.kind = GAME_EVENT_TYPE_PROMOTEHEROES, .level = 4},
         2},
        {"a dungeon less deep",
         {GAME_EVENT_TYPE_DUNGEON_END_BATTLE, 9, 5, "Giant"},
         {.kind = GAME_EVENT_TYPE_DUNGEON_END_BATTLE, .id = "Giant", .level = 4},
         -1},
        {"a survey", {GAME_EVENT_TYPE_QUESTIONNAIRE, 9, 0, "Q"}, {.kind = GAME_EVENT_TYPE_QUESTIONNAIRE, .id = "Q"}, 2},
        {"what no season asks for", {GAME_EVENT_TYPE_MAPUNLOCK, 9}, {.kind = GAME_EVENT_TYPE_MAPUNLOCK}, -1},
    };
    for (const GoalCase& one : cases) {
        const SeasonRule* rule = FindSeasonRule(one.deed.kind);
        const auto now = rule ? CountForSeason(*rule, one.goal, 1, one.deed, Somebody()) : std::nullopt;
        EXPECT_EQ(now ? now->progress : -1, one.after) << one.what;
        if (one.deed.kind == GAME_EVENT_TYPE_QUESTIONNAIRE) EXPECT_TRUE(now && now->isReached) << "whatever the count";
    }
}

class SeasonTest : public PlayerTest
{
protected:
    struct Listener : TraceSink
    {
        int completed = 0;
        Listener() { s_current = this; }
        ~Listener() override { s_current = nullptr; }
        void Trace(std::string_view event, const TraceValues&) override { completed += event == "task_completes"; }
    } analytics;
};

TEST_F(SeasonTest, PotionsMakeItComplete)
{
    MoreSheets::Use(
        {{"SeasonEvent", "Tab,PurchaseId,MissionId,Type,RequireCount,Condition,ConditionId,ConditionCount,Activeness\n"
                         "SeasonEventMissionDetail,Drink,1,SET_DAILY,,GetItem,Potion,3,5\n"
                         "SeasonEventTotal,Points_100,,SET_TOTAL,100,,,,\n"}});
    PlayerMgr::Instance().UpdatePlayer("me");
    SeasonEventMgr& season = SeasonEventMgr::Instance();
    const auto node = [](const char* id) { return SeasonNode{.baseId = id, .state = QUEST_STATE_TYPE_INPROGRESS}; };
    season.InitQuest({}, {},
                     SeasonEventData{.season = "1",
                                     .playerActiveness = 95,
                                     .state = SES_START,
                                     .remainingTime = 1'000'000,
                                     .currentEventNode = {node("Drink"), node("Points_100")}});
    Happened({.kind = GAME_EVENT_TYPE_GETITEM, .id = "potion", .count = 5});
    Happened({.kind = GAME_EVENT_TYPE_GETITEM, .id = "Potion", .count = 5});
    ASSERT_TRUE(season.FindNode("Drink"));
    EXPECT_EQ(season.FindNode("Drink")->state, QUEST_STATE_TYPE_COMPLETE);
    EXPECT_EQ(season.FindNode("Drink")->progress, 3);
    EXPECT_EQ(analytics.completed, 1);
    EXPECT_FALSE(season.RedDot());
    Hear<MSG_CLAIM_DAILY_ACTIVENESS_REWARD_RSP>({.info = SeasonEventData{.season = "1", .playerActiveness = 100},
                                                 .removeKey = "Drink",
                                                 .addHistory = QuestHistoryNode{.baseId = "Drink", .completeTime = 1}});
    EXPECT_TRUE(season.RedDot());
    EXPECT_FALSE(season.FindNode("Drink"));
    EXPECT_TRUE(season.InRecord("Drink"));

    Load({.level = 1}); // data that doesn't mention the season leaves it as it is
    EXPECT_EQ(season.GetCurrentActiveness(), 100);
    EXPECT_TRUE(season.IsOn());
}

// ---- with the server

class SeasonGameTest : public TravelTest
{
protected:
    void Does(const Happening& deed)
    {
        server.With("player", [&](practice::Player& me) { practice::Did(me, deed); });
        FetchPushes();
        Run(1);
    }
    void HasPoints(int points)
    {
        server.With("player", [&](practice::Player& me) {
            me.Change<MSG_PLAYER_DATA_RSP>().seasonEvent.Make().playerActiveness = points;
        });
        Send<MSG_UPDATE_SEASON_REQ>();
        Run(1);
    }
    static SeasonEventMgr& Season() { return SeasonEventMgr::Instance(); }
};

TEST_F(SeasonGameTest, TwoMilestonesWaitWhenItAppears)
{
    Won({"C2_E7_Normal"});
    ASSERT_TRUE(EnterCity());
    Does({.kind = GAME_EVENT_TYPE_USEITEM, .id = "ChestBronzeKey", .count = 1});
    EXPECT_EQ(server.Count(MSG_CLAIM_DAILY_ACTIVENESS_REWARD_REQ), 1) << "what is done counts by itself";
    EXPECT_EQ(Season().GetCurrentActiveness(), 5);
    EXPECT_FALSE(Press("EventBox")) << "before its time";

    Won({"C3_E1_Normal"});
    ASSERT_TRUE(EnterCity());
    HasPoints(110);
    EXPECT_TRUE(Notices::Has("Events"));
    ASSERT_TRUE(Press("EventBox"));
    ASSERT_TRUE(Reach("SyntheticalEvent"));
    const int keys = Has("ChestSilverKey"), gems = PlayerMgr::GetLocalPlayer()->GemCurrency();
    ASSERT_TRUE(Press("Season_Points_50"));
    ASSERT_TRUE(Wait("the key", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    EXPECT_EQ(Has("ChestSilverKey"), keys + 1);
    ASSERT_TRUE(Reach("SyntheticalEvent"));
    ASSERT_TRUE(Press("Season_Points_100"));
    ASSERT_TRUE(Wait("the gems", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->GemCurrency(), gems + 30);
    EXPECT_FALSE(Notices::Has("Events"));
    EXPECT_EQ(server.Count(MSG_CLAIM_TOTAL_ACTIVENESS_REWARD_REQ), 2);

    ASSERT_TRUE(Reach("SyntheticalEvent"));
    ASSERT_TRUE(Press("SeasonMission_1"));
    ASSERT_TRUE(Press("SeasonGo_Road_Win"));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_TRUE(Season().EventQuicklyStart("Arts_Brew"));
    ASSERT_TRUE(Reach("Spells"));
}

TEST_F(SeasonGameTest, PointsThatTheGameCouldntFetchComeWithTheNextLogIn)
{
    ASSERT_TRUE(EnterCity());
    server.Next({.on = "MSG_CLAIM_DAILY_ACTIVENESS_REWARD_REQ", .refuse = INCOMPLETE_CONFIG});
    Does({.kind = GAME_EVENT_TYPE_USEITEM, .id = "ChestBronzeKey", .count = 1});
    EXPECT_EQ(Season().GetCurrentActiveness(), 0);
    ASSERT_TRUE(EnterCity());
    Run(1);
    EXPECT_EQ(Season().GetCurrentActiveness(), 5);
}

TEST_F(SeasonGameTest, TheRankingOfTheStrongestSaysWhenItEnds)
{
    Won({"C3_E1_Normal"});
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Press("EventBox"));
    ASSERT_TRUE(Reach("SyntheticalEvent"));
    ASSERT_TRUE(Press("Event_Strongest"));
    Run(1);
    EXPECT_NE(Object::FindAll<GameDialogSyntheticalEvent>().front()->rankLastTime->GetText(), "");
}

TEST_F(SeasonGameTest, MidnightBringsNewOnesAndIsAskedForOnce)
{
    ASSERT_TRUE(EnterCity());
    const int asked = server.Count(MSG_UPDATE_SEASON_REQ);
    Pass(86400);
    Happened({.kind = GAME_EVENT_TYPE_HEROSKILL});
    Happened({.kind = GAME_EVENT_TYPE_USEITEM, .id = "Elixir_Small", .count = 1});
    Happened({.kind = GAME_EVENT_TYPE_TRAIN, .count = 1});
    Run(1);
    EXPECT_EQ(server.Count(MSG_UPDATE_SEASON_REQ), asked + 1);
    Happened({.kind = GAME_EVENT_TYPE_TRAIN, .count = 1});
    EXPECT_EQ(Season().FindNode("Arts_Brew")->state, QUEST_STATE_TYPE_COMPLETE) << "the day is known now";
    EXPECT_EQ(server.Count(MSG_UPDATE_SEASON_REQ), asked + 1);
}

TEST_F(SeasonGameTest, WhatWasLeftComesByLetter)
{
    Won({"C3_E1_Normal"});
    ASSERT_TRUE(EnterCity());
    HasPoints(60);
    Does({.kind = GAME_EVENT_TYPE_RESOURCEUSE, .id = "GameGemCurrency", .count = 12}); // opens a day at the fair
    Pass(7 * 86400);
    Send<MSG_UPDATE_SEASON_REQ>();
    Send<MSG_PURCHASE_EVENT_UPDATE_REQ>();
    Run(1);
    EXPECT_EQ(Season().GetCurrentActiveness(), 0);
    EXPECT_TRUE(Season().IsOn());
    server.With("player", [](practice::Player& me) {
        const auto& mails = me.Get<MSG_MAIL_LIST_RSP>().mails;
        const auto mail = std::ranges::find(mails, "MAIL/SEASON", &Mail::title);
        ASSERT_NE(mail, mails.end());
        ASSERT_EQ(mail->attachments.size(), 1u);
        EXPECT_EQ(mail->attachments.front().key, "ChestSilverKey");
        const auto fair = std::ranges::find(mails, "MAIL/FAIR", &Mail::title);
        ASSERT_NE(fair, mails.end());
        ASSERT_EQ(fair->attachments.size(), 1u);
        EXPECT_EQ(fair->attachments.front().key, "ChestBronzeKey");
        const auto spent = std::ranges::find(mails, "MAIL/GEMS_SPENT", &Mail::title);
        ASSERT_NE(spent, mails.end());
        ASSERT_EQ(spent->attachments.size(), 1u) << "for ten gems; twelve were spent";
        EXPECT_EQ(spent->attachments.front().key, "Elixir_Medium");
    });
}

TEST_F(SeasonGameTest, TheFairsHeroComesByLetterIfEnoughDaysWereOpened)
{
    Won({"C3_E1_Normal"});
    ASSERT_TRUE(EnterCity());
    const auto heroes = [this](int opened) {
        server.With("player", [&](practice::Player& me) {
            auto& stages = me.Change<MSG_CONTINUOUS_PURCHASE_CLAIM_RSP>().data.Make().detailInfo;
            for (int i = 0; i < opened; ++i) stages.at(static_cast<std::size_t>(i)).canClaim = true;
            me.Change<MSG_MAIL_LIST_RSP>().mails.clear();
        });
        Pass(7 * 86400);
        Send<MSG_UPDATE_SEASON_REQ>();
        Run(1);
        std::ptrdiff_t count = -1;
        server.With("player", [&](practice::Player& me) {
            const auto& mails = me.Get<MSG_MAIL_LIST_RSP>().mails;
            const auto* fair = FindIn(mails, "MAIL/FAIR", &Mail::title);
            if (fair) count = std::ranges::count_if(fair->attachments, [](const auto& one) { return one.thing == GameHero; });
        });
        return count;
    };
    EXPECT_EQ(heroes(4), 0);
    EXPECT_EQ(heroes(5), 1);
}

TEST_F(SeasonGameTest, ARefusedLastRewardCanBeAskedForAgain)
{
    Won({"C3_E1_Normal"});
    ASSERT_TRUE(EnterCity());
    HasPoints(400);
    ASSERT_TRUE(Press("EventBox"));
    ASSERT_TRUE(Reach("SyntheticalEvent"));
    server.With("player", [](practice::Player& me) { // it knows better than the game
        me.Change<MSG_PLAYER_DATA_RSP>().seasonEvent.Make().playerActiveness = 0;
    });
    ASSERT_TRUE(Press("SeasonFinal"));
    Run(1);
    EXPECT_FALSE(Season().AlreadyClaimFinalReward());
    server.With("player",
                [](practice::Player& me) { me.Change<MSG_PLAYER_DATA_RSP>().seasonEvent.Make().playerActiveness = 400; });
    ASSERT_TRUE(Press("SeasonFinal"));
    ASSERT_TRUE(Wait("the soldiers", [] { return Season().AlreadyClaimFinalReward(); }));
    EXPECT_EQ(server.Count(MSG_CLAIM_FINAL_REWARD_REQ), 2);
}

// ---- beside it

TEST_F(SeasonGameTest, GemsSpentOpenADayAtTheFair)
{
    Won({"C1_E5_Normal", "C1_E3_Elite", "C3_E1_Normal"});
    ASSERT_TRUE(EnterCity());
    Does({.kind = GAME_EVENT_TYPE_RESOURCEUSE, .id = "GameGemCurrency", .count = 12});
    EXPECT_TRUE(ContinuousPurchaseDetailMgr::RedDot());
    const int keys = Has("ChestBronzeKey"), elixirs = Has("Elixir_Medium");
    for (int tap = 0; tap < 2; ++tap) ContinuousPurchaseDetailMgr::Claim("1");
    ASSERT_TRUE(Wait("two keys", [&] { return Has("ChestBronzeKey") == keys + 2; }));
    EXPECT_EQ(server.Count(MSG_CONTINUOUS_PURCHASE_CLAIM_REQ), 1);
    EXPECT_FALSE(ContinuousPurchaseDetailMgr::RedDot());

    ASSERT_TRUE(Wait("the gains", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    GameUI::CloseDialog("GameThingGains");
    ASSERT_TRUE(Reach("Manor"));
    GameUI::OpenDialog("PurchaseEvent");
    EXPECT_TRUE(Wait("what was spent", [] { return PurchaseEventMgr::GetDailyCashSpent() == 12; }));
    EXPECT_TRUE(PurchaseEventMgr::RedDotDaily());
    PurchaseEventMgr::Claim(PET_DAILY, "Daily_10");
    ASSERT_TRUE(Wait("two elixirs", [&] { return Has("Elixir_Medium") == elixirs + 2; }));
    EXPECT_FALSE(PurchaseEventMgr::RedDotDaily());
    ASSERT_TRUE(Wait("the gains", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    GameUI::CloseDialog("GameThingGains");
    ASSERT_TRUE(Press(Text("PURCHASE/PURCHASE").Shown()));
    ASSERT_TRUE(Wait("the shop", [] { return GameUI::CurrentScreen() == "Emporium"; }));
    EXPECT_FALSE(GameUI::IsDialogOpened("PurchaseEvent"));
}

TEST_F(SeasonGameTest, AWordCountsOnce)
{
    ASSERT_TRUE(EnterCity());
    const int keys = Has("ChestSilverKey");
    const auto say = [](const char* word) {
        const auto answer = Send<MSG_USE_PROMO_CODE_REQ>({.id = word, .source = UPCS_NORMAL});
        Run(1);
        return answer.Get().error;
    };
    EXPECT_EQ(say("Abracadabra"), PROMO_CODE_NOT_EXIST);
    EXPECT_EQ(say("lantern"), NONE);
    EXPECT_EQ(Has("ChestSilverKey"), keys + 1);
    EXPECT_EQ(say("LANTERN"), PROMO_CODE_USED);
    EXPECT_EQ(Has("ChestSilverKey"), keys + 1);
    const auto rare = Send<MSG_USE_PROMO_CODE_REQ>({.id = "OLDOAK", .source = UPCS_NORMAL});
    Run(1);
    const std::string name(rare.Get().Get<MSG_USE_PROMO_CODE_RSP>().rareItemName);
    EXPECT_TRUE(Localisation::Find(name)) << name << " is shown in the chat";
}

TEST_F(SeasonGameTest, ParcelsComeWithTheLevel)
{
    server.With("player", [](practice::Player& me) { me.Change<MSG_PLAYER_DATA_RSP>().level = 9; });
    Won({"C3_E1_Normal"});
    ASSERT_TRUE(EnterCity());
    const auto sent = [] { return std::ranges::count_if(GameDialogLevelPackage::Steps(), &ItemLevelPackageInfo::claimed); };
    EXPECT_EQ(sent(), 1) << "that of level 5";
    server.With("player", [](practice::Player& me) {
        me.Change<MSG_PLAYER_DATA_RSP>().level = 10;
        practice::Did(me, {.kind = GAME_EVENT_TYPE_PLAYERLEVEL});
    });
    ASSERT_TRUE(EnterCity());
    EXPECT_EQ(sent(), 2);
}

} // namespace
} // namespace kelmor
