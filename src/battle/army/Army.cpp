#include "battle/army/Army.h"

#include "battle/AbilityQueue.h"
#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatCalculator.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityManager.h"
#include "battle/abilities/BuffManager.h"
#include "collection/abilities/AbilityData.h"
#include "collection/heroes/HeroTables.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Numbers.h"

#include <algorithm>
#include <map>

namespace kelmor
{
using namespace proto;

namespace
{
void UpdateArmies()
{
    for (Army* army : std::vector(CombatObjMgr::GetAllArmies())) army->Step(CombatTimebase::DeltaTime());
}
const BattleWork s_work{BattleStep::Armies, &UpdateArmies};

Army* ArmyOf(const CommandBase& command) { return CombatObjMgr::GetArmy(command.ArmyId); }

void MovePath(const CommandBase& command, const CombatCommandArmyMovePath& way)
{
    std::vector<Vec3> path;
    for (const MsgVector3& point : way.path) path.push_back(FromLog(point));
    if (Army* army = ArmyOf(command)) army->MovePath(command, std::move(path));
}
bool MayMove(const CommandBase& command, const CombatCommandArmyMovePath& way)
{
    const Army* army = ArmyOf(command);
    if (!army || way.path.empty() || !army->ActiveAbilityInProgress()) return true;
    LogWarning("CommandArmyMovePath.CheckPreconditions - tried to move while we are running an active ability");
    return false;
}
void MoveTarget(const CommandBase& command, const CombatCommandArmyMoveTarget& order)
{
    Army *army = ArmyOf(command), *target = CombatObjMgr::GetArmy(order.targetId);
    if (army && target) army->MoveTarget(command, target, FromLog(*order.offset, 1));
}
bool MayFollow(const CommandBase& command, const CombatCommandArmyMoveTarget& order)
{
    const Army* army = ArmyOf(command);
    if (!army || !CombatObjMgr::GetArmy(order.targetId) || !army->ActiveAbilityInProgress()) return true;
    LogWarning("CommandArmyMoveTarget.CheckPreconditions - tried to move while we are running an active ability");
    return false;
}
void March(const CommandBase& command)
{
    if (Army* army = ArmyOf(command)) army->March(command);
}
void Teleport(const CommandBase& command, const CombatCommandArmyTeleportPoint& to)
{
    if (Army* army = ArmyOf(command)) army->MoveTeleport(command, FromLog(*to.location));
}
void Stun(const CommandBase& command, const CombatCommandArmyStun& stun)
{
    if (Army* army = ArmyOf(command)) army->StunArmy(command, stun.activate);
}
void Turtle(const CommandBase& command)
{
    if (Army* army = ArmyOf(command)) army->TurtleArmy(command);
}
void Hide(const CommandBase& command, const CombatCommandArmyHide& hide)
{
    if (Army* army = ArmyOf(command)) army->HideArmy(command, hide.activate);
}
void MoveStop(const CommandBase& command, const CombatCommandArmyMoveStop& stop)
{
    if (Army* army = ArmyOf(command)) army->MoveStop(command, FromLog(*stop.position));
}
void SetTarget(const CommandBase& command, const CombatCommandArmySetTarget& target)
{
    if (Army* army = ArmyOf(command))
        army->SetTargetInfo(command, target.targetId ? CombatObjMgr::GetArmy(target.targetId) : nullptr, target.slotNum,
                            target.pairType);
}
void RunAbility(const CommandBase& command, const CombatCommandArmyAbility& ability)
{
    if (Army* army = ArmyOf(command)) army->RunAbility(command, ability.abilitySlot);
}
void TakeDamage(const CommandBase& command, const CombatCommandArmyTakeDamage& hit)
{
    Army* army = ArmyOf(command);
    Post::PostCheckValue(command.Type, command.SequenceNum, army ? army->ApplyDamage(command, hit) : 0);
}
void TakeLifeSteal(const CommandBase& command, const CombatCommandArmyTakeLifeSteal& taken)
{
    if (Army* army = ArmyOf(command)) army->TakeLifeSteal(command, taken.life);
}
void FireReflection(const CommandBase& command, const CombatCommandArmyFireReflection& reflected)
{
    Army* army = ArmyOf(command);
    ICombatObject* attacker = CombatObjMgr::GetCalcAttacker(reflected.attackerId);
    if (army && attacker) army->FireReflectionShield(command, *attacker);
}
void Die(const CommandBase& command)
{
    if (Army* army = ArmyOf(command)) army->Die(command);
}
void Victory(const CommandBase& command)
{
    if (Army* army = ArmyOf(command)) army->Victory(command);
}

const CommandKind s_kinds[]{
    {COMBAT_COMMAND_ARMY_MOVE_PATH, "CommandArmyMovePath", CombatCommandBody::cmdArmyMovePath, &MovePath, &MayMove},
    {COMBAT_COMMAND_ARMY_MOVE_TARGET, "CommandArmyMoveTarget", CombatCommandBody::cmdArmyMoveTarget, &MoveTarget, &MayFollow},
    {COMBAT_COMMAND_ARMY_MARCH, "CommandArmyMarch", &March},
    {COMBAT_COMMAND_ARMY_TELEPORT_POINT, "CommandArmyTeleport", CombatCommandBody::cmdArmyTeleportPoint, &Teleport},
    {COMBAT_COMMAND_ARMY_STUN, "CommandArmyStun", CombatCommandBody::cmdArmyStun, &Stun, nullptr, {.activate = true}},
    {COMBAT_COMMAND_ARMY_TURTLE, "CommandArmyTurtle", &Turtle},
    {COMBAT_COMMAND_ARMY_HIDE, "CommandArmyHide", CombatCommandBody::cmdArmyHide, &Hide},
    {COMBAT_COMMAND_ARMY_MOVE_STOP, "CommandArmyMoveStop", CombatCommandBody::cmdArmyMoveStop, &MoveStop},
    {COMBAT_COMMAND_ARMY_SET_TARGET, "CommandArmySetTarget", CombatCommandBody::cmdArmySetTarget, &SetTarget},
    {COMBAT_COMMAND_ARMY_ABILITY, "CommandArmyAbility", CombatCommandBody::cmdArmyAbility, &RunAbility},
    {COMBAT_COMMAND_ARMY_TAKE_DAMAGE, "CommandArmyTakeDamage", CombatCommandBody::cmdArmyTakeDamage, &TakeDamage},
    {COMBAT_COMMAND_ARMY_TAKE_LIFESTEAL, "CommandArmyTakeLifeSteal", CombatCommandBody::cmdArmyTakeLifeSteal, &TakeLifeSteal},
    {COMBAT_COMMAND_ARMY_FIRE_REFLECTION, "CommandArmyFireReflection", CombatCommandBody::cmdArmyFireReflection,
     &FireReflection},
    {COMBAT_COMMAND_ARMY_DIE, "CommandArmyDie", &Die},
    {COMBAT_COMMAND_ARMY_VICTORY, "CommandArmyVictory", &Victory},
};
} // namespace

void Army::CreateArmyFrom(const Hero& hero, int id, Team team, int row, int column)
{
    m_hero = hero;
    m_row = row;
    m_column = column;
    ICO_Id = id;
    ICO_Team = team;
    ICO_Stats = ArmyStats(hero);
    ICO_Stats.onDepleted = &BuffManager::OnDepleted;
    for (const HeroAbility& ability : hero.abilities) SetAbility(ability.slot, ability.name, ability.level);
}

void Army::SetAbility(AbilitySlot slot, std::string_view name, int level)
{
    abilities[slot] = Ability(*this, AbilityData::GetAbilityData(name), level);
}

void Army::FirePassiveAbilities()
{
    for (int slot = AS_Passive1; slot <= AS_HeroEgg; ++slot)
        if (abilities[static_cast<std::size_t>(slot)]) Post::FireAbility(ICO_Id, static_cast<AbilitySlot>(slot));
}

bool Army::IsEnemy(const Army& other) const { return Battlefield::IsEnemy(ICO_Team, other.ICO_Team); }
bool Army::IsFlankEnabled() const
{
    const HeroDef* def = HeroTables::GetDef(m_hero.Id());
    return def && HeroTables::IsFlankEnable(*def);
}
Vec3 Army::Forward() const { return GetObject().Rotation() * kForward; }

bool Army::ICO_TriggersEnemyDeathBuff() const
{
    const HeroDef* def = HeroTables::GetDef(m_hero.Id());
    return !def || def->triggerEnemyDeathBuff;
}

int Army::ICO_GetAbilityLevel(std::string_view name) const
{
    const auto known = std::ranges::find_if(abilities, [name](const Ability& one) { return one && one.Data().Name == name; });
    return known == abilities.end() ? 0 : known->Level();
}

void Army::ICO_OnEnergySpent()
{
    if (ActiveAbility()) ActiveAbility().PayHealth();
}

void Army::Halt()
{
    m_path.clear();
    m_followed = nullptr;
    m_isMarching = false;
}
void Army::MovePath(const CommandBase&, std::vector<Vec3> path)
{
    Halt();
    m_path = std::move(path);
}
void Army::MoveTarget(const CommandBase&, Army* target, const Vec3& offset)
{
    Halt();
    m_followed = target;
    m_offset = offset;
}
void Army::March(const CommandBase&)
{
    Halt();
    m_isMarching = true;
}
void Army::MoveStop(const CommandBase&, const Vec3&) { Halt(); }
void Army::MoveTeleport(const CommandBase&, const Vec3& location)
{
    Halt();
    GetObject().SetLocalPosition(location);
}
void Army::StunArmy(const CommandBase&, bool activate)
{
    m_isHeld = activate;
    if (activate) BreakOff();
}
void Army::TurtleArmy(const CommandBase&) { Halt(); }
void Army::HideArmy(const CommandBase&, bool hide) { m_isHidden = hide; }
void Army::SetTargetInfo(const CommandBase&, Army* target, int, CombatPairType)
{
    CurrentTarget = target;
    // Whoever finds nobody in his row falls on the next one from the side.
    if (!target || std::exchange(m_hasChosen, true)) return;
    if (target->m_row != m_row && IsFlankEnabled()) m_flankBonus = FLANK_BONUS_FLANK;
}

void Army::RunAbility(const CommandBase&, AbilitySlot slot)
{
    if (slot <= AS_Invalid || slot > AS_HeroEgg || !abilities[slot] || !m_isAlive)
        return LogWarning("Army.RunAbility Error: ArmyId={}, Name={}, AbilitySlot={}", ICO_Id, ICO_Name(), EnumName(slot));
    Ability& ability = abilities[slot];
    if (ability.Data().EnergyCost == 0) ability.PayHealth();
    if (ability.IsPassive()) return ability.StartPassive();

    m_path.clear();
    if (slot == AS_Active) BreakOff();
    if (!ability.Start(CurrentTarget.Get())) return;
    m_casting = slot;
    m_executeIn = slot == AS_Active ? 0.8f : ICO_Stats.NotClampBasicAttackCycleTime() / 2;
    if (slot == AS_Active)
        ICO_OnActiveAbilityFired(ability.Data().Name);
    else
        ICO_OnBasicAbilityFired();
}

void Army::BreakOff()
{
    if (const AbilitySlot slot = std::exchange(m_casting, AS_Invalid)) abilities[slot].Cancel();
}

// While everybody else stands still for his close-up, his own time goes on.
void Army::StepCast(float seconds)
{
    if (m_casting == AS_Invalid) return;
    Ability& ability = abilities[m_casting];
    m_executeIn -= ability.IsShown() ? static_cast<float>(Clock::Frame()) : seconds;
    if (m_executeIn > 0) return;
    const AbilitySlot slot = std::exchange(m_casting, AS_Invalid);
    ability.Execute();
    if (slot == AS_Active) ICO_OnActiveAbilityExecuted();
}

int Army::ApplyDamage(const CommandBase&, const CombatCommandArmyTakeDamage& hit)
{
    ICombatObject* attacker = CombatObjMgr::GetCalcAttacker(hit.attackerId);
    if (!attacker) {
        LogError("Attempt to apply damage with null attacker.");
        return 0;
    }
    if (!m_isAlive) return 0;
    const AbilityData& ability = AbilityData::GetAbilityData(hit.abilityName);
    const AbilityDataPayload& payload = AbilityDataPayload::GetAbilityDataPayload(hit.payloadName);
    const AbilityDataBehavior& behavior = AbilityDataBehavior::GetAbilityDataBehavior(hit.behaviorName);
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
                    .isFlank = hit.flankBonus != FLANK_BONUS_NONE};
    if (CombatCalculator::IsHeal(behavior.DamageType)) {
        news.what = CombatNews::Heal;
        news.amount = CombatCalculator::CalculateHeal(blow);
        ICO_Stats.SetCurrentHp(ICO_Stats.CurrentHp() + news.amount);
        CombatObjMgr::onNews()(news);
        return news.amount;
    }
    float damage = static_cast<float>(CombatCalculator::CalculateDamage(blow).damage);
    if (behavior.AffectedByDamageScale == ABDS_Basic) damage *= ICO_Stats.BasicDamageScale();
    if (behavior.AffectedByDamageScale == ABDS_Ability) damage *= ICO_Stats.AbilityDamageScale();
    news.amount = Truncate(damage);
    ICO_Stats.SetCurrentHp(ICO_Stats.CurrentHp() - news.amount);
    AbilityManager::LogAttack(*attacker, *this);
    if (const int life = CombatCalculator::CalculateLifeSteal(*attacker, ability, news.amount); life >= 1)
        Post::TakeLifeSteal(attacker->ICO_Id, life);
    if (ICO_Stats.HasBuffOfType(ABU_ReflectionShieldAll) ||
        ICO_Stats.HasBuffOfType(attacker->ICO_IsRanged() ? ABU_ReflectionShieldRanged : ABU_ReflectionShieldMelee))
        Post::FireReflection(ICO_Id, attacker->ICO_Id);
    CombatObjMgr::onNews()(news);
    return news.amount;
}

