#pragma once

#include <filesystem>

namespace kelmor
{

// A battle at its height, twelve armies strong, as the player sees it: at each size the same moment, into the folder of that
// size. From the city on, and the player stays there.
bool DrawBattle(const std::filesystem::path& folder);

} // namespace kelmor
