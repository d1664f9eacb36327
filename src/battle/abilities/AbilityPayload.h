#pragma once

#include "assets/Effects.h"
#include "battle/ICombatObject.h"
#include "collection/abilities/AbilityData.h"

#include <optional>
#include <vector>

namespace kelmor
{

using Targets = std::vector<Ref<ICombatObject>>;

// Released by an ability. Finds its targets, flies to them and applies its behaviours to each, once or repeatedly.
struct AbilityPayload
{
    int Id = 0;
    int SequenceNumber = 0; // of the ability's firing
    int AbilityLevel = 1;
    const AbilityData* ability = nullptr;
    const AbilityDataPayload* row = nullptr;
    Ref<ICombatObject> Owner;
    Ref<ICombatObject> PrimaryTarget; // the ability's target
    Ref<ICombatObject> Initiator;     // its starting point: the owner, or the target of the previous payload in a chain
    Ref<ICombatObject> FirstTarget;   // whose armour reduces the damage to the targets behind
    std::vector<int> TargetedArmies;
    int Link = 0;        // its place in a chain of payloads, each released by the one before
    bool IsProc = false; // released by a buff
    proto::FlankBonus FlankBonus = proto::FLANK_BONUS_NONE;

    bool Activated = false;
    Targets targets; // of this tick
    bool isStale = true;
    std::optional<Vec3> ground; // position of a payload on the ground

    // A payload that moves over the field and hits the fighters that it passes.
    struct Sweep
    {
        Vec3 start{0}, direction{0};
        float length = 0, halfWidth = 0, speed = 0;
        float way = 0, searched = 0; // distance covered, and distance already searched for targets
    };
    std::optional<Sweep> sweep;

    int awaited = 0, flying = 0; // launches that were posted, and those under way
    float patience = 0;          // seconds until a launch that doesn't come counts as landed
    float sinceTick = 0, sinceFirst = 0;
    float tickTime = 0, persistTime = 0; // as its owner was when it was made
    int ticks = 0;
    bool hasStruck = false;  // its behaviours have been applied at least once
    std::vector<int> inside; // ids of the fighters inside an aura

    Ref<Object> area; // the visible object in its area
    EffectHandle areaEffect;
    std::vector<std::pair<int, EffectHandle>> insideEffects; // by army

    bool HasArrived() const { return awaited <= 0 && flying <= 0; }
    bool IsSweeping() const { return sweep && sweep->way < sweep->length; }
    bool IsDone() const;
};

} // namespace kelmor
