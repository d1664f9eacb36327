#pragma once

#include "core/WorldNotice.h"
#include "engine/Singleton.h"
#include "net/ChatConnection.h"
#include "social/chat/ChatMessage.h"

#include <array>
#include <deque>
#include <unordered_map>
#include <unordered_set>

namespace kelmor
{

// Whether the chat takes what the player says, and what becomes of it.
struct ChatSent
{
    std::string uid;    // of the message; empty: refused, and the player has been told why if that is useful
    bool waits = false; // for the connection: see OnFateKnown
    explicit operator bool() const { return !uid.empty(); }
};

// The chat. It keeps one connection to the service and joins the rooms of the world, of the alliance, and of the watched TV
// channel. After an interruption it reconnects, and messages of both directions aren't lost.
//     if (!ChatMgr::Instance().SendWorldMsg(input->Value())) co_return;        the text stays in the input field
//     On(ChatMgr::onMessageReceived, &Self::ShowMessage);
class ChatMgr : public Singleton<ChatMgr>, public WorldChat, public IChatListener
{
    PLAIN_COMPONENT(ChatMgr)
public:
    using MsgInfo = kelmor::MsgInfo;
    using MessageSource = kelmor::MessageSource;

    // ---- the line. The server is "host" or "host:port"; it isn't part of addresses beyond its name.
    void Initialize(); // call it when the player's data has been loaded
    void Connect(const std::string& server);
    void RequestInfo();                           // the game server says where the chat is
    bool UpdateDomain(const std::string& server); // for the next connection; only one that the settings list
    void Reconnect(double seconds);
    void Close() { m_line.Close(); }
    void Shutdown();
    bool IsWorking() const { return m_line.IsOpen(); }
    static std::string ChatServer(); // kept on this device
    void Ping() { m_line.Ping(); }

    // ---- rooms. The alliance's follows the player by itself.
    void EnterWorldRoom();
    void EnterAllianceRoom();
    void EnterTVRoom(const std::string& chatChannel);
    void ExitWorldRoom(bool locally);
    void ExitAllianceRoom(bool locally);
    void ExitTVRoom(bool locally);
    bool ChangeWorldChannel(int channel); // kept also while there is no connection
    static bool IsChannelValid(int channel);
    static std::int64_t AllianceId();
    static int WorldChannel();

    // ---- addresses
    std::string WorldRoomJid() const;
    std::string TVRoomJid() const; // of the channel that is being watched
    std::string GetWorldRoomJid(const std::string& groupId, int channel) const;
    std::string GetTVRoomJid(const std::string& groupId, const std::string& chatChannel) const;
    std::string GetAllianceRoomJid(std::int64_t id) const;
    std::string GetUserJid(const std::string& userId) const;
    static std::string GetUserId(const std::string& jid);
    static std::string GetJidResource(const std::string& jid);

    // ---- saying something
    ChatSent SendMsg(const std::string& userId, const std::string& text);
    ChatSent SendSystemMsg(const std::string& userId, const std::string& text);
    ChatSent SendAllianceNotify(const std::string& text, const std::string& sender = {});
    ChatSent SendAllianceMsg(const std::string& text);
    ChatSent SendWorldNotify(const std::string& text, const std::string& sender);
    ChatSent SendWorldMsg(const std::string& text);
    ChatSent SendTVMsg(const std::string& text, bool disableSame, bool levelLimit, bool timeLimit);
    static bool ChatLevelLimit(); // true: the level is too low, and the player has been told

    // Links of features, for all players or for the alliance.
    void SendWorldNotify(std::string text) override { SendWorldNotify(text, {}); }
    bool HasAlliance() const override { return AllianceId() > 0; }
    void SendToAlliance(std::string text) override { SendAllianceNotify(text); }
    void SendTo(const std::string& userId, std::string text) override { SendSystemMsg(userId, text); }
    bool Share(std::string text, bool toAlliance) override
    {
        return static_cast<bool>(toAlliance ? SendAllianceMsg(text) : SendWorldMsg(text));
    }

