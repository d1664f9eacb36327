#pragma once

#include <string>

namespace kelmor
{

// Opens a web page in the player's browser. If that isn't possible, tells the player and returns false.
bool OpenPage(const std::string& address);

} // namespace kelmor
