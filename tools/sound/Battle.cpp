#include "Sounds.h"

#include <cmath>
#include <initializer_list>

// Blows are short wood and steel, magic is struck glass, healing two notes that rise, a stun a gong that falls. The deep drum
// belongs to the enemy's abilities alone.
namespace sounds
{
namespace
{
void Steel(Track& track, double at, float hz, float volume, float seconds = 0.3f)
{
    for (const float part : {1.0f, 1.51f, 2.29f, 3.14f})
        track.Bell(
            at, {.hz = hz * part, .seconds = seconds / part, .volume = volume * 0.5f / part, .attack = 0.001f, .tone = 0.8f});
    track.Noise(at, {.hz = hz * 2.2f, .seconds = 0.05f, .volume = volume * 0.5f, .attack = 0.001f});
}
void Wood(Track& track, double at, float hz, float volume)
{
    track.Drum(at, {.hz = hz, .seconds = 0.12f, .volume = volume, .attack = 0.001f, .tone = 0.8f});
}
void Glass(Track& track, double at, float hz, float volume)
{
    for (const float part : {1.0f, 1.34f, 1.87f, 2.41f})
        track.Bell(at + 0.012 * part,
                   {.hz = hz * part, .seconds = 0.55f / part, .volume = volume / part, .attack = 0.001f, .tone = 0.2f});
}
void Whoosh(Track& track, double at, float hz, float bend, float seconds, float volume)
{
    track.Noise(at, {.hz = hz, .seconds = seconds, .volume = volume, .attack = seconds * 0.35f, .bend = bend, .tone = 0.7f});
}
} // namespace

void AddBattle(std::vector<Sound>& all)
{
    const auto add = [&all](const char* name, double seconds, float level, std::function<void(Track&)> play) {
        all.push_back({name, seconds, std::move(play), level});
    };
    add("battle_steel_01", 0.45, 0.75f, [](Track& track) {
        Wood(track, 0, 170, 0.7f);
        Steel(track, 0.005, 780, 0.9f, 0.4f);
    });
    add("battle_steel_small_01", 0.25, 0.6f, [](Track& track) {
        Wood(track, 0, 260, 0.6f);
        Steel(track, 0.004, 1050, 0.6f, 0.2f);
    });
    add("battle_axe", 0.6, 0.85f, [](Track& track) {
        Whoosh(track, 0, 350, 2, 0.16f, 0.8f);
        Wood(track, 0.14, 95, 1.2f);
        Steel(track, 0.145, 560, 0.8f, 0.4f);
    });
    add("battle_slam", 0.9, 0.9f, [](Track& track) {
        track.Drum(0, {.hz = 62, .seconds = 0.7f, .attack = 0.002f, .tone = 0.7f});
        track.Noise(0, {.hz = 420, .seconds = 0.45f, .volume = 0.7f, .attack = 0.003f, .bend = 0.4f}, 1.4f);
    });
    add("battle_thud", 0.22, 0.6f, [](Track& track) {
        Wood(track, 0, 145, 0.9f);
        track.Noise(0, {.hz = 600, .seconds = 0.08f, .volume = 0.5f, .attack = 0.001f, .bend = 0.5f});
    });
    add("battle_bow_01", 0.4, 0.6f, [](Track& track) {
        track.Pluck(0, {.hz = 165, .seconds = 0.18f, .volume = 0.8f, .tone = 0.5f});
        Whoosh(track, 0.02, 1800, 0.6f, 0.3f, 0.9f);
    });
    add("battle_bow_small_01", 0.25, 0.5f, [](Track& track) {
        track.Pluck(0, {.hz = 220, .seconds = 0.12f, .volume = 0.6f, .tone = 0.5f});
        Whoosh(track, 0.01, 2200, 0.6f, 0.2f, 0.7f);
    });
    add("battle_ballista", 0.7, 0.8f, [](Track& track) {
        Wood(track, 0, 120, 1);
        track.Pluck(0, {.hz = 82, .seconds = 0.4f, .tone = 0.6f});
        Whoosh(track, 0.03, 900, 0.5f, 0.5f, 1);
    });
    add("battle_throw", 0.4, 0.6f, [](Track& track) { Whoosh(track, 0, 500, 1.8f, 0.36f, 1); });
    add("battle_glass", 0.7, 0.6f, [](Track& track) { Glass(track, 0, 1250, 0.8f); });
    add("battle_fire", 1.1, 0.7f, [](Track& track) {
        Whoosh(track, 0, 260, 2.2f, 0.5f, 1);
        for (int i = 0; i < 14; ++i)
            track.Noise(
                0.2 + track.Chance() * 0.7,
                {.hz = 1200 + 1500 * track.Chance(), .seconds = 0.03f, .volume = 0.7f * track.Chance(), .attack = 0.001f});
        track.Noise(0.15, {.hz = 340, .seconds = 0.9f, .volume = 0.6f, .attack = 0.1f}, 1.5f);
    });
    add("battle_thunder", 1.8, 0.85f, [](Track& track) {
        track.Noise(0, {.hz = 2400, .seconds = 0.14f, .volume = 0.8f, .attack = 0.001f, .bend = 0.4f}, 1.5f);
        for (int i = 0; i < 6; ++i)
            track.Noise(0.04 + i * 0.13 + track.Chance() * 0.08,
                        {.hz = 150 + 120 * track.Chance(),
                         .seconds = 0.7f,
                         .volume = 1.3f - 0.18f * static_cast<float>(i),
                         .attack = 0.02f,
                         .bend = 0.6f},
                        1.5f);
        track.Echo(1, 0.3f);
    });
    add("battle_hail", 1.2, 0.6f, [](Track& track) {
        for (int i = 0; i < 26; ++i)
            Glass(track, track.Chance() * 0.9, 1500 + 1600 * track.Chance(), 0.15f + 0.3f * track.Chance());
    });
    add("battle_heal", 1.1, 0.55f, [](Track& track) { // two notes that rise
        track.Flute(0, {.hz = 523, .seconds = 0.32f, .attack = 0.03f, .tone = 0.3f});
        track.Flute(0.24, {.hz = 784, .seconds = 0.7f, .attack = 0.03f, .tone = 0.3f});
        track.Bell(0.24, {.hz = 1568, .seconds = 0.6f, .volume = 0.2f, .tone = 0.2f});
        track.Echo(0.9f, 0.4f);
    });
    add("battle_shield", 1.0, 0.6f, [](Track& track) { // a hum
        for (const float hz : {147.0f, 220.0f, 294.5f})
            track.Bow(0, {.hz = hz, .seconds = 0.95f, .volume = 0.7f, .attack = 0.12f, .tone = 0.6f});
        Steel(track, 0, 600, 0.2f);
    });
    add("battle_shield_crack", 0.6, 0.7f, [](Track& track) {
        Wood(track, 0, 210, 0.9f);
        for (int i = 0; i < 7; ++i) Glass(track, 0.01 + i * 0.02, 1100 + 700 * track.Chance(), 0.35f);
    });
    add("battle_stun", 1.6, 0.65f, [](Track& track) { // a gong that falls
        for (const float part : {1.0f, 1.48f, 2.07f, 2.9f})
            track.Bell(0, {.hz = 196 * part, .seconds = 1.5f, .volume = 0.7f / part, .bend = 0.72f, .tone = 0.6f});
    });
    add("battle_bell", 1.3, 0.6f, [](Track& track) {
        track.Bell(0, {.hz = 440, .seconds = 1.2f, .tone = 0.6f});
        track.Bell(0.002, {.hz = 663, .seconds = 0.9f, .volume = 0.4f, .tone = 0.4f});
    });
    add("battle_whisper", 0.9, 0.45f, [](Track& track) {
        for (int i = 0; i < 5; ++i)
            track.Noise(i * 0.13,
                        {.hz = 1700 + 1300 * track.Chance(), .seconds = 0.22f, .attack = 0.05f, .bend = 0.8f, .tone = 0.6f},
                        0.7f);
        track.Echo(0.7f, 0.5f);
    });
    add("battle_horn", 1.7, 0.75f, [](Track& track) {
        track.Horn(0, {.hz = 147, .seconds = 1.4f, .attack = 0.03f, .bend = 1.01f, .tone = 0.5f});
        track.Horn(0, {.hz = 220, .seconds = 1.3f, .volume = 0.5f, .tone = 0.4f});
        track.Echo(1.1f, 0.35f);
    });
    add("battle_shout", 0.6, 0.6f, [](Track& track) {
        for (const float hz : {147.0f, 156.0f, 196.0f})
            track.Voice(track.Chance() * 0.03, {.hz = hz, .seconds = 0.42f, .attack = 0.03f, .bend = 0.82f});
        track.Echo(0.5f, 0.3f);
    });
    add("battle_horse", 0.9, 0.7f, [](Track& track) {
        for (const double at : {0.0, 0.11, 0.2, 0.38, 0.49, 0.58}) Wood(track, at, 130 + 30 * track.Chance(), 0.8f);
        Whoosh(track, 0.1, 420, 1.8f, 0.7f, 0.5f);
    });
    add("battle_drum", 1.3, 0.95f, [](Track& track) {
        track.Drum(0, {.hz = 52, .seconds = 1.1f, .attack = 0.002f, .tone = 0.35f});
        track.Drum(0, {.hz = 104, .seconds = 0.5f, .volume = 0.4f, .tone = 0.2f});
        track.Noise(0.04, {.hz = 1100, .seconds = 0.3f, .volume = 0.4f, .attack = 0.03f, .tone = 0.4f}); // its skin rattles
        track.Echo(0.9f, 0.3f);
    });
    add("footstep", 0.16, 0.35f, [](Track& track) {
        track.Drum(0, {.hz = 95, .seconds = 0.1f, .attack = 0.003f, .tone = 0.3f});
        track.Noise(0, {.hz = 900, .seconds = 0.07f, .volume = 0.35f, .attack = 0.008f, .bend = 0.6f});
    });
    add("footstep_hooves", 0.25, 0.4f, [](Track& track) {
        Wood(track, 0, 230, 0.8f);
        Wood(track, 0.09, 190, 0.7f);
    });
    add("hero_victory", 1.2, 0.6f, [](Track& track) {
        for (const float hz : {165.0f, 220.0f}) track.Voice(0, {.hz = hz, .seconds = 0.8f, .attack = 0.05f, .bend = 1.12f});
        track.Echo(0.8f, 0.4f);
    });
    add("hero_death", 1.6, 0.65f, [](Track& track) {
        track.Drum(0, {.hz = 80, .seconds = 0.5f, .tone = 0.6f});
        track.Bow(0.05, {.hz = 233, .seconds = 0.6f, .attack = 0.06f});
        track.Bow(0.45, {.hz = 196, .seconds = 1, .attack = 0.1f});
        track.Echo(1, 0.4f);
    });
    add("enemy_death", 0.7, 0.6f, [](Track& track) {
        track.Drum(0, {.hz = 90, .seconds = 0.35f, .tone = 0.7f});
        Wood(track, 0.08, 180, 0.7f);
        track.Noise(0.02, {.hz = 500, .seconds = 0.4f, .volume = 0.5f, .bend = 0.4f});
    });
}

// Names are built from the kind of people, from what happens and from how many they are: one scheme for all.
void AddArmies(std::vector<Sound>& all)
{
    struct Kind
    {
        const char* name;
        float voice, knock; // pitches of their throats and of what they carry
    };
    constexpr Kind kKinds[] = {
        {"infantry", 131, 190}, {"cavalry", 123, 140}, {"archer", 156, 250}, {"tower", 110, 90}, {"troop", 139, 200}};
    constexpr std::pair<const char*, int> kSizes[] = {{"small", 2}, {"medium", 4}, {"large", 7}};
    const auto add = [&](std::string name, double seconds, float level, std::function<void(Track&)> play,
                         bool repeats = false) { all.push_back({std::move(name), seconds, std::move(play), level, repeats}); };
    for (const Kind kind : kKinds) {
        const std::string type = std::string("fx_") + kind.name + "_";
        for (const char* variant : {"get_hit_01", "get_hit_02"}) // dull: the blow itself is heard as well
            add(type + variant, 0.18, 0.4f, [kind](Track& track) {
                Wood(track, 0, kind.knock * (0.7f + 0.2f * track.Chance()), 0.7f);
                track.Noise(0.01, {.hz = 380, .seconds = 0.12f, .volume = 0.4f, .attack = 0.002f, .bend = 0.6f});
            });
        for (const auto& [size, people] : kSizes) {
            // Heads that swim, as long as it lasts.
            add(
                type + "stun_" + size, 2.4, 0.05f,
                [](Track& track) {
                    for (int i = 0; i < 8; ++i)
                        track.Bell(0.3 * i, {.hz = i % 2 ? 988.0f : 880.0f,
                                             .seconds = 0.5f,
                                             .volume = 0.5f,
                                             .attack = 0.06f,
                                             .bend = 0.94f,
                                             .tone = 0.1f});
                    track.Echo(0.6f, 0.4f);
                },
                true);
            for (int variant = 1; variant <= 2; ++variant) {
                const std::string end = std::string("_") + size + "_0" + std::to_string(variant);
                add(type + "die" + end, 0.6, 0.5f, [kind, people](Track& track) {
                    for (int i = 0; i < people; ++i) {
                        const double at = 0.04 * i * track.Chance();
                        Wood(track, at, kind.knock * (0.8f + 0.4f * track.Chance()), 0.6f);
                        track.Noise(at + 0.06, {.hz = 420, .seconds = 0.25f, .volume = 0.5f, .bend = 0.5f});
                    }
                    track.Drum(0.1, {.hz = 85, .seconds = 0.3f, .volume = 0.7f, .tone = 0.4f});
                });
                add(type + "thrown" + end, 0.7, 0.5f, [kind, people](Track& track) {
                    Whoosh(track, 0, 380, 1.9f, 0.5f, 1);
                    for (int i = 0; i < people / 2 + 1; ++i) Wood(track, 0.35 + 0.15 * track.Chance(), kind.knock, 0.4f);
                });
                add(type + "cheer" + end, 1.5, 0.55f, [kind, people](Track& track) {
                    for (int i = 0; i < people + 1; ++i)
                        track.Voice(0.18 * track.Chance(), {.hz = kind.voice * (1 + 0.6f * track.Chance()),
                                                            .seconds = 0.7f + 0.4f * track.Chance(),
                                                            .attack = 0.08f,
                                                            .bend = 1.08f});
                    for (int i = 0; i < people; ++i) Wood(track, 0.15 + 0.18 * i, kind.knock, 0.25f);
                    track.Echo(0.8f, 0.4f);
                });
            }
        }
    }
    for (const Kind kind : {kKinds[0], kKinds[2]})
        for (const auto& [size, people] : kSizes)
            add(
                std::string("fx_") + kind.name + "_troopmove_" + size, 2.4, 0.07f,
                [kind, people](Track& track) {
                    // In step, but not exactly.
                    for (int step = 0; step < 6; ++step)
                        for (int i = 0; i < people * 2; ++i) {
                            const double at = step * 0.4 + 0.05 * track.Chance();
                            track.Drum(at, {.hz = 80 + 60 * track.Chance(),
                                            .seconds = 0.1f,
                                            .volume = 0.6f,
                                            .attack = 0.004f,
                                            .tone = 0.3f});
                            track.Noise(at + 0.03,
                                        {.hz = kind.knock * 7, .seconds = 0.09f, .volume = 0.37f, .attack = 0.01f}); // gravel
                        }
                    for (int i = 0; i < people * 3; ++i) Steel(track, 2.4 * track.Chance(), kind.knock * 9, 0.05f, 0.08f);
                },
                true);
}

} // namespace sounds
