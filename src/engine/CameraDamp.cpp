#include "engine/CameraDamp.h"

namespace kelmor
{
namespace
{
// Seconds that a value still counts as moving after it has stopped; also a tolerance in degrees.
constexpr float kSettled = 0.1f;

void ClampAxis(float& value, float from, float length)
{
    if (length > 0) value = std::clamp(value, from, from + length);
}
} // namespace

void CameraDampBase::SetSmoothOption(DampSpeed option)
{
    if (option == m_smoothOption) return;
    m_smoothOption = option;
    m_smoothTime = option == DampSpeed::Slow         ? SlowTime
                   : option == DampSpeed::Medium     ? MediumTime
                   : option == DampSpeed::MediumFast ? MediumFastTime
                                                     : FastTime;
    ResetDampVelocity();
}

void CameraDampBase::SetSmoothOption(float seconds)
{
    if (m_smoothOption == DampSpeed::Custom && seconds == m_smoothTime) return;
    m_smoothOption = DampSpeed::Custom;
    m_smoothTime = seconds;
    ResetDampVelocity();
}

// ---- number

void CameraDampFloat::SetLimits(float min, float max)
{
    IgnoreLimits = false;
    m_min = min;
    m_max = max;
    m_target = Limited(m_target);
    m_active = true;
}

void CameraDampFloat::SetCurrent(float value)
{
    m_target = m_current = Limited(value);
    m_active = false;
    ResetDampVelocity();
}

void CameraDampFloat::SetTarget(float value, DampSpeed option)
{
    m_target = IgnoreLimits ? std::max(value, 0.5f) : Limited(value);
    if (std::abs(m_current - m_target) > m_deltaMin) m_active = true;
    SetSmoothOption(option);
}

void CameraDampFloat::AddTarget(float delta, DampSpeed option)
{
    m_target = Limited(m_target + delta);
    m_active = true;
    SetSmoothOption(option);
}

bool CameraDampFloat::UpdateValue(float deltaTime)
{
    m_settleDelay = std::max(0.0f, m_settleDelay - deltaTime);
    if (!m_active) return false;
    m_current = Smooth(m_current, m_target, m_velocity, m_smoothTime, deltaTime);
    if (std::abs(m_current - m_target) < m_deltaMin) {
        m_settleDelay = kSettled;
        m_active = false;
    }
    return true;
}

// ---- angle

float CameraDampRotation::NormalizeRotation(float angle)
{
    const float rest = std::fmod(angle, 360.0f);
    return rest < 0 ? std::fmod(rest + 360, 360.0f) : rest;
}

void CameraDampRotation::SetCurrent(float angle)
{
    m_target = m_current = angle;
    m_active = false;
    ResetDampVelocity();
}

void CameraDampRotation::SetTarget(float angle, DampSpeed option)
{
    m_target = NormalizeRotation(angle);
    m_active = true;
    SetSmoothOption(option);
}

bool CameraDampRotation::UpdateValue(float deltaTime)
{
    if (!m_active) return false;
    const float way = m_target - m_current;
    if (std::abs(way) <= kSettled) {
        m_current = m_target;
    } else {
        if (std::abs(way) > 180) m_current += way > 0 ? 360.0f : -360.0f;
        m_current = NormalizeRotation(Smooth(m_current, m_target, m_velocity, m_smoothTime, deltaTime));
    }
    if (std::abs(m_target - m_current) <= kSettled) m_active = false;
    return true;
}

// ---- 2D point

void CameraDampVector2::ClampTarget()
{
    ClampAxis(m_target.x, m_boundary.x, m_boundary.width);
    ClampAxis(m_target.y, m_boundary.y, m_boundary.height);
}

void CameraDampVector2::SetCurrent(Vec2 value)
{
    m_target = m_current = value;
    m_active = false;
    ResetDampVelocity();
}

bool CameraDampVector2::UpdateValue(float deltaTime)
{
    if (!m_active) return false;
    m_current = Smooth(m_current, m_target, m_velocity, m_smoothTime, deltaTime, MaxSpeed);
    const Vec2 rest = m_target - m_current;
    if (glm::dot(rest, rest) < 0.0001f) m_active = false;
    return true;
}

// ---- 3D point

Vec2 CameraDampVector3::GetRotationResult(bool forward, float x, float y) const
{
    const Vec2 center = m_boundary.Center(), way = Vec2(x, y) - center;
    const float angle = glm::radians(m_angle), cosine = std::cos(angle), sine = std::sin(angle) * (forward ? 1.0f : -1.0f);
    return center + Vec2(way.x * cosine - way.y * sine, way.x * sine + way.y * cosine);
}

void CameraDampVector3::ClampTarget()
{
    Vec2 place{m_target.x, m_target.z};
    if (m_angle != 0) place = GetRotationResult(true, place.x, place.y);
    ClampAxis(place.x, m_boundary.x, m_boundary.width);
    ClampAxis(place.y, m_boundary.y, m_boundary.height);
    if (m_angle != 0) place = GetRotationResult(false, place.x, place.y);
    m_target = {place.x, m_target.y, place.y};
}

void CameraDampVector3::SetCurrent(const Vec3& value)
{
    m_target = value;
    ClampTarget();
    m_current = m_target;
    m_active = false;
    ResetDampVelocity();
}

bool CameraDampVector3::UpdateValue(float deltaTime)
{
    if (!m_active) return false;
    m_current = Smooth(m_current, m_target, m_velocity, m_smoothTime, deltaTime);
    const Vec3 rest = m_target - m_current;
    if (glm::dot(rest, rest) < 0.01f) m_active = false;
    return true;
}

float CameraDampVector3::RateFrom(Vec2 corner) const
{
    const Vec2 place = m_angle == 0 ? Vec2(m_target.x, m_target.z) : GetRotationResult(true, m_target.x, m_target.z);
    const float diagonal = glm::length(Vec2(m_boundary.width, m_boundary.height));
    return diagonal > 0 ? glm::length(place - corner) / diagonal : 0;
}
float CameraDampVector3::GetBoundaryRotationRate() const { return RateFrom({m_boundary.x, m_boundary.y}); }
float CameraDampVector3::GetBoundaryDistanceRate() const { return RateFrom({m_boundary.x + m_boundary.width, m_boundary.y}); }

} // namespace kelmor
