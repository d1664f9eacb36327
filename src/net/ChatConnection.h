#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

// The connection to the chat server: XMPP (RFC 6120 and 6121) with chat rooms (XEP-0045). It transports addresses and texts;
// the chat feature interprets them.
//     m_line.Open({.server = "chat.kelmor.example", .user = id, .password = session});
//     m_line.Receive();                    each frame: calls the listener for everything that has arrived
// Log-in takes a while, so it runs in its own thread. Connections to other machines need a certificate that is valid for the
// server's name and trusted by this machine.
namespace kelmor
{

struct ChatStanza
{
    std::string type; // "chat", "groupchat" or "normal"
    std::string id;
    std::string address; // recipient or sender: "a42@conference.chat.kelmor.example/777"
    std::string body;
    std::optional<std::int64_t> stamp = {}; // original time in seconds since 1970, if delivered late
};

class IChatListener
{
public:
    virtual ~IChatListener() = default;
    virtual void OnLogin() = 0;
    virtual void OnBind() = 0; // messages can be sent from now on
    virtual void OnClose() = 0;
    virtual void OnError(const std::string& reason) = 0; // the server can't be reached
    virtual void OnStreamError() = 0;
    virtual void OnAuthError() = 0;
    virtual void OnMessage(const ChatStanza& message) = 0;
    virtual void OnRefused(const std::string& what) = 0;   // id of a refused message, or a room that the player may not enter
    virtual void OnDelivered(const std::string& /*id*/) {} // the server has received this private message
    // Sent and received data, without the log-in.
    virtual void OnSendXml(const std::string& /*xml*/) {}
    virtual void OnReceiveXml(const std::string& /*xml*/) {}
};

struct ChatAccount
{
    std::string server; // "host" or "host:port"
    std::string user, password;
    int keepAlive = 0; // seconds between two pings; 0: none
};

class ChatConnection
{
public:
    explicit ChatConnection(IChatListener& listener);
    ~ChatConnection(); // doesn't call the listener

    // Does nothing if already open or opening. A running log-in to another server fails first; open it again after OnError.
    void Open(ChatAccount account);
    void Close(); // calls the listener if it was open
    bool IsOpen() const;
    void Receive();

    void Send(const ChatStanza& message);
    void Enter(const std::string& room, const std::string& nickname);
    void Leave(const std::string& room, const std::string& nickname);
    // The answer arrives after all earlier messages.
    void Ping();

    static std::string DomainOf(std::string_view server); // without the port, in small letters, as in addresses that arrive

private:
    struct LogIn;
    class Client;
    void TakeLogIn();
    void Read();
    void SendPing(const std::string& id);

    IChatListener& m_listener;
    std::shared_ptr<LogIn> m_logIn;
    std::unique_ptr<Client> m_client;
};

} // namespace kelmor
