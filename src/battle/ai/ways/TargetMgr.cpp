#include "battle/ai/ways/TargetMgr.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/TargetSlots.h"
#include "config/Session.h"
#include "engine/Find.h"

#include <algorithm>

namespace kelmor
{
namespace
{
struct WanderTarget
{
    Ref<const ArmyAI> OwnerAi, TargtAi;
    int Slot;
};
Session<std::vector<WanderTarget>> s_wanderTargets;

void Update()
{
    if (!Battle::Current().isReplay) TargetMatchMaker::Update();
}
void Reset()
{
    TargetMgr::DebugHold = false;
    s_wanderTargets->clear();
    TargetMatchMaker::Reset();
}
const BattleWork s_work{BattleStep::Targets, &Update, &Reset};
} // namespace

std::shared_ptr<const TargetInfo> TargetMgr::SetManualTarget(ArmyAI& ai, const Army* target)
{
    return SetManualTargetFor(ai, target ? CombatObjMgr::GetAI(target->ICO_Id) : nullptr, 0);
}

Vec3 TargetMgr::GetSlotPosition(const ArmyAI& ai, int slot)
{
    return ai.Position() + TargetSlots::GetOffset(ai.MyArmy->ICO_Team, slot);
}

std::vector<ArmyAI*> TargetMgr::FindAttackSlotsFor(const ArmyAI& ai)
{
    std::vector<ArmyAI*> enemies;
    for (ArmyAI* other : CombatObjMgr::GetAllAIs())
        if (other->MyArmy && other->MyArmy->IsAlive() && !other->MyArmy->DisableTargeting && other->MyArmy->IsEnemy(*ai.MyArmy))
            enemies.push_back(other);
    const auto isSpared = [](const ArmyAI* enemy) { return enemy->MyArmy->ICO_Stats.IsAtHpFloor(); };
    if (!std::ranges::all_of(enemies, isSpared)) std::erase_if(enemies, isSpared);
    return enemies;
}

bool TargetMgr::IsPointless(const ArmyAI& ai, const ArmyAI& target)
{
    if (!target.MyArmy->ICO_Stats.IsAtHpFloor()) return false;
    const std::vector<ArmyAI*> enemies = FindAttackSlotsFor(ai);
    return !enemies.empty() && !Contains(enemies, &target);
}

void TargetMgr::SetWanderTarget(const ArmyAI& owner, const ArmyAI& target, int slot)
{
    ReleaseWanderTarget(owner);
    s_wanderTargets->push_back({owner, target, slot});
}

void TargetMgr::ReleaseWanderTarget(const ArmyAI& owner)
{
    std::erase_if(*s_wanderTargets, [&](const WanderTarget& claim) { return !claim.OwnerAi || claim.OwnerAi == &owner; });
}

bool TargetMgr::IsWanderTargetAvailable(const ArmyAI& owner, const ArmyAI& target, int slot)
{
    return IsSlotOpen(target, slot) && std::ranges::none_of(*s_wanderTargets, [&](const WanderTarget& claim) {
               return claim.OwnerAi && claim.OwnerAi != &owner && claim.TargtAi == &target && claim.Slot == slot;
           });
}

} // namespace kelmor
