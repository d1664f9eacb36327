#pragma once

#include "core/Game.h"
#include "core/Starts.h"

namespace kelmor
{

// Contains everything that features register. They do so at the first call.
Game& TheGame();

} // namespace kelmor
