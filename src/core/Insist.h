#pragma once

#include "engine/Process.h"

#include <functional>

namespace kelmor
{

// For what the game can't go on without: tried again after growing pauses, and after a few failures as soon as the player,
// who is told, says so.
//     co_await Insist([this] { return FetchPlayer(); });
Task<void> Insist(std::function<Task<bool>()> attempt);

} // namespace kelmor
