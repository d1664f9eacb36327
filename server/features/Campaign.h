#pragma once

#include "server/Player.h"

namespace kelmor::practice
{

bool IsNodeOpen(const Player& player, const std::string& node); // whether the player may fight there

} // namespace kelmor::practice
