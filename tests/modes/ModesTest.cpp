#include "SampleMode.h"

#include "app/OnlyTap.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/EnergyMgr.h"
#include "battle/Ways.h"
#include "battle/abilities/AbilityBots.h"
#include "battle/army/Army.h"
#include "battle/flow/Defences.h"
#include "battle/flow/Replays.h"
#include "battle/team/FortressEditTeam.h"
#include "battle/team/GameScreenCombatSetup.h"
#include "battle/team/GameScreenEditTeam.h"
#include "collection/heroes/HeroRows.h"
#include "config/Configurations.h"
#include "core/Nodes.h"
#include "engine/Guard.h"
#include "modes/city/BuildingBehavior.h"
#include "net/Send.h"
#include "player/PlayerMgr.h"
#include "server/Battles.h"
#include "support/TestVoice.h"
#include "tests/battle/FieldTest.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

// The common parts of all modes: set-up, team, own rules, defences and replays.
namespace kelmor
{
using namespace proto;

namespace
{

class ModesTest : public FieldTest
{
protected:
    static std::map<int, int> HitPoints()
    {
        std::map<int, int> left;
        for (const Army* army : CombatObjMgr::GetAllArmies()) left[army->ICO_Id] = army->Health();
        return left;
    }
    static std::vector<MemHero> Lent(int count)
    {
        std::vector<MemHero> heroes;
        for (int i = 1; i <= count; ++i) heroes.push_back(NewHero(fmt::format("HC{:03}", i), 2));
        return heroes;
    }
    // A fight of the campaign, until its report has been read.
    std::int64_t FightOnce()
    {
        EXPECT_TRUE(BeginFight());
        EXPECT_TRUE(Wait("the report", [] { return Shows("CombatReport"); }, 130));
        const std::int64_t id = Battle::Current().id;
        EXPECT_TRUE(Press("Continue"));
        EXPECT_TRUE(Reach("Campaign"));
        return id;
    }
};

// ---- a whole mode, as SampleMode.cpp has it

class HuntTest : public ModesTest
{
protected:
    testing::AssertionResult ChooseTeam()
    {
        if (const auto city = EnterCity(); !city) return city;
        hunt = TheHunt(); // the game knows its own by now
        BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_DUNGEON, "", true);
        if (const auto done = Reach("RolSetup"); !done) return done;
        return TakeSteps({{"Choose your team", "RolEditTeam"}});
    }
    testing::AssertionResult GoToField()
    {
        const auto isSent = Press("EditTeamConfirm");
        return isSent ? Reach("CombatDeploy") : isSent;
    }
    std::unique_ptr<ModeInPlace> hunt;
};

TEST_F(HuntTest, AHuntFromItsDoorToItsReportAndItsReplay)
{
    settings["HuntTired"] = "HC001";
    ASSERT_TRUE(ChooseTeam());
    ASSERT_TRUE(GoToField());
    for (const BattleHero& hero : Battle::Current().playerHeroes) EXPECT_NE(hero.memHero->id, "HC001") << "he is barred";
    ASSERT_TRUE(Press("ExitDeploy"));
    ASSERT_TRUE(Reach("RolEditTeam")) << "where somebody else may be chosen";
    ASSERT_TRUE(GoToField());
    Run(30);
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }));
    for (const Army* army : CombatObjMgr::GetAllArmies()) EXPECT_LT(army->ICO_CombatStats.EnergyGenerated, 1);
    ASSERT_TRUE(Wait("the end", [] { return CombatMgr::Instance().IsEnding(); }, 130));
    Run(1);
    EXPECT_EQ(GameUI::CurrentScreen(), "CombatNew") << "the full bar is to be seen";
    EXPECT_FALSE(CanPress("CombatPause"));
    ASSERT_TRUE(Wait("the report", [] { return Shows("RolReport"); }));
    EXPECT_EQ(CombatMgr::Instance().Result().result, CombatResult_Victory);
    EXPECT_EQ(CombatMgr::Instance().Result().realmResult->stage, 4);

    struct Bar : Living
    {
        void Moves(float part, float) { shown = part; }
        float shown = 0;
    } bar;
    CombatMgr::Instance().onProgressUpdate.Add(bar, &Bar::Moves);
    const auto survivors = HitPoints();
    CombatMgr::Instance().RequestCombatReplay(Battle::Current().id, RM_InstantReplay);
    ASSERT_TRUE(Wait("the replay", [] { return Battle::Current().isReplay; }));
    const auto news = CenterMessage({.content = "NEWS"});
    std::map<int, int> seen;
    const auto isOver = [&] {
        if (auto now = HitPoints(); !now.empty()) seen = std::move(now);
        return !seen.empty() && CombatMgr::Instance().IsIdle();
    };
    ASSERT_TRUE(Wait("its end", isOver, 140));
    EXPECT_EQ(seen, survivors);
    EXPECT_EQ(bar.shown, 1) << "it moves for who watches, too";
    EXPECT_FALSE(news.IsDone()) << "it doesn't disturb them";
    ASSERT_TRUE(Press("Leave"));
    ASSERT_TRUE(Reach("RolSetup"));
    const auto isRead = [&] {
        TapOnlyButton();
        return news.IsDone();
    };
    EXPECT_TRUE(Wait("the news", isRead));
}

