#pragma once

#include <algorithm>

namespace kelmor
{

// The frame rate for programs that run in real time. Lower it to save power.
class FrameRate
{
public:
    static int Target() { return s_target; }
    static void SetTarget(int perSecond) { s_target = std::max(perSecond, 1); }

private:
    inline static int s_target = 60;
};

} // namespace kelmor
