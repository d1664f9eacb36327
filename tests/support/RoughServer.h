#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

// An HTTP server that can break the protocol. Each path has a script that writes to the connection directly.
//     RoughServer server({{"/cut", [](auto& client, auto&) { client.Send("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf");
//     }}});
namespace kelmor
{

class RoughServer
{
public:
    class Client
    {
    public:
        explicit Client(int socket) : m_socket(socket) {}
        void Send(const std::string& bytes);
        void Answer(const std::string& body, const std::string& headers = {}); // a correct answer; the connection stays open
        void Pause(int milliseconds);
        void WaitForGoodbye(); // until the client closes the connection
        bool Stays() const { return m_stays; }

    private:
        int m_socket;
        bool m_stays = false;
    };
    struct Request
    {
        std::string path; // with the query
        std::string head;
        std::string body;
    };
    using Script = std::function<void(Client&, const Request&)>;

    explicit RoughServer(std::map<std::string, Script> scripts);
    explicit RoughServer(std::function<void(int socket)> serve); // for protocols other than HTTP
    ~RoughServer();

    std::string Address(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(m_port) + path; }
    int Connections() const { return m_connections; }
    int OpenConnections() const { return m_open; }
    std::vector<Request> Requests() const;

private:
    void Accept();
    void Talk(int socket);

    std::map<std::string, Script> m_scripts;
    const std::function<void(int socket)> m_serve;
    int m_listener;
    int m_port = 0;
    std::atomic<int> m_connections = 0, m_open = 0;
    mutable std::mutex m_lock;
    std::vector<Request> m_requests;
    std::vector<int> m_sockets;
    std::vector<std::thread> m_clients;
    std::thread m_accepting;
};

} // namespace kelmor
