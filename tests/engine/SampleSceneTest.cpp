/*
 * Runs a relay race in a loop for an hour of game time and checks that nothing piles up. The track
 * copies a runner into a lane; the runner waits, then sends its baton up, upon which the track
 * clears the lanes and sends the next one. After the last leg the track raises s_onRaceWon, and
 * the judge replaces the whole stadium with a copy that starts over. Most of this happens inside
 * nested calls, while the objects being destroyed still have methods running.
 */
#include "SourceFolder.h"
#include "engine/Guard.h"
#include "engine/Process.h"
#include "engine/Resources.h"
#include "engine/Scenes.h"
#include "engine/Template.h"
#include "support/EngineTest.h"

// A scene from files whose components await, notify, destroy and create each other.
namespace kelmor
{
namespace
{

Message<int> Baton_{"Baton"}; // with the runner's number
// Must be set before the scene loads, because the board and the judge use it in Created.
Event<int>* s_onRaceWon = nullptr;
int s_running = 0;

class RelayRunner : public Component
{
    COMPONENT(RelayRunner)
    double seconds = 1;
    int number = 0;

    void Started() override { Run(); }
    Process Run()
    {
        ++s_running;
        // Also counts down when the runner is destroyed during a wait, so s_running tells how many
        // processes are really alive.
        const Guard guard = [] { --s_running; };
        co_await Seconds(seconds);
        // The track answers within this call and destroys the runner. The body goes on to the next
        // co_await and must not come back from it.
        SendUp(Baton_, number); // which is the end of this runner
        EXPECT_FALSE(IsAlive());
        co_await NextFrame();
        ADD_FAILURE() << "the track has ended runner " << number;
    }
};
void RelayRunner::Describe(Type<Self>& type) { type.Fields<&Self::seconds, &Self::number>(); }

class RelayBoard : public Component
{
    PLAIN_COMPONENT(RelayBoard)
    void Created() override { On(*s_onRaceWon, &Self::Write); }
    void Write(int runner) { last = runner; }
    int last = 0;
};

class RelayTrack : public Component
{
    COMPONENT(RelayTrack)
    int legs = 0;
    std::vector<Ref<Object>> lanes;
    Ref<RelayBoard> board;

    void Enabled() override { Later(0, &Self::SendNext); }
    void SendNext()
    {
        // The lanes take turns: with two of them the runners go to 0, 1, 0, 1. At least one lane
        // is needed, or the remainder would divide by zero.
        Object& lane = *lanes[static_cast<std::size_t>(m_sent) % lanes.size()];
        // The copy stays inactive until it has its number, since its process starts with the
        // activation. Numbers begin at 1, so the runner whose number equals legs is the last.
        Object& runner = FindTemplate("Runner")->CopyInactive(&lane);
        runner.Get<RelayRunner>()->number = ++m_sent;
        runner.SetActive(true);
    }
    void OnBaton(int runner)
    {
        for (const Ref<Object>& lane : lanes) lane->ClearChildren();
        if (runner < legs)
            SendNext();
        else
            (*s_onRaceWon)(runner);
    }

private:
    // Not among the described fields: a copied stadium has to count from 0 again.
    int m_sent = 0;
};
void RelayTrack::Describe(Type<Self>& type)
{
    type.Fields<&Self::legs, &Self::lanes, &Self::board>();
    type.On(Baton_, &Self::OnBaton);
}

// Builds a new stadium for each race, beside the old one.
class RelayJudge : public Component
{
    PLAIN_COMPONENT(RelayJudge)
    void Created() override { On(*s_onRaceWon, &Self::NextRace); }
    void NextRace()
    {
        ++races;
        Object& old = *Object::Find("Stadium");
        Object& next = CopyOf(old);
        // References within the copied tree must point into the copy; the new track would
        // otherwise write to the board that is about to go.
        EXPECT_NE(next.Get<RelayTrack>()->board, old.Get<RelayTrack>()->board);
        // Not DestroyNow: the old track's OnBaton is still running further up the call stack.
        old.Destroy();
    }
    int races = 0;
};

class SampleSceneTest : public EngineTest
{
protected:
    SampleSceneTest()
    {
        SetResourceFolder(SourceFolder("tests/sample"));
        s_onRaceWon = &m_onRaceWon;
    }

private:
    Event<int> m_onRaceWon;
};

TEST_F(SampleSceneTest, RacesForAnHour)
{
    const SceneLoad load = Scenes::Load("Relay");
    ASSERT_TRUE(Wait("the scene", [&] { return load.IsDone(); }));
    ASSERT_TRUE(log.empty());
    const RelayJudge& judge = *Object::Find("Judge")->Get<RelayJudge>();

    Run(60);
    EXPECT_EQ(judge.races, 1);
    EXPECT_EQ(s_running, 1);
    const std::size_t objects = Object::Count();
    for (int minute = 1; minute < 60; ++minute) Run(60);
    // A race takes 4 * 9.5 = 38 seconds, so the first minute holds one and an hour about 94.7.
    EXPECT_NEAR(judge.races, 3600 / (4 * 9.5), 1);
    EXPECT_EQ(Object::Count(), objects) << "nothing stays behind";
    EXPECT_TRUE(log.empty());

    const SceneLoad empty = Scenes::Load("Nowhere");
    ASSERT_TRUE(Wait("the answer", [&] { return empty.IsDone(); }));
    EXPECT_EQ(s_running, 1) << "a scene that isn't there leaves the old one";
    EXPECT_EQ(Count(LogKind::Error), 1);
}

} // namespace
} // namespace kelmor
