#include "social/chat/UIChatMessage.h"

#include "config/Configurations.h"
#include "config/Friendly.h"
#include "config/ServerTime.h"
#include "engine/Engine.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UIRows.h"
#include "player/PlayerMgr.h"
#include "social/chat/ChatWords.h"

#include <algorithm>

namespace kelmor
{

namespace
{
const Setting<int> kOnline{"PrivateChatUpdatePlayerRefreshTime", 5}; // minutes
constexpr float kFaceRoom = 118, kIconRoom = 84, kEdge = 24, kHead = 50, kTranslateRoom = 60;
constexpr int kMostLines = 25; // the longest message in Chinese needs 21
} // namespace

void UIChatFace::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Click); }

// The parent widget knows the player of the portrait.
void UIChatFace::Click()
{
    for (const Object* object = &GetObject(); object; object = object->Parent()) {
        if (const auto* line = object->Get<UIChatMessage>()) return SendUp(OnChatFaceClick_, line->Msg());
        if (const auto* talk = object->Get<UIChatSession>()) return SendUp(OnChatSessionPortraitClick_, talk->UserId());
    }
}

// ---- a line

void UIChatMessage::Describe(Type<Self>& type)
{
    type.Parts<&Self::playerPortrait, &Self::labelHeader, &Self::labelMsg, &Self::labelTime, &Self::iconReplay,
               &Self::btnTranslate>();
}

const TypeInfo& UIChatMessage::CellFor(const ChatLineInfo& line)
{
    return line.isNarrow ? TypeOf<UINarrowChatMessage>() : TypeOf<UIChatMessage>();
}

void UIChatMessage::Created() { labelMsg->SetOverflow(Overflow::GrowHeight, kMostLines); }

bool UIChatMessage::Show(const ChatLineInfo& line)
{
    m_msg = line.message;
    const bool hasFace = m_msg->ShowPortraitAndFrame(), isOpen = m_msg->link && m_msg->link->tapped;
    if (hasFace) {
        const proto::IdNameMapping* card = PlayerMgr::Instance().GetInfoById(m_msg->from, false);
        playerPortrait->Show(card ? std::string(card->portrait) : "", card ? std::string(card->portraitFrame) : "");
    }
    labelHeader->SetText(HeaderOf(*m_msg));
    const float left = hasFace ? kFaceRoom : kEdge, right = isOpen ? kIconRoom : kEdge;
    if (labelMsg->Width() != Width() - left - right) labelMsg->SetSize({Width() - left - right, 36});
    labelMsg->SetText(WordsOf(*m_msg));
    switch (m_msg->fate) {
    case MsgInfo::Fate::OnItsWay:
        labelTime->SetText(Text::Plain(ElapsedTime(*m_msg)));
        break;
    case MsgInfo::Fate::Waiting:
        labelTime->SetText(Text("CHAT_WAITING"));
        break;
    case MsgInfo::Fate::Lost:
        labelTime->SetText(Text("CHAT_LOST"));
        break;
    }
    const bool isForeign = !m_msg->IsSelf() && (m_msg->IsTyped() || m_msg->line.type == "recruit");
    btnTranslate->Offer(isForeign ? labelMsg->GetText() : std::string(), [this, hasFace, isOpen](const std::string& words) {
        labelMsg->SetText(words);
        Place(hasFace, isOpen);
        if (auto* lines = GetObject().GetAbove<UIRowsBase>(true)) lines->AskForPlacing();
    });
    Place(hasFace, isOpen);

    m_fading.Stop();
    SetAlpha(1);
    const ChatLinkRules* link = m_msg->link;
    if (const int lifetime = link && link->stays ? link->stays(m_msg->line) : 0; lifetime > 0) {
        const float fade = std::max(link->fades ? link->fades() : 1, 0.01f);
        m_fading = FadeOut(static_cast<double>(m_msg->line.time + lifetime - KUtility::NowSecond()) - fade, fade);
    }
    return true;
}

// The height depends on the text.
void UIChatMessage::Place(bool hasFace, bool isOpen)
{
    playerPortrait->GetObject().SetActive(hasFace);
    iconReplay->GetObject().SetActive(isOpen);
    const float left = hasFace ? kFaceRoom : kEdge;
    const float below = btnTranslate->GetObject().IsActiveSelf() ? kTranslateRoom : 18;
    const float height = std::max(kHead + labelMsg->PrintedSize().y + below, hasFace ? 112.0f : 0);
    SetSize({Width(), height});
    const Vec2 corner(-Width() / 2, height / 2);
    labelHeader->GetObject().SetLocalPosition(Vec3(corner + Vec2(left, -28), 0));
    labelMsg->GetObject().SetLocalPosition(Vec3(corner + Vec2(left, -kHead), 0));
    labelTime->GetObject().SetLocalPosition(Vec3(-corner.x - kEdge, corner.y - 28, 0));
    playerPortrait->GetObject().SetLocalPosition(Vec3(corner + Vec2(58, -56), 0));
    iconReplay->GetObject().SetLocalPosition(Vec3(-corner.x - 46, -12, 0));
    btnTranslate->GetObject().SetLocalPosition(Vec3(-corner.x - 84 - (isOpen ? kIconRoom : 0), -height / 2 + 30, 0));
}

Process UIChatMessage::FadeOut(double wait, double fade)
{
    co_await RealSeconds(std::max(wait, 0.0));
    for (const double end = Clock::Real() + fade; Clock::Real() < end; co_await NextFrame())
        SetAlpha(static_cast<float>((end - Clock::Real()) / fade));
    SetAlpha(0);
    SendUp(OnChatMessageFaded_); // the others close up
}

void UIChatMessage::Draw(Canvas& canvas, const Rect& area) const { theme::PaintSurface(canvas, theme::Surface::Card, area); }

// ---- a talk

Text SeenLast(std::string_view userId)
{
    const proto::IdNameMapping* card = PlayerMgr::Instance().GetInfoById(userId, false);
    if (!card || card->activetime <= 0) return {};
    const double seconds = static_cast<double>(KUtility::NowMilliSec() - card->activetime) / 1000;
    if (seconds < kOnline * 60) return "CHAT_ONLINE";
    return Text("CHAT_OFFLINE", {KUtility::GetFriendlyTimeString(seconds, true)});
}

void UIChatSession::Describe(Type<Self>& type)
{
    type.Parts<&Self::portrait, &Self::labelHeader, &Self::allianceName, &Self::labelMsg, &Self::labelTime,
               &Self::notification>();
}

bool UIChatSession::Show(const ChatSessionInfo& info)
{
    m_userId = info.userId;
    portrait->Show(info.portrait, info.portraitFrame);
    labelHeader->SetText(Text("CHAT_PRIVATE_HEADER", {std::to_string(info.level), info.name}));
    allianceName->SetText(Text::Plain(info.allianceName));
    labelMsg->SetOverflow(Overflow::Clip, 1);
    const std::string age = info.last ? ElapsedTime(*info.last) : "";
    const Text words = info.last ? WordsOf(*info.last) : Text();
    labelMsg->SetText(age.empty() ? words : Text::Ready(Text::Plain(age + ": ").Shown() + words.Shown()));
    labelTime->SetText(SeenLast(m_userId));
    notification->GetObject().SetActive(info.isUnread);
    return true;
}

void UIChatSession::Draw(Canvas& canvas, const Rect& area) const { theme::PaintSurface(canvas, theme::Surface::Card, area); }

} // namespace kelmor
