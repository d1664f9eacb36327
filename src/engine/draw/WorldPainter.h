#pragma once

#include <cstdint>

namespace kelmor
{

class Camera;
class Canvas;

// Draws the world as a camera sees it, simply: solids in their colours, playing pieces for people, names over them. The
// canvas is the whole screen, or the camera's texture.
class WorldPainter
{
public:
    static void Draw(const Camera& camera, Canvas& canvas);
    // Another number if the next drawing may give another picture.
    static std::uint64_t Changes(const Camera& camera);
};

} // namespace kelmor
