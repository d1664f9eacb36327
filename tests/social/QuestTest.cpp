#include "app/LessonFinger.h"
#include "collection/heroes/HeroMgr.h"
#include "config/SheetTable.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Guard.h"
#include "server/Deeds.h"
#include "server/Time.h"
#include "social/quests/QuestItems.h"
#include "social/quests/QuestMgr.h"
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

TEST(GoalTest, WhatBringsItNearer)
{
    const GoalCase cases[] = {
        {"items by their whole name, in any letter case",
         {GAME_EVENT_TYPE_GETITEM, 9, 0, "potion"},
         {.kind = GAME_EVENT_TYPE_GETITEM, .id = "Potion", .count = 3},
         4},
        {"a part of it is another item",
         {GAME_EVENT_TYPE_GETITEM, 9, 0, "pot"},
         {.kind = GAME_EVENT_TYPE_GETITEM, .id = "Potion", .count = 3},
         -1},
        {"using counts by a part",
         {GAME_EVENT_TYPE_USEITEM, 9, 0, "key"},
         {.kind = GAME_EVENT_TYPE_USEITEM, .id = "ChestGoldKey", .count = 2},
         3},
        {"no further than the goal", {GAME_EVENT_TYPE_TRAIN, 2}, {.kind = GAME_EVENT_TYPE_TRAIN, .count = 5}, 2},
        {"a lost fight where victories count",
         {GAME_EVENT_TYPE_PVPMATCH, 9, 1, "Attack"},
         {.kind = GAME_EVENT_TYPE_PVPMATCH, .id = "attack"},
         -1},
        {"a lost fight where defeats count",
         {GAME_EVENT_TYPE_PVPMATCH, 9, 0, "Attack"},
         {.kind = GAME_EVENT_TYPE_PVPMATCH, .id = "attack"},
         2},
        {"a lost fight where each counts",
         {GAME_EVENT_TYPE_PVPMATCH, 9, 2, "Attack"},
         {.kind = GAME_EVENT_TYPE_PVPMATCH, .id = "attack"},
         2},
        {"small runes where small ones are wanted",
         {GAME_EVENT_TYPE_GETRUNE, 9, 4},
         {.kind = GAME_EVENT_TYPE_GETRUNE, .level = 5},
         -1},
        {"a free card where paid ones count",
         {.kind = GAME_EVENT_TYPE_FORTUNETELLER, .count = 9, .way = "Cost"},
         {.kind = GAME_EVENT_TYPE_FORTUNETELLER, .won = true},
         -1},
        {"the crusade, as far as it was asked",
         {GAME_EVENT_TYPE_TOC, 9, 5, "3"},
         {.kind = GAME_EVENT_TYPE_TOC, .count = 5, .level = 3, .won = true},
         2},
        {"a level too far",
         {GAME_EVENT_TYPE_TOC, 9, 5, "3"},
         {.kind = GAME_EVENT_TYPE_TOC, .count = 6, .level = 3, .won = true},
         -1},
        {"deeds on the road by what has been reached",
         {GAME_EVENT_TYPE_CAMPAIGN, 9, 3, "c1"},
         {.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = "C1_E2", .count = 90},
         2},
        {"but each day anew",
         {GAME_EVENT_TYPE_CAMPAIGN, 9, 1, "C1", {}, true},
         {.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = "C1_E2", .count = 90},
         2},
        {"a sweep has one star",
         {GAME_EVENT_TYPE_CAMPAIGN, 9, 3, "C1"},
         {.kind = GAME_EVENT_TYPE_CAMPAIGN_RAID, .id = "C1_E2", .count = 1},
         -1},
        {"awakenings of one kind",
         {GAME_EVENT_TYPE_AWAKENINGHEROS, 9, 0, "Storm"},
         {.kind = GAME_EVENT_TYPE_AWAKENINGHEROS, .id = "HC001", .detail = "Storm"},
         1},
    };
    for (const GoalCase& one : cases) {
        const auto now = Count(one.goal, 1, one.deed, Somebody());
        EXPECT_EQ(now ? now->progress : -1, one.after) << one.what;
        if (now) EXPECT_EQ(now->isReached, now->progress >= one.goal.count) << one.what;
    }
}

// ---- with the server

class QuestTest : public TravelTest
{
protected:
    void Finished(std::initializer_list<const char*> nodes)
    {
        Won(nodes);
        server.With("player", [&](practice::Player& me) {
            auto& lessons = me.Change<MSG_TUTORIAL_LESSON_UPDATE>().lessonList;
            for (const char* lesson : {"FirstFight", "Placing", "FirstChest", "OutOfTreasury", "Growing", "TutorialComplete"})
                lessons.push_back({.lessonName = lesson, .lessonComplete = true, .lessonEnabled = true});
        });
    }
    static QuestMgr& Quests() { return QuestMgr::Instance(); }
    static bool HasRow(const std::string& quest)
    {
        const auto items = Quests().GetQuestItems(QUEST_TYPE_ACHIEVEMENT);
        return Contains(items, quest, &UIQuestItemInfo::questID);
    }
};

