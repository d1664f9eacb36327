#pragma once

#include "engine/Color.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What texts may carry: [RRGGBB] and [RRGGBBAA] colour what follows, [-] goes back to the colour before, [b] ... [/b] is
// bold, [[] is a bracket, and so is any other one.
namespace kelmor
{

struct MarkedText
{
    // A stretch of the plain text that looks the same.
    struct Run
    {
        std::size_t start, end; // bytes
        std::optional<Color> color;
        bool bold;
    };
    std::string plain;
    std::vector<Run> runs; // only where something is marked
};

MarkedText ReadMarkup(std::string_view text);
std::string StripMarkup(std::string_view text);
std::string EscapeMarkup(std::string_view text); // shows as it stands

} // namespace kelmor
