#pragma once

#include "engine/Renderer.h"
#include "engine/draw/Raster.h"

#include <array>
#include <memory>
#include <vector>

namespace kelmor
{

// A face of a solid, relative to the object.
struct SolidFace
{
    std::array<Vec3, 4> corners; // flat; clockwise as seen from outside
    int count = 4;
    Color color;
    Surface::Kind kind = Surface::Kind::Plain;
};

struct Solid
{
    std::vector<SolidFace> faces; // none if the form doesn't consist of faces
    Bounds bounds;                // relative to the object
};
// Returns the solid for a look. It is cached.
std::shared_ptr<const Solid> SolidOf(const Renderer::Look& look, const Color& color);

} // namespace kelmor
