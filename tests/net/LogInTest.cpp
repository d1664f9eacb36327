#include "NetTest.h"
#include "assets/HotUpdates.h"
#include "assets/ResourceMgr.h"
#include "engine/Json.h"
#include "engine/Preferences.h"
#include "net/NetworkProbe.h"
#include "net/ServerStatusChecker.h"
#include "platform/Services.h"
#include "proto/player.pb.h"
#include "support/RoughServer.h"

namespace kelmor
{
namespace
{
using Error = KNetworkClient::Error;

struct LogInTest : NetTest
{
    LogInTest()
    {
        Client().onLogin.Add([this](Error error, const std::string& message, const std::string& extra) {
            results.emplace_back(error, message, extra);
        });
        OnReport().Add([this](Service, std::string_view, const TraceValues& values) {
            for (const auto& [name, value] : values) reports += value + "\n";
        });
    }
    ~LogInTest() override { OnReport().Clear(); }

    std::string Query(std::size_t index = 0) const { return rough.Requests().at(index).path; }
    // The result of this answer.
    std::tuple<Error, std::string, std::string> Try(const std::string& words)
    {
        answer = words;
        results.clear();
        Client().RequestLogin({.id = "ansa", .key = "secret key"});
        EXPECT_TRUE(Wait("the end of the log-in", [&] { return !results.empty(); }, 20)) << words;
        return results.empty() ? std::tuple{Error::Unknown, std::string(), std::string()} : results.front();
    }
    void UseRoughServer() { Client().SetServerAddress(rough.Address("/game/")); }

