#pragma once

#include <string>
#include <vector>

namespace kelmor
{

// What somebody with a phone in his hand would stumble over in what is shown now: texts that are missing, too small or don't
// fit, and buttons smaller than a thumb. One line each.
std::vector<std::string> HardToRead();

} // namespace kelmor
