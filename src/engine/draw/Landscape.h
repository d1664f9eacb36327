#pragma once

#include "engine/Rect.h"

#include <string_view>

namespace kelmor
{

class Canvas;

// Draws a landscape as a placeholder for a large picture. The same name always gives the same landscape. The words "night",
// "dusk", "dawn", "autumn" and "winter" in the name set the light.
void PaintLandscape(Canvas& canvas, std::string_view name, const Rect& to);

} // namespace kelmor
