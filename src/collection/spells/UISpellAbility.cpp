#include "collection/spells/UISpellAbility.h"

#include "collection/abilities/AbilityData.h"
#include "engine/Geometry.h"
#include "platform/Sound.h"

namespace kelmor
{

std::string UISpellAbility::EffectOf(const std::string& ability)
{
    const AbilityData& data = AbilityData::GetAbilityData(ability);
    if (!data.FXPack->CoreCastFX.empty()) return data.FXPack->CoreCastFX;
    for (const AbilityDataPayload* payload : data.Payloads) {
        const AbilityDataPayloadFXPack& fx = *payload->FXPack;
        for (const std::string* effect : {&fx.ExecuteFX, &fx.PersistentFX, &fx.ProjectileHitFX, &fx.SoldierHitFX, &fx.TargetFX})
            if (!effect->empty()) return *effect;
    }
    return {};
}

std::string UISpellAbility::SoundOf(const std::string& ability)
{
    const AbilityData& data = AbilityData::GetAbilityData(ability);
    if (!data.FXPack->CastSound.empty()) return data.FXPack->CastSound;
    for (const AbilityDataPayload* payload : data.Payloads)
        for (const std::string* sound : {&payload->FXPack->ProjHitSound, &payload->FXPack->ProjLaunchSound})
            if (!sound->empty()) return *sound;
    return {};
}

bool UISpellAbility::Prepare(float fieldOfView)
{
    m_effect.Stop();
    if (!MakeScene()) return false;
    if (!m_stage) m_stage = Object::Make("hud", &Scene());
    constexpr Vec3 kEye{0, 7, -20}; // all of an army's ground
    Eye().fieldOfView = fieldOfView;
    Eye().GetObject().SetLocalPosition(kEye);
    Eye().GetObject().SetLocalRotation(TurnAbout({1, 0, 0}, 14));
    return true;
}

void UISpellAbility::Fire(const std::string& ability, float fieldOfView)
{
    if (!Prepare(fieldOfView)) return;
    m_abilityName = ability;
    FireAbility();
    // Only once: the effects are repeated every second or two.
    const std::string sound = m_abilityName.empty() ? std::string() : SoundOf(m_abilityName);
    if (!sound.empty()) PlayBattleSound(sound, *m_stage, "UICombat");
}

void UISpellAbility::FireAbility()
{
    m_effect = PlayEffect(EffectOf(m_abilityName), *m_stage);
    if (!m_effect.Id()) return m_abilityName.clear(); // there is nothing to be seen
}

void UISpellAbility::PlayFX(const std::string& effect, float fieldOfView)
{
    m_abilityName.clear(); // forgets the previous ability
    if (Prepare(fieldOfView)) m_effect = PlayEffect(effect, *m_stage);
}

void UISpellAbility::UnLoad()
{
    m_effect.Stop();
    m_abilityName.clear();
}

void UISpellAbility::Update()
{
    if (!m_abilityName.empty() && !m_effect.IsPlaying()) FireAbility();
}

void UISpellAbility::Disabled()
{
    UnLoad();
    UISceneView::Disabled();
}

} // namespace kelmor
