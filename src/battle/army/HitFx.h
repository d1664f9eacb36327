#pragma once

#include "engine/Object.h"

namespace kelmor
{

// One sees that a blow has landed: whoever is struck lights up and gives way, whatever he does meanwhile.
//     m_hit.Strike(*body, place - attacker, 0.5f);
//     m_hit.Step(seconds);                             each frame
class HitFx
{
public:
    void Strike(Object& body, const Vec3& direction, float force); // where it throws him, in the world; 0 to 1
    void Step(float seconds);
    void Restore(); // the body is as it was

private:
    void Dim();
    Ref<Object> m_body;
    Vec3 m_direction{0}; // in the body's parent's frame; as long as the force
    float m_since = 0;   // seconds
    bool m_isLit = false;
};

} // namespace kelmor
