#include "battle/Battlefield.h"
#include "battle/CombatTimebase.h"
#include "battle/ai/ArmyAI.h"
#include "engine/BehaviorTree.h"

// Conditions for the behaviour trees of armies.
namespace kelmor
{
namespace
{
bool HasEnemies(const ArmyAI& ai) { return ai.MyArmy->IsAlive() && Battlefield::HasEnemies(ai.MyArmy->ICO_Team); }
bool IsStunned(const ArmyAI& ai) { return ai.MyArmy->IsCombatStunned(); }
bool IsTurtle(const ArmyAI& ai) { return ai.MyArmy->IsCombatTurtle(); }
bool NeedsTarget(const ArmyAI& ai) { return !ai.CurrentTarget && !ai.MarchPhase(); }

const TaskFunction<&HasEnemies> s_hasEnemies{"AiConditionHasEnemies"};
const TaskFunction<&ArmyAI::HasHP> s_hasHP{"AiConditionHasHP"};
const TaskFunction<&ArmyAI::MarchPhase> s_isMarch{"AiConditionIsMarch"};
const TaskFunction<&ArmyAI::MarchPhase> s_isMarchEnabled{"AiConditionIsMarchEnabled"};
const TaskFunction<&IsStunned> s_isStunned{"AiConditionIsStunned"};
const TaskFunction<&IsTurtle> s_isTurtle{"AiConditionIsTurtle"};
const TaskFunction<&NeedsTarget> s_needsTarget{"AiConditionNeedsTarget"};

// Fails once after each change of the target, to abort the actions for the previous one.
struct AiConditionHasTarget
{
    Ref<ArmyAI> target;
    bool Tick(ArmyAI& ai)
    {
        const bool isValid = ai.CurrentTarget && ai.CurrentTarget->IsValid();
        const Ref<ArmyAI> now = isValid ? ai.CurrentTarget->Target : nullptr;
        if (now && !target) target = now;
        if (now && target == now) return true;
        target = nullptr;
        return false;
    }
};
const TreeTask<AiConditionHasTarget> s_hasTarget{"AiConditionHasTarget"};

struct AiConditionMustWander
{
    static constexpr float kDelay = 0.1f; // seconds without a target
    float left = kDelay;
    bool Tick(ArmyAI& ai)
    {
        if (ai.MarchPhase()) return false;
        left = ai.CurrentTarget ? kDelay : left - CombatTimebase::DeltaTime();
        return left <= 0;
    }
};
const TreeTask<AiConditionMustWander> s_mustWander{"AiConditionMustWander"};
} // namespace

} // namespace kelmor
