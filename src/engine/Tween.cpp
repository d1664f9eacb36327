#include "engine/Tween.h"

#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Random.h"

#include <fmt/format.h>

namespace kelmor
{

struct TweenFrame
{
    static std::vector<std::unique_ptr<TweenBody>>& All()
    {
        // Never destroyed, because static objects may use it while the program ends.
        static auto& all = *new std::vector<std::unique_ptr<TweenBody>>;
        return all;
    }
    static bool Concerns(const TweenBody& tween, const Object& object) { return !tween.m_stopped && tween.m_object == &object; }
    static bool Is(const TweenBody& tween, const Object& object, std::string_view name)
    {
        return Concerns(tween, object) && tween.m_plan.name == name;
    }

    static void Step()
    {
        auto& all = All();
        const std::size_t count = all.size(); // tweens added by a handler begin in the next frame
        for (std::size_t i = 0; i < count; ++i) all[i]->Step();
        std::erase_if(all, [](const auto& tween) { return tween->m_stopped; });
    }
};

TweenBody::TweenBody(Object& object, const TweenPlan& plan) : m_object(object), m_plan(plan), m_due(Now() + plan.delay) {}

double TweenBody::Now() const { return m_plan.realTime ? Clock::Real() : Clock::Game(); }

std::string TweenBody::Who() const { return fmt::format("tween '{}' on '{}'", m_plan.name, m_object ? m_object->Name() : ""); }

void TweenBody::Step()
{
    constexpr double kRounding = 1e-6; // tolerance for the sum of frame times
    const auto guarded = [this](const auto& call) {
        try {
            call();
        } catch (...) {
            LogFailure(Who());
        }
        return !m_stopped && m_object;
    };
    if (!m_object) m_stopped = true;
    const double elapsed = Now() - m_due;
    if (m_stopped || elapsed < -kRounding) return;
    if (!m_begun) {
        m_begun = true;
        Begin(*m_object);
        if (m_plan.speed > 0) m_plan.seconds = Distance() / m_plan.speed;
        if (!guarded([this] { onStart(); })) return;
    }
    const bool ended = elapsed >= m_plan.seconds - kRounding;
    const float share = ended ? 1 : static_cast<float>(elapsed / m_plan.seconds);
    if (!guarded([&] { Apply(*m_object, EaseAt(m_plan.ease, share)); }) || !ended) return;
    m_stopped = true;
    guarded([this] { onEnd(); });
}

namespace Tweens
{
namespace
{
using Set = void (Object::*)(const Vec3&);

Tween<Vec3>::Body& Change(Object& object, const Vec3& to, const TweenPlan& plan, Vec3 (*get)(Object&), Set set)
{
    auto& body = Make<Vec3>(object, {}, to, plan);
    body.begin = get;
    body.set = [set](Object& changed, const Vec3& value) { (changed.*set)(value); };
    return body;
}

Vec3 LocalPosition(Object& object) { return object.LocalPosition(); }
Vec3 LocalAngles(Object& object) { return AnglesOf(object.LocalRotation()); }
void SetLocalAngles(Object& object, const Vec3& angles) { object.SetLocalRotation(TurnOf(angles)); }

// Returns a position on a smooth curve through all points.
Vec3 PointAlong(const std::vector<Vec3>& points, float share)
{
    const float place = std::clamp(share, 0.0f, 1.0f) * static_cast<float>(points.size() - 1);
    const std::size_t i = std::min(static_cast<std::size_t>(place), points.size() - 2);
    const Vec3 &a = points[i], &b = points[i + 1];
    const Vec3 before = i > 0 ? points[i - 1] : a * 2.0f - b;
    const Vec3 after = i + 2 < points.size() ? points[i + 2] : b * 2.0f - a;
    return Curved(before, a, b, after, place - static_cast<float>(i));
}
} // namespace

void Keep(std::unique_ptr<TweenBody> body)
{
    Engine::AddToFrame(FrameStep::Tweens, &TweenFrame::Step);
    TweenFrame::All().push_back(std::move(body));
}

Tween<Vec3> Move(Object& object, const Vec3& to, const TweenPlan& plan)
{
    return Tween<Vec3>(Change(object, to, plan, LocalPosition, &Object::SetLocalPosition));
}

Tween<Vec3> MoveInWorld(Object& object, const Vec3& to, const TweenPlan& plan)
{
    return Tween<Vec3>(Change(object, to, plan, [](Object& moved) { return moved.Position(); }, &Object::SetPosition));
}

Tween<Vec3> MoveAlong(Object& object, std::vector<Vec3> points, const TweenPlan& plan)
{
    const auto way = std::make_shared<std::vector<Vec3>>(std::move(points));
    const Vec3 end = way->empty() ? object.Position() : way->back();
    const auto begin = [way](Object& moved) {
        way->insert(way->begin(), moved.Position());
        return way->front();
    };
    auto& body = Make<Vec3>(object, {}, end, plan);
    body.begin = begin;
    body.set = [](Object& moved, const Vec3& place) { moved.SetPosition(place); };
    body.way = [way](const Vec3&, const Vec3& to, float share) {
        return share == 1 || way->size() < 2 ? to : PointAlong(*way, share);
    };
    return Tween<Vec3>(body);
}

Tween<Vec3> Turn(Object& object, const Vec3& angles, const TweenPlan& plan)
{
    auto& body = Make<Vec3>(object, {}, angles, plan);
    body.begin = [angles](Object& turned) {
        Vec3 from = LocalAngles(turned);
        for (int i = 0; i < 3; ++i) from[i] = angles[i] - std::remainder(angles[i] - from[i], 360.0f);
        return from;
    };
    body.set = SetLocalAngles;
    return Tween<Vec3>(body);
}

Tween<Vec3> TurnBy(Object& object, const Vec3& turns, const TweenPlan& plan)
{
    auto& body = Make<Vec3>(object, {}, turns * 360.0f, plan);
    body.begin = LocalAngles;
    body.way = [](const Vec3& from, const Vec3& turn, float share) { return from + turn * share; };
    body.set = SetLocalAngles;
    return Tween<Vec3>(body);
}

Tween<Vec3> Scale(Object& object, const Vec3& to, const TweenPlan& plan)
{
    return Tween<Vec3>(Change(object, to, plan, [](Object& scaled) { return scaled.LocalScale(); }, &Object::SetLocalScale));
}

Tween<Vec3> Shake(Object& object, const Vec3& amount, const TweenPlan& plan)
{
    TweenPlan even = plan;
    even.ease = Ease::Linear;
    auto& body = Change(object, amount, even, LocalPosition, &Object::SetLocalPosition);
    body.way = [](const Vec3& rest, const Vec3& most, float share) {
        return rest + Vec3(Random::Real(-1, 1), Random::Real(-1, 1), Random::Real(-1, 1)) * most * (1 - share);
    };
    return Tween<Vec3>(body);
}

Tween<Vec3> Punch(Object& object, const Vec3& amount, const TweenPlan& plan)
{
    TweenPlan swinging = plan;
    swinging.ease = Ease::Punch;
    auto& body = Change(object, amount, swinging, LocalPosition, &Object::SetLocalPosition);
    body.way = [](const Vec3& rest, const Vec3& most, float share) { return rest + most * share; };
    return Tween<Vec3>(body);
}

void Stop(Object& object, std::string_view name)
{
    for (const auto& tween : TweenFrame::All())
        if (TweenFrame::Is(*tween, object, name)) tween->Stop();
}

void StopAll(Object& object)
{
    for (const auto& tween : TweenFrame::All())
        if (TweenFrame::Concerns(*tween, object)) tween->Stop();
}

bool IsRunning(const Object& object, std::string_view name)
{
    return std::ranges::any_of(TweenFrame::All(), [&](const auto& tween) { return TweenFrame::Is(*tween, object, name); });
}

} // namespace Tweens
} // namespace kelmor
