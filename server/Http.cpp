#include "server/Http.h"

#include <chrono>
#include <condition_variable>
#include <httplib.h>
#include <mutex>
#include <poll.h>
#include <set>
#include <thread>

namespace kelmor::practice
{

namespace
{

// Connections are kept open and closed after this time without requests: soon if there was none yet, or if many are open.
constexpr int kQuietSeconds = 300, kSoonSeconds = 5;
constexpr std::size_t kMany = 256;
// How long a request may take, so that a client that stops in the middle doesn't keep its thread: some seconds, and more for
// each byte received.
using Clock = std::chrono::steady_clock;
constexpr auto kRequestTakes = std::chrono::seconds(10);
constexpr auto kByteTakes = std::chrono::microseconds(100);
constexpr std::size_t kLongestPath = 1024;

// Collects an answer's head and body, so that they are sent in one packet.
class SocketStream final : public httplib::Stream
{
public:
    explicit SocketStream(socket_t socket) : m_socket(socket) {}

    bool Wait(int milliseconds) const
    {
        if (m_read < m_in.size()) return true;
        pollfd asked{m_socket, POLLIN, 0};
        return ::poll(&asked, 1, std::max(milliseconds, 0)) > 0;
    }
    void BeginRequest() { m_until = Clock::now() + kRequestTakes; }
    bool Flush()
    {
        std::string_view rest = m_out;
        while (!rest.empty()) {
            const ssize_t sent = ::send(m_socket, rest.data(), rest.size(), MSG_NOSIGNAL);
            if (sent <= 0) return false;
            rest.remove_prefix(static_cast<std::size_t>(sent));
        }
        m_out.clear();
        return true;
    }

    bool is_readable() const override { return Wait(0); }
    bool is_writable() const override { return true; }
    ssize_t read(char* to, std::size_t size) override
    {
        if (m_read == m_in.size()) {
            if (!m_out.empty() && !Flush()) return -1; // the client waits for "100 Continue" before it sends the body
            const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(m_until - Clock::now());
            if (!Wait(static_cast<int>(left.count()))) return -1;
            m_in.resize(16384);
            const ssize_t got = ::recv(m_socket, m_in.data(), m_in.size(), 0);
            m_in.resize(got > 0 ? static_cast<std::size_t>(got) : 0);
            m_read = 0;
            if (got <= 0) return got;
            m_until += got * kByteTakes;
        }
        const std::size_t taken = std::min(size, m_in.size() - m_read);
        std::copy_n(m_in.data() + m_read, taken, to);
        m_read += taken;
        return static_cast<ssize_t>(taken);
    }
    ssize_t write(const char* from, std::size_t size) override
    {
        m_out.append(from, size);
        return m_out.size() < 1'000'000 || Flush() ? static_cast<ssize_t>(size) : -1;
    }
    void get_remote_ip_and_port(std::string& ip, int& port) const override { ip = "127.0.0.1", port = 0; }
    void get_local_ip_and_port(std::string& ip, int& port) const override { ip = "127.0.0.1", port = 0; }
    socket_t socket() const override { return m_socket; }

private:
    socket_t m_socket;
    std::string m_in;
    std::size_t m_read = 0;
    std::string m_out;
    Clock::time_point m_until; // the end of the current request
};

// Uses a thread for each connection. With a fixed pool, a new client would wait for the idle connections of others.
class Threads final : public httplib::TaskQueue
{
public:
    void enqueue(std::function<void()> work) override
    {
        {
            std::unique_lock lock(m_mutex);
            m_changed.wait(lock, [this] { return m_running < 512; });
            ++m_running;
        }
        std::thread([this, work = std::move(work)] {
            work();
            std::lock_guard lock(m_mutex);
            --m_running;
            m_changed.notify_all();
        }).detach();
    }
    void shutdown() override
    {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, [this] { return m_running == 0; });
    }

private:
    std::mutex m_mutex;
    std::condition_variable m_changed;
    int m_running = 0;
};

} // namespace

