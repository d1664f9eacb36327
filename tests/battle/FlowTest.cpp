#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/Plan.h"
#include "battle/Post.h"
#include "battle/flow/BattleMgr.h"
#include "battle/flow/Replays.h"
#include "collection/heroes/HeroMgr.h"
#include "core/Happenings.h"
#include "core/Nodes.h"
#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/Guard.h"
#include "engine/Numbers.h"
#include "net/PlayerMessage.h"
#include "net/Send.h"
#include "player/PlayerMgr.h"
#include "proto/player.pb.h"
#include "server/Battles.h"
#include "support/TestVoice.h"
#include "tests/battle/AbilityField.h"
#include "tests/battle/FieldTest.h"
#include "ui/GameUI.h"

#include <cmath>

namespace kelmor
{
namespace
{
using namespace proto;

// ---- rules of victory

struct RuleTest : AbilityField
{
    // The numbers of living and fallen armies on each side.
    struct Side
    {
        int standing, fallen;
    };
    static void Line(proto::Team team, Side side, bool isLedByBoss = false)
    {
        for (int i = 0; i < side.standing + side.fallen; ++i) {
            Fighter& fighter = Place(team, i, 0);
            fighter.IsBoss = isLedByBoss && i == 0;
            if (i >= side.standing) Post::Die(fighter.ICO_Id);
        }
    }
};

TEST_F(RuleTest, EachModeHasItsOwnVictory)
{
    struct Case
    {
        BattleMode mode;
        Side friends, enemies;
        bool isTimeOut;
        CombatResult result;
        int score = 0;
    };
    constexpr auto kGoesOn = CombatResult_Unknown, kVictory = CombatResult_Victory, kDefeat = CombatResult_Defeat;
    for (const Case& one : std::initializer_list<Case>{
             {BATTLE_MODE_CAMPAIGN, {1, 0}, {1, 0}, false, kGoesOn},
             {BATTLE_MODE_CAMPAIGN, {3, 0}, {0, 3}, false, kVictory, 90},
             {BATTLE_MODE_CAMPAIGN, {2, 1}, {0, 3}, false, kVictory, 70},
             {BATTLE_MODE_CAMPAIGN, {1, 2}, {0, 3}, false, kVictory, 40},
             {BATTLE_MODE_CAMPAIGN, {0, 1}, {0, 1}, false, kDefeat},
             {BATTLE_MODE_CAMPAIGN, {2, 0}, {2, 0}, true, kDefeat},
             {BATTLE_MODE_CAMPAIGN, {2, 1}, {1, 0}, true, kVictory, 70},
             {BATTLE_MODE_CRUSADER, {3, 0}, {1, 2}, true, kDefeat},
             {BATTLE_MODE_SIEGE, {1, 0}, {3, 1}, true, kVictory, 90}, // fewer have fallen
             {BATTLE_MODE_SIEGE, {3, 0}, {1, 0}, true, kDefeat},
             {BATTLE_MODE_DUNGEON, {1, 0}, {0, 1}, false, kVictory, 90}, // its realm has no leader
             {BATTLE_MODE_TUTORIAL, {1, 0}, {0, 1}, true, kGoesOn},
         }) {
        Begin();
        Battle::Current().mode = &ModeOf(one.mode);
        Line(TEAM_FRIEND, one.friends);
        Line(TEAM_ENEMY, one.enemies);
        Run(0.1);
        BattleMgr::Begin();
        BattleMgr::Update(one.isTimeOut);
        EXPECT_EQ(BattleMgr::Result(), one.result) << EnumName(one.mode);
        EXPECT_EQ(BattleMgr::Score(), one.score) << EnumName(one.mode);
    }
}

TEST_F(RuleTest, ABossFightEndsWithItsBoss)
{
    Battle::Current().mode = &ModeOf(BATTLE_MODE_ALLIANCE_CAMPAIGN);
    Line(TEAM_FRIEND, {1, 0});
    Line(TEAM_ENEMY, {3, 0}, true);
    BattleMgr::Begin();
    BattleMgr::Update(false);
    EXPECT_FALSE(BattleMgr::IsComplete());
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->IsBoss) Post::Die(army->ICO_Id);
    Run(0.1);
    BattleMgr::Update(false);
    EXPECT_EQ(BattleMgr::Result(), CombatResult_Victory);
    BattleMgr::SetRetreat();
    EXPECT_EQ(BattleMgr::Result(), CombatResult_Retreat) << "the player's last word counts";
    EXPECT_EQ(BattleMgr::Score(), 0);
}

TEST(ResultTest, RewardsOfOneCurrencyAreOne)
{
    MsgCombatEndRsp result;
    for (const auto& [thing, count] : {std::pair{GameGoldCurrency, 100},
                                       {GameGemCurrency, 5},
                                       {GameGoldCurrency, 50},
                                       {GameAbilityCurrency, 20},
                                       {GameGemCurrency, 7},
                                       {GameAbilityCurrency, 5}})
        result.rewards.push_back({.thing = thing, .count = count});
    CombatMgr::ConsolidateRewards(result);
    std::vector<int> counts;
    for (const GameThingInfo& reward : result.rewards) counts.push_back(reward.count);
    EXPECT_EQ(counts, (std::vector{150, 5, 25, 7}));
}

// ---- from the entry to the way back

struct FlowTest : FieldTest
{
    static constexpr char kScene[] = "battle/Meadows";

