#pragma once

#include "engine/sound/AudioSource.h"

#include <string>
#include <string_view>

namespace kelmor
{

// A continuous background sound that can fade to another one.
//     ambience.Crossfade("ambience_city");
class LoopingSound : public Component
{
    PLAIN_COMPONENT(LoopingSound)
public:
    // Fades the old sound out and the new one in at the same time, over the new sound's fade-in time. Returns false if there is
    // no such sound.
    bool Crossfade(std::string_view sound);
    void Fadeout(); // takes the sound's own fade-out time, then raises onSilent
    void Fadein();  // also continues from a partial fade-out
    bool IsFadingOut() const { return m_isFadingOut; }
    void Stop();
    float Volume() const { return m_current ? m_current->volume : 0; }
    bool IsPlaying() const { return m_current && m_current->IsPlaying(); }
    std::string preset = "Ambience"; // for its audio sources
    Callback<> onSilent;

private:
    AudioSource& AddSource();
    void RaiseCurrent(float volume);
    void LowerOld(float volume);
    void DropOld();
    void Silent();

    Ref<AudioSource> m_current, m_old;
    float m_volume = 1; // final volume of the current sound
    float m_fadein = 0, m_fadeout = 0;
    bool m_isFadingOut = false;
};

} // namespace kelmor
