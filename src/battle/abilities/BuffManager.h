#pragma once

#include "battle/abilities/BuffTrigger.h"
#include "collection/abilities/AbilityData.h"

#include <span>

namespace kelmor
{

struct AbilityPayload;

// A temporary effect on a fighter. This class decides when it begins and ends; the changed values are in ArmyStats.
struct Buff
{
    Buff(int id, const AbilityData& ability, const AbilityDataBehavior& row, int level, int payloadId, ICombatObject& initiator,
         ICombatObject& target);

    const int Id;
    const AbilityData& ability;
    const AbilityDataBehavior& row;
    const int AbilityLevel;
    const Ref<ICombatObject> initiator, target;
    const int TargetId;
    BuffTrigger trigger, proc;
    const float duration;
    float activeTime = 0;
    enum class State
    {
        Waiting, // for its trigger
        Active,
        Ending, // the command to remove it has been posted
        Done
    } state = State::Waiting;
    const AbilityDataPayloadFXPack* look = nullptr; // of its payload; null in a replay
    bool isShown = false;                           // it is active; for shields: with points left
    bool payloadReady = false;                      // the next attack releases it

    bool IsActive() const { return state == State::Active; }

    bool HasProcTrigger() const { return row.ProcTrigger > proto::ABTT_None; }
    // The payload that this buff adds to an ability, or uses instead of the ability's own; null if there is none. Call this
    // only when the ability is used, because each call uses up the payload or draws its chance again.
    const AbilityDataPayload* GetProcPayload(proto::AbilityPayloadAction action);

    void ResetProcTrigger(); // call this when its payload has been released

    void Update(float step);
    void Disable();
    void Show(bool isSeen); // raises the event for displays

    static std::string LocalizeBuffStatForHud(proto::AbilityBuffStat stat); // empty if there is no text

private:
    void CheckTrigger();
    void CheckProcTrigger();
    void Activate();
};

// All buffs of the battle. Their changes are commands: a replay makes them from its log.
class BuffManager
{
public:
    static void AddBuff(const AbilityPayload& payload, const AbilityDataBehavior& row, ICombatObject& target);
    static Buff* GetBuff(int id);
    static bool CheckBuffExist(int armyId, proto::AbilityBuffStat stat);
    static void GetBuffsOnTarget(int armyId, std::vector<Buff*>& buffs); // in the order in which they came
    static int CountRemovable(int armyId, bool debuffs);                 // by a cleanse or a purge
    static void DisableAllBuffs();                                       // when the fight is over
    static void OnDepleted(int buffId);                                  // a shield is used up: see ArmyStats
    static int Count();

    struct Death
    {
        proto::Team team;
        int attacker;
        bool byAbility, triggersBuffs;
    };
    static std::span<const Death> Deaths(); // in this battle

    static void Update();
    static void Reset();
};

} // namespace kelmor
