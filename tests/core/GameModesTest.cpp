#include "TestWorlds.h"

#include <gmock/gmock.h>

namespace kelmor
{
namespace
{
using namespace proto;
using testing::ElementsAre;

class GameModesTest : public EngineTest
{
protected:
    GameModesTest()
    {
        AddTestWorlds();
        modes.onGameModeChanged.Add(
            [](const GameMode& before, const GameMode& now) { s_story.push_back(EnumName(before) + " > " + EnumName(now)); });
    }
    void Arrive()
    {
        Frame();
        EXPECT_TRUE(Wait("the world", [] { return LevelMgr::Instance().IsFinished(); }));
        Run(0.1);
    }
    static Callback<> Say(const char* what)
    {
        return [what] { s_story.emplace_back(what); };
    }
    TestHost host;
    GameModes& modes = GameModes::Instance();
};

TEST_F(GameModesTest, ManagersSeeTheNewModeAndTheCallbackWaitsForTheWorld)
{
    EXPECT_FALSE(modes.ChangeGameMode(GAMEMODE_MANOR)); // not logged in yet
    modes.Open();
    EXPECT_TRUE(modes.ChangeGameMode(GAMEMODE_MANOR, Say("dropped")));
    EXPECT_TRUE(modes.ChangeGameMode(GAMEMODE_BATTLE, Say("arrived")));
    EXPECT_TRUE(modes.ChangeGameMode(GAMEMODE_BATTLE, Say("nobody hears this")));
    EXPECT_THAT(Story(), ElementsAre("into GAMEMODE_MANOR", "GAMEMODE_NONE > GAMEMODE_MANOR", "out of GAMEMODE_MANOR",
                                     "into GAMEMODE_BATTLE", "GAMEMODE_MANOR > GAMEMODE_BATTLE"));
    Run(0.1);
    host.idle = false; // a dialog opens while the world is loading
    Arrive();
    EXPECT_THAT(Story(), ElementsAre("Loading normal"));
    host.idle = true;
    Run(0.1);
    EXPECT_THAT(Story(), ElementsAre("arrived"));

    // A replay is a battle entered anew.
    EXPECT_TRUE(modes.ChangeGameMode(GAMEMODE_REPLAY));
    EXPECT_THAT(Story(), ElementsAre("out of GAMEMODE_BATTLE", "into GAMEMODE_REPLAY", "GAMEMODE_BATTLE > GAMEMODE_REPLAY"));
    modes.ChangeGameMode(GAMEMODE_BATTLE, Say("dropped"));
    modes.ChangeGameMode(GAMEMODE_REPLAY);
    Arrive();
    EXPECT_THAT(Story(), testing::Not(testing::Contains("dropped")));
}

TEST_F(GameModesTest, TheLastWorldsEndIsNotTheNextOnes)
{
    modes.Open();
    modes.ChangeGameMode(GAMEMODE_MANOR);
    Run(0.1);
    host.idle = false;
    Arrive();
    s_askingTime = 1;
    modes.ChangeGameMode(GAMEMODE_SIEGE, Say("arrived"));
    Story();
    host.idle = true;
    Run(0.5);
    EXPECT_THAT(Story(), ElementsAre());
    Run(2);
    EXPECT_THAT(Story(), ElementsAre("Loading normal", "arrived"));
}

TEST_F(GameModesTest, EachModeHasItsSound)
{
    struct Ears final : SoundPlayer
    {
        Ears() { s_current = this; }
        ~Ears() override { s_current = nullptr; }
        void SetSnapShotMode(SnapShotMode mode) override { heard.push_back(mode); }
        std::vector<SnapShotMode> heard;
    } ears;
    modes.Open();
    for (const GameMode mode : {GAMEMODE_MANOR, GAMEMODE_REPLAY, GAMEMODE_CAMPAIGN}) modes.ChangeGameMode(mode);
    EXPECT_THAT(ears.heard, ElementsAre(SnapShotMode::City, SnapShotMode::Combat_Realm, SnapShotMode::City));
}

TEST_F(GameModesTest, NotEveryModeLeadsToEveryOther)
{
    modes.Open();
    const GameMode all[] = {GAMEMODE_MANOR,    GAMEMODE_BATTLE, GAMEMODE_CAMPAIGN,     GAMEMODE_REPLAY,
                            GAMEMODE_CRUSADER, GAMEMODE_SIEGE,  GAMEMODE_ALLIANCE_WAR, GAMEMODE_TV};
    std::string ways;
    for (const GameMode from : all) {
        if (GameModes::Current() != GAMEMODE_NONE) modes.ChangeGameMode(GAMEMODE_MANOR);
        modes.ChangeGameMode(from);
        for (const GameMode to : all) ways += to == from ? '-' : modes.CanChange(to) ? 'x' : '.';
        ways += '\n';
    }
    EXPECT_EQ(ways, "-xxxxxxx\n"
                    "x-xxxxxx\n"
                    "xx-xx..x\n"
                    "xxx-xxxx\n"
                    "xxxx-..x\n"
                    "xx.x.-.x\n"
                    "xx.x..-x\n"
                    "xxxxxxx-\n");
    EXPECT_FALSE(modes.ChangeGameMode(GameMode(9)));
    EXPECT_EQ(log.back().text, "Unexpected game mode 9");
}

TEST_F(GameModesTest, TheLoadingScreenFitsTheWay)
{
    GameModes::Instance();
    const auto load = [&](const char* level, bool show = true) {
        LevelMgr::Instance().LoadLevelAsync(level, {.showLoadingScreen = show});
        Arrive();
    };
    for (const char* level : {"Somewhere", "CutSceneMaster", "Reg00_EpicBattle@SVS", "Cutscene02", "Reg01", "CutSceneMaster"})
        load(level);
    load("Reg00_EpicBattle");
    load("Reg00_EpicBattle");
    load("Cutscene02");
    load("Somewhere", false);
    EXPECT_THAT(Story(), ElementsAre("Loading normal", "Loading TitleScreen", "Loading AfterIntro with army", "Loading normal",
                                     "Loading After2ndCut with army", "Loading TitleScreen", "Loading AfterIntro with army",
                                     "Loading AfterEpicBattle with army", "Loading AfterEpicBattle"));
}

TEST_F(GameModesTest, TheTutorialPutsThePlayerSomewhereItself)
{
    modes.Open();
    modes.TutorialSetScene(GAMEMODE_CAMPAIGN);
    EXPECT_FALSE(modes.IsSetByTutorial());
    host.idle = false;
    modes.TutorialSetScene(GAMEMODE_MANOR);
    EXPECT_FALSE(modes.IsSetByTutorial()); // refused: the city still has to be entered after log-in
    host.idle = true;
    modes.TutorialSetScene(GAMEMODE_MANOR);
    EXPECT_TRUE(modes.IsSetByTutorial());
    EXPECT_EQ(GameModes::Current(), GAMEMODE_MANOR);

    // A scene of its own.
    Arrive();
    Story();
    LevelMgr::Instance().LoadLevelAsync("Cutscene02");
    modes.SetOnChangedCallback(Say("the scene"));
    Arrive();
    EXPECT_THAT(Story(), ElementsAre("Loading normal", "the scene"));
}

} // namespace
} // namespace kelmor
