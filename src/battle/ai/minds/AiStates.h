#pragma once

#include "battle/ai/ArmyAI.h"
#include "config/SimpleStateMachine.h"

namespace kelmor
{

// The behaviour in one state of a state machine.
//     m_stun.AddTo("Stun");
class IAiState : public Living
{
public:
    IAiState(ArmyAI& ai, SimpleStateMachine& machine, StateName idle = {}) : myAI(ai), mySM(machine), m_idleState(idle) {}
    ~IAiState() override { EndLife(); }
    void AddTo(StateName id);

    virtual void IAS_OnEnter() {}
    virtual void IAS_OnUpdate() {}
    virtual void IAS_OnExit() {}

protected:
    Army& MyArmy() const { return *myAI->MyArmy; }
    Ref<ArmyAI> myAI;
    Ref<SimpleStateMachine> mySM;
    StateName m_idleState; // the state that follows
};

class DefaultAbilityState : public IAiState
{
public:
    using IAiState::IAiState;
    bool IsReady() const;
    bool ShouldAbort() const;
    void AbortAbility() { m_abort = m_active; }
    void IAS_OnEnter() override;
    void IAS_OnUpdate() override;
    void IAS_OnExit() override;

private:
    bool m_active = false, m_abort = false;
};

class ActiveAbilityState : public IAiState
{
public:
    using IAiState::IAiState;
    void IAS_OnEnter() override;
    void IAS_OnUpdate() override;
    void IAS_OnExit() override;
};

class StunState : public IAiState
{
public:
    using IAiState::IAiState;
    bool ShouldStun() const;
    void IAS_OnEnter() override;
    void IAS_OnUpdate() override;
    void IAS_OnExit() override;
};

class DeathState : public IAiState
{
public:
    using IAiState::IAiState;
    bool ShouldDie() const { return !myAI->HasHP(); }
    void IAS_OnEnter() override;
};

class VictoryState : public IAiState
{
public:
    using IAiState::IAiState;
    void IAS_OnEnter() override;
};

} // namespace kelmor