TEST_F(HuntTest, WhoLosesChangesTheTeamAndTriesAgainUntilTimeIsUp)
{
    settings["HuntSeconds"] = "1";
    ASSERT_TRUE(ChooseTeam());
    ASSERT_TRUE(GoToField());
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the report", [] { return Shows("RolReport"); }, 30));
    EXPECT_EQ(CombatMgr::Instance().Result().result, CombatResult_Defeat);
    ASSERT_TRUE(Press("Try again"));
    ASSERT_TRUE(Reach("RolEditTeam"));
    Run(1);
    EXPECT_TRUE(Object::Find("screen_editteam")->Get<GameScreenBasicEditTeam>()->labelTime->IsActive());
    const TestVoice voice;
    Run(605);
    EXPECT_THAT(voice.toasts, testing::Contains("TIME_IS_UP"));
    ASSERT_TRUE(Reach("Manor")) << "the place has closed";
}

TEST_F(HuntTest, TheFieldFollowsWhatChangesMeanwhile)
{
    ASSERT_TRUE(ChooseTeam());
    ASSERT_TRUE(GoToField());
    const auto price = [] { return Object::Find("costValue")->Get<UIAmount>()->GetText(); };
    EXPECT_EQ(price(), "6");
    Configuration().Load("HuntFood=9", "test");
    Run(1.1);
    EXPECT_EQ(price(), "9");

    const BattlePlan plan = *Battle::Current().plan;
    const TestVoice voice;
    Configuration().Load("HuntGone=HUNT/OTHERS_WERE_QUICKER", "test");
    EXPECT_FALSE(StartBattle(plan));
    ASSERT_TRUE(Reach("RolSetup")) << "another team can't hunt it either";
    EXPECT_THAT(voice.toasts, testing::Each("HUNT/OTHERS_WERE_QUICKER"));
    EXPECT_EQ(server.Count(MSG_COMBAT_INIT_REQ), 1);
    EXPECT_EQ(server.Count(MSG_COMBAT_START_REQ), 0);
}

TEST_F(HuntTest, WhereThereIsNobodyToHuntHeIsLedBack)
{
    settings["HuntPlace"] = "Nowhere";
    ASSERT_TRUE(ChooseTeam());
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Wait("a word", [] { return GameUI::IsDialogOpened("Message"); }, 30));
    ASSERT_TRUE(Reach("RolSetup"));
}

