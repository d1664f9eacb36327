#include "config/Delayed.h"

#include "engine/Engine.h"
#include "engine/Geometry.h"

namespace kelmor
{

void DelayedDestroy::Describe(Type<Self>& type) { type.Fields<&Self::selfDestruction>(); }

DelayedDestroy* DelayedDestroy::Schedule(const Ref<Component>& target, double delay, bool onlyDisable)
{
    if (!target) return nullptr;
    auto& destroyer = target->GetObject().GetOrAdd<DelayedDestroy>();
    destroyer.Begin(target, delay, onlyDisable);
    return &destroyer;
}

void DelayedDestroy::Begin(const Ref<Component>& target, double delay, bool onlyDisable)
{
    SetEnabled(true);
    m_tasks.insert({Clock::Game() + delay, ++m_order, target, onlyDisable});
}

void DelayedDestroy::Update()
{
    if (!m_tasks.empty()) {
        if (m_tasks.begin()->timeout > Clock::Game()) return;
        const DelayInfo task = *m_tasks.begin();
        m_tasks.erase(m_tasks.begin());
        if (Component* target = task.target.Get()) {
            if (!task.onlyDisable)
                target->Destroy();
            else if (auto* source = dynamic_cast<Silenceable*>(target))
                source->Silence();
            else
                target->SetEnabled(false);
        }
        if (!m_tasks.empty()) return;
    }
    if (selfDestruction)
        Destroy();
    else
        SetEnabled(false);
}

void DelayedLerper::SetTarget(const Vec3& target)
{
    m_targetPos = target;
    if (m_lerpActive) return;
    m_smoothVelocity = Vec3(0);
    m_currentDelay = DelayTime;
    m_lerpActive = true;
}

Vec3 DelayedLerper::Lerp(const Vec3& position, double deltaTime)
{
    constexpr float kNear = 0.001f; // squared
    if (!m_lerpActive) return position;
    if (m_currentDelay > 0) m_currentDelay -= deltaTime;
    if (m_currentDelay > 0) return position;
    const Vec3 next = Smooth(position, m_targetPos, m_smoothVelocity, LerpSpeed, static_cast<float>(Clock::Frame()));
    const Vec3 left = m_targetPos - next;
    m_lerpActive = glm::dot(left, left) > kNear;
    return next;
}

} // namespace kelmor
