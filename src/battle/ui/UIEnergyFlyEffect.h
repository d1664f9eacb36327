#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// A spark of energy that flies from one point of the interface to another.
//     UIEnergyFlyEffect::Fly(GetObject(), grid->GetObject().Position(), card->GetObject().Position());
class UIEnergyFlyEffect : public UIWidget
{
    PLAIN_COMPONENT(UIEnergyFlyEffect)
    UIEnergyFlyEffect() { SetSize({54, 26}); }
    static void Fly(Object& parent, const Vec3& from, const Vec3& to, float delay = 0); // places in the world
    float duration = 0.4f;

protected:
    void Update() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    Vec3 m_from{0}, m_to{0};
    float m_timeElapsed = 0; // below 0: it waits
};

} // namespace kelmor
