/*
 * Sends twenty thousand randomly damaged HTTP requests to the practice server over raw sockets and
 * checks that it goes on working. Six well-formed requests take turns as the starting point, and
 * each copy is changed at random before Say sends it and collects the answer. A request may end
 * without an answer, but more than half must get one, and a normal login has to succeed at the
 * end.
 */
#include "PracticeClient.h"
#include "engine/Random.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

namespace kelmor::practice
{

class LongDamageTest : public ServerTest
{
protected:
    // Says it all at once and listens until the server hangs up.
    std::string Say(const std::string& bytes) const
    {
        const int line = socket(AF_INET, SOCK_STREAM, 0);
        // Scheme, loopback host and colon take up the first 17 characters of the root. The port
        // follows, and stoi stops at the slash behind it.
        sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(static_cast<std::uint16_t>(std::stoi(Root().substr(17))))};
        to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        EXPECT_EQ(connect(line, reinterpret_cast<sockaddr*>(&to), sizeof to), 0);
        // The server may hang up while bytes are still being sent. Without MSG_NOSIGNAL the
        // resulting SIGPIPE would end the test process.
        send(line, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        // Closes only the sending half. A server that was promised more bytes than it got sees the
        // end instead of waiting for the rest.
        shutdown(line, SHUT_WR);
        std::string answer, piece(65536, '\0');
        for (ssize_t got; (got = recv(line, piece.data(), piece.size(), 0)) > 0;)
            answer.append(piece, 0, static_cast<std::size_t>(got));
        close(line);
        return answer;
    }
};

TEST_F(LongDamageTest, DamagedRequestsEndInAnAnswerOrAGoodbye)
{
    Client client = Enter("ansa");
    const std::string batch = Write(
        MsgSet{.messages = {client.Request<MSG_PLAYER_SET_NAME_REQ>({.name = "Queen"}), client.Request(MSG_MANOR_ENTER_REQ)}});
    const std::string size = std::to_string(batch.size());
    const std::string sound[]{
        "POST /game/ HTTP/1.1\r\nHost: x\r\nContent-Length: " + size + "\r\n\r\n" + batch,
        "POST /game/ HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n5\r\nabcde\r\n0\r\n\r\n",
        "GET /game/login?username=berit&key=&groupId=1&guid=%20 HTTP/1.1\r\nRange: bytes=0-5,7-9\r\nAccept-Encoding: "
        "gzip\r\n\r\n",
        "GET /gm/change/id=10010000001/%7B%22playerDataRsp%22:%7B%22items%22:[]%7D%7D HTTP/1.1\r\nExpect: 100-continue\r\n\r\n",
        "GET /assets/android/server.json HTTP/1.0\r\nConnection: keep-alive\r\n\r\n",
        "GET /practice/fault?on=nobody&delay=1&cut=5 HTTP/1.1\r\nCookie: session=1\r\n\r\n"};
    int answered = 0;
    for (int round = 0; round < 20'000; ++round) {
        std::string request = sound[round % std::size(sound)];
        // An erasure can leave nothing to change, hence the second condition.
        for (int change = Random::Whole(0, 6); change > 0 && !request.empty(); --change) {
            const auto at = static_cast<std::size_t>(Random::Whole(0, static_cast<int>(request.size())));
            switch (Random::Whole(0, 4)) {
            case 0:
                request[at] = static_cast<char>(Random::Whole(0, 256));
                break;
            case 1:
                // Both erase and substr stop at the end of the string, so a length that reaches
                // past it is fine.
                request.erase(at, static_cast<std::size_t>(Random::Whole(1, 20)));
                break;
            case 2:
                request.insert(at, request.substr(at / 2, 30));
                break;
            default:
                // Nines turn up inside lengths and ranges too: two of them within 12 make 1992.
                request.insert(at, std::string(static_cast<std::size_t>(Random::Whole(1, 3)), '9'));
                break;
            }
        }
        answered += !Say(request).empty();
    }
    EXPECT_GT(answered, 10'000);
    // The last of the six requests asks for a fault, and one that is still waiting could spoil the
    // login below.
    server.Calm();
    EXPECT_EQ(LogIn("username=calle&key=")["result"], "success");
}

} // namespace kelmor::practice
