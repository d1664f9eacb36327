#pragma once

#include "engine/Process.h"

#include <functional>

namespace kelmor
{

// Repeats an attempt that the game can't go on without. It waits longer after each failure. After a few failures it tells the
// player and tries again when the player confirms.
//     co_await Insist([this] { return FetchPlayer(); });
Task<void> Insist(std::function<Task<bool>()> attempt);

} // namespace kelmor
