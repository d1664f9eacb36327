#include "server/ChatDoor.h"

#include "engine/Files.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "server/Sheet.h"
#include "server/Time.h"

#include <gloox/base64.h>
#include <gloox/parser.h>
#include <gloox/tag.h>
#include <gloox/taghandler.h>

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <deque>
#include <fmt/chrono.h>
#include <list>
#include <map>
#include <mutex>
#include <stdexcept>
#include <thread>

namespace kelmor::practice
{

namespace
{

using gloox::Tag;
using SteadyClock = std::chrono::steady_clock;

constexpr const char *kDomain = "localhost", *kMuc = "http://jabber.org/protocol/muc",
                     *kMucUser = "http://jabber.org/protocol/muc#user", *kErrors = "urn:ietf:params:xml:ns:xmpp-stanzas",
                     *kSasl = "urn:ietf:params:xml:ns:xmpp-sasl", *kBind = "urn:ietf:params:xml:ns:xmpp-bind";
const std::string kRooms = std::string("conference.") + kDomain;
constexpr std::size_t kLargestStanza = 65'536, kMostUnsent = 1 << 20;
constexpr std::size_t kKeptInRoom = 20, kKeptForOne = 50; // messages
constexpr std::size_t kLongestWords = 2048;               // in bytes; the game's own limit is in characters
constexpr std::size_t kMostLines = 256;                   // connections; each takes a file handle
constexpr auto kTimeToLogIn = std::chrono::seconds(10);
constexpr int kLive = 5; // seconds; older messages are sent with their time

const ServerSetting<std::string> kService{"ChatSpecialSenderDefault", "System"};

std::string Before(const std::string& text, char sign) { return text.substr(0, text.find(sign)); }
std::string After(const std::string& text, char sign)
{
    const std::size_t place = text.find(sign);
    return place == text.npos ? "" : text.substr(place + 1);
}

std::string Stamp(int second) { return fmt::format("{:%FT%TZ}", fmt::gmtime(std::time_t{second})); }

// A stanza under construction. gloox escapes the text in it.
struct Stanza : Tag
{
    using Tag::Tag;
    Stanza& With(const char* key, const std::string& value)
    {
        if (!value.empty()) addAttribute(key, value);
        return *this;
    }
    Tag* Add(const char* name, const char* space) { return new Tag(this, name, "xmlns", space); }
};

} // namespace

class ChatDoor::Service
{
public:
    Service(ChatHost& host, std::string file) : m_host(host), m_file(std::move(file))
    {
        Load();
        m_door = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        auto* plain = reinterpret_cast<sockaddr*>(&address);
        if (::bind(m_door, plain, size) != 0 || ::listen(m_door, 64) != 0 || ::getsockname(m_door, plain, &size) != 0)
            throw std::runtime_error("The chat finds no port");
        port = ntohs(address.sin_port);
        m_wake = ::eventfd(0, EFD_CLOEXEC);
        m_thread = std::thread([this] { Run(); });
    }
    ~Service()
    {
        m_isEnding = true;
        Wake();
        m_thread.join();
        for (const Line& line : m_lines) ::close(line.socket);
        ::close(m_door);
        ::close(m_wake);
    }

    void Speak(std::vector<Chat::Line> lines)
    {
        if (lines.empty()) return;
        {
            const std::lock_guard lock(m_mutex);
            std::ranges::move(lines, std::back_inserter(m_queue));
        }
        Wake();
    }

    int port = 0;

private:
    // A client's connection.
    struct Line final : gloox::TagHandler
    {
        Line(Service& service, int socket) : service(service), socket(socket) { NewStream(); }
        void NewStream() { parser = std::make_unique<gloox::Parser>(this); }
        void handleTag(Tag* tag) override
        {
            held = 0;
            service.Take(*this, *tag);
        }

