#pragma once

#include "engine/Rect.h"

#include <string_view>

namespace kelmor
{

class Canvas;

// Mountains, mist and a castle: stands in for the large pictures that the game lacks. The same name always gives the same
// land; "night", "dusk", "dawn", "autumn" and "winter" in it choose the hour.
void PaintLandscape(Canvas& canvas, std::string_view name, const Rect& to);

} // namespace kelmor
