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
    {
        Canvas canvas(target);
        canvas.Clear(kBlack);
        for (const Camera* camera : Camera::All())
            if (!camera->Target()) WorldPainter::Draw(*camera, canvas);
    }
    UIPainter::Draw(target);
}

std::uint64_t Screen::Changes() { return WorldPainter::Changes() * 31 + UIPainter::Changes(); }

bool Screen::Save(const std::filesystem::path& file)
{
    Picture picture(Device::Facts().screenWidth, Device::Facts().screenHeight);
    Draw(picture);
    return picture.Save(file);
}

} // namespace kelmor
