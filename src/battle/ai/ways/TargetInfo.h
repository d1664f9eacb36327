#pragma once

#include "engine/Ref.h"
#include "proto/shared.pb.h"

namespace kelmor
{

class ArmyAI;

// Who attacks whom, and from where. TargetMgr keeps the living pairs; each mind holds a copy of its own.
struct TargetInfo
{
    Ref<ArmyAI> Owner, Target;
    int SlotNum = 0; // where he stands for it: 0 for none (shooters), 1 to 8 around the target
    proto::CombatPairType TargetType = proto::COMBAT_PAIR_NONE; // one-sided, or a duel
    proto::CombatPairType BonusType = proto::COMBAT_PAIR_NONE;  // COMBAT_PAIR_FLANK: he falls on somebody who is busy
    bool Pursuing = true;                                       // until his first blow

    bool IsValid() const; // both are there and stand
    bool IsEqual(const TargetInfo& other) const
    {
        return Target == other.Target && SlotNum == other.SlotNum && BonusType == other.BonusType;
    }
};

} // namespace kelmor
