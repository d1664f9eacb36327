#include "battle/ArmyStats.h"

#include "config/Configurations.h"
#include "engine/Numbers.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kAllowMaxHpRepeat{"AllowMaxHPRepeat", true};
const Setting<bool> kUseBaseHp{"UseBaseHp", false};
const Setting<float> kShortestCycle{"AttackSpeedRatioLimit", 0.1f}; // seconds: no attack is faster
} // namespace

ArmyStats::ArmyStats(const Hero& hero)
    : UnitStarModifier(hero.starModifier), m_baseStats(hero.stats), m_baseStatsNoBonus(hero.statsNoBonus)
{
    SetMaxHp(hero.stats.Int(HeroStatsEnum::Health));
    SetCurrentHp(MaxHp());
}

float ArmyStats::EnergyGenRate() const { return std::max(TotalFloat(HeroStatsEnum::EnergyRate, ABU_EnergyGenRate), 0.0f); }
float ArmyStats::BasicAttackCycleTime() const
{
    return m_baseStats.Float(HeroStatsEnum::BasicAttackCycleTime) * m_totals[ABU_BasicAttackCycleTime].product;
}
float ArmyStats::NotClampBasicAttackCycleTime() const { return std::max(*kShortestCycle, BasicAttackCycleTime()); }
int ArmyStats::MaxHpBase() const { return kUseBaseHp ? m_baseStatsNoBonus.Int(HeroStatsEnum::Health) : m_maxHp; }

int ArmyStats::ExtendHp() const { return m_totals[ABU_DamageShield].sumI + m_totals[ABU_DamageShieldUnpenetrate].sumI; }
float ArmyStats::DamageShieldPenetrate() const { return std::clamp(m_totals[ABU_ShieldDamagePenetrate].sumF, 0.0f, 1.0f); }
float ArmyStats::DamagePenetrate() const { return std::clamp(m_totals[ABU_DamagePenetrate].sumF, 0.0f, 1.0f); }

void ArmyStats::SetCurrentHp(int hitPoints)
{
    const int before = m_currentHp;
    m_currentHp = std::clamp(hitPoints, 0, std::max(MaxHp(), 0));
    if (HasHpCap()) m_currentHp = std::max(m_currentHp, std::min(before, HpFloor())); // the floor never heals
}

int ArmyStats::HpFloor() const
{
    const float share = std::clamp(static_cast<float>(HpCap()) / 100, 0.0f, 1.0f);
    return Truncate(share * static_cast<float>(MaxHp()));
}

template <class Use>
void ArmyStats::ForActive(AbilityBuffStat stat, const Use& use) const
{
    for (std::size_t i = 0; i < m_buffs.size(); ++i) {
        const BuffData& buff = m_buffs[i];
        if (buff.stat != stat) continue;
        const auto isSame = [&](const BuffData& other) {
            return other.stat == stat && !other.info.isStackable && other.info == buff.info;
        };
        if (buff.info.isStackable || std::none_of(m_buffs.begin(), m_buffs.begin() + static_cast<std::ptrdiff_t>(i), isSame))
            use(i);
    }
}

void ArmyStats::Sum(AbilityBuffStat stat)
{
    Total total;
    total.count = static_cast<int>(std::ranges::count(m_buffs, stat, &BuffData::stat));
    ForActive(stat, [&](std::size_t place) {
        const BuffData& buff = m_buffs[place];
        total.sumI += buff.valueI;
        total.sumF += buff.valueF;
        total.product *= buff.valueF;
        total.scale *= (buff.valueF + 100) / 100;
    });
    m_totals[static_cast<std::size_t>(stat)] = total;
}