    std::string answer, reports;
    std::vector<std::tuple<Error, std::string, std::string>> results;
    RoughServer rough{{{"/game/login", [this](auto& client, auto&) { client.Answer(answer); }}}};
};

TEST_F(LogInTest, EachAnswerHasItsResult)
{
    UseRoughServer();
    const struct
    {
        const char* answer;
        std::tuple<Error, std::string, std::string> result;
    } cases[] = {
        {"maybe", {Error::Server, "Failed to parse login response.", ""}},
        {"[1]", {Error::Server, "Invalid login response format.", ""}},
        {R"({"result":"closed for today"})", {Error::Server, "closed for today", ""}},
        {R"({"result":5})", {Error::Server, "", ""}},
        {R"({"result":"ban"})", {Error::Ban, "Account banned", ""}},
        {R"({"result":"conflict","data":"a or b"})", {Error::Conflict, "Account conflict", "a or b"}},
        {R"({"result":"success","id":"u1","session":""})", {Error::Server, "Failed to get userid or session.", ""}},
        {R"({"result":"success","id":"u1","session":"s1","version":""})", {Error::None, "", ""}},
    };
    for (const auto& [words, result] : cases) {
        EXPECT_EQ(Try(words), result) << words;
        EXPECT_EQ(Client().IsLogin(), std::get<0>(result) == Error::None);
    }
}

TEST_F(LogInTest, WithoutAnAnswerItEndsOnce)
{
    server.Next({.on = "login", .delay = 11});
    Client().RequestLogin({.id = "ansa"});
    Run(20);
    EXPECT_THAT(results, ElementsAre(std::tuple{Error::Timeout, "Timeout.", ""}));
    EXPECT_FALSE(Client().IsLogin());
    server.Next({.on = "login", .status = 503});
    Client().RequestLogin({.id = "ansa"});
    Run(1);
    EXPECT_EQ(results.back(), (std::tuple{Error::Network, "503 Service Unavailable", ""}));
}

TEST_F(LogInTest, TheKeyTravelsButIsNeverShown)
{
    UseRoughServer();
    Try("maybe");
    EXPECT_THAT(Query(),
                HasSubstr("/game/login?username=ansa&key=secret%20key&version=1.0.0&build=&platform=android&asset=&service="));
    EXPECT_THAT(Query(), testing::Not(HasSubstr("guid")));
    EXPECT_THAT(reports, HasSubstr("LOGIN\n" + rough.Address("/game/login") + "\n200\n"));
    for (const LogEntry& entry : log) EXPECT_THAT(entry.text, testing::Not(HasSubstr("secret")));
    EXPECT_THAT(reports, testing::Not(HasSubstr("secret")));

    const auto guid = [&](std::size_t index) {
        Client().RequestLogin({});
        Run(0.2);
        const std::string query = Query(index);
        EXPECT_THAT(query, HasSubstr("&guid="));
        return query.substr(query.find("&guid="), 42);
    };
    EXPECT_EQ(guid(1), guid(2));
}

TEST_F(LogInTest, AnAccountMayHaveMovedToAnotherServer)
{
    practice::PracticeServer other{{.data = folder.path + "/other"}};
    server.With("ansa", [&](practice::Player& player) { player.ChangeLogIn().redirect = other.Address(); });
    Client().RequestLogin({.id = "ansa"});
    Run(0.5);
    EXPECT_THAT(results, ElementsAre(std::tuple{Error::Redirect, "Redirect to \"" + other.Address() + "\".", ""}));
    Client().RequestLogin({.id = "ansa"});
    Run(0.5);
    EXPECT_EQ(std::get<0>(results.back()), Error::None);
    Client().SetCanProcessResponse(true);
    Say("hello");
    ASSERT_TRUE(Wait("an answer", [&] { return heard.size() == 1; }));
    EXPECT_EQ(other.Count(TEST_MSG_SIMPLE_REQ), 1);
}

TEST_F(LogInTest, ARedirectLeadsToServersOnlyAndNotInCircles)
{
    UseRoughServer();
    for (const char* bad : {"file:///etc/passwd", "gopher://1", "//elsewhere/game/", "/game2/", "elsewhere", "http", "https"}) {
        EXPECT_EQ(std::get<0>(Try(std::string(R"({"redirect":")") + bad + "\"}")), Error::Server) << bad;
        EXPECT_EQ(Client().ServerAddr(), rough.Address("/game/"));
    }
    EXPECT_TRUE(KNetworkClient::MayRedirect("http://a/", "HTTPS://b/"));
    EXPECT_FALSE(KNetworkClient::MayRedirect("HTTPS://a/", "http://b/"));

    // Back and forth between two names of one server.
    const auto follow = [&](int i) {
        return std::get<0>(Try(R"({"redirect":")" + rough.Address(i % 2 ? "/game/" : "/game/../game/") + "\"}"));
    };
    for (int i = 0; i < 5; ++i) EXPECT_EQ(follow(i), Error::Redirect);
    EXPECT_EQ(follow(5), Error::Server);
    EXPECT_EQ(follow(5), Error::Redirect); // another try begins anew
}

TEST_F(LogInTest, AnotherCodeVersionIsSaidOnceWithTheLogInWaiting)
{
    Configure({{"CodeVersion", "12"}});
    UseRoughServer();
    answer = R"({"result":"success","id":"u1","session":"s1","version":"13"})";
    Client().RequestLogin({.id = "ansa"});
    Run(1);
    EXPECT_THAT(results, IsEmpty());
    EXPECT_THAT(voice.Find("VERSION_INCONSISTENT_MSG")->Arguments(), ElementsAre("12", "13"));
    voice.Press("VERSION_INCONSISTENT_MSG");
    Run(0.1);
    EXPECT_EQ(results.size(), 1u);
    Client().RequestLogin({.id = "ansa"});
    Run(1);
    EXPECT_EQ(results.size(), 2u);
    EXPECT_TRUE(voice.Press("VERSION_INCONSISTENT_MSG"));
    Try(R"({"result":"success","id":"u1","session":"s1"})");
    EXPECT_TRUE(voice.Press("VERSION_CHECK_FAILED_MSG"));
}

TEST_F(LogInTest, ABlockedVersionHoldsTheSecondLogInToo)
{
    server.Set([](practice::Settings& settings) { settings.versionMin = "2.0"; });
    for (int i = 0; i < 2; ++i) {
        Client().RequestLogin({.id = "ansa"});
        Run(2);
    }
    EXPECT_THAT(results, IsEmpty());
    EXPECT_THAT(voice.Boxes(), ElementsAre("VERSION_FORCEDUPDATE_MSG"));
}

TEST_F(LogInTest, NewAssetsTakeOverFromTheLogIn)
{
    ResourceMgr::Instance().BeginUpdate({"assets/"}, {"assets/"});
    server.Set([](practice::Settings& settings) { settings.assetVersion = "7", settings.assetUpdate = "icons,1,2,3"; });
    Client().RequestLogin({.id = "ansa"});
    Run(1);
    EXPECT_THAT(results, IsEmpty());
    EXPECT_EQ(Preferences::GetText("HotUpdates"), "icons,1,2,3");
    EXPECT_TRUE(voice.Press("ASSET_FORCEDUPDATE_DLG_MSG"));

    server.Set([](practice::Settings& settings) { settings.assetUpdate = "\r\n"; }); // with nothing new in it
    Client().RequestLogin({.id = "ansa"});
    Run(1);
    EXPECT_EQ(results.size(), 1u);
}

TEST_F(LogInTest, GroupsAndCommandsAnswerInWords)
{
    const Outcome<ServerText> groups = Client().RequestGroup();
    ASSERT_TRUE(Wait("the groups", [&] { return groups.IsDone(); }));
    EXPECT_EQ(Json::Read(groups.Get().text)["groups"].Items().size(), 2u);
    LogIn();
    const Outcome<ServerText> change = Client().RequestGm("change", R"({"playerDataRsp": {"level": 5}})");
    ASSERT_TRUE(Wait("the command", [&] { return change.IsDone(); }));
    EXPECT_EQ(change.Get().text, "<body>Changed</body>");
    server.With("ansa", [](practice::Player& player) { EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().level, 5); });
}

