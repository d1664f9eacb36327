#include "social/chat/GamePanelChat.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/GameModes.h"
#include "engine/Template.h"
#include "engine/Unseen.h"
#include "engine/draw/Markup.h"
#include "platform/Trace.h"
#include "player/PlayerMgr.h"
#include "social/chat/ChatDialogs.h"
#include "social/chat/ChatMessageMonitor.h"
#include "social/chat/ChatSessions.h"
#include "social/chat/ChatWords.h"
#include "social/chat/PrivateChatHistory.h"
#include "social/chat/UIChatMessageBottom.h"
#include "ui/GameUI.h"
#include "ui/IdleDetector.h"
#include "ui/TextInput.h"
#include "ui/TutorialOverlay.h"
#include "ui/hud/GameUICommon.h"

#include <algorithm>

namespace kelmor
{

namespace
{
const Setting<int> kMost{"ChatMessageCountMax", 300}, kExpireTime{"ChatMessageExpireTime", 21600},
    kMaxCharacter{"ChatMessageMaxCharacter", 300};
const Setting<float> kUpdateInterval{"ChatMessageUpdateInterval", 30};
const Setting<bool> kShowOptions{"ShowChatOptions", false};
constexpr float kTalkHead = 92; // height of the heading above a private chat

const char* NameOf(ChatWindowType window)
{
    constexpr std::array kNames{"world", "sessions", "alliance", "session", "tv", "none"};
    return kNames[static_cast<std::size_t>(window)];
}
} // namespace

void GamePanelChat::Describe(Type<Self>& type)
{
    type.Fields<&Self::isMini, &Self::list, &Self::listX, &Self::top, &Self::inputY>();
    type.Part<&Self::tabWorld>(IsTab("World"));
    type.Part<&Self::tabPrivate>(IsTab("Private"));
    type.Part<&Self::tabAlliance>(IsTab("Alliance"));
    type.Text<&Self::tabWorld>("CHAT_TAB_WORLD");
    type.Text<&Self::tabPrivate>("CHAT_TAB_PRIVATE");
    type.Text<&Self::tabAlliance>("CHAT_TAB_ALLIANCE");
    type.Parts<&Self::inputRoot, &Self::input, &Self::lines, &Self::sessions, &Self::labelEmpty, &Self::sessionRoot,
               &Self::labelSessionPlayerPortrait, &Self::labelSessionName, &Self::sessionOnline>();
    type.Button<&Self::buttonSend>(&Self::OnInputSubmit, "ChatSend");
    type.Text<&Self::buttonSend>("CHAT_SEND");
    type.Button<&Self::buttonToggle>(&Self::OnClose, "ChatClose");
    type.Button<&Self::btnChatOptions>(&Self::OnChatOptionsClick, "ChatOptions");
    type.Button<&Self::buttonSessionBack>(&Self::BackToSessions);
    type.Button<&Self::removeBtn>(&Self::HandleOnRemoveClick);
    type.Text<&Self::removeBtn>("CHAT_REMOVE");
    type.On(OnTabFilterChanged_, &Self::TabChanged);
    type.On(OnChatMessageClick_, &Self::OnChatMessageClick);
    type.On(OnChatFaceClick_, &Self::OnFaceClick);
    type.On(OnChatMessageFaded_, &Self::Changed);
    type.On(OnChatSessionClick_, &Self::OnChatSessionClick);
    type.On(OnChatSessionPortraitClick_, &Self::OnChatSessionPortraitClick);
}

void GamePanelChat::Begin()
{
    GameUICommon* hud = GameUICommon::Current();
    if (!hud || !hud->left) return;
    const TemplatePtr source = FindTemplate("Game/panel_chat");
    if (!source || !source->File()) return LogError("There is no panel for the chat");
    Object& panel = source->CopyInactive(hud->left.Get());
    hud->SetChat(panel.Get<GamePanelChat>());
    ShowsNotice::On(*hud->buttonChat, kPrivateChatNotice);
    hud->buttonChat->GetObject().GetOrAdd<GamePanelChatToggle>();
}

void GamePanelChat::Created()
{
    input->validator = &CharacterValidator::OnInputValidateCommon;
    input->limit = static_cast<std::size_t>(std::max(kMaxCharacter.Get() - static_cast<int>(kPlayerWords.size()), 1));
    input->hint = Text("CHAT_HINT").Shown();
    On(input->onSubmit, &Self::OnInputSubmit);
    On(input->onChanged, &Self::OnInputChange);
    buttonToggle->TakeBackKey();
    buttonSessionBack->TakeBackKey();
    if (isMini) m_window = ChatWindowType::TV;
    if (!isMini) {
        ShowsNotice::On(*tabWorld, kWorldChatNotice);
        ShowsNotice::On(*tabPrivate, kPrivateChatNotice);
        ShowsNotice::On(*tabAlliance, kAllianceChatNotice);
    }
    Place();
}

void GamePanelChat::Enabled()
{
    On(ChatMgr::onMessageReceived, &Self::Changed);
    On(ChatMgr::OnMessagesCleared, &Self::Changed);
    On(ChatMgr::OnChatSettingChanged, &Self::Changed);
    On(ChatSessions::onChanged, &Self::Changed);
    On(PlayerMgr::onNameCacheUpdated, &Self::Changed);
    On(GameModes::Instance().onGameModeChanged, &Self::ModeChanged);
    Repeat(kUpdateInterval, kUpdateInterval, &Self::Changed);
    SwitchTo(m_window);
}

// While the panel is closed, messages only count as unread.
void GamePanelChat::Disabled()
{
    Off(ChatMgr::onMessageReceived, &Self::Changed);
    Off(ChatMgr::OnMessagesCleared, &Self::Changed);
    Off(ChatMgr::OnChatSettingChanged, &Self::Changed);
    Off(ChatSessions::onChanged, &Self::Changed);
    Off(PlayerMgr::onNameCacheUpdated, &Self::Changed);
    Off(GameModes::Instance().onGameModeChanged, &Self::ModeChanged);
    Cancel(&Self::Changed);
    ChatMessageMonitor::Instance().SetCurrentContainer("");
    GameDialogRemoteUserMenu::Close();
    GameDialogChatOptions::Close();
}

// ---- as the HUD knows it

bool GamePanelChat::IsShown() const { return GetObject().IsActiveSelf(); }
void GamePanelChat::Show(bool shown) { GetObject().SetActive(shown); }
void GamePanelChat::OnClose()
{
    if (GameUICommon* hud = GameUICommon::Current(); hud && !isMini) hud->SetChatPanel(false);
}
void GamePanelChat::ModeChanged(proto::GameMode, proto::GameMode to)
{
    if (to != proto::GAMEMODE_MANOR && to != proto::GAMEMODE_TV) OnClose();
}

void GamePanelChat::SetInfoBar(ChatPosition position)
{
    GameUICommon* hud = GameUICommon::Current();
    if (!hud) return;
    if (!m_bar) m_bar = Object::Make("panelChatBottom", &hud->GetObject()).Add<UIChatMessageBottom>();
    m_bar->SetPosition(position);
}

void GamePanelChat::ChatTo(const proto::IdNameMapping& somebody)
{
    if (std::string_view(somebody.userId).empty()) return;
    ChatSessions::Open(somebody);
    SwitchTo(ChatWindowType::Session);
}

// ---- windows

void GamePanelChat::TabChanged(const std::string& filter)
{
    if (isMini) return;
    IdleDetector::Ping();
    GameDialogRemoteUserMenu::Close();
    GameDialogChatOptions::Close();
    if (filter == "Private" && m_window == ChatWindowType::Session) return; // the tabs' start repeats the selected one
    SwitchTo(filter == "World"      ? ChatWindowType::World
             : filter == "Alliance" ? ChatWindowType::Alliance
                                    : ChatWindowType::Session);
}

void GamePanelChat::SwitchTo(ChatWindowType window)
{
    if (window == ChatWindowType::Session && !ChatSessions::Find(ChatSessions::Current())) window = ChatWindowType::Sessions;
    m_window = window;
    if (window == ChatWindowType::Sessions) ChatSessions::SetCurrent("");
    if (auto* tabs = isMini ? nullptr : GetObject().Get<TabManager>())
        tabs->SwitchToTab(window == ChatWindowType::World      ? "World"
                          : window == ChatWindowType::Alliance ? "Alliance"
                                                               : "Private",
                          false);
    using Monitor = ChatMessageMonitor;
    Monitor::Instance().SetCurrentContainer(window == ChatWindowType::World      ? Monitor::CONTAINER_WORLD
                                            : window == ChatWindowType::Alliance ? Monitor::CONTAINER_ALLIANCE
                                            : window == ChatWindowType::Session
                                                ? Monitor::GetPrivateContainerName(ChatSessions::Current())
                                                : "");
    ChangeDraft();
    Place();
    lines->ResetPosition();
    Changed();
}

// Each window and each private chat has its own draft.
void GamePanelChat::ChangeDraft()
{
    const bool isTalk = m_window == ChatWindowType::Session;
    std::string draft = NameOf(m_window) + (isTalk ? "/" + ChatSessions::Current() : std::string());
    if (draft == m_draft) return;
    m_drafts[std::exchange(m_draft, std::move(draft))] = input->Value();
    input->SetSilently(m_drafts[m_draft]);
    AllowSending();
}

void GamePanelChat::Place()
{
    const bool isList = m_window == ChatWindowType::Sessions, isTalk = m_window == ChatWindowType::Session;
    inputRoot->GetObject().SetActive(!isList);
    sessionRoot->GetObject().SetActive(isTalk);
    lines->GetObject().SetActive(!isList);
    sessions->GetObject().SetActive(isList);
    btnChatOptions->GetObject().SetActive(!isMini && kShowOptions);

    const float head = isTalk ? kTalkHead : 0, field = inputY - top;
    Vec3 place = inputRoot->GetObject().LocalPosition();
    place.y = inputY - head;
    inputRoot->GetObject().SetLocalPosition(place);
    const auto fit = [&](UIRowsBase& rows, float above) {
        rows.SetRoom({list.x, list.y - above});
        const Vec2 middle(listX, top - above - (list.y - above) / 2);
        rows.GetObject().SetLocalPosition(Vec3(middle - rows.Frame().ClipOffset(), 0));
    };
    fit(*lines, head);
    fit(*sessions, -field);
}

void GamePanelChat::Changed()
{
    if (!std::exchange(m_isAsked, true)) UIView::BeforeDrawing(*this, &Self::Fill);
}

std::vector<ChatLineInfo> GamePanelChat::Lines() const
{
    std::vector<ChatLineInfo> shown;
    const bool isTalk = m_window == ChatWindowType::Session;
    const double oldest = isTalk ? -1e12 : KUtility::realtimeSinceStartup() - kExpireTime;
    const auto add = [&](const std::deque<MsgInfoPtr>& log) {
        shown.reserve(log.size());
        for (auto message = log.rbegin(); message != log.rend(); ++message)
            if ((*message)->time > oldest && kelmor::IsShown(**message)) {
                ChatMgr::TryRefillSenderInfo(**message); // the name arrived later
                shown.push_back({*message, isMini});
            }
    };
    if (const ChatSession* talk = isTalk ? ChatSessions::Find(ChatSessions::Current()) : nullptr) add(talk->lines);
    if (!isTalk)
        add(ChatMgr::Instance().LogOf(m_window == ChatWindowType::Alliance ? MessageSource::Alliance
                                      : m_window == ChatWindowType::TV     ? MessageSource::TV
                                                                           : MessageSource::World));
    // The latest first, also where it came late.
    std::ranges::stable_sort(shown, std::greater(), [](const ChatLineInfo& line) { return line.message->time; });
    return shown;
}

std::vector<ChatSessionInfo> GamePanelChat::Sessions() const
{
    std::vector<ChatSessionInfo> shown;
    for (const auto& talk : ChatSessions::All()) {
        if (PlayerMgr::Instance().HasBlocked(talk->userId)) continue;
        shown.push_back(
            {.userId = talk->userId,
             .name = talk->name,
             .allianceName = talk->allianceName,
             .portrait = talk->portrait,
             .portraitFrame = talk->portraitFrame,
             .level = talk->level,
             .last = talk->lines.empty() ? nullptr : talk->lines.back(),
             .isUnread = ChatMessageMonitor::Instance().HasUnread(ChatMessageMonitor::GetPrivateContainerName(talk->userId))});
    }
    return shown;
}

void GamePanelChat::Fill()
{
    m_isAsked = false;
    if (!IsActive()) return;
    if (m_window == ChatWindowType::Session && ChatSessions::Current().empty()) return SwitchTo(ChatWindowType::Sessions);
    const bool hasAlliance = ChatMgr::AllianceId() > 0;
    tabAlliance->SetClickable(hasAlliance);
    if (m_window == ChatWindowType::Alliance && !hasAlliance) return SwitchTo(ChatWindowType::World);
    std::size_t count = 0;
    if (m_window == ChatWindowType::Sessions) {
        sessions.Show(Sessions(), {.keepPlace = true});
        count = sessions->Count();
    } else {
        lines.Show(Lines(), {.most = kMost, .keepPlace = true, .keepRows = true});
        count = lines->Count();
    }
    labelEmpty->GetObject().SetActive(count == 0);
    labelEmpty->SetText(Text(m_window == ChatWindowType::Sessions ? "CHAT_NO_TALKS" : "CHAT_NO_MESSAGES"));
    const ChatSession* talk = m_window == ChatWindowType::Session ? ChatSessions::Find(ChatSessions::Current()) : nullptr;
    if (!talk) return;
    labelSessionPlayerPortrait->Show(talk->portrait, talk->portraitFrame);
    labelSessionName->SetText(Text("CHAT_PRIVATE_HEADER", {std::to_string(talk->level), talk->name}));
    const std::string seen = SeenLast(talk->userId).Shown(), alliance = Text::Plain(talk->allianceName).Shown();
    sessionOnline->SetText(Text::Ready(seen + (seen.empty() || alliance.empty() ? "" : ", ") + alliance));
}

// ---- writing

void GamePanelChat::OnInputChange()
{
    IdleDetector::Ping();
    AllowSending();
}

void GamePanelChat::AllowSending() { buttonSend->SetClickable(!Words().empty()); }

std::string GamePanelChat::Words() const { return std::string(TrimUnseen(StripMarkup(input->Value()))); }

void GamePanelChat::OnInputSubmit()
{
    IdleDetector::Ping();
    const std::string words = Words();
    if (words.empty()) return;
    const std::string text = std::string(kPlayerWords) + words;
    ChatMgr& chat = ChatMgr::Instance();
    ChatSent sent;
    switch (m_window) {
    case ChatWindowType::Session:
        ChatSessions::Say(ChatSessions::Current(), text);
        sent.uid = text;
        break;
    case ChatWindowType::Alliance:
        sent = chat.SendAllianceMsg(text);
        break;
    case ChatWindowType::TV:
        sent = chat.SendTVMsg(text, false, true, true);
        break;
    default:
        sent = chat.SendWorldMsg(text);
        break;
    }
    if (!sent) return; // it stays there for another try
    if (sent.waits) Toast("CHAT_NOT_CONNECTED");
    input->SetSilently("");
    AllowSending();
    Trace("player_chat_sent", {{"chat_channel", NameOf(m_window)}});
}

// ---- tapping

void GamePanelChat::OnChatMessageClick(const MsgInfoPtr& message)
{
    GameDialogRemoteUserMenu::Close();
    GameDialogChatOptions::Close();
    if (!message->link || !message->link->tapped) return;
    if (TutorialOverlay::IsOpMasked()) return Toast("CHAT_LINK_NOT_AVAILABLE");
    if (GameUI::CurrentScreen() != "Manor") return Toast("CHAT_LINK_NOT_IN_CITY");
    message->link->tapped(message->line);
}

void GamePanelChat::OnFaceClick(const MsgInfoPtr& message)
{
    if (message->special || message->IsSelf()) return;
    GameDialogRemoteUserMenu::Open(message->from, m_window == ChatWindowType::Session || m_window == ChatWindowType::TV);
}

void GamePanelChat::OnChatSessionClick(const std::string& userId)
{
    IdleDetector::Ping();
    ChatSessions::SetCurrent(userId);
    SwitchTo(ChatWindowType::Session);
}
void GamePanelChat::OnChatSessionPortraitClick(const std::string& userId) { GameDialogRemoteUserMenu::Open(userId, true); }

Process GamePanelChat::HandleOnRemoveClick()
{
    const std::string partner = ChatSessions::Current();
    if (partner.empty() || !co_await Ask("CHAT_PRIVATE_REMOVE", "CHAT_PRIVATE_REMOVE_CONTEXT")) co_return;
    ChatSessions::Remove(partner);
    SwitchTo(ChatWindowType::Sessions);
}

void GamePanelChat::OnChatOptionsClick() { GameDialogChatOptions::Open(); }

} // namespace kelmor