bool ArmyStats::RegisterBuff(int id, const BuffInfo& info, AbilityBuffStat stat, float value)
{
    if (static_cast<std::size_t>(stat) >= m_totals.size()) return false;
    if (stat == ABU_MaxHp && HasBuffOfType(stat) && !kAllowMaxHpRepeat) return false;
    m_buffs.push_back({id, info, stat, Truncate(value), value});
    Sum(stat);
    if (stat == ABU_MaxHp) SetCurrentHp(m_currentHp + Truncate(value)); // heals by the same amount
    return true;
}

void ArmyStats::RemoveBuff(int id)
{
    for (auto buff = m_buffs.begin(); buff != m_buffs.end();) {
        if (buff->id != id) {
            ++buff;
            continue;
        }
        const AbilityBuffStat stat = buff->stat;
        buff = m_buffs.erase(buff);
        Sum(stat);
        if (stat == ABU_MaxHp && m_currentHp > MaxHp()) SetCurrentHp(MaxHp());
    }
}

void ArmyStats::RemoveBuffValue(AbilityBuffStat stat, float amount)
{
    const float before = m_totals[static_cast<std::size_t>(stat)].sumF;
    std::vector<std::size_t> active;
    ForActive(stat, [&](std::size_t place) { active.push_back(place); });
    for (const std::size_t place : active) {
        if (!(amount > 0)) break;
        BuffData& buff = m_buffs[place];
        const float used = std::min(amount, buff.valueF);
        amount -= used;
        buff.valueF -= used;
        buff.valueI = Truncate(buff.valueF);
    }
    std::vector<int> ids;
    for (const std::size_t place : active) ids.push_back(m_buffs[place].id);
    Sum(stat);
    if (onDepleted && before >= 1 && m_totals[static_cast<std::size_t>(stat)].sumF < 1)
        for (const int id : ids) onDepleted(id);
}

std::vector<ArmyStats::BuffData> ArmyStats::GetActiveBuffs(AbilityBuffStat stat) const
{
    std::vector<BuffData> active;
    ForActive(stat, [&](std::size_t place) { active.push_back(m_buffs[place]); });
    return active;
}

bool ArmyStats::IsBuffActive(int buffId, AbilityBuffStat stat) const
{
    bool isActive = false;
    ForActive(stat, [&](std::size_t place) { isActive |= m_buffs[place].id == buffId; });
    return isActive;
}

int ArmyStats::BuffAmount(bool isDebuff) const
{
    const AbilityPayloadBehaviorType type = isDebuff ? APBT_DeBuff : APBT_Buff;
    return static_cast<int>(std::ranges::count_if(m_buffs, [type](const BuffData& buff) { return buff.info.type == type; }));
}

float ArmyStats::GetStatValue(AbilityBaseStat stat) const
{
    switch (stat) {
    case ABS_PhysPwr:
        return static_cast<float>(PhysicalPower());
    case ABS_PhysPen:
        return static_cast<float>(PhysicalPen());
    case ABS_PhysDef:
        return static_cast<float>(PhysicalDef());
    case ABS_MagPwr:
        return static_cast<float>(MagicalPower());
    case ABS_MagPen:
        return static_cast<float>(MagicalPen());
    case ABS_MagDef:
        return static_cast<float>(MagicalDef());
    case ABS_AttackDamage:
        return BasicAttackDamage();
    case ABS_CritChance:
        return CriticalChance();
    case ABS_CritBonus:
        return CriticalBonus();
    case ABS_Hp:
        return static_cast<float>(CurrentHp());
    case ABS_MaxHp:
        return static_cast<float>(MaxHp());
    case ABS_LifeSteal:
        return LifeSteal();
    case ABS_EnergyGenRate:
        return EnergyGenRate();
    case ABS_Resilience:
        return Resilience();
    default:
        return 0;
    }
}

float ArmyStats::GetStatValueNoBuffs(AbilityBaseStat stat) const
{
    if (stat == ABS_Hp) return static_cast<float>(m_currentHp);
    if (stat == ABS_MaxHp) return static_cast<float>(m_maxHp);
    return GetAbilityStat(m_baseStats, stat);
}

} // namespace kelmor
