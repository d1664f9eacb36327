#include "battle/ai/ways/TargetMatchMaker.h"

#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/GridTargetFinder.h"
#include "battle/ai/ways/LosTargetFinder.h"
#include "battle/ai/ways/PathFinder.h"
#include "battle/ai/ways/TargetMgr.h"
#include "battle/ai/ways/TargetSlots.h"
#include "config/Lines.h"
#include "config/Session.h"
#include "engine/Find.h"
#include "engine/Log.h"

#include <algorithm>
#include <glm/gtx/norm.hpp>
#include <limits>

namespace kelmor
{
using namespace proto;

namespace
{
using Pairs = std::vector<std::shared_ptr<TargetInfo>>;

struct Placed
{
    int army, row, column;
    bool isTargetable;
    bool operator==(const Placed&) const = default;
};

struct State
{
    Pairs pairs;       // in the order in which they were made
    Pairs deployPairs; // those of the march
    std::vector<const ArmyAI*> clearPath;
    std::vector<Placed> placed; // the armies for which the pairs before the fight were calculated
    bool hasBegun = false;      // the fight
    bool isOpen = false;        // all armies choose their targets freely
    bool isChanged = false;     // some pair, since they were last put right
};
Session<State> s;

TargetInfo* FindFor(const ArmyAI& ai)
{
    const auto* found = FindIn(s->pairs, [&](const auto& pair) { return pair->Owner == &ai; });
    return found ? found->get() : nullptr;
}

TargetInfo* FindTargetInfo(const TargetInfo& info)
{
    const auto* found = FindIn(s->pairs, [&](const auto& pair) { return pair->Owner == info.Owner && pair->IsEqual(info); });
    return found ? found->get() : nullptr;
}

TargetInfo& Add(const TargetInfo& pair)
{
    s->isChanged = true;
    return *s->pairs.emplace_back(std::make_shared<TargetInfo>(pair));
}

template <class Test>
void Remove(Test test)
{
    if (std::erase_if(s->pairs, [&](const auto& pair) { return test(*pair); })) s->isChanged = true;
}

// ---- putting them right

int FindCommonSlot(const TargetInfo& pair, const TargetInfo& reverse)
{
    const ArmyAI &one = *pair.Owner, &other = *reverse.Owner;
    if (TargetMatchMaker::IsSlotOpen(one, pair.SlotNum)) return pair.SlotNum;
    if (TargetMatchMaker::IsSlotOpen(other, reverse.SlotNum)) return reverse.SlotNum;
    for (int slot = 1; slot <= TargetSlots::TotalSlots; ++slot)
        if (TargetMatchMaker::IsSlotOpen(one, slot) && TargetMatchMaker::IsSlotOpen(other, slot)) return slot;
    return 1;
}

// Ranged armies don't move; two melee armies that attack each other use the same slot number.
void TargetSmoothingDualingFlank(TargetInfo& pair)
{
    if (!pair.IsValid()) return;
    if (pair.Owner->IsRanged()) {
        if (const int slot = std::exchange(pair.SlotNum, 0))
            LogWarning("TargetMM Safety Check, Ranged slot was not zero: {}", slot);
        return;
    }
    TargetInfo* reverse = FindFor(*pair.Target);
    if (!reverse || reverse->Target != pair.Owner || reverse->Owner->IsRanged()) return;
    pair.TargetType = reverse->TargetType = COMBAT_PAIR_MATCHED;
    if (pair.SlotNum == reverse->SlotNum) return;
    LogWarning("TargetMM Safety Check, Melee chasing different slots: {} {}", pair.SlotNum, reverse->SlotNum);
    pair.SlotNum = reverse->SlotNum = FindCommonSlot(pair, *reverse);
}

// An army gets a bonus for attacking an enemy that is fighting another army.
void ProcessBonus()
{
    for (const auto& pair : s->pairs) {
        const TargetInfo* other = pair->IsValid() ? FindFor(*pair->Target) : nullptr;
        const bool isFlank = other && other->Target != pair->Owner && !pair->Owner->IsRanged() && pair->Owner->IsFlankEnabled();
        pair->BonusType = isFlank ? COMBAT_PAIR_FLANK : COMBAT_PAIR_NONE;
    }
}

void PutRight()
{
    if (!std::exchange(s->isChanged, false)) return;
    for (const auto& pair : s->pairs) TargetSmoothingDualingFlank(*pair);
    ProcessBonus();
}

// Whether another army already stands on the slot. Then the attacker takes the next one.
bool IsTaken(const TargetInfo& pair, int slot)
{
    constexpr float kTooNear = 3; // half an army's width
    const Vec3 place = TargetMgr::GetSlotPosition(*pair.Target, slot);
    return std::ranges::any_of(CombatObjMgr::GetAllArmies(), [&](const Army* army) {
        return army != pair.Owner->MyArmy.Get() && army != pair.Target->MyArmy.Get() && army->IsAlive() && !army->IsMoving() &&
               Battlefield::IsWithinRange(army->Position(), place, kTooNear);
    });
}

void FindFreePlaces()
{
    for (const auto& pair : s->pairs) {
        const bool mayChange = pair->SlotNum != 0 && pair->TargetType == COMBAT_PAIR_FLANK && pair->IsValid() &&
                               (pair->Pursuing || pair->Owner->MyArmy->IsMoving());
        if (!mayChange || !IsTaken(*pair, pair->SlotNum)) continue;
        int best = 0;
        float least = std::numeric_limits<float>::max();
        for (int slot = 1; slot <= TargetSlots::TotalSlots; ++slot) {
            const float score = TargetSlots::DistancePad(slot) +
                                glm::distance(pair->Owner->Position(), TargetMgr::GetSlotPosition(*pair->Target, slot));
            if (score >= least || !TargetMatchMaker::IsSlotOpen(*pair->Target, slot) || IsTaken(*pair, slot)) continue;
            least = score;
            best = slot;
        }
        if (best != 0) pair->SlotNum = best;
    }
}

// Calculates the pairs anew after each change of cells or targets before the fight.
void RunDeployTargeting()
{
    if (s->hasBegun) return;
    std::vector<Placed> placed;
    for (const ArmyAI* ai : CombatObjMgr::GetAllAIs())
        if (const Army* army = ai->MyArmy.Get())
            placed.push_back({army->ICO_Id, army->ICO_DeployRow(), army->ICO_DeployCol(), !army->DisableTargeting});
    if (placed == s->placed) return;
    s->placed = std::move(placed);
    TargetMatchMaker::ClearAllTargets();
    GridTargetFinder::Run();
    PutRight();
    s->deployPairs = s->pairs;
}

void FollowMarch()
{
    const std::vector<ArmyAI*>& all = CombatObjMgr::GetAllAIs();
    if (std::ranges::none_of(all, &ArmyAI::IsRunning)) return;
    s->hasBegun = true;
    s->deployPairs = s->pairs;
    s->isOpen = std::ranges::none_of(all, [](const ArmyAI* ai) {
        return ai->IsRunning() && ai->MarchPhase() && !ai->MyArmy->DisableTargeting && ai->MyArmy->IsAlive();
    });
}

// The attacker that is nearest; of equally near ones the first.
TargetInfo* FindClosestTargetInfo(const ArmyAI& ai, const std::vector<TargetInfo*>& attackers)
{
    const auto away = [&](const TargetInfo* pair) { return glm::distance2(pair->Owner->Position(), ai.Position()); };
    const auto nearest = std::ranges::min_element(attackers, {}, away);
    return nearest == attackers.end() ? nullptr : *nearest;
}

// An army that is attacked and has no target turns to its attacker.
const TargetInfo* StrikeBack(ArmyAI& ai)
{
    std::vector<TargetInfo*> fighters, shooters;
    for (const auto& pair : s->pairs) {
        if (!pair->IsValid() || pair->Target != &ai || TargetMgr::IsPointless(ai, *pair->Owner)) continue;
        if (pair->SlotNum == 0)
            shooters.push_back(pair.get());
        else if (pair->Owner->HasEngagedEnemy && PathFinder::IsOnGrid(pair->Owner->Position()))
            fighters.push_back(pair.get());
    }
    for (const TargetInfo* fighter : fighters)
        if (fighter->TargetType != COMBAT_PAIR_FLANK && !ai.IsRanged())
            LogWarning("TargetMatchMaker:  Attacker was not flanking");
    TargetInfo* attacker = FindClosestTargetInfo(ai, fighters);
    int slot = attacker ? attacker->SlotNum : 0;
    if (!attacker && (attacker = FindClosestTargetInfo(ai, shooters))) {
        slot = LosTargetFinder::FindAttackSlot(ai, *attacker->Owner);
        if (slot == 0) return nullptr;
    }
    if (!attacker) return nullptr;
    attacker->TargetType = COMBAT_PAIR_MATCHED;
    return &Add(
        {.Owner = ai, .Target = attacker->Owner, .SlotNum = ai.IsRanged() ? 0 : slot, .TargetType = COMBAT_PAIR_MATCHED});
}
} // namespace

bool TargetInfo::IsValid() const
{
    const auto stands = [](const Ref<ArmyAI>& ai) { return ai && ai->MyArmy && ai->MyArmy->IsAlive(); };
    return TargetType != COMBAT_PAIR_NONE && stands(Owner) && stands(Target);
}

void TargetMatchMaker::Reset()
{
    *s = {};
    LosTargetFinder::Reset();
    ReleaseWanderPoints();
}

void TargetMatchMaker::Update()
{
    RunDeployTargeting();
    Remove([](const TargetInfo& pair) { return !pair.IsValid(); });
    LosTargetFinder::Update();
    PutRight();
    s->isOpen ? FindFreePlaces() : FollowMarch();
}

bool TargetMatchMaker::MarchEnabled() { return s->hasBegun && !s->isOpen; }

// ---- questions

const TargetInfo* TargetMatchMaker::GetTargetFor(ArmyAI& ai, bool enableSearch)
{
    if (!ai.MyArmy->IsAlive() || ai.MyArmy->IsMine()) return nullptr;
    if (TargetInfo* known = FindFor(ai)) {
        if (known->IsValid()) {
            if (ai.MarchPhase() || !TargetMgr::IsPointless(ai, *known->Target)) {
                TargetSmoothingDualingFlank(*known);
                return known;
            }
            TargetInfo* reverse = FindFor(*known->Target); // the duel ends, but the target may go on attacking
            if (reverse && reverse->Target == &ai) reverse->TargetType = COMBAT_PAIR_FLANK;
        }
        ClearManualTarget(ai);
    }
    if (ai.MarchPhase() || !enableSearch) return nullptr;
    if (const TargetInfo* attacker = StrikeBack(ai)) return attacker;
    LosTargetFinder::FindTargetsFor(ai);
    return FindFor(ai);
}

bool TargetMatchMaker::HasTarget(const ArmyAI& ai)
{
    RunDeployTargeting();
    const TargetInfo* pair = FindFor(ai);
    return pair && pair->IsValid();
}

bool TargetMatchMaker::IsSlotOpen(const ArmyAI& target, int slot)
{
    return std::ranges::none_of(
        s->pairs, [&](const auto& pair) { return pair->Target == &target && pair->SlotNum == slot && pair->IsValid(); });
}

bool TargetMatchMaker::IsCrossingPath(const ArmyAI& unit, const Vec3& end)
{
    const auto flat = [](const Vec3& place) { return Vec3(place.x, 0, place.z); };
    const Vec3 from = flat(unit.Position()), to = flat(end);
    return std::ranges::any_of(s->pairs, [&](const auto& pair) {
        if (!pair->IsValid() || pair->Owner->IsRanged()) return false;
        const Vec3 slot = flat(TargetMgr::GetSlotPosition(*pair->Target, pair->SlotNum));
        return Math3d::AreLineSegmentsCrossing(flat(pair->Owner->Position()), slot, from, to) ||
               (pair->Target != &unit && Math3d::AreLineSegmentsCrossing(flat(pair->Target->Position()), slot, from, to));
    });
}

// ---- making pairs

CombatPairType TargetMatchMaker::DynamicTargetPairing(ArmyAI& source, ArmyAI& target, int slot)
{
    if (FindFor(source) || (slot != 0 && !IsSlotOpen(target, slot))) return COMBAT_PAIR_NONE;
    TargetInfo& pair = Add({.Owner = source, .Target = target, .SlotNum = slot, .TargetType = COMBAT_PAIR_FLANK});
    TargetInfo* reverse = FindFor(target);
    if (slot == 0 || target.IsRanged()) {
        if (reverse && reverse->Target == &source && !target.IsRanged() && !source.IsRanged())
            pair.TargetType = reverse->TargetType = COMBAT_PAIR_MATCHED;
    } else if (!reverse && IsSlotOpen(source, slot) && LosTargetFinder::IsClearLOS(target, source, slot)) {
        pair.TargetType = COMBAT_PAIR_MATCHED; // a duel starts at once
        Add({.Owner = target, .Target = source, .SlotNum = slot, .TargetType = COMBAT_PAIR_MATCHED});
    }
    return pair.TargetType;
}

void TargetMatchMaker::TargetHasBeenEngaged(const TargetInfo& info)
{
    TargetInfo* pair = FindTargetInfo(info);
    if (!pair || !std::exchange(pair->Pursuing, false) || !s->isOpen || !pair->IsValid()) return;
    ArmyAI &attacker = *pair->Owner, &target = *pair->Target;
    if (target.AmbushLock || pair->TargetType != COMBAT_PAIR_FLANK || attacker.IsRanged()) return;
    TargetInfo* other = FindFor(target); // a target that is still on its way to another army turns to its attacker
    if (!other || !other->IsValid() || !other->Pursuing || other->Target == &attacker) return;
    for (const auto& rival : s->pairs)
        if (rival->Target == &target) rival->TargetType = COMBAT_PAIR_FLANK;
    pair->TargetType = other->TargetType = COMBAT_PAIR_MATCHED;
    other->Target = attacker;
    other->SlotNum = target.IsRanged() ? 0 : pair->SlotNum;
    s->isChanged = true;
}

void TargetMatchMaker::SetFlank(ArmyAI& attacker, ArmyAI& target, int slot)
{
    ClearManualTarget(attacker);
    Add({.Owner = attacker, .Target = target, .SlotNum = slot, .TargetType = COMBAT_PAIR_FLANK});
}

void TargetMatchMaker::SetMatchedPair(ArmyAI& one, ArmyAI& other, int slot)
{
    ClearManualTarget(one);
    ClearManualTarget(other);
    Add({.Owner = one, .Target = other, .SlotNum = slot, .TargetType = COMBAT_PAIR_MATCHED});
    Add({.Owner = other, .Target = one, .SlotNum = slot, .TargetType = COMBAT_PAIR_MATCHED});
}

std::shared_ptr<const TargetInfo> TargetMatchMaker::SetManualTargetFor(ArmyAI& ai, ArmyAI* target, int slot)
{
    ClearManualTarget(ai);
    if (!target) return nullptr;
    return std::make_shared<const TargetInfo>(
        Add({.Owner = ai, .Target = *target, .SlotNum = slot, .TargetType = COMBAT_PAIR_FLANK, .Pursuing = false}));
}

// ---- ending them

void TargetMatchMaker::ClearManualTarget(const ArmyAI& ai)
{
    Remove([&](const TargetInfo& pair) { return pair.Owner == &ai; });
}

void TargetMatchMaker::CancelTargetFor(const ArmyAI& ai)
{
    Remove([&](const TargetInfo& pair) { return pair.Owner == &ai || pair.Target == &ai || !pair.IsValid(); });
}

void TargetMatchMaker::CancelAttackersFor(const ArmyAI& ai, const TargetInfo* exclusion)
{
    Remove([&](const TargetInfo& pair) {
        return (pair.Target == &ai && !(exclusion && pair.Owner == exclusion->Target)) || !pair.IsValid();
    });
}

void TargetMatchMaker::ClearAllTargets()
{
    Remove([](const TargetInfo&) { return true; });
    s->clearPath.clear();
}

// ---- before the fight

const TargetInfo* TargetMatchMaker::GetDeployTargetFor(const ArmyAI& ai)
{
    RunDeployTargeting();
    if (!ai.DeployedOnBattleField() || ai.MyArmy->IsMine()) return nullptr;
    const auto* found = FindIn(s->deployPairs, [&](const auto& pair) {
        return pair->Owner == &ai && pair->Target && pair->Target->DeployedOnBattleField();
    });
    if (!found) return nullptr;
    if ((*found)->IsValid()) return found->get();
    LogError("TargetMatchMaker:  sourceInfo is not valid");
    return nullptr;
}

std::vector<TargetInfo> TargetMatchMaker::GetDeployAttackersFor(const ArmyAI& ai)
{
    RunDeployTargeting();
    std::vector<TargetInfo> attackers;
    for (const auto& pair : s->deployPairs)
        if (pair->Target == &ai) attackers.push_back(*pair);
    return attackers;
}

void TargetMatchMaker::SetClearPath(const ArmyAI& ai) { s->clearPath.push_back(&ai); }
bool TargetMatchMaker::IsClearPath(const ArmyAI& ai)
{
    RunDeployTargeting();
    return Contains(s->clearPath, &ai);
}

} // namespace kelmor
