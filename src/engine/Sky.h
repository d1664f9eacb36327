#pragma once

#include "engine/Color.h"

namespace kelmor
{

// The colour of the sky above the haze. Screens that change it must restore it when they close.
struct Sky
{
    static constexpr Color kUsual = Color::Hex(0x3F6FB0);
    inline static Color top = kUsual;
};

} // namespace kelmor
