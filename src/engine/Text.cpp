#include "engine/Text.h"

#include <algorithm>

namespace kelmor
{
namespace
{
constexpr std::string_view kBlanks = " \t\n\v\f\r";

char Upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }
char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

std::string Mapped(std::string_view text, char (*map)(char))
{
    std::string mapped(text);
    std::transform(mapped.begin(), mapped.end(), mapped.begin(), map);
    return mapped;
}

// Returns the number of bytes of the first character, or 0 if it isn't valid UTF-8. The text must not be empty.
std::size_t CharacterSize(std::string_view text)
{
    const auto byte = [text](std::size_t at) { return at < text.size() ? static_cast<unsigned char>(text[at]) : 0u; };
    const unsigned lead = byte(0);
    if (lead < 0x80) return 1;
    const std::size_t size = lead >= 0xC2 && lead < 0xE0   ? 2
                             : lead >= 0xE0 && lead < 0xF0 ? 3
                             : lead >= 0xF0 && lead < 0xF5 ? 4
                                                           : 0;
    for (std::size_t i = 1; i < size; ++i)
        if ((byte(i) & 0xC0) != 0x80) return 0;
    const bool overlong = (lead == 0xE0 && byte(1) < 0xA0) || (lead == 0xF0 && byte(1) < 0x90);
    const bool surrogate = lead == 0xED && byte(1) >= 0xA0;
    const bool beyond = lead == 0xF4 && byte(1) >= 0x90;
    return overlong || surrogate || beyond ? 0 : size;
}
} // namespace

std::string_view Trim(std::string_view text)
{
    const std::size_t first = text.find_first_not_of(kBlanks);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

std::vector<std::string> Split(std::string_view text, char separator) { return SplitAny(text, {&separator, 1}); }

std::vector<std::string> SplitAny(std::string_view text, std::string_view separators)
{
    std::vector<std::string> pieces;
    for (std::size_t start = 0;;) {
        const std::size_t end = text.find_first_of(separators, start);
        pieces.emplace_back(text.substr(start, end - start));
        if (end == text.npos) return pieces;
        start = end + 1;
    }
}

std::vector<std::string> SplitLines(std::string_view text)
{
    std::vector<std::string> lines;
    for (std::size_t start = 0; start < text.size();) {
        const std::size_t end = std::min(text.find_first_of("\r\n", start), text.size());
        lines.emplace_back(text.substr(start, end - start));
        start = end + (text.substr(end, 2) == "\r\n" ? 2 : 1);
    }
    return lines;
}

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to)
{
    std::string replaced;
    for (std::size_t start = 0;;) {
        const std::size_t found = from.empty() ? text.npos : text.find(from, start);
        replaced += text.substr(start, found - start);
        if (found == text.npos) return replaced;
        replaced += to;
        start = found + from.size();
    }
}

std::string ToUpper(std::string_view text) { return Mapped(text, Upper); }
std::string ToLower(std::string_view text) { return Mapped(text, Lower); }

bool EqualsIgnoringCase(std::string_view a, std::string_view b)
{
    return std::ranges::equal(a, b, [](char x, char y) { return Lower(x) == Lower(y); });
}

std::size_t Length16(std::string_view text)
{
    std::size_t units = 0;
    while (!text.empty()) {
        const std::size_t size = CharacterSize(text);
        units += size == 4 ? 2 : 1;
        text.remove_prefix(std::max<std::size_t>(size, 1));
    }
    return units;
}

std::string_view First16(std::string_view text, std::size_t units)
{
    std::string_view rest = text;
    while (!rest.empty()) {
        const std::size_t size = CharacterSize(rest);
        const std::size_t wide = size == 4 ? 2 : 1;
        if (wide > units) break;
        units -= wide;
        rest.remove_prefix(std::max<std::size_t>(size, 1));
    }
    return text.substr(0, text.size() - rest.size());
}

std::string CleanUtf8(std::string_view text)
{
    std::string clean;
    clean.reserve(text.size());
    while (!text.empty()) {
        const std::size_t size = CharacterSize(text);
        clean += size > 0 ? text.substr(0, size) : "\uFFFD";
        text.remove_prefix(std::max<std::size_t>(size, 1));
    }
    return clean;
}

} // namespace kelmor
