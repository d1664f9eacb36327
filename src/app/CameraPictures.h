#pragma once

#include <filesystem>

namespace kelmor
{

// The same battle as each way of the camera shows it. False if somebody or something is missing.
bool DrawCamera(const std::filesystem::path& folder);

} // namespace kelmor