TEST_F(QuestTest, TheFirstDeedPaysAKey)
{
    Finished({"C1_E1_Normal", "C1_E2_Normal"});
    ASSERT_TRUE(EnterCity());
    Run(4);
    EXPECT_TRUE(Notices::Has("Menu"));
    const int keys = Has("ChestBronzeKey"), loaded = server.Count(MSG_PLAYER_DATA_REQ);
    ASSERT_TRUE(Press("buttonTopRightMenu"));
    ASSERT_TRUE(Press("QuestBox"));
    ASSERT_TRUE(Reach("Quest"));
    ASSERT_TRUE(Press("QuestClaim_Road_2"));
    ASSERT_TRUE(Wait("the reward", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    Run(1);
    EXPECT_EQ(server.Count(MSG_QUEST_COMMIT_REQ), 1);
    EXPECT_EQ(Has("ChestBronzeKey"), keys + 1);
    EXPECT_EQ(server.Count(MSG_PLAYER_DATA_REQ), loaded) << "nothing was refused";
    EXPECT_TRUE(Quests().IsInHistoryQuest("Road_2"));
    EXPECT_FALSE(Notices::Has("Quest"));
    EXPECT_FALSE(Quests().FinishQuest("Road_2")) << "once";
    EXPECT_FALSE(HasRow("Road_4")) << "that lies ahead";
    ASSERT_TRUE(Reach("Quest"));
    ASSERT_TRUE(Press("quest_close"));
    ASSERT_TRUE(Reach("Manor"));
}

TEST_F(QuestTest, ATabStaysOpenWhileThePlayerLooksElsewhere)
{
    Finished({"C1_E1_Normal", "C1_E2_Normal", "C2_E7_Normal"});
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::Quest));
    ASSERT_TRUE(Reach("Quest"));
    ASSERT_TRUE(Press("QuestTab_Daily_Off"));
    ASSERT_TRUE(Quests().IsNotice(QUEST_TYPE_ACHIEVEMENT) && !Quests().IsNotice(QUEST_TYPE_DAILY));
    const int asked = server.Count(MSG_QUEST_UPDATE_REQ);
    KUtility::UpdateAfterAppFocusOn();
    ASSERT_TRUE(Wait("the news", [&] { return server.Count(MSG_QUEST_UPDATE_REQ) > asked; }));
    Run(1);
    EXPECT_TRUE(Object::Find("tabDaily")->Get<UIToggle>()->IsOn());
    ASSERT_TRUE(SwitchIn(ContextNodeType::PlayerCenter)); // as a task's "Go" does
    ASSERT_TRUE(Reach("PlayerCenter"));
    SwitchOut();
    ASSERT_TRUE(Reach("Quest"));
    Run(1);
    EXPECT_TRUE(Object::Find("tabDaily")->Get<UIToggle>()->IsOn());
    ASSERT_TRUE(SwitchIn(ContextNodeType::PlayerCenter));
    ASSERT_TRUE(Reach("PlayerCenter"));
    ASSERT_TRUE(SwitchTo(ContextNodeType::Manor)); // without the quests on the way
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(SwitchIn(ContextNodeType::Quest));
    ASSERT_TRUE(Reach("Quest"));
    Run(1);
    EXPECT_TRUE(Object::Find("tabAchi")->Get<UIToggle>()->IsOn()) << "the tab with news";
}

TEST_F(QuestTest, ATakenRewardDoesntComeBackWithAnOlderAnswer)
{
    Finished({"C1_E1_Normal", "C1_E2_Normal"});
    ASSERT_TRUE(EnterCity());
    Run(1);
    const int asked = server.Count(MSG_QUEST_UPDATE_REQ);
    server.Next({.on = "MSG_QUEST_UPDATE_REQ", .delay = 1});
    ASSERT_TRUE(SwitchIn(ContextNodeType::Quest));
    Run(0.5);
    ASSERT_TRUE(Quests().FinishQuest("Road_2"));
    for (int i = 0; i < 100; ++i) {
        Frame(0.03);
        ASSERT_FALSE(Quests().Find("Road_2"));
    }
    EXPECT_EQ(server.Count(MSG_QUEST_UPDATE_REQ), asked + 2) << "the first answer was too old";
}

