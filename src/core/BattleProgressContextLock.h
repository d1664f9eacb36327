#pragma once

#include <functional>

namespace kelmor
{

// One request for a battle at a time: locked when it is sent, free with its answer, or after three seconds without one.
//     if (BattleProgressContextLock::IsLocked()) return false;
class BattleProgressContextLock
{
public:
    static void SetLock(bool lock);
    static void FreeWhen(std::function<bool()> isAnswered); // also by a refusal
    static bool IsLocked();
};

} // namespace kelmor
