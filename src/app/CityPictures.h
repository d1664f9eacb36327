#pragma once

#include <filesystem>

namespace kelmor
{

// The city at its hours, in rain, with ships, at a feast and in its other look. False if one of them can't be written.
bool DrawCity(const std::filesystem::path& folder);

} // namespace kelmor
