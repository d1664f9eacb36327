#include "battle/army/HitFx.h"

#include "assets/characters/ColorModifier.h"
#include "engine/Geometry.h"

#include <cmath>
#include <utility>

namespace kelmor
{

void HitFx::Strike(Object& body, const Vec3& direction, float force)
{
    Restore();
    m_body = body;
    m_since = 0;
    const Vec3 along = Direction(Vec3(direction.x, 0, direction.z));
    const Object* parent = body.Parent();
    m_direction = (parent ? IntoFrame(parent->ToWorld(), parent->Position() + along) : along) * force;
    ColorModifier::Modify(body, Color::Hex(0xFFF0C8), this);
    m_isLit = true;
}

void HitFx::Step(float seconds)
{
    constexpr float kLit = 0.08f, kBack = 0.05f, kOver = 0.45f; // seconds
    constexpr float kShift = 0.6f, kTilt = 14;                  // units and degrees at full force
    if (!m_body) return;
    m_since += seconds;
    if (m_since >= kLit) Dim();
    if (m_since >= kOver) return Restore();
    const float share = m_since < kBack ? m_since / kBack : std::exp((kBack - m_since) * 11);
    m_body->SetLocalPosition(m_direction * (kShift * share));
    const float force = glm::length(m_direction);
    if (force > 0) m_body->SetLocalRotation(TurnAbout(glm::cross(kUp, m_direction / force), kTilt * force * share));
}

void HitFx::Dim()
{
    if (std::exchange(m_isLit, false) && m_body) ColorModifier::Revert(*m_body, this);
}

void HitFx::Restore()
{
    if (!m_body) return;
    Dim();
    m_body->SetLocalPosition(Vec3(0));
    m_body->SetLocalRotation(kNoTurn);
    m_body = nullptr;
}

} // namespace kelmor
