#include "ui/Marks.h"

#include "engine/draw/Texture.h"

namespace kelmor
{

void DrawPicture(Canvas& canvas, const std::string& name, const Rect& area)
{
    if (const TexturePtr texture = name.empty() ? nullptr : Atlas::Default()->Find(name)) texture->Paint(canvas, area);
}

void DrawMark(Canvas& canvas, const std::string& sign, const Rect& area, const Paint& ball)
{
    canvas.Fill(Shape::Oval(area), ball);
    DrawPicture(canvas, sign, area.Grown(-area.width * 0.17f));
}

} // namespace kelmor
