#pragma once

#include <cstddef>
#include <string>
#include <vector>

// Sounds out of nothing: strings, flutes, bells, drums, voices and noise, put onto a track at their time.
//     Track track(0.8);
//     track.Pluck(0, {.hz = 440, .seconds = 0.6f});
//     track.Echo(0.3f, 0.2f);
namespace sounds
{

inline constexpr int kRate = 32000;

struct Note
{
    float hz = 440;
    float seconds = 0.5f;
    float volume = 1;
    float attack = 0.005f;
    float bend = 1;   // of the pitch, to its end
    float side = 0;   // -1 left, 1 right
    float tone = 0.5; // 0 dark to 1 bright
};

class Track
{
public:
    // One that repeats has no ends: what sounds over its end goes on at its start.
    explicit Track(double seconds, bool repeats = false, unsigned seed = 1);

    void Flute(double at, const Note& note);
    void Pluck(double at, const Note& note); // a string
    void Bow(double at, const Note& note);   // strings together, soft
    void Horn(double at, const Note& note);
    void Bell(double at, const Note& note);
    void Drum(double at, const Note& note);
    void Voice(double at, const Note& note);                  // "ah"
    void Noise(double at, const Note& note, float width = 1); // round a pitch, as many octaves wide
    void Echo(float seconds, float share);

    float Chance() { return static_cast<float>((m_seed = m_seed * 1664525u + 1013904223u) >> 8) / 16777216.0f; }
    double Seconds() const { return static_cast<double>(m_left.size()) / kRate; }

    // Without ends that click, as loud as asked: the peak of a sound, the average of one that repeats.
    void Finish(float level);
    bool Save(const std::string& file, bool stereo) const;
    const std::vector<float>& Left() const { return m_left; }

private:
    void Put(double at, std::size_t sample, const Note& note, float value);
    template <class Wave>
    void Fill(double at, const Note& note, Wave wave);
    void Partials(double at, const Note& note, const std::vector<std::pair<float, float>>& partials, float fade);

    std::vector<float> m_left, m_right;
    bool m_repeats;
    unsigned m_seed;
};

} // namespace sounds
