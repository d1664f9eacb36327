#pragma once

#include "engine/Bundle.h"

#include <functional>
#include <memory>

// A sound that is decoded in the background. If it is played earlier, it starts as soon as it is ready.
//     const AudioClipPtr clip = AudioClip::Load([bundle] { return bundle->Load("tap", "AudioClip"); });
//     source.PlayOneShot(clip);
namespace kelmor
{

class AudioClip;
using AudioClipPtr = std::shared_ptr<AudioClip>;

class AudioClip
{
public:
    static AudioClipPtr Load(std::function<AssetPtr()> read); // runs in another thread
    ~AudioClip();
    AudioClip(const AudioClip&) = delete;
    AudioClip& operator=(const AudioClip&) = delete;

    enum class State
    {
        Coming,
        Ready,
        Broken // missing or invalid
    };
    State GetState() const { return m_state; }
    double Length() const { return m_length; } // in seconds; 0 until it is ready

private:
    friend class Voices;
    AudioClip() = default;
    State m_state = State::Coming;
    double m_length = 0;
    unsigned m_buffer = 0;
};

} // namespace kelmor
