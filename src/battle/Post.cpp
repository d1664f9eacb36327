#include "battle/Post.h"

#include "battle/Battle.h"
#include "battle/CommandRunner.h"
#include "engine/Numbers.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
using namespace proto;

namespace
{
void Add(CombatCommandId kind, int armyId, const CombatCommandBody& body = {})
{
    if (!Battle::Current().isReplay) CommandRunner::AddCommand(kind, armyId, body);
}
} // namespace

MsgVector3 ToLog(const Vec3& place)
{
    const auto whole = [](float part) { return static_cast<float>(Truncate(part * 100)); };
    return {.x = whole(place.x), .y = whole(place.y), .z = whole(place.z)};
}
Vec3 FromLog(const MsgVector3& place, float unit)
{
    constexpr float kFar = 10'000; // beyond any field: others may have written it
    const auto part = [=](float written) { return std::isfinite(written) ? std::clamp(written / unit, -kFar, kFar) : 0; };
    return {part(place.x), part(place.y), part(place.z)};
}

void Post::Die(int armyId) { Add(COMBAT_COMMAND_ARMY_DIE, armyId); }
void Post::March(int armyId) { Add(COMBAT_COMMAND_ARMY_MARCH, armyId); }
void Post::Victory(int armyId) { Add(COMBAT_COMMAND_ARMY_VICTORY, armyId); }
void Post::TurtleArmy(int armyId) { Add(COMBAT_COMMAND_ARMY_TURTLE, armyId); }

void Post::MoveToPoint(int armyId, const Vec3& point) { FollowPath(armyId, {&point, 1}); }

void Post::MoveToTarget(int armyId, int targetId, const Vec3& offset)
{
    Add(COMBAT_COMMAND_ARMY_MOVE_TARGET, armyId,
        {CombatCommandBody::cmdArmyMoveTarget, {.targetId = targetId, .offset = MsgVector3{offset.x, offset.y, offset.z}}});
}

void Post::FollowPath(int armyId, std::span<const Vec3> path)
{
    CombatCommandArmyMovePath way;
    if (path.size() > 1) path = path.subspan(1); // the army's present position
    for (const Vec3& point : path) way.path.push_back(ToLog(point));
    Add(COMBAT_COMMAND_ARMY_MOVE_PATH, armyId, {CombatCommandBody::cmdArmyMovePath, std::move(way)});
}

void Post::MoveStop(int armyId, const Vec3& position)
{
    Add(COMBAT_COMMAND_ARMY_MOVE_STOP, armyId, {CombatCommandBody::cmdArmyMoveStop, {.position = ToLog(position)}});
}

void Post::TeleportToPoint(int armyId, const Vec3& location)
{
    Add(COMBAT_COMMAND_ARMY_TELEPORT_POINT, armyId, {CombatCommandBody::cmdArmyTeleportPoint, {.location = ToLog(location)}});
}

void Post::SetArmyTarget(int armyId, int targetId, int slot, CombatPairType pair)
{
    Add(COMBAT_COMMAND_ARMY_SET_TARGET, armyId,
        {CombatCommandBody::cmdArmySetTarget, {.targetId = targetId, .slotNum = slot, .pairType = pair}});
}

void Post::FireAbility(int armyId, AbilitySlot slot)
{
    Add(COMBAT_COMMAND_ARMY_ABILITY, armyId, {CombatCommandBody::cmdArmyAbility, {.abilitySlot = slot}});
}

void Post::FireProjectile(int armyId, int payloadId, int initiatorId, int targetId)
{
    Add(COMBAT_COMMAND_ARMY_FIRE_PROJECTILE, armyId,
        {CombatCommandBody::cmdArmyFireProjectile, {.payloadId = payloadId, .initiatorId = initiatorId, .targetId = targetId}});
}

void Post::TakeDamage(int armyId, const CombatCommandArmyTakeDamage& hit)
{
    Add(COMBAT_COMMAND_ARMY_TAKE_DAMAGE, armyId, {CombatCommandBody::cmdArmyTakeDamage, hit});
}

