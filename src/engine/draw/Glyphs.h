#pragma once

#include "engine/Rect.h"

#include <string_view>

namespace kelmor
{

class Canvas;

// Small drawings of everyday things: a gem, a sword, a letter, an arrow. Found by a word within the name; false if it
// speaks of none.
bool PaintGlyph(Canvas& canvas, std::string_view name, const Rect& square);

} // namespace kelmor
