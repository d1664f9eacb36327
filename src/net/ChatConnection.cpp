#include "net/ChatConnection.h"

#include "engine/Background.h"
#include "engine/Calendar.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "engine/Text.h"

#include <gloox/client.h>
#include <gloox/connectionlistener.h>
#include <gloox/connectiontcpclient.h>
#include <gloox/tag.h>
#include <gloox/tlsdefault.h>
#include <gloox/tlshandler.h>

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <condition_variable>
#include <map>
#include <mutex>
#include <set>
#include <thread>
#include <vector>

namespace kelmor
{

namespace
{

using gloox::Tag;

constexpr std::size_t kLargestStanza = 65'536;
constexpr int kUsualPort = 5222, kTurn = 100;    // ms
constexpr double kConnect = 10, kNegotiate = 15; // s
constexpr double kSilence = 2;                   // seconds to wait for answers
constexpr int kReadsInFrame = 16;
constexpr const char* kMuc = "http://jabber.org/protocol/muc";

double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

bool IsReady(int socket, short what, int milliseconds)
{
    pollfd asked{socket, what, 0};
    return ::poll(&asked, 1, milliseconds) > 0;
}

// XEP-0203: "2026-12-31T23:59:00Z".
std::optional<std::int64_t> ReadStamp(const std::string& text)
{
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
    if (std::sscanf(text.c_str(), "%4d-%2d-%2dT%2d:%2d:%2d", &year, &month, &day, &hour, &minute, &second) != 6) return {};
    try {
        return DateTime::Of(year, month, day, hour, minute, std::min(second, 59), TimeKind::Utc).ToUnix();
    } catch (const std::out_of_range&) {
        return {};
    }
}

// gloox's own connect has no time-out, so it gets a socket that is already connected.
class Socket final : public gloox::ConnectionTCPClient
{
public:
    Socket(gloox::ConnectionDataHandler* handler, const gloox::LogSink& log, const std::string& server, int socket)
        : gloox::ConnectionTCPClient(handler, log, server), m_taken(socket)
    {}
    gloox::ConnectionError connect() override
    {
        setSocket(m_taken);
        m_handler->handleConnect(this);
        return gloox::ConnNoError;
    }

private:
    const int m_taken;
};

// gloox never frees the 3 MB of certificates that it reads for each encrypted connection, so TLS objects are reused.
class Tls final : public gloox::TLSBase
{
public:
    Tls(gloox::TLSHandler* client, const std::string& server) : gloox::TLSBase(client, server)
    {
        const std::lock_guard lock(s_mutex);
        if (const auto kept = s_kept.find(server); kept != s_kept.end()) {
            m_work = std::move(kept->second);
            s_kept.erase(kept);
        } else {
            m_work = std::make_unique<Work>(server);
        }
        m_work->user = this;
    }
    ~Tls() override
    {
        m_work->tls.cleanup();
        const std::lock_guard lock(s_mutex);
        s_kept.emplace(m_server, std::move(m_work));
    }
    bool init(const std::string&, const std::string&, const gloox::StringList&) override { return true; }
    bool encrypt(const std::string& data) override { return m_work->tls.encrypt(data); }
    int decrypt(const std::string& data) override { return m_work->tls.decrypt(data); }
    void cleanup() override { m_work->tls.cleanup(); }
    bool handshake() override { return m_work->tls.handshake(); }
    bool isSecure() const override { return m_work->tls.isSecure(); }
    bool hasChannelBinding() const override { return m_work->tls.hasChannelBinding(); }
    const std::string channelBinding() const override { return m_work->tls.channelBinding(); }
    void setCACerts(const gloox::StringList&) override {}
    const gloox::CertInfo& fetchTLSInfo() const override { return m_work->tls.fetchTLSInfo(); }
    void setClientCert(const std::string&, const std::string&) override {}

private:
    struct Work final : gloox::TLSHandler
    {
        explicit Work(const std::string& server) : tls(this, server) { tls.init(); }
        void handleEncryptedData(const gloox::TLSBase*, const std::string& data) override { user->Encrypted(data); }
        void handleDecryptedData(const gloox::TLSBase*, const std::string& data) override { user->Decrypted(data); }
        void handleHandshakeResult(const gloox::TLSBase*, bool success, gloox::CertInfo& info) override
        {
            user->Shaken(success, info);
        }
        Tls* user = nullptr;
        gloox::TLSDefault tls;
    };
    void Encrypted(const std::string& data) { m_handler->handleEncryptedData(this, data); }
    void Decrypted(const std::string& data) { m_handler->handleDecryptedData(this, data); }
    void Shaken(bool success, gloox::CertInfo& info) { m_handler->handleHandshakeResult(this, success, info); }

