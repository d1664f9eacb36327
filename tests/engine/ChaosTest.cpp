#include "engine/Guard.h"
#include "engine/Process.h"
#include "support/EngineTest.h"

#include <random>

// Components that create, hide, move, destroy, notify and await each other at random, from all of their callbacks. The
// callbacks of each component must still come in the right order and only once, and nothing may remain.
namespace kelmor
{
namespace
{

constexpr int kMostImps = 150;
constexpr int kDeepest = 4; // calls within calls

std::mt19937 s_random;
int s_depth = 0;
int s_living = 0; // created and not destroyed yet
int s_guards = 0; // scopes of processes that are open
std::vector<std::string> s_faults;

class Imp;
std::vector<Ref<Object>> s_objects;
std::vector<Ref<Imp>> s_imps;
std::vector<Process> s_processes;
std::array<std::unique_ptr<Event<int>>, 3> s_events;

int Dice(int sides) { return static_cast<int>(s_random() % static_cast<unsigned>(sides)); }

template <class T>
T* Any(std::vector<Ref<T>>& all)
{
    std::erase(all, nullptr);
    return all.empty() ? nullptr : all[static_cast<std::size_t>(Dice(static_cast<int>(all.size())))].Get();
}

void Meddle();

Message<int> Poke_{"Poke"};
Message<> Shout_{"Shout"};

class Imp : public Component
{
    COMPONENT(Imp)

    void Created() override
    {
        Expect(!m_created && !m_destroyed, "Created");
        m_created = true;
        ++s_living;
        Meddle();
    }
    void Enabled() override
    {
        Expect(m_created && !m_enabled && !m_destroyed, "Enabled");
        m_enabled = true;
        Meddle();
    }
    void Disabled() override
    {
        Expect(m_created && m_enabled && !m_destroyed, "Disabled");
        m_enabled = false;
        Meddle();
    }
    void Started() override
    {
        Expect(m_enabled && !m_started && m_madeIn < Clock::Frames(), "Started");
        m_started = true;
        Meddle();
    }
    void PhysicsStep() override { Called("PhysicsStep"); }
    void Update() override { Called("Update"); }
    void LateUpdate() override { Called("LateUpdate"); }
    void Destroyed() override
    {
        Expect(m_created && !m_enabled && !m_destroyed, "Destroyed");
        m_destroyed = true;
        --s_living;
        Meddle();
    }

    void OnPoke(int) { Heard("OnPoke"); }
    void OnShout() { Heard("OnShout"); }
    void OnEvent(int) { Heard("OnEvent"); }
    void Delayed() { Heard("Delayed"); }

    Process Wait(int kind)
    {
        ++s_guards;
        const Guard guard = [] { --s_guards; };
        for (int i = Dice(3); i >= 0; --i) {
            switch (kind) {
            case 0:
                co_await NextFrame();
                break;
            case 1:
                co_await EndOfFrame();
                break;
            case 2:
                co_await Seconds(Dice(10) * 0.01);
                break;
            case 3:
                co_await Until([] { return Dice(4) == 0; });
                break;
            case 4:
                co_await Wait(Dice(4));
                break;
            case 5:
                co_await Rest();
                break;
            default:
                if (s_processes.empty()) co_return;
                const Process other = s_processes[static_cast<std::size_t>(Dice(static_cast<int>(s_processes.size())))];
                co_await other;
            }
            Expect(GetObject().IsActive(), "a process went on");
            Meddle();
        }
    }

    Task<int> Rest()
    {
        ++s_guards;
        const Guard guard = [] { --s_guards; };
        if (Dice(2)) co_await NextFrame();
        Meddle();
        co_return 1;
    }

private:
    void Called(const char* call)
    {
        Expect(m_enabled && m_started && IsActive(), call);
        Meddle();
    }
    void Heard(const char* call)
    {
        Expect(IsAlive(), call);
        Meddle();
    }
    void Expect(bool holds, const char* call) const
    {
        if (!holds)
            s_faults.push_back(fmt::format("{} created {} enabled {} started {} destroyed {}", call, m_created, m_enabled,
                                           m_started, m_destroyed));
    }

