#include "assets/effects/FXParts.h"

#include "config/Configurations.h"
#include "config/SceneTools.h"
#include "engine/Animator.h"
#include "engine/Camera.h"
#include "engine/Engine.h"
#include "engine/Particles.h"

namespace kelmor
{
namespace
{
const Message<> FXEndEvent_{"FXEndEvent"};
const Setting<int> kLongest{"FxDestoryTime", 10}; // seconds; 0: no limit
constexpr float kStandstill = 0.00001f;           // not 0: then it would begin anew
} // namespace

void FXAnimWatcher::Describe(Type<Self>& type) { type.On(FXEndEvent_, &Self::FXEndEvent); }

void FXAnimWatcher::EndAnimator()
{
    static const Name kEnd{"End"};
    if (auto* animator = GetObject().Get<Animator>()) animator->SetTrigger(kEnd);
}

void FXAnimWatcher::Pause()
{
    if (auto* animator = GetObject().Get<Animator>()) animator->SetSpeed(kStandstill);
}

void FXAnimWatcher::Unpause()
{
    if (auto* animator = GetObject().Get<Animator>()) animator->SetSpeed(1);
}

void FXAnimWatcher::Restart()
{
    m_isDone = false;
    if (auto* animator = GetObject().Get<Animator>()) {
        animator->Play(animator->State());
        animator->Apply();
    }
}

void FXAnimPSCtrl::Detach()
{
    if (auto* emitter = GetObject().Get<Particles>()) emitter->SetEmission(false);
    if (auto* trail = GetObject().Get<Trail>()) trail->SetEmission(false);
    GetObject().SetParent(nullptr, Keep::World);
    m_isDetached = true;
    m_since = Clock::Game();
}

void FXAnimPSCtrl::LateUpdate()
{
    if (!m_isDetached) return;
    const auto* emitter = GetObject().Get<Particles>();
    const auto* trail = GetObject().Get<Trail>();
    const bool flies = (emitter && emitter->Count() > 0) || (trail && trail->Count() > 0);
    if (!flies || (kLongest > 0 && Clock::Game() - m_since > kLongest)) GetObject().Destroy();
}

void FXBillboard::LateUpdate()
{
    if (const Camera* camera = Camera::Main())
        GetObject().SetRotation(camera->GetObject().Rotation() * Quat(0, 0, 1, 0)); // half a turn about its up
}

void FXSnapToGround::Describe(Type<Self>& type) { type.Fields<&Self::offset>(); }

void FXSnapToGround::LateUpdate()
{
    Vec3 place = GetObject().Position();
    place.y = KUtility::SampleTerrainHeight(place) + offset;
    GetObject().SetPosition(place);
}

} // namespace kelmor
