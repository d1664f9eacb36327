#include "support/Bench.h"

#include "engine/Camera.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/Voices.h"
#include "platform/sound/AudioListenerAligner.h"

#include "../tests/support/Wave.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

using namespace kelmor;

namespace
{
constexpr int kSounds = 30;

AssetPtr Noise()
{
    std::vector<std::int16_t> samples(320'000);
    for (std::uint32_t seed = 1; std::int16_t& sample : samples)
        sample = static_cast<std::int16_t>((seed = seed * 1664525 + 1013904223) >> 20);
    return std::make_shared<Asset>(Asset{"noise", "AudioClip", ".wav", Wave(32000, samples)});
}

// The median time of this thread for a frame. The armies march, so each sound has another position.
double Frame(const std::vector<Object*>& armies)
{
    std::vector<double> times;
    for (int i = 0; i < 400; ++i) {
        for (Object* army : armies) army->SetPosition(army->Position() + Vec3(0, 0, 0.01f));
        const double before = Spent();
        Engine::Step(1.0 / 60);
        times.push_back(Spent() - before);
    }
    std::ranges::nth_element(times, times.begin() + 200);
    return times[200];
}
} // namespace

int main()
{
    setenv("ALSOFT_DRIVERS", "null", 1); // no real speakers: the library still mixes in real time, on its own thread
    SetLogLevel(4);
    Engine::Begin();
    AudioOutput::UseSpeakers();
    Object::Make("eyes").Add<Camera>();
    AudioListenerAligner::Create();
    Object& field = Object::Make("field");
    const double quiet = Frame({});

    const AudioClipPtr clip = AudioClip::Load(&Noise);
    while (clip->GetState() == AudioClip::State::Coming) Engine::Step(1.0 / 60);
    std::vector<Object*> armies;
    for (int i = 0; i < kSounds; ++i) {
        armies.push_back(&Object::Make("army", &field));
        AudioSource& source = armies.back()->Add<AudioSource>();
        source.clip = clip;
        source.loop = source.inWorld = true;
        source.Play();
    }
    const double full = Frame(armies);
    Show("speakers", AudioOutput::HasSpeakers(), "", AtLeast(1));
    Show("sounds at once", static_cast<double>(Voices::Get().Count()), "", AtLeast(kSounds));
    Show("thirty sounds of a battle, a frame of the game's own thread", (full - quiet) * 1e3, "ms", AtMost(0.1));
    return Verdict();
}
