#pragma once

#include "engine/Rect.h"

#include <string_view>

namespace kelmor
{

class Canvas;

// Draws an icon of an everyday object, such as a gem, a sword or an arrow, if the name contains a word for it. Otherwise
// returns false.
bool PaintGlyph(Canvas& canvas, std::string_view name, const Rect& square);

} // namespace kelmor
