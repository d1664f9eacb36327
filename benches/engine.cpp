#include "support/Bench.h"

#include "engine/Engine.h"
#include "engine/Object.h"

using namespace kelmor;

namespace
{

class Idle : public Component
{
    PLAIN_COMPONENT(Idle)
public:
    void Update() override {}
    void Hear(int value) { heard += value; }
    int heard = 0;
};

void MeasureUpdates()
{
    Engine::Begin();
    const auto [none] = Fastest([] { Engine::Step(0.01); });
    for (int i = 0; i < 10'000; ++i) Object::Make("idle").Add<Idle>();
    Engine::Step(0.01);
    const auto [all] = Fastest([] { Engine::Step(0.01); });
    Show("10,000 empty updates", (all - none) * 1e3, "ms a frame", AtMost(0.1));
}

} // namespace

int main()
{
    MeasureUpdates();
    return Verdict();
}
