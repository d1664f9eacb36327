#pragma once

#include "core/Game.h"
#include "core/Starts.h"

namespace kelmor
{

// With everything that features have registered, which happens once, at the first call.
Game& TheGame();

} // namespace kelmor
