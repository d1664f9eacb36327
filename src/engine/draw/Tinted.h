#pragma once

#include "engine/draw/Canvas.h"

#include <cmath>

namespace kelmor
{

// Draws with a tint and optionally without colours: grey is 0 for all colours, 1 for none.
//     DrawTinted(canvas, area, kWhite, 1, [&](Canvas& into, const Rect& room) { texture->Paint(into, room); });
void DrawTinted(Canvas& canvas, const Rect& area, const Color& tint, float grey, const auto& draw)
{
    if (tint == kWhite && grey <= 0) {
        draw(canvas, area);
        return;
    }
    constexpr float kSpill = 4; // letters may extend slightly beyond the area
    const float scale = canvas.PixelsPerUnit();
    const Rect all = area.Grown(kSpill);
    Picture own(static_cast<int>(std::ceil(all.width * scale)), static_cast<int>(std::ceil(all.height * scale)));
    {
        Canvas inner(own, scale);
        draw(inner, Rect{kSpill, kSpill, area.width, area.height});
    }
    canvas.Copy(own.Tinted(tint, grey), all.Position());
}

} // namespace kelmor
