#pragma once

#include "engine/draw/Picture.h"
#include "engine/draw/TextBlock.h"

#include <cstdint>
#include <vector>

namespace kelmor
{

class UIWidget;

// Draws the interface over the existing content of a picture. The picture of each widget is cached until the widget changes.
class UIPainter
{
public:
    static void Draw(Picture& target);
    // Returns a number that changes if drawing again would give another picture.
    static std::uint64_t Changes();
    // Whether the interface covers the whole world.
    static bool HidesWorld() { return FirstSeen() > 0; }
    // Returns parts that the interface will cover completely. `first`: only widgets from this index on.
    static std::vector<Rect> Covered(const Picture& target, std::size_t first = 0);
    // Returns the texts that a widget draws. Positions are relative to its upper left corner, in its units.
    static std::vector<TextBlock::Shown> TextsOf(const UIWidget& widget);

private:
    // Returns the index after the last widget that covers the whole screen. 0: there is none.
    static std::size_t FirstSeen();
    static const Picture* Paint(const UIWidget& widget, float scale);
};

} // namespace kelmor