    static std::map<int, int> HitPoints()
    {
        std::map<int, int> left;
        for (const Army* army : CombatObjMgr::GetAllArmies()) left[army->ICO_Id] = army->Health();
        return left;
    }
};

struct SleepySystem : DeviceActions
{
    SleepySystem() { Device::SetActions(this); }
    ~SleepySystem() override { Device::SetActions(nullptr); }
    void KeepAwake(bool awake) override { isKeptAwake = awake; }
    bool isKeptAwake = false;
};

TEST_F(FlowTest, AStoredBattleEndsWithTheSameSurvivors)
{
    const SleepySystem system;
    ASSERT_TRUE(BeginFight());
    EXPECT_TRUE(system.isKeptAwake);
    ASSERT_TRUE(Wait("the report", [] { return Shows("CombatReport"); }, 130));
    EXPECT_FALSE(system.isKeptAwake);
    const std::map<int, int> survivors = HitPoints();
    ASSERT_GE(survivors.size(), 2u);
    ASSERT_TRUE(Press("Who did what"));
    ASSERT_TRUE(Press("Watch again"));
    ASSERT_TRUE(Wait("the replay", [] { return Battle::Current().isReplay; }));
    std::map<int, int> seen;
    bool wasKeptAwake = false;
    const auto isInPicture = [](const Army* army) {
        const Vec3 place = Camera::Main()->WorldToViewport(army->Position());
        return army->IsAlive() && place.z > 0 && std::abs(place.x - 0.5f) < 0.4f && std::abs(place.y - 0.5f) < 0.4f;
    };
    ASSERT_TRUE(Wait(
        "its end",
        [&] {
            wasKeptAwake |= system.isKeptAwake;
            if (auto now = HitPoints(); !now.empty()) seen = std::move(now);
            return !seen.empty() && CombatMgr::Instance().IsIdle();
        },
        140));
    EXPECT_TRUE(wasKeptAwake && !system.isKeptAwake);
    EXPECT_EQ(seen, survivors);
    EXPECT_TRUE(std::ranges::any_of(CombatObjMgr::GetAllArmies(), isInPicture)) << "the winners";
    EXPECT_EQ(server.Count(MSG_COMBAT_END_REQ), 1) << "nothing new has happened";
    ASSERT_TRUE(Press("Leave"));
    ASSERT_TRUE(Reach("Campaign"));
}

TEST_F(FlowTest, TheSameFightCanBeFoughtAgain)
{
    ASSERT_TRUE(BeginFight());
    const std::string node = Battle::Current().campaign;
    ASSERT_TRUE(Wait("the report", [] { return Shows("CombatReport"); }, 130));
    ASSERT_TRUE(Press("Fight again"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    EXPECT_EQ(Battle::Current().campaign, node);
    CombatMgr::Instance().AbortDeploy();
    ASSERT_TRUE(Reach("BattlePveEditTeam")) << "where somebody else may be chosen";
}

TEST_F(FlowTest, OnlyAVictoryFulfilsTasks)
{
    ASSERT_TRUE(BeginFight());
    static int s_deeds;
    s_deeds = 0;
    OnHappened(GAME_EVENT_TYPE_CAMPAIGN).Add([](const Happening&) { ++s_deeds; });
    ASSERT_TRUE(Wait("the report", [] { return Shows("CombatReport"); }, 130));
    EXPECT_EQ(s_deeds, 1);
    ASSERT_TRUE(Press("Fight again"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }));
    CombatMgr::Instance().Retreat();
    ASSERT_TRUE(Wait("the report", [] { return Shows("CombatReport"); }, 30));
    EXPECT_EQ(s_deeds, 1);
}

TEST_F(FlowTest, ABattleThatWasCutOffIsToldWithTheNextStart)
{
    ASSERT_TRUE(BeginFight());
    const auto standing = [](proto::Team team) {
        return static_cast<int>(std::ranges::count_if(
            CombatObjMgr::GetAllArmies(), [team](const Army* army) { return army->ICO_Team == team && army->IsAlive(); }));
    };
    const int enemies = standing(TEAM_ENEMY);
    ASSERT_TRUE(Wait("the first to fall", [&] { return standing(TEAM_ENEMY) < enemies; }, 120));
    const MsgPlayerDataReq question = PlayerMessage::PlayerDataQuestion(0);
    ASSERT_TRUE(question.incompleteBattle.Has());
    EXPECT_EQ(question.incompleteBattle->battleId, Battle::Current().id);
    EXPECT_EQ(question.incompleteBattle->aliveHero, standing(TEAM_FRIEND));
    EXPECT_EQ(question.incompleteBattle->oppoAliveHero, enemies - 1);
    ASSERT_TRUE(Wait("the report", [] { return Shows("CombatReport"); }, 130));
    EXPECT_FALSE(PlayerMessage::PlayerDataQuestion(0).incompleteBattle.Has()) << "the server knows how it went";
}

TEST_F(FlowTest, OfTwoBattlesTheLaterOneIsFought)
{
    ASSERT_TRUE(EnterCity());
    for (const std::int64_t id : {1, 2, 3}) {
        MsgCombatInitRsp battle{.battleId = id, .mode = BATTLE_MODE_CAMPAIGN, .scene = kScene};
        CombatMgr::Instance().HandleLoadBattle(battle);
    }
    ASSERT_TRUE(Wait("the field", [] { return CombatMgr::Instance().IsInDeploy() && Battle::Current().id == 3; }, 30));
}

TEST_F(FlowTest, TheAbilityOfAChallengeIsForThePlayersOwn)
{
    ASSERT_TRUE(EnterCity());
    MsgCombatInitRsp battle{.battleId = 1,
                            .mode = BATTLE_MODE_GUINNESS_CHALLENGE,
                            .playerHeroes = {NewHero("HC001", 1)},
                            .scene = kScene,
                            .configuredHeros = practice::EnemiesOf("C1_E1", CampaignDifficultyNormal),
                            .guinnessAbility = "SteadyGlow"};
    CombatMgr::Instance().HandleLoadBattle(battle);
    ASSERT_TRUE(Wait("the field", [] { return CombatMgr::Instance().IsInDeploy(); }, 30));
    ASSERT_GT(CombatObjMgr::GetAllArmies().size(), 1u);
    for (const Army* army : CombatObjMgr::GetAllArmies())
        EXPECT_EQ(static_cast<bool>(army->abilities[AS_Guinness]), army->ICO_Team == TEAM_FRIEND) << army->ICO_HeroId();
}

TEST_F(FlowTest, ASceneWithArmiesOfItsOwnIsFoughtWithoutTheServerAgainAndAgain)
{
    ASSERT_TRUE(EnterCity());
    CombatMgr& battles = CombatMgr::Instance();
    battles.StartDebugBattle("battle/Trial");
    for (int time = 1; time <= 2; ++time) {
        ASSERT_TRUE(Wait("the fight", [&] { return battles.IsInCombat(); }, 30)) << time;
        EXPECT_EQ(CombatObjMgr::GetAllArmies().size(), 4u);
        ASSERT_TRUE(Wait("its end", [&] { return !battles.IsInCombat(); }, 130)) << time;
    }
    EXPECT_EQ(server.Count(MSG_COMBAT_START_REQ) + server.Count(MSG_COMBAT_END_REQ), 0);
    EXPECT_FALSE(PlayerMessage::PlayerDataQuestion(0).incompleteBattle.Has());
}

TEST_F(FlowTest, WithoutAFieldThePlayerIsLedBack)
{
    ASSERT_TRUE(EnterCity());
    for (const char* scene : {"", "battle/Nowhere", "../texts/English"}) {
        MsgCombatInitRsp battle{.battleId = 1, .mode = BATTLE_MODE_CAMPAIGN, .scene = scene};
        CombatMgr::Instance().HandleLoadBattle(battle);
        ASSERT_TRUE(Wait("the end", [] { return CombatMgr::Instance().IsIdle(); }, 30)) << scene;
        ASSERT_TRUE(Reach("Manor")) << scene;
    }
}

TEST_F(FlowTest, AReplayLeadsBackToItsListWithAndWithoutAField)
{
    ASSERT_TRUE(EnterCity());
    CombatMgr& battles = CombatMgr::Instance();
    for (const std::string scene : {kScene, "battle/Nowhere"}) {
        ASSERT_TRUE(SwitchIn(ContextNodeType::Mail)); // a place that can be entered from anywhere
        ASSERT_TRUE(Reach("Mail"));
        MsgCombatReplayRsp replay{.battleId = 1, .replayMode = RM_InstantReplay};
        replay.replayData.Make().header =
            MsgCombatCommandSetHeader{.battleId = 1, .mode = BATTLE_MODE_CAMPAIGN, .scene = scene};
        battles.HandleLoadReplay(replay, {.leadsBack = true});
        if (scene == kScene) {
            ASSERT_TRUE(Wait("the field", [] { return GameUI::CurrentScreen() == "CombatNew"; }, 30));
            battles.Leave();
        }
        ASSERT_TRUE(Wait("the end", [&] { return battles.IsIdle(); }, 30)) << scene;
        ASSERT_TRUE(Reach("Mail")) << scene;
        PressKey(Key::Back);
        ASSERT_TRUE(Reach("Manor")) << scene;
    }
}

// One weak enemy, and no rewards.
ErrorCode BeginSomewhere(practice::Player&, const MsgCombatInitReq&, MsgCombatInitRsp& battle)
{
    battle.scene = FlowTest::kScene;
    battle.configuredHeros = practice::EnemiesOf("C1_E1", CampaignDifficultyNormal);
    battle.configuredHeros.resize(1);
    battle.configuredHeros[0].maxHp = 1;
    return NONE;
}

TEST_F(FlowTest, AModeNeedsOnlyAnEnemyToEndAndLeadBack)
{
    constexpr BattleMode kMode = BATTLE_MODE_EVENT;
    const practice::BattleRules usual = practice::BattleKind::Exchange(
        {.mode = kMode,
         .team = BattleTeam_Campaign,
         .begin = &BeginSomewhere,
         .end = [](practice::Player&, const MsgCombatInitRsp&, const MsgCombatEndReq&, MsgCombatEndRsp&) {}});
    const Guard back = [&] { practice::BattleKind::Exchange(usual); };
    ASSERT_TRUE(EnterCity());
    TeamBaseInfo team;
    for (const auto& hero : PlayerMgr::GetLocalPlayer()->Get<HeroMgr>().ReadyHeroes())
        team.heroes.push_back({.HeroId = hero->info.id});
    CombatMgr& battles = CombatMgr::Instance();
    ASSERT_TRUE(StartBattle({.mode = kMode,
                             .team = BattleTeam_Campaign,
                             .send = [](std::string_view) { Send<MSG_COMBAT_INIT_REQ>({.mode = kMode}); }},
                            team));
    ASSERT_TRUE(Wait("the armies", [&] { return battles.IsInDeploy(); }, 30));
    EXPECT_EQ(Battle::Current().mode->mode, kMode);
    battles.FinishDeploy();
    ASSERT_TRUE(Wait("the report", [&] { return Shows("CombatReport"); }, 140));
    EXPECT_EQ(battles.Result().result, CombatResult_Victory);
    battles.Leave();
    EXPECT_TRUE(Wait("the way back", [&] { return battles.IsIdle() && Shows("Manor"); }, 30));
}

} // namespace
} // namespace kelmor
