#pragma once

#include "engine/Rect.h"
#include "engine/Vector.h"

#include <memory>
#include <span>

namespace kelmor
{

class Camera;
class Canvas;
class Particles;
class Raster;

// Draws all particles and trails that the camera sees, after the raster has drawn the faces, which may hide them. The rectangle
// is the camera's, in pixels.
void DrawSprites(const Camera& camera, const std::shared_ptr<const Raster>& raster, Canvas& canvas, const Rect& pixels);

// Draws particles in the interface. The matrix converts world positions to pixels of the rectangle, with y pointing down.
void DrawSprites(std::span<Particles* const> emitters, const Matrix& toPixels, Canvas& canvas, const Rect& pixels);

} // namespace kelmor
