#include "support/Bench.h"

#include "engine/Engine.h"
#include "engine/Object.h"
#include "engine/Process.h"

using namespace kelmor;

namespace
{

constexpr int kMany = 10'000;

class Idle : public Component
{
    PLAIN_COMPONENT(Idle)
public:
    void Update() override {}
    void Hear(int value) { heard += value; }
    Process SleepLong() { co_await Seconds(1e9); }
    Process WaitForWord()
    {
        co_await Until([this] { return heard < 0; });
    }
    int heard = 0;
};

double FrameSeconds()
{
    Engine::Step(0.001); // finishes what the last change has started
    const auto [seconds] = Fastest([] { Engine::Step(0.001); });
    return seconds;
}

void MeasureUpdates()
{
    Engine::Begin();
    for (int i = 0; i < kMany; ++i) Object::Make("idle").Add<Idle>();
    Show("10,000 empty updates", FrameSeconds() * 1e3, "ms a frame", AtMost(0.1));
}

void MeasureReferences()
{
    Engine::Begin();
    std::vector<Idle*> pointers;
    for (int i = 0; i < kMany; ++i) pointers.push_back(&Object::Make("idle").Add<Idle>());
    const std::vector<Ref<Idle>> refs(pointers.begin(), pointers.end());
    const auto walk = [](const auto& all) {
        int sum = 0;
        for (const auto& one : all) sum += one->heard;
        Use(sum);
    };
    const auto [byPointer, byRef] = Fastest([&] { walk(pointers); }, [&] { walk(refs); });
    Show("a walk over 10,000 references", byRef * 1e6, "us");
    Show("the same against plain pointers", byRef / byPointer, "times as long", AtMost(2));
}

void MeasureEvents()
{
    Engine::Begin();
    auto& listener = Object::Make("listener").Add<Idle>();
    Event<int> empty, event;
    listener.On(event, &Idle::Hear);
    const auto [unheard, heard] = Fastest([&] { empty(1); }, [&] { event(1); });
    Show("an event without listeners", unheard * 1e9, "ns");
    Show("an event with one listener", heard * 1e9, "ns", AtMost(20));

    for (int i = 0; i < kMany; ++i) {
        Object& guest = Object::Make("guest");
        guest.Add<Idle>().On(empty, &Idle::Hear);
        guest.DestroyNow();
    }
    const auto [joined] = Fastest([&] {
        listener.On(empty, &Idle::Hear);
        listener.Off(empty, &Idle::Hear);
    });
    Show("joining and leaving one that 10,000 have left", joined * 1e9, "ns");
}

void MeasureProcesses()
{
    for (const auto& [what, start] : {std::pair{"1,000 processes that wait for a time", &Idle::SleepLong},
                                      std::pair{"1,000 processes that wait until something holds", &Idle::WaitForWord}}) {
        Engine::Begin();
        auto& owner = Object::Make("owner").Add<Idle>();
        for (int i = 0; i < 1'000; ++i) (owner.*start)();
        Show(what, FrameSeconds() * 1e3, "ms a frame", AtMost(0.05));
    }
}

} // namespace

int main()
{
    MeasureUpdates();
    MeasureReferences();
    MeasureEvents();
    MeasureProcesses();
    Engine::Quit();
    return Verdict();
}
