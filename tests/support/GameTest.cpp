#include "support/GameTest.h"
#include "SourceFolder.h"

#include "app/Launch.h"
#include "app/OnlyTap.h"
#include "config/Session.h"
#include "core/LevelMgr.h"
#include "engine/Preferences.h"
#include "proto/system.pb.h"
#include "server/Time.h"
#include "ui/GameUI.h"

#include <fmt/format.h>

namespace kelmor
{

GameTest::GameTest()
{
    server.With("player", [](practice::Player& player) {
        for (auto& building : player.Change<practice::MSG_MANOR_ENTER_RSP>().buildings) building.isLock = false;
    });
}
GameTest::~GameTest()
{
    for (const LogEntry& entry : log)
        if (entry.kind == LogKind::Exception || entry.text.find(", which has opened it") != entry.text.npos)
            ADD_FAILURE() << entry.text;
    SessionBase::DropAll();
    practice::s_saidTime = 0; // a test may have set the server's time
}

void GameTest::ServerSays(const std::string& line)
{
    fmt::print(stderr, "server: {}\n", line);
    if (line.find(" failed: ") != line.npos) ADD_FAILURE() << line; // a handler has thrown; the player is only refused
}

void GameTest::Close()
{
    Engine::Begin();
    SessionBase::DropAll();
    ReadAnew();
    m_runs = false;
}

testing::AssertionResult GameTest::EnterCity()
{
    if (m_runs) Close();
    m_runs = true;
    settings.emplace("TutorialEnabled", "false"); // tests of the tutorial set it themselves
    Install({.game = SourceFolder("data"), .kept = folder.path + "/device", .settings = server.ClientSettings(settings)});
    Preferences::SetInt("SlideShowPlayed", 1);
    Launch();
    return Reach("Manor");
}

testing::AssertionResult GameTest::Press(const std::string& name)
{
    constexpr int kTries = 4;
    for (int i = 1;; ++i) {
        Run(0.4);
        const testing::AssertionResult isPressed = PlayTest::Press(name);
        if (isPressed || i == kTries) return isPressed;
        for (int frame = 0; frame < 30; ++frame) { // a message may be shown first
            TapOnlyButton();
            Frame();
        }
    }
}

testing::AssertionResult GameTest::Reach(const std::string& screen)
{
    const auto isThere = [&] {
        const bool isHere = GameUI::CurrentScreen() == screen && GameUI::IsIdle() && LevelMgr::Instance().IsFinished();
        if (!isHere) TapOnlyButton(); // on the wanted screen, the tap could leave it
        return isHere;
    };
    return Wait(screen.c_str(), isThere, 60);
}

bool GameTest::Shows(const std::string& screen) { return GameUI::CurrentScreen() == screen && GameUI::IsIdle(); }

testing::AssertionResult GameTest::TakeSteps(std::initializer_list<Step> steps)
{
    for (const Step& step : steps) {
        if (const auto pressed = Press(step.press); !pressed) return pressed;
        if (!step.reach) continue;
        if (const auto reached = Reach(step.reach); !reached) return reached;
    }
    return testing::AssertionSuccess();
}

testing::AssertionResult GameTest::Do(std::initializer_list<const char*> taps)
{
    for (const char* tap : taps)
        if (const auto pressed = Press(tap); !pressed) return pressed;
    return testing::AssertionSuccess();
}

} // namespace kelmor