struct Beaten : PassbyRecord, IBattleBaseSetupInfoProvider
{
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override
    {
        return UICampaignBaseInfo{.campaignName = "COMBAT/DUNGEON",
                                  .loots = {ThingOf(GameGemCurrency, 1)},
                                  .rewards = {ThingOf(GameGoldCurrency, 500)},
                                  .beaten = "SETUP/REWARDS"};
    }
    bool Back() override { return false; }
    bool EnterEdit() override { return false; }
};

TEST_F(ModesTest, WhereAllAreBeatenNobodyIsSentIntoAFight)
{
    ASSERT_TRUE(EnterCity());
    GameUI::SwitchWhenIdle("RandomDungeonSetup", std::make_shared<Beaten>());
    ASSERT_TRUE(Wait("the place", [] { return Shows("RandomDungeonSetup"); }));
    Run(1);
    const auto* screen = Object::Find("screen_combatsetup")->Get<GameScreenCombatSetupBase>();
    ASSERT_EQ(screen->rewardItemRoot->Records().size(), 2u);
    EXPECT_EQ(screen->rewardItemRoot->Records().front().thing, GameGoldCurrency) << "sure ones come first";
    EXPECT_FALSE(CanPress("btnEnterBattle"));
    EXPECT_TRUE(Press("btnPromptCleared"));
}

// ---- defences

DefenderInfo s_fortress;
const DefenceRules fortress{
    .plan =
        [](const std::string&) {
            return BattlePlan{
                .mode = BATTLE_MODE_GUINNESS_CHALLENGE,
                .team = BattleTeam_None,
                .slots = 2,
                .mayFight = [](UnitKind kind, std::string_view id) { return kind != UnitKind::Tower && id != "HC002"; }};
        },
    .load = [](const std::string&) { return s_fortress; },
    .suggest = [](const std::string&) { return DefenderInfo{.heros = {{.id = "HC001", .row = 2, .column = 0}}}; },
    .save = [](std::string place, DefenderInfo defenders) -> Task<bool> {
        s_fortress = defenders;
        co_return place == "fortress1";
    }};
BattleWay OnToTheFortress(const Battle&, const MsgCombatEndRsp&)
{
    return {.to = ContextNodeType::HeroTemple,
            .isAlways = true,
            .then = ContextNodeType::DefendDeploy,
            .with = {key::Defence = BATTLE_MODE_GUINNESS_CHALLENGE, key::DefendedPlace = std::string("fortress1")}};
}
const BattleModeFeature sieges{BATTLE_MODE_GUINNESS_CHALLENGE, {.defence = &fortress, .way = &OnToTheFortress}};

TEST_F(ModesTest, AFortressHasDefendersOfItsOwn)
{
    s_fortress = {.heros = {{.id = "HC001", .row = 2, .column = 0}}};
    server.With("player", [](practice::Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().towerBlueprints = {{.type = "Watchtower", .star = 1, .level = 5, .colorRank = 1}};
        player.Change<MSG_TUTORIAL_LESSON_UPDATE>().lessonList.push_back(
            {.lessonName = "TowerUnlock", .lessonComplete = true, .lessonEnabled = true});
    });
    ASSERT_TRUE(EnterCity());
    const std::size_t inArena = PlayerMgr::GetLocalPlayer()->defInfo.heros.size();
    EXPECT_TRUE(FortressEditTeamSnapshot().HasTowers());
    ASSERT_TRUE(SwitchIn(ContextNodeType::DefendDeploy,
                         {key::Defence = BATTLE_MODE_GUINNESS_CHALLENGE, key::DefendedPlace = std::string("fortress1")}));
    ASSERT_TRUE(Reach("DefenderDeploy"));
    EXPECT_EQ(CombatObjMgr::GetAllArmies().size(), 1u);
    EXPECT_FALSE(CanPress("CombatTest"));
    FortressEditTeamSnapshot team;
    EXPECT_FALSE(team.HeroSelected("HC002")) << "he stands elsewhere";
    EXPECT_TRUE(team.HeroSelected("HC003"));
    EXPECT_FALSE(team.HeroSelected("HC004")) << "there is no room";
    const auto towers = team.GetAuxiliaryList(TOWER);
    EXPECT_FALSE(towers.empty());
    EXPECT_TRUE(std::ranges::all_of(towers, &UIAuxiliaryItemBaseInfo::invalid)) << "there is no room for any";
    EXPECT_TRUE(team.TurnForward());
    ASSERT_TRUE(Reach("DefenderDeploy"));
    ASSERT_TRUE(Press("CombatStart"));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(s_fortress.heros.size(), 2u);
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->defInfo.heros.size(), inArena);
}