    std::unique_ptr<Work> m_work;
    inline static std::mutex s_mutex; // an abandoned log-in may still be running
    inline static auto& s_kept = *new std::multimap<std::string, std::unique_ptr<Work>>; // never destroyed
};

} // namespace

std::string ChatConnection::DomainOf(std::string_view server) { return ToLower(server.substr(0, server.find(':'))); }

// ---- the stream

class ChatConnection::Client final : public gloox::Client, gloox::ConnectionListener
{
public:
    Client(const ChatAccount& account, int socket, bool isLocal)
        : gloox::Client(gloox::JID(account.user + "@" + DomainOf(account.server)), account.password), m_socket(socket)
    {
        setConnectionImpl(new Socket(this, logInstance(), DomainOf(account.server), socket));
        setTls(isLocal ? gloox::TLSDisabled : gloox::TLSRequired);
        if (!isLocal) setEncryptionImpl(new Tls(this, DomainOf(account.server)));
        setCompression(false);
        setPresence(gloox::Presence::Chat, 0, "ready");
        disableRoster();
        registerConnectionListener(this);
        const int yes = 1;
        ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    }
    ~Client() override
    {
        removeConnectionListener(this);
        disconnect();
    }

    bool Read(int milliseconds)
    {
        if (!isOver && IsReady(m_socket, POLLIN, milliseconds)) {
            if (recv(0) != gloox::ConnNoError) isOver = true;
            return true;
        }
        return false;
    }

    bool isBound = false, isOver = false;
    gloox::ConnectionError reason = gloox::ConnNoError;
    std::vector<std::string> received; // as XML
    std::vector<ChatStanza> messages;
    std::vector<std::string> refused; // rooms, and messages by their ids
    std::vector<std::string> delivered;
    std::set<std::string> open; // ids and rooms that will be answered
    double nextPing = 0;
    std::string ping; // the ping that hasn't been answered yet
    int keepAlive = 0;

private:
    void handleReceivedData(const gloox::ConnectionBase* connection, const std::string& data) override
    {
        if ((m_held += data.size()) > kLargestStanza) isOver = true; // a stanza without end
        if (!isOver) gloox::Client::handleReceivedData(connection, data);
    }
    void handleTag(Tag* tag) override
    {
        m_held = 0;
        if (!isBound) return gloox::Client::handleTag(tag);
        received.push_back(tag->xml());
        const std::string &type = tag->findAttribute("type"), &id = tag->findAttribute("id"),
                          &from = tag->findAttribute("from");
        if (tag->name() == "message") {
            open.erase(id);
            if (type == "error") return refused.push_back(id);
            const Tag* body = tag->findChild("body");
            if (!body || type == "headline") return;
            const Tag* delay = tag->findChild("delay", "xmlns", "urn:xmpp:delay");
            messages.push_back({.type = type.empty() ? "normal" : type,
                                .id = id,
                                .address = from,
                                .body = body->cdata(),
                                .stamp = delay ? ReadStamp(delay->findAttribute("stamp")) : std::nullopt});
        } else if (tag->name() == "presence") {
            const std::string room = from.substr(0, from.find('/'));
            if (!open.contains(room)) return;
            if (type == "error") refused.push_back(room);
            const Tag* about = tag->findChild("x", "xmlns", std::string(kMuc) + "#user");
            const bool isOwn = about && about->findChild("status", "code", "110");
            if (type == "error" || isOwn) open.erase(room);
            if (isOwn && about->findChild("status", "code", "201")) MakeRoom(room);
        } else {
            if (open.erase(id) > 0 && id != ping) delivered.push_back(id);
            if (id == ping) ping.clear();
            gloox::Client::handleTag(tag);
        }
    }
    // A new room is closed to others until its owner has configured it.
    void MakeRoom(const std::string& room)
    {
        auto* question = new Tag("iq", "type", "set");
        question->addAttribute("to", room);
        question->addAttribute("id", getID());
        auto* query = new Tag(question, "query", "xmlns", std::string(kMuc) + "#owner");
        (new Tag(query, "x", "xmlns", "jabber:x:data"))->addAttribute("type", "submit");
        send(question);
    }

    void onConnect() override { isBound = true; }
    void onDisconnect(gloox::ConnectionError error) override
    {
        isOver = true;
        reason = error;
    }
    bool onTLSConnect(const gloox::CertInfo& info) override { return info.status == gloox::CertOk; }

