#pragma once

#include "battle/abilities/AbilityPayload.h"

#include <functional>

namespace kelmor
{

// An ability of a fighter with its cooldown and the payloads of the current cast.
//     if (ability.IsReady() && ability.Start(target)) ...       begins the cast and pays for it
//     ability.Execute();                                        releases the payloads, once
//     ability.Cancel();                                         or cancels the cast
// Passive abilities only need StartPassive. Call all of these from commands.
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

    bool IsReady() const;  // the cooldown is over, and there is enough energy
    bool CanBegin() const; // ready, and the fighter isn't prevented from casting
    bool IsDone() const { return !IsRunning() && !isHeld; }
    bool isHeld = false;      // set by the AI while it still needs the ability
    bool AiHasTarget = false; // whether a target is in range
    float GetCooldown() const;
    float GetCooldownElapsed() const;

    bool Start(ICombatObject* target);
    void StartPassive();
    void Execute();
    void Cancel();
    // Pays the share of health that the ability costs. Called by the command, so that it also happens in replays.
    void PayHealth() const;

    // For an ability that waits for its turn.
    void ReserveEnergyCost();
    void RestoreEnergyCost();

    ICombatObject* GetOverrideTarget() const; // the fighter that the caster faces, if it isn't the target
    Ref<ICombatObject> Target() const { return m_target; }
    static Event<bool>& OnPresentation(); // raised with true when a close-up begins, and with false when it ends

private:
    // The progress of the current cast.
    enum class Cast
    {
        None,
        Waiting, // for its turn: its energy is kept
        Shown,   // has begun with a close-up, during which the other fighters are paused
        Running  // has begun; the blow has yet to fall
    };
    bool IsRunning() const { return m_cast == Cast::Shown || m_cast == Cast::Running; }
    void BeginCooldown();
    void SpendEnergy();
    void CreatePayloads();
    int MakePayload(const AbilityDataPayload& row, int level, bool isProc);
    void EndStart(); // ends its turn; the next one in the queue follows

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

// Implemented by the camera, which shows close-ups of abilities. The battle also pauses for them without a camera.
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
