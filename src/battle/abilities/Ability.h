#pragma once

#include "battle/abilities/AbilityPayload.h"

#include <functional>

namespace kelmor
{

// One ability of one fighter: rested or not, and what its present firing will release.
//     if (ability.IsReady() && ability.Start(target)) ...       the cast begins: it is paid for
//     ability.Execute();                                        the blow falls, once
//     ability.Cancel();                                         or nothing comes of it
// Passive ones need only StartPassive. All of these run inside commands, or while one is carried out.
class Ability
{
public:
    Ability() = default;
    Ability(ICombatObject& owner, const AbilityData& data, int level) : m_owner(owner), m_data(&data), m_level(level) {}

    explicit operator bool() const { return m_data != nullptr; }
    const AbilityData& Data() const { return *m_data; }
    int Level() const { return m_level; }
    bool IsPassive() const
    {
        return m_data->BehaviorType == proto::ABT_Passive || m_data->BehaviorType == proto::ABT_Placeable;
    }

    bool IsReady() const;  // and there is energy for it
    bool CanBegin() const; // and nothing keeps him from it
    bool IsDone() const { return !IsRunning() && !isHeld; }
    bool isHeld = false;      // whoever decides for him still has plans with it
    bool AiHasTarget = false; // somebody is in reach
    float GetCooldown() const;
    float GetCooldownElapsed() const;

    bool Start(ICombatObject* target);
    void StartPassive();
    void Execute();
    void Cancel();
    // The share of his health that it costs. Whoever carries out the command pays it, also in a replay.
    void PayHealth() const;

    // For an ability that waits for its turn.
    void ReserveEnergyCost();
    void RestoreEnergyCost();

    ICombatObject* GetOverrideTarget() const; // to whom the caster turns, if not to his target
    Ref<ICombatObject> Target() const { return m_target; }
    static Event<bool>& OnPresentation(); // somebody is shown from close by; the camera is back

private:
    // How far its present cast is.
    enum class Cast
    {
        None,
        Waiting, // for its turn: its energy is kept
        Shown,   // has begun, and is shown from close by: everybody else stands still
        Running  // has begun; the blow has yet to fall
    };
    bool IsRunning() const { return m_cast == Cast::Shown || m_cast == Cast::Running; }
    void BeginCooldown();
    void SpendEnergy();
    void CreatePayloads();
    int MakePayload(const AbilityDataPayload& row, int level, bool isProc);
    void EndStart(); // its turn is over: tells the next one in the queue

    Ref<ICombatObject> m_owner, m_target;
    const AbilityData* m_data = nullptr;
    int m_level = 0;
    std::vector<int> m_pending; // payloads that wait for the execution
    int m_firings = 0;
    float m_startTime = 0, m_cooldownFactor = 1;
    Cast m_cast = Cast::None;
    int m_energyTag = -1; // of what is kept while it waits
    bool m_hasStarted = false;
    proto::FlankBonus m_flankBonus = proto::FLANK_BONUS_NONE;
};

// What abilities ask of the camera, which implements it. Without one the battle pauses for a close-up all the same.
class IAbilityCamera
{
public:
    virtual ~IAbilityCamera() = default;
    virtual void Begin(ICombatObject& caster, const AbilityDataFXPack& look, const Targets& targets) = 0;
    virtual void End(std::function<void()> whenOver) = 0; // it may take its time
    virtual void Shake(ScreenShakeSize size) = 0;
    static IAbilityCamera* s_current;
};

} // namespace kelmor
