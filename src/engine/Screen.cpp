#include "engine/Screen.h"

#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/WorldPainter.h"
#include "engine/ui/UIPainter.h"

#include <vector>

namespace kelmor
{

void Screen::Draw(Picture& target)
{
    Canvas canvas(target);
    if (!UIPainter::HidesWorld()) {
        std::vector<Camera*> cameras = Camera::All();
        std::erase_if(cameras, [](const Camera* camera) { return camera->Target() != nullptr; });
        if (cameras.empty() || cameras[0]->area != Rect{0, 0, 1, 1} || cameras[0]->clear != Camera::Clear::Sky)
            canvas.Clear(kBlack);
        canvas.SetCovered(UIPainter::Covered(target));
        for (const Camera* camera : cameras) WorldPainter::Draw(*camera, canvas, UIPainter::VeilsWorld());
    }
    UIPainter::Draw(canvas, target);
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
