#include "assets/AnimatorProxy.h"
#include "engine/BehaviorTree.h"
#include "engine/Log.h"

#include <algorithm>

// Tasks that let behaviour trees control the animations of their owner's model, or wait for them.
namespace kelmor
{
namespace
{
struct AnimAction
{
    AnimatorProxy animator;
    bool spam = true; // logs a missing model
    void SetUp(Component& owner) { animator.FindAnimator(owner.GetObject()); }

    bool HasModel(const Component& owner, bool isTold) const
    {
        if (!animator.IsValid() && isTold) LogWarning("Animator is null: {}", owner.GetObject().Name());
        return animator.IsValid();
    }
    template <class Act>
    TaskStatus Do(const Component& owner, Act act) const
    {
        if (!HasModel(owner, spam)) return TaskStatus::Failure;
        act();
        return TaskStatus::Success;
    }
};

struct SetAnimBool : AnimAction
{
    Name variableName;
    TreeVariable<bool> variableValue;
    TaskStatus Tick(Component& owner) const
    {
        return Do(owner, [this] { animator.SetBool(variableName, *variableValue); });
    }
};
const TreeTask<SetAnimBool, &SetAnimBool::spam, &SetAnimBool::variableName, &SetAnimBool::variableValue> s_setBool{
    "SetAnimBool"};

struct SetAnimFloat : AnimAction
{
    Name variableName;
    TreeVariable<float> variableValue;
    TaskStatus Tick(Component& owner) const
    {
        return Do(owner, [this] { animator.SetFloat(variableName, *variableValue); });
    }
};
const TreeTask<SetAnimFloat, &SetAnimFloat::spam, &SetAnimFloat::variableName, &SetAnimFloat::variableValue> s_setFloat{
    "SetAnimFloat"};

struct SetAnimTrigger : AnimAction
{
    Name triggerName;
    TaskStatus Tick(Component& owner) const
    {
        return Do(owner, [this] { animator.SetTrigger(triggerName); });
    }
};
const TreeTask<SetAnimTrigger, &SetAnimTrigger::spam, &SetAnimTrigger::triggerName> s_setTrigger{"SetAnimTrigger"};

struct SetAnimTriggerIfNotState : AnimAction
{
    Name triggerName, stateName;
    int layer = 0;
    TaskStatus Tick(Component& owner) const
    {
        if (HasModel(owner, spam) && !animator.IsState(stateName, layer)) animator.SetTrigger(triggerName);
        return TaskStatus::Success;
    }
};
const TreeTask<SetAnimTriggerIfNotState, &SetAnimTriggerIfNotState::spam, &SetAnimTriggerIfNotState::triggerName,
               &SetAnimTriggerIfNotState::stateName, &SetAnimTriggerIfNotState::layer>
    s_setTriggerIf{"SetAnimTriggerIfNotState"};

// ---- waiting for a movement

enum class Until
{
    SuccessOnEnter,
    SuccessOnExit
};

struct ActionWaitAnimState : AnimAction
{
    std::vector<Name> stateNames;
    Until successCondition = Until::SuccessOnExit;
    int layer = 0;
    bool stateSeen = false;
    void Start(Component&) { stateSeen = false; }
    TaskStatus Tick(Component&)
    {
        if (!animator.IsValid()) return TaskStatus::Failure;
        const bool isIn = std::ranges::any_of(stateNames, [this](Name state) { return animator.IsState(state, layer); });
        stateSeen |= isIn;
        const bool isDone = stateSeen && (successCondition == Until::SuccessOnEnter || !isIn);
        return isDone ? TaskStatus::Success : TaskStatus::Running;
    }
};
const TreeTask<ActionWaitAnimState, &ActionWaitAnimState::stateNames, &ActionWaitAnimState::successCondition,
               &ActionWaitAnimState::layer>
    s_wait{"ActionWaitAnimState"};

struct ActionPlayAnimState : ActionWaitAnimState
{
    Name triggerName;
    void Start(Component& owner)
    {
        stateSeen = false;
        if (HasModel(owner, true)) animator.SetTrigger(triggerName);
    }
    TaskStatus Tick(Component& owner) { return ActionWaitAnimState::Tick(owner); }
};
const TreeTask<ActionPlayAnimState, &ActionPlayAnimState::triggerName, &ActionPlayAnimState::stateNames,
               &ActionPlayAnimState::successCondition, &ActionPlayAnimState::layer>
    s_play{"ActionPlayAnimState"};

struct ConditionWaitAnimState // whether the animation is playing
{
    Name stateName;
    int layer = 0;
    bool Tick(Component& owner) const { return AnimatorProxy(owner.GetObject()).IsState(stateName, layer); }
};
const TreeTask<ConditionWaitAnimState, &ConditionWaitAnimState::stateName, &ConditionWaitAnimState::layer> s_isPlaying{
    "ConditionWaitAnimState"};
} // namespace

} // namespace kelmor
