#pragma once

#include "engine/Color.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <string>

namespace kelmor
{

// A colour as texts name it: "[" + HexOf(color) + "]" begins that colour, "[-]" ends it.
inline std::string HexOf(const Color& color)
{
    const auto part = [](float share) { return static_cast<int>(std::lround(std::clamp(share, 0.0f, 1.0f) * 255)); };
    return fmt::format("{:02X}{:02X}{:02X}", part(color.r), part(color.g), part(color.b));
}

} // namespace kelmor
