#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/army/Army.h"
#include "core/Nodes.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/dungeons/DungeonMgr.h"
#include "player/PlayerMgr.h"
#include "tests/battle/FieldTest.h"
#include "ui/GameUI.h"

// The dungeons, from the city's door to the next tier.
namespace kelmor
{
using namespace proto;

namespace
{

class DungeonTest : public FieldTest
{
protected:
    // Somebody who has just opened them.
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
    static bool Shows(const std::string& screen) { return GameUI::CurrentScreen() == screen && GameUI::IsIdle(); }
};

TEST_F(DungeonTest, FromTheCityToTheNextTier)
{
    Open();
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
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the report", [] { return Shows("RolReport"); }, 130));
    const MsgCombatEndRsp result = CombatMgr::Instance().Result();
    EXPECT_EQ(result.result, CombatResult_Victory);
    EXPECT_EQ(result.realmResult->stage, 4);
    EXPECT_EQ(DungeonMgr::Item("goblins")->tier, 2);
    ASSERT_TRUE(Press("ReportConfirm"));
    ASSERT_TRUE(Reach("RolSetup"));
}

} // namespace
} // namespace kelmor
