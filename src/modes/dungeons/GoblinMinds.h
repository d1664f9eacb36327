#pragma once

#include "battle/ai/minds/AISMBAse.h"

namespace kelmor
{

// A goblin who gathers and minds nobody, until the realm sends him on.
class RealmGatherSM : public AISMBAse
{
public:
    RealmGatherSM() { SMName = "Realm Gather SM"; }
    void Initialize(ArmyAI& ai) override;
    void BeginCombat() override {}
    void EndCombat() override;
    void Update() override;
    void TriggerActive() override;
    void TriggerVictory() override {}
    void TriggerDeath() override { m_triggerDeath = true; }

    void ActivateMoveSequence(const Vec3& place, bool stop); // after his ability, if he has one
    void RetreatToPosition(const Vec3& place);               // at once, and for good
    bool IsShutDown() const;

private:
    void BeIdle();
    void BeginGather();
    void Gather();
    void EndGather();
    void BeginMove();
    void Move();
    void BeginActive();
    void BeActive();
    void EndActive();
    void BeginDeath();

    bool m_triggerDeath = false, m_stopAfterMove = false;
    Vec3 m_movePosition{0};
};

// One of several, who stay where they are.
class RealmRandomGatherSM : public RealmGatherSM
{
public:
    RealmRandomGatherSM() { SMName = "Realm Random Gather SM"; }
    void TriggerActive() override {}
    void Escape(const Vec3& place) { RetreatToPosition(place); }
};

} // namespace kelmor
