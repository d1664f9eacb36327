#pragma once

#include "engine/Renderer.h"
#include "engine/draw/Raster.h"

#include <array>

namespace kelmor
{

// What the forms of the world are made of, in the object's own frame.
struct SolidFace
{
    std::array<Vec3, 4> corners; // flat; seen from outside they go round clockwise
    int count = 4;
    Color color;
    Surface::Kind kind = Surface::Kind::Plain;
};

// Kept; empty for a form that isn't built of faces.
std::shared_ptr<const std::vector<SolidFace>> FacesOf(const Renderer::Look& look, const Color& color);

} // namespace kelmor
