#pragma once

#include "engine/Color.h"

namespace kelmor
{

// What is over the world, above the haze. Whoever changes it puts it back when he leaves.
struct Sky
{
    static constexpr Color kUsual = Color::Hex(0x3F6FB0);
    inline static Color top = kUsual;
};

} // namespace kelmor
