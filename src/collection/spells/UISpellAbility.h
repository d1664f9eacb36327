#pragma once

#include "assets/Effects.h"
#include "ui/stage/UISceneView.h"

#include <string>

namespace kelmor
{

// Shows a spell's effects repeatedly, with its sound the first time, or a single effect once.
//     preview->Fire(spell->spellAbility, spell->fov);
class UISpellAbility : public UISceneView
{
    PLAIN_COMPONENT(UISpellAbility)

    void Fire(const std::string& ability, float fieldOfView);
    void PlayFX(const std::string& effect, float fieldOfView);
    void UnLoad();
    // The spell's first visible effect; empty if there is none.
    static std::string EffectOf(const std::string& ability);
    static std::string SoundOf(const std::string& ability);

protected:
    void Update() override;
    void Disabled() override;

private:
    bool Prepare(float fieldOfView);
    void FireAbility();
    std::string m_abilityName; // the spell that is repeated; empty: none
    EffectHandle m_effect;
    Ref<Object> m_stage;
};

} // namespace kelmor
