#include "engine/sound/AudioMixer.h"

#include "engine/Engine.h"
#include "engine/Find.h"

#include <algorithm>

namespace kelmor
{
namespace
{
Ref<const AudioMixer> s_current;
constexpr std::string_view kMaster = "Master";

template <class Volumes>
float Find(const Volumes& volumes, std::string_view group)
{
    const auto found = volumes.find(group);
    return found == volumes.end() ? 1 : found->second;
}
} // namespace

void AudioMixer::Describe(Type<Self>& type) { type.Fields<&Self::levels>(); }

const AudioMixer* AudioMixer::Current() { return s_current.Get(); }
void AudioMixer::Enabled() { s_current = Ref<const AudioMixer>(*this); }

bool AudioMixer::HasGroup(std::string_view group) const { return group == kMaster || Contains(levels, group, &Level::group); }
bool AudioMixer::HasSnapshot(std::string_view snapshot) const { return Contains(levels, snapshot, &Level::snapshot); }

void AudioMixer::TransitionTo(std::string_view snapshot, double seconds)
{
    Volumes from;
    for (const Level& level : levels) from[level.group] = Own(level.group);
    m_from = std::move(from);
    m_to.clear();
    for (const Level& level : levels)
        if (level.snapshot == snapshot) m_to[level.group] = level.volume;
    m_begun = Clock::Real();
    m_seconds = seconds;
}

float AudioMixer::Share() const
{
    return m_seconds > 0 ? static_cast<float>(std::clamp((Clock::Real() - m_begun) / m_seconds, 0.0, 1.0)) : 1;
}
float AudioMixer::Own(std::string_view group) const
{
    const float from = Find(m_from, group);
    return from + (Find(m_to, group) - from) * Share();
}
float AudioMixer::Volume(std::string_view group) const { return group == kMaster ? Own(kMaster) : Own(kMaster) * Own(group); }

} // namespace kelmor