        Service& service;
        int socket;
        std::string user, session, address;
        std::unique_ptr<gloox::Parser> parser;
        std::size_t held = 0; // bytes of the stanza that is being read
        std::string unsent;
        SteadyClock::time_point begun = SteadyClock::now();
        bool isRenewed = false; // after the log-in the client opens a new stream
        bool isOver = false;
        int deafUntil = 0;                        // a fault's delay: stanzas aren't read before this time
        std::deque<std::unique_ptr<Tag>> waiting; // stanzas received meanwhile
    };
    struct Room
    {
        std::map<std::string, Line*> inside; // by user
        std::deque<Chat::Line> said;
    };

    void Wake() const { ::eventfd_write(m_wake, 1); }

    // ---- the thread

    void Run()
    {
        auto nextLife = SteadyClock::now(), nextSave = nextLife;
        while (!m_isEnding) {
            Deliver();
            Poll();
            const auto now = SteadyClock::now();
            if (!m_lines.empty() && now >= nextLife) {
                nextLife = now + std::chrono::seconds(1);
                m_host.Live();
                for (Line& line : m_lines) Check(line);
            }
            if (m_isChanged && now >= nextSave) {
                nextSave = now + std::chrono::seconds(1);
                Save();
            }
        }
        Deliver();
        if (m_isChanged) Save();
    }

