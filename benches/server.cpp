#include "support/Bench.h"

#include "proto/Record.h"
#include "proto/envelope.pb.h"
#include "proto/player.pb.h"
#include "server/PracticeServer.h"

#include <arpa/inet.h>
#include <filesystem>
#include <netinet/tcp.h>
#include <nlohmann/json.hpp>
#include <sched.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

using namespace kelmor;
using namespace kelmor::practice;

namespace
{

// Costs as little as a client can, so that the figure is the server's.
class Line
{
public:
    explicit Line(const std::string& address) : m_socket(socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(static_cast<std::uint16_t>(std::stoi(address.substr(17))))};
        to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const int yes = 1;
        setsockopt(m_socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        if (connect(m_socket, reinterpret_cast<sockaddr*>(&to), sizeof to) != 0) throw std::runtime_error("Nobody answers");
    }
    Line(const Line&) = delete;
    ~Line() { close(m_socket); }

    std::string Ask(const std::string& head, const std::string& body = {})
    {
        const std::string request =
            head + " HTTP/1.1\r\nHost: x\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
        std::string answer(65536, '\0');
        if (send(m_socket, request.data(), request.size(), 0) < 0) throw std::runtime_error("The line is cut");
        answer.resize(static_cast<std::size_t>(std::max<ssize_t>(0, recv(m_socket, answer.data(), answer.size(), 0))));
        if (!answer.starts_with("HTTP/1.1 200")) throw std::runtime_error("An error came: " + answer);
        return answer.substr(answer.find("\r\n\r\n") + 4);
    }

private:
    const int m_socket;
};

} // namespace

int main()
{
    // One core for both sides.
    cpu_set_t one;
    CPU_ZERO(&one);
    CPU_SET(sched_getcpu(), &one);
    sched_setaffinity(0, sizeof one, &one);

    std::string folder = std::filesystem::temp_directory_path() / "kelmor-bench-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    {
        PracticeServer server({.data = folder});
        for (int i = 0; i < 200; ++i) server.With("player" + std::to_string(i), [](Player&) {});
    }
    const auto [start] = Fastest([&] { PracticeServer server({.data = folder}); });
    Show("starting with 200 accounts", start, "s", AtMost(0.1));

    PracticeServer server({.data = folder});
    Line line(server.Address());
    const auto entry = nlohmann::json::parse(line.Ask("GET /game/login?username=player7&key="));
    std::int32_t next = 0;
    const auto send = [&](MessageId id, int count) {
        MsgSet batch;
        for (int i = 0; i < count; ++i)
            batch.messages.push_back({.header = MessageHeader{.id = id,
                                                              .userid = std::string(entry["id"]),
                                                              .sessionid = std::string(entry["session"]),
                                                              .messageIndex = next++,
                                                              .sessionkey = std::string(entry["session_key"])}});
        Use(line.Ask("POST /game/", Write(batch)));
    };
    const auto [small, data, change] = Fastest([&] { send(MSG_UPDATE_REAL_TIME_REQ, 3); },
                                               [&] { send(MSG_PLAYER_DATA_REQ, 1); }, [&] { send(MSG_TUTORIAL_RESET, 1); });
    Show("batches of three small requests", 1 / small, "a second", AtLeast(5000));
    Show("player data", 1 / data, "a second");
    Show("batches that change the account", 1 / change, "a second");

    std::filesystem::remove_all(folder);
    return Verdict();
}
