#pragma once

#include "engine/draw/Picture.h"
#include "engine/draw/TextBlock.h"

#include <cstdint>

namespace kelmor
{

class UIWidget;

// Draws the interface over whatever is in a picture already. Each widget's own picture is kept until it changes.
class UIPainter
{
public:
    static void Draw(Picture& target);
    // Another number if the next drawing would give another picture.
    static std::uint64_t Changes();
    // Whether the world behind the interface can't be seen.
    static bool HidesWorld() { return FirstSeen() > 0; }
    // What a widget writes, its own labels and buttons as well as what is drawn by hand. From its upper left corner, in its
    // units.
    static std::vector<TextBlock::Shown> TextsOf(const UIWidget& widget);

private:
    // Of all widgets: the place behind the first that is worth drawing. 0: nothing covers the whole screen.
    static std::size_t FirstSeen();
    static const Picture* Paint(const UIWidget& widget, float scale);
};

} // namespace kelmor
