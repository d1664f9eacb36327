#include "social/chat/ChatMgr.h"

#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/RealLater.h"
#include "engine/Text.h"
#include "net/KNetworkClient.h"
#include "platform/Services.h"
#include "player/PlayerMgr.h"
#include "proto/player.pb.h"

#include <algorithm>
#include <fmt/format.h>

// The connection and the rooms. ChatMessages.cpp handles the messages.
namespace kelmor
{

namespace
{
const Setting<std::string> kServer{"ChatServer", ""}, kDomains{"ChatDomains", ""};
const Setting<int> kKeepAlive{"ChatKeepAliveInterval", 0};
const Setting<float> kReconnect{"ChatReconnectInterval", 20}, kErrorReconnect{"ChatErrorReconnectInterval", 1},
    kPauseReconnect{"ChatAppPauseReconnectInterval", 0.5f};
const Setting<bool> kReconnectAfterPause{"ChatReconnectFromAppPause", false}, kTraceService{"TraceRtmService", true},
    kLogged{"ChatLogEnabled", false};
constexpr double kBeforePending = 0.5; // seconds in which the room's history shows which messages have arrived

std::string UserId() { return std::string(KNetworkClient::Instance().UserId()); }
std::string GroupId() { return Me().groupId; }

template <class... Args>
void Trace(fmt::format_string<Args...> text, Args&&... args)
{
    if (kLogged) Log("{}", fmt::format(text, std::forward<Args>(args)...));
}
} // namespace

void ChatMgr::Created()
{
    s_current = this;
    On(PlayerMgr::onNameCacheUpdated, &Self::NamesArrived);
    On(Player::OnPlayerDataChanged, &Self::PlayerChanged);
}

void ChatMgr::Destroyed()
{
    if (s_current == this) s_current = nullptr;
    Shutdown();
}

void ChatMgr::Initialize()
{
    const std::string server = kServer->empty() ? ChatServer() : kServer.Get();
    if (server.empty()) return;
    m_isShutdown = false;
    Connect(server);
    Log("XMPPChatServer:{}", server);
}

std::string ChatMgr::ChatServer() { return Preferences::GetText("ChatServer"); }

void ChatMgr::Connect(const std::string& server)
{
    if (server.empty()) return;
    m_server = server;
    if (IsWorking()) { // at another place
        if (ChatConnection::DomainOf(server) != m_domain) Reconnect(0);
        return;
    }
    m_domain = ChatConnection::DomainOf(server);
    if (m_connectBeginTime == 0) m_connectBeginTime = Clock::Real();
    m_line.Open({.server = server,
                 .user = UserId(),
                 .password = std::string(KNetworkClient::Instance().SessionId()),
                 .keepAlive = kKeepAlive});
    Trace("XMPPOpen:{}", m_domain);
}

void ChatMgr::RequestInfo() { kelmor::Send<proto::MSG_CHAT_INFO_REQ>(); }

bool ChatMgr::UpdateDomain(const std::string& server)
{
    const auto known = Split(*kDomains, ',');
    if (server.empty() || !Contains(known, server)) return false;
    m_server = server;
    return true;
}

void ChatMgr::Reconnect(double seconds)
{
    Trace("XMPPReconnect:{} working:{}", seconds, IsWorking() ? "True" : "False");
    const double due = Clock::Real() + seconds;
    m_reconnectTime = m_reconnectTime == 0 ? due : std::min(m_reconnectTime, due); // the sooner one counts
    m_line.Close();
}

void ChatMgr::Shutdown()
{
    m_isShutdown = true;
    m_line.Close();
}

void ChatMgr::AppResumed()
{
    if (!kReconnectAfterPause || m_server.empty()) return;
    Log("XMPPPause:Reconnect");
    Reconnect(kPauseReconnect);
}

void ChatMgr::Update()
{
    m_line.Receive();
    if (m_reconnectTime != 0 && !IsWorking() && !m_isShutdown && Clock::Real() >= m_reconnectTime) {
        m_reconnectTime = 0;
        Connect(m_server);
    }
    if (!KUtility::InRealtimeUpdateProgress()) DispatchMessages(KUtility::realtimeSinceStartup());
}

// ---- events of the connection

void ChatMgr::OnLogin()
{
    Trace("XMPPLogin");
    if (kTraceService)
        Report(Service::PerformanceTuner, "request",
               {{"service", "CHAT_CONNECT"},
                {"status", "200"},
                {"seconds", fmt::format("{:.3f}", Clock::Real() - m_connectBeginTime)}});
    m_connectBeginTime = 0;
}

void ChatMgr::OnBind()
{
    Trace("XMPPBind");
    m_reconnectTime = 0;
    EnterWorldRoom();
    EnterAllianceRoom();
    if (!m_tvChannel.empty()) EnterTVRoom(m_tvChannel);
    RealLater(*this, kBeforePending, &Self::SendPendingMessages); // also while a battle is paused
}

void ChatMgr::OnClose()
{
    Trace("XMPPClose");
    ExitWorldRoom(true);
    ExitAllianceRoom(true);
    m_tvRoom.clear();
    // Messages without a confirmation may be lost. They are sent again, before the others.
    const double timeout = Clock::Real() + 60;
    for (auto said = m_unheard.rbegin(); said != m_unheard.rend(); ++said) m_pendingMessages.push_front({*said, timeout});
    m_unheard.clear();
    Cancel(&Self::SendPendingMessages);
    if (!m_isShutdown) Reconnect(kReconnect);
}

static void ReportFailure()
{
    if (kTraceService) Report(Service::PerformanceTuner, "request", {{"service", "CHAT_CONNECT"}, {"status", "400"}});
}

void ChatMgr::OnError(const std::string& reason)
{
    Trace("XMPPError:{}", reason);
    ReportFailure();
    if (!m_isShutdown) Reconnect(kErrorReconnect);
}
void ChatMgr::OnStreamError()
{
    Trace("XMPPStreamError");
    if (!m_isShutdown) Reconnect(kErrorReconnect);
}
void ChatMgr::OnAuthError()
{
    Trace("XMPPAuthError");
    ReportFailure();
    if (!m_isShutdown) Reconnect(kReconnect);
}

void ChatMgr::OnRefused(const std::string& what)
{
    Trace("XMPPRefused:{}", what);
    for (std::string* entered : {&m_worldRoom, &m_allianceRoom, &m_tvRoom})
        if (*entered == what) entered->clear();
    const auto refused = std::ranges::find(m_unheard, what, &ChatStanza::id);
    if (refused == m_unheard.end()) return;
    const ChatStanza message = std::move(*refused);
    m_unheard.erase(refused);
    Lose(message);
}

void ChatMgr::OnDelivered(const std::string& id)
{
    std::erase_if(m_unheard, [&](const ChatStanza& said) { return said.id == id; });
}

void ChatMgr::OnSendXml(const std::string& xml) { Trace("XMPPSendXml:{}", xml); }
void ChatMgr::OnReceiveXml(const std::string& xml) { Trace("XMPPReceiveXml:{}", xml); }

// ---- rooms

void ChatMgr::Enter(std::string& room, std::string jid)
{
    if (!IsWorking() || !room.empty()) return;
    room = std::move(jid);
    m_line.Enter(room, UserId());
    Trace("XMPPEnteredRoom:{}", room);
}

void ChatMgr::Exit(std::string& room, bool locally)
{
    if (room.empty()) return;
    Trace("XMPPExitRoom:{} locally:{}", room, locally ? "True" : "False");
    if (!locally) m_line.Leave(room, UserId());
    room.clear();
}

void ChatMgr::EnterWorldRoom()
{
    if (IsChannelValid(WorldChannel())) Enter(m_worldRoom, WorldRoomJid());
}
void ChatMgr::EnterAllianceRoom()
{
    m_alliance = AllianceId();
    if (m_alliance > 0) Enter(m_allianceRoom, GetAllianceRoomJid(m_alliance));
}
void ChatMgr::EnterTVRoom(const std::string& chatChannel)
{
    if (!m_tvChannel.empty() && chatChannel != m_tvChannel) {
        ExitTVRoom(false);
        ClearMessagesBySource(MessageSource::TV);
    }
    m_tvChannel = chatChannel;
    if (!chatChannel.empty()) Enter(m_tvRoom, TVRoomJid());
}

void ChatMgr::ExitWorldRoom(bool locally) { Exit(m_worldRoom, locally); }
void ChatMgr::ExitAllianceRoom(bool locally) { Exit(m_allianceRoom, locally); }
void ChatMgr::ExitTVRoom(bool locally)
{
    m_tvChannel.clear();
    Exit(m_tvRoom, locally);
}

void ChatMgr::PlayerChanged()
{
    if (m_alliance != AllianceId()) { // also while there is no connection
        ExitAllianceRoom(false);
        ClearMessagesBySource(MessageSource::Alliance);
    }
    EnterAllianceRoom();
    EnterWorldRoom(); // when the player is known only now
}

bool ChatMgr::ChangeWorldChannel(int channel)
{
    if (!IsChannelValid(channel)) return false;
    ExitWorldRoom(false);
    Me().worldChannel = channel;
    ClearMessagesBySource(MessageSource::World);
    EnterWorldRoom();
    return true;
}

bool ChatMgr::IsChannelValid(int channel) { return channel >= 1 && channel <= Me().worldChannelMax; }
std::int64_t ChatMgr::AllianceId() { return Me().allianceId; }
int ChatMgr::WorldChannel() { return Me().worldChannel; }

// Compares whole addresses, because their form proves nothing: "1w3" begins with a group's id, and users can name rooms.
std::optional<MessageSource> ChatMgr::GetGroupMessageSource(const std::string& jid) const
{
    const std::string room = jid.substr(0, jid.find('/'));
    if (room.empty()) return {};
    if (room == m_allianceRoom) return MessageSource::Alliance;
    if (room == m_worldRoom) return MessageSource::World;
    if (room == m_tvRoom) return MessageSource::TV;
    return {};
}

// ---- addresses

std::string ChatMgr::WorldRoomJid() const { return GetWorldRoomJid(GroupId(), WorldChannel()); }
std::string ChatMgr::TVRoomJid() const { return GetTVRoomJid(GroupId(), m_tvChannel); }
std::string ChatMgr::GetWorldRoomJid(const std::string& groupId, int channel) const
{
    return fmt::format("{}w{}@conference.{}", ToLower(groupId), channel, m_domain);
}
std::string ChatMgr::GetTVRoomJid(const std::string& groupId, const std::string& chatChannel) const
{
    return fmt::format("{}tv{}@conference.{}", ToLower(groupId), ToLower(chatChannel), m_domain);
}
std::string ChatMgr::GetAllianceRoomJid(std::int64_t id) const { return fmt::format("a{}@conference.{}", id, m_domain); }
std::string ChatMgr::GetUserJid(const std::string& userId) const { return userId + "@" + m_domain; }
std::string ChatMgr::GetUserId(const std::string& jid) { return jid.substr(0, jid.find('@')); }
std::string ChatMgr::GetJidResource(const std::string& jid)
{
    const std::size_t slash = jid.find('/');
    return slash == jid.npos ? "" : jid.substr(slash + 1);
}

} // namespace kelmor
