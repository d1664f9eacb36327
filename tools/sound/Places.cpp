/*
 * Adds four looping backgrounds to a list, each as a name, a length, a level and a function that
 * later fills a Track. Notes may start close to the end: in a track that repeats, Track::Put
 * carries what runs over back to the start, so the loop has no gap. In each function Echo comes
 * last, because it works on what the track already holds.
 */
#include "Sounds.h"

#include <cmath>

// Background sounds, which loop. They have few distinct events, so that the repetition isn't noticed.
namespace sounds
{
namespace
{
void Wind(Track& track, float hz, float volume)
{
    // Gusts that overlap; together they never stop.
    const double length = track.Seconds();
    // A gust lasts 4.5 s and a new one starts every 1.5 s, so about three sound at once. In a
    // track of 24 s the last starts at 22.5 and dies away 3 s into the next round.
    for (double at = 0; at < length; at += 1.5)
        track.Noise(at,
                    {.hz = hz * (0.8f + 0.5f * track.Chance()),
                     .seconds = 4.5f,
                     .volume = volume * (0.6f + 0.4f * track.Chance()),
                     .attack = 2,
                     .bend = 0.8f + 0.5f * track.Chance(),
                     .side = track.Chance() * 1.6f - 0.8f,
                     .tone = 1.15f},
                    0.9f);
}
void Bird(Track& track, double at)
{
    const float hz = 2100 + 900 * track.Chance(), side = track.Chance() * 2 - 1;
    const int calls = 2 + static_cast<int>(3 * track.Chance());
    // Calls of 0.1 s start 0.13 s apart, and every second one is 12% higher.
    for (int i = 0; i < calls; ++i)
        track.Flute(at + 0.13 * i, {.hz = hz * (1 + 0.12f * static_cast<float>(i % 2)),
                                    .seconds = 0.1f,
                                    .volume = 0.05f,
                                    .attack = 0.02f,
                                    .side = side,
                                    .tone = 0});
}
} // namespace

void AddPlaces(std::vector<Sound>& all)
{
    const auto add = [&all](const char* name, double seconds, float level, std::function<void(Track&)> play) {
        all.push_back({name, seconds, std::move(play), level, true});
    };
    add("ambience_city", 24, 0.05f, [](Track& track) {
        Wind(track, 330, 0.5f);
        for (const double at : {2.1, 5.7, 9.2, 11.0, 16.4, 20.9}) Bird(track, at);
        for (const double at : {7.4, 7.95, 8.5, 18.2, 18.75}) // a smith, far away
            track.Bell(at, {.hz = 1250, .seconds = 0.35f, .volume = 0.05f, .side = 0.6f});
        track.Echo(1.2f, 0.4f);
    });
    add("ambience_fortune", 16, 0.05f, [](Track& track) {
        // Bows of 6 s start every 4 s, so each new one swells during its attack of 2 s while the
        // one before ends. The last runs from 12 to 18 s and so covers the first 2 s of the loop.
        for (const float hz : {110.0f, 165.0f, 220.7f})
            for (const double at : {0.0, 4.0, 8.0, 12.0})
                track.Bow(at, {.hz = hz, .seconds = 6, .volume = 0.25f, .attack = 2, .tone = 0.2f});
        for (const double at : {1.5, 4.4, 9.1, 13.3})
            track.Bell(at, {.hz = 880 + 500 * track.Chance(), .seconds = 2, .volume = 0.12f, .tone = 0.2f});
        track.Echo(2, 0.5f);
    });
    const auto clatter = [](Track& track, int blows) {
        Wind(track, 260, 0.5f);
        for (int i = 0; i < blows; ++i) {
            const double at = track.Seconds() * track.Chance();
            const float side = track.Chance() * 2 - 1;
            track.Drum(at, {.hz = 130 + 120 * track.Chance(), .seconds = 0.12f, .volume = 0.09f, .side = side, .tone = 0.6f});
            // Every third blow also rings, at the time and side of its drum: 24 blows give 8
            // bells, 90 give 30.
            if (i % 3 == 0)
                track.Bell(at,
                           {.hz = 700 + 600 * track.Chance(), .seconds = 0.2f, .volume = 0.05f, .side = side, .tone = 0.7f});
        }
        track.Echo(1, 0.5f);
    };
    // The capture is a copy, since the stored function can be called after AddPlaces has returned.
    add("ambience_battle_small", 12, 0.04f, [clatter](Track& track) { clatter(track, 24); });
    add("ambience_battle_large", 12, 0.06f, [clatter](Track& track) { clatter(track, 90); });
}

} // namespace sounds
