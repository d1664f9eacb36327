#include "battle/ui/KHUDText.h"

#include "engine/Engine.h"

namespace kelmor
{

void KHUDText::Enqueue(std::string text, const Color& color, float stayDuration, std::string icon)
{
    m_queuedEntries.push_back({std::move(text), color, stayDuration, std::move(icon)});
}

void KHUDText::Update()
{
    HUDText::Update();
    constexpr double kQueueTime = 0.2; // in real time, in which the texts also rise
    constexpr std::size_t kMany = 3;   // with more waiting, the texts follow twice as fast
    if (m_queuedEntries.empty() || Clock::Real() < m_nextPrint) return;
    TextEntry next = std::move(m_queuedEntries.front());
    m_queuedEntries.pop_front();
    Add(std::move(next.text), next.color, next.stayDuration, next.icon);
    m_nextPrint = Clock::Real() + (m_queuedEntries.size() > kMany ? kQueueTime / 2 : kQueueTime);
}

} // namespace kelmor
