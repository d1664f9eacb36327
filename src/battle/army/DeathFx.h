#pragma once

#include "assets/Effects.h"
#include "engine/Renderer.h"

#include <vector>

namespace kelmor
{

// An effect with which a dead fighter disappears from the field; a model may have several. They run on the battle's clock, also
// while their object is hidden.
class DeathFxBase : public Component
{
    COMPONENT(DeathFxBase)

    float startDelay = 0; // seconds

    void StartDeathFx(); // from the start, even while it runs
    void Restore();      // the model is as it was
    bool IsComplete() const { return m_isComplete; }
    void SetDelayTime(float seconds) { startDelay = seconds; }

protected:
    virtual void Begin() = 0;
    virtual bool Advance(float seconds) = 0; // called after the delay; returns true at the end
    virtual void End() = 0;                  // puts back what it has changed
    void Destroyed() override;

private:
    static void AdvanceAll();
    void Stop();
    bool m_hasBegun = false, m_isComplete = false;
    float m_delayTimer = 0;
};

// Grows thinner and thinner, until nothing is left.
class DeathDecay : public DeathFxBase
{
    COMPONENT(DeathDecay)
    float decayTime = 0; // seconds; 0: what the settings say

protected:
    void Begin() override;
    bool Advance(float seconds) override;
    void End() override;
    virtual void UpdateDecay(float share);

private:
    float m_elapsed = 0;
    std::vector<Ref<Renderer>> m_renderers;
};

// The body sinks into the ground and stays there.
class DeathDecaySink : public DeathDecay
{
    PLAIN_COMPONENT(DeathDecaySink)
    static constexpr float SINK_DEPTH = 1.5f;

protected:
    void Begin() override;
    void End() override {}
    void UpdateDecay(float share) override;

private:
    Vec3 m_sinkInitPos{0};
};

// Effects and sounds, each at its time. The model may be gone before they begin.
class DeathPlayFx : public DeathFxBase
{
    COMPONENT(DeathPlayFx)
    struct FxInfo
    {
        std::string fxName, soundName; // either may be empty
        float delayTime = 0;           // seconds after the start delay
        using Members = MemberList<&FxInfo::fxName, &FxInfo::soundName, &FxInfo::delayTime>;
    };
    std::vector<FxInfo> fxList;
    bool hideCharacterBeforePlayFX = false;

protected:
    void Begin() override;
    bool Advance(float seconds) override;
    void End() override;

private:
    void Play(const FxInfo& info);
    float m_elapsed = 0;
    std::size_t m_played = 0; // of the list, in the order of their times
    std::vector<EffectHandle> m_playing;
};

// Hides its object when the model dies, for example a weapon or a rider's mount. On statues it is always hidden.
class DeathHideObject : public DeathFxBase
{
    PLAIN_COMPONENT(DeathHideObject)

protected:
    void Created() override;
    void Begin() override {}
    bool Advance(float seconds) override;
    void End() override { GetObject().SetActive(true); }
};

// Plays all death effects of a model. If it has none, leaders dissolve and soldiers sink into the ground.
//     m_death = DeathFx::OfSoldier(*model);
//     m_death.Start();
//     if (m_death.IsComplete()) CharacterDef::Unload(*model);
class DeathFx
{
public:
    static DeathFx OfCommander(Object& model);
    static DeathFx OfSoldier(Object& model);
    void Start() const;
    bool IsComplete() const;
    void Restore() const;

private:
    std::vector<Ref<DeathFxBase>> m_effects;
};

} // namespace kelmor
