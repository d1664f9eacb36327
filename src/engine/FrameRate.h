#pragma once

#include <algorithm>

namespace kelmor
{

// Frames a second that a program gives which follows the clock. Who wants to save power asks for fewer.
class FrameRate
{
public:
    static int Target() { return s_target; }
    static void SetTarget(int perSecond) { s_target = std::max(perSecond, 1); }

private:
    inline static int s_target = 60;
};

} // namespace kelmor
