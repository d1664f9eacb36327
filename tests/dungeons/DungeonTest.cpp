#include "app/OnlyTap.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/Ways.h"
#include "battle/army/Army.h"
#include "battle/flow/BattleMgr.h"
#include "battle/report/Sharing.h"
#include "core/Lessons.h"
#include "core/NodeTable.h"
#include "core/Nodes.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/map/CampaignRegion.h"
#include "modes/campaign/map/SpecialNodes.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/dungeons/DungeonMgr.h"
#include "modes/dungeons/DungeonScreens.h"
#include "modes/dungeons/RandomDungeonMgr.h"
#include "net/PlayerMessage.h"
#include "player/PlayerMgr.h"
#include "server/Time.h"
#include "shop/StoreMgr.h"
#include "social/PowerRankMgr.h"
#include "support/TestVoice.h"
#include "tests/battle/FieldTest.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"

// The dungeons, from the city's door to the next tier.
namespace kelmor
{
using namespace proto;

namespace
{
constexpr const char* kRunes = "tutorial_flag_get_rune";

class DungeonTest : public FieldTest
{
protected:
    // A player that has just unlocked dungeons.
    void Open(int heroLevel = 20)
    {
        server.With("player", [&](practice::Player& player) {
            auto& data = player.Change<MSG_PLAYER_DATA_RSP>();
            data.level = 10;
            for (int chapter = 1; chapter <= 2; ++chapter)
                for (int node = 1; node <= (chapter == 1 ? 7 : 3); ++node)
                    data.campaignHistory.push_back({.name = fmt::format("C{}_E{}_Normal", chapter, node), .score = 60});
            for (MsgHeroInfo& hero : data.heroInfo) {
                hero.heroInfo.Make().level = heroLevel;
                hero.heroInfo.Make().colorRank = 3;
                hero.heroInfo.Make().abilityLevels = {heroLevel, heroLevel, heroLevel, -1, -1};
            }
            player.Change<MSG_TUTORIAL_LESSON_UPDATE>().lessonList.push_back(
                {.lessonName = "RolFirstTimeEnd", .lessonComplete = true, .lessonEnabled = true});
        });
    }
    void EnterSecondChapter()
    {
        ASSERT_TRUE(EnterCity());
        ASSERT_TRUE(SwitchIn(ContextNodeType::Campaign));
        ASSERT_TRUE(Reach("Campaign"));
        ASSERT_TRUE(SwitchIn(ContextNodeType::CampaignRegion, {key::EnterRegion = 2, key::Instant = true}));
        ASSERT_TRUE(Wait("the chapter", [] { return CampaignMgr::Instance().RegionNo() == 2 && GameUI::IsIdle(); }, 30));
    }
    // On the road of the second chapter, for so many seconds.
    void SendGoblins(int seconds)
    {
        server.With("player", [&](practice::Player& player) {
            player.Change<MSG_RANDOM_DUNGEON_UPDATE_RSP>() = {.id = "sacks",
                                                              .difficulty = CampaignDifficultyNormal,
                                                              .triggerChapter = 2,
                                                              .closeTime = practice::NowMilliseconds() + seconds * 1000,
                                                              .foodCost = 8};
        });
    }
    // A team is chosen for them.
    void FindGoblins(int seconds)
    {
        SendGoblins(seconds);
        ASSERT_NO_FATAL_FAILURE(EnterSecondChapter());
        Entrances::Of("RandomDungeon").open("RandomDungeon");
        ASSERT_TRUE(Reach("RandomDungeonSetup"));
        ASSERT_TRUE(Press("Choose your team"));
        ASSERT_TRUE(Reach("RandomDungeonEditTeam"));
    }
    static std::string NameOfShown()
    {
        return Object::Find("screen_rolsetup")->Get<GameScreenRolSetup>()->labelCampainName->GetText();
    }
};

TEST_F(DungeonTest, FromTheCityToTheNextTier)
{
    Open();
    server.With("player", [](practice::Player& player) {
        std::erase_if(player.Change<MSG_TUTORIAL_LESSON_UPDATE>().lessonList,
                      [](const MsgLessonInfo& lesson) { return lesson.lessonName == kRunes; });
    });
    ASSERT_TRUE(EnterCity());
    BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_DUNGEON, "", true);
    ASSERT_TRUE(Reach("RolCityEntrances"));
    Run(1);
    ASSERT_TRUE(Press("Rol_goblins"));
    ASSERT_TRUE(Reach("RolSetup"));
    ASSERT_TRUE(Press("Choose your team"));
    ASSERT_TRUE(Reach("RolEditTeam"));
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    EXPECT_EQ(server.Count(MSG_COMBAT_INIT_REQ), 1);
    EXPECT_EQ(Battle::Current().mode->mode, BATTLE_MODE_DUNGEON);
    EXPECT_EQ(NameOfBattle(Battle::Current(), {}), "The Hoard 1") << "in the chat";
    ASSERT_TRUE(Press("Begin"));
    Lessons::SetDone(kRunes); // what the dungeon teaches
    ASSERT_TRUE(Wait("the report", [] { return Shows("RolReport"); }, 130));
    EXPECT_FALSE(BuildingBehavior::Instance().CheckRuneTabUnlock()) << "the report has told it";
    const MsgCombatEndRsp result = CombatMgr::Instance().Result();
    EXPECT_EQ(result.result, CombatResult_Victory);
    EXPECT_EQ(result.realmResult->stage, 4);
    EXPECT_EQ(DungeonMgr::Item("goblins")->tier, 2);
    EXPECT_FALSE(CanPress("ReportRetry")) << "it would be another tier";
    EXPECT_TRUE(Wait("the merchant that follows", [] { return StoreMgr::Instance().IsMerchantWork("RoLTriggerMerchant"); }));
    ASSERT_TRUE(Press("Next tier"));
    ASSERT_TRUE(Reach("RolSetup"));
    EXPECT_TRUE(Wait("one tier deeper", [] { return CanPress("Choose your team"); })); // news may be told first

