#pragma once

#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"

#include <string>

// Functions for cells that draw pictures themselves.
//     if (m_isChosen) DrawMark(canvas, "icon_check", {area.Right() - 44, area.y + 6, 38, 38});
namespace kelmor
{

void DrawPicture(Canvas& canvas, const std::string& name, const Rect& area); // draws nothing if the name is empty

// Draws a sign on a ball, for example for "selected", "worn" or "can be added".
void DrawMark(Canvas& canvas, const std::string& sign, const Rect& area, const Paint& ball = theme::kGold);

} // namespace kelmor
