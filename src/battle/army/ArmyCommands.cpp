#include "battle/CombatObjMgr.h"
#include "battle/Post.h"
#include "battle/army/Army.h"
#include "engine/Log.h"

// The commands for armies.
namespace kelmor
{
using namespace proto;

namespace
{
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

} // namespace kelmor
