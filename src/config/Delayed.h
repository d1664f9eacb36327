#pragma once

#include "engine/Object.h"

#include <set>

namespace kelmor
{

// What can be silenced instead of destroyed: a sound source.
class Silenceable
{
public:
    virtual ~Silenceable() = default;
    virtual void Silence() = 0; // stops and lets go of its clip
};

// Destroys, disables or silences other components of its object after a while, in game time; at most one a frame.
class DelayedDestroy : public Component
{
    COMPONENT(DelayedDestroy)
public:
    // Null for a target that is gone.
    static DelayedDestroy* Schedule(const Ref<Component>& target, double delay, bool onlyDisable = false);
    void Begin(const Ref<Component>& target, double delay, bool onlyDisable = false);

    bool selfDestruction = false; // once there is nothing left to do; else it rests until the next Begin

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
    float LerpSpeed = 1; // seconds: larger is slower

    bool IsActive() const { return m_lerpActive; }
    void SetTarget(const Vec3& target); // during a move only the target changes
    Vec3 Lerp(const Vec3& position, double deltaTime);

private:
    bool m_lerpActive = false;
    double m_currentDelay = 0;
    Vec3 m_targetPos{0}, m_smoothVelocity{0};
};

} // namespace kelmor
