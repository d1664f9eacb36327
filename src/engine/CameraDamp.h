#pragma once

#include "engine/Geometry.h"
#include "engine/Rect.h"

// Smoothed values for cameras. Each has a current value that follows a target like a critically damped spring.
//     m_damp.SetTarget(offset, 0.25f);
//     if (m_damp.UpdateValue(seconds)) Place(m_damp.GetValue());
namespace kelmor
{

class CameraDampBase
{
public:
    enum class DampSpeed
    {
        Slow,
        Medium,
        MediumFast,
        Fast,
        Custom
    };
    virtual ~CameraDampBase() = default;

    // In seconds. A change takes effect when the speed is next selected.
    float FastTime = 0.05f, SlowTime = 2, MediumTime = 0.5f, MediumFastTime = 0.1f;

    void SetSmoothOption(DampSpeed option); // a different speed starts from rest
    void SetSmoothOption(float seconds);
    virtual void ResetDampVelocity() = 0;
    // Advances by one step. Returns whether the value was moving before.
    virtual bool UpdateValue(float deltaTime) = 0;

protected:
    bool m_active = false;
    float m_smoothTime = 2;

private:
    DampSpeed m_smoothOption = DampSpeed::Slow;
};

// A smoothed distance. Without limits, its target is at least 0.5.
class CameraDampFloat : public CameraDampBase
{
public:
    explicit CameraDampFloat(float deltaMin) : m_deltaMin(deltaMin) {}

    bool IsActive() const { return m_active || m_settleDelay > 0; } // stays true for a moment after the movement
    bool IgnoreLimits = true;
    void SetLimits(float min, float max);
    void SetCurrent(float value);
    float GetTarget() const { return m_target; }
    void SetTarget(float value, DampSpeed option);
    void AddTarget(float delta, DampSpeed option);
    float GetValue() const { return m_current; }
    float GetRatio() const { return Ratio(m_current); } // position between the limits; 0 if they are equal
    float GetTargetRatio() const { return Ratio(m_target); }

    void ResetDampVelocity() override { m_velocity = 0; }
    bool UpdateValue(float deltaTime) override;

private:
    float Limited(float value) const { return IgnoreLimits ? value : std::clamp(value, m_min, m_max); }
    float Ratio(float value) const { return m_max > m_min ? (value - m_min) / (m_max - m_min) : 0; }
    float m_target = 0, m_current = 0, m_min = 0, m_max = 0, m_velocity = 0, m_settleDelay = 0;
    const float m_deltaMin;
};

// An angle in degrees. It turns in the shorter direction.
class CameraDampRotation : public CameraDampBase
{
public:
    static float NormalizeRotation(float angle); // to [0, 360)

    bool IsActive() const { return m_active; }
    void SetCurrent(float angle);
    float GetTarget() const { return m_target; }
    void SetTarget(float angle, DampSpeed option);
    void AddTarget(float delta, DampSpeed option) { SetTarget(m_target + delta, option); }
    float GetValue() const { return m_current; }

    void ResetDampVelocity() override { m_velocity = 0; }
    bool UpdateValue(float deltaTime) override;

private:
    float m_target = 0, m_current = 0, m_velocity = 0;
};

// The smoothing is a DampSpeed or a time in seconds. A limit with zero width or height doesn't restrict that axis.
class CameraDampVector2 : public CameraDampBase
{
public:
    void SetLimit(const Rect& limit) { m_boundary = limit; }
    const Rect& GetLimit() const { return m_boundary; }
    float MaxSpeed = std::numeric_limits<float>::infinity();

    void SetCurrent(Vec2 value);
    Vec2 GetTarget() const { return m_target; }
    template <class Smoothing>
    void SetTarget(Vec2 value, Smoothing smoothing)
    {
        m_target = value;
        ClampTarget();
        m_active = true;
        SetSmoothOption(smoothing);
    }
    template <class Smoothing>
    void AddTarget(Vec2 delta, Smoothing smoothing)
    {
        SetTarget(m_target + delta, smoothing);
    }
    void ClampTarget();
    Vec2 GetValue() const { return m_current; }

    void ResetDampVelocity() override { m_velocity = Vec2(0); }
    bool UpdateValue(float deltaTime) override;

private:
    Vec2 m_target{0}, m_current{0}, m_velocity{0};
    Rect m_boundary{0, 0, 0, 0};
};

// A position. Its limit is a rectangle on the ground (x and z), which may be rotated about its centre.
class CameraDampVector3 : public CameraDampBase
{
public:
    void SetAngle(float degrees) { m_angle = degrees; }
    void SetLimit(const Rect& limit) { m_boundary = limit; }
    const Rect& GetLimit() const { return m_boundary; }

    void SetCurrent(const Vec3& value);
    const Vec3& GetTarget() const { return m_target; }
    template <class Smoothing>
    void SetTarget(const Vec3& value, Smoothing smoothing)
    {
        m_target = value;
        ClampTarget();
        m_active = true;
        SetSmoothOption(smoothing);
    }
    template <class Smoothing>
    void AddTarget(const Vec3& delta, Smoothing smoothing)
    {
        SetTarget(m_target + delta, smoothing);
    }
    void ClampTarget();
    const Vec3& GetValue() const { return m_current; }
    Vec2 GetRotationResult(bool forward, float x, float y) const;
    // Distance of the target from the lower left and lower right corners, as a fraction of the diagonal.
    float GetBoundaryRotationRate() const;
    float GetBoundaryDistanceRate() const;

    void ResetDampVelocity() override { m_velocity = Vec3(0); }
    bool UpdateValue(float deltaTime) override;

private:
    float RateFrom(Vec2 corner) const;
    Vec3 m_target{0}, m_current{0}, m_velocity{0};
    Rect m_boundary{0, 0, 0, 0};
    float m_angle = 0;
};

} // namespace kelmor
