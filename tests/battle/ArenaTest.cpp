#include "battle/flow/Arena.h"
#include "battle/report/CombatReport.h"
#include "support/EngineTest.h"

#include "SourceFolder.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"

namespace kelmor
{
namespace
{

class ArenaTest : public EngineTest
{
protected:
    ArenaTest()
    {
        SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
        Configuration().LoadGameConfig();
    }
};

TEST_F(ArenaTest, ALogGivesTheSameHitPointsAtAnyFrameRateAndWithoutFrames)
{
    const Arena arena{.friends = {"HC001", "HC003", "HC004"}, .enemies = {"HC002", "HC005"}, .seed = 7};
    const Fight fight = arena.Run();
    EXPECT_EQ(fight.winner, proto::TEAM_FRIEND);
    EXPECT_GT(fight.seconds, 4);
    EXPECT_EQ(fight.left.size(), 5u);
    EXPECT_EQ(Replay(fight.log, 1.0 / 10).left, fight.left);
    EXPECT_EQ(Replay(fight.log, 1.0 / 60).left, fight.left);
    EXPECT_EQ(Fold(fight.log).left, fight.left);
    EXPECT_GT(GetStatsOfLog(fight.log).playerHeroes.front().energyCount, 0);
    EXPECT_EQ(arena.Run().left, fight.left) << "the same seed gives the same fight";
    EXPECT_EQ(Count(LogKind::Error), 0);
}

} // namespace
} // namespace kelmor
