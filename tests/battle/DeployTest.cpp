#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/deploy/DeployAbilities.h"
#include "battle/deploy/DeployHeroInfoPanel.h"
#include "battle/deploy/DeployMgr.h"
#include "battle/deploy/GamePath.h"
#include "battle/flow/Defences.h"
#include "battle/flow/DeployHelper.h"
#include "battle/team/GameScreenEditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "config/Configurations.h"
#include "config/Deadline.h"
#include "core/Nodes.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIView.h"
#include "platform/Trace.h"
#include "player/PlayerMgr.h"
#include "tests/battle/FieldTest.h"
#include "ui/GameUI.h"

#include <gmock/gmock.h>

namespace kelmor
{
namespace
{
using namespace proto;
using testing::ElementsAre;
using testing::SizeIs;

// ---- what is drawn

TEST(DeployPathTest, DotsRunOnRoundCornersAndLeaveRoomForTheArrow)
{
    const std::vector straight = GamePath::NodesOf(std::array{Vec3(0), Vec3(0, 0, 32)});
    ASSERT_THAT(straight, SizeIs(12));
    EXPECT_FLOAT_EQ(straight.front(), 2.5f);
    EXPECT_FLOAT_EQ(straight[10], 27.5f);
    EXPECT_FLOAT_EQ(straight.back(), 31);
    const std::vector bent = GamePath::NodesOf(std::array{Vec3(0), Vec3(0, 0, 3), Vec3(0, 0, 3), Vec3(20, 0, 3)});
    EXPECT_FLOAT_EQ(bent[1], 5) << "two into the second leg; a leg without length changes nothing";
    EXPECT_NEAR(GamePath::NodesOf(std::array{Vec3(0), Vec3(0.8f, 0, 0)}).front(), 0.08f, 1e-5f);
    EXPECT_THAT(GamePath::NodesOf(std::array{Vec3(1), Vec3(1)}), SizeIs(0));
}

TEST(DeployPathTest, FarShotsFlyHigher)
{
    EXPECT_EQ(GameProjectile::HeightOf(35), 0);
    EXPECT_FLOAT_EQ(GameProjectile::HeightOf(52.5f), 2.5f);
    EXPECT_EQ(GameProjectile::HeightOf(90), 5);
}

// ---- cells from stored data

TEST(DeployHelperTest, NobodySharesACell)
{
    DeployHelper cells;
    cells.Insert(0, {.x = 0, .y = 2}, INFANTRY);
    cells.Insert(1, {.x = 0, .y = 2}, INFANTRY);
    cells.Insert(2, {.x = 0, .y = 2}, ARCHER);
    cells.Insert(3, {.x = -5, .y = 9}, INFANTRY, true);
    cells.Insert(4, {.x = -5, .y = 9}, INFANTRY);
    EXPECT_EQ(cells.GetLocation(0), (DeployGridPosition{0, 2}));
    EXPECT_EQ(cells.GetLocation(1), (DeployGridPosition{0, 3}));
    EXPECT_EQ(cells.GetLocation(2), (DeployGridPosition{1, 2})) << "shooters stand behind";
    EXPECT_EQ(cells.GetLocation(3), (DeployGridPosition{-5, 9})) << "where bosses may stand";
    EXPECT_EQ(cells.GetLocation(4), (DeployGridPosition{0, 1}));
    EXPECT_EQ(cells.GetLocation(7), std::nullopt);
}

// ---- dragging

struct DeployTest : FieldTest
{
    static Vec2 FingerOn(DeployGridPosition cell)
    {
        return Vec2(Camera::Main()->WorldToScreen(DeployArea::GridToWorld(cell) + Vec3(0, 1, 0)));
    }
    static void Carry(DeployGridPosition from, Vec2 to)
    {
        Gestures::Press(0, FingerOn(from), false);
        for (int i = 1; i <= 10; ++i) {
            Gestures::Move(0, glm::mix(FingerOn(from), to, static_cast<float>(i) / 10));
            Engine::Step(1.0 / 60);
        }
    }
    static void Pull(DeployGridPosition from, Vec2 to)
    {
        Carry(from, to);
        Gestures::Release(0);
        Engine::Step(1.0 / 60);
    }
    testing::AssertionResult EnterField()
    {
        const auto entered = FieldTest::EnterField();
        if (entered) Run(8); // until the camera has stopped
        return entered;
    }
};

struct CountedStarts : TraceSink
{
    CountedStarts() : others(std::exchange(s_current, this)) {}
    ~CountedStarts() override { s_current = others; }
    void Trace(std::string_view event, const TraceValues&) override { count += event == "play_starts"; }
    TraceSink* others;
    int count = 0;
};

TEST_F(DeployTest, TheFingerPlacesArmies)
{
    ASSERT_TRUE(EnterField());
    const CountedStarts starts;
    const DeployGridPosition front{0, 2}, behind{1, 2}, free{0, 4};
    Army *harl = DeployArea::At(front), *maren = DeployArea::At(behind);
    ASSERT_TRUE(harl && maren);
    EXPECT_EQ(harl->ICO_HeroId(), "HC001") << "fighters stand in front";

    // The result is shown during the drag, and reverted if the army is moved back.
    Carry(front, FingerOn(behind));
    EXPECT_EQ(DeployArea::At(front), maren);
    EXPECT_EQ(DeployMgr::Current()->Dragged(), harl);
    Object::Find("buttonStart")->Tell(OnClick_);
    EXPECT_TRUE(CombatMgr::Instance().IsInDeploy()) << "not while somebody is in the air";
    EXPECT_EQ(starts.count, 0) << "and it isn't counted";
    Gestures::Move(0, FingerOn({0, 12}));
    Engine::Step(1.0 / 60);
    EXPECT_EQ(DeployArea::At(behind), maren);
    Gestures::Release(0);
    Engine::Step(1.0 / 60);
    EXPECT_EQ(DeployArea::At(front), harl) << "beside the field nobody can stand";

    Pull(front, FingerOn(behind));
    EXPECT_EQ(DeployArea::At(behind), harl);
    EXPECT_EQ(DeployArea::At(front), maren) << "both change places";
    Carry(behind, FingerOn(free));
    Gestures::Press(1, FingerOn({0, 12}), false);
    Gestures::Move(1, FingerOn({0, 14}));
    EXPECT_EQ(DeployArea::At(free), harl) << "a second finger doesn't tear him away";
    Gestures::Release(1);
    EXPECT_EQ(DeployMgr::Current()->Dragged(), harl) << "nor does it put him down";
    Gestures::Release(0);
    Engine::Step(1.0 / 60);
    EXPECT_EQ(DeployArea::At(free), harl);
    EXPECT_LT(glm::distance(harl->Position(), DeployArea::GridToWorld(free)), 0.01f);

    const DeployGridPosition other{1, 4};
    Gestures::Press(1, FingerOn(front), false);
    Gestures::Move(1, FingerOn(front) + Vec2(20, 0));
    Run(1);
    Pull(free, FingerOn(other));
    EXPECT_EQ(DeployArea::At(other), harl) << "while a thumb rests on another army";
    Gestures::Release(1);
    EXPECT_EQ(DeployArea::At(front), maren);
    Pull(other, FingerOn(free));

    Carry(free, FingerOn(other));
    Gestures::Press(1, FingerOn({0, 12}), false);
    Gestures::Release(0);
    for (const DeployGridPosition cell : {front, free}) Gestures::Move(1, FingerOn(cell));
    Engine::Step(1.0 / 60);
    EXPECT_EQ(DeployArea::At(other), harl) << "he doesn't leap to the finger that is left";
    Gestures::Release(1);
    Run(1); // it has moved the camera
    Input::Press(0, FingerOn(other));
    Input::Move(0, FingerOn(front));
    Engine::Step(1.0 / 60);
    EXPECT_EQ(DeployArea::At(front), harl);
    Input::Clear(); // the window loses the focus
    Engine::Step(1.0 / 60);
    EXPECT_EQ(DeployArea::At(other), harl);
    EXPECT_EQ(DeployArea::At(front), maren);
    Pull(other, FingerOn(free));

    // The cells are remembered for the next fight, which begins although a thumb lies on an army.
    Gestures::Press(1, FingerOn(free), false);
    Gestures::Move(1, FingerOn(free) + Vec2(20, 0)); // it rolls
    ASSERT_TRUE(Press("CombatStart"));
    Gestures::Release(1);
    EXPECT_EQ(starts.count, 1);
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport"; }, 130));
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("Campaign"));
    ASSERT_TRUE(Press("Fight"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    ASSERT_TRUE(DeployArea::At(free));
    EXPECT_EQ(DeployArea::At(free)->ICO_HeroId(), "HC001");
}

TEST_F(DeployTest, WhatLiesInTheWayChangesPlaces)
{
    ASSERT_TRUE(EnterField());
    const DeployGridPosition front{0, 2}, blocked{0, 3};
    Army* harl = DeployArea::At(front);
    Object& stump = Object::Make("stump");
    stump.SetPosition(DeployArea::GridToWorld(blocked));
    stump.Add<DeployObstacle>();
    EXPECT_FALSE(DeployArea::IsFree(blocked));
    Pull(front, FingerOn(blocked));
    EXPECT_EQ(DeployArea::At(blocked), harl);
    EXPECT_TRUE(DeployArea::ObstacleAt(front));
}

TEST_F(DeployTest, NeighboursAreHelpedWhereTheyStand)
{
    server.With("player", [](practice::Player& me) {
        MemHero& harl = me.Change<MSG_PLAYER_DATA_RSP>().heroInfo.at(0).heroInfo.Make();
        harl.colorRank = 2; // unlocks the ability
        harl.abilityLevels = {1, 1, 1, -1, -1};
    });
    ASSERT_TRUE(EnterField());
    const DeployGridPosition front{0, 2}, behind{1, 2};
    const Army *harl = DeployArea::At(front), *maren = DeployArea::At(behind);
    const auto helped = [&](const Army* army) { return DeployAbilities::HelpFor(*army).size(); };
    ASSERT_TRUE(harl && harl->GetDeployAbility());
    EXPECT_EQ(helped(maren), 1u) << "she stands behind his shield";
    Pull(behind, FingerOn({2, 4}));
    EXPECT_EQ(helped(maren), 0u);
}

TEST_F(DeployTest, WhoIsTouchedTellsOfHimselfNotWhoIsMoved)
{
    ASSERT_TRUE(EnterField());
    const DeployGridPosition behind{1, 2}, aside{2, 4};
    const Army* maren = DeployArea::At(behind);
    Pull(behind, FingerOn(aside));
    EXPECT_FALSE(DeployMgr::Current()->Selected()) << "the field is what matters";
    EXPECT_TRUE(std::ranges::any_of(DeployMgr::Current()->GetObject().GetAllBelow<GameProjectile>(), [](const auto* line) {
        return line->GetObject().Child("shot")->IsActiveSelf();
    })) << "but whom she will shoot at is seen once";
    Run(0.5);
    Tap(FingerOn(aside));
    EXPECT_EQ(DeployMgr::Current()->Selected(), maren);
    Carry(aside, FingerOn(aside) + Vec2(20, 0)); // the finger rolls
    Gestures::Release(0);
    Engine::Step(1.0 / 60);
    EXPECT_EQ(DeployMgr::Current()->Selected(), maren);
    // A tap on her description doesn't reach the field.
    const auto& panel = *Object::Find("playerHeroInfo")->Get<UIDeployHeroInfoPanel>();
    Run(0.2);
    const UIRoot& root = *UIRoot::Above(panel.GetObject());
    const Box told = UIView::VisibleBox(*panel.back);
    for (int row = 0; row < DeployArea::kRows; ++row)
        EXPECT_LT(FingerOn({0, row}).x, root.ToScreen({told.left, told.Center().y}).x) << "armies can still be dragged";
    Tap(root.ToScreen(told.Center()));
    EXPECT_EQ(DeployMgr::Current()->Selected(), maren);
}

// ---- defences

struct DefenceTest : DeployTest
{
    void Enter()
    {
        EXPECT_TRUE(SwitchIn(ContextNodeType::DefendDeploy));
        EXPECT_TRUE(Reach("DefenderDeploy"));
        Run(8);
    }
    static auto& Team() { return *Object::Find("screen_editteam")->Get<GameScreenBasicEditTeam>()->GetProvider(); }
};

TEST_F(DefenceTest, TheyStandAsTheyWereLeft)
{
    server.With("player", [](practice::Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().towerBlueprints = {{.type = "Watchtower", .star = 1, .level = 5, .colorRank = 1}};
        player.Change<MSG_TUTORIAL_LESSON_UPDATE>().lessonList.push_back(
            {.lessonName = "TowerUnlock", .lessonComplete = true, .lessonEnabled = true});
    });
    ASSERT_TRUE(EnterCity());
    const auto isAsked = [] { return GameUI::CurrentScreen() == "BattleFortressEditTeam" && GameUI::IsIdle(); };
    const auto isInCity = [] { return GameUI::CurrentScreen() == "Manor" && GameUI::IsIdle(); };
    Enter();
    // Without a defence the team screen opens. It can be left without a choice.
    ASSERT_TRUE(Wait("the team", isAsked));
    ASSERT_TRUE(Press("EditTeamBack"));
    ASSERT_TRUE(Wait("the city", isInCity, 30));
    Enter();
    ASSERT_TRUE(Wait("the team", isAsked));
    ASSERT_TRUE(Team().HeroSelected("HC001") && Team().HeroSelected("HC002"));
    ASSERT_TRUE(Press("tabTowers"));
    ASSERT_TRUE(Press("UITowerDeployItem"));
    EXPECT_EQ(Team().DeployTowerId(), "Watchtower");
    ASSERT_TRUE(Press("card")); // the chosen tower: a tap clears the choice
    EXPECT_EQ(Team().DeployTowerId(), "");
    ASSERT_TRUE(Press("UITowerDeployItem"));
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Wait("the field", [] { return GameUI::CurrentScreen() == "DefenderDeploy" && GameUI::IsIdle(); }));
    Run(1);
    const DeployGridPosition first{0, 2}, chosen{1, 4};
    ASSERT_TRUE(DeployArea::At(first));
    EXPECT_GT(DeployArea::GridToWorld(first).z, 0) << "where attackers will meet them";
    const std::string hero(DeployArea::At(first)->ICO_HeroId());
    Pull(first, FingerOn(chosen));
    ASSERT_TRUE(Press("CombatStart"));
    ASSERT_TRUE(Wait("the city", isInCity, 30));
    server.With("player", [&](practice::Player& player) {
        const DefenderInfo& defenders = *player.Get<MSG_PLAYER_DATA_RSP>().defenders;
        EXPECT_EQ(defenders.tower->type, "Watchtower");
        EXPECT_TRUE(defenders.tower->x.Has()) << "it has a place, too";
        const auto& saved = defenders.heros;
        ASSERT_THAT(saved, SizeIs(2));
        EXPECT_EQ(saved[0].column, chosen.x);
        EXPECT_EQ(saved[0].row, chosen.y);
    });
    // Another one joins them without a look at the field.
    ASSERT_TRUE(SwitchIn(ContextNodeType::PvpDefTeam));
    ASSERT_TRUE(Wait("the team", isAsked));
    ASSERT_TRUE(Team().HeroSelected("HC003"));
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Wait("the city", isInCity, 30));
    Enter();
    ASSERT_TRUE(DeployArea::At(chosen));
    EXPECT_EQ(DeployArea::At(chosen)->ICO_HeroId(), hero);
    EXPECT_THAT(CombatObjMgr::GetAllArmies(), SizeIs(4)) << "three heroes and a tower";
    // Without changes there is no question when leaving.
    ASSERT_TRUE(Press("ExitDeploy"));
    ASSERT_TRUE(Wait("the city", isInCity, 30));
}

TEST_F(DefenceTest, WithoutAFieldOfItsOwnADefenceStandsInTheArena)
{
    ASSERT_TRUE(EnterCity());
    Configuration().Load("City Scene=\n", "test");
    CombatMgr::Instance().DeployDefender(BATTLE_MODE_CITY_SIEGE, "");
    ASSERT_TRUE(Wait("the field", [] { return CombatMgr::Instance().IsInDeploy(); }, 30));
    EXPECT_EQ(Battle::Current().scene, "battle/Arena");
}

TEST_F(DefenceTest, ThePlayerTriesThemOutAgainstHimself)
{
    ASSERT_TRUE(EnterCity());
    Enter();
    ASSERT_TRUE(Reach("BattleFortressEditTeam"));
    ASSERT_TRUE(Team().HeroSelected("HC001"));
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Reach("DefenderDeploy"));
    Run(1);
    const DeployGridPosition first{0, 2}, chosen{1, 4};
    Pull(first, FingerOn(chosen));
    const Vec3 place = DeployArea::GridToWorld(chosen);
    Gestures::Press(1, FingerOn(chosen), false);
    ASSERT_TRUE(Press("CombatTest"));
    ASSERT_TRUE(Reach("BattleTestPvpEditTeam"));
    Gestures::Move(1, FingerOn(first));
    Gestures::Release(1);
    EXPECT_TRUE(DeployArea::At(chosen)) << "behind another page, a thumb moves nobody";
    ASSERT_TRUE(Press("EditTeamBack"));
    ASSERT_TRUE(Reach("DefenderDeploy"));
    ASSERT_TRUE(Press("CombatTest"));
    ASSERT_TRUE(Reach("BattleTestPvpEditTeam"));
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    const auto& armies = CombatObjMgr::GetAllArmies();
    const auto enemy = std::ranges::find(armies, TEAM_ENEMY, [](const Army* army) { return army->ICO_Team; });
    ASSERT_NE(enemy, armies.end());
    EXPECT_EQ((*enemy)->ICO_HeroId(), "HC001");
    EXPECT_LT(glm::distance((*enemy)->Position(), place), 0.1f) << "where the attacker was shown him";
    EXPECT_NE(Object::Find("enemyPower")->Get<UILabel>()->GetText(), "Power 0");
    ASSERT_TRUE(Press("CombatStart"));
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReportPvp" && GameUI::IsIdle(); }, 130));
    ASSERT_TRUE(Press("Continue"));

