#include "assets/effects/FXParts.h"

#include "config/Configurations.h"
#include "config/SceneTools.h"
#include "engine/Animator.h"
#include "engine/Engine.h"
#include "engine/Particles.h"
#include "engine/Renderer.h"

namespace kelmor
{
namespace
{
const Message<> FXEndEvent_{"FXEndEvent"};
const Setting<int> kLongest{"FxDestoryTime", 10}; // in seconds; 0: no limit
constexpr float kStandstill = 0.00001f;           // not 0, because the animation would then restart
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

void FXMatWatcher::Describe(Type<Self>& type) { type.Fields<&Self::properties>(); }

void FXMatWatcher::Pause()
{
    auto* renderer = GetObject().Get<Renderer>();
    const MaterialPtr material = renderer ? renderer->SharedMaterial() : nullptr;
    if (!material || !m_originals.empty()) return;
    for (const MaterialPropertyCfg& property : properties) {
        const MaterialKey key(property.name);
        if (!material->Has(key)) continue;
        m_originals.emplace_back(key,
                                 renderer->Overrides().Has(key) ? renderer->Overrides().Number(key) : material->Number(key));
        renderer->Override(key, property.pausedValue);
    }
}

void FXMatWatcher::Unpause()
{
    auto* renderer = GetObject().Get<Renderer>();
    for (const auto& [key, value] : std::exchange(m_originals, {}))
        if (renderer) renderer->Override(key, value);
}

void StaticFx::Describe(Type<Self>& type) { type.Fields<&Self::visibleOnStatue, &Self::visibleOnPreview>(); }

void FXBillboard::Describe(Type<Self>& type) { type.Fields<&Self::facingCamera>(); }

void FXBillboard::LateUpdate()
{
    if (const Camera* camera = facingCamera ? facingCamera.Get() : Camera::Main())
        GetObject().SetRotation(camera->GetObject().Rotation() * Quat(0, 0, 1, 0)); // half a turn about its y axis
}

void FXSnapToGround::Describe(Type<Self>& type) { type.Fields<&Self::offset>(); }

void FXSnapToGround::LateUpdate()
{
    Vec3 place = GetObject().Position();
    place.y = KUtility::SampleTerrainHeight(place) + offset;
    GetObject().SetPosition(place);
}

} // namespace kelmor
