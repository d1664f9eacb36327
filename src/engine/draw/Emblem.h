#pragma once

#include "engine/Rect.h"

#include <string_view>

namespace kelmor
{

class Canvas;

// Draws a placeholder for a picture that doesn't exist yet. The same name always gives the same drawing. If the name contains a
// known word, the object is drawn: "icon_resgemcurrency" gives a gem. Heroes get a face, frames and backgrounds a simple
// pattern. All others are coloured tiles with initials, so that players can tell them apart.
void PaintEmblem(Canvas& canvas, std::string_view name, const Rect& to);

} // namespace kelmor