    void Poll()
    {
        std::vector<pollfd> all{{m_wake, POLLIN, 0}, {m_lines.size() < kMostLines ? m_door : -1, POLLIN, 0}};
        for (const Line& line : m_lines)
            all.push_back({line.socket, static_cast<short>(POLLIN | (line.unsent.empty() ? 0 : POLLOUT)), 0});
        const int patience = m_lines.empty() && !m_isChanged ? -1 : 250; // ms
        if (::poll(all.data(), all.size(), patience) < 0) return;

        if (all[0].revents != 0) {
            eventfd_t ignored = 0;
            ::eventfd_read(m_wake, &ignored);
            Deliver(); // before requests, so that a client that has got the answer to a ping also has these messages
        }
        std::size_t place = 2;
        for (auto line = m_lines.begin(); line != m_lines.end();) {
            const short news = all[place++].revents;
            if (news & POLLOUT) Send(*line);
            if (news & ~POLLOUT) Read(*line);
            while (!line->isOver && !line->waiting.empty() && Now() >= line->deafUntil) {
                const auto tag = std::move(line->waiting.front());
                line->waiting.pop_front();
                Hear(*line, *tag, {});
            }
            if (!line->isOver) {
                ++line;
                continue;
            }
            for (auto& [name, room] : m_rooms) Leave(*line, name, room);
            ::shutdown(line->socket, SHUT_RDWR);
            ::close(line->socket);
            line = m_lines.erase(line);
        }
        if (all[1].revents == 0) return;
        const int socket = ::accept4(m_door, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
        if (socket < 0) return;
        const int yes = 1;
        ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        m_lines.emplace_back(*this, socket);
    }

    void Read(Line& line)
    {
        char bytes[8192];
        const ssize_t size = ::recv(line.socket, bytes, sizeof bytes, 0);
        if (size <= 0) {
            line.isOver = size == 0 || (errno != EAGAIN && errno != EINTR);
            return;
        }
        std::string data(bytes, static_cast<std::size_t>(size));
        if ((line.held += data.size()) > kLargestStanza || line.parser->feed(data) >= 0) line.isOver = true;
        if (std::exchange(line.isRenewed, false)) line.NewStream();
    }

    void Send(Line& line, const std::string& xml = {})
    {
        line.unsent += xml;
        const ssize_t sent = ::send(line.socket, line.unsent.data(), line.unsent.size(), MSG_NOSIGNAL);
        if (sent > 0) line.unsent.erase(0, static_cast<std::size_t>(sent));
        if (line.unsent.size() > kMostUnsent || (sent < 0 && errno != EAGAIN && errno != EINTR)) line.isOver = true;
    }

    // Closes the connection if its session has ended or the client doesn't log in, and leaves rooms that the user may no longer
    // enter.
    void Check(Line& line)
    {
        if (line.user.empty()) {
            line.isOver |= SteadyClock::now() - line.begun > kTimeToLogIn;
            return;
        }
        if (!m_host.IsOpen(line.user, line.session)) line.isOver = true;
        for (auto& [name, room] : m_rooms)
            if (room.inside.contains(line.user) && !m_host.MayEnter(line.user, name)) Leave(line, name, room);
    }

    // ---- what clients say

    void Take(Line& line, Tag& tag)
    {
        if (!line.user.empty() && !m_host.IsOpen(line.user, line.session)) line.isOver = true;
        const auto fault = m_host.Meet("chat/" + tag.name());
        if (fault && fault->cut) line.isOver = true;
        if (line.isOver || (fault && (fault->lose || fault->drop))) return;
        if (fault && fault->delay > 0) line.deafUntil = Now() + static_cast<int>(fault->delay);
        if (Now() < line.deafUntil || !line.waiting.empty())
            line.waiting.emplace_back(tag.clone());
        else
            Hear(line, tag, fault);
    }

    void Hear(Line& line, Tag& tag, const std::optional<Fault>& fault)
    {
        const bool isRefused = fault && fault->refuse != NONE;
        const std::string& name = tag.name();
        if (name == "stream")
            Greet(line);
        else if (name == "auth")
            LogIn(line, tag, isRefused);
        else if (line.user.empty())
            line.isOver = true;
        else if (isRefused)
            Refuse(line, tag, "not-allowed");
        else if (name == "iq")
            Ask(line, tag);
        else if (name == "presence")
            Move(line, tag);
        else if (name == "message")
            Say(line, tag);
    }

    void Greet(Line& line)
    {
        Stanza features("stream:features");
        if (line.user.empty())
            new Tag(features.Add("mechanisms", kSasl), "mechanism", std::string("PLAIN"));
        else
            features.Add("bind", kBind);
        Send(line, "<?xml version='1.0'?><stream:stream xmlns='jabber:client' xmlns:stream='http://etherx.jabber.org/streams' "
                   "version='1.0' id='" +
                       Random::Guid() + "' from='" + kDomain + "'>" + features.xml());
    }

    void LogIn(Line& line, const Tag& tag, bool isRefused)
    {
        const std::string plain = gloox::Base64::decode64(tag.cdata()); // "\0USER\0SESSION"
        const std::string user = Before(After(plain, '\0'), '\0'), session = After(After(plain, '\0'), '\0');
        if (isRefused || user.empty() || !m_host.IsOpen(user, session)) {
            Stanza failure("failure", "xmlns", kSasl);
            new Tag(&failure, "not-authorized");
            Send(line, failure.xml() + "</stream:stream>");
            line.isOver = true;
            return;
        }
        line.user = user;
        line.session = session;
        line.isRenewed = true;
        Send(line, Stanza("success", "xmlns", kSasl).xml());
    }

    void Ask(Line& line, const Tag& tag)
    {
        Stanza answer("iq");
        answer.With("type", "result").With("id", tag.findAttribute("id")).With("from", tag.findAttribute("to"));
        const bool isBinding = tag.hasChild("bind");
        if (isBinding) {
            line.address = line.user + "@" + kDomain + "/game";
            new Tag(answer.Add("bind", kBind), "jid", line.address);
        } else if (!tag.hasChild("ping") && !tag.hasChild("session") &&
                   !tag.hasChild("query", "xmlns", std::string(kMuc) + "#owner")) {
            return Refuse(line, tag, "service-unavailable");
        }
        Send(line, answer.xml());
        if (!isBinding) return;
        for (Line& other : m_lines)
            if (&other != &line && other.user == line.user) other.isOver = true;
        const auto waiting = m_waiting.find(line.user);
        if (waiting == m_waiting.end()) return;
        for (const Chat::Line& said : waiting->second) Send(line, Compose(said, true));
        m_waiting.erase(waiting);
        m_isChanged = true;
    }

    void Refuse(Line& line, const Tag& tag, const char* reason)
    {
        Stanza answer(tag.name());
        answer.With("type", "error").With("id", tag.findAttribute("id")).With("from", tag.findAttribute("to"));
        auto* error = new Tag(&answer, "error", "type", "cancel");
        new Tag(error, reason, "xmlns", kErrors);
        Send(line, answer.xml());
    }

    static std::string Presence(const std::string& room, const std::string& who, const char* type, bool isOwn, bool isNew)
    {
        Stanza presence("presence");
        presence.With("from", room + "@" + kRooms + "/" + who).With("type", type);
        Tag* about = presence.Add("x", kMucUser);
        (new Tag(about, "item", "affiliation", "none"))->addAttribute("role", "participant");
        if (isOwn) new Tag(about, "status", "code", "110");
        if (isNew) new Tag(about, "status", "code", "201");
        return presence.xml();
    }

    void Move(Line& line, const Tag& tag)
    {
        const std::string to = tag.findAttribute("to"), name = Before(to, '@');
        if (to.empty()) return; // general presence, which isn't needed
        if (tag.findAttribute("type") == "unavailable") {
            if (const auto room = m_rooms.find(name); room != m_rooms.end()) Leave(line, name, room->second);
            return;
        }
        // A client may only use its own name.
        if (After(to, '/') != line.user || !m_host.MayEnter(line.user, name)) return Refuse(line, tag, "not-allowed");
        Room& room = m_rooms[name];
        const bool isNew = room.inside.empty() && room.said.empty();
        for (const auto& [who, other] : room.inside) {
            if (other == &line) continue;
            Send(line, Presence(name, who, "", false, false));
            Send(*other, Presence(name, line.user, "", false, false));
        }
        room.inside[line.user] = &line;
        Send(line, Presence(name, line.user, "", true, isNew));
        for (const Chat::Line& said : room.said) Send(line, Compose(said, true));
    }

    void Leave(Line& line, const std::string& name, Room& room)
    {
        const auto place = room.inside.find(line.user);
        if (place == room.inside.end() || place->second != &line) return;
        room.inside.erase(place);
        if (!line.isOver) Send(line, Presence(name, line.user, "unavailable", true, false));
        for (const auto& [who, other] : room.inside) Send(*other, Presence(name, line.user, "unavailable", false, false));
    }

    void Say(Line& line, const Tag& tag)
    {
        const Tag* body = tag.findChild("body");
        if (!body) return;
        const std::string to = tag.findAttribute("to"), name = Before(to, '@');
        const bool isRoom = After(Before(to, '/'), '@') == kRooms;
        const auto room = m_rooms.find(name);
        // Messages are delivered by name alone, so "a42@localhost" would reach the room of alliance 42.
        if (isRoom != IsRoom(name) || (isRoom && (room == m_rooms.end() || !room->second.inside.contains(line.user))))
            return Refuse(line, tag, "not-acceptable");
        const Chat::Line said{name, line.user, body->cdata(), tag.findAttribute("id"), Now()};
        const auto read = FromJson<ChatBodyInfo>(Json::Read(said.body));
        const std::string& words = read ? read->msg : said.body;
        if (words.size() > kLongestWords) return Refuse(line, tag, "not-acceptable");
        Deliver(said);
        m_host.Hear(line.user, name, words);
    }

    // ---- rooms and messages

    static std::string Compose(const Chat::Line& said, bool isLate)
    {
        const std::string who = said.from.empty() ? kService.Get() : said.from;
        const bool isRoom = IsRoom(said.room);
        Stanza message("message");
        message.With("type", isRoom ? "groupchat" : "chat").With("id", said.id);
        message.With("from", isRoom ? said.room + "@" + kRooms + "/" + who : who + "@" + kDomain + "/game");
        new Tag(&message, "body", said.body);
        if (isLate) message.Add("delay", "urn:xmpp:delay")->addAttribute("stamp", Stamp(said.time));
        return message.xml();
    }

    static bool IsRoom(const std::string& name)
    {
        return std::ranges::any_of(name, [](char sign) { return sign >= 'a'; });
    }

    void Deliver()
    {
        {
            const std::lock_guard lock(m_mutex);
            std::ranges::move(std::exchange(m_queue, {}), std::back_inserter(m_due));
        }
        for (auto line = m_due.begin(); line != m_due.end();) {
            if (line->time > Now()) {
                ++line;
                continue;
            }
            const Chat::Line said = *line;
            line = m_due.erase(line);
            if (!said.room.ends_with('w')) {
                Deliver(said);
                continue;
            }
            for (int channel = 1; channel <= Chat::kWorldChannels; ++channel) {
                Chat::Line copy = said;
                copy.room += std::to_string(channel);
                Deliver(copy);
            }
        }
    }

    void Deliver(const Chat::Line& said)
    {
        const std::string xml = Compose(said, said.time < Now() - kLive);
        if (IsRoom(said.room)) {
            Room& room = m_rooms[said.room];
            for (const auto& [who, line] : room.inside) Send(*line, xml);
            Keep(room.said, said, kKeptInRoom);
            return;
        }
        auto* line = FindIn(m_lines, said.room, &Line::user);
        if (line && !line->address.empty() && !line->isOver)
            Send(*line, xml);
        else if (m_host.MayWait(said.room))
            Keep(m_waiting[said.room], said, kKeptForOne);
    }

    void Keep(std::deque<Chat::Line>& words, const Chat::Line& said, std::size_t most)
    {
        words.push_back(said);
        if (words.size() > most) words.pop_front();
        m_isChanged = true;
    }

    // ---- the disk

    void Load()
    {
        const auto text = ReadFile(m_file);
        const Json file = Json::Read(text.value_or("{}"));
        if (file.IsBroken()) LogWarning("{} can't be read: nobody remembers what was said", m_file);
        for (const Json& item : file["said"].Items())
            if (const auto said = FromJson<Chat::Line>(item)) m_rooms[said->room].said.push_back(*said);
        for (const Json& item : file["waiting"].Items())
            if (const auto said = FromJson<Chat::Line>(item)) m_waiting[said->room].push_back(*said);
        for (const Json& item : file["due"].Items())
            if (const auto said = FromJson<Chat::Line>(item)) m_due.push_back(*said);
    }

    void Save()
    {
        Json said = Json::List(), waiting = Json::List();
        for (const auto& [name, room] : m_rooms)
            for (const Chat::Line& line : room.said) said.Add(ToJson(line));
        for (const auto& [user, words] : m_waiting)
            for (const Chat::Line& line : words) waiting.Add(ToJson(line));
        m_isChanged = false;
        if (!ReplaceFile(m_file, Json::Object({{"said", said}, {"waiting", waiting}, {"due", ToJson(m_due)}}).Write()))
            LogError("{} can't be written", m_file);
    }

    ChatHost& m_host;
    const std::string m_file;
    int m_door = -1, m_wake = -1;
    std::list<Line> m_lines;
    std::map<std::string, Room> m_rooms;
    std::map<std::string, std::deque<Chat::Line>> m_waiting; // for users who are offline
    std::list<Chat::Line> m_due;
    bool m_isChanged = false;
    std::mutex m_mutex;
    std::vector<Chat::Line> m_queue; // protected by the mutex
    std::atomic<bool> m_isEnding = false;
    std::thread m_thread;
};

ChatDoor::ChatDoor(ChatHost& host, std::string file) : m_service(std::make_unique<Service>(host, std::move(file))) {}
ChatDoor::~ChatDoor() = default;
std::string ChatDoor::Address() const { return std::string(kDomain) + ":" + std::to_string(m_service->port); }
void ChatDoor::Speak(std::vector<Chat::Line> lines) { m_service->Speak(std::move(lines)); }

} // namespace kelmor::practice