TEST_F(LogInTest, ACommandCantLeaveItsPlace)
{
    UseRoughServer();
    const std::pair<const char*, const char*> refused[] = {{"..", "x"}, {"add", "../../login"}, {"add", "a/./b"}};
    for (const auto& [command, parameter] : refused) EXPECT_FALSE(Client().RequestGm(command, parameter).Get().ok);
    Client().RequestGm("a/b?c#d", "id=1/gold=5?x#y z..");
    Run(0.2);
    ASSERT_EQ(rough.Requests().size(), 1u);
    EXPECT_EQ(Query(), "/gm/a%2Fb%3Fc%23d/id=1/gold=5%3Fx%23y%20z..");
}

TEST_F(LogInTest, TheClientWaitsForAClosedServerOnly)
{
    server.Set([](practice::Settings& settings) { settings.status = "On"; }); // exactly "on", or it's closed
    const Outcome<bool> open = ServerStatusChecker::CheckWithRetry();
    Run(1);
    EXPECT_FALSE(open.IsDone());
    EXPECT_TRUE(voice.Press("Maintenance"));
    Run(1);
    EXPECT_FALSE(open.IsDone());
    server.Set([](practice::Settings& settings) { settings.status = "on"; });
    EXPECT_TRUE(voice.Press("Maintenance"));
    Run(1);
    EXPECT_TRUE(open.Get());

    for (const Fault& fault : {Fault{.on = "status", .answer = "<html>"}, Fault{.on = "status", .status = 500},
                               Fault{.on = "status", .delay = 20}}) {
        server.Next(fault);
        const Outcome<bool> unknown = ServerStatusChecker::CheckWithRetry();
        EXPECT_TRUE(Wait("nobody knows", [&] { return unknown.Get(); }, 11));
    }
    Configure({{"ServerStatusAddress", ""}});
    EXPECT_TRUE(ServerStatusChecker::CheckWithRetry().Get()); // at once
}

TEST_F(LogInTest, TheFirstServerToAnswerIsFound)
{
    const std::string primary = server.Address() + "group", other = server.Address() + "group?other";
    const auto probe = [](std::vector<std::string> urls) {
        const double start = Clock::Real();
        const auto found = NetworkProbe::Begin(std::move(urls), {.timeout = 5, .tryCount = 3, .retryInterval = 3});
        EXPECT_TRUE(Wait("a server", [&] { return found.IsDone(); }, 30));
        return std::pair{found.Get(), Clock::Real() - start};
    };
    EXPECT_EQ(probe({primary, other}).first.url, other); // the first one starts a moment later
    server.Next({.on = "group", .status = 500});
    EXPECT_EQ(probe({primary, other}).first.index, 0);

    server.Next({.on = "group", .times = -1, .lose = true});
    const auto [nobody, seconds] = probe({primary, other});
    EXPECT_EQ(nobody.index, -1);
    EXPECT_NEAR(seconds, 24, 0.5);
    EXPECT_EQ(NetworkProbe::Begin({}, {}).Get().index, -1);
    Frame();
    EXPECT_FALSE(Object::Find("NetworkProbe"));
}

} // namespace
} // namespace kelmor
