#include "Sounds.h"

#include <array>
#include <cmath>
#include <string_view>

// Short pieces for a lute, a flute, strings and drums, written as they are played.
namespace sounds
{
namespace
{
// A tune: steps of the scale from its root, each followed by how many beats it lasts; "." is a rest.
struct Step
{
    int step;
    float beats;
    bool isRest = false;
};
std::vector<Step> Read(std::string_view tune)
{
    std::vector<Step> steps;
    for (std::size_t at = 0; at < tune.size();) {
        const std::size_t end = std::min(tune.find(' ', at), tune.size());
        const std::string word(tune.substr(at, end - at));
        at = end + 1;
        if (word.empty()) continue;
        const std::size_t colon = word.find(':');
        steps.push_back({word[0] == '.' ? 0 : std::stoi(word),
                         colon == std::string::npos ? 1 : std::stof(word.substr(colon + 1)), word[0] == '.'});
    }
    return steps;
}

struct Piece
{
    float beat;               // seconds
    float root;               // of the scale, in Hz
    std::array<int, 7> scale; // in half tones
    int beatsInBar;
    std::string_view chords; // the lowest step of each, one a bar
    std::string_view tune, answer;
    bool hasDrums = false, hasHorn = false, isPressing = false;

    int Bars() const { return static_cast<int>(Read(chords).size()); }
    double Seconds() const { return Bars() * beatsInBar * static_cast<double>(beat); }
    float Hz(int step) const
    {
        const int octave = step >= 0 ? step / 7 : (step - 6) / 7;
        const int half = scale[static_cast<std::size_t>(step - octave * 7)] + 12 * octave;
        return root * std::pow(2.0f, static_cast<float>(half) / 12);
    }

    void PlayTune(Track& track, std::string_view notes, double from, bool onHorn) const
    {
        double at = from;
        for (const Step& step : Read(notes)) {
            const float seconds = step.beats * beat;
            Note note{.hz = Hz(step.step + 7),
                      .seconds = seconds * 1.08f + 0.05f,
                      .volume = 0.33f,
                      .attack = 0.04f,
                      .side = -0.25f,
                      .tone = 0.3f};
            if (!step.isRest) onHorn ? track.Horn(at, (note.hz /= 2, note)) : track.Flute(at, note);
            at += seconds;
        }
    }

