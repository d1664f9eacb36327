#include "engine/Tween.h"
#include "platform/sound/SoundMgr.h"
#include "ui/SlideShow.h"

// The music of the slide show.
namespace kelmor
{

static constexpr const char* kVolume = "Volume";

// At a first start the sounds are still on their way.
Process SlideMusic::FadeIn(GroupBgMusic how)
{
    co_await Until([&] { return SoundMgr::Exists() && SoundMgr::Play(how.music, m_source.Get(), true, 0); });
    SoundMgr::SetupAudioSource(*m_source, "Music");
    const SoundInfo* sound = SoundMgr::Get(how.music);
    Tweens::Value(GetObject(), 0.0f, sound ? sound->volume : 1,
                  {.seconds = how.fadeinMillisecond / 1000,
                   .delay = how.startDelayMillisecond / 1000,
                   .ease = how.fadeInEaseType,
                   .name = kVolume})
        .OnStep(*this, &SlideMusic::SetVolume);
}

void SlideMusic::FadeOut(const GroupBgMusic& how)
{
    Tweens::Value(GetObject(), m_source->volume, 0.0f,
                  {.seconds = how.fadeoutMillisecond / 1000,
                   .delay = how.stopDelayMillisecond / 1000,
                   .ease = how.fadeOutEaseType,
                   .name = kVolume})
        .OnStep(*this, &SlideMusic::SetVolume)
        .OnEnd(*this, &SlideMusic::End);
}

bool SlideMusic::IsFadingIn() const { return !m_source->IsPlaying() || Tweens::IsRunning(GetObject(), kVolume); }

void UILoadingSlideMgr::OnSwitchGroup(int from, int to)
{
    const auto musicOf = [this](int page) {
        const bool hasMusic = page >= 0 && page < static_cast<int>(groupMusics.size());
        return hasMusic ? groupMusics[static_cast<std::size_t>(page)] : GroupBgMusic();
    };
    const GroupBgMusic before = musicOf(from), next = musicOf(to);
    if (before.music == next.music) return;
    // Fades that are still running end at once.
    if (m_oldMusic) m_oldMusic->GetObject().DestroyNow();
    if (m_music && m_music->IsFadingIn()) m_music->GetObject().DestroyNow();
    if (m_music) GroupMusicStop(before);
    if (!next.music.empty()) GroupMusicStart(next);
}

void UILoadingSlideMgr::GroupMusicStart(const GroupBgMusic& music)
{
    m_music = Object::Make(music.music, &GetObject()).Add<SlideMusic>();
    m_music->FadeIn(music);
}

void UILoadingSlideMgr::GroupMusicStop(const GroupBgMusic& music)
{
    m_oldMusic = std::exchange(m_music, nullptr);
    m_oldMusic->FadeOut(music);
}

} // namespace kelmor
