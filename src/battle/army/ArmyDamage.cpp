#include "battle/Battle.h"
#include "battle/CombatCalculator.h"
#include "battle/CombatObjMgr.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityEffects.h"
#include "battle/abilities/AbilityManager.h"
#include "battle/army/Army.h"
#include "battle/army/ArmySounds.h"
#include "collection/abilities/AbilityData.h"
#include "config/Configurations.h"
#include "engine/Log.h"
#include "engine/Numbers.h"

#include <algorithm>
#include <map>

// The effects of hits, healing and shields on an army. All consequences of a hit are posted, so that they are in the log.
namespace kelmor
{
using namespace proto;

static const Setting<bool> kPreemptiveStrike{"EnablePreemptiveStrike", false};

// The force with which a hit pushes its target.
static float ForceOf(const Army& army, int damage)
{
    constexpr float kLeast = 0.3f, kThrown = 0.15f; // the share of hit points whose loss gives the full force
    if (army.ICO_IsTower()) return 0;
    const float force = static_cast<float>(damage) / (static_cast<float>(std::max(army.ICO_Stats.MaxHp(), 1)) * kThrown);
    return std::clamp(force, kLeast, 1.0f) * (army.IsBoss ? 0.5f : 1.0f);
}

int Army::ApplyDamage(const CommandBase&, const CombatCommandArmyTakeDamage& hit)
{
    ICombatObject* attacker = CombatObjMgr::GetCalcAttacker(hit.attackerId);
    if (!attacker) {
        LogError("Attempt to apply damage with null attacker.");
        return 0;
    }
    if (!IsAlive()) return 0;
    const AbilityData& ability = AbilityData::GetAbilityData(hit.abilityName);
    const AbilityDataPayload& payload = AbilityDataPayload::GetAbilityDataPayload(hit.payloadName);
    const AbilityDataBehavior& behavior = AbilityDataBehavior::GetAbilityDataBehavior(hit.behaviorName);
    // The log may come from another player: unknown rows cause no damage.
    if (ability.Name != hit.abilityName.Get() || payload.Name != hit.payloadName.Get() ||
        behavior.Name != hit.behaviorName.Get())
        return 0;

    ICombatObject* initiator = CombatObjMgr::GetCalcAttacker(hit.initiatorId);
    const bool isPassedOn =
        initiator && initiator != attacker && initiator->ICO_Team == ICO_Team && behavior.TransitDamageMitigation;
    const CombatCalculator::Blow blow{
        .attacker = *attacker,
        .target = *this,
        .ability = ability,
        .behavior = behavior,
        .level = hit.abilityLevel,
        .passedOnBy = isPassedOn ? initiator : nullptr,
        .firstTarget = payload.FirstTargetMitigation ? CombatObjMgr::GetCalcAttacker(hit.firstTargetId) : nullptr,
        .critIfAllowed = hit.critIfAllowed,
        .isProc = hit.isProc,
        .isFirstHit = hit.firstHit,
        .flankBonus = hit.flankBonus};
    ICO_LastAttacker = hit.attackerId;
    ICO_LastAttackData = &ability;
    CombatNews news{.army = ICO_Id,
                    .what = CombatNews::Damage,
                    .damageType = behavior.DamageType,
                    .ability = ability.Name,
                    .payload = payload.Name,
                    .isCritical = hit.critIfAllowed && behavior.AllowCrit,
                    .flankBonus = hit.flankBonus};
    if (CombatCalculator::IsHeal(behavior.DamageType)) {
        news.what = CombatNews::Heal;
        news.amount = CombatCalculator::CalculateHeal(blow);
        ICO_Stats.SetCurrentHp(ICO_Stats.CurrentHp() + news.amount);
        CombatObjMgr::onNews()(news);
        return news.amount;
    }
    const auto [plain, absorbed] = CombatCalculator::CalculateDamage(blow);
    auto damage = static_cast<float>(plain);
    if (behavior.AffectedByDamageScale == ABDS_Basic) damage *= ICO_Stats.BasicDamageScale();
    if (behavior.AffectedByDamageScale == ABDS_Ability) damage *= ICO_Stats.AbilityDamageScale();
    news.amount = Truncate(damage);
    news.absorbed = absorbed;
    ICO_Stats.SetCurrentHp(ICO_Stats.CurrentHp() - news.amount);
    Soldiers.AdjustCount({.throws = payload.DeathBehavior,
                          .isFromSide = news.flankBonus != FLANK_BONUS_NONE,
                          .place = FromLog(*hit.attackLocation),
                          .direction = FromLog(*hit.attackDirection)});
    AbilityManager::LogAttack(*attacker, *this);
    if (const int life = CombatCalculator::CalculateLifeSteal(*attacker, ability, news.amount); life >= 1)
        Post::TakeLifeSteal(attacker->ICO_Id, life);
    if (ICO_Stats.HasBuffOfType(ABU_ReflectionShieldAll) ||
        ICO_Stats.HasBuffOfType(attacker->ICO_IsRanged() ? ABU_ReflectionShieldRanged : ABU_ReflectionShieldMelee))
        Post::FireReflection(ICO_Id, attacker->ICO_Id);
    if (news.amount >= 1 && MyCommander && !Battle::Current().catchingUp)
        MyCommander->TakeHit(Position() - attacker->ICO_Center(), ForceOf(*this, news.amount));
    CombatObjMgr::onNews()(news);
    return news.amount;
}

void Army::TakeLifeSteal(const CommandBase&, int life)
{
    if (!IsAlive()) return;
    ICO_Stats.SetCurrentHp(ICO_Stats.CurrentHp() + life);
    CombatObjMgr::onNews()({.army = ICO_Id, .what = CombatNews::Heal, .amount = life});
}

// The shields of one kind of damage give it back together.
void Army::FireReflectionShield(const CommandBase&, ICombatObject& attacker)
{
    struct Reflection
    {
        int value = 0;
        std::string_view effect{};
    };
    std::map<AbilityDamageType, Reflection> reflected;
    for (const AbilityBuffStat stat :
         {attacker.ICO_IsRanged() ? ABU_ReflectionShieldRanged : ABU_ReflectionShieldMelee, ABU_ReflectionShieldAll})
        for (const ArmyStats::BuffData& buff : ICO_Stats.GetActiveBuffs(stat)) {
            const AbilityDataBehavior& row = AbilityDataBehavior::GetAbilityDataBehavior(buff.info.behaviorName);
            Reflection& ofType = reflected[row.DamageType];
            ofType.value += buff.valueI;
            ofType.effect = AbilityDataBehaviorFXPack::GetBuffFxData(row.BuffFxName).ReflectionFxName;
        }
    for (const auto& [type, back] : reflected) attacker.ICO_ApplyReflectionDamage(*this, back.value, type, back.effect);
}

void Army::ICO_ApplyReflectionDamage(ICombatObject& reflector, int damage, AbilityDamageType type, std::string_view effect)
{
    const int taken = CombatCalculator::CalculateReflectionDamage(reflector, *this, damage, type);
    ICO_Stats.SetCurrentHp(ICO_Stats.CurrentHp() - taken);
    CombatObjMgr::onNews()({.army = ICO_Id, .what = CombatNews::Damage, .amount = taken, .damageType = type});
    for (const ICombatObject* fighter : {&reflector, static_cast<ICombatObject*>(this)})
        AbilityEffects::ShowHit(effect, *fighter);
}

void Army::ICO_AddBuffText(std::string_view text)
{
    CombatObjMgr::onNews()({.army = ICO_Id, .what = CombatNews::Said, .text = text});
}

// ---- flank attacks

void Army::SetTargetInfo(const CommandBase&, Army* target, int slot, CombatPairType pair)
{
    CurrentTarget = target;
    CurrentTargetSlot = slot;
    CurrentBonusType = pair;
    m_flankBonusAvailable = pair == COMBAT_PAIR_FLANK;
}

FlankBonus Army::GetFlankBonus() const
{
    const Army* target = CurrentTarget.Get();
    const Army* his = target ? target->CurrentTarget.Get() : nullptr;
    if (!m_flankBonusAvailable || !his || his == this) return FLANK_BONUS_NONE;
    return target->IsMoving() && kPreemptiveStrike ? FLANK_BONUS_PREEMPTIVE_STRIKE : FLANK_BONUS_FLANK;
}

FlankBonus Army::ICO_FlankBonusClear()
{
    const FlankBonus bonus = GetFlankBonus();
    m_flankBonusAvailable = false; // only for the first blow
    return bonus;
}

} // namespace kelmor
