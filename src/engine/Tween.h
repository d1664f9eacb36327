#pragma once

#include "engine/Color.h"
#include "engine/Easing.h"
#include "engine/Geometry.h"
#include "engine/Object.h"

#include <functional>
#include <string>

// Animates values over time. A tween belongs to an object and ends with it, but continues while the object is inactive.
//     Tweens::Move(GetObject(), kUpPlace, {.seconds = 0.34, .name = "UpStatue"}).OnEnd(*this, &Self::Raised);
//     Tweens::Value(GetObject(), 0.0f, 1.0f, {.seconds = 0.5}).OnStep(*this, &Self::UpdateCrossfade);
// For tweens that are defined in layouts and can be played in both directions, see Tweener.h.
namespace kelmor
{

struct TweenPlan
{
    double seconds = 1;
    double speed = 0; // instead of `seconds`: change of the value per second
    double delay = 0;
    Ease ease = Ease::OutExpo;
    bool realTime = false; // continues while the game is paused
    std::string name = ""; // replaces a running tween of the same name on the same object
};

class TweenBody : public Living
{
public:
    bool IsStopped() const { return m_stopped; }
    void Stop() { m_stopped = true; }
    std::string Who() const override;

    Callback<> onStart, onEnd;

protected:
    TweenBody(Object& object, const TweenPlan& plan);
    virtual void Begin(Object& object) = 0;
    virtual void Apply(Object& object, float share) = 0;
    virtual float Distance() const = 0;

private:
    friend struct TweenFrame;
    double Now() const;
    void Step();

    Ref<Object> m_object;
    TweenPlan m_plan;
    double m_due;
    bool m_begun = false, m_stopped = false;
};

inline float TweenDistance(float from, float to) { return std::abs(to - from); }
inline float TweenDistance(const Vec2& from, const Vec2& to) { return glm::length(to - from); }
inline float TweenDistance(const Vec3& from, const Vec3& to) { return glm::length(to - from); }
inline float TweenDistance(const Color& from, const Color& to)
{
    return std::max({std::abs(to.r - from.r), std::abs(to.g - from.g), std::abs(to.b - from.b), std::abs(to.a - from.a)});
}

// A handle to a running tween. Destroying the handle doesn't stop the tween. OnEnd isn't called if the tween is stopped or
// replaced.
template <class Value>
class Tween
{
public:
    struct Body final : TweenBody
    {
        Body(Object& object, const TweenPlan& plan) : TweenBody(object, plan) {}
        Value from{}, to{};
        std::function<Value(Object&)> begin; // the start value, which is read after the delay
        std::function<Value(const Value& from, const Value& to, float share)> way;
        std::function<void(Object&, const Value&)> set;
        Callback<Value> onStep;

    private:
        void Begin(Object& object) override
        {
            if (begin) from = begin(object);
        }
        void Apply(Object& object, float share) override
        {
            const Value value = way ? way(from, to, share) : share == 1 ? to : from + (to - from) * share;
            if (set) set(object, value);
            onStep(value);
        }
        float Distance() const override { return TweenDistance(from, to); }
    };

    explicit Tween(Body& body) : m_body(body) {}

    // The method takes the value or nothing. The listener may be any component.
    template <class Listener, class Step>
    Tween& OnStep(Listener& listener, Step step)
    {
        m_body->onStep = Callback<Value>(listener, Method<Value>(step));
        return *this;
    }
    template <class Listener, class Call>
    Tween& OnStart(Listener& listener, Call call) // called after the delay
    {
        m_body->onStart = Callback<>(listener, Method<>(call));
        return *this;
    }
    template <class Listener, class Call>
    Tween& OnEnd(Listener& listener, Call call)
    {
        m_body->onEnd = Callback<>(listener, Method<>(call));
        return *this;
    }

    bool IsRunning() const { return m_body && !m_body->IsStopped(); }
    void Stop()
    {
        if (m_body) m_body->Stop();
    }

private:
    Ref<Body> m_body;
};

namespace Tweens
{

void Stop(Object& object, std::string_view name);
void StopAll(Object& object);
bool IsRunning(const Object& object, std::string_view name);

// Used to define further kinds of tweens.
void Keep(std::unique_ptr<TweenBody> body);

template <class V>
typename Tween<V>::Body& Make(Object& object, const V& from, const V& to, const TweenPlan& plan)
{
    if (!plan.name.empty()) Stop(object, plan.name);
    auto body = std::make_unique<typename Tween<V>::Body>(object, plan);
    auto& made = *body;
    made.from = from;
    made.to = to;
    Keep(std::move(body));
    return made;
}

// For numbers, vectors and colours. Use OnStep to receive the values.
template <class V>
Tween<V> Value(Object& object, V from, std::type_identity_t<V> to, const TweenPlan& plan = {})
{
    return Tween<V>(Make<V>(object, from, to, plan));
}

Tween<Vec3> Move(Object& object, const Vec3& to, const TweenPlan& plan = {}); // local position
Tween<Vec3> MoveInWorld(Object& object, const Vec3& to, const TweenPlan& plan = {});
Tween<Vec3> MoveAlong(Object& object, std::vector<Vec3> worldPoints, const TweenPlan& plan = {}); // from the current position
// Local, in the shorter direction.
Tween<Vec3> Turn(Object& object, const Vec3& angles, const TweenPlan& plan = {});
Tween<Vec3> TurnBy(Object& object, const Vec3& turns, const TweenPlan& plan = {}); // 1 is a full rotation
Tween<Vec3> Scale(Object& object, const Vec3& to, const TweenPlan& plan = {});
// Moves the object away and back. Shake moves it randomly and ever less; Punch swings in one direction.
Tween<Vec3> Shake(Object& object, const Vec3& amount, const TweenPlan& plan = {});
Tween<Vec3> Punch(Object& object, const Vec3& amount, const TweenPlan& plan = {});

} // namespace Tweens

} // namespace kelmor
