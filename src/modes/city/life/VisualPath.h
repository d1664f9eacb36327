#pragma once

#include "engine/Object.h"

#include <vector>

namespace kelmor
{

// A predefined path from point to point. Objects that follow it take over the points' rotations.
class VisualPath : public Component
{
    COMPONENT(VisualPath)
    std::vector<Ref<Object>> points;
    Vec3 Destination() const { return points.empty() || !points.back() ? Vec3(0) : points.back()->Position(); }
};

} // namespace kelmor
