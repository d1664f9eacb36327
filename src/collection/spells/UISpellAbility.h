#pragma once

#include "assets/Effects.h"
#include "ui/stage/UISceneView.h"

#include <string>

namespace kelmor
{

// What a spell looks like, over and over; or an effect alone, once.
//     preview->Fire(spell->spellAbility, spell->fov);
class UISpellAbility : public UISceneView
{
    PLAIN_COMPONENT(UISpellAbility)

    void Fire(const std::string& ability, float fieldOfView);
    void PlayFX(const std::string& effect, float fieldOfView);
    void UnLoad();
    // The first thing that is seen of it; empty: nothing.
    static std::string EffectOf(const std::string& ability);
    static std::string SoundOf(const std::string& ability);

protected:
    void Update() override;
    void Disabled() override;

private:
    bool Prepare(float fieldOfView);
    void FireAbility();
    std::string m_abilityName; // played again when it ends; empty: nothing is
    EffectHandle m_effect;
    Ref<Object> m_stage;
};

} // namespace kelmor
