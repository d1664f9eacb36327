#include "social/chat/UIChatMessageBottom.h"

#include "battle/flow/CombatMgr.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/Lessons.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/draw/Theme.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/ChatSetting.h"
#include "social/chat/ChatWords.h"
#include "ui/GameUI.h"
#include "ui/TutorialOverlay.h"
#include "ui/hud/GameUICommon.h"

#include <algorithm>

namespace kelmor
{

namespace
{
const Setting<float> kRest{"ChatBarMsgDurationMax", 10}, kLeastRest{"ChatBarMsgDurationMin", 1},
    kSpeed{"ChatBarScrollSpeed", 100}, kDelay{"ChatBarScrollDelay", 0.25f};
constexpr double kSwitch = 0.25; // s
constexpr float kWidth = 760, kHeight = 56, kMargin = 25;
const Color kUsual = theme::kText, kAlliance(0.5f, 1, 0.5f);

bool IsInBattle()
{
    const std::string screen = GameUI::CurrentScreen();
    return CombatMgr::Instance().IsInCombat() || screen == "CombatNew" || screen.find("Deploy") != screen.npos ||
           screen.find("Report") != screen.npos;
}
// Hidden during lessons of the tutorial and beside the open chat.
bool MayShow()
{
    const GameUICommon* hud = GameUICommon::Current();
    return !Lessons::IsTeaching() && !(hud && hud->ChatPanelActive()) &&
           (ChatSetting::IsChatBarEnabledInBattle() || !IsInBattle());
}
} // namespace

void UIChatMessageBottom::Describe(Type<Self>&) {}

void UIChatMessageBottom::Created()
{
    ChatSetting::Begin(); // otherwise the bar covers the battle's clock until the player opens the options
    GetObject().Add<UIPanel>().SetDepth(50'050);
    auto& ground = GetObject().Add<UIButton>();
    ground.SetRole(ButtonRole::Quiet);
    ground.SetSize({kWidth, kHeight});
    ground.SetAlpha(0.85f);
    ground.OnPressed(*this, &Self::HandleBtnViewClick);
    m_ground = ground;
    Object& frame = Object::Make("clipPanel", &GetObject());
    auto& clip = frame.Add<UIPanel>();
    clip.SetDepth(50'051);
    clip.SetClip(Box::Around(Vec2(0), {kWidth - 40, kHeight - 8}));
    m_frame = frame;
    for (Ref<UILabel>* line : {&m_current, &m_next}) {
        *line = Object::Make("message", &frame).Add<UILabel>();
        (*line)->SetOverflow(Overflow::Grow);
        (*line)->SetFontSize(27);
        (*line)->SetPivot(Pivot::Left);
        (*line)->GetObject().SetActive(false);
    }
    On(ChatMgr::onMessageReceived, &Self::Hear);
    Vanish();
}

void UIChatMessageBottom::Fit()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root) return;
    const Box screen = root->ScreenBox();
    const float away = kHeight / 2 + 6;
    GetObject().SetLocalPosition(Vec3(0, m_position == ChatPosition::Top ? screen.top - away : screen.bottom + away, 0));
}

void UIChatMessageBottom::SetPosition(ChatPosition position)
{
    m_position = position;
    GetObject().SetActive(position != ChatPosition::None);
    Fit();
    if (!m_moving.IsRunning()) Vanish();
}

void UIChatMessageBottom::Hear(const MsgInfoPtr& message)
{
    if (message->IsOwn() || message->history || !IsActive() || !MayShow() || !IsShown(*message)) return;
    if (message->source == MessageSource::TV || WordsOf(*message).IsEmpty()) return;
    m_waiting = message;
    if (!m_moving.IsRunning()) m_moving = Move();
}

Process UIChatMessageBottom::Move()
{
    const float left = -kWidth / 2 + 34;
    const auto place = [&](UILabel& label, float x, float y) { label.GetObject().SetLocalPosition(Vec3(left - x, y, 0)); };
    float moved = 0; // how far a long line has scrolled to the left
    while (m_waiting) {
        const MsgInfoPtr message = std::exchange(m_waiting, nullptr);
        m_next->SetText(Text::Ready(HeaderOf(*message).Shown() + "  " + WordsOf(*message).Shown()));
        m_next->SetColor(message->source == MessageSource::Alliance ? kAlliance : kUsual);
        m_next->GetObject().SetActive(true);
        m_ground->SetAlpha(0.85f);
        m_ground->SetTouchable(true);
        for (const double begin = Clock::Real(); Clock::Real() < begin + kSwitch; co_await NextFrame()) {
            const auto share = static_cast<float>((Clock::Real() - begin) / kSwitch);
            place(*m_current, moved, kHeight * share);
            place(*m_next, 0, kHeight * (share - 1));
        }
        std::swap(m_current, m_next);
        m_next->GetObject().SetActive(false);
        place(*m_current, moved = 0, 0);

        const float beyond = std::max(m_current->PrintedSize().x + kMargin - (kWidth - 60), 0.0f);
        const double ready = Clock::Real(), end = ready + kDelay + beyond / kSpeed + kRest;
        while (Clock::Real() < end && !(m_waiting && Clock::Real() > ready + kLeastRest) && MayShow()) {
            moved = std::clamp(static_cast<float>((Clock::Real() - ready - kDelay) * kSpeed), 0.0f, beyond);
            place(*m_current, moved, 0);
            co_await NextFrame();
        }
        if (!MayShow()) break;
    }
    Vanish();
}

void UIChatMessageBottom::Vanish()
{
    m_waiting = nullptr;
    m_current->GetObject().SetActive(false);
    m_next->GetObject().SetActive(false);
    m_ground->SetAlpha(0);
    m_ground->SetTouchable(false);
}

void UIChatMessageBottom::HandleBtnViewClick()
{
    if (TutorialOverlay::IsOpMasked()) return Toast("TUTORIAL/ACTION_DISABLED");
    if (GameUICommon* hud = GameUICommon::Current()) hud->SetChatPanel(true);
}

// ---- the button

void GamePanelChatToggle::Describe(Type<Self>& type) { type.Fields<&Self::messageReceivedEffectCooldown>(); }

void GamePanelChatToggle::Created()
{
    On(ChatMgr::onMessageReceived, &Self::Hear);
    On(GameUI::OnScreenSwitchEnd, &Self::ScreenSwitched);
}

void GamePanelChatToggle::Hear()
{
    if (!IsActive() || Clock::Real() < m_quietUntil) return;
    m_quietUntil = Clock::Real() + messageReceivedEffectCooldown;
    Pulse();
}

Process GamePanelChatToggle::Pulse()
{
    const Guard still = [this] { GetObject().SetLocalScale(Vec3(1)); }; // even if the page is left meanwhile
    constexpr double kLasts = 0.4;
    for (const double begin = Clock::Real(); Clock::Real() < begin + kLasts; co_await NextFrame()) {
        const double share = (Clock::Real() - begin) / kLasts;
        GetObject().SetLocalScale(Vec3(1 + 0.18f * static_cast<float>(std::sin(share * 3.14159265))));
    }
}

void GamePanelChatToggle::ScreenSwitched(const std::string& from, const std::string& to)
{
    const bool fades = (from == "Empty" && to == "CombatDeploy") || (from == "CombatDeploy" && to == "CombatNew");
    const bool returns = (from == "CombatDeploy" && (to == "Loading" || to.find("EditTeam") != to.npos)) ||
                         (from == "CombatNew" && to == "Empty") || to == "Manor";
    if (fades || returns) GetObject().Get<UIWidget>()->SetAlpha(fades ? 0.5f : 1);
}

} // namespace kelmor
