#include "SourceFolder.h"
#include "app/Launch.h"
#include "app/OnlyTap.h"
#include "battle/CombatObjMgr.h"
#include "battle/Post.h"
#include "battle/army/Army.h"
#include "battle/flow/CombatMgr.h"
#include "core/Lessons.h"
#include "engine/Preferences.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"
#include "ui/TutorialOverlay.h"

#include <filesystem>
#include <fstream>

// A failing lesson never blocks the player.
namespace kelmor
{
namespace
{
using namespace proto;

// The whole game with one lesson of the test's own.
struct StuckLessonTest : GameTest
{
    void Begin(const std::string& trigger, const std::vector<std::string>& steps,
               std::map<std::string, std::string> sheets = {})
    {
        const std::string game = folder.path + "/game";
        std::filesystem::copy(SourceFolder("data"), game, std::filesystem::copy_options::recursive);
        sheets["TutorialLessonMap"] = "Tab,Lesson Name,Affix,Enabled,BIStep,Pre Lessons,Event Trigger,Event Condition,Follow "
                                      "Lesson,Force End Lessons\nLessonMap,L,,Yes,,," +
                                      trigger + ",,,\n";
        sheets["TutorialLessons"] = "Lesson,Affix,BIStep,Action1,Action2,Action3,Action4,Action5\n";
        for (const std::string& step : steps) sheets["TutorialLessons"] += "L,,," + step + ",,,,\n";
        for (const auto& [name, lines] : sheets) std::ofstream(game + "/sheets/tutorial/" + name + ".csv") << lines;
        settings["TutorialEnabled"] = "true";
        Install({.game = game, .kept = folder.path + "/device", .settings = server.ClientSettings(settings)});
        Preferences::SetInt("SlideShowPlayed", 1);
        Launch();
    }
};

TEST_F(StuckLessonTest, ARefusedFirstBattleLeadsToTheCity)
{
    server.Next({.on = "MSG_COMBAT_INIT_REQ", .refuse = NOT_ENOUGH_FOOD});
    Begin("GameEntry", {"Drill"});
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(StuckLessonTest, AMissingCutSceneLeadsToTheCity)
{
    Begin("GameEntry", {"Intro"}, {{"TutorialActionCutScene", "Tab,Name,Scene Name\nCutScene,Intro,Nowhere\n"}});
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(StuckLessonTest, WordsFollowASceneWithoutAnythingToPlay)
{
    Begin("GameEntry", {"Intro", "Words"},
          {{"TutorialActionCutScene", "Tab,Name,Scene Name\nCutScene,Intro,Empty\n"},
           {"TutorialActionText", "Tab,Name,LocTagText,Text Portrait,Text Position,Sound Action,Wait Tap,Tip Time\n"
                                  "Text,Words,TUTORIAL/HINT,,,,,\n"}});
    ASSERT_TRUE(Wait("the words", [] { return TutorialOverlay::IsSpeaking(); }, 60));
    Run(15); // the player reads slowly
    EXPECT_EQ(GameUI::CurrentScreen(), "Empty");
    EXPECT_TRUE(TutorialOverlay::IsSpeaking());
}

TEST_F(StuckLessonTest, AnAbortedLessonLeadsOutOfItsBattle)
{
    Begin(
        "ManorEntry", {"Drill", "Tap", "ClearCombat", "LoadManor"},
        {{"TutorialRequireButton", "Tab,Name,Button Type,LocTagText,Text Portrait,Text Position,Sound Action,Arrow Direction\n"
                                   "RequireButton,Tap,NoSuchButton,,,,,\n"}});
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Exists() && CombatMgr::Instance().IsInCombat(); }, 60));
    Run(27); // by then the lesson is given up
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_ENEMY && army->IsAlive()) Post::Die(army->ICO_Id);
    EXPECT_TRUE(Wait("the city", [] { return GameUI::CurrentScreen() == "Manor" && GameUI::IsIdle(); }, 5));
}

TEST_F(StuckLessonTest, ALessonWaitsForTheTeamOfANode)
{
    Begin("ManorEntry", {"Team"}, {{"TutorialWaitPveEditTeam", "Tab,Name,Campaign Id\nWaitPveEditTeam,Team,C1_E1_Normal\n"}});
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(TakeSteps({{"buttonBattle", "Campaign"}, {"CampaignFight", "BattlePveEditTeam"}}));
    Run(1);
    EXPECT_TRUE(Lessons::IsDone("L"));
}

} // namespace
} // namespace kelmor
