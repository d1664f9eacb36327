#pragma once

#include "battle/CommandBase.h"
#include "battle/ICombatObject.h"
#include "battle/abilities/Ability.h"
#include "battle/army/Commander.h"
#include "battle/army/Troop.h"
#include "collection/Hero.h"
#include "collection/heroes/Teams.h"
#include "config/SimpleStateMachine.h"
#include "engine/Color.h"

#include <array>
#include <vector>

namespace kelmor
{

struct HeroDef;

// An army's properties besides its hero. Abilities are given by name and level.
struct ArmyExtras
{
    std::string troop; // in the sheet "TroopUpgradeDef"; empty: the hero's own soldiers
    int troopLevel = 0, troopStar = 0;
    int troopAbility = 0;     // of those that the troop may have learnt, from 1; 0: none
    std::string levelAbility; // of the troop
    float tacit = 1;          // how well it knows its hero
    std::vector<proto::AbilityInfo> guards, runes;
    std::string guinnessAbility; // of a challenge
    bool hasProfession = true;   // its ability counts
    bool isTeamCommander = true; // whether a hero with the ability to lead does so
    bool activeAbilityOff = false;
    bool hasSoldiers = true;
    int maxHp = 0;    // 0: the hero's own
    int casualty = 0; // hit points that are missing already
};

// A hero with a troop: one fighter of a battle. Commands move and damage it, its states carry them out:
//     MovePathState, MoveTargetState, MarchState         the army moves as soon as its commander walks
//     DefaultAbilityState, ActiveAbilityState            until the ability has taken effect and the commander is idle again
//     StunState, TurtleState, HideState, TeleportState
//     IdleState, DeathState, VictoryState
// Nothing here depends on the soldiers: they only show the army's strength.
class Army : public Component, public ICombatObject
{
    PLAIN_COMPONENT(Army)

    void CreateArmyFrom(const Hero& hero, int id, proto::Team team, int row, int column, const ArmyExtras& extras = {});
    void ShowBodies();                      // fetches the models
    void UpdateArmyStats(const Hero& hero); // after the hero's stats have changed

    // ---- identity
    const Hero& GetHero() const { return m_hero; }
    proto::UnitType UnitType() const { return m_unitType; }
    bool IsBoss = false;
    int PartnerType = 0; // of a boss; 0: none
    struct HitPoints
    {
        int current = 0, max = 0, extend = 0; // extend: points of shields
    };
    HitPoints ShownHitPoints() const; // in some modes a boss and its partners share a bar
    bool IsEnemy(const Army& other) const;
    bool IsPositionValid() const { return m_deployPositionIsValid; } // false while the player holds it over a forbidden place
    bool IsMine() const { return !abilities[proto::AS_Default] && ArmySpeed() <= 0; } // a mine: it neither strikes nor moves

    // ---- its abilities, by slot; most are empty
    std::array<Ability, proto::AS_HeroEgg + 1> abilities;
    Ability& DefaultAbility() { return abilities[proto::AS_Default]; }
    Ability& ActiveAbility() { return abilities[proto::AS_Active]; }
    void SetAbility(proto::AbilitySlot slot, std::string_view name, int level);
    void FirePassiveAbilities(); // when the fight begins
    const Ability* GetDeployAbility() const;

    // ---- how it is
    StateName ArmyState() const { return m_sm->State(); }
    bool IsAlive() const { return !m_sm->IsState(kDeath); }
    bool IsIdle() const { return m_sm->IsState(kIdle); }
    bool IsHidden() const { return m_sm->IsState(kHide); }
    bool IsMoving() const { return m_isMoving; }
    bool ActiveAbilityInProgress() const { return m_sm->IsState(kStartActiveAbility) || m_sm->IsState(kActiveAbility); }
    bool HasCast() const { return abilities[proto::AS_Active].IsDone() && (IsIdle() || IsCombatTurtle()); } // and can act again
    bool IsCombatStunned() const { return ICO_Stats.IsStunned(); }
    bool IsCombatTurtle() const { return ICO_Stats.HasBuffOfType(proto::ABU_Turtle); }
    int Health() const { return IsAlive() ? std::max(ICO_Stats.CurrentHp(), 1) : 0; }
    float ArmySpeed() const { return ICO_Stats.Speed(); }
    bool IsRanged() const { return m_isRanged; }
    bool IsFlankEnabled() const { return m_isFlankEnabled; }
    float StepRate() const; // speed of the walking animation, relative to the army's speed

    // ---- where it is
    static constexpr float kWidth = 6;
    float Width() const { return kWidth; }
    Vec3 Position() const { return GetObject().Position(); }
    Vec3 Forward() const { return GetObject().Rotation() * Vec3(0, 0, 1); }
    void RelocateArmy(const Vec3& position, const Quat& rotation); // with all its people, at once
    void FaceTarget(const ICombatObject* target);
    bool IgnoresFaceTarget = false;
    bool IgnoresCameraWatcher = false; // the camera doesn't have to keep the army in view
    DeployGridPosition DeployCell() const { return {m_column, m_row}; }
    void SetDeployCell(DeployGridPosition cell) // before the fight
    {
        m_row = cell.y;
        m_column = cell.x;
    }
    void SetPositionValid(bool isValid, const Color& ifNot); // while the player drags it
    void PlayDropFXs() const;
    std::uint32_t PathAttributes = 0; // one bit: its own obstacle isn't in its way
    bool IPBO_ShouldBlock() const;    // others walk round it

