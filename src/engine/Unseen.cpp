#include "engine/Unseen.h"

#include <algorithm>
#include <array>

namespace kelmor
{

static bool IsUnseen(std::string_view character)
{
    struct Range // UTF-8 sorts like the characters' numbers
    {
        std::string_view from, to;
    };
    static constexpr std::array<Range, 13> kUnseen{{{"\u00A0", "\u00A0"},
                                                    {"\u00AD", "\u00AD"},
                                                    {"\u115F", "\u1160"},
                                                    {"\u2000", "\u200F"},
                                                    {"\u2028", "\u202F"},
                                                    {"\u205F", "\u206F"},
                                                    {"\u2800", "\u2800"},
                                                    {"\u3000", "\u3000"},
                                                    {"\u3164", "\u3164"},
                                                    {"\uFE00", "\uFE0F"},
                                                    {"\uFEFF", "\uFEFF"},
                                                    {"\uFFA0", "\uFFA0"},
                                                    {"\U000E0000", "\U000E0FFF"}}};
    return character <= " " ||
           std::ranges::any_of(kUnseen, [&](const Range& range) { return character >= range.from && character <= range.to; });
}

std::string_view TrimUnseen(std::string_view text)
{
    while (!text.empty()) {
        std::size_t next = 1;
        while (next < text.size() && (text[next] & 0xC0) == 0x80) ++next;
        if (!IsUnseen(text.substr(0, next))) break;
        text.remove_prefix(next);
    }
    while (!text.empty()) {
        std::size_t last = text.size() - 1;
        while (last > 0 && (text[last] & 0xC0) == 0x80) --last;
        if (!IsUnseen(text.substr(last))) break;
        text = text.substr(0, last);
    }
    return text;
}

} // namespace kelmor
