#include "core/Insist.h"

#include "core/Ask.h"

namespace kelmor
{

Task<void> Insist(std::function<Task<bool>()> attempt)
{
    constexpr int kUnseen = 3; // failures before the player is told
    int failures = 0;
    while (!co_await attempt()) {
        if (failures < kUnseen) {
            co_await RealSeconds(1 << failures++);
        } else {
            co_await Notice("NO_ANSWER_TITLE", "NO_ANSWER_TEXT", {.yes = "NETWORK_ERROR_PROMPT_YES", .onTop = true});
            failures = 0;
        }
    }
}

} // namespace kelmor
