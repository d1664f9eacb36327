#include "engine/Web.h"
#include "engine/Archive.h"
#include "engine/Background.h"
#include "engine/DiskCache.h"
#include "engine/Guard.h"
#include "engine/Resources.h"
#include "support/EngineTest.h"
#include "support/RoughServer.h"

#include <openssl/ssl.h>
#include <openssl/x509.h>

#include <dlfcn.h>
#include <netdb.h>

using namespace kelmor;
using namespace std::string_literals;
using Client = RoughServer::Client;
using Request = RoughServer::Request;

namespace
{
constexpr const char* kDeadName = "127.dead.example"; // never looked up by a proxy
enum class LookUp
{
    None,
    Asked,
    Over
};
std::atomic s_lookUp = LookUp::None;
} // namespace

// Used by curl, too. No server answers for the dead name.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* wish, addrinfo** found)
{
    static const auto real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (!name || std::string_view(name) != kDeadName) return real(name, service, wish, found);
    s_lookUp = LookUp::Asked;
    while (s_lookUp != LookUp::Over) usleep(1000);
    return EAI_AGAIN;
}

namespace
{
class WebTest : public EngineTest
{
protected:
    ~WebTest() override { SetPatience(m_patience); }
    WebRequest Finish(WebRequest request, double atMost = 10)
    {
        EXPECT_TRUE(Wait("the request ends", [&] { return request.IsDone(); }, atMost)) << request.Address();
        return request;
    }
    // Waits for other threads, without advancing the game's time.
    template <class Test>
    static void Await(Test test)
    {
        while (!test()) usleep(1000);
    }

private:
    const double m_patience = Patience();
};

TEST_F(WebTest, AnAnswerComesWithHeadersAndBytes)
{
    RoughServer server({{"/read", [](Client& client, const Request&) {
                             client.Answer("bytes \xff\0 all"s,
                                           "set-cookie: a=1\r\nSet-Cookie: b=2\r\nStatus: odd\r\nX-Old:  1 \r\n");
                         }}});
    const WebRequest request = Fetch(server.Address("/read?key=secret"), {.headers = {{"COOKIE", "c=3"}, {"Empty", ""}}});
    EXPECT_FALSE(request.IsDone());
    Frame();
    ASSERT_TRUE(request.IsOk()) << request.Error();
    EXPECT_EQ(request.Bytes(), "bytes \xff\0 all"s);
    EXPECT_EQ(request.Text(), "bytes \uFFFD\0 all"s);
    EXPECT_EQ(request.Headers().at("STATUS"), "HTTP/1.1 200 OK");
    EXPECT_EQ(request.Headers().at("SET-COOKIE"), "a=1; b=2");
    EXPECT_EQ(request.Headers().at("X-OLD"), "1");
    EXPECT_EQ(request.Progress(), 1);
    const std::string head = server.Requests().at(0).head;
    EXPECT_NE(head.find("COOKIE: c=3\r\n"), std::string::npos) << head;
    EXPECT_NE(head.find("Empty:\r\n"), std::string::npos) << head;
}

TEST_F(WebTest, WhateverAServerDoesARequestEndsInTheRightState)
{
    const auto say = [](std::string bytes) { return [bytes](Client& client, const Request&) { client.Send(bytes); }; };
    struct Case
    {
        const char* what;
        RoughServer::Script script;
        std::string error, bytes;
    };
    const std::vector<Case> cases = {
        {"slow, in pieces",
         [](Client& client, const Request&) {
             for (const char* piece : {"HTTP/1.1 2", "00 OK\r\nContent-Le", "ngth: 4\r\n\r", "\nab", "cd"}) {
                 client.Send(piece);
                 client.Pause(2);
             }
         },
         "", "abcd"},
        {"in chunks", say("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n2\r\nab\r\n0\r\n\r\n"), "", "ab"},
        {"shorter than it says", say("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf"), "Transferred a partial file", "half"},
        {"longer than it says", say("HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nhalf and more"), "", "half"},
        {"hangs up at once", [](Client&, const Request&) {}, "Server returned nothing (no headers, no data)", ""},
        {"hangs up in the headers", say("HTTP/1.1 200 OK\r\nContent-Le"), "Transferred a partial file", ""},
        {"doesn't speak HTTP", say("220 mail server ready\r\n\r\n"), "Unsupported protocol", ""},
        {"redirects", say("HTTP/1.1 302 Found\r\nLocation: /cut\r\nContent-Length: 0\r\n\r\n"), "302 Found", ""},
        {"has nothing", say("HTTP/1.1 404 Not Found\r\nContent-Length: 2\r\n\r\nno"), "404 Not Found", "no"},
        {"says nothing in words", say("HTTP/1.1 500\r\nContent-Length: 0\r\n\r\n"), "500", ""},
    };
    std::map<std::string, RoughServer::Script> scripts;
    for (const Case& one : cases) scripts["/" + std::to_string(&one - cases.data())] = one.script;
    RoughServer server(scripts);
    std::vector<WebRequest> requests;
    for (std::size_t i = 0; i < cases.size(); ++i) requests.push_back(Fetch(server.Address("/" + std::to_string(i))));
    requests.push_back(Fetch("http://127.0.0.1:1/nobody"));
    requests.push_back(Fetch("gopher://127.0.0.1/"));
    requests.push_back(Fetch(server.Address("/0"), {.headers = {{"A", "1\r\nB: 2"}}}));
    for (WebRequest& request : requests) Finish(request);
    for (std::size_t i = 0; i < cases.size(); ++i) {
        EXPECT_EQ(requests[i].Error(), cases[i].error) << cases[i].what;
        EXPECT_EQ(requests[i].Bytes(), cases[i].bytes) << cases[i].what;
    }
    for (std::size_t i = cases.size(); i < requests.size(); ++i) EXPECT_FALSE(requests[i].IsOk()) << requests[i].Address();
    requests.clear();
    Await([&] { return server.OpenConnections() == 0; });
}

TEST_F(WebTest, AServerThatFallsSilentCostsNoMoreThanTheTimeOut)
{
    RoughServer server({{"/never", [](Client& client, const Request&) { client.WaitForGoodbye(); }},
                        {"/half", [](Client& client, const Request&) {
                             client.Send("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf");
                             client.WaitForGoodbye();
                         }}});
    const WebRequest requests[] = {Fetch(server.Address("/never"), {.timeout = 10}),
                                   Fetch(server.Address("/half"), {.timeout = 10})};
    Await([&] { return requests[1].Progress() > 0; });
    EXPECT_DOUBLE_EQ(requests[1].Progress(), 4.0 / 9);
    SetPatience(0);
    Run(9.9);
    for (const WebRequest& request : requests) EXPECT_FALSE(request.IsDone()) << request.Address();
    Run(0.2);
    for (const WebRequest& request : requests) {
        EXPECT_EQ(request.Error(), "timeout") << request.Address();
        EXPECT_EQ(request.Bytes(), "") << request.Address();
    }
    Await([&] { return server.OpenConnections() == 0; });
}

TEST_F(WebTest, ADroppedRequestForADeadNameHoldsUpNoOther)
{
    RoughServer server({{"/read", [](Client& client, const Request&) { client.Answer("read"); }}});
    WebRequest lost = Fetch("http://"s + kDeadName);
    Await([] { return s_lookUp == LookUp::Asked; });
    lost.Cancel();
    SetPatience(5);
    const WebRequest request = Fetch(server.Address("/read"));
    Frame();
    EXPECT_TRUE(request.IsOk());
    s_lookUp = LookUp::Over;
}

TEST_F(WebTest, AStepDoesntWaitForWhatTrickles)
{
    RoughServer server({{"/drops", [](Client& client, const Request&) {
                             client.Send("HTTP/1.1 200 OK\r\n\r\n");
                             for (int i = 0; i < 500; ++i) client.Send("a"), client.Pause(10);
                         }}});
    SetPatience(0.1);
    const WebRequest request = Fetch(server.Address("/drops"), {.timeout = 10});
    Frame();
    EXPECT_FALSE(request.IsDone());
    Await([&] { return request.Received() > 0; });
    EXPECT_EQ(request.Progress(), 0) << "nobody knows how long it will be";
    Run(10);
    EXPECT_EQ(request.Error(), "timeout");
}

TEST_F(WebTest, AnAnswerMayBeTooLong)
{
    RoughServer server({{"/long", [](Client& client, const Request&) { client.Answer(std::string(1001, 'a')); }}});
    EXPECT_EQ(Finish(Fetch(server.Address("/long"), {.largest = 1000})).Error(), "longer than 1000 bytes");
    EXPECT_TRUE(Finish(Fetch(server.Address("/long"), {.largest = 1001})).IsOk());
}

TEST_F(WebTest, WhatGoesOutAgainOnANewConnectionIsLogged)
{
    std::atomic<int> asked = 0;
    RoughServer server({{"/read", [&](Client& client, const Request&) {
                             if (++asked != 2) client.Answer("yes"); // otherwise it closes the connection without an answer
                         }}});
    const auto wasLogged = [&] {
        return std::ranges::any_of(log, [](const LogEntry& entry) { return entry.text.starts_with("sent again"); });
    };
    Finish(Fetch(server.Address("/read?a=secret")));
    EXPECT_FALSE(wasLogged());
    EXPECT_EQ(Finish(Fetch(server.Address("/read?a=secret"), {.body = "deed"})).Text(), "yes");
    EXPECT_EQ(asked, 3);
    EXPECT_TRUE(wasLogged());
}

TEST_F(WebTest, BodiesAndFormsArriveByteForByte)
{
    RoughServer server({{"/post", [](Client& client, const Request& request) { client.Answer(request.body); }},
                        {"/head", [](Client& client, const Request& request) { client.Answer(request.head); }}});
    std::string body(3'000'000, '\0');
    for (std::size_t i = 0; i < body.size(); ++i) body[i] = static_cast<char>(i * i >> 7);
    const auto posted = Fetch(server.Address("/post"), {.body = body});
    const auto empty = Fetch(server.Address("/post"), {.body = ""});
    const auto form = Fetch(server.Address("/post"), {.form = {{"id", "7"}, {"log", "a\0b"s, "battle.log", "text/plain"}}});
    Finish(posted), Finish(empty), Finish(form);
    EXPECT_TRUE(posted.Bytes() == body);
    EXPECT_TRUE(empty.IsOk());
    for (const Request& request : server.Requests()) EXPECT_TRUE(request.head.starts_with("POST ")) << request.head;
    for (const std::string& piece : {"name=\"id\"\r\n\r\n7\r\n"s,
                                     "name=\"log\"; filename=\"battle.log\"\r\nContent-Type: text/plain"s, "\r\n\r\na\0b\r\n"s})
        EXPECT_NE(form.Bytes().find(piece), std::string::npos) << piece << " in " << form.Bytes();

    const auto bytes = Fetch(server.Address("/head"), {.body = "a"});
    const auto text = Fetch(server.Address("/head"), {.headers = {{"content-type", "text/plain"}}, .body = "a"});
    EXPECT_NE(Finish(bytes).Text().find("octet-stream"), std::string::npos) << bytes.Text();
    EXPECT_EQ(Finish(text).Text().find("octet-stream"), std::string::npos) << text.Text();
}

// Uses requests like the game: waits for them, cancels them, or is destroyed.
class Asker : public Component
{
    PLAIN_COMPONENT(Asker)
    std::string told;
    Process Ask(std::string address, double timeout)
    {
        const Guard end = [this] { told += "."; };
        const WebRequest answer = co_await Fetch(address, {.timeout = timeout});
        told += answer.IsOk() ? answer.Text() : answer.Error();
    }
    Process WaitFor(WebRequest request)
    {
        co_await request;
        told += request.Error();
    }
};

TEST_F(WebTest, AProcessWaitsAndItsRequestEndsWithIt)
{
    std::atomic<int> goodbyes = 0;
    RoughServer server({{"/hello", [](Client& client, const Request&) { client.Answer("hello"); }},
                        {"/never", [&](Client& client, const Request&) { client.WaitForGoodbye(), ++goodbyes; }}});
    Object& object = Object::Make("asker");
    Asker& asker = object.Add<Asker>();
    asker.Ask(server.Address("/hello"), 10);
    Frame();
    EXPECT_EQ(asker.told, "hello.") << "there in the next frame, however long the server took";

    const auto serverHears = [&](std::size_t requests) { Await([&] { return server.Requests().size() == requests; }); };
    SetPatience(0);
    asker.told.clear();
    asker.Ask(server.Address("/never"), 3);
    serverHears(2);
    Run(2.9);
    EXPECT_EQ(asker.told, "");
    Run(0.2);
    EXPECT_EQ(asker.told, "timeout.");

    asker.told.clear();
    WebRequest request = Fetch(server.Address("/never"));
    serverHears(3);
    asker.WaitFor(request);
    asker.WaitFor(request);
    Frame();
    request.Cancel();
    request.Cancel();
    Frame();
    EXPECT_EQ(asker.told, "cancelledcancelled");

    asker.Ask(server.Address("/never"), 0);
    serverHears(4);
    Frame();
    object.DestroyNow();
    Await([&] { return goodbyes == 3; });
}

TEST_F(WebTest, APractisedDelayTakesSteppedTimeOnly)
{
    RoughServer server({{"/late", [](Client& client, const Request&) { client.Answer("late", "Practice-Delay: 1e6\r\n"); }},
                        {"/lost", [](Client& client, const Request&) { client.Answer("lost", "Practice-Delay: 1e9\r\n"); }}});
    const auto late = Fetch(server.Address("/late"));
    const auto given = Fetch(server.Address("/late"), {.timeout = 9e5});
    const auto lost = Fetch(server.Address("/lost"), {.timeout = 2e6});
    Frame(999'999); // eleven days
    EXPECT_FALSE(late.IsDone());
    EXPECT_EQ(given.Error(), "timeout");
    Frame(2);
    EXPECT_EQ(late.Bytes(), "late");
    Frame(1e6);
    EXPECT_EQ(lost.Error(), "timeout");
}

TEST_F(WebTest, ManyAtOnceAndConnectionsAreKept)
{
    RoughServer server({{"/many", [](Client& client, const Request& request) { client.Answer(request.path); }}});
    std::vector<WebRequest> requests;
    for (int i = 0; i < 100; ++i) requests.push_back(Fetch(server.Address("/many?" + std::to_string(i))));
    Frame();
    for (int i = 0; i < 100; ++i) ASSERT_EQ(requests[i].Bytes(), "/many?" + std::to_string(i)) << requests[i].Error();
    const int connections = server.Connections();
    for (int i = 0; i < 20; ++i) Finish(Fetch(server.Address("/many")));
    EXPECT_EQ(server.Connections(), connections);
}

TEST_F(WebTest, TheDiskCacheServesOnlyWhatIsUnharmed)
{
    const std::string heroes = Pack({{"hero.txt", "first"}}), newer = Pack({{"hero.txt", "second"}});
    std::string served = heroes;
    RoughServer server({{"/1/heroes.ab", [&](Client& client, const Request&) { client.Answer(served); }},
                        {"/2/heroes.ab", [&](Client& client, const Request&) { client.Answer(served); }}});
    const auto fetch = [&](const char* path, int version, const std::string& expected) {
        return Finish(Fetch(server.Address(path), {.version = version, .checksum = Checksum(expected)}));
    };
    const auto copies = [] {
        std::vector<std::string> files;
        for (const auto& file : std::filesystem::recursive_directory_iterator(DiskCache::Folder()))
            if (file.is_regular_file()) files.push_back(file.path());
        return files;
    };
    ASSERT_EQ(fetch("/1/heroes.ab", 3, heroes).GetBundle()->Load("hero")->bytes, "first");
    ReadAnew();
    EXPECT_EQ(fetch("/2/heroes.ab?v=9", 3, heroes).Bytes(), heroes);
    EXPECT_EQ(Finish(Fetch(server.Address("/1/heroes.ab"), {.version = 3})).Bytes(), heroes) << "any checksum will do";
    EXPECT_EQ(server.Requests().size(), 1u) << "the address doesn't matter";

    std::string damaged = heroes;
    damaged[40] ^= 1;
    ReplaceFile(copies().at(0), damaged);
    EXPECT_EQ(fetch("/1/heroes.ab", 3, heroes).Bytes(), heroes);
    EXPECT_EQ(server.Requests().size(), 2u) << "a damaged copy is fetched again";

    const WebRequest wrong = fetch("/1/heroes.ab", 4, newer); // the server still has the old one
    EXPECT_EQ(wrong.Error(), "wrong checksum");
    EXPECT_FALSE(wrong.GetBundle());
    EXPECT_EQ(copies().size(), 1u);
    served = newer;
    EXPECT_EQ(fetch("/1/heroes.ab", 4, newer).GetBundle()->Load("hero")->bytes, "second");
    EXPECT_EQ(copies().size(), 1u) << "the old version has gone";
    EXPECT_EQ(server.Requests().size(), 4u);

    DiskCache::Clear();
    EXPECT_FALSE(DiskCache::IsReady());
    Frame();
    EXPECT_TRUE(DiskCache::IsReady());
    fetch("/1/heroes.ab", 4, newer);
    EXPECT_EQ(server.Requests().size(), 5u);

    const WebRequest plain = Finish(Fetch(server.Address("/1/heroes.ab")));
    EXPECT_EQ(plain.GetBundle()->Load("hero")->bytes, "second");
    EXPECT_EQ(server.Requests().size(), 6u) << "without version and checksum the cache isn't asked";
}

// The server uses a new certificate without a valid signature.
TEST_F(WebTest, AServerThatCantProveItsNameIsRefused)
{
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), &EVP_PKEY_free);
    const std::unique_ptr<X509, decltype(&X509_free)> paper(X509_new(), &X509_free);
    X509_gmtime_adj(X509_getm_notBefore(paper.get()), -60);
    X509_gmtime_adj(X509_getm_notAfter(paper.get()), 3600);
    X509_set_pubkey(paper.get(), key.get());
    X509_NAME_add_entry_by_txt(X509_get_subject_name(paper.get()), "CN", MBSTRING_ASC,
                               reinterpret_cast<const unsigned char*>("127.0.0.1"), -1, -1, 0);
    X509_set_issuer_name(paper.get(), X509_get_subject_name(paper.get()));
    X509_sign(paper.get(), key.get(), EVP_sha256());
    const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context(SSL_CTX_new(TLS_server_method()), &SSL_CTX_free);
    SSL_CTX_use_certificate(context.get(), paper.get());
    SSL_CTX_use_PrivateKey(context.get(), key.get());

