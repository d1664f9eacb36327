#include "ui/UIRedDot.h"

#include "engine/draw/Canvas.h"

namespace kelmor
{

void UIRedDot::Paint(Canvas& canvas, const Rect& area)
{
    const Rect ball = area.Grown(-3);
    canvas.Fill(Shape::Oval(ball), Paint::Down({Color::Hex(0xFF7A62), Color::Hex(0xC92A1E)}));
    canvas.Outline(Shape::Oval(ball), kWhite, 3);
}

} // namespace kelmor
