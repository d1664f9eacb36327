#include "engine/sound/AudioSource.h"

#include "engine/sound/Voices.h"

namespace kelmor
{

void AudioSource::Play(double from)
{
    Stop();
    if (clip && IsActive()) Voices::Get().Start(*this, clip, 1, 1, true, from);
}
void AudioSource::Stop() { Voices::Get().Stop(*this, true); }
bool AudioSource::IsPlaying() const { return Voices::Get().HasOwn(*this); }

void AudioSource::PlayOneShot(const AudioClipPtr& once, float itsVolume, float itsPitch) const
{
    if (once && IsActive()) Voices::Get().Start(*this, once, itsVolume, itsPitch, false, 0);
}

void AudioSource::Disabled() { Voices::Get().Stop(*this, false); }

void AudioListener::Enabled() { Voices::Get().SetListener(this); }
void AudioListener::Disabled()
{
    if (Voices::Get().IsListener(*this)) Voices::Get().SetListener(nullptr);
}

} // namespace kelmor
