#include "engine/Picking.h"

#include "engine/Camera.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

namespace kelmor
{

static float DistanceFromMiddle(const Bounds& bounds, const Camera& camera, Vec2 screenPoint)
{
    Vec2 low(std::numeric_limits<float>::max()), high(std::numeric_limits<float>::lowest());
    for (const float x : {-0.5f, 0.5f})
        for (const float y : {-0.5f, 0.5f})
            for (const float z : {-0.5f, 0.5f}) {
                const Vec2 corner(camera.WorldToScreen(bounds.center + bounds.size * Vec3(x, y, z)));
                low = glm::min(low, corner);
                high = glm::max(high, corner);
            }
    return glm::length((screenPoint - (low + high) / 2.0f) / glm::max((high - low) / 2.0f, Vec2(1)));
}

Object* BestAimed(std::span<const RayHit> hits, const Camera& camera, Vec2 screenPoint)
{
    Object* best = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const RayHit& hit : hits) {
        const Collider* collider = hit.object ? hit.object->Get<Collider>() : nullptr;
        if (!collider) continue;
        const float distance = DistanceFromMiddle(collider->GetBounds(), camera, screenPoint);
        if (best && distance >= least) continue;
        best = hit.object.Get();
        least = distance;
    }
    return best;
}

} // namespace kelmor
