#include "engine/Particles.h"

#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Random.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{
std::uint32_t s_changes = 0;

// Notes a change of the world's picture. Particles in the interface don't change it.
void Changed(const Component& what)
{
    static const int ui = LayerNumber("UI");
    if (what.GetObject().Layer() != ui) ++s_changes;
}

// Interpolates between the values of a list.
template <class Value>
Value Along(const std::vector<Value>& values, float share, Value none, Value (*mix)(const Value&, const Value&, float))
{
    if (values.empty()) return none;
    const float at = std::clamp(share, 0.0f, 1.0f) * static_cast<float>(values.size() - 1);
    const auto step = static_cast<std::size_t>(at);
    return step + 1 < values.size() ? mix(values[step], values[step + 1], at - static_cast<float>(step)) : values.back();
}
Color ColorAlong(const std::vector<Color>& colors, float share)
{
    return Along<Color>(colors, share, kWhite, [](const Color& a, const Color& b, float part) { return a.Mixed(b, part); });
}
float NumberAlong(const std::vector<float>& numbers, float share)
{
    return Along<float>(numbers, share, 0.1f, [](const float& a, const float& b, float part) { return std::lerp(a, b, part); });
}
} // namespace

void Particles::Describe(Type<Self>& type)
{
    type.Fields<&Self::form, &Self::burst, &Self::rate, &Self::duration, &Self::delay, &Self::life, &Self::speed, &Self::spread,
                &Self::radius, &Self::gravity, &Self::drag, &Self::size, &Self::varies, &Self::stretch, &Self::turning,
                &Self::colors, &Self::shine, &Self::isFlat, &Self::follows>();
}

std::uint32_t Particles::Changes() { return s_changes; }

template <class Do>
void Particles::WithAllBelow(const Do& what)
{
    const auto walk = [&what](const Object& object, const auto& again) -> void {
        for (Component* component : object.Components())
            if (auto* emitter = dynamic_cast<Particles*>(component)) what(*emitter);
        for (const Object* child : object.Children()) again(*child, again);
    };
    walk(GetObject(), walk);
}

void Particles::Play()
{
    WithAllBelow([](Particles& emitter) {
        for (Particle& particle : emitter.m_particles) particle.born -= emitter.m_time;
        emitter.m_time = emitter.m_due = 0;
        emitter.m_hasBurst = emitter.m_isPaused = false;
        emitter.m_emits = true;
    });
}

void Particles::Pause()
{
    WithAllBelow([](Particles& emitter) { emitter.m_isPaused = true; });
}

void Particles::Resume()
{
    WithAllBelow([](Particles& emitter) { emitter.m_isPaused = false; });
}

void Particles::Clear()
{
    WithAllBelow([](Particles& emitter) { emitter.m_particles.clear(); });
    Changed(*this);
}

void Particles::SetEmission(bool on)
{
    WithAllBelow([on](Particles& emitter) { emitter.m_emits = on; });
}

bool Particles::IsEmitting() const
{
    if (!m_emits || (m_hasBurst && rate <= 0)) return false;
    return !m_hasBurst || duration <= 0 || m_time < delay + duration;
}

bool Particles::IsAlive() const
{
    return std::ranges::any_of(GetObject().GetAllBelow<Particles>(),
                               [](const Particles* emitter) { return emitter->IsEmitting() || emitter->Count() > 0; });
}

void Particles::Emit(float when)
{
    // Doesn't use the game's random numbers, so that effects can't influence battles.
    int part = 0;
    const auto between = [&](const Vec2& range) { return std::lerp(range.x, range.y, Chance(m_emitted, ++part, 7)); };
    const float away = glm::radians(between({0, spread})), about = between({0, 6.2831853f});
    const Vec3 heading(std::sin(away) * std::cos(about), std::cos(away), std::sin(away) * std::sin(about));
    const float side = radius * std::sqrt(between({0, 1})), place = between({0, 6.2831853f});
    Particle particle{.from = {side * std::cos(place), 0, side * std::sin(place)},
                      .speed = heading * between(speed),
                      .born = when,
                      .life = std::max(0.02f, between(life)),
                      .size = 1 + varies * between({-1, 1}),
                      .turn = between({0, 360}),
                      .turning = turning * between({-1, 1})};
    if (!follows) {
        const Matrix& world = GetObject().ToWorld();
        particle.size *= glm::length(Vec3(world[1]));
        particle.from = Vec3(world * Vec4(particle.from, 1));
        particle.speed = Vec3(world * Vec4(particle.speed, 0));
    }
    ++m_emitted;
    m_particles.push_back(particle);
}

void Particles::EmitUntil(float when)
{
    if (!m_emits || when < delay) return;
    if (!std::exchange(m_hasBurst, true))
        for (int i = 0; i < burst; ++i) Emit(std::max(delay, m_time));
    if (rate <= 0) return;
    const float from = std::max(delay, m_time), to = duration > 0 ? std::min(when, delay + duration) : when;
    if (to <= from) return;
    m_due += (to - from) * rate;
    for (; m_due >= 1; --m_due) Emit(to - (m_due - 1) / rate);
}

void Particles::LateUpdate()
{
    const auto seconds = static_cast<float>(Clock::Frame());
    if (m_isPaused || seconds <= 0) return;
    const float now = m_time + seconds;
    EmitUntil(now);
    m_time = now;
    if (m_particles.empty()) return;
    std::erase_if(m_particles, [now](const Particle& particle) { return now >= particle.born + particle.life; });
    Changed(*this);
}

Particles::Seen Particles::Look(const Particle& particle) const
{
    const float age = std::max(0.0f, m_time - particle.born), share = age / particle.life;
    // Exponential slowdown. Without drag, the speed is constant.
    const float slowed = drag > 0 ? std::exp(-drag * age) : 1, flight = drag > 0 ? (1 - slowed) / drag : age;
    Seen seen{.place = particle.from + particle.speed * flight + gravity * (age * age / 2),
              .speed = particle.speed * slowed + gravity * age,
              .size = particle.size * NumberAlong(size, share),
              .turn = particle.turn + particle.turning * age,
              .color = ColorAlong(colors, share)};
    if (follows) {
        const Matrix& world = GetObject().ToWorld();
        seen.size *= glm::length(Vec3(world[1]));
        seen.place = Vec3(world * Vec4(seen.place, 1));
        seen.speed = Vec3(world * Vec4(seen.speed, 0));
    }
    return seen;
}

void Particles::Enabled()
{
    Enlist();
    Play();
}

void Particles::Disabled()
{
    Strike();
    m_particles.clear();
    Changed(*this);
}

void Trail::Describe(Type<Self>& type) { type.Fields<&Self::from, &Self::to, &Self::life, &Self::colors, &Self::shine>(); }

Color Trail::ColorAt(float age) const { return ColorAlong(colors, age / life); }

void Trail::LateUpdate()
{
    const auto seconds = static_cast<float>(Clock::Frame());
    if (seconds <= 0 || (!m_emits && m_edges.empty())) return;
    for (Edge& edge : m_edges) edge.age += seconds;
    std::erase_if(m_edges, [this](const Edge& edge) { return edge.age >= life; });
    const Matrix& world = GetObject().ToWorld();
    if (m_emits) m_edges.push_back({Vec3(world * Vec4(from, 1)), Vec3(world * Vec4(to, 1)), 0});
    Changed(*this);
}

void Trail::Enabled()
{
    m_edges.clear(); // discards the trail from before it was hidden
    Enlist();
}

void Trail::Disabled()
{
    Strike();
    Changed(*this);
}

} // namespace kelmor
