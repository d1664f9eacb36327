#pragma once

#include "server/Player.h"

namespace kelmor::practice
{

bool IsOffered(const Player& player, std::string_view package); // to him, now

} // namespace kelmor::practice
