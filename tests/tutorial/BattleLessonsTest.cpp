#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/army/Army.h"
#include "battle/deploy/DeployMgr.h"
#include "tests/battle/FieldTest.h"
#include "tutorial/TutorialMgr.h"

namespace kelmor
{
namespace
{

struct BattleLessonsTest : FieldTest
{
    // Updates the action as a lesson does in each frame. Returns whether it is complete.
    static bool Step(TutorialAction& action)
    {
        if (!action.IsComplete()) action.UpdateAction();
        return action.IsComplete();
    }
    static TutorialAction& Begin(const char* name)
    {
        TutorialAction& action =
            *TutorialMgr::Instance().CreateAction(name, Object::Make(name, &TutorialMgr::Instance().GetObject()));
        action.Execute();
        return action;
    }
};

TEST_F(BattleLessonsTest, OneArmyGoesToOneCellUntilTheFightBegins)
{
    ASSERT_TRUE(EnterField());
    TutorialAction& drag = Begin("HarlBeforeTilo");
    const auto isShown = [&] { return !Step(drag) && DeployMgr::mayStandAt; };
    ASSERT_TRUE(Wait("the way to be shown", isShown));
    for (const Army* army : CombatObjMgr::GetAllArmies())
        EXPECT_EQ(DeployMgr::armySelectPreHandler(*army), army->ICO_HeroId() == "HC001") << army->ICO_HeroId();
    EXPECT_TRUE(DeployMgr::mayStandAt({0, 1}));
    EXPECT_FALSE(DeployMgr::mayStandAt({0, 0}));
    ASSERT_TRUE(Press("Begin")); // all the same
    ASSERT_TRUE(Wait("its end", [&] { return Step(drag); }));
    EXPECT_FALSE(DeployMgr::armySelectPreHandler);
    EXPECT_FALSE(DeployMgr::mayStandAt);
}

TEST_F(BattleLessonsTest, ALessonSetsUpAFightOfItsOwn)
{
    ASSERT_TRUE(EnterCity());
    const HeardMusic heard;
    TutorialAction& load = Begin("Drill");
    EXPECT_TRUE(TutorialMgr::Instance().LoadingBlock);
    ASSERT_TRUE(Wait("the battle", [&] { return Step(load); }, 20));
    EXPECT_FALSE(TutorialMgr::Instance().LoadingBlock);
    EXPECT_EQ(Battle::Current().mode->mode, proto::BATTLE_MODE_TUTORIAL);
    EXPECT_TRUE(Wait("its music", [&] { return heard.playing == "music_deploy"; }, 20));
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }, 20));
    EXPECT_EQ(CombatObjMgr::GetTeamCount(proto::TEAM_FRIEND), 2);
    EXPECT_GE(EnergyMgr::Of(proto::TEAM_FRIEND).CurrentEnergy(), 20);
    CombatMgr::Instance().Retreat();
    Run(1);
    EXPECT_TRUE(CombatMgr::Instance().IsInCombat()) << "only the lesson ends it";
}

} // namespace
} // namespace kelmor
