#include "battle/show/CameraEffect.h"

#include "engine/Camera.h"
#include "engine/Template.h"
#include "engine/Tween.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

void CameraEffect::Describe(Type<Self>& type)
{
    type.Fields<&Self::amount, &Self::duration, &Self::flashMaxIntensity, &Self::flashFadeinTime, &Self::flashLastingTime,
                &Self::flashFadeoutTime>();
}

void CameraEffect::Shake() { Tweens::Shake(GetObject(), amount, {.seconds = duration}); }

void CameraEffect::Flash(float intensity, float fadein, float lasting, float fadeout)
{
    flashMaxIntensity = intensity;
    flashFadeinTime = fadein;
    flashLastingTime = lasting;
    flashFadeoutTime = fadeout;
    Flash();
}

// A flash that is still running starts again.
void CameraEffect::Flash()
{
    if (!GetObject().Get<ScreenOverlay>()) return;
    Cancel(&CameraEffect::FlashFadeout);
    Tweens::Value(GetObject(), 0.0f, flashMaxIntensity, {.seconds = flashFadeinTime, .ease = Ease::Linear, .name = "Flash"})
        .OnStep(*this, &CameraEffect::OnUpdateFlash);
    Later(flashFadeinTime + flashLastingTime, &CameraEffect::FlashFadeout);
}

void CameraEffect::FlashFadeout()
{
    Tweens::Value(GetObject(), flashMaxIntensity, 0.0f, {.seconds = flashFadeoutTime, .ease = Ease::Linear, .name = "Flash"})
        .OnStep(*this, &CameraEffect::OnUpdateFlash);
}

void CameraEffect::OnUpdateFlash(const float& strength)
{
    if (auto* overlay = GetObject().Get<ScreenOverlay>()) overlay->strength = strength;
}

void CameraEffectProvider::Describe(Type<Self>& type) { type.Fields<&Self::CameraMovementList>(); }

CameraPathAnimator* CameraEffectProvider::GetPath(std::string_view name)
{
    if (!s_instance) return nullptr;
    const std::string wanted = "Auto_CM_" + std::string(name);
    for (const Ref<Object>& movement : s_instance->CameraMovementList)
        if (movement && movement->Name() == wanted) return CopyOf(*movement).Get<CameraPathAnimator>();
    return nullptr;
}

void FovNormalizer::Describe(Type<Self>& type) { type.Fields<&Self::m_width, &Self::m_height, &Self::m_fov>(); }

void FovNormalizer::Update()
{
    auto* camera = GetObject().Get<Camera>();
    if (!camera || !camera->IsActive() || !std::exchange(m_runOnce, false)) return;
    const float wide = std::tan(glm::radians(static_cast<float>(m_fov)) / 2) * static_cast<float>(m_width) /
                       static_cast<float>(std::max(m_height, 1));
    camera->fieldOfView = glm::degrees(2 * std::atan(wide / camera->Aspect()));
}

} // namespace kelmor
