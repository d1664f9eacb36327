#pragma once

#include <filesystem>
#include <string>

namespace kelmor
{

// What needs a battlefield, or somebody's choice, before there is something to see: armies that are being placed, and teams
// without anybody. For the gallery, in the shape that the screen has now.
bool IsDrawnOnField(const std::string& screen);
bool DrawField(const std::filesystem::path& folder, const std::string& only);

} // namespace kelmor
