#pragma once

#include "engine/Physics.h"

#include <span>

namespace kelmor
{

class Camera;

// Chooses the object that a tap means where several colliders lie behind each other. The first one is often wrong, because a
// collider is a box round the whole object and covers what is seen past it.
//     Object* building = BestAimed(Physics::CastAll(camera.ScreenRay(point), layers), camera, point);
// Returns the object whose collider has its middle nearest to the point on the screen, measured in halves of the collider's
// width and height there. Null if no hit has a collider.
Object* BestAimed(std::span<const RayHit> hits, const Camera& camera, Vec2 screenPoint);

} // namespace kelmor
