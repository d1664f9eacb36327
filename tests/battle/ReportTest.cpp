#include "battle/Battle.h"
#include "battle/Encounters.h"
#include "battle/Modes.h"
#include "battle/Plan.h"
#include "battle/Ways.h"
#include "battle/flow/IncompleteBattle.h"
#include "battle/flow/Replays.h"
#include "battle/report/GameScreenCombatReport.h"
#include "battle/report/GameScreenCombatReportPVP.h"
#include "battle/report/GameScreenRaidReport.h"
#include "battle/report/ReportFacts.h"
#include "battle/report/Sharing.h"
#include "collection/heroes/HeroRows.h"
#include "collection/towers/TowerMgr.h"
#include "collection/units/Reveals.h"
#include "config/Configurations.h"
#include "core/WorldNotice.h"
#include "platform/Trace.h"
#include "support/PlayerTest.h"

#include <map>

namespace kelmor
{
namespace
{

struct Chat : WorldChat
{
    std::vector<std::string> alliance;
    Chat() { s_current = this; }
    ~Chat() override { s_current = nullptr; }
    void SendWorldNotify(std::string) override {}
    bool HasAlliance() const override { return true; }
    bool Share(std::string text, bool toAlliance) override
    {
        if (toAlliance) alliance.push_back(std::move(text));
        return toAlliance;
    }
};

struct ReportTest : PlayerTest
{
    ReportTest()
    {
        s_left = 0;
        Lessons::OnTrigger().Add(
            [](TutorialEventTrigger what) { s_left += what == TutorialEventTrigger::CombatResultConfirm; });
    }
    inline static int s_left; // how often the player has left a report
    // Simulates the server's answer at the end of a battle.
    void Report(BattleMode mode, MsgCombatEndRsp end)
    {
        Battle& battle = Battle::Enter();
        battle.mode = &ModeOf(mode);
        battle.campaign = "C1_E1_Normal";
        MsgCombatEndRsp told = end;
        CombatMgr::Instance().HandleCombatResult(&told, NONE);
        CombatMgr::Instance().ShowReport(std::move(end));
        ASSERT_TRUE(Wait("the report", [] { return GameUI::IsIdle(); }));
        Frame();
    }
    template <class Screen>
    Screen& Shown()
    {
        return *root->GetObject().GetBelow<Screen>();
    }
};

TEST_F(ReportTest, EachKindOfBattleHasItsScreenAndItsWayOn)
{
    using enum ContextNodeType;
    const MsgWorldBossCampaignResultRsp boss{.progress = 100};
    const MsgCombatEndRsp won{.result = CombatResult_Victory, .score = 90}, lost{.result = CombatResult_Defeat};
    const auto with = [](MsgCombatEndRsp end, auto change) {
        change(end);
        return end;
    };
    const struct
    {
        BattleMode mode;
        MsgCombatEndRsp end;
        const char* screen;
        ContextNodeType wayOn;
    } cases[]{
        {BATTLE_MODE_CAMPAIGN, won, "CombatReport", CampaignRegion},
        {BATTLE_MODE_SIEGE, won, "CombatReportPvp", PvpSetup},
        {BATTLE_MODE_SIEGE, with(won, [](auto& end) { end.isPvpChallenge = true; }), "CombatReportPvp", PvpRanking},
        {BATTLE_MODE_SIEGE, with(won, [](auto& end) { end.isPvpTestAll = true; }), "CombatReportPvp", AllianceMain},
        {BATTLE_MODE_CRUSADER, won, "CombatReport", Crusader},
        {BATTLE_MODE_DUNGEON, with(lost, [](auto& end) { end.realmResult = CombatRealmResult{.tier = 1}; }), "RolReport",
         CampaignRegion},
        {BATTLE_MODE_DUNGEON, with(won, [](auto& end) { end.realmResult = CombatRealmResult{.tier = 1}; }), "RolReport",
         RolSetup},
        {BATTLE_MODE_TOURNAMENT, lost, "TournamentCombatReport", Tournament},
        {BATTLE_MODE_ALLIANCE_CAMPAIGN, won, "AllianceCampaignReport", AllianceMain},
        {BATTLE_MODE_ALLIANCE_WAR, lost, "AllianceWarReport", AllianceWarMap},
        {BATTLE_MODE_ALLIANCE_WAR, with(won, [](auto& end) { end.firstTimeVictory = true; }), "AllianceWarReport",
         DefendDeploy},
        {BATTLE_MODE_DAILY_CHALLENGE, won, "CombatReport", Manor},
        {BATTLE_MODE_RANDOM_DUNGEON, won, "RandomDungeonReport", CampaignRegion},
        {BATTLE_MODE_CITY_SIEGE, with(won, [](auto& end) { end.siegeBuilding = SIEGE_BUILDING_CITADEL; }), "CombatReportSiege",
         SiegeSetup},
        {BATTLE_MODE_CITY_SIEGE, won, "CombatReportSiegeFortress", Siege},
        {BATTLE_MODE_CITY_SIEGE, ResultOfRetreat({}), "CombatReportSiege", None},
        {BATTLE_MODE_AWAKENING, won, "AwakeningCampaignReport", HeroTempleSelect},
        {BATTLE_MODE_WORLDBOSS, with(won, [&](auto& end) { end.worldBossCampaignResult = boss; }), "WorldBossCampaignReport",
         Manor},
        {BATTLE_MODE_TEN_HERO, with(won, [&](auto& end) { end.tenHeroCampaignResult = boss; }), "WorldBossCampaignReport",
         Manor},
        {BATTLE_MODE_ALLIANCE_MINIBOSS, won, "AllianceMiniCampaignReport", Manor},
        {BATTLE_MODE_RANDOM_CHALLENGE, lost, "CombatReport", CampaignRegion},
        {BATTLE_MODE_RANDOM_CHALLENGE, with(won, [&](auto& end) { end.randomChallengeCampaignResult = boss; }),
         "AllianceCampaignReport", CampaignRegion},
        {BATTLE_MODE_GUINNESS_CHALLENGE, won, "CombatReport", GuinnessChallengePreview},
    };
    const auto last = [](const BattleWay& way) { return way.then == None ? way.to : way.then; };
    for (const auto& one : cases) {
        Report(one.mode, one.end);
        EXPECT_EQ(GameUI::CurrentScreen(), one.screen) << EnumName(one.mode);
        EXPECT_EQ(last(WayOf(Battle::Current(), one.end)), one.wayOn) << EnumName(one.mode);
    }
    for (const BattleMode shared : {BATTLE_MODE_TOURNAMENT, BATTLE_MODE_AWAKENING}) {
        auto& replay = Battle::Enter();
        replay.mode = &ModeOf(shared);
        replay.isReplay = true;
        EXPECT_EQ(WayOf(replay, {}).to, None) << "back to where it was watched: " << EnumName(shared);
    }
}

TEST_F(ReportTest, OfThreeThingsOneIsTakenOnce)
{
    const GameThingInfo gems{.thing = GameGemCurrency, .count = 5}, gold{.thing = GameGoldCurrency, .count = 9},
        food{.thing = GameFoodCurrency, .count = 7};
    Report(BATTLE_MODE_WORLDBOSS,
           {.result = CombatResult_Victory,
            .worldBossCampaignResult = MsgWorldBossCampaignResultRsp{.progress = 2500, .lootDrops = {gems, gold, food}}});
    const GameScreenRaidReport& screen = Shown<GameScreenRaidReport>();
    EXPECT_TRUE(screen.buttonConfirm->IsPaintedDisabled());
    screen.buttonConfirm->Tell(OnClick_);
    EXPECT_THAT(voice.toasts, ElementsAre("PRE_BATTLE_LOOT_WARN"));
    screen.loot->Cell(1)->Tell(OnClick_);
    EXPECT_FALSE(screen.buttonConfirm->IsPaintedDisabled());
    screen.buttonConfirm->Tell(OnClick_);
    ASSERT_TRUE(Wait("what was taken", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    EXPECT_EQ(s_left, 0) << "first the player sees it";
    screen.loot->Cell(0)->Tell(OnClick_);
    EXPECT_EQ(screen.loot->Chosen(), "1") << "the choice is made";

    RaidReport report = GetRaidReport(Battle::Current(), CombatMgr::Instance().Result());
    EXPECT_FLOAT_EQ(report.progress, 0.25f);
    EXPECT_FALSE(report.SaveSelectedThing()) << "nothing is chosen";
    EXPECT_TRUE(report.SetSelectedItem(ThingOf(food))); // it has no id
    EXPECT_FALSE(report.SetSelectedItem(ThingOf(GameGoldCurrency, 1)));
    EXPECT_EQ(report.Selected()->thing, GameFoodCurrency);
    static int s_claims = 0;
    report.claim = [](const GameThingInfo& loot, const std::string&) -> Outcome<Answer> {
        s_claims += loot.thing == GameFoodCurrency;
        return {};
    };
    EXPECT_TRUE(report.SaveSelectedThing());
    EXPECT_FALSE(report.SaveSelectedThing());
    EXPECT_EQ(s_claims, 1);
}

// Only watching the fight again leaves the report.
TEST_F(ReportTest, AfterSharingAnotherThingCanBeChosen)
{
    const Chat chat;
    const GameThingInfo some{.thing = GameGoldCurrency, .count = 400}, more{.thing = GameGoldCurrency, .count = 800};
    Report(BATTLE_MODE_WORLDBOSS, {.result = CombatResult_Victory,
                                   .resultHeroes = {{.hero = NewHero("HC001", 1)}},
                                   .worldBossCampaignResult = MsgWorldBossCampaignResultRsp{.lootDrops = {some, more}}});
    const GameScreenRaidReport& screen = Shown<GameScreenRaidReport>();
    ASSERT_TRUE(Press("ReportStats"));
    ASSERT_TRUE(Press("ReportReplay"));
    EXPECT_THAT(voice.toasts, ElementsAre("PRE_BATTLE_LOOT_WARN")) << "nothing is chosen yet";
    ASSERT_TRUE(Press("ReportShare"));
    ASSERT_TRUE(Press("buttonAlliance"));
    EXPECT_THAT(chat.alliance, testing::SizeIs(1));
    for (const int place : {0, 1}) {
        screen.loot->Cell(place)->Tell(OnClick_);
        EXPECT_EQ(screen.loot->Chosen(), std::to_string(place)) << "one of two heaps of gold";
    }
}

TEST_F(ReportTest, WhatIsGivenBackComesWithTheReason)
{
    const std::vector<GameThingInfo> food{{.thing = GameFoodCurrency, .count = 8}};
    const auto raid = [&](int progress) {
        return MsgCombatEndRsp{.result = CombatResult_Victory,
                               .rewards = food,
                               .allianceCampaignResult = AllianceCampaignResult{.progress = progress}};
    };
    const struct
    {
        BattleMode mode;
        MsgCombatEndRsp end;
        Text why;
    } cases[]{
        {BATTLE_MODE_ALLIANCE_CAMPAIGN, raid(10'000), "ERROR/ALLIANCE_RAIDS_CAMPAIGN_HAS_BEEN_DONE"},
        {BATTLE_MODE_ALLIANCE_CAMPAIGN, raid(2000), "ERROR/ALLIANCE_RAIDS_NOT_STARTED"},
        {BATTLE_MODE_ALLIANCE_WAR, {.result = CombatResult_Victory, .rewards = food}, "REPORT/PLACE_WAS_TAKEN"},
        {BATTLE_MODE_ALLIANCE_WAR, {.result = CombatResult_Defeat, .rewards = food}, "DAILYCHALLENGE/REFUND_HINT"},
    };
    for (const auto& one : cases) {
        Report(one.mode, one.end);
        const bool isRaid = one.mode == BATTLE_MODE_ALLIANCE_CAMPAIGN;
        const UILabel& shown =
            isRaid ? *Shown<GameScreenRaidReport>().damageValue : *Shown<GameScreenCombatReport>().labelReward;
        EXPECT_EQ(shown.GetText(), one.why.Shown());
        if (isRaid) EXPECT_TRUE(Shown<GameScreenRaidReport>().lblRefundFood->GetObject().IsActive());
        GameUI::SwitchScreen("Init", false);
        Frame();
    }
}

TEST_F(ReportTest, AVictoryIsToldStepByStep)
{
    Load({.level = 1, .campaignHistory = {{.name = "C1_E1_Normal", .score = 90}}});
    Report(BATTLE_MODE_CAMPAIGN, {.result = CombatResult_Victory,
                                  .score = 90,
                                  .rewards = {{.thing = GameExp, .count = 1000}},
                                  .playerXp = {0, 400, 600},
                                  .oldStar = 1});
    const GameScreenCombatReport& screen = Shown<GameScreenCombatReport>();
    EXPECT_EQ(screen.starNum->GetText(), "1");
    Run(0.9);
    EXPECT_EQ(screen.stars->Stars(), 0);
    for (int star = 1; star <= 3; ++star) {
        Run(star == 1 ? 0.15 : star == 2 ? 0.5 : 0.05);
        EXPECT_EQ(screen.stars->Stars(), star);
        if (star == 2) Run(0.45);
        if (star == 2) EXPECT_THAT(screen.labelExp->GetText(), testing::HasSubstr("+400"));
    }
    Run(1);
    EXPECT_EQ(screen.starNum->GetText(), "3");
    EXPECT_THAT(screen.labelExp->GetText(), testing::HasSubstr("2 new stars: +1,000"));
    Run(0.8);
    EXPECT_FALSE(GameUI::IsDialogOpened("PlayerLevelUp"));
    Battle::Current().plan = std::make_shared<BattlePlan>(); // can't be started
    screen.buttonRetry->Tell(OnClick_);
    EXPECT_TRUE(Wait("the new level", [] { return GameUI::IsDialogOpened("PlayerLevelUp"); }, 0.6));
}

TEST_F(ReportTest, ANewLevelIsShownWhenTheBarIsFull)
{
    Load({.level = 1});
    Report(BATTLE_MODE_CAMPAIGN, {.result = CombatResult_Victory, .score = 90, .rewards = {{.thing = GameExp, .count = 1000}}});
    const UIPlayerInfoPanel& card = *Shown<GameScreenCombatReport>().playerInfo;
    ASSERT_TRUE(Wait("the new level", [&] { return card.ShownLevel() > 1; }));
    EXPECT_LT(card.ExpShare(), 0.1f) << "it begins anew";
}

TEST_F(ReportTest, ACountThatWasLeftIsOver)
{
    const MsgCombatEndRsp won{
        .result = CombatResult_Victory, .score = 90, .rewards = {{.thing = GameExp, .count = 1000}}, .playerXp = {0, 400, 600}};
    Report(BATTLE_MODE_CAMPAIGN, won);
    const UIReportLabelControl& label = *Shown<GameScreenCombatReport>().labelExp;
    ASSERT_TRUE(Wait("the count", [&] { return label.GetText().find("2 new stars") != std::string::npos; }));
    GameUI::SwitchScreen("Init", false);
    Frame();
    Report(BATTLE_MODE_CAMPAIGN, won);
    Run(0.3);
    EXPECT_EQ(label.GetText(), "") << "no star has been counted yet";
}

TEST_F(ReportTest, WhatAVictoryOpensIsToldAfterTheReport)
{
    static int s_reported;
    s_reported = 0;
    OnVictoryReported.Add([] { ++s_reported; });
    Report(BATTLE_MODE_CAMPAIGN,
           {.result = CombatResult_Victory, .score = 90, .record = CampaignRecord{.name = "C1_E1_Normal"}});
    EXPECT_EQ(s_reported, 1) << "even if the player leaves at once";
    CenterMessage({.title = "MESSAGE"});
    for (const char* screen : {"", "Loading"}) {
        if (*screen) GameUI::SwitchScreen(screen, false);
        Run(1);
        EXPECT_FALSE(GameUI::IsDialogOpened("CityNotice")) << screen;
    }
    GameUI::SwitchScreen("Init", false);
    EXPECT_TRUE(Wait("the notice", [] { return GameUI::IsDialogOpened("CityNotice"); }));
}

// However quickly the player leaves, the new level comes first.
TEST_F(ReportTest, ANewLevelIsToldToWhoeverLeavesEarly)
{
    Load({.level = 1});
    Report(BATTLE_MODE_CAMPAIGN, {.result = CombatResult_Victory, .score = 90, .rewards = {{.thing = GameExp, .count = 1000}}});
    const GameScreenCombatReport& screen = Shown<GameScreenCombatReport>();
    for (int tap = 0; tap < 2; ++tap) screen.buttonConfirm->Tell(OnClick_);
    ASSERT_TRUE(Wait("the new level", [] { return GameUI::IsDialogOpened("PlayerLevelUp"); }));
    EXPECT_EQ(s_left, 0);
    ASSERT_TRUE(Press("buttonClose"));
    EXPECT_TRUE(Wait("the way on", [] { return s_left == 1; }));
}

TEST_F(ReportTest, ANewLevelIsToldBeforeAReplay)
{
    const auto isReplayAsked = [this] { // the request fails, because there is no server
        return std::ranges::any_of(
            log, [](const LogEntry& entry) { return entry.text.find("MSG_COMBAT_REPLAY_REQ") != std::string::npos; });
    };
    Configuration().Load("ReportStatsUnlock=C1_E1_Normal", "test");
    for (const bool isLate : {false, true}) {
        Load({.level = 1, .campaignHistory = {{.name = "C1_E1_Normal", .score = 90}}});
        MsgCombatEndRsp won{.result = CombatResult_Victory,
                            .score = 90,
                            .resultHeroes = {{.hero = NewHero("HC001", 1)}},
                            .rewards = {{.thing = GameExp, .count = 1000}}};
        if (isLate) won.rewardsFirstConquering = {{.thing = GameGemCurrency, .count = 5}};
        Report(BATTLE_MODE_CAMPAIGN, std::move(won));
        if (isLate) {
            ASSERT_TRUE(Wait("the chest", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
            Run(3); // it opens
            ASSERT_TRUE(Press("btnOkay"));
        }
        ASSERT_TRUE(Press("ReportStats"));
        if (isLate) Run(3); // until it is time for the new level
        ASSERT_TRUE(Press("ReportReplay"));
        ASSERT_TRUE(Wait("the new level", [] { return GameUI::IsDialogOpened("PlayerLevelUp"); }, 1));
        Run(1);
        EXPECT_FALSE(isReplayAsked());
        ASSERT_TRUE(Press("buttonClose"));
        EXPECT_TRUE(Wait("the replay", isReplayAsked));
        log.clear();
        GameUI::SwitchScreen("Init", false);
        Frame();
    }
}

// The server has settled a battle that was cut off when the game was closed.
TEST_F(ReportTest, AResultFromBeforeTheStartOnlyEndsItsBattle)
{
    Load({.level = 1});
    Battle::Current().id = 7;
    RefreshIncompleteBattle();
    Battle::Enter();
    Hear<MSG_COMBAT_END_RSP>(
        {.result = CombatResult_Victory, .rewards = {{.thing = GameExp, .count = 1000}}, .merchantNotice = true});
    EXPECT_EQ(Me().Level(), 1) << "the player's data contains the rewards";
    EXPECT_FALSE(GetIncompleteBattle());
}

TEST_F(ReportTest, TwoQuickTapsLeaveOnce)
{
    Report(BATTLE_MODE_CAMPAIGN, {.result = CombatResult_Victory, .score = 90});
    const GameScreenCombatReport& screen = Shown<GameScreenCombatReport>();
    screen.buttonConfirm->Tell(OnClick_);
    screen.buttonConfirm->Tell(OnClick_);
    Run(0.5);
    EXPECT_EQ(s_left, 1);
}

TEST_F(ReportTest, AnotherFightBeginsOnceItsWarningIsAnswered)
{
    Report(BATTLE_MODE_CAMPAIGN, {.result = CombatResult_Victory, .score = 90});
    Callback<> goOn;
    int asked = 0;
    Battle::Current().plan =
        std::make_shared<BattlePlan>(BattlePlan{.mode = BATTLE_MODE_CAMPAIGN,
                                                .team = BattleTeam_Campaign,
                                                .check =
                                                    [&] {
                                                        ++asked;
                                                        return false;
                                                    },
                                                .warn = [&](Callback<> then) { return bool(std::exchange(goOn, then)); },
                                                .send = [](std::string_view) {}});
    const Ref<UIButton>& again = Shown<GameScreenCombatReport>().buttonRetry;
    again->GetObject().SetActive(true);
    again->Tell(OnClick_);
    ASSERT_TRUE(goOn);
    EXPECT_EQ(asked, 0);
    goOn();
    EXPECT_EQ(asked, 1);
}

TEST_F(ReportTest, AFirstVictoryOpensItsChestWhereverItWas)
{
    for (const BattleMode mode : {BATTLE_MODE_CAMPAIGN, BATTLE_MODE_CRUSADER}) {
        Report(
            mode,
            {.result = CombatResult_Victory, .score = 90, .rewardsFirstConquering = {{.thing = GameGemCurrency, .count = 20}}});
        const GameScreenCombatReport& screen = Shown<GameScreenCombatReport>();
        EXPECT_FALSE(screen.buttonConfirm->GetObject().IsActive());
        ASSERT_TRUE(Wait("the chest", [] { return GameUI::IsDialogOpened("GameThingGains"); }, 5)) << EnumName(mode);
        ASSERT_TRUE(Wait("its rewards", [] { return CanPress("btnOkay"); }, 5));
        Run(0.1); // until the dialog has its size
        ASSERT_TRUE(Press("btnOkay"));
        Run(0.5);
        EXPECT_TRUE(screen.buttonConfirm->GetObject().IsActive());
        EXPECT_EQ(screen.rewards->Count(), 1);
        GameUI::SwitchScreen("Init", false);
        Frame();
    }
}

TEST_F(ReportTest, ADefeatShowsHowLittleWasMissingAndWhatHelps)
{
    Report(BATTLE_MODE_CAMPAIGN, {.result = CombatResult_Defeat,
                                  .enemyDeadHeros = {"HC006"},
                                  .enemyHeroes = {NewHero("HC006", 1), NewHero("HC007", 1), NewHero("HC008", 1)}});
    const GameScreenCombatReport& screen = Shown<GameScreenCombatReport>();
    EXPECT_EQ(screen.enemies->Count(), 3);
    EXPECT_EQ(screen.labelEnemies->GetText(), "Enemies beaten: 1 of 3");
    EXPECT_FALSE(screen.stars->GetObject().IsActive());
    Run(1);
    const UIReportEnemyItem* fallen = screen.enemies->Cell(2);
    ASSERT_TRUE(fallen);
    EXPECT_EQ(fallen->portrait->Shown().icon, "foe_wenna") << "in the enemies' colour";
    ASSERT_TRUE(Press("ReportHintMore"));
    EXPECT_TRUE(Wait("the advice", [] { return GameUI::IsDialogOpened("MoreTips"); }));
}

TEST_F(ReportTest, WhoLeavesASiegeWithoutAFightIsToldWhy)
{
    Hear<MSG_SIEGE_RETREAT_RSP>({.siegeSelf = CombatEndSiegePlayerData{.orgRating = 900}, .lootRes = 0});
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReportSiege" && GameUI::IsIdle(); }));
    Frame();
    const GameScreenCombatReportPVP& screen = Shown<GameScreenCombatReportPVP>();
    EXPECT_EQ(screen.labelTitle->GetText(), "Retreat");
    EXPECT_FALSE(screen.buttonStats->GetObject().IsActive());
    EXPECT_EQ(screen.labelPlunderLimit->GetText(), "");
    Run(4.6);
    EXPECT_TRUE(screen.labelPlunderLimit->GetText().ends_with("There was nothing left to plunder."));
    const float height = screen.card->Height();
    GameUI::SwitchScreen("Init", false);
    Frame();
    Report(BATTLE_MODE_CITY_SIEGE, {.result = CombatResult_Victory,
                                    .resultHeroes = {{.hero = NewHero("HC001", 1)}},
                                    .siegeBuilding = SIEGE_BUILDING_CITADEL});
    EXPECT_GT(Shown<GameScreenCombatReportPVP>().card->Height(), height) << "after a fight, heroes are shown, too";
}

TEST_F(ReportTest, WhoGivesUpACitadelIsAdvisedAsAfterADefeat)
{
    Report(BATTLE_MODE_CITY_SIEGE, {.result = CombatResult_Retreat,
                                    .resultHeroes = {{.hero = NewHero("HC001", 1)}},
                                    .siegeBuilding = SIEGE_BUILDING_CITADEL,
                                    .siegeLootRes = 470});
    const GameScreenCombatReportPVP& screen = Shown<GameScreenCombatReportPVP>();
    EXPECT_EQ(screen.labelTitle->GetText(), "Defeat");
    EXPECT_TRUE(screen.advice->GetObject().IsActive());
    Run(4.6);
    EXPECT_EQ(screen.labelPlunderLimit->GetText(), "") << "it would stand on the advice";
}

TEST_F(ReportTest, TheArenasStatisticsHaveToBeUnlocked)
{
    const MsgCombatEndRsp fought{.result = CombatResult_Victory,
                                 .resultHeroes = {{.hero = NewHero("HC001", 1)}},
                                 .siegeBuilding = SIEGE_BUILDING_CITADEL};
    Configuration().Load("ReportStatsUnlock=C1_E1_Normal", "test");
    for (const bool isUnlocked : {false, true})
        for (const BattleMode mode : {BATTLE_MODE_SIEGE, BATTLE_MODE_CITY_SIEGE}) {
            Load({.campaignHistory = {{.name = isUnlocked ? "C1_E1_Normal" : "C1_E2_Normal", .score = 90}}});
            Report(mode, fought);
            EXPECT_EQ(Shown<GameScreenCombatReportPVP>().buttonStats->GetObject().IsActive(),
                      isUnlocked || mode == BATTLE_MODE_CITY_SIEGE)
                << EnumName(mode) << isUnlocked;
            GameUI::SwitchScreen("Init", false);
            Frame();
        }
}

TEST_F(ReportTest, ATowerThatThePlayerHasIsntPresentedAsNew)
{
    Me().Get<TowerMgr>().Load({{.type = "Ballista", .star = 1, .level = 1, .colorRank = 1}});
    Report(BATTLE_MODE_SIEGE,
           {.result = CombatResult_Victory,
            .rewards = {{.thing = GameExp, .count = 5}, {.thing = GameTower, .count = 1, .key = "Ballista", .note = "1"}}});
    ASSERT_TRUE(Wait("the dialog", [] { return GameUI::IsDialogOpened("TowerSummoned"); }, 10));
    EXPECT_TRUE(Object::Find("dialog_tower_summoned")->Get<GameDialogTowerSummoned>()->towerItem->GetObject().IsActiveSelf());
}

TEST_F(ReportTest, RewardsThatAreToldApartArentCountedTwice)
{
    const GameThingInfo gold{.thing = GameGoldCurrency, .count = 500}, siege{.thing = GameSiegeCurrency, .count = 9};
    Battle battle;
    battle.mode = &ModeOf(BATTLE_MODE_RANDOM_DUNGEON);
    const auto dungeon =
        GetRewards(battle, {.rewards = {gold}, .randomDungeonResult = CombatRandomDungeonResult{.timeBonusGold = 120}});
    ASSERT_EQ(dungeon.size(), 1);
    EXPECT_EQ(dungeon.front().count, 380);
    battle.mode = &ModeOf(BATTLE_MODE_CITY_SIEGE);
    EXPECT_EQ(GetRewards(battle, {.rewards = {gold, siege}}).size(), 1);
}

TEST_F(ReportTest, ABattleIsToldToWhoeverMayHearOfIt)
{
    Battle battle;
    battle.id = 42;
    battle.opponent = "u2";
    battle.mode = &ModeOf(BATTLE_MODE_SIEGE);
    EXPECT_FALSE(CanShare(battle)) << "there is nobody to tell";
    Chat chat;
    EXPECT_TRUE(CanShare(battle));
    const std::string name = NameOfBattle(battle, {.playerName = "<A:n>sa", .opponentName = "Torvald"});
    EXPECT_EQ(LinkTo(battle, name), "<replay:me:42>Ansa against Torvald");
    battle.mode = &ModeOf(BATTLE_MODE_EVENT);
    battle.campaign = "T1";
    ShareReplay(LinkTo(battle, "x"), "x");
    ASSERT_TRUE(Press("buttonAlliance"));
    EXPECT_THAT(chat.alliance, ElementsAre("<instant_replay:42:8:T1>"));
    battle.mode = &ModeOf(BATTLE_MODE_WORLDBOSS);
    EXPECT_TRUE(CanShare(battle));
    battle.mode = &ModeOf(BATTLE_MODE_SPECIAL_CHALLENGE);
    battle.challenge = "Mirror";
    EXPECT_EQ(LinkTo(battle, "x"), "<instant_replay:42:13:Mirror>");
    battle.mode = &ModeOf(BATTLE_MODE_CRUSADER);
    EXPECT_FALSE(CanShare(battle));
}

TEST_F(ReportTest, ANameCantEndALinkOrBeginAnother)
{
    EXPECT_EQ(GetReplayLink("u1", 42, "Ansa"), "<replay:u1:42>Ansa");
    EXPECT_EQ(GetReplayLink("u1", 42, "x><replay:u2:7>[FF0000]y"), "<replay:u1:42>xreplayu27FF0000y");
}

TEST_F(ReportTest, AnalyticsHearWhichNodeItWasAndWhatItBrought)
{
    struct Listener : TraceSink
    {
        std::map<std::string, std::string> told;
        Listener() { s_current = this; }
        ~Listener() override { s_current = nullptr; }
        void Trace(std::string_view event, const TraceValues& values) override
        {
            if (event == "play_ends") told = {values.begin(), values.end()};
        }
    } analytics;
    Load({.level = 1});
    Battle& battle = Battle::Enter();
    battle.mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
    battle.campaign = "C1_E3_Elite";
    CombatTracker().TracePlay(
        {.result = CombatResult_Victory,
         .rewards = {{.thing = GameGoldCurrency, .count = 7}, {.thing = GameItem, .count = 2, .key = "Stone_HC001"}}});
    EXPECT_EQ(analytics.told["mission_number"], "1203") << "the third of the first chapter, the second difficulty";
    EXPECT_EQ(analytics.told["mastery_number"], "2");
    EXPECT_EQ(analytics.told["soft_currency_change"], "7");
    EXPECT_EQ(analytics.told["resources_change"], R"([{"resource_type":"GameItem","resource_subtype":"Stone_HC001",)"
                                                  R"("resource_quantity":"2","source_type":"play_ends"}])");
}

TEST_F(ReportTest, ANodeHasEnemiesForEachDifficulty)
{
    const auto normal = Encounters::GetEncounterData("c1_e2", CampaignDifficultyNormal);
    const auto elite = Encounters::GetEncounterData("C1_E2", CampaignDifficultyElite);
    ASSERT_FALSE(normal.empty());
    ASSERT_FALSE(elite.empty());
    EXPECT_GT(elite[0].UnitLevel, normal[0].UnitLevel);
    EXPECT_GE(Encounters::GetEncounterData("C1_E2", CampaignDifficultyUnknown, true).size(), normal.size() + elite.size());
    EXPECT_TRUE(Encounters::GetEncounterData("C1_E2", CampaignDifficultyUnknown).empty());
    EXPECT_TRUE(Encounters::GetEncounterData("Nowhere", CampaignDifficultyNormal).empty());
}

TEST_F(ReportTest, AHerosBarStaysWithinItsLevel)
{
    MsgCombatEndRsp end{.result = CombatResult_Victory};
    for (const auto& [level, exp, last, isUp] : {std::tuple{1, 0, 0, false}, {3, 100'000, 0, true}, {999, 5, 5, false}}) {
        MemHero hero = NewHero("HC001", 1);
        hero.level = level;
        hero.exp = exp;
        end.resultHeroes.push_back({.hero = std::move(hero), .leveledUp = isUp, .lastExp = last});
    }
    for (const UICombatReportHeroInfo& hero : GetPlayerHeroes({.mode = &ModeOf(BATTLE_MODE_CAMPAIGN)}, end))
        for (const float share : {hero.expLast, hero.expCurrent}) {
            EXPECT_GE(share, 0) << hero.level;
            EXPECT_LE(share, 1) << hero.level;
        }
}

TEST_F(ReportTest, ACrusadersHealthIsWhatTheServerHasStored)
{
    const auto fought = [](const char* id) { return ResultHero{.hero = NewHero(id, 1)}; };
    const auto cards = GetPlayerHeroes({.mode = &ModeOf(BATTLE_MODE_CRUSADER)},
                                       {.result = CombatResult_Victory,
                                        .resultHeroes = {fought("HC001"), fought("HC002")},
                                        .crusader = Crusader{.playerState = {{.id = "HC001", .hpRate = 4000},
                                                                             {.id = "HC002", .hpRate = 900, .defeat = true}}}});
    ASSERT_EQ(cards.size(), 2u);
    EXPECT_FLOAT_EQ(cards[0].expCurrent, 0.4f);
    EXPECT_EQ(cards[1].expCurrent, 0);
    EXPECT_TRUE(cards[1].isDead);
}

} // namespace
} // namespace kelmor
