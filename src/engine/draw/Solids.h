#pragma once

#include "engine/Renderer.h"

#include <array>

namespace kelmor
{

// What the forms of buildings are made of, in the object's own frame.
struct SolidFace
{
    std::array<Vec3, 4> corners; // seen from outside they go round clockwise
    int count = 4;
    Color color;
    bool isLit = false; // shines by itself: windows
};

// Convex, so that its faces never hide each other.
struct SolidPart
{
    int storey = 0; // higher ones are drawn over lower ones
    Vec3 center{0};
    std::vector<SolidFace> faces;
};

// Kept; empty for a form that isn't built of faces.
const std::vector<SolidPart>& PartsOf(const Renderer::Look& look, const Color& color);

} // namespace kelmor
