#pragma once

// Not used yet: destroys or moves things after a delay. Features use Component::Later and Tweens.

#include "engine/Object.h"

#include <set>

namespace kelmor
{

// Something that can be silenced instead of destroyed, such as a sound source.
class Silenceable
{
public:
    virtual ~Silenceable() = default;
    virtual void Silence() = 0; // stops and releases its clip
};

// Destroys, disables or silences other components of its object after a delay in game time. At most one each frame.
class DelayedDestroy : public Component
{
    COMPONENT(DelayedDestroy)
public:
    // Null if the target no longer exists.
    static DelayedDestroy* Schedule(const Ref<Component>& target, double delay, bool onlyDisable = false);
    void Begin(const Ref<Component>& target, double delay, bool onlyDisable = false);

    bool selfDestruction = false; // destroys itself when nothing is left to do; otherwise it waits for the next Begin

private:
    void Update() override;
    struct DelayInfo
    {
        double timeout;
        std::uint64_t order;
        Ref<Component> target;
        bool onlyDisable;
        bool operator<(const DelayInfo& other) const
        {
            return timeout != other.timeout ? timeout < other.timeout : order < other.order;
        }
    };
    std::set<DelayInfo> m_tasks;
    std::uint64_t m_order = 0;
};

// Moves a position smoothly towards a target after a start delay.
class DelayedLerper
{
public:
    double DelayTime = 0.5;
    float LerpSpeed = 1; // smoothing time in seconds

    bool IsActive() const { return m_lerpActive; }
    void SetTarget(const Vec3& target); // a call during a move only changes the target
    Vec3 Lerp(const Vec3& position, double deltaTime);

private:
    bool m_lerpActive = false;
    double m_currentDelay = 0;
    Vec3 m_targetPos{0}, m_smoothVelocity{0};
};

} // namespace kelmor