    // ---- receiving. The last messages of each channel are kept for windows that open later.
    static Event<const MsgInfoPtr&> onMessageReceived;
    static Event<MessageSource> OnMessagesCleared;
    static Event<const std::string&, MsgInfo::Fate> OnFateKnown; // the uid of a message that was waiting
    static Event<> OnChatSettingChanged;
    static void NotifyChatSettingChanged() { OnChatSettingChanged(); }
    std::vector<MsgInfoPtr> GetMessageLog(int beginId = 0) const; // in order
    // The messages of a channel. The service's private messages are in the world's.
    const std::deque<MsgInfoPtr>& LogOf(MessageSource source) const { return m_messageLog[static_cast<std::size_t>(source)]; }
    MsgInfoPtr GetLastMessageLog() const { return m_lastMessage; }
    void ClearMessagesBySource(MessageSource source);
    void DispatchMessage(const MsgInfoPtr& message);   // notifies all listeners
    static bool TryRefillSenderInfo(MsgInfo& message); // without asking the server
    static bool IsSpecialSender(std::string_view sender);

protected:
    void Created() override;
    void Update() override;
    void Destroyed() override;
    void AppResumed() override;
    void Quit() override { Shutdown(); }

private:
    struct QueryingMsg
    {
        MsgInfoPtr msg;
        double timeoutTime;
    };
    struct PendingMsg
    {
        ChatStanza msg;
        double timeoutTime;
    };
    struct SaidBefore
    {
        std::string text;
        double time;
    };

    void OnLogin() override;
    void OnBind() override;
    void OnClose() override;
    void OnError(const std::string& reason) override;
    void OnStreamError() override;
    void OnAuthError() override;
    void OnMessage(const ChatStanza& message) override;
    void OnRefused(const std::string& what) override;
    void OnDelivered(const std::string& id) override;
    void OnSendXml(const std::string& xml) override;
    void OnReceiveXml(const std::string& xml) override;

    void Enter(std::string& room, std::string jid);
    void Exit(std::string& room, bool locally);
    void PlayerChanged();
    std::optional<MessageSource> GetGroupMessageSource(const std::string& jid) const;

    // ChatMessages.cpp
    ChatSent SendMessage(const char* type, std::string address, const ChatBodyInfo& body);
    ChatSent SendLimited(const std::string& text, const std::string& room, std::deque<SaidBefore>& before, bool disableSame,
                         bool timeLimit);
    void SendPendingMessages();
    void Lose(const ChatStanza& message);
    bool IsHeardBefore(MsgInfo& message);
    void DispatchMessages(double now);
    void NamesArrived(const std::vector<proto::IdNameMapping>& records);
    void MergeTopic(MsgInfo& message);
    void LogMessage(const MsgInfoPtr& message);

    ChatConnection m_line{*this};
    std::string m_server, m_domain;
    bool m_isShutdown = false;
    double m_reconnectTime = 0; // real time; 0: not due
    double m_connectBeginTime = 0;
    std::string m_worldRoom, m_allianceRoom, m_tvRoom; // addresses of those entered
    std::string m_tvChannel;                           // the room of the watched TV channel
    std::int64_t m_alliance = 0;                       // whose messages are kept

    std::deque<MsgInfoPtr> m_messages;
    std::vector<QueryingMsg> m_queryingMessages;
    std::array<std::deque<MsgInfoPtr>, 4> m_messageLog; // by channel
    MsgInfoPtr m_lastMessage;
    int m_sid = 0;
    struct Heard
    {
        std::string id; // sender and uid
        double time;
        MessageSource source;
        bool isCleared = false; // no longer shown: its room may repeat it
    };
    std::deque<Heard> m_heard; // the latest last
    std::unordered_set<std::string_view> m_heardIds;
    std::deque<PendingMsg> m_pendingMessages;
    std::vector<ChatStanza> m_unheard; // sent, but not confirmed by the room or the server yet
    std::deque<SaidBefore> m_saidInWorld, m_saidInTV;
    double m_lastSendMsgTime = -1e9;
};

} // namespace kelmor
