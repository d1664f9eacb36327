#pragma once

#include "battle/ai/minds/AISMBAse.h"

namespace kelmor
{

// The AI of a goblin that gathers treasure and ignores enemies until the realm moves it on.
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

    void ActivateMoveSequence(const Vec3& place, bool stop); // after the goblin's ability, if it has one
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

// One of several goblins that stay in their places.
class RealmRandomGatherSM : public RealmGatherSM
{
public:
    RealmRandomGatherSM() { SMName = "Realm Random Gather SM"; }
    void TriggerActive() override {}
    void Escape(const Vec3& place) { RetreatToPosition(place); }
};

} // namespace kelmor