TEST_F(QuestTest, WhatTheServerHasNotSeenComesBack)
{
    Finished({"C1_E1_Normal", "C1_E2_Normal", "C1_E3_Normal"});
    ASSERT_TRUE(EnterCity());
    Run(1);
    EXPECT_FALSE(Quests().Find("Equip_1")->IsComplete());
    Happened({.kind = GAME_EVENT_TYPE_EQUIPHEROITEM}); // no hero wears equipment
    ASSERT_TRUE(Quests().Find("Equip_1")->IsComplete());
    EXPECT_TRUE(Quests().FinishQuest("Equip_1"));
    EXPECT_FALSE(Quests().Find("Equip_1"));
    ASSERT_TRUE(Wait("the quest", [] { return Quests().Find("Equip_1"); }));
    EXPECT_FALSE(Quests().IsInHistoryQuest("Equip_1"));
    EXPECT_TRUE(Quests().Find("Equip_1")->IsRunning());
}

TEST_F(QuestTest, EachDayHasItsOwn)
{
    Finished({"C2_E7_Normal"});
    ASSERT_TRUE(EnterCity());
    Run(1);
    const int asked = server.Count(MSG_QUEST_UPDATE_REQ);
    const auto skill = [] { Happened({.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = "C1_E1_Normal", .count = 100}); };
    skill();
    skill();
    Pass(86400);
    Run(1);
    skill();
    EXPECT_FALSE(Quests().Find("Daily_Road")->IsComplete()) << "that was yesterday";
    Run(1);
    EXPECT_GT(server.Count(MSG_QUEST_UPDATE_REQ), asked);
    EXPECT_EQ(server.Count(MSG_QUEST_COMMIT_REQ), 0);
    EXPECT_EQ(Quests().Find("Daily_Road")->node.progress, 1) << "the new day's list came before it";

    Pass(86400); // what the server sees counts for the new day as well
    server.With("player", [](practice::Player& me) {
        practice::Did(me, {.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = "C1_E1_Normal", .count = 100});
        me.TellLater(MSG_QUEST_UPDATE_REQ);
    });
    FetchPushes();
    EXPECT_TRUE(Wait("the new day", [] { return Quests().Find("Daily_Road")->node.progress == 1; }));
}

TEST_F(QuestTest, ANewDayIsAskedForAtMidnight)
{
    constexpr std::time_t kMidnight = 1'798'156'800;
    const Guard usual = [] {
        practice::s_saidTime = 0;
        WallClock::FollowDevice();
    };
    practice::s_saidTime = kMidnight - 60;
    WallClock::Follow(DateTime::FromUnix(kMidnight - 60));
    Finished({"C2_E7_Normal"});
    ASSERT_TRUE(EnterCity());
    Run(1);
    const int asked = server.Count(MSG_QUEST_UPDATE_REQ);
    practice::s_saidTime = kMidnight + 1;
    Run(70); // the player does nothing meanwhile
    EXPECT_GT(server.Count(MSG_QUEST_UPDATE_REQ), asked);
}

// Once all others are done, the first reward that is taken finishes the day, for the game and for the server.
TEST_F(QuestTest, NothingIsLeftForTomorrow)
{
    Finished({"C2_E7_Normal"});
    ASSERT_TRUE(EnterCity());
    server.With("player", [](practice::Player& me) {
        for (QuestNode& node : me.Change<MSG_PLAYER_DATA_RSP>().quests)
            if (const std::string id = node.id; id.starts_with("Daily_") && id != "Daily_All" && id != "Daily_Supper")
                node.state = QUEST_STATE_TYPE_COMPLETE;
        me.TellLater(MSG_QUEST_UPDATE_REQ);
    });
    FetchPushes();
    ASSERT_TRUE(Wait("what is done", [] { return Quests().Find("Daily_Road")->IsComplete(); }));
    EXPECT_FALSE(Quests().FinishQuest("Daily_All"));
    ASSERT_TRUE(Quests().FinishQuest("Daily_Road"));
    ASSERT_TRUE(Quests().FinishQuest("Daily_All"));
    Run(2);
    EXPECT_TRUE(Quests().IsInHistoryQuest("Daily_All")) << "refused, it would have come back";
}

TEST_F(QuestTest, NobodyHearsOfADayThatHeCantSee)
{
    Finished({"C1_E1_Normal", "C1_E2_Normal"});
    ASSERT_TRUE(EnterCity());
    for (int i = 0; i < 3; ++i) Happened({.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = "C1_E1_Normal", .count = 100});
    ASSERT_TRUE(Quests().Find("Daily_Road")->IsComplete());
    EXPECT_FALSE(Quests().IsNotice(QUEST_TYPE_DAILY));
}

