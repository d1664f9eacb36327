#pragma once

#include <functional>

namespace kelmor
{

// Allows one request for a battle at a time. Locked when the request is sent, free with its answer or after three seconds.
//     if (BattleProgressContextLock::IsLocked()) return false;
class BattleProgressContextLock
{
public:
    static void SetLock(bool lock);
    static void FreeWhen(std::function<bool()> isAnswered); // a refusal counts as an answer
    static bool IsLocked();
};

} // namespace kelmor
