#include "support/Frames.h"

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Screen.h"
#include "support/Bench.h"

#include <algorithm>
#include <sched.h>
#include <vector>

namespace kelmor
{

double Frames(int count)
{
    const double begun = Spent();
    for (int i = 0; i < count; ++i) Engine::Step(1.0 / 60);
    return Spent() - begun;
}

double LaidOutFrames(int count)
{
    const double begun = Spent();
    for (int i = 0; i < count; ++i) {
        Engine::Step(1.0 / 60);
        Use(Screen::Changes());
    }
    return Spent() - begun;
}

void UseTwoProcessors()
{
    cpu_set_t mine, two;
    CPU_ZERO(&two);
    sched_getaffinity(0, sizeof mine, &mine);
    for (int i = 0; i < CPU_SETSIZE && CPU_COUNT(&two) < 2; ++i)
        if (CPU_ISSET(i, &mine)) CPU_SET(i, &two);
    sched_setaffinity(0, sizeof two, &two);
    Device::Facts().processors = 2;
}

FrameTime DrawFrames(int count, const std::function<void(int frame)>& before)
{
    Picture screen(1920, 1080);
    std::vector<double> own, processors;
    for (int i = 0; i < count; ++i) {
        before(i);
        const double start = Spent(), used = Spent(CLOCK_PROCESS_CPUTIME_ID);
        Engine::Step(1.0 / 30);
        Use(Screen::Changes());
        Screen::Draw(screen);
        own.push_back(Spent() - start);
        processors.push_back(Spent(CLOCK_PROCESS_CPUTIME_ID) - used);
    }
    std::ranges::sort(own);
    std::ranges::sort(processors);
    const std::size_t most = own.size() * 9 / 10;
    return {own[most], processors[most]};
}

} // namespace kelmor
