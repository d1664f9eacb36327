#pragma once

#include "engine/Vector.h"
#include "proto/battle_log.pb.h"

#include <span>
#include <string_view>

namespace kelmor
{

// The only way to change the course of a battle. Posted commands run in the next frame, in this order, and are written to the
// log.
//     Post::MoveToPoint(army.ICO_Id, place);
//     Post::TakeDamage(target.ICO_Id, {.attackerId = army.ICO_Id, .behaviorName = "StrikeDamage"});
// During replays, posts are ignored. Random results are drawn before posting and stored in the record.
class Post
{
public:
    static void Die(int armyId);
    static void March(int armyId);
    static void Victory(int armyId);
    static void MoveToPoint(int armyId, const Vec3& point);
    static void MoveToTarget(int armyId, int targetId, const Vec3& offset);
    static void FollowPath(int armyId, std::span<const Vec3> path);
    static void MoveStop(int armyId, const Vec3& position);
    static void TeleportToPoint(int armyId, const Vec3& location);
    static void SetArmyTarget(int armyId, int targetId, int slot, proto::CombatPairType pair);
    static void FireAbility(int armyId, proto::AbilitySlot slot);
    static void FireProjectile(int armyId, int payloadId, int initiatorId, int targetId);
    static void TakeDamage(int armyId, const proto::CombatCommandArmyTakeDamage& hit);
    static void TakeLifeSteal(int armyId, int life);
    static void FireReflection(int armyId, int attackerId);
    static void TakeBuff(int armyId, const proto::CombatCommandArmyTakeBuff& buff);
    static void RemoveBuff(int armyId, int buffId);
    static void TakeCleanse(int armyId, proto::AbilityPayloadBehaviorType type);
    static void TakePurge(int armyId, proto::AbilityPayloadBehaviorType type);
    static void EnableProcPayload(int armyId, int buffId);
    static void DisableProcPayload(int armyId, int buffId);
    static void RemoveEnergy(int armyId, proto::Team team, int amount, int tag); // nothing for an amount of 0 or less
    static void StunArmy(int armyId, bool activate);
    static void TurtleArmy(int armyId);
    static void HideArmy(int armyId, bool activate);
    // Logs a command's result, so that the server can check it.
    static void PostCheckValue(proto::CombatCommandId command, int sequenceNum, int value);
    static void TimebaseEnable(bool state);
    static void FireSpell(int botId, std::string_view spell);
    static void SiegeTowerBuff(int botId, proto::Team team, proto::SiegeBuildingType tower, int level);
};

// Places in the log are whole hundredths, cut toward zero.
proto::MsgVector3 ToLog(const Vec3& place);
Vec3 FromLog(const proto::MsgVector3& place, float unit = 100); // always finite, even if the log is damaged

} // namespace kelmor
