#include "platform/sound/BackgroundMusicMgr.h"

#include "core/GameCore.h"
#include "engine/Tween.h"
#include "platform/sound/SoundMgr.h"

namespace kelmor
{

void BackgroundMusicMgr::Initialize()
{
    if (Exists()) return;
    Object& object = Instance().GetObject();
    if (GameCore::Exists()) object.SetParent(&GameCore::Instance().GetObject(), Keep::Local);
}

void BackgroundMusicMgr::Created()
{
    m_source = GetObject().GetOrAdd<AudioSource>();
    SoundMgr::SetupAudioSource(*m_source, "Music");
    m_source->loop = true;
    m_source->ignoreListenerVolume = true;
    m_source->volume = RealVolume();
}

void BackgroundMusicMgr::SetMusicEnabled(bool enabled)
{
    if (Exists()) Instance().m_source->mute = !enabled;
}

void BackgroundMusicMgr::SetVolume(float volume)
{
    if (!Exists()) return;
    Instance().m_controlVolume = volume;
    Instance().m_source->volume = Instance().RealVolume(); // a running fade continues with its next step
}

bool BackgroundMusicMgr::Crossfade(const std::string& music)
{
    if (!Exists()) return false;
    BackgroundMusicMgr& self = Instance();
    if (!music.empty() && music == self.m_wantedMusic) return false;
    Tweens::StopAll(self.GetObject());
    self.m_wantedMusic = music;
    const SoundInfo* current = SoundMgr::Get(self.m_currentMusic);
    if (current && music == self.m_currentMusic) {
        self.FadeIn(self.m_source->volume, current->fadein);
        return true;
    }
    const float seconds = current ? current->fadeout : SoundMgr::DEFAULT_FADE_TIME;
    Tweens::Value(self.GetObject(), self.m_source->volume, 0.0f, {.seconds = seconds, .ease = Ease::Linear, .realTime = true})
        .OnStep(self, &Self::UpdateCrossfade)
        .OnEnd(self, &Self::OnFadeoutCompleted);
    return true;
}

void BackgroundMusicMgr::OnFadeoutCompleted()
{
    m_currentMusic = m_wantedMusic;
    const SoundInfo* info = SoundMgr::Get(m_currentMusic, true);
    if (!info || !info->clip) {
        m_source->Stop();
        m_source->clip = nullptr;
        return;
    }
    m_clipVolume = info->volume;
    m_source->clip = info->clip;
    m_source->Play();
    FadeIn(0, info->fadein);
}

void BackgroundMusicMgr::FadeIn(float from, float seconds)
{
    Tweens::Value(GetObject(), from, RealVolume(), {.seconds = seconds, .ease = Ease::Linear, .realTime = true})
        .OnStep(*this, &Self::UpdateCrossfade);
}

bool BackgroundMusicMgr::Play(const std::string& music, double startTime)
{
    const SoundInfo* info = Exists() ? SoundMgr::Get(music, true) : nullptr;
    if (!info || !info->clip) return false;
    BackgroundMusicMgr& self = Instance();
    Tweens::StopAll(self.GetObject());
    self.m_currentMusic = self.m_wantedMusic = music;
    self.m_clipVolume = info->volume;
    self.m_source->clip = info->clip;
    self.m_source->volume = self.RealVolume();
    self.m_source->Play(startTime);
    return true;
}

} // namespace kelmor
