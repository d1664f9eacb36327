#include "battle/abilities/AbilityEffects.h"

#include "assets/effects/FXMgr.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Flights.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/TargetShapes.h"
#include "config/Session.h"
#include "platform/Sound.h"

#include <algorithm>
#include <map>

namespace kelmor
{
namespace
{
Session<std::map<int, EffectHandle>> s_buffs;    // by the buff's id
Session<std::map<int, FXInstanceUnion>> s_casts; // by the caster's id

void Play(std::string_view effect, Object& where)
{
    if (!effect.empty()) PlayEffect(effect, where);
}
void Sound(std::string_view sound, Object& where)
{
    if (!sound.empty()) PlayBattleSound(sound, where);
}
Object* BodyOf(ICombatObject* fighter) { return fighter ? fighter->ICO_SceneObject() : nullptr; }

void Shake(const AbilityData& ability, const ICombatObject& caster, ScreenShakePoint point)
{
    const AbilityDataFXPack& look = *ability.FXPack;
    if (look.ScreenShake && look.ShakePoint == point && caster.ICO_Team == proto::TEAM_FRIEND && IAbilityCamera::s_current)
        IAbilityCamera::s_current->Shake(look.ShakeSize);
}

void ShowCast(const AbilityData& ability, Object& caster, int id)
{
    for (const std::string* effect : {&ability.FXPack->CoreCastFX, &ability.FXPack->AbilityCastFX, &ability.FXPack->HandCastFX})
        if (!effect->empty()) (*s_casts)[id].Add(PlayEffect(*effect, caster));
    Sound(ability.FXPack->CastSound, caster);
}

void ShowExecution(const AbilityData& ability, Object& caster)
{
    Sound(ability.FXPack->ExecuteSound, caster);
    for (const AbilityDataPayload* payload : ability.Payloads) Play(payload->FXPack->ExecuteFX, caster);
}

void ShowBuff(int id, Object& bearer)
{
    const Buff* buff = BuffManager::GetBuff(id);
    if (!buff) return;
    const std::string& effect = AbilityDataBehaviorFXPack::GetBuffFxData(buff->row.BuffFxName).BuffFxName;
    if (!effect.empty()) (*s_buffs)[id] = PlayEffect(effect, bearer);
}
void EndBuff(int id)
{
    if (auto known = s_buffs->extract(id)) known.mapped().End();
}

void Watch(const CombatNews& news)
{
    if (news.what == CombatNews::BuffEnded) return EndBuff(news.amount);
    ICombatObject* fighter = CombatObjMgr::GetCalcAttacker(news.army);
    Object* body = BodyOf(fighter);
    if (!body || Battle::Current().catchingUp) return;
    if (news.what == CombatNews::Ability || news.what == CombatNews::AbilityExecuted) {
        const AbilityData& ability = AbilityData::GetAbilityData(news.ability);
        const bool isCast = news.what == CombatNews::Ability;
        isCast ? ShowCast(ability, *body, news.army) : ShowExecution(ability, *body);
        const bool isThreat = isCast && fighter->ICO_Team == proto::TEAM_ENEMY && ability.BehaviorType == proto::ABT_Active;
        if (isThreat) (*s_casts)[news.army].Add(PlayEffect("fx_threat", *body));
        Shake(ability, *fighter, isCast ? ScreenShakePoint::Cast : ScreenShakePoint::Execute);
    }
    if (news.what == CombatNews::Buff) ShowBuff(news.amount, *body);
    if ((news.what == CombatNews::Damage || news.what == CombatNews::Heal) && !news.payload.empty())
        Play(AbilityDataPayload::GetAbilityDataPayload(news.payload).FXPack->SoldierHitFX, *body);
}

void Begin()
{
    s_buffs->clear();
    s_casts->clear();
    CombatObjMgr::onNews().Add(&Watch);
    CombatTimebase::OnPause().Add(&FXMgr::OnPause);
    CombatTimebase::OnUnpause().Add(&FXMgr::OnUnpause);
}
const BattleWork s_work{BattleStep::News, nullptr, &Begin};
} // namespace

void AbilityEffects::BreakOff(int caster)
{
    if (auto shown = s_casts->extract(caster)) shown.mapped().Stop();
}

void AbilityEffects::ShowFlight(const AbilityPayload& payload, Flight& flight, ICombatObject& initiator)
{
    const AbilityDataPayloadFXPack& look = *payload.row->FXPack;
    if (Object* body = BodyOf(&initiator)) Sound(look.ProjLaunchSound, *body);
    if (!EffectPlayer::s_current || look.Projectile.empty() || Battle::Current().catchingUp) return;
    Object& carried = Object::Make("Projectile");
    carried.SetLocalPosition(flight.from);
    PlayEffect(look.Projectile, carried);
    flight.body = carried;
}

void AbilityEffects::ShowSoldierShot(const AbilityData& ability, const Vec3& from, ICombatObject& target)
{
    Object* body = BodyOf(&target);
    if (!EffectPlayer::s_current || !body || ability.Payloads.empty() || Battle::Current().catchingUp) return;
    const AbilityDataPayload& row = *ability.Payloads.front();
    const bool isHoming = row.Delivery == proto::APD_HomingProjectile;
    if (row.FXPack->Projectile.empty()) return;
    Object& carried = Object::Make("Projectile");
    carried.SetLocalPosition(from);
    PlayEffect(row.FXPack->Projectile, carried);
    Sound(row.FXPack->ProjLaunchSound, carried);
    Flights::Launch({.from = from,
                     .to = target.ICO_RandomSoldierTargetPoint(),
                     .speed = row.ProjectileSpeed,
                     .angle = isHoming ? 0 : row.ProjectileLaunchAngle,
                     .onArrival =
                         [look = row.FXPack, struck = Ref<Object>(*body)] {
                             if (!struck) return;
                             Play(look->ProjectileHitFX, *struck);
                             Sound(look->ProjHitSound, *struck);
                         },
                     .body = carried});
}

void AbilityEffects::ShowLanding(const AbilityPayload& payload, ICombatObject* target)
{
    Object* body = BodyOf(target);
    if (!body || Battle::Current().catchingUp) return;
    Play(payload.row->FXPack->ProjectileHitFX, *body);
    Sound(payload.row->FXPack->ProjHitSound, *body);
}

void AbilityEffects::ShowArea(AbilityPayload& payload)
{
    const std::string& effect = payload.row->FXPack->TargetFX;
    if (payload.area || !EffectPlayer::s_current || effect.empty() || Battle::Current().catchingUp) return;
    Object& area = Object::Make("Area");
    payload.area = area;
    MoveArea(payload);
    payload.areaEffect = PlayEffect(effect, area);
}

void AbilityEffects::MoveArea(const AbilityPayload& payload)
{
    if (payload.area) payload.area->SetLocalPosition(ShapeOf(payload).aim(payload));
}

void AbilityEffects::ShowInside(AbilityPayload& payload)
{
    const std::string& effect = payload.row->FXPack->PersistentFX;
    if (effect.empty() || payload.row->Type != proto::APT_Persistent || Battle::Current().catchingUp) return;
    for (const auto& target : payload.targets) {
        Object* body = BodyOf(target.Get());
        const auto isHe = [&](const auto& shown) { return shown.first == target->ICO_Id; };
        if (body && std::ranges::none_of(payload.insideEffects, isHe))
            payload.insideEffects.emplace_back(target->ICO_Id, PlayEffect(effect, *body));
    }
    for (auto& [army, shown] : payload.insideEffects)
        if (std::ranges::none_of(payload.targets, [army](const auto& target) { return target && target->ICO_Id == army; }))
            shown.End();
}

void AbilityEffects::EndArea(const AbilityPayload& payload)
{
    for (auto [army, shown] : payload.insideEffects) shown.End();
    if (!payload.area) return;
    EffectHandle(payload.areaEffect).End();
    payload.area->Destroy();
}

} // namespace kelmor
