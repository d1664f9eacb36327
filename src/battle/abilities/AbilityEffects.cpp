#include "battle/abilities/AbilityEffects.h"

#include "assets/characters/ColorModifier.h"
#include "assets/characters/ModelPlaces.h"
#include "assets/effects/FXMgr.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Flights.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/AbilityBots.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/TargetShapes.h"
#include "config/Session.h"
#include "engine/Find.h"
#include "engine/Geometry.h"
#include "platform/Sound.h"

#include <algorithm>
#include <map>

namespace kelmor
{
namespace
{
struct SeenBuff
{
    EffectHandle effect;
    std::vector<Ref<Object>> tinted;
};
Session<std::map<int, SeenBuff>> s_buffs;          // by the buff's id
Session<std::map<int, FXInstanceUnion>> s_casts;   // by the caster's id
Session<bool> s_isBehind;                          // the battle was catching up in the last frame
constexpr std::string_view kSoldiers = "Movement"; // their sounds never displace those of abilities
constexpr float kHeroScale = 1.75f;                // of the models of heroes, at most

void Play(std::string_view effect, Object& where)
{
    if (!effect.empty()) PlayEffect(effect, where);
}
FXInstance* PlayAt(std::string_view effect, const Vec3& place)
{
    return !effect.empty() && EffectPlayer::s_current ? FXMgr::Find(FXMgr::PlayFX(effect, nullptr, place).Id()) : nullptr;
}
void Sound(std::string_view sound, Object& where, std::string_view preset = "Magic")
{
    if (!sound.empty()) PlayBattleSound(sound, where, preset);
}
Object* BodyOf(const ICombatObject* fighter) { return fighter ? fighter->ICO_SceneObject() : nullptr; }

// The layer for everything that belongs to the fighter: in a close-up, the camera shows only one.
int LayerOf(const ICombatObject* fighter)
{
    const Object* body = BodyOf(fighter);
    return body ? body->Layer() : 0;
}

void Shake(const AbilityData& ability, const ICombatObject& caster, ScreenShakePoint point)
{
    const AbilityDataFXPack& look = *ability.FXPack;
    if (look.ScreenShake && look.ShakePoint == point && caster.ICO_Team == proto::TEAM_FRIEND && IAbilityCamera::s_current)
        IAbilityCamera::s_current->Shake(look.ShakeSize);
}

// The payload of a buff defines the colour of the affected armies. A replay doesn't know it and searches all payloads that the
// ability can release.
Color TintOf(const Buff& buff)
{
    if (buff.look) return buff.look->BuffColor;
    std::vector<const AbilityDataPayload*> released = buff.ability.Payloads;
    const auto add = [&released](const AbilityDataPayload* payload) {
        if (payload && !Contains(released, payload)) released.push_back(payload);
    };
    for (std::size_t i = 0; i < released.size(); ++i) {
        const AbilityDataPayload& payload = *released[i];
        if (Contains(payload.Behaviors, &buff.row)) return payload.FXPack->BuffColor;
        if (!payload.ChainedPayloadName.empty()) add(&AbilityDataPayload::GetAbilityDataPayload(payload.ChainedPayloadName));
        for (const AbilityDataBehavior* behavior : payload.Behaviors) add(behavior->ProcPayload());
    }
    return kWhite;
}

void EndBuff(int id)
{
    auto known = s_buffs->extract(id);
    if (!known) return;
    known.mapped().effect.End();
    for (const Ref<Object>& body : known.mapped().tinted)
        if (body) ColorModifier::Revert(*body, &known.mapped());
}
void ShowBuff(int id, ICombatObject& bearer, Object& body)
{
    const Buff* buff = BuffManager::GetBuff(id);
    if (!buff) return;
    EndBuff(id);
    const std::string& effect = AbilityDataBehaviorFXPack::GetBuffFxData(buff->row.BuffFxName).BuffFxName;
    const Color tint = TintOf(*buff);
    if (effect.empty() && tint == kWhite) return;
    SeenBuff& seen = (*s_buffs)[id];
    if (!effect.empty()) seen.effect = PlayEffect(effect, body);
    const Ref<Object> model = bearer.ICO_Commander().body;
    if (FXInstance* shown = FXMgr::Find(seen.effect.Id()); shown && model) // the effects suit a hero's size
        shown->GetObject().SetLocalScale(shown->GetObject().LocalScale() * std::max(model->LocalScale().y / kHeroScale, 1.0f));
    if (tint == kWhite) return;
    seen.tinted = bearer.ICO_Bodies();
    for (const Ref<Object>& one : seen.tinted) ColorModifier::Modify(*one, tint, &seen);
}

// Ends the payload's effects on the armies that pass the test.
template <class Test>
void EndInside(AbilityPayload& payload, Test isOver)
{
    std::erase_if(payload.insideEffects, [&isOver](auto& shown) {
        if (!isOver(shown.first)) return false;
        shown.second.End();
        return true;
    });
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
        Sound(isCast ? ability.FXPack->CastSound : ability.FXPack->ExecuteSound, *body);
        if (isCast && !fighter->ICO_Commander().body)
            AbilityEffects::ShowCast(ability, *fighter); // otherwise its animation does
        const bool isEnemy = fighter->ICO_Team == proto::TEAM_ENEMY && !dynamic_cast<const SiegeTowerAbilityBot*>(fighter);
        const bool isThreat = isCast && isEnemy && ability.BehaviorType == proto::ABT_Active; // buildings aren't on the field
        if (isThreat) {
            (*s_casts)[news.army].Add(PlayEffect("fx_threat", *body));
            Sound("battle_drum", *body);
        }
        if (!isCast) Shake(ability, *fighter, ScreenShakePoint::Execute);
    }
    if (news.what == CombatNews::Buff) ShowBuff(news.amount, *fighter, *body);
    if ((news.what == CombatNews::Damage || news.what == CombatNews::Heal) && !news.payload.empty())
        AbilityEffects::ShowHit(AbilityDataPayload::GetAbilityDataPayload(news.payload).FXPack->SoldierHitFX, *fighter);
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

void AbilityEffects::ShowMissed()
{
    if (Battle::Current().catchingUp) {
        *s_isBehind = true;
        return;
    }
    if (!std::exchange(*s_isBehind, false)) return;
    for (ICombatObject* fighter : CombatObjMgr::GetFighters()) {
        std::vector<Buff*> buffs;
        BuffManager::GetBuffsOnTarget(fighter->ICO_Id, buffs);
        if (Object* body = BodyOf(fighter))
            for (const Buff* buff : buffs)
                if (buff->isShown) ShowBuff(buff->Id, *fighter, *body);
    }
}

std::vector<EffectHandle> AbilityEffects::PlayCast(const AbilityDataFXPack& look, Object& model)
{
    std::vector<EffectHandle> playing;
    const auto play = [&](const std::string& effect, Object& where) {
        if (!effect.empty()) playing.push_back(PlayEffect(effect, where));
    };
    play(look.CoreCastFX, PlaceOn(model, kCoreCast));
    play(look.AbilityCastFX, PlaceOn(model, kAbilityCast));
    if (!look.HandCastFX.empty())
        for (Object* hand : HandsOf(model)) play(look.HandCastFX, *hand);
    return playing;
}

void AbilityEffects::ShowCast(const AbilityData& ability, const ICombatObject& caster)
{
    const Ref<Object> model = caster.ICO_Commander().body;
    Object* body = model ? model.Get() : caster.ICO_SceneObject();
    if (!body || Battle::Current().catchingUp) return;
    for (const EffectHandle& effect : PlayCast(*ability.FXPack, *body)) (*s_casts)[caster.ICO_Id].Add(effect);
    Shake(ability, caster, ScreenShakePoint::Cast);
}

void AbilityEffects::BreakOff(int caster)
{
    if (auto shown = s_casts->extract(caster)) shown.mapped().Stop();
}

void AbilityEffects::ShowHit(std::string_view effect, const ICombatObject& fighter)
{
    if (Battle::Current().catchingUp) return;
    if (FXInstance* hit = PlayAt(effect, fighter.ICO_Commander().target)) hit->GetObject().SetLayerOfTree(LayerOf(&fighter));
}

void AbilityEffects::ShowExecution(const AbilityPayload& payload)
{
    Object* body = BodyOf(payload.Owner.Get());
    if (!body || Battle::Current().catchingUp) return;
    Play(payload.row->FXPack->ExecuteFX, *body);
    // Payloads that a buff releases have no ability of their own that could be heard.
    if (payload.IsProc && payload.row->Delivery == proto::APD_Instant) Sound(payload.row->FXPack->ProjLaunchSound, *body);
}

void AbilityEffects::ShowFlight(const AbilityPayload& payload, Flight& flight, ICombatObject& initiator)
{
    const AbilityDataPayloadFXPack& look = *payload.row->FXPack;
    if (Object* body = BodyOf(&initiator)) Sound(look.ProjLaunchSound, *body);
    if (!EffectPlayer::s_current || look.Projectile.empty() || Battle::Current().catchingUp) return;
    Object& carried = Object::Make("Projectile");
    carried.SetLocalPosition(flight.from);
    carried.SetLayer(LayerOf(payload.Owner.Get()));
    flight.effect = PlayEffect(look.Projectile, carried);
    flight.body = carried;
}

void AbilityEffects::ShowSoldierShot(const AbilityData& ability, const Vec3& from, ICombatObject& target)
{
    Object* body = BodyOf(&target);
    const bool isRanged = ability.BehaviorType == proto::ABT_Ranged && !ability.Payloads.empty();
    if (!EffectPlayer::s_current || !body || !isRanged || Battle::Current().catchingUp) return;
    const AbilityDataPayload& row = *ability.Payloads.front();
    const bool isHoming = row.Delivery == proto::APD_HomingProjectile;
    if (row.FXPack->Projectile.empty() || row.Delivery < proto::APD_Projectile) return;
    Object& carried = Object::Make("Projectile");
    carried.SetLocalPosition(from);
    const EffectHandle arrow = PlayEffect(row.FXPack->Projectile, carried);
    Sound(row.FXPack->ProjLaunchSound, carried, kSoldiers);
    const Vec3 to = target.ICO_RandomSoldierTargetPoint(), aside = to - target.ICO_Commander().target;
    Flights::Launch({.from = from,
                     .to = to,
                     .target = isHoming ? &target : nullptr,
                     .aside = aside,
                     .speed = row.ProjectileSpeed,
                     .angle = isHoming ? 0 : row.ProjectileLaunchAngle,
                     .onArrival =
                         [look = row.FXPack, to, aside, isHoming, struck = Ref(target)] {
                             PlayAt(look->ProjectileHitFX, isHoming && struck ? struck->ICO_Commander().target + aside : to);
                             if (Object* body = BodyOf(struck.Get())) Sound(look->ProjHitSound, *body, kSoldiers);
                         },
                     .body = carried,
                     .effect = arrow});
}

void AbilityEffects::ShowLanding(const AbilityPayload& payload, ICombatObject* target)
{
    Object* body = BodyOf(target);
    if (!body || Battle::Current().catchingUp) return;
    ShowHit(payload.row->FXPack->ProjectileHitFX, *target);
    Sound(payload.row->FXPack->ProjHitSound, *body, payload.ability->IsBasicAttack() ? "Army" : "Magic");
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

void AbilityEffects::MoveArea(AbilityPayload& payload)
{
    EndInside(payload, [](int army) {
        const ICombatObject* bearer = CombatObjMgr::GetCalcAttacker(army);
        return !bearer || !bearer->ICO_IsAlive();
    });
    if (!payload.area) return;
    if (const int layer = LayerOf(payload.Owner.Get()); layer != payload.area->Layer()) payload.area->SetLayerOfTree(layer);
    payload.area->SetLocalPosition(ShapeOf(payload).aim(payload));
    if (payload.sweep) payload.area->SetLocalRotation(LookAlong(payload.sweep->direction));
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
    EndInside(payload, [&payload](int army) {
        return std::ranges::none_of(payload.targets, [army](const auto& target) { return target && target->ICO_Id == army; });
    });
}

void AbilityEffects::EndArea(const AbilityPayload& payload)
{
    for (auto [army, shown] : payload.insideEffects) shown.End();
    if (!payload.area) return;
    EffectHandle(payload.areaEffect).End();
    if (FXInstance* effect = FXMgr::Find(payload.areaEffect.Id()))
        effect->GetObject().SetParent(nullptr); // it plays out its end
    payload.area->Destroy();
}

} // namespace kelmor
