#include "engine/Geometry.h"

#include <glm/gtc/quaternion.hpp>
#include <glm/trigonometric.hpp>

namespace kelmor
{
namespace
{
float InCircle(float degrees)
{
    const float turned = std::fmod(degrees, 360.0f);
    const float angle = turned < 0 ? turned + 360 : turned;
    return angle < 360 ? angle : 0;
}
} // namespace

Quat ValidTurn(const Quat& turn)
{
    const float length = glm::length(turn);
    return length > 0 && std::isfinite(length) ? turn / length : kNoTurn;
}

Quat Blend(const Quat& a, const Quat& b, float share)
{
    return glm::slerp(ValidTurn(a), ValidTurn(b), std::clamp(share, 0.0f, 1.0f));
}

Quat TurnTowards(const Quat& from, const Quat& to, float mostDegrees)
{
    const float angle = AngleBetween(from, to);
    return angle <= mostDegrees || angle == 0 ? ValidTurn(to) : Blend(from, to, mostDegrees / angle);
}

Quat TurnAbout(const Vec3& axis, float degrees)
{
    const Vec3 direction = Direction(axis);
    return direction == Vec3(0) ? kNoTurn : glm::angleAxis(glm::radians(degrees), direction);
}

Quat TurnOf(const Vec3& degrees)
{
    return TurnAbout(kUp, degrees.y) * TurnAbout(kRight, degrees.x) * TurnAbout(kForward, degrees.z);
}

Vec3 AnglesOf(const Quat& given)
{
    const glm::mat3 turned = glm::mat3_cast(ValidTurn(given));
    const float sine = std::clamp(-turned[2].y, -1.0f, 1.0f);
    const float x = std::asin(sine);
    float y, z;
    if (std::abs(sine) < 0.99999f) {
        y = std::atan2(turned[2].x, turned[2].z);
        z = std::atan2(turned[0].y, turned[1].y);
    } else { // straight up or down, where rotations about y and z are the same
        y = std::atan2(-turned[0].z, turned[0].x);
        z = 0;
    }
    return {InCircle(glm::degrees(x)), InCircle(glm::degrees(y)), InCircle(glm::degrees(z))};
}

Quat LookAlong(const Vec3& direction, const Vec3& up)
{
    const Vec3 forward = Direction(direction);
    if (forward == Vec3(0)) return kNoTurn;
    Vec3 right = Direction(glm::cross(up, forward));
    if (right == Vec3(0)) right = Direction(glm::cross(std::abs(forward.y) > 0.5f ? Vec3(0, 0, -forward.y) : kUp, forward));
    return glm::normalize(glm::quat_cast(glm::mat3(right, glm::cross(forward, right), forward)));
}

float AngleBetween(const Quat& a, const Quat& b)
{
    const Quat way = glm::conjugate(ValidTurn(a)) * ValidTurn(b);
    return glm::degrees(2 * std::atan2(glm::length(Vec3(way.x, way.y, way.z)), std::abs(way.w)));
}

float AngleBetween(const Vec3& a, const Vec3& b)
{
    return glm::degrees(std::acos(std::clamp(glm::dot(Direction(a), Direction(b)), -1.0f, 1.0f)));
}

Vec3 IntoFrame(const Matrix& toWorld, const Vec3& point) { return Vec3(glm::inverse(toWorld) * Vec4(point, 1)); }
Vec3 OutOfFrame(const Matrix& toWorld, const Vec3& point) { return Vec3(toWorld * Vec4(point, 1)); }

} // namespace kelmor