    std::string heard;
    RoughServer server([&](int socket) {
        const std::unique_ptr<SSL, decltype(&SSL_free)> secured(SSL_new(context.get()), &SSL_free);
        SSL_set_fd(secured.get(), socket);
        char bytes[1000];
        if (SSL_accept(secured.get()) == 1) heard.assign(bytes, std::max(0, SSL_read(secured.get(), bytes, sizeof bytes)));
    });
    const std::string address = "https" + server.Address("/login?key=secret").substr(4);
    EXPECT_EQ(Finish(Fetch(address)).Error(), "SSL peer certificate or SSH remote key was not OK");
    EXPECT_EQ(heard, "");
}

TEST_F(WebTest, FilesComeFromTheStreamingFolderOnly)
{
    ReplaceFile(folder.path + "/streaming/a name.txt", "17");
    ReplaceFile(folder.path + "/streaming/my%20games/a.txt", "18");
    ReplaceFile(folder.path + "/streaming.txt", "secret");
    SetResourceFolder(folder.path);
    const std::string address = "file://" + StreamingFolder();
    EXPECT_EQ(Finish(Fetch(address + "/a%20name.txt")).Text(), "17");
    EXPECT_EQ(Finish(Fetch(address + "/my%2520games/a.txt")).Text(), "18");
    EXPECT_EQ(Finish(Fetch(address + "/a%20name.txt", {.checksum = 5})).Error(), "wrong checksum");
    for (const std::string& bad :
         {address + "/none.txt", address + "/../streaming.txt", address + ".txt", address, "file://"s, "file:///etc/passwd"s})
        EXPECT_EQ(Finish(Fetch(bad)).Error(), "no such file") << bad;
}

TEST_F(WebTest, AddressesAreEscapedAndLoggedWithoutSecrets)
{
    EXPECT_EQ(EscapeValue("a b/ü?=&~"), "a%20b%2F%C3%BC%3F%3D%26~");
    EXPECT_EQ(EscapeAddress("http://h/a b?x=ü&y=1%"), "http://h/a%20b?x=%C3%BC&y=1%25");
    EXPECT_EQ(AddressForLog("https://user:pass@host:8/login?key=secret#x"), "https://host:8/login");
    EXPECT_EQ(AddressForLog("http://host/a@b"), "http://host/a@b");
    EXPECT_EQ(AddressForLog("host?key=a@b"), "host");
}
} // namespace
