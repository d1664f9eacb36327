#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

// The line to the chat's service: XMPP (RFC 6120 and 6121) with rooms (XEP-0045). It knows addresses and texts; what they mean
// is the chat's business.
//     m_line.Open({.server = "chat.kelmor.example", .user = id, .password = session});
//     m_line.Receive();                    each frame: the listener hears what has come
// The log-in, which takes its time, has a thread of its own. Anywhere but on this machine it goes on only under a certificate
// that this machine trusts, for the server's name.
namespace kelmor
{

struct ChatStanza
{
    std::string type; // "chat", "groupchat" or "normal"
    std::string id;
    std::string address; // whom it goes to, or who sent it: "a42@conference.chat.kelmor.example/777"
    std::string body;
    std::optional<std::int64_t> stamp = {}; // s since 1970, if it comes late
};

class IChatListener
{
public:
    virtual ~IChatListener() = default;
    virtual void OnLogin() = 0;
    virtual void OnBind() = 0; // from now on it may send
    virtual void OnClose() = 0;
    virtual void OnError(const std::string& reason) = 0; // it can't be reached
    virtual void OnStreamError() = 0;
    virtual void OnAuthError() = 0;
    virtual void OnMessage(const ChatStanza& message) = 0;
    virtual void OnRefused(const std::string& what) = 0;  // a room that doesn't let the player in, or a message by its id
    virtual void OnSendXml(const std::string& /*xml*/) {} // nothing of the log-in
};

struct ChatAccount
{
    std::string server; // "host" or "host:port"
    std::string user, password;
    int keepAlive = 0; // s; 0: never
};

class ChatConnection
{
public:
    explicit ChatConnection(IChatListener& listener);
    ~ChatConnection(); // tells nobody

    void Open(ChatAccount account); // nothing while it is open or opening
    void Close();                   // the listener hears of it, if it was open
    bool IsOpen() const;
    void Receive();

    void Send(const ChatStanza& message);
    void Enter(const std::string& room, const std::string& nickname);
    void Leave(const std::string& room, const std::string& nickname);
    // Its answer comes behind everything that was said before.
    void Ping();

    static std::string DomainOf(std::string_view server); // without the port

private:
    struct LogIn;
    class Client;
    void TakeLogIn();
    void Read();

    IChatListener& m_listener;
    std::shared_ptr<LogIn> m_logIn;
    std::unique_ptr<Client> m_client;
};

} // namespace kelmor
