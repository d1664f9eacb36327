#pragma once

#include "SourceFolder.h"
#include "config/Session.h"
#include "engine/Calendar.h"
#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Object.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "engine/ui/UITouch.h"
#include "support/TestFolder.h"

#include <cstdlib>
#include <ctime>
#include <gtest/gtest.h>

namespace kelmor
{

// Gives each test an empty world, a new session, an empty data folder, the same random numbers and the same date. Time only
// passes when the test steps the engine.
class EngineTest : public testing::Test
{
protected:
    EngineTest()
    {
        constexpr std::time_t kMonday = 1'798'461'600; // 28 December 2026, 12:40 UTC: no event comes or goes soon
        WallClock::s_ahead = static_cast<int>(kMonday - std::time(nullptr));
        setenv("TZ", "UTC", 1);
        tzset();
        Engine::Begin();
        UITouch::Reset();
        Random::Seed(1);
        SessionBase::DropAll();
        SetResourceFolder(SourceFolder("data"));
        ReadAnew();
        m_hook = AddLogHook([this](const LogEntry& entry) { log.push_back(entry); });
    }
    ~EngineTest() override
    {
        Engine::Quit();
        RemoveLogHook(m_hook);
    }

    // Drops what the client has cached from the data folder, like a restart of the program.
    void ReadAnew() const { Files::SetFolders(folder.path + "/data", folder.path + "/keys"); }

    static void Frame(double seconds = 1.0 / 60) { Engine::Step(seconds); }
    static void Run(double seconds)
    {
        for (const double end = Clock::Game() + seconds - 1e-9; Clock::Game() < end;) Frame();
    }
    // Steps until `test` returns true, for at most `atMost` seconds of game time. `what` appears in the failure message.
    template <class Test>
    [[nodiscard]] static testing::AssertionResult Wait(const char* what, Test test, double atMost = 10)
    {
        for (const double end = Clock::Real() + atMost; !test(); Frame())
            if (Clock::Real() > end) return testing::AssertionFailure() << "waited " << atMost << " s in vain: " << what;
        return testing::AssertionSuccess();
    }
    int Count(LogKind kind) const
    {
        return static_cast<int>(
            std::count_if(log.begin(), log.end(), [kind](const LogEntry& entry) { return entry.kind == kind; }));
    }

    std::vector<LogEntry> log;
    const TestFolder folder;

private:
    int m_hook;
};

} // namespace kelmor
