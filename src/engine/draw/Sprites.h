#pragma once

#include "engine/Rect.h"
#include "engine/Vector.h"

#include <span>

namespace kelmor
{

class Camera;
class Canvas;
class Particles;
class Raster;

// Everything that flies and glows before the camera, over the faces that the raster has drawn, and hidden by them.
// The rectangle is the camera's, in pixels.
void DrawSprites(const Camera& camera, const Raster& raster, Canvas& canvas, const Rect& pixels);

// What these emit, in the plane of the interface: the matrix leads from the world to the rectangle's pixels, y downwards.
void DrawSprites(std::span<Particles* const> emitters, const Matrix& toPixels, Canvas& canvas, const Rect& pixels);

} // namespace kelmor