TEST_F(ModesTest, AReportLeadsToAPlaceThatWasntOnTheWay)
{
    s_fortress = {};
    ASSERT_TRUE(EnterCity());
    Battle::Enter().mode = &ModeOf(BATTLE_MODE_GUINNESS_CHALLENGE);
    CombatMgr::Instance().ShowReport({.result = CombatResult_Victory});
    ASSERT_TRUE(Reach("CombatReport"));
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("DefenderDeploy")) << "who has taken it defends it";
    EXPECT_EQ(Battle::Current().place, "fortress1");
    Run(8);
    EXPECT_EQ(CombatObjMgr::GetAllArmies().size(), 1u);
    ASSERT_TRUE(Press("ExitDeploy"));
    ASSERT_TRUE(Press("Cancel")) << "nobody would hold it";
    ASSERT_TRUE(Press("CombatStart"));
    ASSERT_TRUE(Reach("HeroCouncil"));
    SwitchOut();
    ASSERT_TRUE(Reach("Manor"));
}

TEST_F(ModesTest, ATeamOfLentHeroes)
{
    ASSERT_TRUE(EnterCity());
    BattleEditTeamBasicSnapshot team({.mode = BATTLE_MODE_TOURNAMENT,
                                      .team = BattleTeam_None,
                                      .slots = 10,
                                      .least = 2,
                                      .ifEmpty = "ERROR/CAMPAIGN_NO_COMMANDER",
                                      .heroes = [] { return Lent(12); },
                                      .mayFight = [](UnitKind, std::string_view id) { return id != "HC012"; },
                                      .send = [](std::string_view) {}});
    EXPECT_EQ(team.GetReserveHeros().size(), 12u);
    EXPECT_EQ(team.GetReserveHeros().back().id, "HC012") << "whoever is barred comes last";
    EXPECT_TRUE(team.HeroSelected("HC010"));
    EXPECT_FALSE(team.TurnForward()) << "two at least";
    for (const MemHero& hero : Lent(12))
        if (hero.id != "HC010") team.HeroSelected(std::string(hero.id));
    EXPECT_EQ(team.GetSelectedHeros().size(), 10u);
    EXPECT_TRUE(team.TurnForward());
}

// ---- guided navigation

TEST_F(ModesTest, AFightThatWasChosenFromAListLeadsBackThere)
{
    const std::int64_t id = FightOnce();
    ASSERT_TRUE(SwitchTo(ContextNodeType::Manor));
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    int revenges = 0;
    const auto fight = std::make_shared<UIReplayInfo>();
    fight->revengeCallback = [&] { ++revenges; };
    CombatMgr::Instance().RequestCombatReplay(id, RM_HistoryReplay, fight, true);
    ASSERT_TRUE(Wait("the replay", [] { return Battle::Current().isReplay && Shows("CombatNew"); }, 30));
    EXPECT_TRUE(Replays::Revenge());
    EXPECT_EQ(revenges, 1);
    ASSERT_TRUE(Wait("its end", [] { return CombatMgr::Instance().IsIdle(); }, 140));
    ASSERT_TRUE(Replays::Replay());
    ASSERT_TRUE(Wait("the replay again", [] { return !CombatMgr::Instance().IsIdle() && Shows("CombatNew"); }, 30));
    CombatMgr::Instance().Leave();
    ASSERT_TRUE(Reach("Hero"));
}

