#include "assets/AnimatorProxy.h"

namespace kelmor
{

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

} // namespace kelmor
