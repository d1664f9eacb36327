#pragma once

#include "engine/draw/Canvas.h"

#include <cmath>

namespace kelmor
{

// Draws with a tint and optionally without colours (grey: 1).
//     DrawTinted(canvas, area, kWhite, 1, [&](Canvas& into, const Rect& room) { texture->Paint(into, room); });
void DrawTinted(Canvas& canvas, const Rect& area, const Color& tint, float grey, const auto& draw)
{
    constexpr float kSpill = 4; // drawn beyond the area, for example by outlines
    if (tint == kWhite && grey <= 0) {
        draw(canvas, area);
        return;
    }
    const float scale = canvas.PixelsPerUnit();
    const Rect all = area.Grown(kSpill);
    Picture own(static_cast<int>(std::ceil(all.width * scale)), static_cast<int>(std::ceil(all.height * scale)));
    {
        Canvas inner(own, scale);
        draw(inner, {kSpill, kSpill, area.width, area.height});
    }
    canvas.Copy(own.Tinted(tint, grey), all.Position());
}

} // namespace kelmor
