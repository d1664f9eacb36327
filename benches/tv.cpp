#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/ServerProcess.h"

#include "app/Launch.h"
#include "app/MainLoop.h"
#include "battle/CombatObjMgr.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "modes/tv/TVMgr.h"
#include "net/KNetworkClient.h"
#include "net/Send.h"
#include "proto/battle.pb.h"
#include "ui/GameUI.h"

#include <algorithm>
#include <chrono>
#include <thread>

using namespace kelmor;
using namespace kelmor::proto;

// A viewer joins a broadcast late, so a battle of ten armies has to catch up.
namespace
{
template <class Test>
bool Wait(Test test, double seconds = 60)
{
    for (const double end = Clock::Real() + seconds; !test() && Clock::Real() < end;) StepFrame(1.0 / 60);
    return test();
}

// Real time, because the server is another process. The waiting time for the next batch is always the same.
double TimeOfAnswer(int channel)
{
    using std::chrono::steady_clock;
    const auto begin = steady_clock::now();
    const Outcome<Answer> asked = Send<MSG_TV_CHANNEL_MATCH_REQ>({.channelId = channel, .isFirstReq = true});
    for (; !asked.IsDone(); std::this_thread::sleep_for(std::chrono::milliseconds(1))) Engine::Step(0.001);
    return std::chrono::duration<double>(steady_clock::now() - begin).count();
}

void MoveClock(const char* seconds)
{
    const auto passed = KNetworkClient::Instance().RequestGm("pass", seconds);
    Wait([&] { return passed.IsDone(); });
}
} // namespace

int main()
{
    const ServerProcess server;
    SetLogLevel(3);
    Install({.game = SourceFolder("data"),
             .kept = server.folder + "/device",
             .settings = server.settings + "\nLogLevel=3\nUserName=practice"});
    Engine::Begin();
    Preferences::SetInt("SlideShowPlayed", 1);
    Launch();
    if (!Wait([] { return GameUI::CurrentScreen() == "Manor" && GameUI::IsIdle(); })) return 1;

    const double two = TimeOfAnswer(1), none = TimeOfAnswer(1);
    Show("an answer with two new fights", (two - none) * 1e3, "ms", AtMost(200));

    MoveClock("35");
    GameUI::SwitchScreen("ScreenTV");
    const TVMgr& tv = TVMgr::Instance();
    if (!Wait([&] { return tv.Now() == TVMgr::Phase::Syncing && Clock::TimeScale() > 5; })) return 1;
    const auto armies = static_cast<double>(CombatObjMgr::GetAllArmies().size());
    double longest = 0, all = 0;
    int frames = 0;
    for (; tv.Now() == TVMgr::Phase::Syncing && Clock::TimeScale() > 5; ++frames) {
        const double before = Spent();
        StepFrame(1.0 / 60);
        const double frame = Spent() - before;
        longest = std::max(longest, frame);
        all += frame;
    }
    Show("armies in a fight that is caught up with", armies, "", AtLeast(10));
    Show("a frame of it", all / std::max(frames, 1) * 1e3, "ms");
    Show("the longest", longest * 1e3, "ms", AtMost(16));
    Engine::Quit();
    return Verdict();
}
