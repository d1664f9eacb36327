#include "config/Lines.h"

#include "engine/Geometry.h"

namespace kelmor::KUtility
{

bool IsForwardOf(const Vec3& origin, const Vec3& direction, const Vec3& point)
{
    return glm::dot(direction, point - origin) >= 0;
}

bool IsRightOf(const Vec3& origin, const Vec3& forward, const Vec3& point)
{
    return IsForwardOf(origin, TurnAbout(kUp, 270) * forward, point);
}

float DistanceToLine(const Vec3& origin, const Vec3& direction, const Vec3& point)
{
    return glm::length(glm::cross(direction, point - origin));
}

Vec3 ClosestPointOnRay(const Vec3& origin, const Vec3& direction, const Vec3& point)
{
    return Math3d::ProjectPointOnLine(origin, direction, point);
}

Vec3 ClosestPointOnLine(const Vec3& lineStart, const Vec3& lineEnd, const Vec3& point)
{
    const Vec3 line = lineEnd - lineStart;
    const float share = glm::dot(point - lineStart, line) / glm::dot(line, line);
    if (share < 0) return lineStart;
    if (share > 1) return lineEnd;
    return lineStart + line * share;
}

} // namespace kelmor::KUtility

namespace kelmor::Math3d
{

Vec3 ProjectPointOnLine(const Vec3& linePoint, const Vec3& lineVec, const Vec3& point)
{
    return linePoint + lineVec * glm::dot(point - linePoint, lineVec);
}

bool AreLineSegmentsCrossing(const Vec3& pointA1, const Vec3& pointA2, const Vec3& pointB1, const Vec3& pointB2)
{
    const Vec3 alongA = Direction(pointA2 - pointA1), alongB = Direction(pointB2 - pointB1);
    // Find where the infinite lines are closest to each other.
    const float a = glm::dot(alongA, alongA), b = glm::dot(alongA, alongB), e = glm::dot(alongB, alongB);
    const float parallel = a * e - b * b;
    if (parallel == 0) return false;
    const Vec3 between = pointB1 - pointA1;
    const float c = glm::dot(alongA, between), f = glm::dot(alongB, between);
    const auto isOn = [](const Vec3& point, const Vec3& start, const Vec3& end) {
        return glm::dot(point - start, end - start) > 0 && glm::length(point - start) <= glm::length(end - start);
    };
    return isOn(pointA1 + alongA * ((c * e - f * b) / parallel), pointA1, pointA2) &&
           isOn(pointB1 + alongB * ((c * b - f * a) / parallel), pointB1, pointB2);
}

} // namespace kelmor::Math3d
