#pragma once

#include "collection/Hero.h"
#include "collection/abilities/AbilityMods.h"

#include <array>
#include <vector>

namespace kelmor
{

// Hit points, the hero's stats, and what buffs make of them.
//     stats.RegisterBuff(buff, {.attackerId = 3, .abilityName = "Horn"}, ABU_Speed, 0.5f);
//     stats.Speed();                                 with it, from the next question on
// Whole numbers add up from values cut toward zero, others as they are; see the table of kinds in ArmyStats.cpp.
class ArmyStats : public IAbilityStats
{
public:
    // The source of a buff. Of equal buffs that don't stack, only the first has an effect.
    struct BuffInfo
    {
        int attackerId = -1;
        std::string abilityName{}, behaviorName{};
        bool isStackable = true;
        proto::AbilityPayloadBehaviorType type = proto::APBT_Buff;
        bool operator==(const BuffInfo& other) const
        {
            return attackerId == other.attackerId && abilityName == other.abilityName && behaviorName == other.behaviorName;
        }
    };
    struct BuffData
    {
        int id;
        BuffInfo info;
        proto::AbilityBuffStat stat;
        int valueI;
        float valueF;
    };

    ArmyStats() = default;
    explicit ArmyStats(const Hero& hero);

    int PhysicalPower() const { return TotalInt(HeroStatsEnum::PhysicalPower, proto::ABU_PhysPwr); }
    int PhysicalPen() const { return TotalInt(HeroStatsEnum::PhysicalPen, proto::ABU_PhysPen); }
    int PhysicalDef() const { return TotalInt(HeroStatsEnum::PhysicalDef, proto::ABU_PhysDef); }
    int MagicalPower() const { return TotalInt(HeroStatsEnum::MagicalPower, proto::ABU_MagPwr); }
    int MagicalPen() const { return TotalInt(HeroStatsEnum::MagicalPen, proto::ABU_MagPen); }
    int MagicalDef() const { return TotalInt(HeroStatsEnum::MagicalDef, proto::ABU_MagDef); }
    float EnergyGenRate() const;
    float CriticalChance() const { return TotalFloat(HeroStatsEnum::CriticalChance, proto::ABU_CriticalChance); }
    float CriticalBonus() const { return TotalFloat(HeroStatsEnum::CriticalBonus, proto::ABU_CriticalBonus); }
    float BasicAttackDamage() const { return TotalFloat(HeroStatsEnum::BasicAttackDamage, proto::ABU_BasicAttackDamage); }
    float BasicAttackCycleTime() const override;
    float NotClampBasicAttackCycleTime() const;
    float LifeSteal() const { return TotalFloat(HeroStatsEnum::LifeSteal, proto::ABU_LifeSteal); }
    float Speed() const { return TotalFloat(HeroStatsEnum::Speed, proto::ABU_Speed); }
    float CooldownReduction() const { return TotalFloat(HeroStatsEnum::CooldownReduction, proto::ABU_CooldownReduction); }
    float Resilience() const { return TotalFloat(HeroStatsEnum::Resilience, proto::ABU_Resilience); }
    float AttackRange() const { return m_baseStats.Float(HeroStatsEnum::AttackRange); }

    // The hero's stats without buffs; `Base` also without runes and high ranks. Percentages refer to `Base`.
    const HeroStatsState& Raw() const { return m_baseStats; }
    const HeroStatsState& Base() const { return m_baseStatsNoBonus; }
    int MaxHpBase() const;

    int MaxHp() const { return m_maxHp + m_totals[proto::ABU_MaxHp].sumI; }
    void SetMaxHp(int hitPoints) { m_maxHp = hitPoints; } // without buffs
    int CurrentHp() const { return m_currentHp; }
    void SetCurrentHp(int hitPoints);
    bool HasHpCap() const { return HasBuffOfType(proto::ABU_ClampHpPercent); } // a floor, in truth
    int HpCap() const { return m_totals[proto::ABU_ClampHpPercent].sumI; }
    bool IsAtHpFloor() const { return HasHpCap() && m_currentHp <= HpFloor(); } // hits have no effect

