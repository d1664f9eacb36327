#pragma once

#include "engine/Singleton.h"
#include "engine/sound/AudioSource.h"

#include <string>

namespace kelmor
{

// The one music: it fades out, then the next one in. Its volume is the player's own, apart from that of all other sounds.
class BackgroundMusicMgr : public Singleton<BackgroundMusicMgr>
{
    PLAIN_COMPONENT(BackgroundMusicMgr)
public:
    static void Initialize();
    static bool Crossfade(const std::string& music); // empty: silence. False: it is current already
    static void Fadeout() { Crossfade({}); }
    static bool Play(const std::string& music, double startTime = 0); // at once
    static void SetMusicEnabled(bool enabled);                        // it runs on silently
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

    Ref<AudioSource> m_source;
    std::string m_currentMusic;
    std::string m_crossfadingMusic; // that follows, once the present one is silent
    float m_controlVolume = 1;      // the player's
    float m_clipVolume = 1;         // the sheet's
};

} // namespace kelmor
