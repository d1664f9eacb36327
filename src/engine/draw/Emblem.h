#pragma once

#include "engine/Rect.h"

#include <string_view>

namespace kelmor
{

class Canvas;

// Stands in for a picture that doesn't exist yet: the same name always gives the same drawing. What a name speaks of is
// drawn ("icon_resgemcurrency" is a gem), heroes get a face, frames and backgrounds leave room for what they go with, and
// everything else is a coloured tile with initials, so that a player can tell things apart.
void PaintEmblem(Canvas& canvas, std::string_view name, const Rect& to);

} // namespace kelmor
