#include "engine/Screen.h"

#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/WorldPainter.h"
#include "engine/ui/UIPainter.h"

namespace kelmor
{

void Screen::Draw(Picture& target)
{
    if (!UIPainter::HidesWorld()) {
        Canvas canvas(target);
        canvas.Clear(kBlack);
        for (const Camera* camera : Camera::All())
            if (!camera->Target()) WorldPainter::Draw(*camera, canvas);
    }
    UIPainter::Draw(target);
}

std::uint64_t Screen::Changes()
{
    std::uint64_t changes = UIPainter::Changes();
    if (UIPainter::HidesWorld()) return changes; // ignores changes of the hidden world
    for (const Camera* camera : Camera::All())
        if (!camera->Target()) changes = changes * 31 + WorldPainter::Changes(*camera);
    return changes;
}

bool Screen::Save(const std::string& file)
{
    Picture picture(Device::Facts().screenWidth, Device::Facts().screenHeight);
    Draw(picture);
    return picture.Save(file);
}

} // namespace kelmor