    // ---- the army's target
    Ref<Army> CurrentTarget;
    int CurrentTargetSlot = 0; // 1 to 8, the place beside the target
    proto::CombatPairType CurrentBonusType{};
    Ref<ICombatObject> AbilityTarget; // of the current attack
    bool DisableTargeting = false;    // no army may choose this one as its target

    // ---- its people
    Ref<Commander> MyCommander;
    Troop Soldiers;

    // ---- orders. They take the running command, so that only commands can give them.
    void MovePath(const CommandBase&, std::vector<Vec3> path);             // empty: the army stops
    void MoveTarget(const CommandBase&, Army* target, const Vec3& offset); // follows the target; null: the army stops
    void March(const CommandBase&);                                        // together with the army's side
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

    void Step(); // each frame, also while the battle is paused

    std::string ICO_Name() const override { return m_hero.info.id; }
    Object* ICO_SceneObject() const override { return &GetObject(); }
    std::vector<Ref<Object>> ICO_Bodies() const override; // the leader's first
    Vec3 ICO_Position() const override { return Position(); }
    Vec3 ICO_Center() const override { return Position() + Vec3(0, 1, 0); }
    Vec3 ICO_Forward() const override { return Forward(); }
    float ICO_ArmyWidth() const override { return Width(); }
    AbilityPoints ICO_Commander() const override;
    Vec3 ICO_RandomSoldierTargetPoint() const override;
    bool ICO_IsAlive() const override { return IsAlive(); }
    bool ICO_IsHidden() const override { return IsHidden(); }
    bool ICO_IsRanged() const override { return m_isRanged; }
    bool ICO_IsTower() const override { return m_unitType == proto::TOWER; }
    bool ICO_IsTargetable() const override { return !DisableTargeting; }
    int ICO_DeployRow() const override { return m_row; }
    int ICO_DeployCol() const override { return m_column; }
    proto::FlankBonus ICO_FlankBonusClear() override;
    int ICO_GetAbilityLevel(std::string_view name) const override;
    Ability* ICO_ActiveAbility() override { return ActiveAbility() ? &ActiveAbility() : nullptr; }
    bool ICO_IsActiveAbilityOff() const override { return m_activeAbilityOff; }
    void ICO_OnEnergySpent(int amount) override;
    std::string_view ICO_HeroId() const override { return m_hero.info.id; }
    std::string_view ICO_Profession() const override;
    std::string ICO_RaceId() const override { return m_hero.race; }
    std::string ICO_TroopRaceId() const override { return m_troopRace; }
    float ICO_TroopTacitParam() const override;
    bool ICO_TriggersEnemyDeathBuff() const override;
    void ICO_ApplyReflectionDamage(ICombatObject& reflector, int damage, proto::AbilityDamageType type,
                                   std::string_view effect) override;
    void ICO_AddBuffText(std::string_view text) override;
    void ICO_Remove() override;

protected:
    void Created() override;
    void Destroyed() override;

private:
    static const StateName kIdle, kDeath, kVictory, kStun, kTurtle, kMovePath, kMoveTarget, kStartActiveAbility, kActiveAbility,
        kDefaultAbility, kMarch, kTeleport, kHide;
    bool IsState(std::initializer_list<StateName> states) const;

    // its making
    void TakeAbilities(const HeroDef* def, const ArmyExtras& extras);
    void MarkTacticPoint(const AbilityData& ability);
    void MusterSoldiers(const HeroDef* def, const ArmyExtras& extras);
    // on the way
    void BeginMove();
    void EndMove(StateName next);
    void GoTo(const Vec3& place);
    void StepPath();
    void StepFollow();
    void StepMarch();
    float GetMarchSpeed() const;
    // abilities
    void EnterDefaultAbility(StateName);
    void UpdateDefaultAbility();
    void ExitDefaultAbility(StateName);
    void UpdateStartActiveAbility();
    void ExitStartActiveAbility(StateName next);
    void EnterActiveAbility(StateName);
    void UpdateActiveAbility();
    void ExitActiveAbility(StateName next);
    void FaceCurrentTarget();
    void FaceAbilityTarget();
    void TurnToOverride(const Ability& ability);
    void ReleaseClock();
    // the rest
    void EnterTeleport(StateName);
    void UpdateTeleport();
    void ExitTeleport(StateName);
    void EnterStun(StateName);
    void ExitStun(StateName);
    void EnterTurtle(StateName);
    void ExitTurtle(StateName);
    void EnterHide(StateName);
    void ExitHide(StateName);
    void EnterDeath(StateName);
    void EnterVictory(StateName);
    void UpdateAttackFormation();
    proto::FlankBonus GetFlankBonus() const;

    Ref<SimpleStateMachine> m_sm;
    Hero m_hero;
    proto::UnitType m_unitType{};
    std::string m_troopRace;
    float m_tacit = 1;
    int m_row = 0, m_column = 0; // of the deploy grid
    bool m_isRanged = false, m_isFlankEnabled = false, m_activeAbilityOff = false;
    bool m_flankBonusAvailable = false;
    bool m_deployPositionIsValid = true;
    bool m_isMoving = false;
    bool m_moveDuringSync = false; // ordered while a broadcast battle catches up
    bool m_executedTold = false;   // of the active ability
    std::vector<Vec3> m_path;      // the next point last
    Ref<Army> m_followed;
    Vec3 m_offset{0};          // from the target
    Vec3 m_destination{0};     // of a teleport
    bool m_hasArrived = false; // at `m_destination`
    EffectHandle m_stunFx;
    Ref<Object> m_tacticPoint; // marks the place of an ability that is placed on the field
};

} // namespace kelmor