    const int m_socket;
    std::size_t m_held = 0; // bytes of the stanza being received
};

// ---- the log-in

struct ChatConnection::LogIn
{
    ChatAccount account;
    std::mutex mutex;
    std::condition_variable changed;
    bool isDone = false, isAbandoned = false;
    bool isResolving = false; // can't be interrupted
    std::unique_ptr<Client> client;
    std::string trouble; // why it couldn't connect
    bool isRefused = false;

    bool IsAbandoned()
    {
        const std::lock_guard lock(mutex);
        return isAbandoned;
    }
    void SetResolving(bool is)
    {
        const std::lock_guard lock(mutex);
        isResolving = is;
    }

    int Connect(bool& isLocal)
    {
        const std::string& server = account.server;
        const std::size_t colon = server.find(':');
        const std::string port = colon == server.npos ? std::to_string(kUsualPort) : server.substr(colon + 1);
        addrinfo wanted{}, *found = nullptr;
        wanted.ai_socktype = SOCK_STREAM;
        SetResolving(true);
        const int failure = ::getaddrinfo(DomainOf(server).c_str(), port.c_str(), &wanted, &found);
        SetResolving(false);
        if (failure != 0) return trouble = ::gai_strerror(failure), -1;
        const Guard gone = [found] { ::freeaddrinfo(found); };
        for (const addrinfo* one = found; one && !IsAbandoned(); one = one->ai_next) {
            const int socket = ::socket(one->ai_family, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
            if (socket < 0) continue;
            int error = ::connect(socket, one->ai_addr, one->ai_addrlen) == 0 ? 0 : errno;
            if (error == EINPROGRESS) {
                for (const double end = Now() + kConnect; !IsReady(socket, POLLOUT, kTurn);)
                    if (Now() > end || IsAbandoned()) break;
                socklen_t size = sizeof error;
                if (!IsReady(socket, POLLOUT, 0))
                    error = ETIMEDOUT;
                else if (::getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size) != 0)
                    error = errno;
            }
            if (error == 0) {
                ::fcntl(socket, F_SETFL, ::fcntl(socket, F_GETFL) & ~O_NONBLOCK);
                isLocal = IsLocal(*one->ai_addr);
                return socket;
            }
            ::close(socket);
            trouble = std::strerror(error);
        }
        return -1;
    }
    static bool IsLocal(const sockaddr& address)
    {
        if (address.sa_family == AF_INET6)
            return IN6_IS_ADDR_LOOPBACK(&reinterpret_cast<const sockaddr_in6&>(address).sin6_addr);
        return address.sa_family == AF_INET &&
               ntohl(reinterpret_cast<const sockaddr_in&>(address).sin_addr.s_addr) >> 24 == 127;
    }

