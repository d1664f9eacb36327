#pragma once

#include "engine/Object.h"

// Components of a commander's model: effects for hiding and for visible buffs.
namespace kelmor
{

// Effects and sounds for hiding and reappearing; each may be empty.
class HideFXs : public Component
{
    COMPONENT(HideFXs)
    std::string vanishFX, vanishSound, appearFX, appearSound;
    void PlayVanishFXs() const { Play(vanishFX, vanishSound); }
    void PlayAppearFXs() const { Play(appearFX, appearSound); }

private:
    void Play(const std::string& effect, const std::string& sound) const;
};

// Parts that are hidden until a buff shows them: wings, a drawn blade. Their animators, if they have some, learn it by the
// flag "Show".
class HideObjects : public Component
{
    COMPONENT(HideObjects)
    std::vector<Ref<Object>> delayHideObjects, fadeOutObjects;
    float time = 0.5f; // seconds from the fading on until the first ones are hidden
    void SetAllActive();
    void SetObjectsFadeOut();

protected:
    void Created() override;

private:
    void HideLate();
};

} // namespace kelmor
