#pragma once

#include "battle/CommandBase.h"
#include "battle/ICombatObject.h"
#include "battle/abilities/Ability.h"
#include "collection/Hero.h"
#include "collection/heroes/Teams.h"
#include "engine/Component.h"

#include <array>
#include <vector>

namespace kelmor
{

// A hero and his troop: one fighter of a battle. Commands move and hurt it; it only carries them out.
class Army : public Component, public ICombatObject
{
    PLAIN_COMPONENT(Army)

    void CreateArmyFrom(const Hero& hero, int id, proto::Team team, int row, int column);
    void SetAbility(proto::AbilitySlot slot, std::string_view name, int level);

    std::array<Ability, proto::AS_HeroEgg + 1> abilities; // by AbilitySlot; most are empty
    Ability& DefaultAbility() { return abilities[proto::AS_Default]; }
    Ability& ActiveAbility() { return abilities[proto::AS_Active]; }
    bool IsCasting() const { return m_casting != proto::AS_Invalid; }
    bool ActiveAbilityInProgress() const { return m_casting == proto::AS_Active; }
    void FirePassiveAbilities(); // when the fight begins
    Ref<Army> CurrentTarget;

    const Hero& GetHero() const { return m_hero; }
    bool IsBoss = false;

    bool IsAlive() const { return m_isAlive; }
    int Health() const { return m_isAlive ? std::max(ICO_Stats.CurrentHp(), 1) : 0; }
    bool IsMoving() const { return !m_path.empty(); }
    bool IsIdle() const { return m_isAlive && !IsMoving() && !IsCasting() && !m_followed && !m_isMarching && !m_isHeld; }
    bool IsCombatStunned() const { return ICO_Stats.IsStunned(); }
    bool IsCombatTurtle() const { return ICO_Stats.IsTurtle(); }
    bool IsFlankEnabled() const; // he may fall on somebody from the side
    bool IsEnemy(const Army& other) const;
    Vec3 Position() const { return GetObject().Position(); }
    Vec3 Forward() const;
    float Width() const { return 6; }

    // Orders take the running command: who has none can't give one.
    void MovePath(const CommandBase&, std::vector<Vec3> path);
    void MoveTarget(const CommandBase&, Army* target, const Vec3& offset); // follows him; nobody: stands
    void March(const CommandBase&);                                        // with his side
    void MoveStop(const CommandBase&, const Vec3& position);
    void MoveTeleport(const CommandBase&, const Vec3& location);
    void StunArmy(const CommandBase&, bool activate);
    void TurtleArmy(const CommandBase&);
    void HideArmy(const CommandBase&, bool hide);
    void SetTargetInfo(const CommandBase&, Army* target, int slot, proto::CombatPairType pair);
    void RunAbility(const CommandBase&, proto::AbilitySlot slot);
    int ApplyDamage(const CommandBase&, const proto::CombatCommandArmyTakeDamage& hit);
    void TakeLifeSteal(const CommandBase&, int life);
    void FireReflectionShield(const CommandBase&, ICombatObject& attacker);
    void Die(const CommandBase&);
    void Victory(const CommandBase&);

    void Step(float seconds); // movement and attacks

    std::string ICO_Name() const override { return m_hero.info.id; }
    Object* ICO_SceneObject() const override { return &GetObject(); }
    Vec3 ICO_Position() const override { return Position(); }
    Vec3 ICO_Center() const override { return Position() + Vec3(0, 1, 0); }
    Vec3 ICO_Forward() const override { return Forward(); }
    float ICO_ArmyWidth() const override { return Width(); }
    bool ICO_IsAlive() const override { return m_isAlive; }
    bool ICO_IsHidden() const override { return m_isHidden; }
    bool ICO_IsRanged() const override { return ICO_Stats.AttackRange() > 12; }
    int ICO_DeployRow() const override { return m_row; }
    int ICO_DeployCol() const override { return m_column; }
    proto::FlankBonus ICO_FlankBonusClear() override { return std::exchange(m_flankBonus, proto::FLANK_BONUS_NONE); }
    DeployGridPosition DeployCell() const { return {m_column, m_row}; }
    void SetDeployCell(DeployGridPosition cell) // before the fight
    {
        m_row = cell.y;
        m_column = cell.x;
    }
    int ICO_GetAbilityLevel(std::string_view name) const override;
    Ability* ICO_ActiveAbility() override { return ActiveAbility() ? &ActiveAbility() : nullptr; }
    void ICO_OnEnergySpent() override;
    std::string_view ICO_HeroId() const override { return m_hero.info.id; }
    std::string_view ICO_Profession() const override { return m_hero.profession; }
    std::string ICO_RaceId() const override { return m_hero.race; }
    bool ICO_TriggersEnemyDeathBuff() const override;
    void ICO_ApplyReflectionDamage(ICombatObject& reflector, int damage, proto::AbilityDamageType type,
                                   std::string_view effect) override;
    void ICO_Remove() override { GetObject().Destroy(); }

private:
    void StepCast(float seconds);
    void BreakOff(); // what he was about to do
    void Halt();
    Hero m_hero;
    int m_row = 0, m_column = 0;      // of the deploy grid
    std::vector<Vec3> m_path;         // the next point first
    proto::FlankBonus m_flankBonus{}; // of his first blow
    bool m_hasChosen = false;         // his first enemy
    Ref<Army> m_followed;
    Vec3 m_offset{0}; // from him
    bool m_isMarching = false, m_isHeld = false, m_isHidden = false;
    proto::AbilitySlot m_casting = proto::AS_Invalid;
    float m_executeIn = 0; // seconds
    bool m_isAlive = true;
};

} // namespace kelmor
