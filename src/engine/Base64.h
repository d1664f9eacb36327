#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace kelmor
{

std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text); // nothing if the text is invalid
std::string Md5(std::string_view bytes);                      // 32 upper-case digits; only for outside services that require it

} // namespace kelmor
