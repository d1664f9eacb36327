#pragma once

#include <filesystem>

namespace kelmor
{

// Everybody who fights: a picture for each bundle of characters and for each side, with three poses below one another.
// False if one of them can't be shown.
bool DrawCast(const std::filesystem::path& folder);

} // namespace kelmor
