#pragma once

#include "engine/Vector.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <limits>

// Functions for movement and rotation. Angles are in degrees.
namespace kelmor
{

inline constexpr Vec3 kRight{1, 0, 0}, kUp{0, 1, 0}, kForward{0, 0, 1};
inline constexpr Quat kNoTurn{1, 0, 0, 0};

// Scales a vector to length 1. Returns zero if the vector is too short to have a direction.
template <class Vector>
Vector Direction(const Vector& vector)
{
    const float length = glm::length(vector);
    return length > 1e-5f ? vector / length : Vector(0);
}

// Interpolates from a to b. The share is clamped to 0 to 1.
template <class Value>
Value Blend(const Value& a, const Value& b, float share)
{
    return a + (b - a) * std::clamp(share, 0.0f, 1.0f);
}
Quat Blend(const Quat& a, const Quat& b, float share);

// Interpolates from b to c on a smooth curve through all four points.
template <class Vector>
Vector Curved(const Vector& a, const Vector& b, const Vector& c, const Vector& d, float share)
{
    return b + (c - a + (2.0f * a - 5.0f * b + 4.0f * c - d + (3.0f * (b - c) + d - a) * share) * share) * (share / 2);
}

// Moves towards the target by at most one step.
template <class Value>
Value MoveTowards(const Value& from, const Value& to, float most)
{
    const Value way = to - from;
    const float length = [&way] {
        if constexpr (std::is_arithmetic_v<Value>)
            return std::abs(way);
        else
            return glm::length(way);
    }();
    return length <= most || length == 0 ? to : from + way / length * most;
}
Quat TurnTowards(const Quat& from, const Quat& to, float mostDegrees);

// A critically damped spring: reaches the target in about the given time, without overshooting.
template <class Value>
Value Smooth(const Value& value, const Value& target, Value& velocity, float seconds, float step,
             float fastest = std::numeric_limits<float>::infinity())
{
    constexpr bool kScalar = std::is_arithmetic_v<Value>;
    seconds = std::max(0.0001f, seconds);
    const float pull = 2 / seconds;
    const float x = pull * step;
    const float fade = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    const float farthest = fastest * seconds;
    Value change = value - target;
    if constexpr (kScalar)
        change = std::clamp(change, -farthest, farthest);
    else if (const float length = glm::length(change); length > farthest)
        change = change / length * farthest;
    const Value swing = (velocity + change * pull) * step;
    const Value next = value - change + (change + swing) * fade;
    bool past;
    if constexpr (kScalar)
        past = (target > value) == (next > target);
    else
        past = glm::dot(target - value, next - target) > 0;
    velocity = past ? Value(0) : (velocity - swing * pull) * fade;
    return past ? target : next;
}

// Returns no rotation for a quaternion of zeros, which is the default in records.
Quat ValidTurn(const Quat& turn);
// Applies the rotations in the order z, x, y.
Quat TurnOf(const Vec3& degrees);
Vec3 AnglesOf(const Quat& turn); // each in [0, 360)
Quat TurnAbout(const Vec3& axis, float degrees);
// Rotates "forward" to the direction. Returns no rotation if the direction is zero.
Quat LookAlong(const Vec3& direction, const Vec3& up = kUp);
float AngleBetween(const Quat& a, const Quat& b);
float AngleBetween(const Vec3& a, const Vec3& b);

// Converts a point from world space to the space of an object, given its ToWorld matrix, and back.
Vec3 IntoFrame(const Matrix& toWorld, const Vec3& point);
Vec3 OutOfFrame(const Matrix& toWorld, const Vec3& point);

} // namespace kelmor
