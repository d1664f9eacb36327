#pragma once

#include <cstdint>

namespace kelmor
{

class Camera;
class Canvas;

// Draws the world as a camera sees it: solids, characters, and their names. The canvas is the whole screen or the camera's
// texture.
class WorldPainter
{
public:
    // `isVeiled`: something dark will cover the picture, so it needs less care.
    static void Draw(const Camera& camera, Canvas& canvas, bool isVeiled = false);
    // Returns a number that changes if drawing again may give another picture.
    static std::uint64_t Changes(const Camera& camera);
};

} // namespace kelmor
