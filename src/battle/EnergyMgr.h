#pragma once

#include "engine/Event.h"
#include "proto/shared.pb.h"

#include <set>

namespace kelmor
{

// The energy of a side. The cost of an active ability is reserved when it is triggered and spent when it starts.
//     const int tag = EnergyMgr::Of(TEAM_FRIEND).Reserve(20);
//     Post::RemoveEnergy(army, TEAM_FRIEND, 20, tag);           or RestoreEnergy, if it is cancelled
class EnergyMgr
{
public:
    static EnergyMgr& Of(proto::Team team); // the player's, or for all others the enemy's
    static float MaxEnergy();
    static float GetEnergyRateAdjustment(proto::Team team); // percent: few armies earn more each
    static void Update();                                   // fills both by what the armies generate
    static void ResetBoth();
    // A reserved cost for which nothing has happened.
    static void RestoreEnergy(proto::Team team, float amount);
    static Event<float, float>& onEnergyChanged(); // the player's, and how much there can be

    float CurrentEnergy() const { return m_currentEnergy; }
    void AddEnergy(float amount);
    int Reserve(float amount); // -1 in a replay, which takes nothing
    void Remove(float amount, int tag);

private:
    void Deduct(float amount);
    float m_currentEnergy = 0;
    std::set<int> m_reservationTags;
    int m_currentTag = 0;
};

} // namespace kelmor
