#include "engine/Sequence.h"

#include "engine/Engine.h"

#include <algorithm>

namespace kelmor
{

void SequenceEvent::Describe(Type<Self>& type) { type.Fields<&Self::fireTime, &Self::duration, &Self::affectedObject>(); }
void Sequence::Describe(Type<Self>& type) { type.Fields<&Self::duration>(); }

void Sequence::Play()
{
    m_isPlaying = m_isFresh = true;
    GetObject().SetActive(true);
}

void Sequence::Update()
{
    const auto seconds = static_cast<float>(Clock::Frame());
    if (!m_isPlaying || seconds <= 0) return;
    const float before = m_runningTime, now = before + seconds;
    const bool isFirst = std::exchange(m_isFresh, false); // the first frame includes events at time 0
    m_runningTime = now;
    auto events = GetObject().GetAllBelow<SequenceEvent>();
    std::ranges::stable_sort(events, {}, &SequenceEvent::fireTime);
    for (const Ref<SequenceEvent>& event : std::vector<Ref<SequenceEvent>>(events.begin(), events.end())) {
        if (!event || event->fireTime > now) continue;
        if (event->fireTime > before || (isFirst && event->fireTime == before)) event->FireEvent();
        if (event && event->fireTime + event->duration >= now) event->ProcessEvent(now - event->fireTime);
    }
    if (!m_isPlaying || now < duration) return;
    m_isPlaying = false;
    onPlaybackFinished(*this);
}

} // namespace kelmor
