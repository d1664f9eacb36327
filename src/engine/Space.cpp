#include "engine/Space.h"

#include "engine/Object.h"

#include <glm/common.hpp>

namespace kelmor
{

LayerMask MaskOf(std::initializer_list<std::string_view> layers)
{
    LayerMask mask = 0;
    for (const std::string_view layer : layers) mask |= LayerMask{1} << LayerNumber(layer);
    return mask;
}

Bounds Bounds::Of(const Matrix& place, const Vec3& center, const Vec3& size)
{
    Vec3 reach{0};
    for (int axis = 0; axis < 3; ++axis) reach += glm::abs(Vec3(place[axis]) * size[axis] / 2.0f);
    return {Vec3(place * Vec4(center, 1)), reach * 2.0f};
}

} // namespace kelmor
