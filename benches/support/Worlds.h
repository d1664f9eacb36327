#pragma once

#include "core/GameModes.h"
#include "core/Passby.h"

#include <string>

namespace kelmor
{

// Milliseconds of processor time until the world of a mode stands, with this screen over it, beyond what these frames cost
// anyway.
double Entering(proto::GameMode mode, const std::string& screen, const Passby& provider);

} // namespace kelmor
