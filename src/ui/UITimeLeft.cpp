#include "ui/UITimeLeft.h"

#include "config/Friendly.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "engine/TextFormat.h"
#include "engine/Tweener.h"

namespace kelmor
{

void UITimeLeft::Begin(const Deadline& end, std::string key, TimeWords words, const Ref<Component>& owner,
                       const Method<>& ended)
{
    constexpr double kTick = 0.1;
    m_end = end;
    m_key = std::move(key);
    m_words = words;
    m_owner = owner;
    m_ended = ended;
    m_written = -1;
    Cancel(&UITimeLeft::Tick);
    SetEnabled(end.IsSet());
    if (!end) return;
    Write();
    // Update isn't called for labels that the layout leaves out.
    Repeat(kTick, kTick, &UITimeLeft::Tick);
}

void UITimeLeft::ShowBar(UISlider& bar, double wholeSeconds, bool empties)
{
    m_bar = bar;
    m_wholeSeconds = wholeSeconds;
    m_empties = empties;
    m_written = -1;
    if (m_end) Write();
}

void UITimeLeft::Tick()
{
    if (!m_owner || !m_owner->IsActive() || KUtility::InRealtimeUpdateProgress()) return;
    Write();
    if (!m_end.HasPassed()) return;
    Cancel(&UITimeLeft::Tick);
    m_end = {};
    if (m_ended)
        m_ended(m_owner.Get()); // it may show another deadline
    else
        SetEnabled(false);
}

void UITimeLeft::Write()
{
    const double left = m_end.Remaining();
    if (m_bar && m_wholeSeconds > 0) {
        const auto share = static_cast<float>(left / m_wholeSeconds);
        m_bar->Set(m_empties ? share : 1 - share);
    }
    const int seconds = m_words.clock ? RoundUp(left) : Round(left);
    if (seconds == m_written) return;
    m_written = seconds;
    constexpr int kLastMinute = 60;
    if (auto* warning = GetObject().Get<Tweener>(); warning && warning->IsEnabled() != (seconds <= kLastMinute)) {
        warning->ToStart().SetEnabled(false);
        if (seconds <= kLastMinute) warning->PlayForward();
    }
    const std::string time =
        m_words.clock ? KUtility::DayTimeToString(seconds) : KUtility::GetFriendlyTimeString(seconds, m_words.singleNum);
    const std::string words = m_key.empty() ? "" : Localisation::Get(m_key);
    SetText(words.find("{0") == words.npos ? words + time : Format(words, time));
}

} // namespace kelmor
