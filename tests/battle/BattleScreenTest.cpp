#include "battle/ui/UIEnergyGrid.h"
#include "battle/ui/UIHPBar.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

using BattleScreenTest = EngineTest;

TEST_F(BattleScreenTest, AGreatLossIsSeenForAMomentASmallOneIsNot)
{
    auto& bar = Object::Make("bar").Add<UIHPBar>();
    EXPECT_TRUE(bar.SetHP(1000, 1000));
    EXPECT_FALSE(bar.SetHP(1000, 1000));
    bar.SetHP(950, 1000);
    EXPECT_FLOAT_EQ(bar.Trailing(), 0.95f);
    bar.SetHP(600, 1000);
    Run(0.1);
    EXPECT_FLOAT_EQ(bar.Trailing(), 0.95f);
    bar.SetHP(590, 1000); // meanwhile it goes on
    Run(1.3);
    EXPECT_FLOAT_EQ(bar.Trailing(), 0.59f);
}

TEST_F(BattleScreenTest, EnergyStaysWithinItsCells)
{
    auto& grid = Object::Make("grid").Add<UIEnergyGrid>();
    grid.SetTotal(80);
    EXPECT_EQ(grid.Total(), 50);
    grid.SetTotal(20);
    grid.SetCurrent(35);
    EXPECT_EQ(grid.Current(), 20);
    grid.SetCurrent(-3);
    EXPECT_EQ(grid.Current(), 0);
}

} // namespace
} // namespace kelmor
