#include "engine/sound/AudioOutput.h"

#include "engine/Log.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>
#include <algorithm>
#include <utility>
#include <vector>

namespace kelmor
{
namespace
{
template <class Function>
Function Extension(ALCdevice* device, const char* name)
{
    return reinterpret_cast<Function>(alcGetProcAddress(device, name));
}

struct Output
{
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    LPALCRENDERSAMPLESSOFT render = nullptr; // null if there are speakers
    double rest = 0;                         // in seconds, less than a sample
    std::vector<float> heard;

    ~Output()
    {
        alcMakeContextCurrent(nullptr);
        if (context) alcDestroyContext(context);
        if (device) alcCloseDevice(device);
        context = nullptr, device = nullptr;
    }

    void Begin(bool speakers)
    {
        if (speakers && (device = alcOpenDevice(nullptr))) {
            context = alcCreateContext(device, nullptr);
        } else {
            if (speakers) Log("No sound device: the game plays silently.");
            device = Extension<LPALCLOOPBACKOPENDEVICESOFT>(nullptr, "alcLoopbackOpenDeviceSOFT")(nullptr);
            // Disable the effects, because creating them would take longer than all mixing.
            const ALCint format[] = {ALC_FORMAT_CHANNELS_SOFT,
                                     ALC_MONO_SOFT,
                                     ALC_FORMAT_TYPE_SOFT,
                                     ALC_FLOAT_SOFT,
                                     ALC_FREQUENCY,
                                     AudioOutput::kRate,
                                     ALC_MAX_AUXILIARY_SENDS,
                                     0,
                                     0};
            context = alcCreateContext(device, format);
            render = Extension<LPALCRENDERSAMPLESSOFT>(device, "alcRenderSamplesSOFT");
        }
        if (!context || !alcMakeContextCurrent(context)) LogError("There is no sound: {}", alcGetError(device));
        alEnable(AL_SOURCE_DISTANCE_MODEL);
    }
};

bool s_wantsSpeakers = false, s_isOpen = false, s_isListenedTo = false, s_isPaused = false;

Output& TheOutput()
{
    static Output output;
    return output;
}

void PauseSpeakers()
{
    if (!AudioOutput::HasSpeakers()) return;
    ALCdevice* device = TheOutput().device;
    if (const auto change = Extension<LPALCDEVICEPAUSESOFT>(device, s_isPaused ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT"))
        change(device);
}
} // namespace

void AudioOutput::UseSpeakers() { s_wantsSpeakers = true; }
void AudioOutput::Listen() { s_isListenedTo = true; }

void AudioOutput::Open()
{
    if (s_isOpen || !(s_wantsSpeakers || s_isListenedTo)) return;
    TheOutput().Begin(s_wantsSpeakers);
    s_isOpen = true;
    if (s_isPaused) PauseSpeakers();
}

bool AudioOutput::IsOpen() { return s_isOpen && TheOutput().context; }

bool AudioOutput::HasSpeakers() { return IsOpen() && !TheOutput().render; }

void AudioOutput::SetPaused(bool paused)
{
    if (std::exchange(s_isPaused, paused) != paused) PauseSpeakers();
}
bool AudioOutput::IsPaused() { return s_isPaused; }

void AudioOutput::Mix(double seconds)
{
    Output& output = TheOutput();
    if (!IsOpen() || !output.render) return;
    output.rest += std::min(seconds, 60.0) * kRate;
    const auto samples = static_cast<std::size_t>(output.rest);
    output.rest -= static_cast<double>(samples);
    output.heard.resize(samples);
    if (samples) output.render(output.device, output.heard.data(), static_cast<ALCsizei>(samples));
}

std::span<const float> AudioOutput::Heard() { return TheOutput().heard; }

} // namespace kelmor
