/*
 * Builds sounds sample by sample in two buffers, left and right, and writes them to a file. Each
 * instrument hands Fill a small function that gives the next value of its wave; Fill shapes it,
 * and Put adds it to both sides, so notes mix in whatever order they are laid. Echo and then
 * Finish work on the whole buffers and belong after the last note; Save comes at the end. Whether
 * a track repeats decides how Put, Echo and Finish treat its ends.
 */
#include "Track.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <numbers>
#include <sndfile.h>

namespace sounds
{
namespace
{
constexpr float kTurn = 2 * std::numbers::pi_v<float>;
constexpr float kHighest = kRate * 0.45f; // what lies above would come back as another pitch

// Negative times count as 0, and parts of a sample are cut off.
std::size_t Samples(double seconds) { return static_cast<std::size_t>(std::max(seconds, 0.0) * kRate); }

// An attack of 0 gives full strength at once and avoids a division by zero.
float Rise(float time, float attack) { return attack > 0 && time < attack ? time / attack : 1; }
// Runs straight down to nothing over the last 0.02 s, so that a note still sounding doesn't end in
// a click.
float Release(float left) { return left < 0.02f ? left / 0.02f : 1; }

// Goes round at a pitch that may bend on its way.
class Turning
{
public:
    // The bend is spread over the note as a root, one factor per sample: a bend of 2 ends an
    // octave higher, 1 leaves the pitch alone. It must be above 0. The phase is counted in turns,
    // not radians.
    Turning(const Note& note, float times = 1, float phase = 0)
        : m_phase(phase), m_step(note.hz * times / kRate), m_bend(std::pow(note.bend, 1 / (note.seconds * kRate)))
    {}
    float operator()(float shiver = 1)
    {
        m_phase += m_step * shiver;
        // Kept within one turn, as a float that grew through a long note would lose its fine
        // steps.
        m_phase -= std::floor(m_phase);
        m_step *= m_bend;
        return std::sin(kTurn * m_phase);
    }

private:
    float m_phase, m_step, m_bend;
};

// Lets through what lies round a pitch.
struct Band
{
    // These two values are the filter's memory, so each stream of noise needs its own Band, called
    // once per sample in order.
    float low = 0, band = 0;
    float operator()(float in, float hz, float narrow)
    {
        // The filter holds only while step * step + 2 * step * narrow stays below 4. The limit on
        // hz keeps step at 0.93 or less, which with a narrow of 1.6 gives about 3.84. A smaller
        // narrow passes a slimmer band.
        const float step = 2 * std::sin(std::numbers::pi_v<float> * std::min(hz, kRate / 6.5f) / kRate);
        low += step * band;
        const float high = in - low - narrow * band;
        band += step * high;
        return band;
    }
};
} // namespace

// The right side takes its size from the left, so m_left must be declared before m_right.
Track::Track(double seconds, bool repeats, unsigned seed)
    : m_left(Samples(seconds)), m_right(m_left.size()), m_repeats(repeats), m_seed(seed * 2654435761u + 12345)
{}

void Track::Put(double at, std::size_t sample, const Note& note, float value)
{
    std::size_t place = Samples(at) + sample;
    if (place >= m_left.size()) {
        if (!m_repeats) return;
        // The end of a note goes on at the start of the loop, and more than once round if it is
        // that long.
        place %= m_left.size();
    }
    // A side above 0 weakens the left, below 0 the right, and the other stays full: 0.6 gives 0.58
    // on the left and 1 on the right. Even at 1 the far side keeps 0.3.
    m_left[place] += value * note.volume * (1 - std::max(note.side, 0.0f) * 0.7f);
    m_right[place] += value * note.volume * (1 + std::min(note.side, 0.0f) * 0.7f);
}

// Calls wave exactly once per sample, in order, even where Put drops the value. The waves rely on
// this, because they move their phase, filters and decay on with each call. They get the time in
// seconds and the share of the note that has passed, from 0 towards 1.
template <class Wave>
void Track::Fill(double at, const Note& note, Wave wave)
{
    const std::size_t count = Samples(note.seconds);
    for (std::size_t i = 0; i < count; ++i) {
        const float time = static_cast<float>(i) / kRate;
        Put(at, i, note, wave(time, time / note.seconds) * Rise(time, note.attack) * Release(note.seconds - time));
    }
}

// Each partial is a multiple of the pitch and its strength; higher ones die away sooner.
void Track::Partials(double at, const Note& note, const std::vector<std::pair<float, float>>& partials, float fade)
{
    for (const auto& [times, strength] : partials) {
        if (note.hz * times > kHighest) continue;
        Turning wave(note, times);
        // The factor for one sample, so that the whole note falls by exp(-fade * (0.5 + 0.5 *
        // times)). With the 4.5 of Bell, the partial at 1 ends near 0.011 and the one at 5.4 below
        // a millionth.
        const float stay = std::exp(-fade * (0.5f + 0.5f * times) / (note.seconds * kRate));
        float left = strength;
        Fill(at, note, [&](float, float) { return wave() * (left *= stay); });
    }
}

void Track::Flute(double at, const Note& note)
{
    float phase = 0;
    Band breath;
    Fill(at, note, [&](float time, float share) {
        // A vibrato of 0.4% at 5.2 Hz, which grows in over the first third of a second.
        const float shiver = 1 + 0.004f * std::min(time * 3, 1.0f) * std::sin(kTurn * 5.2f * time);
        phase += note.hz * shiver / kRate;
        phase -= std::floor(phase);
        const float tone = std::sin(kTurn * phase) + 0.22f * note.tone * std::sin(2 * kTurn * phase) +
                           0.1f * note.tone * std::sin(3 * kTurn * phase);
        // The tone sinks to 65% along the note, and its last fifth fades out. The breath is noise
        // round twice the pitch.
        return (0.8f * tone + 0.05f * breath(Chance() * 2 - 1, note.hz * 2, 0.3f)) * (1 - 0.35f * share) *
               std::min(1.0f, (1 - share) * 5);
    });
}

void Track::Pluck(double at, const Note& note)
{
    // A short noise runs round a loop as long as the string, and grows softer.
    const float length = kRate / note.hz;
    // One round of the loop is one period of the tone, so its length sets the pitch. Two samples
    // are the least, as each is averaged with its neighbour.
    std::vector<float> string(std::max<std::size_t>(2, static_cast<std::size_t>(length)));
    float soft = 0;
    // Each value moves only part of the way to the next random one; a higher tone lets it move
    // further, which leaves more treble.
    for (float& sample : string) sample = soft += (Chance() * 2 - 1 - soft) * (0.12f + 0.45f * note.tone);
    // The mean is taken out because averaging neighbours never removes it: it would stay as an
    // offset under the tone.
    float middle = 0;
    for (const float sample : string) middle += sample / static_cast<float>(string.size());
    for (float& sample : string) sample = (sample - middle) * 1.6f;
    // Applied once per round, it brings the string to a thousandth after 1.2 times the note. At
    // 880 Hz and 0.09 s that is about 95 rounds, so stay is near 0.93.
    const float stay = std::pow(0.001f, 1 / (note.hz * note.seconds * 1.2f));
    std::size_t place = 0;
    Fill(at, note, [&](float, float) {
        const std::size_t next = (place + 1) % string.size();
        const float sample = string[place];
        string[place] = stay * 0.5f * (string[place] + string[next]);
        place = next;
        return sample;
    });
}

void Track::Bow(double at, const Note& note)
{
    std::vector<std::pair<float, float>> partials;
    for (int k = 1; k <= 7; ++k) {
        const float strength = 0.5f / static_cast<float>(k) * std::pow(0.35f + 0.6f * note.tone, static_cast<float>(k - 1));
        // Each partial is a pair, 0.25% below and above, which beat slowly against each other: 1.1
        // times a second at 220 Hz. The random phases below keep the pairs from starting in step.
        partials.emplace_back(static_cast<float>(k) * 0.9975f, strength);
        partials.emplace_back(static_cast<float>(k) * 1.0025f, strength);
    }
    Note slow = note;
    // A bow can't start at once, so even a note without attack swells for 0.08 s.
    slow.attack = std::max(note.attack, 0.08f);
    for (const auto& [times, strength] : partials) {
        if (note.hz * times > kHighest) continue;
        Turning wave(note, times, Chance());
        Fill(at, slow, [&](float, float share) { return strength * wave() * std::min(1.0f, (1 - share) * 4); });
    }
}

void Track::Horn(double at, const Note& note)
{
    // Brass brightens as it swells.
    for (int k = 1; k <= 9; ++k) {
        // The partials rise with k, so the first one too high ends the loop.
        if (note.hz * static_cast<float>(k) > kHighest) break;
        Turning wave(note, static_cast<float>(k));
        Fill(at, note, [&](float time, float share) {
            const float swell = std::min(time / 0.09f, 1.0f) * std::min(1.0f, (1 - share) * 3.5f);
            // The power below makes this count most for high partials. With a tone of 0.4 it goes
            // from 0.265 to 0.53 in the swell: the second partial doubles, the fifth grows
            // sixteenfold.
            const float bright = (0.35f + 0.45f * note.tone) * (0.5f + 0.5f * swell);
            return 0.6f * swell * std::pow(bright, static_cast<float>(k - 1)) * wave();
        });
    }
}

// The upper partials are no whole multiples of the pitch, which makes the sound metallic. The tone
// strengthens only those from 2 upwards.
void Track::Bell(double at, const Note& note)
{
    const float bright = 0.3f + 0.7f * note.tone;
    Partials(
        at, note,
        {{0.5f, 0.2f}, {1, 0.6f}, {2, 0.35f * bright}, {2.76f, 0.25f * bright}, {4.07f, 0.14f * bright}, {5.4f, 0.1f * bright}},
        4.5f);
}

void Track::Drum(double at, const Note& note)
{
    float phase = 0;
    Band skin;
    Fill(at, note, [&](float time, float share) {
        // The pitch starts at 2.4 times hz and drops fast; after 0.05 s it is only 15% too high.
        phase += note.hz * (1 + 1.4f * std::exp(-time * 45)) / kRate;
        phase -= std::floor(phase);
        // The body dies away by share of the note, the noise by seconds, so a long drum has as
        // short a knock as a brief one.
        return std::sin(kTurn * phase) * std::exp(-5.5f * share) +
               note.tone * 0.8f * skin(Chance() * 2 - 1, note.hz * 9, 0.8f) * std::exp(-time * 70);
    });
}

void Track::Voice(double at, const Note& note)
{
    struct Formant
    {
        float hz, width, strength;
    };
    constexpr std::array<Formant, 3> kAh{{{730, 130, 1}, {1150, 170, 0.55f}, {2500, 300, 0.2f}}};
    // Drawn once per voice, so that all its partials shift together and stay in tune with each
    // other.
    const float detune = 1 + 0.02f * (Chance() - 0.5f);
    for (int k = 1; note.hz * static_cast<float>(k) < 3200; ++k) {
        const float hz = note.hz * static_cast<float>(k);
        float strength = 0.05f / static_cast<float>(k);
        for (const Formant& formant : kAh) {
            // Distance from the peak in widths: at the peak a partial gets the full addition, one
            // width away half of it.
            const float away = (hz - formant.hz) / formant.width;
            strength += 0.5f * formant.strength / (1 + away * away) / std::sqrt(static_cast<float>(k));
        }
        Turning wave(note, static_cast<float>(k) * detune, Chance());
        Fill(at, note, [&](float, float share) { return strength * wave() * std::min(1.0f, (1 - share) * 2.5f); });
    }
}

void Track::Noise(double at, const Note& note, float width)
{
    Band first, second;
    // The upper limit of 1.6 is what Band can bear at its highest step.
    const float narrow = std::clamp(width * 0.7f, 0.05f, 1.6f);
    const float bend = std::pow(note.bend, 1 / (note.seconds * kRate));
    float hz = note.hz;
    Fill(at, note, [&](float, float share) {
        hz *= bend;
        // Two filters in a row cut more sharply than one. The tone sets the decay: 0.6 lets the
        // noise fall to 0.12 by the end, 1.15 only to 0.84, before the last third fades out.
        return 2 * second(first(Chance() * 2 - 1, hz, narrow), hz, narrow) * std::exp(-3.5f * share * (1.2f - note.tone)) *
               std::min(1.0f, (1 - share) * 3);
    });
}

// Many walls: each echo comes back a little duller. A track that repeats is heard through once before.
void Track::Echo(float seconds, float share)
{
    for (std::vector<float>* side : {&m_left, &m_right}) {
        // The right side's rooms are 7% longer, so its echoes differ from the left's and the sound
        // seems wider.
        const float shift = side == &m_left ? 1.0f : 1.07f;
        std::vector<float> wet(side->size());
        for (const float length : {0.0297f, 0.0371f, 0.0411f, 0.0437f, 0.0533f}) {
            std::vector<float> room(Samples(length * shift));
            // Each trip round the room loses this much, so that an echo is down to a thousandth
            // after the given seconds, which must be above 0. For 1.2 s and a room of 0.0297 it is
            // about 0.84.
            const float stay = std::pow(0.001f, length / seconds);
            float dull = 0;
            std::size_t place = 0;
            // The extra first pass only fills the room, so that echoes from the end of the loop
            // are there at its start.
            for (int pass = m_repeats ? 0 : 1; pass < 2; ++pass)
                for (std::size_t i = 0; i < side->size(); ++i) {
                    const float back = room[place];
                    dull += (back - dull) * 0.55f;
                    room[place] = (*side)[i] + dull * stay;
                    place = (place + 1) % room.size();
                    if (pass == 1) wet[i] += back * 0.3f;
                }
        }
        // Added only when all rooms are done, as each must hear the dry sound and not the echoes
        // of the others.
        for (std::size_t i = 0; i < wet.size(); ++i) (*side)[i] += wet[i] * share;
    }
}

void Track::Finish(float level)
{
    float peak = 0;
    double sum = 0;
    for (std::vector<float>* side : {&m_left, &m_right}) {
        // What is too low to be heard only takes room. A track that repeats keeps its seam: the filter has settled by then.
        float low = 0;
        for (int pass = m_repeats ? 0 : 1; pass < 2; ++pass)
            for (float& sample : *side) {
                low += (sample - low) * 0.004f;
                if (pass == 1) sample -= low;
            }
        // A track of 0.12 s or less fades over its last quarter, longer ones over 0.03 s. Fades
        // would leave a dip in every round of a loop, so those get none.
        const std::size_t edge = m_repeats ? 0 : std::min(side->size() / 4, Samples(0.03));
        for (std::size_t i = 0; i < edge; ++i)
            (*side)[side->size() - 1 - i] *= static_cast<float>(i) / static_cast<float>(edge);
        const std::size_t begin = m_repeats ? 0 : Samples(0.001);
        for (std::size_t i = 0; i < begin && i < side->size(); ++i)
            (*side)[i] *= static_cast<float>(i) / static_cast<float>(begin);
        for (const float sample : *side) peak = std::max(peak, std::abs(sample)), sum += sample * sample;
    }
    // A silent track has nothing to scale, and the divisions below would fail.
    if (peak == 0) return;
    const float average = static_cast<float>(std::sqrt(sum / static_cast<double>(2 * m_left.size())));
    // Loops are matched by average loudness, but no peak may pass 0.95; other sounds are matched
    // by peak. With a level of 0.05, an average of 0.02 and a peak of 0.5, the gain is 1.9 and not
    // 2.5.
    const float gain = m_repeats ? std::min(level / average, 0.95f / peak) : level / peak;
    for (std::vector<float>* side : {&m_left, &m_right})
        for (float& sample : *side) sample *= gain;
}

bool Track::Save(const std::string& file, bool stereo) const
{
    SF_INFO info{.frames = 0,
                 .samplerate = kRate,
                 .channels = stereo ? 2 : 1,
                 .format = SF_FORMAT_OGG | SF_FORMAT_VORBIS,
                 .sections = 0,
                 .seekable = 0};
    using File = std::unique_ptr<SNDFILE, int (*)(SNDFILE*)>;
    File out(sf_open(file.c_str(), SFM_WRITE, &info), &sf_close);
    if (!out) return false;
    double quality = 0.45; // of 1; every start of the game reads these files
    // Has to come before the first samples are written, when the encoder is set up.
    sf_command(out.get(), SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
    std::vector<float> samples;
    for (std::size_t i = 0; i < m_left.size(); ++i) {
        // Stereo samples alternate left and right; mono takes the mean of both.
        samples.push_back(std::clamp(stereo ? m_left[i] : (m_left[i] + m_right[i]) / 2, -1.0f, 1.0f));
        if (stereo) samples.push_back(std::clamp(m_right[i], -1.0f, 1.0f));
    }
    const auto frames = static_cast<sf_count_t>(m_left.size());
    constexpr sf_count_t kAtOnce = 4096; // the library keeps what it is given on its stack
    for (sf_count_t done = 0; done < frames; done += kAtOnce) {
        // Counted in frames, not samples; the last piece may be shorter.
        const sf_count_t count = std::min(kAtOnce, frames - done);
        if (sf_writef_float(out.get(), samples.data() + done * info.channels, count) != count) return false;
    }
    // Closing writes out what the encoder still holds, so it must happen before the file is opened
    // again to count its frames.
    out.reset();
    SF_INFO saved{}; // the library doesn't report a full disk
    const File written(sf_open(file.c_str(), SFM_READ, &saved), &sf_close);
    return written && saved.frames == frames;
}

} // namespace sounds
