#pragma once

#include <filesystem>

namespace kelmor
{

// Everybody who fights, each marching, striking and casting for either side: pictures of the heroes, the foes, the giants and
// the soldiers. False if one of them can't be shown.
bool DrawCast(const std::filesystem::path& folder);

// The faces of all who lead an army, named as the sheets call them. The game's own lie in data/resources/pictures:
//     KELMOR_PORTRAITS=data/resources/pictures ./bench characters
bool DrawPortraits(const std::filesystem::path& folder);

} // namespace kelmor
