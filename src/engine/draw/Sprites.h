#pragma once

#include "engine/Rect.h"

namespace kelmor
{

class Camera;
class Canvas;
class Raster;

// Everything that flies and glows before the camera, over the faces that the raster has drawn, and hidden by them.
// The rectangle is the camera's, in pixels.
void DrawSprites(const Camera& camera, const Raster& raster, Canvas& canvas, const Rect& pixels);

} // namespace kelmor
