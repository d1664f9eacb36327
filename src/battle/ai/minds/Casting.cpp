#include "battle/ai/minds/Casting.h"

#include "battle/Battlefield.h"
#include "battle/CombatTimebase.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/TargetMgr.h"
#include "engine/BehaviorTree.h"
#include "engine/Log.h"

namespace kelmor
{
using namespace proto;

void FireDefaultAbility(ArmyAI& ai)
{
    if (ai.CurrentTarget) TargetMgr::TargetHasBeenEngaged(*ai.CurrentTarget);
    ai.HasEngagedEnemy = true;
    ai.MyArmy->DefaultAbility().isHeld = true;
    Post::FireAbility(ai.MyArmy->ICO_Id, AS_Default);
}

static bool MayFireActiveAbility(const ArmyAI& ai)
{
    Army& army = *ai.MyArmy;
    const AbilityData& ability = army.ActiveAbility().Data();
    if (!ability.RequiresTarget) return true;
    if (!ai.CurrentTarget) { // the target fell while the ability was waiting for its turn
        Log("AiActionActiveAbilitySelect - Attempt to fire active ability with no target: {}, (Army {}", ability.Name,
            army.ICO_Id);
        return false;
    }
    return ai.CurrentTarget->IsValid() && ai.IsTargetInReach();
}

bool FireActiveAbility(ArmyAI& ai)
{
    Army& army = *ai.MyArmy;
    if (!MayFireActiveAbility(ai)) {
        AbortActiveAbility(army.ICO_Id);
        return false;
    }
    army.ActiveAbility().isHeld = true;
    Post::FireAbility(army.ICO_Id, AS_Active);
    return true;
}

namespace
{
struct AiActionAbility
{
    bool isFired = false;
    void Start(ArmyAI& ai)
    {
        ai.AmbushLock = false;
        isFired = false;
        if (!ai.CurrentTarget)
            return LogWarning("AiActionAbility - Trying to start default ability when ability or target is null");
        const Ability& ability = ai.MyArmy->DefaultAbility();
        if (!ability || ai.IsInterlude() || !ability.IsReady() || CombatTimebase::CombatPaused())
            return TargetMgr::TargetHasBeenEngaged(*ai.CurrentTarget);
        isFired = true;
        FireDefaultAbility(ai);
    }
    TaskStatus Tick(ArmyAI& ai) const
    {
        if (!isFired) return TaskStatus::Failure;
        return ai.MyArmy->DefaultAbility().IsDone() && ai.MyArmy->IsIdle() ? TaskStatus::Success : TaskStatus::Running;
    }
    void End(ArmyAI& ai) const { ai.MyArmy->DefaultAbility().isHeld = false; }
};
const TreeTask<AiActionAbility> s_ability{"AiActionAbility"};

struct AiActionActiveAbilitySelect
{
    bool isFired = false;
    void Start(ArmyAI& ai) { isFired = ai.MyArmy->ActiveAbility() && FireActiveAbility(ai); }
    TaskStatus Tick(ArmyAI& ai) const
    {
        if (!isFired) return TaskStatus::Failure;
        if (!ai.MyArmy->HasCast()) return TaskStatus::Running;
        ai.StartInterlude();
        return TaskStatus::Success;
    }
    void End(ArmyAI& ai) const
    {
        if (isFired) ai.MyArmy->ActiveAbility().isHeld = false;
    }
};
const TreeTask<AiActionActiveAbilitySelect> s_activeAbility{"AiActionActiveAbilitySelect"};
} // namespace

} // namespace kelmor
