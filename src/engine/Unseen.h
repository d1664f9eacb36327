#pragma once

#include <string_view>

namespace kelmor
{

// Removes blanks and characters that can't be seen, such as joiners, from both ends of a text in UTF-8. For what players type.
std::string_view TrimUnseen(std::string_view text);

} // namespace kelmor