    void Play(Track& track) const
    {
        const double bar = beatsInBar * static_cast<double>(beat);
        const std::vector<Step> lowest = Read(chords);
        for (std::size_t i = 0; i < lowest.size(); ++i) {
            const double at = static_cast<double>(i) * bar;
            const int chord = lowest[i].step;
            track.Bow(at, {.hz = Hz(chord - 7),
                           .seconds = static_cast<float>(bar) + 0.3f,
                           .volume = 0.15f,
                           .attack = 0.25f,
                           .side = 0.3f,
                           .tone = 0.25f});
            track.Bow(at, {.hz = Hz(chord - 7 + 4),
                           .seconds = static_cast<float>(bar) + 0.3f,
                           .volume = 0.16f,
                           .attack = 0.35f,
                           .side = -0.4f,
                           .tone = 0.2f});
            constexpr int kFigure[] = {0, 4, 7, 9, 7, 4, 2, 4};
            for (int half = 0; half < beatsInBar * 2; ++half) { // broken chords
                const float louder = half == 0 ? 1.3f : half % 2 == 0 ? 1.0f : 0.7f;
                const int step = chord + kFigure[half % 8] - (isPressing ? 7 : 0);
                track.Pluck(at + half * beat / 2 + 0.008 * track.Chance(), {.hz = Hz(step),
                                                                            .seconds = isPressing ? 0.35f : 1.3f,
                                                                            .volume = 0.3f * louder,
                                                                            .side = 0.45f,
                                                                            .tone = isPressing ? 0.5f : 0.32f});
            }
            if (hasDrums)
                for (int half = 0; half < beatsInBar * 2; ++half) {
                    const bool isHeavy = half == 0 || half == 3 || half == beatsInBar;
                    if (!isHeavy && (!isPressing || half % 2)) continue;
                    track.Drum(at + half * beat / 2, {.hz = isHeavy ? 68.0f : 110.0f,
                                                      .seconds = 0.5f,
                                                      .volume = isHeavy ? 0.55f : 0.22f,
                                                      .attack = 0.003f,
                                                      .tone = 0.3f});
                }
        }
        const double half = Seconds() / 2;
        PlayTune(track, tune, 0, false);
        PlayTune(track, answer, half, hasHorn);
        track.Echo(1.7f, 0.3f);
    }
};

constexpr std::array<int, 7> kMajor{0, 2, 4, 5, 7, 9, 11}, kDorian{0, 2, 3, 5, 7, 9, 10}, kMinor{0, 2, 3, 5, 7, 8, 10};

// Home: unhurried, a tune that one could hum.
constexpr Piece kCity{.beat = 0.66f,
                      .root = 146.8f,
                      .scale = kMajor,
                      .beatsInBar = 4,
                      .chords = "0 5 3 4 0 2 3 4 5 3 0 4 3 4 0 0",
                      .tune = "4:1.5 5:0.5 4 2 0:2 2 4 5:1.5 4:0.5 3 5 4:3 . 4:1.5 5:0.5 7 6 6:2 4:2 5 4 3 2 1:3 .",
                      .answer = "7:2 6 5 5:1.5 6:0.5 5 3 4:2 2 4 1:3 . 3 4 5 7 6:1.5 5:0.5 4 1 0:4 .:4"};
// The same streets under snow: fewer steps.
constexpr Piece kWinter{.beat = 0.62f,
                        .root = 146.8f,
                        .scale = kDorian,
                        .beatsInBar = 3,
                        .chords = "0 0 3 3 5 5 4 4 0 2 3 3 5 4 0 0",
                        .tune = "4:2 5 4:2 2 0:3 1:2 2 3:2 4 2:2 1 0:3 1:3",
                        .answer = "7:2 6 5:2 4 5:3 4:2 3 2:2 3 4:2 1 0:3 .:3"};
// A feast, to dance to.
constexpr Piece kFeast{.beat = 0.34f,
                       .root = 164.8f,
                       .scale = kMajor,
                       .beatsInBar = 3,
                       .chords = "0 0 4 4 3 3 4 0 0 5 3 4 0 3 4 0",
                       .tune = "0 2 4 4:2 5 4 2 4 2:3 1 3 5 5:2 6 5 3 1 2:3",
                       .answer = "4 5 6 7:2 6 5 4 5 4:3 3 4 5 4:2 2 1 2 1 0:3",
                       .hasDrums = true};
// The road: lighter steps, a little older.
constexpr Piece kMeadows{.beat = 0.5f,
                         .root = 164.8f,
                         .scale = kDorian,
                         .beatsInBar = 3,
                         .chords = "0 0 6 6 0 0 4 4 2 2 6 6 0 4 0 0",
                         .tune = "0 2 4 4:2 3 6 5 4 3:3 4 5 4 2:2 0 1:2 . 4:2 .",
                         .answer = "4 5 6 7:2 6 5 4 3 6:3 4:2 2 3 2 1 0:3 .:3",
                         .hasDrums = true};
// Before the fight: quiet and tense.
constexpr Piece kDeploy{.beat = 0.6f,
                        .root = 130.8f,
                        .scale = kMinor,
                        .beatsInBar = 4,
                        .chords = "0 0 5 5 3 3 4 4",
                        .tune = ".:4 4:3 3 5:4 .:4",
                        .answer = "3:3 2 3:4 4:3 5 4:4",
                        .hasDrums = true};
// The fight: drums and running strings; the horn answers the flute.
constexpr Piece kBattle{.beat = 0.44f,
                        .root = 146.8f,
                        .scale = kMinor,
                        .beatsInBar = 4,
                        .chords = "0 0 5 6 0 0 3 4 5 5 6 6 0 5 6 0",
                        .tune = "4:3 3 4:2 2:2 5:3 4 3:2 6:2 7:3 6 4:2 2:2 3:3 2 1:4",
                        .answer = "5:2 7:2 5:3 4 6:2 8:2 6:3 . 4:2 7:2 5:2 3:2 6:2 3:2 4:4",
                        .hasDrums = true,
                        .hasHorn = true,
                        .isPressing = true};
} // namespace

void AddMusic(std::vector<Sound>& all)
{
    const auto add = [&all](const char* name, const Piece& piece) {
        all.push_back({name, piece.Seconds(), [&piece](Track& track) { piece.Play(track); }, 0.13f, true, true});
    };
    add("music_city", kCity);
    add("music_winter", kWinter);
    add("music_feast", kFeast);
    add("music_meadows", kMeadows);
    add("music_deploy", kDeploy);
    add("music_battle", kBattle);
}

std::vector<Sound> All()
{
    std::vector<Sound> all;
    AddMusic(all); // the longest first: they are made side by side
    AddPlaces(all);
    AddTaps(all);
    AddBattle(all);
    AddArmies(all);
    return all;
}

Track Make(const Sound& sound)
{
    unsigned seed = 1;
    for (const char letter : sound.name) seed = seed * 31 + static_cast<unsigned char>(letter);
    Track track(sound.seconds, sound.repeats, seed);
    sound.play(track);
    track.Finish(sound.level);
    return track;
}

} // namespace sounds
