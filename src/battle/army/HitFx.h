#pragma once

#include "engine/Object.h"

namespace kelmor
{

// Shows a hit: the body lights up and is pushed back for a moment, whatever its animation is.
//     m_hit.Strike(*body, place - attacker, 0.5f);
//     m_hit.Step(seconds);                             each frame
class HitFx
{
public:
    // The direction of the push in world space; force from 0 to 1.
    void Strike(Object& body, const Vec3& direction, float force);
    void Step(float seconds);
    void Restore(); // the body is as it was

private:
    void Dim();
    Ref<Object> m_body;
    Vec3 m_direction{0}; // relative to the body's parent; its length is the force
    float m_since = 0;   // seconds
    bool m_isLit = false;
};

} // namespace kelmor