    std::uint32_t m_madeIn = Clock::Frames();
    bool m_created = false, m_enabled = false, m_started = false, m_destroyed = false;
};
void Imp::Describe(Type<Self>& type)
{
    type.On(Poke_, &Self::OnPoke);
    type.On(Shout_, &Self::OnShout);
}

void MakeImp()
{
    if (s_imps.size() > kMostImps) return;
    Object* parent = Dice(4) ? Any(s_objects) : nullptr;
    Object& object = Dice(3) ? Object::Make("imp", parent) : Object::MakeInactive("imp", parent);
    s_objects.push_back(object);
    for (int i = Dice(3); i >= 0 && object.IsAlive(); --i) s_imps.push_back(object.Add<Imp>());
}

void MeddleWithObject(Object& object)
{
    switch (Dice(12)) {
    case 0:
        return object.Destroy();
    case 1:
        object.DestroyNow();
        switch (Dice(8)) { // it may run on, as if nothing had happened
        case 0:
            Object::Make("late", &object);
            break;
        case 1:
            if (Object* other = Any(s_objects)) other->SetParent(&object);
            break;
        case 2:
            object.SetParent(Any(s_objects));
            break;
        case 3:
            object.SetPlace(0);
            break;
        default:
            break;
        }
        return;
    case 2:
        return object.ClearChildren();
    case 3:
        return object.SetPlace(Dice(5));
    case 4:
    case 5:
        if (Object* parent = Any(s_objects); parent && !parent->IsBelow(object)) object.SetParent(parent);
        return;
    case 6:
        return object.SetParent(nullptr);
    default:
        return object.SetActive(Dice(3) != 0);
    }
}

void MeddleWithImp(Imp& imp)
{
    Event<int>& event = *s_events[static_cast<std::size_t>(Dice(3))];
    switch (Dice(16)) {
    case 0:
        return imp.Destroy();
    case 1:
        return imp.DestroyNow();
    case 2:
        return imp.SetEnabled(false);
    case 3:
        return imp.SetEnabled(true);
    case 4:
        return imp.SendUp(Poke_, 1);
    case 5:
        return imp.SendUp(Shout_);
    case 6:
        return imp.On(event, &Imp::OnEvent);
    case 7:
        return imp.Off(event, &Imp::OnEvent);
    case 8:
        return event(1);
    case 9:
        return imp.Later(Dice(3) * 0.01, &Imp::Delayed);
    case 10:
        return imp.Repeat(0, Dice(2) * 0.01, &Imp::Delayed);
    case 11:
        return imp.Cancel(&Imp::Delayed);
    case 12:
        if (!s_processes.empty()) s_processes[static_cast<std::size_t>(Dice(static_cast<int>(s_processes.size())))].Stop();
        return;
    default:
        std::erase_if(s_processes, [](const Process& process) { return !process.IsRunning(); });
        s_processes.push_back(imp.Wait(Dice(7)));
    }
}

void Meddle()
{
    if (s_depth >= kDeepest || Dice(4)) return;
    ++s_depth;
    const Guard guard = [] { --s_depth; };
    if (Dice(40) == 0) throw std::runtime_error("mischief");
    if (Dice(4) == 0)
        MakeImp();
    else if (Object* object = Dice(2) ? Any(s_objects) : nullptr)
        MeddleWithObject(*object);
    else if (Imp* imp = Any(s_imps))
        MeddleWithImp(*imp);
}

class ChaosTest : public EngineTest
{
protected:
    void Live(unsigned seed, int frames)
    {
        SetLogLevel(4); // thousands of failures, all meant
        const Guard guard = [] { SetLogLevel(0); };
        SCOPED_TRACE(seed);
        Engine::Begin();
        s_random.seed(seed);
        s_faults.clear();
        for (auto& event : s_events) event = std::make_unique<Event<int>>();
        for (int frame = 0; frame < frames && s_faults.empty(); ++frame) {
            for (int i = 0; i < 5; ++i) {
                try {
                    MakeImp();
                } catch (const std::runtime_error&) {
                }
            }
            Frame();
        }
        Engine::Quit();
        EXPECT_EQ(s_living, 0);
        EXPECT_EQ(s_guards, 0);
        EXPECT_EQ(Object::Count(), 0u);
        EXPECT_EQ(s_faults, std::vector<std::string>()) << "seed " << seed;
        s_living = s_guards = 0;
        s_objects.clear();
        s_imps.clear();
        s_processes.clear();
    }
};

TEST_F(ChaosTest, EveryLifeIsInOrder)
{
    for (unsigned seed = 1; seed <= 20 && !HasFailure(); ++seed) Live(seed, 100);
}

using LongChaos = ChaosTest;
TEST_F(LongChaos, EveryLifeIsInOrder)
{
    for (unsigned seed = 100; seed < 1000 && !HasFailure(); ++seed) Live(seed, 200);
}

} // namespace
} // namespace kelmor
