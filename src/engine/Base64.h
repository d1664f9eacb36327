#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace kelmor
{

std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text); // nothing for what is none
std::string Md5(std::string_view bytes);                      // 32 upper-case digits; only where somebody else asks for it

} // namespace kelmor
