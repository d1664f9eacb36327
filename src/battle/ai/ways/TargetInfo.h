#pragma once

#include "engine/Ref.h"
#include "proto/shared.pb.h"

namespace kelmor
{

class ArmyAI;

// An attacker, its target, and the place from which it attacks. TargetMgr holds the current pairs, and each AI has a copy.
struct TargetInfo
{
    Ref<ArmyAI> Owner, Target;
    int SlotNum = 0; // the attacker's place: 1 to 8 around the target, 0 for ranged armies
    proto::CombatPairType TargetType = proto::COMBAT_PAIR_NONE; // one-sided, or a duel
    proto::CombatPairType BonusType = proto::COMBAT_PAIR_NONE;  // COMBAT_PAIR_FLANK: the target is fighting another army
    bool Pursuing = true;                                       // until the first attack

    bool IsValid() const; // whether both are alive
    bool IsEqual(const TargetInfo& other) const
    {
        return Target == other.Target && SlotNum == other.SlotNum && BonusType == other.BonusType;
    }
};

} // namespace kelmor
