#pragma once

#include "engine/Bundle.h"

#include <functional>
#include <memory>

// A sound, decoded into memory. Nobody waits for it: who plays it before it is there is heard as soon as it has come.
//     const AudioClipPtr clip = AudioClip::Load([bundle] { return bundle->Load("tap", "AudioClip"); });
//     source.PlayOneShot(clip);
namespace kelmor
{

class AudioClip;
using AudioClipPtr = std::shared_ptr<AudioClip>;

class AudioClip
{
public:
    static AudioClipPtr Load(std::function<AssetPtr()> read); // runs on another thread
    ~AudioClip();
    AudioClip(const AudioClip&) = delete;
    AudioClip& operator=(const AudioClip&) = delete;

    enum class State
    {
        Coming,
        Ready,
        Broken // there is none, or it can't be understood
    };
    State GetState() const { return m_state; }
    double Length() const { return m_length; } // seconds, once it is ready

private:
    friend class Voices;
    AudioClip() = default;
    State m_state = State::Coming;
    double m_length = 0;
    unsigned m_buffer = 0;
};

} // namespace kelmor
