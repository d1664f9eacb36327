#include "ui/UITranslateButton.h"

#include "platform/Translation.h"

namespace kelmor
{

void UITranslateButton::Created()
{
    UIButton::Created();
    OnPressed(*this, &Self::Turn);
    SetText(Text("CHAT_TRANSLATE"));
}

void UITranslateButton::Offer(std::string written, std::function<void(const std::string&)> show)
{
    m_show = std::move(show);
    if (written != m_written) {
        m_turning.Stop();
        m_written = std::move(written);
        m_translated.clear();
    }
    GetObject().SetActive(CanTranslate() && !m_written.empty());
    if (!m_translated.empty()) m_show(m_translated);
}

void UITranslateButton::Turn()
{
    m_turning.Stop();
    if (std::exchange(m_translated, "").empty())
        m_turning = Ask();
    else
        m_show(m_written);
}

Process UITranslateButton::Ask()
{
    const std::string words = co_await Translate(m_written);
    if (words.empty()) co_return;
    m_translated = words;
    m_show(words);
}

} // namespace kelmor
