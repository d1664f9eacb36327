#include "assets/AnimatorProxy.h"

#include "config/Configurations.h"

#include <algorithm>

namespace kelmor
{

static const Setting<float> kFastestAbility{"AnimatorSpeedMax", 5};

void AnimatorProxy::FindAnimator(const Object& model)
{
    m_driver = nullptr;
    const auto take = [this](AnimationDriver* driver) {
        if (driver && (!m_driver || driver->Precedence() < m_driver->Precedence())) m_driver = driver;
    };
    for (Component* component : model.Components()) take(dynamic_cast<AnimationDriver*>(component));
    if (m_driver) return;
    for (AnimationDriver* driver : model.GetAllBelow<AnimationDriver>(true)) take(driver);
}

float AnimatorSpeedControl::OfAbility(float ratio) { return std::min(ratio, *kFastestAbility); }

float AnimatorSpeedControl::Speed() const
{
    if (Pause) return kPaused;
    if (AbilityState) return OfAbility(AbilitySpeedRatio);
    return MoveState ? MoveSpeedRatio : 1;
}

} // namespace kelmor
