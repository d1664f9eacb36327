#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

// Functions for texts in UTF-8. Upper and lower case don't depend on the system's language. The class Text, for what the
// player reads, is in Words.h.
namespace kelmor
{

std::string_view Trim(std::string_view text);

// "a,,b" has three parts, "" has one.
std::vector<std::string> Split(std::string_view text, char separator);
// Splits at any of the separators.
std::vector<std::string> SplitAny(std::string_view text, std::string_view separators);
// Accepts any kind of line break.
std::vector<std::string> SplitLines(std::string_view text);

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);

std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

// Counts in 16-bit units, as the server does for the length of entered text: most characters have one unit, an emoji has two.
std::size_t Length16(std::string_view text);
// Returns the first units of a text. A character that would be cut in half is left out.
std::string_view First16(std::string_view text, std::size_t units);

// Replaces every byte that isn't valid UTF-8 with U+FFFD.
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
