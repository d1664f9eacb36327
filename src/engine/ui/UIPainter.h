#pragma once

#include "engine/draw/Picture.h"
#include "engine/draw/TextBlock.h"

#include <cstdint>
#include <vector>

namespace kelmor
{

class Canvas;
class UIWidget;

// Draws the interface over the existing content of a picture. The picture of each widget is cached until the widget changes.
class UIPainter
{
public:
    static void Draw(Canvas& canvas, const Picture& target); // the canvas draws into that picture
    // Returns a number that changes if drawing again would give another picture.
    static std::uint64_t Changes();
    // Whether the interface covers the whole world.
    static bool HidesWorld() { return FirstSeen() > 0; }
    // Whether the interface hides more than half of the world's light.
    static bool VeilsWorld() { return FirstSeen(0.5f) > 0; }
    // Returns parts that the interface will cover completely.
    static std::vector<Rect> Covered(const Picture& target) { return PartsOf(Covers(target)); }
    // Returns the texts that a widget draws. Positions are relative to its upper left corner, in its units.
    static std::vector<TextBlock::Shown> TextsOf(const UIWidget& widget);

private:
    struct Cover
    {
        std::size_t widget; // its index
        Rect part;          // in pixels; nothing shines through
    };
    static std::vector<Cover> Covers(const Picture& target);
    static std::vector<Rect> PartsOf(const std::vector<Cover>& covers);
    // Returns the index after the last widget that covers the whole screen and hides at least this share of what is behind it.
    // 0: there is none.
    static std::size_t FirstSeen(float share = 1);
    static PictureRef Paint(const UIWidget& widget, float scale);
};

} // namespace kelmor
