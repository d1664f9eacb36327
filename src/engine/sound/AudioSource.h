#pragma once

#include "engine/Component.h"
#include "engine/sound/AudioClip.h"

#include <string>

// What is heard: one sound of its own that can be turned and stopped, and any number of short ones over it.
//     source.clip = wind, source.loop = true, source.volume = 0.4f;
//     source.Play();
//     source.PlayOneShot(clink, 0.8f, 1.1f);
namespace kelmor
{

class AudioSource : public Component
{
    PLAIN_COMPONENT(AudioSource)
public:
    enum class Rolloff // how it fades with the distance
    {
        Logarithmic,
        Linear,
        Custom
    };
    AudioClipPtr clip;
    float volume = 1, pitch = 1;
    bool loop = false, mute = false;
    bool inWorld = false; // heard from its object's place; else as from everywhere
    bool ignoreListenerVolume = false;
    int priority = 1; // the larger, the sooner it gives way when there is too much to hear
    Rolloff rolloff = Rolloff::Logarithmic;
    float maxDistance = 500;      // it grows no fainter beyond
    std::string group = "Master"; // of the mixer

    void Play(double from = 0); // seconds; from the start of what plays, if it does already
    void Stop();
    bool IsPlaying() const; // its own sound, muted or not
    void PlayOneShot(const AudioClipPtr& once, float itsVolume = 1, float itsPitch = 1) const;

protected:
    void Disabled() override;
};

// One for each world: it hears from its object's place.
class AudioListener : public Component
{
    PLAIN_COMPONENT(AudioListener)
public:
    static inline float volume = 1; // of all sources but those that ignore it

protected:
    void Enabled() override;
    void Disabled() override;
};

} // namespace kelmor