    PowerRankMgr::SendPowerRankingReq(PRT_ROL);
    const auto& ranking = PowerRankMgr::GetRankList(RankList::Goblins);
    const auto own = [&] { return std::ranges::find(ranking, Me().UserId(), &UIPowerListItemBaseInfo::playerId); };
    ASSERT_TRUE(Wait("the ranking", [&] { return own() != ranking.end(); }));
    EXPECT_EQ(own()->tier, 1);
    EXPECT_GT(own()->battleTime, 0);
    EXPECT_LE(ranking.front().tier, 3) << "no tier is deeper";
}

TEST_F(DungeonTest, TheCitysMusicComesBackWithTheCity)
{
    Open();
    ASSERT_TRUE(EnterCity());
    const HeardMusic heard;
    ASSERT_TRUE(SwitchIn(ContextNodeType::RolList));
    ASSERT_TRUE(Reach("RolCityEntrances"));
    Run(1);
    EXPECT_EQ(heard.playing, "music_meadows");
    ASSERT_TRUE(Press("RolListBack"));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(heard.playing, "music_city");
}

TEST_F(DungeonTest, ALockedGateNamesTheNodeThatOpensIt)
{
    Open();
    server.With("player", [](practice::Player& player) { // one of the dungeons is the player's already
        auto& data = player.Change<MSG_PLAYER_DATA_RSP>();
        data.campaignHistory.pop_back();
        data.dungeons = {{.defId = "armored", .tier = 1, .stage = 0, .tryTime = 0}};
    });
    ASSERT_NO_FATAL_FAILURE(EnterSecondChapter());
    const auto tap = [](const std::string& dungeon) {
        for (const CampaignGateNode* gate : Object::FindAll<CampaignGateNode>())
            if (gate->keyName == dungeon) return gate->GetObject().Tell(OnMapTap_), true;
        return false;
    };
    {
        const TestVoice voice;
        ASSERT_TRUE(tap("goblins"));
        EXPECT_EQ(voice.lastToast.Shown(), "Finish 2-3 to open \"The Hoard\".");
    }
    ASSERT_TRUE(tap("armored"));
    EXPECT_TRUE(Reach("RolSetup"));
}

TEST_F(DungeonTest, TheNextTierIsOfTheDungeonWhereOneFought)
{
    Open();
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::RolSetup)); // the first of them
    ASSERT_TRUE(Reach("RolSetup"));
    const std::string first = NameOfShown();
    Battle& battle = Battle::Enter();
    battle.mode = &ModeOf(BATTLE_MODE_DUNGEON);
    battle.realm = DungeonMgr::GetDungeonTier("armored", 1)->realmId;
    Follow(WayOf(battle, {.result = CombatResult_Victory, .realmResult = CombatRealmResult{.tier = 1}}));
    EXPECT_TRUE(Wait("another one", [&] { return Shows("RolSetup") && NameOfShown() != first; }));
}

TEST_F(DungeonTest, AWayThroughTheCityLeadsBackToTheSameDungeon)
{
    Open();
    ASSERT_TRUE(EnterCity());
    const auto armored = std::make_shared<DungeonSetupSnapshot>("armored"); // not the first of them
    ASSERT_TRUE(SwitchIn(ContextNodeType::RolSetup, {key::Snapshot = Passby(armored)}));
    ASSERT_TRUE(Reach("RolSetup"));
    Run(1);
    const std::string name = NameOfShown();
    using enum ContextNodeType;
    for (const ContextNodeType place : {Emporium, Store, ItemManage, ChestRoom}) {
        ASSERT_TRUE(SwitchIn(place, {key::IgnoreIdle = true})) << EnumName(place);
        ASSERT_TRUE(Reach(FindNode(place)->screen));
        Run(3);
        PressKey(Key::Back);
        ASSERT_TRUE(Reach("RolSetup")) << EnumName(place);
        EXPECT_EQ(NameOfShown(), name) << EnumName(place);
    }
}

