#pragma once

#include "battle/ai/ArmyAI.h"
#include "config/SimpleStateMachine.h"

namespace kelmor
{

// A state machine as AI, for towers and objects in dungeons. It checks itself whether its army is dead.
//     mind.Initialize(std::make_unique<TowerSM>(), army);
class AISMBAse : public Living
{
public:
    ~AISMBAse() override
    {
        SimpleStateMachine::RemoveSSM(SM);
        EndLife();
    }
    virtual void Initialize(ArmyAI& ai)
    {
        MyAI = ai;
        SM = SimpleStateMachine::CreateSSM(&ai.GetObject(), SMName);
        SM->AutoUpdate = false; // all minds think in one order
    }
    virtual void BeginCombat() = 0;
    virtual void EndCombat() = 0;
    virtual void Update() {} // while the battle isn't paused; the states are asked in each frame
    virtual void TriggerActive() = 0;
    virtual void TriggerVictory() = 0;
    virtual void TriggerDeath() = 0;

    std::string SMName = "AI SM";
    Ref<ArmyAI> MyAI;
    Ref<SimpleStateMachine> SM;
};

} // namespace kelmor