    // The defenders are still on the field, and nothing has been saved.
    ASSERT_TRUE(Reach("DefenderDeploy"));
    Run(8);
    EXPECT_TRUE(DeployArea::At(chosen));
    server.With("player",
                [](practice::Player& player) { EXPECT_TRUE(player.Get<MSG_PLAYER_DATA_RSP>().defenders->heros.empty()); });
    ASSERT_TRUE(Press("ExitDeploy"));
    Run(1);
    ASSERT_TRUE(Press("Leave"));
    ASSERT_TRUE(Reach("Manor"));
    Enter();
    EXPECT_FALSE(DeployArea::At(chosen)) << "he didn't keep them";
}

// The server refuses a defence that comes too late.
const DefenceRules kRefused{.plan = [](const std::string&) { return BattlePlan(); },
                            .load = [](const std::string&) { return DefenderInfo(); },
                            .save = [](std::string, DefenderInfo) -> Task<bool> { co_return false; }};
const BattleModeFeature kHurried{BATTLE_MODE_GUINNESS_CHALLENGE,
                                 {.defence = &kRefused, .deployUntil = [](const Battle&) { return Deadline::After(3); }}};

TEST_F(DefenceTest, WhereTimeIsShortThePlacingEnds)
{
    ASSERT_TRUE(EnterCity());
    Enter();
    ASSERT_TRUE(Reach("BattleFortressEditTeam"));
    ASSERT_TRUE(Team().HeroSelected("HC001"));
    Battle::Current().mode = &ModeOf(BATTLE_MODE_GUINNESS_CHALLENGE);
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Reach("DefenderDeploy"));
    Run(1);
    EXPECT_NE(Object::Find("labelTime")->Get<UILabel>()->GetText(), "");
    Run(3);
    ASSERT_TRUE(Reach("Manor")) << "and nobody is asked";
}

} // namespace
} // namespace kelmor