TEST_F(ModesTest, AFightIsSharedFromItsReplayWhichLeadsOnLikeItsReport)
{
    auto onward = BattleModeFeature::Of(BATTLE_MODE_CAMPAIGN);
    onward.way = [](const Battle&, const MsgCombatEndRsp& end) {
        return BattleWay{.to = end.result == CombatResult_Victory ? ContextNodeType::HeroTemple : ContextNodeType::Manor,
                         .isAlways = true};
    };
    const auto usual = BattleModeFeature::Exchange(BATTLE_MODE_CAMPAIGN, onward);
    const Guard back = [&] { BattleModeFeature::Exchange(BATTLE_MODE_CAMPAIGN, usual); };
    ASSERT_TRUE(BeginFight());
    ASSERT_TRUE(Wait("the report", [] { return Shows("CombatReport"); }, 130));
    ASSERT_TRUE(Press("ReportStats"));
    ASSERT_TRUE(Press("ReportReplay"));
    ASSERT_TRUE(Wait("the replay", [] { return Battle::Current().isReplay && Shows("CombatNew"); }, 30));
    ASSERT_TRUE(Wait("its end", [] { return CombatMgr::Instance().IsIdle(); }, 140));
    ASSERT_TRUE(Press("btnShare"));
    EXPECT_TRUE(Wait("the question", [] { return GameUI::IsDialogOpened("ReplayShare"); }));
    ASSERT_TRUE(Press("buttonClose"));
    ASSERT_TRUE(Press("btnReplay"));
    ASSERT_TRUE(Wait("the replay again", [] { return !CombatMgr::Instance().IsIdle() && Shows("CombatNew"); }, 30));
    ASSERT_TRUE(Wait("its end", [] { return CombatMgr::Instance().IsIdle(); }, 140));
    ASSERT_TRUE(Press("btnLeave"));
    ASSERT_TRUE(Reach("HeroCouncil"));
}

bool s_isOnAir = false;
TEST_F(ModesTest, SomebodyElseSaysWhenAReplayBegins)
{
    const Outcome<Answer> answer = Send<MSG_COMBAT_REPLAY_REQ>({.battleId = FightOnce(), .replayMode = RM_InstantReplay});
    ASSERT_TRUE(Wait("the log", [&] { return answer.IsDone(); }));
    CombatMgr::Instance().HandleLoadReplay(answer.Get().Get<MSG_COMBAT_REPLAY_RSP>(),
                                           {.screen = "Campaign", .mayBegin = [] { return s_isOnAir; }});
    ASSERT_TRUE(Wait("the armies", [] { return HitPoints().size() >= 4; }, 30));
    const auto whole = HitPoints();
    Run(20);
    EXPECT_EQ(HitPoints(), whole);
    EXPECT_EQ(GameUI::CurrentScreen(), "Campaign");
    s_isOnAir = true;
    ASSERT_TRUE(Wait("blows", [&] { return HitPoints() != whole; }, 60));
}

TEST_F(ModesTest, ASecondFightBeginsAnew)
{
    ASSERT_TRUE(EnterCity());
    CombatMgr& battles = CombatMgr::Instance();
    battles.StartDebugBattle("battle/Trial"); // one follows the other there
    for (int time = 1; time <= 2; ++time) {
        ASSERT_TRUE(Wait("the fight", [&] { return battles.IsInCombat(); }, 30)) << time;
        Run(3);
        EXPECT_GT(EnergyMgr::Of(TEAM_ENEMY).CurrentEnergy() + EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy(), 0) << time;
        ASSERT_TRUE(Wait("its end", [&] { return !battles.IsInCombat(); }, 130)) << time;
    }
    SpellAbilityBot::Create(-1).InitSpell("Spell_Hail", 6);
    BattleWork::ResetAll();
    EXPECT_FALSE(SpellAbilityBot::Current());
}

} // namespace
} // namespace kelmor
