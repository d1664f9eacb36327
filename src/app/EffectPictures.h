#pragma once

#include <filesystem>

namespace kelmor
{

// Every effect, in two moments of its life, side by side. False if one of them can't be played.
bool DrawEffects(const std::filesystem::path& folder);

} // namespace kelmor
