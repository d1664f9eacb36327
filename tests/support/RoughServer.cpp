#include "support/RoughServer.h"

#include <algorithm>
#include <arpa/inet.h>
#include <chrono>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

namespace kelmor
{

void RoughServer::Client::Send(const std::string& bytes) { (void)send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL); }

void RoughServer::Client::Answer(const std::string& body, const std::string& headers)
{
    Send("HTTP/1.1 200 OK\r\n" + headers + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body);
    m_stays = true;
}

void RoughServer::Client::Pause(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

void RoughServer::Client::WaitForGoodbye()
{
    for (char byte; recv(m_socket, &byte, 1, 0) > 0;) {
    }
}

RoughServer::RoughServer(std::map<std::string, Script> scripts) : RoughServer([this](int socket) { Talk(socket); })
{
    m_scripts = std::move(scripts);
}

RoughServer::RoughServer(std::function<void(int socket)> serve)
    : m_serve(std::move(serve)), m_listener(socket(AF_INET, SOCK_STREAM, 0))
{
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    if (bind(m_listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(m_listener, 512) != 0)
        throw std::runtime_error("no port for the server");
    getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size);
    m_port = ntohs(address.sin_port);
    m_accepting = std::thread([this] { Accept(); });
}

RoughServer::~RoughServer()
{
    shutdown(m_listener, SHUT_RDWR);
    m_accepting.join();
    close(m_listener);
    {
        const std::lock_guard lock(m_lock);
        for (const int client : m_sockets) shutdown(client, SHUT_RDWR);
    }
    for (std::thread& client : m_clients) client.join();
}

std::vector<RoughServer::Request> RoughServer::Requests() const
{
    const std::lock_guard lock(m_lock);
    return m_requests;
}

void RoughServer::Accept()
{
    for (int client; (client = accept(m_listener, nullptr, nullptr)) >= 0;) {
        const int yes = 1;
        setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        ++m_connections;
        ++m_open;
        {
            const std::lock_guard lock(m_lock);
            m_sockets.push_back(client);
        }
        m_clients.emplace_back([this, client] {
            m_serve(client);
            {
                const std::lock_guard lock(m_lock);
                std::erase(m_sockets, client);
            }
            close(client);
            --m_open;
        });
    }
}

void RoughServer::Talk(int socket)
{
    std::string received;
    const auto receiveUntil = [&](const auto& enough) {
        for (char piece[4096]; !enough();) {
            const ssize_t size = recv(socket, piece, sizeof piece, 0);
            if (size <= 0) return false;
            received.append(piece, static_cast<std::size_t>(size));
        }
        return true;
    };
    while (receiveUntil([&] { return received.find("\r\n\r\n") != std::string::npos; })) {
        Request request;
        request.head = received.substr(0, received.find("\r\n\r\n") + 2);
        received.erase(0, request.head.size() + 2);
        const std::size_t path = request.head.find(' ') + 1;
        request.path = request.head.substr(path, request.head.find(' ', path) - path);
        const std::size_t length = request.head.find("Content-Length: ");
        const std::size_t size = length == std::string::npos ? 0 : std::stoul(request.head.substr(length + 16));
        if (!receiveUntil([&] { return received.size() >= size; })) break;
        request.body = received.substr(0, size);
        received.erase(0, size);
        {
            const std::lock_guard lock(m_lock);
            m_requests.push_back(request);
        }
        Client client(socket);
        const auto script = m_scripts.find(request.path.substr(0, request.path.find('?')));
        if (script != m_scripts.end()) script->second(client, request);
        if (!client.Stays()) break;
    }
}

} // namespace kelmor
