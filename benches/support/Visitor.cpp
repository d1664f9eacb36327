#include "support/Visitor.h"

#include "engine/Numbers.h"
#include "proto/Record.h"
#include "proto/envelope.pb.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

namespace kelmor
{
using namespace proto;

Visitor::Visitor(const std::string& address, const std::string& name) : m_socket(socket(AF_INET, SOCK_STREAM, 0))
{
    sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(static_cast<std::uint16_t>(std::stoi(address.substr(17))))};
    to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const int yes = 1;
    setsockopt(m_socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    if (connect(m_socket, reinterpret_cast<sockaddr*>(&to), sizeof to) != 0) throw std::runtime_error("Nobody answers");
    const auto entry = nlohmann::json::parse(Send("GET /game/login?username=" + name + "&key="));
    m_user = entry["id"];
    m_session = entry["session"];
    m_key = entry["session_key"];
}
Visitor::~Visitor() { close(m_socket); }

std::string Visitor::Send(const std::string& head, const std::string& body)
{
    const std::string request =
        head + " HTTP/1.1\r\nHost: x\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
    if (send(m_socket, request.data(), request.size(), 0) < 0) throw std::runtime_error("The line is cut");
    std::string answer;
    std::size_t whole = std::string::npos, begin = 0;
    while (answer.size() < whole) {
        char part[65536];
        const ssize_t count = recv(m_socket, part, sizeof part, 0);
        if (count <= 0) throw std::runtime_error("The line is cut");
        answer.append(part, static_cast<std::size_t>(count));
        if (whole != std::string::npos || (begin = answer.find("\r\n\r\n")) == std::string::npos) continue;
        begin += 4;
        constexpr std::string_view kLength = "Content-Length: ";
        const std::size_t length = answer.find(kLength);
        whole = begin + (length < begin ? std::stoul(answer.substr(length + kLength.size(), 20)) : 0);
    }
    if (!answer.starts_with("HTTP/1.1 200")) throw std::runtime_error("An error came: " + answer);
    return answer.substr(begin);
}

std::string Visitor::Ask(MessageId id, int count)
{
    MsgSet batch;
    for (int i = 0; i < count; ++i)
        batch.messages.push_back(
            {.header = MessageHeader{
                 .id = id, .userid = m_user, .sessionid = m_session, .messageIndex = m_next++, .sessionkey = m_key}});
    return Send("POST /game/", Write(batch));
}

} // namespace kelmor
