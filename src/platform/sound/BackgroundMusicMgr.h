#pragma once

#include "engine/Singleton.h"
#include "engine/sound/AudioSource.h"

#include <string>

namespace kelmor
{

// Plays the background music. To change it, the old music fades out before the new one fades in. If the old music is asked
// for again meanwhile, it fades back in. The player sets its volume separately from that of other sounds.
class BackgroundMusicMgr : public Singleton<BackgroundMusicMgr>
{
    PLAIN_COMPONENT(BackgroundMusicMgr)
public:
    static void Initialize();
    static bool Crossfade(const std::string& music); // empty: silence; returns false if this was asked for last
    static void Fadeout() { Crossfade({}); }
    static bool Play(const std::string& music, double startTime = 0); // without fading
    static void SetMusicEnabled(bool enabled);                        // disabled music continues silently
    static void SetVolume(float volume);
    static bool IsPlaying() { return Exists() && Instance().m_source && Instance().m_source->IsPlaying(); }

    const AudioSource& Source() const { return *m_source; }
    const std::string& CurrentMusic() const { return m_currentMusic; }

protected:
    void Created() override;

private:
    float RealVolume() const { return m_controlVolume * m_clipVolume; }
    void UpdateCrossfade(float volume) { m_source->volume = volume; }
    void OnFadeoutCompleted();
    void FadeIn(float from, float seconds);

    Ref<AudioSource> m_source;
    std::string m_currentMusic;
    std::string m_wantedMusic; // the music that was asked for last; it follows when the current one has faded out
    float m_controlVolume = 1; // set by the player
    float m_clipVolume = 1;    // set by the design sheet
};

} // namespace kelmor
