#pragma once

#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"

#include <string>

// Pictures that cells draw themselves.
namespace kelmor
{

void DrawPicture(Canvas& canvas, const std::string& name, const Rect& area); // none: nothing

// A sign on a ball: taken, worn, can be added.
void DrawMark(Canvas& canvas, const std::string& sign, const Rect& area, const Paint& ball = theme::kGold);

} // namespace kelmor
