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
    m_turning.Stop();
    m_written = std::move(written);
    m_show = std::move(show);
    m_isTurned = false;
    GetObject().SetActive(CanTranslate() && !m_written.empty());
}

void UITranslateButton::Turn()
{
    m_turning.Stop();
    if (std::exchange(m_isTurned, false))
        m_show(m_written);
    else
        m_turning = Ask();
}

Process UITranslateButton::Ask()
{
    const std::string words = co_await Translate(m_written);
    if (words.empty()) co_return;
    m_isTurned = true;
    m_show(words);
}

} // namespace kelmor
