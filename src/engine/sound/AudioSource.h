#pragma once

#include "engine/Component.h"
#include "engine/sound/AudioClip.h"

#include <string>

// Plays sounds: one main sound that can be changed and stopped, and any number of short ones at the same time.
//     source.clip = wind, source.loop = true, source.volume = 0.4f;
//     source.Play();
//     source.PlayOneShot(clink, 0.8f, 1.1f);
namespace kelmor
{

class AudioSource : public Component
{
    PLAIN_COMPONENT(AudioSource)
public:
    enum class Rolloff // how the volume decreases with the distance
    {
        Logarithmic,
        Linear,
        Custom
    };
    AudioClipPtr clip;
    float volume = 1, pitch = 1;
    bool loop = false, mute = false;
    bool inWorld = false; // the sound comes from the object's position; otherwise it has no direction
    bool ignoreListenerVolume = false;
    int priority = 1; // if too many sounds are playing, those with the highest number are stopped first
    Rolloff rolloff = Rolloff::Logarithmic;
    float maxDistance = 500;      // the volume doesn't decrease beyond this distance
    std::string group = "Master"; // group of the mixer

    void Play(double from = 0); // starts at this time in seconds; restarts if already playing
    void Stop();
    bool IsPlaying() const; // whether the main sound is playing, even if muted
    void PlayOneShot(const AudioClipPtr& once, float itsVolume = 1, float itsPitch = 1) const;

protected:
    void Disabled() override;
};

// Receives the sounds at its object's position. There is one for each world.
class AudioListener : public Component
{
    PLAIN_COMPONENT(AudioListener)
public:
    static inline float volume = 1; // of all sources, except those that ignore it

protected:
    void Enabled() override;
    void Disabled() override;
};

} // namespace kelmor