    void Run()
    {
        bool isLocal = false;
        const int socket = Connect(isLocal);
        std::unique_ptr<Client> made;
        if (socket >= 0) {
            made = std::make_unique<Client>(account, socket, isLocal);
            made->connect(false);
            for (const double end = Now() + kNegotiate; !made->isBound && !made->isOver && Now() < end && !IsAbandoned();)
                made->Read(kTurn);
            if (!made->isBound) {
                isRefused = made->reason == gloox::ConnAuthenticationFailed;
                trouble = "no log-in (" + std::to_string(made->reason) + ")";
                made.reset();
            }
        }
        const std::lock_guard lock(mutex);
        client = std::move(made);
        isDone = true;
        changed.notify_all();
    }
};

ChatConnection::ChatConnection(IChatListener& listener) : m_listener(listener) {}

ChatConnection::~ChatConnection()
{
    if (!m_logIn) return;
    std::unique_lock lock(m_logIn->mutex);
    m_logIn->isAbandoned = true;
    m_logIn->changed.wait_for(lock, std::chrono::seconds(1), [this] { return m_logIn->isDone || m_logIn->isResolving; });
}

bool ChatConnection::IsOpen() const { return m_client != nullptr; }

void ChatConnection::Open(ChatAccount account)
{
    if (m_logIn && DomainOf(m_logIn->account.server) != DomainOf(account.server)) Close();
    if (m_client || m_logIn) return;
    m_logIn = std::make_shared<LogIn>();
    m_logIn->account = std::move(account);
    std::thread([logIn = m_logIn] { logIn->Run(); }).detach();
}

void ChatConnection::TakeLogIn()
{
    const std::shared_ptr<LogIn> logIn = m_logIn;
    {
        std::unique_lock lock(logIn->mutex);
        if (Patience() > 0)
            logIn->changed.wait_for(lock, std::chrono::duration<double>(Patience()), [&] { return logIn->isDone; });
        if (!logIn->isDone) return;
    }
    m_logIn.reset();
    if (!logIn->isAbandoned) m_client = std::move(logIn->client);
    if (m_client) {
        m_client->keepAlive = logIn->account.keepAlive;
        m_client->nextPing = Clock::Real() + m_client->keepAlive;
        m_listener.OnLogin();
        return m_listener.OnBind();
    }
    logIn->isRefused ? m_listener.OnAuthError() : m_listener.OnError(logIn->trouble);
}

void ChatConnection::Close()
{
    if (m_logIn) {
        const std::lock_guard lock(m_logIn->mutex);
        m_logIn->isAbandoned = true; // its thread still ends by itself
    }
    if (!m_client) return;
    m_client.reset();
    m_listener.OnClose();
}

// ---- while it is open

void ChatConnection::Receive()
{
    if (m_logIn) TakeLogIn();
    if (m_client) Read();
}

void ChatConnection::Read()
{
    for (int i = 0; i < kReadsInFrame && m_client->Read(0); ++i) {
    }
    // Tests run the clock faster than real time. Wait here, or time-outs would pass before the server can answer.
    for (const double end = Now() + std::min(Patience(), kSilence); !m_client->open.empty() && !m_client->isOver;) {
        const double left = end - Now();
        if (left <= 0) {
            if (Patience() > 0) m_client->open.clear();
            break;
        }
        m_client->Read(static_cast<int>(left * 1000) + 1);
    }

    const std::vector<std::string> received = std::exchange(m_client->received, {});
    const std::vector<ChatStanza> messages = std::exchange(m_client->messages, {});
    const std::vector<std::string> refused = std::exchange(m_client->refused, {});
    const std::vector<std::string> delivered = std::exchange(m_client->delivered, {});
    if (m_client->keepAlive > 0 && Clock::Real() >= m_client->nextPing) {
        if (!m_client->ping.empty()) m_client->isOver = true; // the last ping wasn't answered
        Ping();
    }
    const bool isOver = m_client->isOver;
    for (const std::string& xml : received) m_listener.OnReceiveXml(xml);
    for (const ChatStanza& message : messages) m_listener.OnMessage(message);
    for (const std::string& what : refused) m_listener.OnRefused(what);
    for (const std::string& id : delivered) m_listener.OnDelivered(id);
    if (!isOver || !m_client) return; // the listener may have closed the connection
    const bool isBroken = m_client->reason == gloox::ConnStreamError;
    Close();
    if (isBroken) m_listener.OnStreamError();
}

void ChatConnection::Send(const ChatStanza& message)
{
    if (!m_client) return;
    auto* tag = new Tag("message", "type", message.type);
    tag->addAttribute("id", message.id);
    tag->addAttribute("to", message.address);
    new Tag(tag, "body", message.body);
    m_listener.OnSendXml(tag->xml());
    m_client->open.insert(message.id);
    m_client->send(tag);
    // A room sends the message back. The receipt of a private one is known from the answer to a ping behind it.
    if (message.type != "groupchat") SendPing(message.id);
}

void ChatConnection::Enter(const std::string& room, const std::string& nickname)
{
    if (!m_client) return;
    auto* tag = new Tag("presence", "to", room + "/" + nickname);
    new Tag(tag, "x", "xmlns", kMuc);
    m_listener.OnSendXml(tag->xml());
    m_client->open.insert(room);
    m_client->send(tag);
}

void ChatConnection::Leave(const std::string& room, const std::string& nickname)
{
    if (!m_client) return;
    auto* tag = new Tag("presence", "type", "unavailable");
    tag->addAttribute("to", room + "/" + nickname);
    m_listener.OnSendXml(tag->xml());
    m_client->send(tag);
}

void ChatConnection::Ping()
{
    if (!m_client) return;
    m_client->ping = Random::Guid();
    m_client->nextPing = Clock::Real() + m_client->keepAlive;
    m_client->open.insert(m_client->ping);
    SendPing(m_client->ping);
}

void ChatConnection::SendPing(const std::string& id)
{
    auto* tag = new Tag("iq", "type", "get");
    tag->addAttribute("id", id);
    new Tag(tag, "ping", "xmlns", "urn:xmpp:ping");
    m_client->send(tag);
}

} // namespace kelmor