void Army::TakeLifeSteal(const CommandBase&, int life)
{
    ICO_Stats.SetCurrentHp(ICO_Stats.CurrentHp() + life);
    CombatObjMgr::onNews()({.army = ICO_Id, .what = CombatNews::Heal, .amount = life});
}

void Army::FireReflectionShield(const CommandBase&, ICombatObject& attacker)
{
    std::map<AbilityDamageType, int> reflected;
    for (const AbilityBuffStat stat :
         {attacker.ICO_IsRanged() ? ABU_ReflectionShieldRanged : ABU_ReflectionShieldMelee, ABU_ReflectionShieldAll})
        for (const ArmyStats::BuffData& buff : ICO_Stats.GetActiveBuffs(stat))
            reflected[AbilityDataBehavior::GetAbilityDataBehavior(buff.info.behaviorName).DamageType] += buff.valueI;
    for (const auto& [type, damage] : reflected) attacker.ICO_ApplyReflectionDamage(*this, damage, type, {});
}

void Army::ICO_ApplyReflectionDamage(ICombatObject& reflector, int damage, AbilityDamageType type, std::string_view)
{
    const int taken = CombatCalculator::CalculateReflectionDamage(reflector, *this, damage, type);
    ICO_Stats.SetCurrentHp(ICO_Stats.CurrentHp() - taken);
    CombatObjMgr::onNews()({.army = ICO_Id, .what = CombatNews::Damage, .amount = taken, .damageType = type});
}

void Army::Die(const CommandBase&)
{
    if (!std::exchange(m_isAlive, false)) return;
    m_path.clear();
    BreakOff();
    AbilityQueue::Remove(ICO_Id);
    ICO_OnDeath(*this);
    CombatObjMgr::onNews()({.army = ICO_Id, .what = CombatNews::Fell});
}

void Army::Victory(const CommandBase&) { m_path.clear(); }

void Army::Step(float seconds)
{
    if (!m_isAlive) return;
    if (m_isHeld || ICO_Stats.IsStunned()) return BreakOff();
    StepCast(seconds);
    if (m_followed) m_path = {m_followed->Position() + m_offset};
    if (m_isMarching) m_path = {Position() + Battlefield::GetMarchDirection(ICO_Team)};
    for (float left = ICO_Stats.Speed() * seconds; left > 0 && !m_path.empty();) {
        const Vec3 way = m_path.front() - Position();
        const float length = glm::length(way);
        GetObject().SetLocalPosition(length <= left ? m_path.front() : Position() + way / length * left);
        if (length <= left) m_path.erase(m_path.begin());
        left -= length;
    }
}

} // namespace kelmor
