#pragma once

#include "engine/Color.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Parses the markup in texts. [RRGGBB] and [RRGGBBAA] set the colour of the following text, [-] restores the previous colour,
// and [b] ... [/b] is bold. [[] gives a bracket. Brackets that aren't markup are shown unchanged.
namespace kelmor
{

struct MarkedText
{
    // A part of the text with one look.
    struct Run
    {
        std::size_t start, end; // in bytes
        std::optional<Color> color;
        bool bold;
    };
    std::string plain;
    std::vector<Run> runs; // empty if there is no markup
};

MarkedText ReadMarkup(std::string_view text);
std::string StripMarkup(std::string_view text);
std::string EscapeMarkup(std::string_view text); // the result is shown exactly like the input

} // namespace kelmor
