#include "ui/Waiting.h"

#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Guard.h"
#include "engine/draw/Canvas.h"
#include "engine/ui/UITouch.h"
#include "net/KNetworkClient.h"
#include "ui/UIUtility.h"

#include <cmath>
#include <numbers>

namespace kelmor
{
namespace
{
constexpr float kLeast = 0.01f; // minimum duration of a fade in seconds
constexpr int kDots = 10;
constexpr float kTurnSeconds = 1.1f;
} // namespace

// ---- cover

void UICover::Enabled()
{
    UIWidget::Enabled();
    On(UIRoot::OnScreenResized(), &Self::Fit);
    Fit();
}

void UICover::Fit()
{
    if (const UIRoot* root = UIRoot::Above(GetObject())) SetSize({root->ActiveWidth() + 2, root->ActiveHeight() + 2});
}

void UICover::Draw(Canvas& canvas, const Rect& area) const { canvas.Fill(area, theme::kNight.Mixed(kBlack, 0.5f)); }

// ---- block

void ScreenBlock::Created()
{
    Object& object = Object::MakeInactive("cover", &GetObject());
    m_cover = object.Add<UICover>();
}

void ScreenBlock::Show(float alpha)
{
    m_alpha = alpha;
    m_cover->SetAlpha(alpha);
    m_cover->GetObject().SetActive(alpha > 0 || m_isWanted);
}

Outcome<bool> ScreenBlock::Begin(bool isWanted)
{
    m_fade.Stop();
    m_done = Resolver<bool>();
    m_isWanted = isWanted;
    return m_done.GetOutcome();
}

Outcome<bool> ScreenBlock::Block(float fadeInTime)
{
    const Outcome<bool> done = Begin(true);
    m_fade = Fade(m_alpha, 1, 0, m_alpha < 1 ? fadeInTime : 0, true);
    return done;
}

Outcome<bool> ScreenBlock::UnBlock(float delay, float fadeOutTime)
{
    const Outcome<bool> done = Begin(false);
    m_fade = Fade(1, 0, delay, fadeOutTime, true);
    return done;
}

Outcome<bool> ScreenBlock::Pulse(float fadeInTime, float fadeOutTime)
{
    const Outcome<bool> done = Begin(true);
    m_fade = FadeThereAndBack(fadeInTime, fadeOutTime);
    return done;
}

Process ScreenBlock::FadeThereAndBack(float there, float back)
{
    co_await Fade(m_alpha, 1, 0, there, false);
    m_isWanted = false;
    co_await Fade(1, 0, 0, back, true);
}

Process ScreenBlock::Fade(float from, float to, float delay, float seconds, bool ends)
{
    Show(from);
    if (delay > 0) co_await Seconds(delay);
    seconds = std::max(seconds, kLeast);
    for (float time = 0; time < seconds; time += static_cast<float>(Clock::Frame())) {
        Show(Blend(from, to, time / seconds));
        co_await NextFrame();
    }
    Show(to);
    if (ends) m_done.Resolve(true);
}

// ---- until an answer

namespace
{
class AnswerCover : public Component
{
    PLAIN_COMPONENT(AnswerCover)
    Process Wait(Outcome<Answer> answer)
    {
        const Ref<KNetworkClient> client = KNetworkClient::Instance();
        // Shows "Connecting" if the answer takes long, even for a message that usually doesn't.
        const int wait = client->Monitor().BeginRequest(proto::TEST_MSG_SIMPLE_REQ);
        const Guard over = [client, wait] {
            if (client) client->Monitor().EndRequest(wait);
        };
        co_await Cover(answer);
        co_await answer;
        UITouch::Renew();
    }

protected:
    void Created() override
    {
        m_cover = Object::MakeInactive("cover", &GetObject()).Add<UICover>();
        m_cover->SetAlpha(0);
    }

private:
    Process Cover(Outcome<Answer> answer)
    {
        constexpr double kMost = 2; // seconds; by then, "Connecting" covers the page
        m_cover->GetObject().SetActive(++m_waits > 0);
        const Guard uncover = [this] {
            --m_waits;
            if (m_cover) m_cover->GetObject().SetActive(m_waits > 0);
        };
        co_await Until([answer, end = Clock::Real() + kMost] { return answer.IsDone() || Clock::Real() >= end; });
    }

    Ref<UICover> m_cover;
    int m_waits = 0;
};
} // namespace

Outcome<Answer> Covered(Outcome<Answer> answer)
{
    if (answer.IsDone()) return answer; // it was refused at once
    if (auto* cover = GameUI::Front<AnswerCover>()) cover->Wait(answer);
    return answer;
}

// ---- connecting

void UISpinner::Update()
{
    // Turns in steps of one dot, so that it is redrawn only a few times a second.
    const double dot = std::floor(std::fmod(Clock::Real() / kTurnSeconds, 1.0) * kDots);
    GetObject().SetLocalRotation(TurnOf({0, 0, static_cast<float>(-360 * dot / kDots)}));
}

void UISpinner::Draw(Canvas& canvas, const Rect& area) const
{
    const float radius = area.width * 0.36f;
    for (int dot = 0; dot < kDots; ++dot) {
        const float share = static_cast<float>(dot) / kDots, angle = share * 2 * std::numbers::pi_v<float>;
        const Vec2 place = area.Center() + Vec2(std::sin(angle), -std::cos(angle)) * radius;
        canvas.Fill(Shape::Oval(Rect::Around(place, Vec2(area.width * (0.07f + 0.08f * share)))),
                    theme::kGold.WithAlpha(0.15f + 0.85f * share));
    }
}

void GameDialogConnecting::Describe(Type<Self>& type) { type.Parts<&Self::spinner, &Self::labelInfo>(); }

void GameDialogConnecting::Fill(const UIConnectingInfo& info)
{
    labelInfo->SetText(info.text.IsEmpty() ? "CONNECTING" : info.text);
}

void ShowConnecting(bool wanted, const Text& text)
{
    if (wanted)
        ShowDialog("Connecting", UIConnectingInfo{text});
    else
        GameUI::CloseDialog("Connecting");
}

// ---- background task

void GamePanelBackgroundTask::Describe(Type<Self>& type) { type.Fields<&Self::hideDelay>(); }

void GamePanelBackgroundTask::Begin(const Ref<ITask>& task)
{
    if (!m_label) {
        const UIRoot* root = UIRoot::Above(GetObject());
        const float bottom = root ? -root->ActiveHeight() / 2 : 0;
        m_label = Object::Make("progress", &GetObject()).Add<UILabel>();
        auto& words = Object::Make("words", &m_label->GetObject()).Add<UILabel>();
        for (UILabel* label : {m_label.Get(), &words}) {
            label->SetSize({300, 40});
            label->SetLook({.size = 26, .effect = TextEffect::Outline8, .effectColor = theme::kNight, .align = Align::Start});
        }
        m_label->SetAlign(Align::End);
        m_label->GetObject().SetLocalPosition({-270, bottom + 30, 0});
        words.GetObject().SetLocalPosition({300, 0, 0});
        words.SetText(Text("BACKGROUND_TASK"));
    }
    m_running.Stop(); // including its delayed end
    m_running = Follow(task);
}

Process GamePanelBackgroundTask::Follow(Ref<ITask> task)
{
    m_label->GetObject().SetActive(true);
    while (task) {
        const float progress = task->TaskProgress();
        m_label->SetText(std::to_string(static_cast<int>(progress * 100)));
        if (progress >= 1) break;
        co_await NextFrame();
    }
    co_await RealSeconds(hideDelay);
    m_label->GetObject().SetActive(false);
}

} // namespace kelmor
