#pragma once

#include "engine/CameraPathAnimator.h"
#include "engine/Renderer.h"

#include <string_view>

// Effects for cameras.
namespace kelmor
{

// Shakes its camera. Can also make the picture flash, if the object has a ScreenOverlay.
class CameraEffect : public Component
{
    COMPONENT(CameraEffect)
    Vec3 amount{0, 1, 0}; // of the shaking, either way
    float duration = 1;   // seconds
    float flashMaxIntensity = 0.5f, flashFadeinTime = 0.1f, flashLastingTime = 0.2f, flashFadeoutTime = 0.1f;

    void Shake();
    void Flash();
    void Flash(float intensity, float fadein, float lasting, float fadeout);

private:
    void OnUpdateFlash(const float& strength);
    void FlashFadeout();
};

// The camera flights of a scene. Each caller gets its own copy.
class CameraEffectProvider : public Component
{
    COMPONENT(CameraEffectProvider)
    std::vector<Ref<Object>> CameraMovementList;               // each is named "Auto_CM_" + the requested name
    static CameraPathAnimator* GetPath(std::string_view name); // null: there is none

protected:
    void Created() override { s_instance = this; }

private:
    inline static Ref<CameraEffectProvider> s_instance;
};

// Shows as much from left to right on every screen as this field of view does on one of this shape.
class FovNormalizer : public Component
{
    COMPONENT(FovNormalizer)
    int m_width = 16, m_height = 9, m_fov = 45;

protected:
    void Enabled() override { m_runOnce = true; }
    void Update() override;

private:
    bool m_runOnce = true;
};

} // namespace kelmor
