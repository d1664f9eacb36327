#pragma once

#include <filesystem>

namespace kelmor
{

// Two armies of each side before, in and after their clash: Clash1.png to Clash3.png. False if a picture can't be made.
bool DrawClash(const std::filesystem::path& folder);

} // namespace kelmor
