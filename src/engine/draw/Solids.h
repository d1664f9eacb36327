#pragma once

#include "engine/Renderer.h"
#include "engine/draw/Raster.h"

#include <array>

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

// Returns the faces for a look. They are cached. The result is empty if the form doesn't consist of faces.
std::shared_ptr<const std::vector<SolidFace>> FacesOf(const Renderer::Look& look, const Color& color);

} // namespace kelmor
