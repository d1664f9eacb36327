#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "core/Ask.h"
#include "core/ChatCommands.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "engine/Text.h"
#include "net/KNetworkClient.h"
#include "player/PlayerMgr.h"
#include "proto/Table.h"
#include "social/chat/ChatMgr.h"

#include <algorithm>
#include <fmt/format.h>
#include <ranges>

// Sending, receiving and distributing messages.
namespace kelmor
{

namespace
{
const Setting<int> kMaxCharacter{"ChatMessageMaxCharacter", 300}, kExpireTime{"ChatMessageExpireTime", 21600},
    kLevelLimit{"ChatLevelLimit", 5}, kMaxLog{"ChatMessageMaxLog", 100}, kMostShown{"ChatMessageCountMax", 300},
    kPendingMax{"ChatPendingMessageMax", 20}, kPendingTimeOut{"ChatPendingMessageTimeOut", 900};
const Setting<std::string> kSpecialSenders{"ChatSpecialSenders", ""}, kSpecialSender{"ChatSpecialSenderDefault", ""};
const Setting<bool> kHasInterval{"EnableChatIntervalLimit", true}, kLimitsSame{"EnableChatLimit", false};
const Setting<float> kInterval{"ChatIntervalLimitSecond", 4};
const Setting<int> kSameLength{"ChatSameMessageLength", 10}, kSameTime{"ChatSameMessageTime", 300},
    kSameHistory{"ChatSameMessageSendCount", 20}, kSameCount{"ChatSameMessageCount", 1};
constexpr double kQueryTimeout = 10;      // s
constexpr int kMostInFrame = 100;         // messages that are handled in one frame
constexpr std::size_t kHeardMax = 2000;   // then the expired ones are forgotten
constexpr std::size_t kLongestValue = 20; // a name with a level, or a 64-bit number

// Whether a player's message may be shown in the game's name. Such a message consists of the game's own texts. The player's
// client only fills in names and numbers, which are too short for words of the player's own.
bool IsNotice(const MsgInfo& message)
{
    constexpr std::string_view kMark = "LOC_", kAllianceNews = "LOC_ALLIANCE/MSG_";
    const auto isText = [&](const std::string& piece) {
        return piece.starts_with(kMark) && Localisation::Find(piece.substr(kMark.size()));
    };
    const auto isShort = [](const std::string& value) { return Length16(value) <= kLongestValue; };
    if (message.link) return message.link->isNotice && std::ranges::all_of(message.line.values, isShort);
    const std::vector<std::string> pieces = Split(message.msg, '#');
    return !message.IsTyped() && pieces.size() > 1 && pieces[1].starts_with(kAllianceNews) && isText(pieces[1]) &&
           std::all_of(pieces.begin() + 2, pieces.end(),
                       [&](const std::string& piece) { return isShort(piece) || isText(piece); });
}

bool EndedBefore(const MsgInfo& end, const MsgInfo& request)
{
    return end.link->endsTopic && request.link->began && end.line.time < request.link->began(request.line);
}
} // namespace

Event<const MsgInfoPtr&> ChatMgr::onMessageReceived;
Event<MessageSource> ChatMgr::OnMessagesCleared;
Event<const std::string&, MsgInfo::Fate> ChatMgr::OnFateKnown;
Event<> ChatMgr::OnChatSettingChanged;

bool ChatMgr::IsSpecialSender(std::string_view sender)
{
    const auto isSender = [&](const auto& one) { return std::string_view(one.begin(), one.end()) == sender; };
    return !sender.empty() && std::ranges::any_of(*kSpecialSenders | std::views::split(','), isSender);
}

// ---- saying something

bool ChatMgr::ChatLevelLimit()
{
    if (Me().Level() >= kLevelLimit) return false;
    Toast(Text("CHAT_LEVEL_LIMIT", {std::to_string(*kLevelLimit)}), MessageType::Warning);
    return true;
}

ChatSent ChatMgr::SendMessage(const char* type, std::string address, const ChatBodyInfo& body)
{
    ChatStanza message{.type = type, .id = Random::Guid(), .address = std::move(address), .body = body.Write()};
    const std::string uid = message.id;
    if (IsWorking() && m_pendingMessages.empty()) { // what waits was said before
        m_unheard.push_back(message);
        m_line.Send(message);
        return {uid};
    }
    if (m_pendingMessages.size() > static_cast<std::size_t>(std::max(kPendingMax.Get(), 0))) {
        const ChatStanza lost = std::move(m_pendingMessages.front().msg);
        m_pendingMessages.pop_front();
        Lose(lost);
    }
    m_pendingMessages.push_back({std::move(message), Clock::Real() + kPendingTimeOut});
    return {uid, true};
}

void ChatMgr::SendPendingMessages()
{
    if (!IsWorking()) return;
    for (PendingMsg& pending : std::exchange(m_pendingMessages, {})) {
        if (Clock::Real() > pending.timeoutTime) {
            Lose(pending.msg);
            continue;
        }
        m_unheard.push_back(pending.msg);
        m_line.Send(pending.msg);
        OnFateKnown(pending.msg.id, MsgInfo::Fate::OnItsWay);
    }
}

// Private chats mark the message and inform the player. For rooms this is done here, except for automatic messages.
void ChatMgr::Lose(const ChatStanza& message)
{
    OnFateKnown(message.id, MsgInfo::Fate::Lost);
    const auto body = ChatBodyInfo::CreateFromJSON(message.body);
    if (message.type == "groupchat" && body && body->sender.empty()) Toast("CHAT_WORDS_LOST", MessageType::Warning);
}

ChatSent ChatMgr::SendMsg(const std::string& userId, const std::string& text)
{
    return SendMessage("chat", GetUserJid(userId), {.msg = text});
}
ChatSent ChatMgr::SendSystemMsg(const std::string& userId, const std::string& text)
{
    return SendMessage("chat", GetUserJid(userId), {.msg = text, .sender = kSpecialSender});
}
ChatSent ChatMgr::SendAllianceNotify(const std::string& text, const std::string& sender)
{
    if (AllianceId() <= 0) return {};
    return SendMessage("groupchat", GetAllianceRoomJid(AllianceId()),
                       {.msg = text, .sender = sender.empty() ? kSpecialSender.Get() : sender});
}
ChatSent ChatMgr::SendAllianceMsg(const std::string& text)
{
    if (AllianceId() <= 0) return {};
    return SendMessage("groupchat", GetAllianceRoomJid(AllianceId()), {.msg = text});
}
ChatSent ChatMgr::SendWorldNotify(const std::string& text, const std::string& sender)
{
    if (!IsChannelValid(WorldChannel())) return {};
    return SendMessage("groupchat", WorldRoomJid(), {.msg = text, .sender = sender.empty() ? kSpecialSender.Get() : sender});
}
ChatSent ChatMgr::SendWorldMsg(const std::string& text)
{
    if (!IsChannelValid(WorldChannel()) || ChatLevelLimit()) return {};
    return SendLimited(text, WorldRoomJid(), m_saidInWorld, false, true);
}
ChatSent ChatMgr::SendTVMsg(const std::string& text, bool disableSame, bool levelLimit, bool timeLimit)
{
    // The player's words wait for the connection, hearts and gems don't.
    if ((m_tvRoom.empty() && !text.starts_with(kPlayerWords)) || m_tvChannel.empty() || (levelLimit && ChatLevelLimit()))
        return {};
    return SendLimited(text, TVRoomJid(), m_saidInTV, disableSame, timeLimit);
}

ChatSent ChatMgr::SendLimited(const std::string& text, const std::string& room, std::deque<SaidBefore>& before,
                              bool disableSame, bool timeLimit)
{
    const double now = Clock::Real();
    if (kHasInterval && timeLimit && now - m_lastSendMsgTime < kInterval) {
        Toast("PROMO_CODE_REFUSED_USE", MessageType::Warning);
        return {};
    }
    const bool isCounted = kLimitsSame && std::cmp_greater(Length16(text), kSameLength.Get());
    if (isCounted && !disableSame) {
        const auto same = std::ranges::count_if(
            before, [&](const SaidBefore& said) { return said.text == text && now - said.time < kSameTime; });
        if (same >= kSameCount) return {};
    }
    if (timeLimit) m_lastSendMsgTime = now;
    const ChatSent sent = SendMessage("groupchat", room, {.msg = text});
    if (!isCounted) return sent;
    before.push_back({text, now});
    if (std::cmp_greater(before.size(), kSameHistory.Get())) before.pop_front();
    return sent;
}

// ---- hearing it

void ChatMgr::OnMessage(const ChatStanza& stanza)
{
    const auto body = ChatBodyInfo::CreateFromJSON(stanza.body);
    auto message = std::make_shared<MsgInfo>();
    message->uid = stanza.id;
    message->msg =
        std::string(First16(body ? body->msg : stanza.body, static_cast<std::size_t>(std::max(kMaxCharacter.Get(), 0))));
    if (message->msg.empty()) return;

    // The sender is known by the address, because the chat server vouches for it, and never by the text. Addresses of other
    // servers and of rooms that the player hasn't entered prove nothing.
    const bool isRoom = stanza.type == "groupchat";
    const std::string bare = stanza.address.substr(0, stanza.address.find('/'));
    const std::size_t at = bare.find('@');
    const std::string speaker = isRoom ? GetJidResource(stanza.address) : at == bare.npos ? "" : GetUserId(bare);
    const bool isService = speaker.empty() || IsSpecialSender(speaker);
    if (isRoom) {
        const auto source = GetGroupMessageSource(stanza.address);
        if (!source) return; // also what was on its way when the player left
        message->source = *source;
    } else if (bare.substr(at == bare.npos ? 0 : at + 1) != m_domain) {
        return;
    } else if (isService && stanza.type == "normal") {
        constexpr std::array kNames{"Player", "Alliance", "World", "TV"};
        const std::string to = body ? body->to : "";
        const auto named = std::ranges::find(kNames, to) - kNames.begin();
        const auto number = Parse<int>(to).value_or(static_cast<int>(named));
        message->source =
            number >= 0 && number < std::ssize(kNames) ? static_cast<MessageSource>(number) : MessageSource::World;
    } else {
        message->source = MessageSource::Player;
    }
    if (!isService) message->from = speaker;
    std::erase_if(m_unheard, [&](const ChatStanza& said) { return said.id == stanza.id; });
    std::erase_if(m_pendingMessages, [&](const PendingMsg& said) { return said.msg.id == stanza.id; }); // it did arrive
    const double age = stanza.stamp ? std::max(0.0, static_cast<double>(KUtility::NowTimestamp() - *stanza.stamp)) : 0;
    message->history = stanza.stamp.has_value();
    message->time = KUtility::realtimeSinceStartup() - age;
    message->line.sender = message->from;
    message->line.time = KUtility::NowSecond() - static_cast<std::int64_t>(age);
    message->link = message->IsTyped() ? nullptr : ChatLink::Read(message->msg, message->line);
    const std::string shown = body ? body->sender : "";
    message->special = isService || (IsSpecialSender(shown) && IsNotice(*message));
    message->sender = !message->special ? speaker : !shown.empty() ? shown : speaker.empty() ? kSpecialSender.Get() : speaker;
    m_messages.push_back(std::move(message));
}

// Sent again after a break, or replayed by a room.
bool ChatMgr::IsHeardBefore(MsgInfo& message)
{
    if (message.uid.empty()) {
        const auto& log = m_messageLog[static_cast<std::size_t>(message.source)];
        return message.history && std::ranges::any_of(log, [&](const MsgInfoPtr& one) { return *one == message; });
    }
    const double now = Clock::Real();
    while (m_heard.size() > kHeardMax && now - m_heard.front().time > kExpireTime) {
        m_heardIds.erase(m_heard.front().id);
        m_heard.pop_front();
    }
    // A service may use a number again, or send it to two rooms.
    std::string id = fmt::format("{}/{}/{}/{}", message.from, message.uid, static_cast<int>(message.source), message.msg);
    if (m_heardIds.contains(id)) {
        message.isKnown = message.history && std::exchange(std::ranges::find(m_heard, id, &Heard::id)->isCleared, false);
        return !message.isKnown;
    }
    m_heard.push_back({std::move(id), now, message.source});
    m_heardIds.insert(m_heard.back().id);
    return false;
}

void ChatMgr::DispatchMessages(double now)
{
    if (!m_queryingMessages.empty()) {
        std::vector<MsgInfoPtr> ready;
        std::erase_if(m_queryingMessages, [&](const QueryingMsg& one) {
            if (now < one.timeoutTime) return false;
            ready.push_back(one.msg);
            return true;
        });
        for (const MsgInfoPtr& message : ready) DispatchMessage(message);
    }
    for (int count = 0; count < kMostInFrame && !m_messages.empty(); ++count) {
        const MsgInfoPtr message = std::move(m_messages.front());
        m_messages.pop_front();
        if (message->history && now - message->time >= kExpireTime) continue;
        if (IsHeardBefore(*message)) continue;
        if (message->source == MessageSource::Alliance &&
            (AllianceId() < 1 ||
             (message->history && message->special && message->msg.find("ALLIANCE/MSG_LEAVE") != std::string::npos)))
            continue;
        if (!message->special) {
            const proto::IdNameMapping* card = PlayerMgr::Instance().GetInfoById(message->from);
            if (!card) {
                m_queryingMessages.push_back({message, now + kQueryTimeout});
                continue;
            }
            message->FillSenderInfo(*card);
        }
        DispatchMessage(message);
    }
}

void ChatMgr::NamesArrived(const std::vector<proto::IdNameMapping>& records)
{
    for (QueryingMsg& waiting : m_queryingMessages) {
        const auto* card = FindIn(records, [&](const auto& one) { return one.userId == waiting.msg->from; });
        if (!card) continue;
        waiting.msg->FillSenderInfo(*card);
        waiting.timeoutTime = 0;
    }
}

bool ChatMgr::TryRefillSenderInfo(MsgInfo& message)
{
    if (message.special || !message.senderName.empty()) return false;
    const proto::IdNameMapping* card = PlayerMgr::Instance().GetInfoById(message.from, false);
    if (card) message.FillSenderInfo(*card);
    return card != nullptr;
}

void ChatMgr::DispatchMessage(const MsgInfoPtr& message)
{
    if (PlayerMgr::Instance().HasBlocked(message->from)) return;
    // Players can only send a command where it belongs.
    for (const auto [command, source] :
         {std::pair(proto::ReloadAC, MessageSource::Alliance), std::pair(proto::QuitAlliance, MessageSource::Player)})
        if (message->special && !message->isKnown && message->msg.starts_with(EnumName(command) + "#") &&
            (message->from.empty() || message->source == source))
            OnChatCommand()(command);
    // The limit only applies if the sender's level is known.
    if (!message->gm && !message->special && message->senderLevel > 0 && message->senderLevel < kLevelLimit) return;
    message->id = ++m_sid;
    if (message->link && message->link->arrived && !message->isKnown) {
        try {
            message->link->arrived(message->line);
        } catch (...) {
            LogFailure("a notice in the chat");
        }
    }
    MergeTopic(*message);
    LogMessage(message);
    onMessageReceived(message);
}

// A request and the line that ends it are shown as one, in whatever order they arrive. The end of an earlier request with the
// same topic doesn't count.
void ChatMgr::MergeTopic(MsgInfo& message)
{
    if (!message.link || !message.link->topic) return;
    message.topic = message.link->topic(message.line);
    if (message.topic.empty()) return;
    message.isAlone = message.link->endsTopic;
    for (const MsgInfoPtr& other : m_messageLog[static_cast<std::size_t>(message.source)]) {
        if (other->isReplaced || other->topic.empty() || other->topic != message.topic) continue;
        if (EndedBefore(*other, message) || EndedBefore(message, *other)) continue;
        const bool staysOther = other->link->endsTopic && !message.link->endsTopic;
        (staysOther ? message : *other).isReplaced = true;
        message.isAlone = other->isAlone = message.isAlone && other->isAlone;
    }
}

void ChatMgr::LogMessage(const MsgInfoPtr& message)
{
    m_lastMessage = message;
    const bool isNews = message->source == MessageSource::Player && message->special;
    auto& log = m_messageLog[static_cast<std::size_t>(isNews ? MessageSource::World : message->source)];
    log.push_back(message);
    while (std::cmp_greater(log.size(), std::max({kMaxLog.Get(), kMostShown.Get(), 1}))) log.pop_front();
}

std::vector<MsgInfoPtr> ChatMgr::GetMessageLog(int beginId) const
{
    std::vector<MsgInfoPtr> all;
    for (const auto& log : m_messageLog)
        std::ranges::copy_if(log, std::back_inserter(all), [&](const MsgInfoPtr& one) { return one->id >= beginId; });
    std::ranges::sort(all, {}, [](const MsgInfoPtr& one) { return one->id; });
    return all;
}

void ChatMgr::ClearMessagesBySource(MessageSource source)
{
    m_messageLog[static_cast<std::size_t>(source)].clear();
    std::erase_if(m_queryingMessages, [&](const QueryingMsg& one) { return one.msg->source == source; });
    for (Heard& heard : m_heard) heard.isCleared |= heard.source == source;
    OnMessagesCleared(source);
}

} // namespace kelmor
