#include "battle/army/Army.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatCalculator.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Post.h"
#include "battle/abilities/data/AbilityData.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Random.h"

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
void Die(const CommandBase& command)
{
    if (Army* army = ArmyOf(command)) army->Die(command);
}
void Victory(const CommandBase& command)
{
    if (Army* army = ArmyOf(command)) army->Victory(command);
}
void Nothing(const CommandBase&) {} // it only stands in the log

const CommandKind s_kinds[]{
    {COMBAT_COMMAND_ARMY_MOVE_PATH, "CommandArmyMovePath", CombatCommandBody::cmdArmyMovePath, &MovePath, &MayMove},
    {COMBAT_COMMAND_ARMY_MOVE_STOP, "CommandArmyMoveStop", CombatCommandBody::cmdArmyMoveStop, &MoveStop},
    {COMBAT_COMMAND_ARMY_SET_TARGET, "CommandArmySetTarget", CombatCommandBody::cmdArmySetTarget, &SetTarget},
    {COMBAT_COMMAND_ARMY_ABILITY, "CommandArmyAbility", CombatCommandBody::cmdArmyAbility, &RunAbility},
    {COMBAT_COMMAND_ARMY_TAKE_DAMAGE, "CommandArmyTakeDamage", CombatCommandBody::cmdArmyTakeDamage, &TakeDamage},
    {COMBAT_COMMAND_ARMY_DIE, "CommandArmyDie", &Die},
    {COMBAT_COMMAND_ARMY_VICTORY, "CommandArmyVictory", &Victory},
    {COMBAT_COMMAND_ARMY_VALUE_CHECKER, "CommandArmyValueChecker", &Nothing},
    {COMBAT_COMMAND_ARMY_TIMEBASE_ENABLE, "CommandArmyTimebaseEnable", &Nothing},
    {COMBAT_COMMAND_ARMY_COMBAT_END, "CommandArmyCombatEnd", &Nothing},
};
} // namespace

void Army::CreateArmyFrom(const Hero& hero, int id, Team team)
{
    m_hero = hero;
    ICO_Id = id;
    ICO_Team = team;
    ICO_Stats = ArmyStats(hero);
    const bool isRanged = ICO_IsRanged();
    abilities[AS_Default] = {&AbilityData::GetAbilityData(isRanged ? "Arrow" : "Strike"), 1};
}

bool Army::IsEnemy(const Army& other) const { return Battlefield::IsEnemy(ICO_Team, other.ICO_Team); }
Vec3 Army::Forward() const { return GetObject().Rotation() * kForward; }

int Army::ICO_GetAbilityLevel(std::string_view name) const
{
    for (const AbilityInSlot& slot : abilities)
        if (slot.ability && slot.ability->Name == name) return slot.level;
    return 1;
}

void Army::MovePath(const CommandBase&, std::vector<Vec3> path) { m_path = std::move(path); }
void Army::MoveStop(const CommandBase&, const Vec3&) { m_path.clear(); }
void Army::SetTargetInfo(const CommandBase&, Army* target, int, CombatPairType) { CurrentTarget = target; }

void Army::RunAbility(const CommandBase&, AbilitySlot slot)
{
    if (slot != AS_Default || !m_isAlive) return;
    m_path.clear();
    m_strikeIn = ICO_Stats.NotClampBasicAttackCycleTime() / 2;
    ICO_OnBasicAbilityFired();
}

int Army::ApplyDamage(const CommandBase&, const CombatCommandArmyTakeDamage& hit)
{
    ICombatObject* attacker = CombatObjMgr::GetCalcAttacker(hit.attackerId);
    if (!attacker || !m_isAlive) return 0;
    const std::string ability(hit.abilityName), behavior(hit.behaviorName);
    const auto [damage, absorbed] =
        CombatCalculator::CalculateDamage({.attacker = *attacker,
                                           .target = *this,
                                           .ability = AbilityData::GetAbilityData(ability),
                                           .behavior = AbilityDataBehavior::GetAbilityDataBehavior(behavior),
                                           .level = hit.abilityLevel,
                                           .critIfAllowed = hit.critIfAllowed,
                                           .isProc = hit.isProc,
                                           .isFirstHit = hit.firstHit,
                                           .flankBonus = hit.flankBonus});
    ICO_LastAttacker = hit.attackerId;
    ICO_Stats.SetCurrentHp(ICO_Stats.CurrentHp() - damage);
    CombatObjMgr::onNews()({.army = ICO_Id, .what = CombatNews::Damage, .amount = damage, .ability = ability});
    return damage;
}

void Army::Die(const CommandBase&)
{
    if (!std::exchange(m_isAlive, false)) return;
    m_path.clear();
    m_strikeIn = 0;
    ICO_OnDeath(*this);
    CombatObjMgr::onNews()({.army = ICO_Id, .what = CombatNews::Fell});
}

void Army::Victory(const CommandBase&) { m_path.clear(); }

void Army::Step(float seconds)
{
    if (!m_isAlive) return;
    if (m_strikeIn > 0 && (m_strikeIn -= seconds) <= 0 && CurrentTarget && CurrentTarget->IsAlive()) {
        const AbilityData& ability = *DefaultAbility();
        const AbilityDataPayload& payload = *ability.Payloads.at(0);
        Post::TakeDamage(CurrentTarget->ICO_Id,
                         {.attackerId = ICO_Id,
                          .abilityName = ability.Name,
                          .payloadName = payload.Name,
                          .behaviorName = payload.Behaviors.at(0)->Name,
                          .critIfAllowed = ICO_Stats.CriticalChance() > static_cast<float>(Random::Whole(0, 100)),
                          .abilityLevel = 1,
                          .initiatorId = ICO_Id,
                          .firstTargetId = -1});
    }
    for (float left = ICO_Stats.Speed() * seconds; left > 0 && !m_path.empty();) {
        const Vec3 way = m_path.front() - Position();
        const float length = glm::length(way);
        GetObject().SetLocalPosition(length <= left ? m_path.front() : Position() + way / length * left);
        if (length <= left) m_path.erase(m_path.begin());
        left -= length;
    }
}

} // namespace kelmor
