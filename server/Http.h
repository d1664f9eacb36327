#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// An HTTP server on the loopback address. One function answers all requests.
namespace kelmor::practice
{

struct HttpRequest
{
    std::string method;
    std::string path; // unescaped, without the query
    std::map<std::string, std::string> query;
    std::string host;
    std::string cookie;
    std::string body;

    std::string Query(const std::string& key, std::string otherwise = {}) const
    {
        const auto found = query.find(key);
        return found == query.end() ? otherwise : found->second;
    }
};

struct HttpReply
{
    int status = 200;
    std::string type = "application/octet-stream";
    std::string body;
    std::vector<std::pair<std::string, std::string>> headers;
    std::optional<std::size_t> cut; // the connection ends after this many bytes of the body
};

class HttpDoor
{
public:
    using Answer = std::function<HttpReply(HttpRequest&&)>;

    // Port 0 chooses a free port. Throws if the port is in use. `answer` is called from several threads at once.
    HttpDoor(int port, std::size_t largestBody, Answer answer);
    ~HttpDoor();
    int Port() const { return m_port; }

private:
    class Server;
    std::unique_ptr<Server> m_server;
    int m_port = 0;
};

} // namespace kelmor::practice
