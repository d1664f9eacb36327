#include "engine/ui/UIEffects.h"

#include "engine/Engine.h"

namespace kelmor
{

// ---- typewriter

void UITypewriter::Describe(Type<Self>& type) { type.Fields<&Self::charactersPerSecond>(); }

void UITypewriter::Restart()
{
    auto* label = GetObject().Get<UILabel>();
    if (!label) return;
    m_text = label->GetText();
    m_written = 0;
    m_isWriting = true;
    label->ShowOnly(0);
}

void UITypewriter::Finish()
{
    if (!m_isWriting) return;
    m_isWriting = false;
    if (auto* label = GetObject().Get<UILabel>()) label->ShowOnly(-1);
    onFinished();
}

void UITypewriter::Enabled() { Restart(); }

void UITypewriter::Update()
{
    auto* label = GetObject().Get<UILabel>();
    if (!label) return;
    if (label->GetText() != m_text) Restart();
    if (!m_isWriting) return;
    // In real time, because stories are also told while a battle is paused.
    m_written += charactersPerSecond * static_cast<float>(Clock::RealFrame());
    if (m_written >= static_cast<float>(label->Characters()))
        Finish();
    else
        label->ShowOnly(static_cast<int>(m_written));
}

// ---- animation

void UISpriteAnimation::Describe(Type<Self>& type)
{
    type.Fields<&Self::prefix, &Self::picturesPerSecond, &Self::loops, &Self::backwards>();
}

void UISpriteAnimation::Play()
{
    m_names = GetObject().Get<UISprite>() ? Atlas::Default()->Names(prefix) : std::vector<std::string>();
    if (backwards) std::ranges::reverse(m_names);
    m_time = 0;
    m_isPlaying = !m_names.empty();
    if (m_isPlaying) Show();
}

void UISpriteAnimation::Update()
{
    if (!m_isPlaying) return;
    m_time += static_cast<float>(Clock::RealFrame());
    Show();
}

void UISpriteAnimation::Show()
{
    auto place = static_cast<std::size_t>(m_time * std::max(picturesPerSecond, 0.0f));
    if (place >= m_names.size() && !loops) {
        m_isPlaying = false;
        place = m_names.size() - 1;
    }
    if (auto* sprite = GetObject().Get<UISprite>()) sprite->SetName(m_names[place % m_names.size()]);
}

} // namespace kelmor
