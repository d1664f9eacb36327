#include "battle/deploy/Deploying.h"
#include "battle/flow/CombatMgr.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{

struct DeployTest : GameTest
{
    static Vec2 FingerOn(DeployGridPosition cell) { return Vec2(Camera::Main()->WorldToScreen(DeployArea::GridToWorld(cell))); }
    void Pull(DeployGridPosition from, Vec2 to)
    {
        Gestures::Press(0, FingerOn(from), false);
        for (int i = 1; i <= 10; ++i) {
            Gestures::Move(0, glm::mix(FingerOn(from), to, static_cast<float>(i) / 10));
            Engine::Step(1.0 / 60);
        }
        Gestures::Release(0);
        Engine::Step(1.0 / 60);
    }
};

TEST_F(DeployTest, TheFingerPlacesArmies)
{
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Press("buttonBattle"));
    ASSERT_TRUE(Reach("Campaign"));
    ASSERT_TRUE(Press("Fight"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    Run(8); // the camera comes to rest
    const DeployGridPosition front{0, 2}, behind{1, 2}, free{0, 4};
    Army *harl = DeployArea::At(front), *maren = DeployArea::At(behind);
    ASSERT_TRUE(harl && maren);
    EXPECT_EQ(harl->ICO_HeroId(), "HC001") << "fighters stand in front";

    Pull(front, FingerOn(behind));
    EXPECT_EQ(DeployArea::At(behind), harl);
    EXPECT_EQ(DeployArea::At(front), maren) << "both change places";
    Pull(behind, FingerOn(free));
    EXPECT_EQ(DeployArea::At(free), harl);
    Pull(free, FingerOn({0, 12}));
    EXPECT_EQ(DeployArea::At(free), harl) << "beside the field nobody can stand";
    EXPECT_LT(glm::distance(harl->Position(), DeployArea::GridToWorld(free)), 0.01f);

    // The next time they stand where they were left.
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport"; }, 130));
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("Campaign"));
    ASSERT_TRUE(Press("Fight"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    ASSERT_TRUE(DeployArea::At(free));
    EXPECT_EQ(DeployArea::At(free)->ICO_HeroId(), "HC001");
}

} // namespace
} // namespace kelmor