TEST_F(QuestTest, HeroesGoOnAnErrandAndBringSomething)
{
    Finished({"C1_E1_Normal", "C1_E2_Normal", "C2_E4_Normal"});
    server.With("player", [](practice::Player& me) { me.Change<MSG_PLAYER_DATA_RSP>().gemCurrency = 30; });
    ASSERT_TRUE(EnterCity());
    Run(1);
    const auto missions = Quests().GetMissionItems();
    ASSERT_EQ(missions.size(), 4u) << "Harl, Maren and Tilo have four gifts";
    const auto scout = std::ranges::find(missions, "Scout", &UIMissionItemInfo::questID);
    ASSERT_NE(scout, missions.end()) << "the shortest is always there";
    EXPECT_EQ(Quests().GetAllMisisonHeroes("Scout").front().id, "HC003") << "who bears its mark stands first";

    ASSERT_TRUE(Press("buttonTopRightMenu"));
    ASSERT_TRUE(Press("QuestBox"));
    ASSERT_TRUE(Reach("Quest"));
    ASSERT_TRUE(Press("QuestTab_Missions_Off"));
    ASSERT_TRUE(Press("MissionStart_Scout"));
    ASSERT_TRUE(Wait("the question who goes", [] { return GameUI::IsDialogOpened("MissionSelectHero"); }));
    Run(1);
    ASSERT_TRUE(Press("MissionHeroesConfirm"));
    EXPECT_EQ(server.Count(MSG_MISSION_OPERATION_REQ), 0) << "somebody has to";
    ASSERT_TRUE(Press("UIMissionHeroItem"));
    ASSERT_TRUE(Press("MissionHeroesConfirm"));
    ASSERT_TRUE(Wait("the start", [] { return Quests().IsInMissionProgress("HC003"); }));
    Quests().MissionStart("Supper", {"HC003", "HC001"});
    Run(1);
    EXPECT_FALSE(Quests().IsInMissionProgress("HC001")) << "one of them is away";

    std::vector<UIMissionHeroInfo> away = Quests().GetAllMisisonHeroes("Supper");
    std::erase_if(away, [](const UIMissionHeroInfo& hero) { return !hero.inMissionProgress; });
    ASSERT_EQ(away.size(), 1u);
    const auto supper = kelmor::Show(UIMissionSelectHeroInfo{.heroes = std::move(away), .heroSlot = 1});
    Run(1);
    ASSERT_TRUE(Press("UIMissionHeroItem"));
    ASSERT_TRUE(Press("MissionHeroesConfirm"));
    EXPECT_FALSE(supper.IsDone());
    GameUI::CloseDialog("MissionSelectHero");
    Run(1);

    const int exp = PlayerMgr::GetLocalPlayer()->Get<HeroMgr>().Find("HC003")->info.exp, elixirs = Has("Elixir_Small");
    Pass(181);
    EXPECT_TRUE(Quests().IsNotice(QUEST_TYPE_MISSION));
    const UIMissionItemInfo back = Quests().GetMissionItems().front();
    ASSERT_TRUE(back.claim);
    for (const Thing& reward : back.rewards) EXPECT_EQ(reward.context, "mission") << "amounts that aren't drawn yet are hidden";
    ASSERT_TRUE(Press("MissionClaim_Scout"));
    ASSERT_TRUE(Wait("what he has brought", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    EXPECT_GT(PlayerMgr::GetLocalPlayer()->Get<HeroMgr>().Find("HC003")->info.exp, exp);
    EXPECT_GT(Has("Elixir_Small"), elixirs);
    EXPECT_FALSE(Quests().IsInMissionProgress("HC003"));
    int known = 0;
    server.With("player", [&](practice::Player& me) {
        for (const MsgHeroInfo& hero : me.Get<MSG_PLAYER_DATA_RSP>().heroInfo)
            if (hero.heroInfo->id == "HC003") known = hero.heroInfo->exp;
    });
    EXPECT_EQ(known, PlayerMgr::GetLocalPlayer()->Get<HeroMgr>().Find("HC003")->info.exp);
}

TEST_F(QuestTest, WennaTellsOfErrandsOnce)
{
    settings["TutorialEnabled"] = "true";
    Finished({"C1_E1_Normal", "C1_E2_Normal", "C2_E4_Normal"});
    ASSERT_TRUE(EnterCity());
    Run(4);
    EXPECT_TRUE(Notices::Has("Quest"));
    ASSERT_TRUE(Press("buttonTopRightMenu"));
    ASSERT_TRUE(Press("QuestBox"));
    ASSERT_TRUE(Wait(
        "her last word",
        [] {
            FollowLesson();
            return QuestMgr::IsMissionTutorialCompleted();
        },
        60));
    EXPECT_EQ(GameUI::CurrentScreen(), "Quest");
}

} // namespace
} // namespace kelmor
