#pragma once

#include "engine/sound/AudioSource.h"

#include <string>
#include <string_view>

namespace kelmor
{

// What is heard all the time around the player: it goes over from one sound to the next, and fades away.
//     ambience.Crossfade("ambience_city");
class LoopingSound : public Component
{
    PLAIN_COMPONENT(LoopingSound)
public:
    // The old one fades out while the new one comes, both over the new one's time. False: there is no such sound.
    bool Crossfade(std::string_view sound);
    void Fadeout(); // over its own time; onSilent tells the end
    void Fadein();  // from where a fade-out has come to
    bool IsFadingOut() const { return m_isFadingOut; }
    void Stop();
    float Volume() const { return m_current ? m_current->volume : 0; }
    bool IsPlaying() const { return m_current && m_current->IsPlaying(); }
    std::string preset = "Ambience"; // of its sources
    Callback<> onSilent;

private:
    AudioSource& AddSource();
    void RaiseCurrent(float volume);
    void LowerOld(float volume);
    void DropOld();
    void Silent();

    Ref<AudioSource> m_current, m_old;
    float m_volume = 1; // to which the present one rises
    float m_fadein = 0, m_fadeout = 0;
    bool m_isFadingOut = false;
};

} // namespace kelmor
