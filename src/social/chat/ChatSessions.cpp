#include "social/chat/ChatSessions.h"

#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "core/Ask.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "net/Send.h"
#include "player/PlayerMgr.h"
#include "social/chat/ChatMessageMonitor.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/PrivateChatHistory.h"

#include <algorithm>

namespace kelmor
{

namespace
{
const Setting<int> kMost{"PrivateMaxCount", 50}; // 0: no limit
const Setting<int> kLines{"ChatMessageCountMax", 300};
const Setting<int> kRefresh{"PrivateChatUpdatePlayerActiveTime", 0}; // minutes

struct State
{
    std::vector<std::unique_ptr<ChatSession>> all;
    std::string current;
    bool isRead = false;
    double asked = 0; // when the server was last asked who is online, in real seconds
};
Session<State> s;

ChatSession* Known(std::string_view userId)
{
    const auto* found = FindIn(s->all, userId, [](const auto& one) -> std::string_view { return one->userId; });
    return found ? found->get() : nullptr;
}

void Show(ChatSession& session, const proto::IdNameMapping& card)
{
    session.name = card.userName;
    session.level = card.level;
    session.allianceName = card.allianceName;
    session.portrait = card.portrait;
    session.portraitFrame = card.portraitFrame;
}

ChatSession& Make(const std::string& userId)
{
    if (ChatSession* known = Known(userId)) return *known;
    auto& made = *s->all.emplace_back(std::make_unique<ChatSession>());
    made.userId = userId;
    if (const proto::IdNameMapping* card = PlayerMgr::Instance().GetInfoById(userId)) Show(made, *card);
    return made;
}

void Sort()
{
    std::ranges::stable_sort(s->all, std::greater(), [](const auto& one) { return one->time; });
}

// Takes the partner's data from the message if nothing better is known.
void Add(const MsgInfoPtr& message)
{
    const bool isOwn = message->from.empty();
    ChatSession& session = Make(isOwn ? message->to : message->from);
    if (session.name.empty()) {
        session.name = isOwn ? message->toName : message->senderName;
        session.level = isOwn ? message->toLevel : message->senderLevel;
        session.allianceName = isOwn ? message->toAllianceName : message->senderAllianceName;
        session.portrait = message->senderPortrait;
        session.portraitFrame = message->senderPortraitFrame;
    }
    session.lines.push_back(message);
    if (kLines > 0 && std::cmp_greater(session.lines.size(), kLines.Get())) session.lines.pop_front();
    session.time = std::max(session.time, message->time);
}

// Removes the chat with the oldest last message if there are too many.
void KeepLimit()
{
    Sort();
    while (kMost > 0 && std::cmp_greater(s->all.size(), kMost.Get())) {
        const auto last =
            std::ranges::find_if(s->all.rbegin(), s->all.rend(), [](const auto& one) { return one->userId != s->current; });
        if (last == s->all.rend()) break;
        const std::string gone = (*last)->userId;
        s->all.erase(std::next(last).base());
        PrivateChatHistory::UpdateHistory(gone);
        PrivateChatHistory::RemoveFriend(gone);
    }
}

void Read()
{
    if (std::exchange(s->isRead, true)) return;
    for (const SaveFriendInfo& info : PrivateChatHistory::InitFriendList()) {
        ChatSession& session = Make(info.uid);
        if (!session.name.empty()) continue;
        session.name = info.uName;
        session.level = info.ulv;
        session.allianceName = info.aName;
        session.portrait = info.uIcon;
        session.portraitFrame = info.uIconF;
    }
    for (const MsgInfoPtr& message : PrivateChatHistory::ParesHistoryFromJson()) Add(message);
    KeepLimit();
}

void AskWhoIsOnline()
{
    if (s->all.empty() || (s->asked > 0 && Clock::Real() < s->asked + std::max(*kRefresh, 1) * 60.0)) return;
    s->asked = Clock::Real();
    proto::MsgIdNameMappingReq request;
    for (const auto& session : s->all) request.userIds.push_back(session->userId);
    Send<proto::MSG_ID_NAME_MAPPING_REQ>(std::move(request));
}
} // namespace

const std::vector<std::unique_ptr<ChatSession>>& ChatSessions::All()
{
    Read();
    AskWhoIsOnline();
    for (const auto& session : s->all) // names may have come
        if (const proto::IdNameMapping* card = PlayerMgr::Instance().GetInfoById(session->userId)) Show(*session, *card);
    return s->all;
}

ChatSession* ChatSessions::Find(std::string_view userId)
{
    Read();
    return Known(userId);
}

ChatSession& ChatSessions::Open(const proto::IdNameMapping& partner)
{
    Read();
    ChatSession& session = Make(partner.userId);
    if (session.name.empty()) Show(session, partner);
    session.time = KUtility::realtimeSinceStartup();
    s->current = session.userId;
    KeepLimit();
    onChanged();
    return session;
}

void ChatSessions::Say(const std::string& userId, const std::string& text)
{
    Read();
    const ChatSession& session = Make(userId);
    const ChatSent sent = ChatMgr::Instance().SendMsg(userId, text);
    auto message = std::make_shared<MsgInfo>();
    message->source = MessageSource::Player;
    message->time = KUtility::realtimeSinceStartup();
    message->uid = sent.uid;
    message->msg = text;
    message->to = userId;
    message->toName = session.name;
    message->toLevel = session.level;
    message->fate = sent.waits ? MsgInfo::Fate::Waiting : MsgInfo::Fate::OnItsWay;
    message->line.time = KUtility::NowSecond();
    message->link = message->IsTyped() ? nullptr : ChatLink::Read(text, message->line);
    Add(message);
    if (!sent.waits) PrivateChatHistory::SaveSendMessage(*message); // otherwise it would look sent after a restart
    KeepLimit();
    onChanged();
}

void ChatSessions::Hear(const MsgInfoPtr& message)
{
    if (message->source != MessageSource::Player || message->special) return;
    // The message may be late, and its sender offline again.
    PlayerMgr::Instance().UpdateIdNameCacheLastActive(message->from, message->line.time * 1000);
    if (!s->isRead) return; // it will be read from the disk
    Add(message);
    KeepLimit();
    onChanged();
}

void ChatSessions::HearFate(const std::string& uid, MsgInfo::Fate fate)
{
    for (const auto& session : s->all) {
        const auto* said = FindIn(session->lines, uid, &MsgInfo::uid);
        if (!said) continue;
        const bool isSaved = std::exchange((*said)->fate, fate) == MsgInfo::Fate::OnItsWay;
        if (fate == MsgInfo::Fate::OnItsWay && !isSaved) PrivateChatHistory::SaveSendMessage(**said);
        if (fate == MsgInfo::Fate::Lost && isSaved) PrivateChatHistory::RemoveMessage(uid);
        if (fate == MsgInfo::Fate::Lost) Toast(Text("CHAT_MESSAGE_LOST", {session->name}), MessageType::Warning);
        onChanged();
    }
}

void ChatSessions::Remove(const std::string& userId)
{
    std::erase_if(s->all, [&](const auto& one) { return one->userId == userId; });
    if (s->current == userId) s->current.clear();
    PrivateChatHistory::UpdateHistory(userId);
    PrivateChatHistory::RemoveFriend(userId);
    ChatMessageMonitor::Instance().MarkAsRead(ChatMessageMonitor::GetPrivateContainerName(userId));
    if (Contains(Me().friendList, userId)) Send<proto::MSG_REMOVE_FRIEND_REQ>({.removePlayerUserId = userId});
    onChanged();
}

const std::string& ChatSessions::Current() { return s->current; }
void ChatSessions::SetCurrent(const std::string& userId) { s->current = userId; }

} // namespace kelmor
