#include "battle/flow/CombatMgr.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{

struct BattleRoadTest : GameTest
{};

TEST_F(BattleRoadTest, FromTheCityToAFightAndItsReportAndBack)
{
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Press("buttonBattle"));
    ASSERT_TRUE(Reach("Campaign"));
    ASSERT_TRUE(Press("Fight"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport"; }, 130));
    EXPECT_EQ(CombatMgr::Instance().Result().result, proto::CombatResult_Victory);
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("Campaign"));
}

} // namespace
} // namespace kelmor
