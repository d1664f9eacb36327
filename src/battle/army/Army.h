#pragma once

#include "battle/CommandBase.h"
#include "battle/ICombatObject.h"
#include "collection/Hero.h"
#include "engine/Component.h"

#include <array>
#include <vector>

namespace kelmor
{

// A hero and his troop: one fighter of a battle. Commands move and hurt it; it only carries them out.
class Army : public Component, public ICombatObject
{
    PLAIN_COMPONENT(Army)

    struct AbilityInSlot
    {
        const AbilityData* ability = nullptr;
        int level = 0;
    };
    void CreateArmyFrom(const Hero& hero, int id, proto::Team team);

    std::array<AbilityInSlot, proto::AS_HeroEgg + 1> abilities; // by AbilitySlot
    const AbilityData* DefaultAbility() const { return abilities[proto::AS_Default].ability; }
    const AbilityData* ActiveAbility() const { return abilities[proto::AS_Active].ability; }
    bool ActiveAbilityInProgress() const { return false; }
    Ref<Army> CurrentTarget;

    const Hero& GetHero() const { return m_hero; }
    int DeployRow = 0, DeployColumn = 0;
    bool IsBoss = false;

    bool IsAlive() const { return m_isAlive; }
    int Health() const { return m_isAlive ? std::max(ICO_Stats.CurrentHp(), 1) : 0; }
    bool IsMoving() const { return !m_path.empty(); }
    bool IsEnemy(const Army& other) const;
    Vec3 Position() const { return GetObject().Position(); }
    Vec3 Forward() const;
    float Width() const { return 6; }

    // Orders take the running command: who has none can't give one.
    void MovePath(const CommandBase&, std::vector<Vec3> path);
    void MoveStop(const CommandBase&, const Vec3& position);
    void SetTargetInfo(const CommandBase&, Army* target, int slot, proto::CombatPairType pair);
    void RunAbility(const CommandBase&, proto::AbilitySlot slot);
    int ApplyDamage(const CommandBase&, const proto::CombatCommandArmyTakeDamage& hit);
    void Die(const CommandBase&);
    void Victory(const CommandBase&);

    void Step(float seconds); // movement and attacks

    std::string ICO_Name() const override { return m_hero.info.id; }
    Object* ICO_SceneObject() const override { return &GetObject(); }
    Vec3 ICO_Position() const override { return Position(); }
    Vec3 ICO_Center() const override { return Position() + Vec3(0, 1, 0); }
    float ICO_ArmyWidth() const override { return Width(); }
    bool ICO_IsAlive() const override { return m_isAlive; }
    bool ICO_IsRanged() const override { return ICO_Stats.AttackRange() > 12; }
    int ICO_DeployRow() const override { return DeployRow; }
    int ICO_DeployCol() const override { return DeployColumn; }
    int ICO_GetAbilityLevel(std::string_view name) const override;
    void ICO_Remove() override { GetObject().Destroy(); }

private:
    Hero m_hero;
    std::vector<Vec3> m_path; // the next point first
    float m_strikeIn = 0;     // seconds until the blow lands; 0: none is under way
    bool m_isAlive = true;
};

} // namespace kelmor