    float DamageShield() const { return m_totals[proto::ABU_DamageShield].sumF; }
    float DamageShieldUnpenetrate() const { return m_totals[proto::ABU_DamageShieldUnpenetrate].sumF; }
    int ExtendHp() const; // the shields' points, as the bar shows them
    float DamageShieldPenetrate() const;
    float DamagePenetrate() const;                                              // the share of damage that passes a shield
    float MortalWound() const { return m_totals[proto::ABU_MortalWound].sumF; } // percent of healing withheld
    float BasicDamageScale() const { return m_totals[proto::ABU_BasicDamageScale].scale; }
    float AbilityDamageScale() const { return m_totals[proto::ABU_AbilityDamageScale].scale; }
    bool HasFirstHitDamageBonus() const { return HasBuffOfType(proto::ABU_FirstHitDamageBonus); }
    float FirstHitDamageBonus() const { return m_totals[proto::ABU_FirstHitDamageBonus].sumF; }
    void RemoveDamageShield(int amount) { RemoveBuffValue(proto::ABU_DamageShield, static_cast<float>(amount)); }
    void RemoveDamageShieldUnpenetrate(int amount)
    {
        RemoveBuffValue(proto::ABU_DamageShieldUnpenetrate, static_cast<float>(amount));
    }

    bool IsStunned() const { return HasBuffOfType(proto::ABU_Stun) || HasBuffOfType(proto::ABU_FirstHitStun); }
    bool IsSlienced() const { return HasBuffOfType(proto::ABU_Silence); }
    bool IsTurtle() const { return HasBuffOfType(proto::ABU_Turtle); }
    bool IsImmuneToStun() const { return HasBuffOfType(proto::ABU_ImmuneToStun); }
    bool IsImmuneToDebuff() const { return HasBuffOfType(proto::ABU_ImmuneToDebuff); }
    bool IsImmuneToSilence() const { return HasBuffOfType(proto::ABU_ImmuneToSilence); }

    bool RegisterBuff(int id, const BuffInfo& info, proto::AbilityBuffStat stat, float value);
    void RemoveBuff(int id);
    // Uses up shield points, the oldest first. Calls onDepleted for each shield that is used up.
    void RemoveBuffValue(proto::AbilityBuffStat stat, float amount);
    void (*onDepleted)(int buffId) = nullptr;
    bool HasBuffOfType(proto::AbilityBuffStat stat) const { return m_totals[static_cast<std::size_t>(stat)].count > 0; }
    std::vector<BuffData> GetActiveBuffs(proto::AbilityBuffStat stat) const; // those that count
    bool IsBuffActive(int buffId, proto::AbilityBuffStat stat) const;
    int BuffAmount(bool isDebuff) const;

    float GetStatValue(proto::AbilityBaseStat stat) const override;
    float GetStatValueNoBuffs(proto::AbilityBaseStat stat) const override;
    float StarFactor() const override { return UnitStarModifier; }
    float UnitStarModifier = 1;

private:
    int HpFloor() const;
    struct Total
    {
        int count = 0; // of all, also of those that don't add up
        int sumI = 0;
        float sumF = 0, product = 1, scale = 1;
    };
    int TotalInt(HeroStatsEnum stat, proto::AbilityBuffStat buff) const
    {
        return m_baseStats.Int(stat) + m_totals[static_cast<std::size_t>(buff)].sumI;
    }
    float TotalFloat(HeroStatsEnum stat, proto::AbilityBuffStat buff) const
    {
        return m_baseStats.Float(stat) + m_totals[static_cast<std::size_t>(buff)].sumF;
    }
    template <class Use>
    void ForActive(proto::AbilityBuffStat stat, const Use& use) const;
    void Sum(proto::AbilityBuffStat stat);

    HeroStatsState m_baseStats, m_baseStatsNoBonus;
    int m_maxHp = 0, m_currentHp = 0;
    std::vector<BuffData> m_buffs; // in order of registration
    // Cached, because they are read far more often than changed. After a change, the sum of the kind is calculated again in
    // order, so that no rounding errors remain.
    std::array<Total, proto::ABU_ImmuneToSilence + 1> m_totals;
};

} // namespace kelmor
