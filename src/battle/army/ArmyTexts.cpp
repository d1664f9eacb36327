#include "battle/army/ArmyTexts.h"

#include "battle/CombatCalculator.h"
#include "battle/CombatObjMgr.h"
#include "battle/abilities/BuffManager.h"
#include "battle/army/Army.h"
#include "config/Configurations.h"
#include "engine/Find.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<Color> kPhysical{"PhysicalDamageColor", {1, 1, 0.5f}}, kMagical{"MagicalDamageColor", {0.3f, 0.8f, 1}},
    kTrue{"TrueDamageColor", {0.6f, 0.2f, 1}}, kHeal{"HealColor", {0, 1, 0}}, kCritical{"CriticalColor", kWhite},
    kPlus{"BuffPlusColor", {0, 1, 0}}, kMinus{"BuffMinusColor", {1, 0, 0}};

using Line = ArmyTexts::Line;
using Printer = ArmyTexts::Printer;

Line NumberOf(const CombatNews& news, std::string text, const Color& color)
{
    const AbilityData* ability = news.ability.empty() ? nullptr : &AbilityData::GetAbilityData(news.ability);
    if (!ability)
        return {news.what == CombatNews::Damage ? Printer::Active : Printer::Default, std::move(text), color}; // reflected
    if (ability->IsBasicAttack()) return {Printer::Default, std::move(text), color};
    return {Printer::Active, std::move(text), color, ability->Icon};
}

void TellDamage(const CombatNews& news, const std::function<void(const Line&)>& print)
{
    const Color color = ArmyTexts::ColorOf(news.damageType);
    const std::string number = std::to_string(news.amount), critical = UIUtility::GetLocal("COMBAT/CRITICAL_MSG");
    if (news.amount >= 1 && news.flankBonus != FLANK_BONUS_NONE) {
        const bool isFlank = news.flankBonus == FLANK_BONUS_FLANK;
        if (news.isCritical) print({Printer::Critical, critical, kCritical});
        print({Printer::Flank, number + UIUtility::GetLocal(isFlank ? "COMBAT/FLANK_MSG" : "COMBAT/PREEMPTIVE_STRIKE_MSG"),
               color});
    } else if (news.amount >= 1) {
        print(NumberOf(news, news.isCritical ? number + " (" + critical + ")" : number, color));
    }
    if (news.absorbed >= 1)
        print({Printer::Critical, std::to_string(news.absorbed) + UIUtility::GetLocal("COMBAT/ABSORB_MSG"), color});
}

// Announces an enemy's ability. For the player's own armies their card shows it.
void TellThreat(const Army& army, std::string_view ability, const std::function<void(const Line&)>& print)
{
    const AbilityData& data = AbilityData::GetAbilityData(ability);
    if (army.ICO_Team == TEAM_ENEMY && data.BehaviorType == ABT_Active)
        print({Printer::Critical, UIUtility::GetLocal(data.DisplayName), kMinus});
}

// A longer attack cycle counts as a disadvantage, although the number grows.
void TellBuff(const Army& army, int id, const std::function<void(const Line&)>& print)
{
    const Buff* buff = BuffManager::GetBuff(id);
    const std::string label = buff ? Buff::LocalizeBuffStatForHud(buff->row.BuffStat) : std::string();
    if (label.empty()) return;
    const auto active = army.ICO_Stats.GetActiveBuffs(buff->row.BuffStat);
    const auto* own = FindIn(active, id, &ArmyStats::BuffData::id);
    if (!own || own->valueF == 0) return;
    const bool isWorse = buff->row.BuffStat == ABU_BasicAttackCycleTime ? own->valueF >= 1 : own->valueF < 0;
    print({isWorse ? Printer::Debuff : Printer::Buff, (isWorse ? "-" : "+") + label, ArmyTexts::ColorOfBuff(isWorse)});
}
} // namespace

Color ArmyTexts::ColorOf(int damageType)
{
    const auto type = static_cast<AbilityDamageType>(damageType);
    return CombatCalculator::IsPhysicalDamage(type)  ? kPhysical
           : CombatCalculator::IsMagicalDamage(type) ? kMagical
           : CombatCalculator::IsTrueDamage(type)    ? kTrue
           : CombatCalculator::IsHeal(type)          ? kHeal
                                                     : Color(1, 0, 1);
}

Color ArmyTexts::ColorOfBuff(bool isWorse) { return isWorse ? kMinus : kPlus; }

void ArmyTexts::Tell(const Army& army, const CombatNews& news, const std::function<void(const Line&)>& print)
{
    if (news.what == CombatNews::Damage) TellDamage(news, print);
    constexpr int kWorthATell = 10; // small healing is too frequent to be shown
    if (news.what == CombatNews::Heal && news.amount >= kWorthATell) print(NumberOf(news, std::to_string(news.amount), kHeal));
    if (news.what == CombatNews::Buff && s_showsBuffs) TellBuff(army, news.amount, print);
    if (news.what == CombatNews::Ability) TellThreat(army, news.ability, print);
    if (news.what == CombatNews::Said) print({Printer::Buff, std::string(news.text), kPlus});
}

} // namespace kelmor
