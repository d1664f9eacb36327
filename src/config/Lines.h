#pragma once

#include "engine/Vector.h"

namespace kelmor::KUtility
{

// In front of a plane through the origin, or on it.
bool IsForwardOf(const Vec3& origin, const Vec3& direction, const Vec3& point);
// The side that lies 270 degrees about the up axis from "forward": for +z it is that of -x.
bool IsRightOf(const Vec3& origin, const Vec3& forward, const Vec3& point);

// Directions have length 1 here.
float DistanceToLine(const Vec3& origin, const Vec3& direction, const Vec3& point);
Vec3 ClosestPointOnRay(const Vec3& origin, const Vec3& direction, const Vec3& point);   // behind the origin as well
Vec3 ClosestPointOnLine(const Vec3& lineStart, const Vec3& lineEnd, const Vec3& point); // never beyond an end

} // namespace kelmor::KUtility

namespace kelmor::Math3d
{

Vec3 ProjectPointOnLine(const Vec3& linePoint, const Vec3& lineVec, const Vec3& point); // lineVec has length 1
// Parallel ones never cross; a crossing exactly at a segment's start doesn't count.
bool AreLineSegmentsCrossing(const Vec3& pointA1, const Vec3& pointA2, const Vec3& pointB1, const Vec3& pointB2);

} // namespace kelmor::Math3d
