#pragma once

#include "engine/Vector.h"

namespace kelmor::KUtility
{

// Whether the point is in front of the plane through `origin`, or on it.
bool IsForwardOf(const Vec3& origin, const Vec3& direction, const Vec3& point);
// The right side is 270 degrees about the up axis from `forward`: -x for +z.
bool IsRightOf(const Vec3& origin, const Vec3& forward, const Vec3& point);

// `direction` must have length 1.
float DistanceToLine(const Vec3& origin, const Vec3& direction, const Vec3& point);
Vec3 ClosestPointOnRay(const Vec3& origin, const Vec3& direction, const Vec3& point);   // may lie behind the origin
Vec3 ClosestPointOnLine(const Vec3& lineStart, const Vec3& lineEnd, const Vec3& point); // never beyond the ends

} // namespace kelmor::KUtility

namespace kelmor::Math3d
{

Vec3 ProjectPointOnLine(const Vec3& linePoint, const Vec3& lineVec, const Vec3& point); // `lineVec` must have length 1
// Parallel segments never cross. A crossing exactly at the start of a segment doesn't count.
bool AreLineSegmentsCrossing(const Vec3& pointA1, const Vec3& pointA2, const Vec3& pointB1, const Vec3& pointB2);

} // namespace kelmor::Math3d
