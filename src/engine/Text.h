#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

// Everyday work on texts. Texts are UTF-8; letter case is that of the alphabet, whatever language the system speaks.
namespace kelmor
{

std::string_view Trim(std::string_view text);

// "a,,b" has three pieces, "" has one.
std::vector<std::string> Split(std::string_view text, char separator);
// Pieces between any of the separators.
std::vector<std::string> SplitAny(std::string_view text, std::string_view separators);
// Lines that end with any kind of line break.
std::vector<std::string> SplitLines(std::string_view text);

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);

std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

// Lengths and limits of typed text count 16-bit units, as the server does: one for most characters, two for an emoji.
std::size_t Length16(std::string_view text);
// The first units of a text; a character that would be cut in half is left out.
std::string_view First16(std::string_view text, std::size_t units);

// The text with every byte that isn't UTF-8 replaced by U+FFFD.
std::string CleanUtf8(std::string_view text);

template <class Texts>
std::string Join(const Texts& texts, std::string_view separator)
{
    std::string joined;
    bool first = true;
    for (const auto& text : texts) {
        if (!first) joined += separator;
        joined += text;
        first = false;
    }
    return joined;
}

} // namespace kelmor
