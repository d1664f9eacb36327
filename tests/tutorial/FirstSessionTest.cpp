#include "app/LessonFinger.h"
#include "app/OnlyTap.h"
#include "core/Lessons.h"
#include "engine/Preferences.h"
#include "support/GameTest.h"

namespace kelmor
{
namespace
{

// A stranger who does what the tutorial points at, and nothing else but to read on where there is no choice.
struct FirstSessionTest : GameTest
{
    FirstSessionTest() { settings["TutorialEnabled"] = "true"; }
    static void Obey()
    {
        if (!FollowLesson()) TapOnlyButton();
        Frame();
    }
    static void ObeyFor(double seconds)
    {
        for (const double end = Clock::Real() + seconds; !IsTaught() && Clock::Real() < end;) Obey();
    }
    static bool IsTaught() { return Lessons::IsDone("TutorialComplete"); }
};

TEST_F(FirstSessionTest, LeadsAStrangerToTheOpenRoad)
{
    ASSERT_TRUE(EnterCity());
    ObeyFor(600);
    EXPECT_TRUE(IsTaught());
    for (const char* lesson : {"FirstFight", "Placing", "FirstChest", "Growing"})
        EXPECT_TRUE(Lessons::IsDone(lesson)) << lesson;
    for (const LogEntry& entry : log) EXPECT_EQ(entry.text.find("Tutorial Lesson aborted"), std::string::npos) << entry.text;
}

// The game is killed, wherever the player is, and started again.
using LongFirstSessionTest = FirstSessionTest;
TEST_F(LongFirstSessionTest, GoesOnWhereverItIsBrokenOff)
{
    for (int i = 0; i < 50; ++i) {
        ASSERT_TRUE(EnterCity()) << i;
        ObeyFor(Random::Real(0, 60));
        Engine::Begin();
        SessionBase::DropAll();
    }
    ASSERT_TRUE(EnterCity());
    ObeyFor(900);
    EXPECT_TRUE(IsTaught());
}

} // namespace
} // namespace kelmor
