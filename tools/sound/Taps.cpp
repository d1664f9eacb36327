/*
 * Fills a list with the short sounds of the interface, each a name, a length, a level and a
 * function that lays notes on a Track. Nothing sounds while the list is built; the functions run
 * when they are handed a track. Times are seconds from the start of the sound, and notes that
 * overlap are summed. These sounds leave repeats at false, and in such a track Put drops what
 * passes the end, so a length must cover the last note and as much echo as should be heard. Echo,
 * where used, follows all notes.
 */
#include "Sounds.h"

#include <cmath>
#include <initializer_list>
#include <string>
#include <tuple>

// What the interface lets hear: wood, strings and small bells, short and never shrill.
namespace sounds
{

void AddTaps(std::vector<Sound>& all)
{
    // Track::Finish takes the level of a track that doesn't repeat as its highest peak. The
    // volumes within one sound therefore only weigh its notes against each other.
    const auto add = [&all](const char* name, double seconds, float level, std::function<void(Track&)> play) {
        all.push_back({name, seconds, std::move(play), level});
    };
    // At 0.12 s the fade in Finish takes the last quarter, 0.03 s, which is just where the pluck
    // of 0.09 s ends.
    add("ui_tap", 0.12, 0.45f, [](Track& track) {
        track.Drum(0, {.hz = 420, .seconds = 0.07f, .attack = 0.001f, .tone = 0.35f});
        track.Pluck(0, {.hz = 880, .seconds = 0.09f, .volume = 0.25f, .tone = 0.3f});
    });
    // The second pluck starts at 0.06 and lasts 0.38 s, so it ends at 0.44, just inside the length
    // of 0.45.
    add("ui_main", 0.45, 0.5f, [](Track& track) {
        track.Drum(0, {.hz = 330, .seconds = 0.08f, .attack = 0.001f, .tone = 0.3f});
        track.Pluck(0.005, {.hz = 587, .seconds = 0.4f, .volume = 0.5f, .tone = 0.4f});
        track.Pluck(0.06, {.hz = 880, .seconds = 0.38f, .volume = 0.5f, .tone = 0.4f});
    });
    add("ui_back", 0.14, 0.4f,
        [](Track& track) { track.Drum(0, {.hz = 300, .seconds = 0.1f, .attack = 0.001f, .bend = 0.8f, .tone = 0.25f}); });
    add("ui_switch", 0.12, 0.4f, [](Track& track) {
        track.Drum(0, {.hz = 520, .seconds = 0.05f, .attack = 0.001f, .tone = 0.5f});
        track.Drum(0.045, {.hz = 390, .seconds = 0.06f, .attack = 0.001f, .tone = 0.5f});
    });
    // Noise multiplies its pitch by bend over the note, so this hiss climbs from 1500 to 3000 Hz
    // in 0.2 s.
    add("ui_tip", 0.25, 0.3f,
        [](Track& track) { track.Noise(0, {.hz = 1500, .seconds = 0.2f, .attack = 0.05f, .bend = 2, .tone = 0.6f}, 1.2f); });
    add("ui_notice", 0.9, 0.5f, [](Track& track) {
        track.Bell(0, {.hz = 659, .seconds = 0.7f, .tone = 0.3f});
        track.Bell(0.12, {.hz = 880, .seconds = 0.75f, .tone = 0.3f});
        track.Echo(0.5f, 0.25f);
    });
    add("ui_coins", 0.8, 0.5f, [](Track& track) {
        // The coins start 0.045 s apart, each with a random delay on top. The delay is scaled by
        // 0.03, less than the spacing, so that they scatter but don't bunch up.
        for (int i = 0; i < 9; ++i)
            track.Bell(i * 0.045 + track.Chance() * 0.03, {.hz = 1900 + 1100 * track.Chance(),
                                                           .seconds = 0.18f + 0.2f * track.Chance(),
                                                           .volume = 0.5f + 0.5f * track.Chance(),
                                                           .attack = 0.002f,
                                                           .tone = 0.5f});
    });
    // Lifting bends the noise upwards, from 500 to 1100 Hz; ui_drop bends it downwards, from 700
    // to 350.
    add("ui_lift", 0.25, 0.45f, [](Track& track) {
        track.Noise(0, {.hz = 500, .seconds = 0.2f, .attack = 0.03f, .bend = 2.2f, .tone = 0.5f});
        track.Pluck(0, {.hz = 392, .seconds = 0.2f, .volume = 0.5f, .tone = 0.3f});
    });
    add("ui_drop", 0.3, 0.55f, [](Track& track) {
        track.Drum(0, {.hz = 110, .seconds = 0.25f, .attack = 0.002f, .tone = 0.5f});
        track.Noise(0, {.hz = 700, .seconds = 0.12f, .volume = 0.5f, .attack = 0.002f, .bend = 0.5f});
    });
    add("energy_cell", 0.35, 0.3f, [](Track& track) { track.Bell(0, {.hz = 523, .seconds = 0.3f, .tone = 0.2f}); });
    add("energy_full", 0.8, 0.45f, [](Track& track) {
        int i = 0;
        // The bells start at 0, 0.07 and 0.14 s; the last ends at 0.74 of 0.8.
        for (const float hz : {523.0f, 659.0f, 784.0f}) track.Bell(0.07 * i++, {.hz = hz, .seconds = 0.6f, .tone = 0.25f});
    });
    add("ability_ready", 0.7, 0.45f, [](Track& track) { // two bells
        track.Bell(0, {.hz = 988, .seconds = 0.5f, .tone = 0.35f});
        track.Bell(0.11, {.hz = 1319, .seconds = 0.55f, .tone = 0.35f});
    });
    add("ability_spend", 0.5, 0.6f, [](Track& track) {
        track.Noise(0, {.hz = 300, .seconds = 0.4f, .attack = 0.08f, .bend = 5, .tone = 0.8f}, 1.2f);
        track.Drum(0, {.hz = 130, .seconds = 0.3f, .attack = 0.002f, .tone = 0.4f});
        track.Bell(0.05, {.hz = 784, .seconds = 0.4f, .volume = 0.4f});
    });
    add("level_up", 1.8, 0.65f, [](Track& track) {
        int i = 0;
        for (const float hz : {392.0f, 494.0f, 587.0f, 784.0f}) {
            // Pluck and bell share one start, so i may only be raised in the second call. The last
            // pair starts at 0.27 s and the pluck ends at 1.27, which leaves about half a second
            // for the echo.
            track.Pluck(0.09 * i, {.hz = hz, .seconds = 1.0f, .tone = 0.5f});
            track.Bell(0.09 * i++, {.hz = hz * 2, .seconds = 0.9f, .volume = 0.35f, .tone = 0.3f});
        }
        track.Echo(0.9f, 0.35f);
    });
    add("hero_arrives", 3.0, 0.75f, [](Track& track) {
        // Only the first element spells out its type, which settles that of the list; the ones in
        // bare braces are converted to it. The first two horns last 0.5 s but start 0.22 s apart,
        // so they run into each other, and the third is held under the chord that starts with it
        // at 0.44.
        for (const auto& [at, hz] : {std::pair(0.0, 294.0f), {0.22, 440.0f}, {0.44, 587.0f}})
            track.Horn(at, {.hz = hz, .seconds = at < 0.4 ? 0.5f : 1.7f, .tone = 0.4f});
        for (const float hz : {147.0f, 220.0f, 370.0f})
            track.Bow(0.44, {.hz = hz, .seconds = 1.9f, .volume = 0.5f, .attack = 0.2f});
        track.Drum(0.44, {.hz = 70, .seconds = 0.8f, .tone = 0.4f});
        track.Echo(1.4f, 0.4f);
    });
    add("relic_arrives", 2.4, 0.65f, [](Track& track) {
        // A factor of 1.1225 is a whole tone, and six of them make an octave: the bells climb from
        // 587 to about 1174 Hz.
        for (int i = 0; i < 7; ++i)
            track.Bell(i * 0.08,
                       {.hz = 587 * std::pow(1.1225f, static_cast<float>(i)), .seconds = 1.1f, .volume = 0.5f, .tone = 0.4f});
        track.Bow(0.1, {.hz = 294, .seconds = 2, .volume = 0.7f, .attack = 0.4f});
        track.Echo(1.4f, 0.4f);
    });
    add("victory", 4.0, 0.8f, [](Track& track) {
        // Each horn lasts 0.02 to 0.03 s longer than the time to the next start, for instance 0.22
        // s against 0.2. That covers the fade of 0.02 s which Fill puts at the end of a note, so
        // the melody has no holes.
        for (const auto& [at, hz, seconds] : {std::tuple(0.0, 294.0f, 0.22f),
                                              {0.2, 294.0f, 0.2f},
                                              {0.38, 440.0f, 0.45f},
                                              {0.8, 392.0f, 0.25f},
                                              {1.02, 587.0f, 1.9f}})
            for (const float part : {1.0f, 0.749f})
                track.Horn(at, {.hz = hz * part, .seconds = seconds, .volume = part, .attack = 0.01f, .tone = 0.5f});
        // The first three beats fall on horn notes; the last two come while the final one is held.
        for (const double at : {0.0, 0.38, 1.02, 1.35, 1.5})
            track.Drum(at, {.hz = 75, .seconds = 0.7f, .volume = 0.9f, .tone = 0.5f});
        for (const float hz : {147.0f, 220.0f, 294.0f, 370.0f}) track.Bow(1.02, {.hz = hz, .seconds = 2.4f, .volume = 0.45f});
        track.Echo(1.6f, 0.4f);
    });
    add("defeat", 3.6, 0.52f, [](Track& track) {
        // Notes of 0.7 s every 0.45 s overlap; only the last, at 1.35, is held for 1.9 s. Without
        // the upper copies, 220 to 147 Hz would hardly be heard on a phone; four times that is 880
        // to 588 Hz.
        for (const auto& [at, hz] : {std::pair(0.0, 220.0f), {0.45, 196.0f}, {0.9, 175.0f}, {1.35, 147.0f}})
            for (const float part : {1.0f, 4.0f}) // two octaves higher, softly
                track.Bow(at, {.hz = hz * part,
                               .seconds = at > 1.2 ? 1.9f : 0.7f,
                               .volume = part > 1 ? 0.45f : 1,
                               .attack = 0.1f,
                               .tone = 0.4f});
        track.Drum(1.35, {.hz = 60, .seconds = 1.2f, .volume = 0.8f, .tone = 0.2f});
        track.Echo(1.6f, 0.4f);
    });
    add("star", 0.9, 0.55f, [](Track& track) {
        track.Drum(0, {.hz = 140, .seconds = 0.2f, .volume = 0.6f, .tone = 0.5f});
        for (const float hz : {784.0f, 1175.0f, 1568.0f})
            track.Bell(0.01, {.hz = hz, .seconds = 0.8f, .volume = 0.5f, .tone = 0.4f});
    });
    add("chest", 1.2, 0.6f, [](Track& track) {
        track.Drum(0, {.hz = 180, .seconds = 0.15f, .tone = 0.9f});
        track.Noise(0.08, {.hz = 350, .seconds = 0.3f, .volume = 0.6f, .attack = 0.05f, .bend = 1.8f}, 0.3f);
        // The bells start from 0.3 to 0.6 s, when the noise is nearly over, and the last ends at
        // 1.1 of 1.2.
        for (int i = 0; i < 6; ++i)
            track.Bell(0.3 + i * 0.06, {.hz = 1200 + 900 * track.Chance(), .seconds = 0.5f, .volume = 0.4f, .tone = 0.4f});
    });
    add("chest_trembles", 0.8, 0.55f, [](Track& track) { // wood on stone, faster and faster, and a breath held
        double at = 0;
        for (int i = 0; i < 9; ++i) {
            track.Drum(at, {.hz = 150 + 14 * static_cast<float>(i),
                            .seconds = 0.09f,
                            .volume = 0.4f + 0.06f * static_cast<float>(i),
                            .tone = 0.5f});
            // The gap shrinks from 0.085 s to 0.057 before the ninth knock, which starts at 0.568.
            // Past 21 knocks it would turn negative and the knocks would run backwards in time.
            at += 0.085 - 0.004 * i;
        }
        track.Noise(0.1, {.hz = 240, .seconds = 0.55f, .volume = 0.5f, .attack = 0.45f, .bend = 5, .tone = 0.6f}, 0.8f);
    });
    add("chest_turns", 0.6, 0.4f, [](Track& track) { // a disc of stone
        track.Noise(0, {.hz = 130, .seconds = 0.5f, .attack = 0.15f, .bend = 1.4f, .tone = 0.3f}, 1.4f);
        // The same movement as the noise at 130 Hz but much higher, so that a phone has something
        // to play. The drum at 0.48 marks the stop, just before both noises end at 0.5.
        track.Noise(0, {.hz = 1000, .seconds = 0.5f, .volume = 0.42f, .attack = 0.15f, .bend = 1.4f, .tone = 0.3f}, 0.8f);
        track.Drum(0.48, {.hz = 120, .seconds = 0.1f, .volume = 0.6f, .tone = 0.3f});
    });
    // Each thing that flies out of a chest sounds a little higher than the last.
    constexpr float kScale[] = {523, 587, 659, 784, 880, 1047, 1175, 1319, 1568, 1760};
    // The names run from chest_item_1 to chest_item_10, one for each entry of the scale. Sound
    // keeps its name as a std::string, so the temporary text need only last for the call. The
    // pitch is captured by value because the function outlives the loop.
    for (std::size_t i = 0; i < std::size(kScale); ++i)
        add(("chest_item_" + std::to_string(i + 1)).c_str(), 0.6, 0.5f, [hz = kScale[i]](Track& track) {
            track.Drum(0, {.hz = 300, .seconds = 0.06f, .volume = 0.5f, .tone = 0.4f});
            track.Pluck(0, {.hz = hz, .seconds = 0.4f, .volume = 0.6f, .tone = 0.5f});
            track.Bell(0.01, {.hz = hz * 2, .seconds = 0.5f, .volume = 0.5f, .tone = 0.3f});
        });
    add("begin", 1.6, 0.7f, [](Track& track) {
        track.Horn(0, {.hz = 196, .seconds = 0.35f, .tone = 0.45f});
        track.Horn(0.3, {.hz = 294, .seconds = 1.0f, .tone = 0.5f});
        track.Drum(0.3, {.hz = 70, .seconds = 0.7f, .tone = 0.5f});
        track.Echo(1, 0.35f);
    });
}

} // namespace sounds