TEST_F(DungeonTest, WhoLeavesKeepsWhatHeHasReachedAndPays)
{
    Open();
    practice::s_saidTime = practice::Now() + 86'400; // a Tuesday: on Mondays the goblins cost nothing
    ASSERT_TRUE(EnterCity());
    const int food = Me().GetResource(ResFoodCurrency);
    ASSERT_TRUE(SwitchIn(ContextNodeType::RolSetup));
    ASSERT_TRUE(Reach("RolSetup"));
    Run(1);
    const int cost = DungeonMgr::GetFoodCost(DungeonMgr::Item("goblins"));
    ASSERT_GT(cost, 0);
    for (const char* tap : {"Choose your team", "EditTeamConfirm", "Begin"}) {
        ASSERT_TRUE(Wait(tap, [&] { return CanPress(tap); }, 60));
        ASSERT_TRUE(Press(tap));
    }
    ASSERT_TRUE(Wait("a quarter", [] { return BattleMgr::Progress() > 0.3f; }, 100));
    CombatMgr::Instance().Retreat();
    ASSERT_TRUE(Wait("the report", [] { return Shows("RolReport"); }, 5)) << "the goblin runs, and nobody waits for him";
    const MsgCombatEndRsp& result = CombatMgr::Instance().Result();
    EXPECT_EQ(result.result, CombatResult_Defeat);
    EXPECT_EQ(result.realmResult->stage, 1);
    EXPECT_FALSE(result.rewards.empty());
    EXPECT_LE(Me().GetResource(ResFoodCurrency), food - cost + 1);
    EXPECT_EQ(DungeonMgr::GetRolList().front().triesValue, 2);
}

TEST_F(DungeonTest, EachTryOfADayCostsMore)
{
    Open();
    ASSERT_TRUE(EnterCity());
    const auto cost = [](int tries, int yesterdays) {
        const std::int64_t now = KUtility::NowMilliSec();
        const Dungeon one{.defId = "goblins",
                          .tier = 1,
                          .stage = 0,
                          .tryTime = tries + yesterdays,
                          .time = yesterdays ? now - 90'000'000 : now,
                          .freeUpdateTime = now};
        return DungeonMgr::GetFoodCost(&one);
    };
    EXPECT_EQ(cost(1, 0), 12);
    EXPECT_EQ(cost(2, 0), 16);
    EXPECT_EQ(cost(9, 0), 24);
    EXPECT_EQ(cost(0, 3), 8) << "yesterday's don't count, and today's free one is used";
    EXPECT_EQ(DungeonMgr::GetFoodCost(nullptr), DungeonMgr::kNoCost);
}

TEST_F(DungeonTest, GoblinsOnTheRoadAreAnnouncedOnce)
{
    Open();
    SendGoblins(600);
    ASSERT_TRUE(EnterCity());
    for (const bool isReloaded : {false, true}) {
        if (isReloaded) Send<MSG_PLAYER_DATA_REQ>(PlayerMessage::PlayerDataQuestion(-1));
        for (int i = 0; i < 600; ++i) {
            TapOnlyButton();
            Frame();
        }
        EXPECT_EQ(std::ranges::count(log, "OpenDialog \"CityNotice\" Success", &LogEntry::text), 1);
    }
}

TEST_F(DungeonTest, GoblinsOnTheRoadAreFoughtOnce)
{
    Open();
    ASSERT_NO_FATAL_FAILURE(FindGoblins(600));
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the report", [] { return Shows("RandomDungeonReport"); }, 90));
    const MsgCombatEndRsp& result = CombatMgr::Instance().Result();
    EXPECT_EQ(result.result, CombatResult_Victory);
    EXPECT_GT(result.randomDungeonResult->timeBonusGold, 0);
    EXPECT_FALSE(RandomDungeonMgr::IsTriggered(2)) << "they are gone";
}

TEST_F(DungeonTest, GoblinsLeaveWhileTheirTeamIsChosen)
{
    Open();
    ASSERT_NO_FATAL_FAILURE(FindGoblins(60));
    EXPECT_TRUE(RandomDungeonMgr::IsTriggered(2));
    EXPECT_FALSE(RandomDungeonMgr::IsTriggered(1));
    const TestVoice voice;
    ASSERT_TRUE(Wait("the map", [] { return Shows("Campaign"); }, 90));
    EXPECT_EQ(voice.toasts, std::vector<std::string>{"RANDOM_DUNGEON_CLOSED_MSG"});
    EXPECT_EQ(CampaignMgr::Instance().RegionNo(), 2);
}

} // namespace
} // namespace kelmor
