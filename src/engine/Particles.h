#pragma once

#include "engine/Color.h"
#include "engine/Listed.h"
#include "engine/Object.h"

// Short particle effects, such as sparks, rings and smoke. They are described in templates:
//     sparks
//         [Particles]
//             form: Shard
//             burst: 12
//             speed: 4 9
//             colors: FFF08C, FF842700
namespace kelmor
{

class Particles : public Component, public Listed<Particles>
{
    COMPONENT(Particles)

    enum class Form
    {
        Shard, // a quadrilateral that becomes longer with its speed
        Disc,
        Glow, // with soft edges
        Ring,
        Star, // with four points
        Dome  // thin, with a thicker rim
    };
    Form form = Form::Shard;
    int burst = 0;                     // number of particles at the start
    float rate = 0;                    // then, particles per second
    float duration = 0;                // seconds of emission; 0: until SetEmission(false)
    float delay = 0;                   // seconds before the start
    Vec2 life{0.3f, 0.5f};             // in seconds; this and all other pairs are a random range from minimum to maximum
    Vec2 speed{0};                     // initial speed
    float spread = 180;                // largest angle from the vertical at the start, in degrees
    float radius = 0;                  // largest distance from the centre at the start, along the ground
    Vec3 gravity{0};                   // in units per second squared
    float drag = 0;                    // exponential slowdown per second
    std::vector<float> size;           // half of a particle's width, at equal intervals of its life
    float varies = 0;                  // random variation of the size, as a fraction
    float stretch = 0;                 // length of a shard, in seconds of its flight
    float turning = 0;                 // in degrees per second, in a random direction
    std::vector<Color> colors{kWhite}; // at equal intervals of its life
    float shine = 0;                   // 1: the colour is added to the background; 0: it covers the background
    bool isFlat = false;               // lies on the ground instead of facing the camera
    bool follows = false;              // particles move along with the object

    // These also affect the emitters below this one.
    void Play(); // restarts the emission; existing particles remain
    void Pause();
    void Resume();
    void Clear();
    void SetEmission(bool on);

    bool IsPaused() const { return m_isPaused; }
    bool IsEmitting() const; // also true during the delay
    std::size_t Count() const { return m_particles.size(); }
    bool IsAlive() const; // this emitter or one below it emits or has particles

    // The particles to draw at the moment.
    struct Seen
    {
        Vec3 place, speed;
        float size, turn;
        Color color;
    };
    template <class Use>
    void ForEach(const Use& use) const
    {
        for (const Particle& particle : m_particles) use(Look(particle));
    }
    static std::uint32_t Changes(); // changes whenever there are particles

protected:
    void LateUpdate() override;
    void Enabled() override;
    void Disabled() override;

private:
    struct Particle
    {
        Vec3 from, speed; // in world space, or relative to the object if `follows` is set
        float born, life, size, turn, turning;
    };
    void Emit(float when);
    void EmitUntil(float when);
    Seen Look(const Particle& particle) const;
    template <class Do>
    void WithAllBelow(const Do& what);

    std::vector<Particle> m_particles;
    float m_time = 0;  // seconds since the start
    float m_due = 0;   // fraction of the next particle
    int m_emitted = 0; // since the effect was started
    bool m_hasBurst = false, m_isPaused = false, m_emits = true;
};

// The trail of a moving object, such as an arrow or the edge of a blade.
class Trail : public Component, public Listed<Trail>
{
    COMPONENT(Trail)

    Vec3 from{0}, to{0, 0.2f, 0};                           // the edge that leaves the trail, relative to the object
    float life = 0.25f;                                     // seconds that each piece is visible
    std::vector<Color> colors{kWhite, kWhite.WithAlpha(0)}; // from the object to the end of the trail
    float shine = 0;

    void SetEmission(bool on) { m_emits = on; }
    bool IsEmitting() const { return m_emits; }
    std::size_t Count() const { return m_edges.size(); }
    void Clear() { m_edges.clear(); }

    struct Edge
    {
        Vec3 from, to;
        float age;
    };
    const std::vector<Edge>& Edges() const { return m_edges; } // the newest one is last
    Color ColorAt(float age) const;

protected:
    void LateUpdate() override;
    void Enabled() override;
    void Disabled() override;

private:
    std::vector<Edge> m_edges;
    bool m_emits = true;
};

} // namespace kelmor
