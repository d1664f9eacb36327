#pragma once

#include "core/GameModes.h"
#include "core/Passby.h"

#include <string>

namespace kelmor
{

// Milliseconds of processor time until a mode's world is loaded and this screen is open, without the usual cost of these
// frames.
double Entering(proto::GameMode mode, const std::string& screen, const Passby& provider);

} // namespace kelmor
