#include "engine/sound/Voices.h"

#include "engine/Engine.h"
#include "engine/Object.h"
#include "engine/sound/AudioMixer.h"
#include "engine/sound/AudioOutput.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alext.h>
#include <algorithm>
#include <utility>

namespace kelmor
{
namespace
{
constexpr double kAtOnce = 0.05;  // in seconds; without speakers several frames are mixed together
constexpr float kFullVolume = 30; // the usual distance between a camera and its target

// In the library, z points towards the listener; in the game, away from it.
void Place(const Vec3& place, float (&numbers)[3]) { numbers[0] = place.x, numbers[1] = place.y, numbers[2] = -place.z; }

ALint ModelOf(AudioSource::Rolloff rolloff)
{
    switch (rolloff) {
    case AudioSource::Rolloff::Linear:
        return AL_LINEAR_DISTANCE_CLAMPED;
    case AudioSource::Rolloff::Custom:
        return AL_EXPONENT_DISTANCE_CLAMPED;
    default:
        return AL_INVERSE_DISTANCE_CLAMPED;
    }
}
} // namespace

Voices& Voices::Get()
{
    static auto* voices = new Voices; // never destroyed, because sources may be destroyed later
    return *voices;
}

void Voices::Start(const AudioSource& source, const AudioClipPtr& clip, float volume, float pitch, bool isOwn, double from)
{
    if (clip->GetState() == AudioClip::State::Broken) return;
    if (!isOwn && AudioOutput::IsPaused()) return; // otherwise all would begin together when the player returns
    // A volley of archers plays one clip many times in a frame, which would only be louder.
    const auto isSame = [&](const Voice& other) { return !other.name && !other.isOwn && other.clip == clip; };
    if (!isOwn && AudioOutput::IsOpen() && std::ranges::any_of(m_voices, isSame)) return;
    Engine::AddToFrame(FrameStep::Layout, &Step); // all objects have moved by then
    if (m_voices.size() >= kMost && !MakeRoom(source.priority)) return;
    m_voices.push_back({.source = Ref<const AudioSource>(source),
                        .clip = clip,
                        .volume = volume,
                        .pitch = pitch,
                        .isOwn = isOwn,
                        .from = from});
}

bool Voices::MakeRoom(int priority)
{
    const auto rank = [](const Voice& voice) {
        const AudioSource* source = voice.source.Get();
        return source ? source->priority : 1000;
    };
    const auto least = std::ranges::max_element(m_voices, {}, rank); // the oldest one if several are equal
    if (rank(*least) < priority) return false;
    End(*least);
    m_voices.erase(least);
    return true;
}

void Voices::Stop(const AudioSource& source, bool onlyOwn)
{
    std::erase_if(m_voices, [&](Voice& voice) {
        if (voice.source.Get() != &source || (onlyOwn && !voice.isOwn)) return false;
        End(voice);
        return true;
    });
}

bool Voices::HasOwn(const AudioSource& source) const
{
    return std::ranges::any_of(m_voices, [&](const Voice& voice) { return voice.isOwn && voice.source.Get() == &source; });
}

void Voices::End(Voice& voice)
{
    if (!voice.name) return;
    alSourceStop(voice.name);
    alSourcei(voice.name, AL_BUFFER, 0);
    m_free.push_back(std::exchange(voice.name, 0));
}

bool Voices::Begin(Voice& voice)
{
    if (m_free.empty()) {
        alGenSources(1, &m_free.emplace_back());
        if (!m_free.back()) return m_free.pop_back(), false;
    }
    voice.name = m_free.back();
    m_free.pop_back();
    const AudioSource& source = *voice.source;
    alSourcei(voice.name, AL_BUFFER, static_cast<ALint>(voice.clip->m_buffer));
    alSourcei(voice.name, AL_LOOPING, voice.isOwn && source.loop);
    alSourcef(voice.name, AL_SEC_OFFSET, static_cast<float>(std::clamp(voice.from, 0.0, voice.clip->Length() * 0.999)));
    alSourcei(voice.name, AL_SOURCE_RELATIVE, !source.inWorld);
    alSourcei(voice.name, AL_DISTANCE_MODEL, ModelOf(source.rolloff));
    alSourcef(voice.name, AL_REFERENCE_DISTANCE, std::min(kFullVolume, source.maxDistance));
    alSourcef(voice.name, AL_MAX_DISTANCE, source.maxDistance);
    if (!source.inWorld) alSource3f(voice.name, AL_POSITION, 0, 0, 0);
    Tune(voice);
    alSourcePlay(voice.name);
    return true;
}

void Voices::Tune(Voice& voice)
{
    const AudioSource& source = *voice.source;
    const AudioMixer* mixer = AudioMixer::Current();
    const float gain = source.mute ? 0
                                   : source.volume * voice.volume * (mixer ? mixer->Volume(source.group) : 1) *
                                         (source.ignoreListenerVolume ? 1 : AudioListener::volume);
    const float speed = source.pitch * voice.pitch;
    if (gain != voice.gain) alSourcef(voice.name, AL_GAIN, voice.gain = std::max(gain, 0.0f));
    if (speed != voice.speed) alSourcef(voice.name, AL_PITCH, voice.speed = std::max(speed, 0.01f));
    if (!source.inWorld) return;
    float place[3];
    Place(source.GetObject().Position(), place);
    alSourcefv(voice.name, AL_POSITION, place);
}

void Voices::MoveListener()
{
    if (!m_listener) return;
    const Object& ears = m_listener->GetObject();
    float place[3], ahead[3], up[3];
    Place(ears.Position(), place);
    Place(ears.Rotation() * Vec3(0, 0, 1), ahead);
    Place(ears.Rotation() * Vec3(0, 1, 0), up);
    const float both[] = {ahead[0], ahead[1], ahead[2], up[0], up[1], up[2]};
    alListenerfv(AL_POSITION, place);
    alListenerfv(AL_ORIENTATION, both);
}

// Without an output, a sound ends after its normal length.
void Voices::PassTime()
{
    std::erase_if(m_voices, [](Voice& voice) {
        if (!voice.source || voice.clip->GetState() == AudioClip::State::Broken) return true;
        if (voice.clip->GetState() == AudioClip::State::Coming || (voice.isOwn && voice.source->loop)) return false;
        voice.from += Clock::RealFrame() * std::max(voice.source->pitch * voice.pitch, 0.01f);
        return voice.from >= voice.clip->Length();
    });
}

void Voices::Update()
{
    if (!AudioOutput::IsOpen()) return PassTime();
    if (m_voices.empty()) return AudioOutput::Mix(m_unheard = 0);
    m_unheard += Clock::RealFrame();
    if (m_unheard < kAtOnce && !AudioOutput::HasSpeakers()) return;
    alDeferUpdatesSOFT();
    MoveListener();
    std::erase_if(m_voices, [this](Voice& voice) {
        if (!voice.source || voice.clip->GetState() == AudioClip::State::Broken) return End(voice), true;
        if (voice.clip->GetState() == AudioClip::State::Coming) return false;
        if (!voice.name) return !Begin(voice);
        ALint state = 0;
        alGetSourcei(voice.name, AL_SOURCE_STATE, &state);
        if (state != AL_PLAYING) return End(voice), true;
        Tune(voice);
        return false;
    });
    alProcessUpdatesSOFT();
    AudioOutput::Mix(std::exchange(m_unheard, 0));
}

} // namespace kelmor