void Post::TakeLifeSteal(int armyId, int life)
{
    Add(COMBAT_COMMAND_ARMY_TAKE_LIFESTEAL, armyId, {CombatCommandBody::cmdArmyTakeLifeSteal, {.life = life}});
}

void Post::FireReflection(int armyId, int attackerId)
{
    Add(COMBAT_COMMAND_ARMY_FIRE_REFLECTION, armyId, {CombatCommandBody::cmdArmyFireReflection, {.attackerId = attackerId}});
}

void Post::TakeBuff(int armyId, const CombatCommandArmyTakeBuff& buff)
{
    Add(COMBAT_COMMAND_ARMY_TAKE_BUFF, armyId, {CombatCommandBody::cmdArmyTakeBuff, buff});
}

void Post::RemoveBuff(int armyId, int buffId)
{
    Add(COMBAT_COMMAND_ARMY_REMOVE_BUFF, armyId, {CombatCommandBody::cmdArmyRemoveBuff, {.buffId = buffId}});
}

void Post::TakeCleanse(int armyId, AbilityPayloadBehaviorType type)
{
    Add(COMBAT_COMMAND_TAKE_CLEANSE, armyId, {CombatCommandBody::cmdArmyTakeCleanse, {.cleanseType = type}});
}

void Post::TakePurge(int armyId, AbilityPayloadBehaviorType type)
{
    Add(COMBAT_COMMAND_TAKE_PURGE, armyId, {CombatCommandBody::cmdArmyTakePurge, {.purgeType = type}});
}

void Post::EnableProcPayload(int armyId, int buffId)
{
    Add(COMBAT_COMMAND_ARMY_ENABLE_PROCPAYLOAD, armyId, {CombatCommandBody::cmdArmyEnableProcPayload, {.buffId = buffId}});
}

void Post::DisableProcPayload(int armyId, int buffId)
{
    Add(COMBAT_COMMAND_ARMY_DISABLE_PROCPAYLOAD, armyId, {CombatCommandBody::cmdArmyDisableProcPayload, {.buffId = buffId}});
}

void Post::RemoveEnergy(int armyId, Team team, int amount, int tag)
{
    if (amount > 0)
        Add(COMBAT_COMMAND_ARMY_REMOVE_ENERGY, armyId,
            {CombatCommandBody::cmdArmyRemoveEnergy, {.team = team, .amount = amount, .tag = tag}});
}

void Post::StunArmy(int armyId, bool activate)
{
    Add(COMBAT_COMMAND_ARMY_STUN, armyId, {CombatCommandBody::cmdArmyStun, {.activate = activate}});
}

void Post::HideArmy(int armyId, bool activate)
{
    Add(COMBAT_COMMAND_ARMY_HIDE, armyId, {CombatCommandBody::cmdArmyHide, {.activate = activate}});
}

void Post::PostCheckValue(CombatCommandId command, int sequenceNum, int value)
{
    Add(COMBAT_COMMAND_ARMY_VALUE_CHECKER, -1,
        {CombatCommandBody::cmdArmyValueChecker, {.commandType = command, .checkSeqNum = sequenceNum, .checkValueI = value}});
}

void Post::TimebaseEnable(bool state)
{
    Add(COMBAT_COMMAND_ARMY_TIMEBASE_ENABLE, -1, {CombatCommandBody::cmdArmyTimebaseEnable, {.state = state}});
}

void Post::FireSpell(int botId, std::string_view spell)
{
    Add(COMBAT_COMMAND_SPELL_FIRE, botId, {CombatCommandBody::cmdSpellFire, {.spellId = spell}});
}

void Post::SiegeTowerBuff(int botId, Team team, SiegeBuildingType tower, int level)
{
    Add(COMBAT_COMMAND_SIEGE_TOWER_BUFF, botId,
        {CombatCommandBody::cmdSiegeTowerBuff, {.team = team, .towerType = tower, .level = level}});
}

} // namespace kelmor
