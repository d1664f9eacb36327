#include "collection/spells/UISpellAbility.h"

#include "collection/abilities/AbilityData.h"
#include "engine/Geometry.h"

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

bool UISpellAbility::Prepare(float fieldOfView)
{
    m_effect.Stop();
    if (!MakeScene()) return false;
    if (!m_stage) m_stage = Object::Make("hud", &Scene());
    constexpr Vec3 kEye{0, 5.5f, -15}; // all of an army's ground
    Eye().fieldOfView = fieldOfView;
    Eye().GetObject().SetLocalPosition(kEye);
    Eye().GetObject().SetLocalRotation(TurnAbout({1, 0, 0}, 14));
    return true;
}

void UISpellAbility::Fire(const std::string& ability, float fieldOfView)
{
    m_abilityName = ability;
    const std::string effect = EffectOf(ability);
    if (effect.empty() || !Prepare(fieldOfView)) return UnLoad();
    m_effect = PlayEffect(effect, *m_stage);
}

void UISpellAbility::PlayFX(const std::string& effect, float fieldOfView)
{
    m_abilityName.clear(); // the former one doesn't come back
    if (Prepare(fieldOfView)) m_effect = PlayEffect(effect, *m_stage);
}

void UISpellAbility::UnLoad()
{
    m_effect.Stop();
    m_abilityName.clear();
}

void UISpellAbility::Update()
{
    if (m_abilityName.empty() || m_effect.IsPlaying()) return;
    m_effect = PlayEffect(EffectOf(m_abilityName), *m_stage);
    if (!m_effect.Id()) m_abilityName.clear();
}

void UISpellAbility::Disabled()
{
    UnLoad();
    UISceneView::Disabled();
}

} // namespace kelmor
