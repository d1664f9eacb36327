#pragma once

#include <filesystem>

namespace kelmor
{

// The campaign's map, as the player who is logged in finds it: the world, a chapter in each difficulty, a node's set-up. False
// if one of them doesn't show or can't be written.
bool DrawMap(const std::filesystem::path& folder);

} // namespace kelmor