class HttpDoor::Server final : public httplib::Server
{
public:
    Server(std::size_t largestBody, Answer answer) : m_largestBody(largestBody), m_answer(std::move(answer))
    {
        new_task_queue = [] { return new Threads; };
        // The library's default would let a second server share the port and get half of the requests.
        set_socket_options([](socket_t socket) {
            const int yes = 1;
            ::setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        });
        set_keep_alive_max_count(1'000'000'000);
        set_keep_alive_timeout(kQuietSeconds);
        set_payload_max_length(largestBody);
        set_pre_routing_handler([this](const httplib::Request& request, httplib::Response& response) {
            if (request.path.size() > kLongestPath)
                response.status = 414;
            else if (request.method == "GET" || request.method == "HEAD")
                Fill(response, m_answer(Take(request, {})));
            else
                return HandlerResponse::Unhandled;
            return HandlerResponse::Handled;
        });
        // The body is read here, because the library parses bodies marked as forms and refuses them above 8 KB.
        Post(".*", [this](const httplib::Request& request, httplib::Response& response, const httplib::ContentReader& read) {
            std::string body;
            const bool whole = read([&](const char* data, std::size_t size) {
                body.append(data, size);
                return body.size() <= m_largestBody;
            });
            if (whole)
                Fill(response, m_answer(Take(request, std::move(body))));
            else if (response.status < 400)
                response.status = 413;
        });
    }

    void Start()
    {
        ::listen(svr_sock_, 1024); // the library's queue of five is too short for a client that opens many connections at once
        m_listener = std::thread([this] { listen_after_bind(); });
        while (!is_running()) std::this_thread::yield(); // a call of stop() before that would have no effect
    }
    void Stop()
    {
        {
            std::lock_guard lock(m_mutex);
            m_stopping = true;
            for (const socket_t socket : m_open) ::shutdown(socket, SHUT_RDWR);
        }
        stop();
        m_listener.join();
    }

private:
    static HttpRequest Take(const httplib::Request& request, std::string body)
    {
        return {.method = request.method,
                .path = request.path,
                .query = {request.params.begin(), request.params.end()},
                .host = request.get_header_value("Host"),
                .cookie = request.get_header_value("Cookie"),
                .body = std::move(body)};
    }
    static void Fill(httplib::Response& response, HttpReply reply)
    {
        response.status = reply.status;
        for (const auto& [name, value] : reply.headers) response.set_header(name, value);
        if (!reply.cut) {
            response.body = std::move(reply.body);
            response.set_header("Content-Type", reply.type);
            return;
        }
        const std::size_t whole = reply.body.size();
        reply.body.resize(std::min(*reply.cut, whole));
        response.set_content_provider(whole, reply.type,
                                      [part = std::move(reply.body)](std::size_t, std::size_t, httplib::DataSink& sink) {
                                          sink.write(part.data(), part.size());
                                          return false;
                                      });
    }

    bool WaitForRequest(const SocketStream& stream, bool isNew)
    {
        for (int quiet = kSoonSeconds; !stream.Wait(kSoonSeconds * 1000); quiet += kSoonSeconds) {
            const std::lock_guard lock(m_mutex);
            if (isNew || quiet >= kQuietSeconds || m_open.size() > kMany) return false;
        }
        return true;
    }

    bool process_and_close_socket(socket_t socket) override
    {
        {
            std::lock_guard lock(m_mutex);
            if (!m_stopping) m_open.insert(socket);
        }
        const int yes = 1;
        ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        SocketStream stream(socket);
        bool closed = false;
        for (bool isNew = true; !closed && !m_stopping && WaitForRequest(stream, isNew); isNew = false) {
            stream.BeginRequest();
            if (!process_request(stream, false, closed, nullptr) || !stream.Flush()) break;
        }
        stream.Flush();
        std::lock_guard lock(m_mutex); // so that the destructor doesn't close a socket number that has been reused
        m_open.erase(socket);
        ::shutdown(socket, SHUT_RDWR);
        ::close(socket);
        return true;
    }

    const std::size_t m_largestBody;
    const Answer m_answer;
    std::thread m_listener;
    std::mutex m_mutex;
    std::set<socket_t> m_open;
    std::atomic<bool> m_stopping = false;
};

HttpDoor::HttpDoor(int port, std::size_t largestBody, Answer answer)
    : m_server(std::make_unique<Server>(largestBody, std::move(answer)))
{
    m_port = port != 0 && m_server->bind_to_port("127.0.0.1", port) ? port : -1;
    if (port == 0) m_port = m_server->bind_to_any_port("127.0.0.1");
    if (m_port <= 0) throw std::runtime_error("Port " + std::to_string(port) + " of 127.0.0.1 can't be had");
    m_server->Start();
}

HttpDoor::~HttpDoor() { m_server->Stop(); }

} // namespace kelmor::practice
