#include "assets/characters/AutoPlayAnimations.h"

#include "engine/Engine.h"
#include "engine/Random.h"

#include <cmath>

namespace kelmor
{

void ClipPlayer::Describe(Type<Self>& type) { type.Fields<&Self::clips>(); }

void ClipPlayer::Play(Name clip)
{
    m_current = clips ? clips->Clip(clip) : nullptr;
    m_time = 0;
}

void ClipPlayer::Advance(float seconds)
{
    if (!m_current) return;
    const AnimationClip& clip = *m_current;
    const float from = m_time, to = std::min(from + seconds, clip.length);
    m_time = clip.loops && to >= clip.length ? std::fmod(from + seconds, clip.length) : to;
    clip.Between(from, to, [this](const AnimationClip::Event& event) { Announce(GetObject(), event); });
}

void AutoPlayAnimations::Describe(Type<Self>& type) { type.Fields<&Self::interval>(); }

void AutoPlayAnimations::Created()
{
    m_anim = GetObject().GetBelow<ClipPlayer>(true);
    if (!m_anim || !m_anim->clips || m_anim->clips->clips.empty()) Destroy();
}

void AutoPlayAnimations::Update()
{
    if (Clock::Game() < m_nextPlayTime || !m_anim) return;
    m_nextPlayTime = Clock::Game() + interval;
    const auto& clips = m_anim->clips->clips;
    m_anim->Play(clips[static_cast<std::size_t>(Random::Whole(0, static_cast<int>(clips.size())))].name);
}

} // namespace kelmor
