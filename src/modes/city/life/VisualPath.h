#pragma once

#include "engine/Object.h"

#include <vector>

namespace kelmor
{

// A way made by hand, from point to point; who follows it looks as they do.
class VisualPath : public Component
{
    COMPONENT(VisualPath)
    std::vector<Ref<Object>> points;
    Vec3 Destination() const { return points.empty() || !points.back() ? Vec3(0) : points.back()->Position(); }
};

} // namespace kelmor
