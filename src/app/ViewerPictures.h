#pragma once

#include <filesystem>

namespace kelmor
{

// Each kind of viewer with somebody on it, a team in a group, and what every hero's ability does: two pictures. False if one
// of them stays empty.
bool DrawViewers(const std::filesystem::path& folder);

} // namespace kelmor
