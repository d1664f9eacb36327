#include "platform/sound/Fades.h"

#include "engine/Tween.h"
#include "platform/sound/SoundMgr.h"

namespace kelmor
{

AudioSource& LoopingSound::AddSource()
{
    AudioSource& source = GetObject().Add<AudioSource>();
    SoundMgr::SetupAudioSource(source, preset);
    return source;
}

bool LoopingSound::Crossfade(std::string_view sound)
{
    const SoundInfo* info = SoundMgr::Get(sound);
    if (!info) return false;
    Tweens::StopAll(GetObject());
    m_isFadingOut = false;
    DropOld();
    const TweenPlan plan{.seconds = info->fadein, .ease = Ease::Linear, .realTime = true};
    if (IsPlaying()) {
        m_old = m_current;
        m_current = nullptr;
        Tweens::Value(GetObject(), m_old->volume, 0.0f, plan).OnStep(*this, &Self::LowerOld).OnEnd(*this, &Self::DropOld);
    }
    if (!m_current) m_current = AddSource();
    SoundMgr::Play(sound, m_current.Get(), true, 0);
    m_volume = info->volume;
    m_fadein = info->fadein;
    m_fadeout = info->fadeout;
    Tweens::Value(GetObject(), 0.0f, m_volume, plan).OnStep(*this, &Self::RaiseCurrent);
    return true;
}

void LoopingSound::Fadeout()
{
    Tweens::StopAll(GetObject());
    DropOld();
    m_isFadingOut = true;
    Tweens::Value(GetObject(), Volume(), 0.0f, {.seconds = m_fadeout, .ease = Ease::Linear, .realTime = true})
        .OnStep(*this, &Self::RaiseCurrent)
        .OnEnd(*this, &Self::Silent);
}

void LoopingSound::Fadein()
{
    Tweens::StopAll(GetObject());
    m_isFadingOut = false;
    Tweens::Value(GetObject(), Volume(), m_volume, {.seconds = m_fadein, .ease = Ease::Linear, .realTime = true})
        .OnStep(*this, &Self::RaiseCurrent);
}

void LoopingSound::Stop()
{
    Tweens::StopAll(GetObject());
    m_isFadingOut = false;
    DropOld();
    if (m_current) m_current->Stop();
}

void LoopingSound::RaiseCurrent(float volume)
{
    if (m_current) m_current->volume = volume;
}
void LoopingSound::LowerOld(float volume)
{
    if (m_old) m_old->volume = volume;
}
void LoopingSound::DropOld()
{
    if (m_old) m_old->Destroy();
    m_old = nullptr;
}
void LoopingSound::Silent()
{
    m_isFadingOut = false;
    if (m_current) m_current->Stop();
    onSilent();
}

} // namespace kelmor
