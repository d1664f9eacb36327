#pragma once

#include "engine/Color.h"
#include "engine/Listed.h"
#include "engine/Object.h"

// What flies, glows and fades for a moment: sparks, rings, smoke. Described in a template:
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
        Shard, // four corners, longer the faster it flies
        Disc,
        Glow, // soft to its edge
        Ring,
        Star, // with four points
        Dome  // thin, and thicker at its rim
    };
    Form form = Form::Shard;
    int burst = 0;                     // how many at once, when it begins
    float rate = 0;                    // how many a second after that
    float duration = 0;                // for how long; 0: until emission ends
    float delay = 0;                   // before all that
    Vec2 life{0.3f, 0.5f};             // seconds, from and to, as every pair here
    Vec2 speed{0};                     // at first
    float spread = 180;                // how far from upwards they may begin to fly, in degrees
    float radius = 0;                  // how far from the middle they begin, along the ground
    Vec3 gravity{0};                   // units a second, a second
    float drag = 0;                    // the share of its speed that it loses in a short second
    std::vector<float> size;           // half a particle's width, evenly over its life
    float varies = 0;                  // the share by which sizes differ
    float stretch = 0;                 // seconds of its flight that a shard covers
    float turning = 0;                 // degrees a second, either way
    std::vector<Color> colors{kWhite}; // evenly over its life
    float shine = 0;                   // 1: light that is added to what is behind, 0: paint
    bool isFlat = false;               // on the ground, not facing the camera
    bool follows = false;              // goes where its object goes, once it flies

    // All of these also for the emitters below it.
    void Play(); // again from the start, with what still flies
    void Pause();
    void Resume();
    void Clear();
    void SetEmission(bool on);

    bool IsPaused() const { return m_isPaused; }
    bool IsEmitting() const; // now, or when its delay is over
    std::size_t Count() const { return m_particles.size(); }
    bool IsAlive() const; // it or one below it emits, or something still flies

    // As they are to be drawn now.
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
    static std::uint32_t Changes(); // another number whenever something flies

protected:
    void LateUpdate() override;
    void Enabled() override;
    void Disabled() override;

private:
    struct Particle
    {
        Vec3 from, speed; // in the world, or beside its object if it follows
        float born, life, size, turn, turning;
    };
    void Emit(float when);
    void EmitUntil(float when);
    Seen Look(const Particle& particle) const;
    template <class Do>
    void WithAllBelow(const Do& what);

    std::vector<Particle> m_particles;
    float m_time = 0;  // since it began
    float m_due = 0;   // parts of the next particle
    int m_emitted = 0; // since ever
    bool m_hasBurst = false, m_isPaused = false, m_emits = true;
};

// A band that something leaves where it flew: an arrow, the edge of a blade.
class Trail : public Component, public Listed<Trail>
{
    COMPONENT(Trail)

    Vec3 from{0}, to{0, 0.2f, 0};                           // the edge that leaves it, in the object's frame
    float life = 0.25f;                                     // of each piece
    std::vector<Color> colors{kWhite, kWhite.WithAlpha(0)}; // from the object backwards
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
    const std::vector<Edge>& Edges() const { return m_edges; } // the newest last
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
