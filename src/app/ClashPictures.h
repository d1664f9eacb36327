#pragma once

#include <filesystem>

namespace kelmor
{

// Two armies of each side before, in and after their clash: Clash1.png to Clash3.png. False if a picture can't be made.
bool DrawClash(const std::filesystem::path& folder);
// Each battlefield of the campaign, with two armies of each side, as the fight shows it.
bool DrawFields(const std::filesystem::path& folder);

} // namespace kelmor
