#pragma once

#include "config/Configurations.h"
#include "core/Restart.h"
#include "engine/Device.h"
#include "net/Feature.h"
#include "net/KNetworkClient.h"
#include "proto/Record.h"
#include "proto/system.pb.h"
#include "server/Handler.h"
#include "server/PracticeServer.h"
#include "support/EngineTest.h"
#include "support/RoughServer.h"
#include "support/TestVoice.h"

#include <gmock/gmock.h>

namespace kelmor
{

using namespace proto;
using practice::Fault;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// A client and its server with a controlled clock. Requests contain a word, which the answer repeats.
class NetTest : public EngineTest
{
protected:
    NetTest()
    {
        if (!practice::FindHandler(TEST_MSG_SIMPLE_REQ))
            practice::AddHandler(TEST_MSG_SIMPLE_REQ, [](practice::Player& player, MessageBody& body) {
                const std::string word = body.Make(MessageBody::testSimpleReq).heroTests.at(0).heroId;
                carriedOut.push_back(word);
                if (word != "unanswered") player.Send<TEST_MSG_SIMPLE_RSP>({.result = word});
            });
        carriedOut.clear();
        Configure({});
        Device::Facts().appVersion = "1.0.0";
        Answers::Instance() = {};
        RegisterConnection(Answers::Instance());
        Answers::Instance().On(TEST_MSG_SIMPLE_RSP, [this](const MsgSimpleTestRsp& answer) { heard.push_back(answer.result); });
        OnRestartAsked().Add([this](double delay) { restarts.push_back(delay); });
        OnConnecting().Add([this](bool wanted, const Text&) { connecting.push_back(wanted); });
    }
    ~NetTest() override
    {
        OnRestartAsked().Clear();
        OnConnecting().Clear();
        Device::Reset();
    }

    void Configure(const std::map<std::string, std::string>& settings)
    {
        Configuration().Clear();
        Configuration().Load(server.ClientSettings(settings), "test");
    }

    KNetworkClient& Client() const { return KNetworkClient::Instance(); }
    // Logs in as during start-up.
    void LogIn(const std::string& name = "ansa")
    {
        Client().RequestLogin({.id = name, .key = ""});
        ASSERT_TRUE(Wait("the log-in", [&] { return Client().IsLogin(); }));
        Client().SetCanProcessResponse(true);
        heard.clear();
    }
    static Outcome<Answer> Say(const std::string& word)
    {
        return Send<TEST_MSG_SIMPLE_REQ>({.heroTests = {HeroTest{.heroId = word}}});
    }
    // Changes the player's data on the server and fetches the resulting messages.
    void Deliver(const std::function<void(practice::Player&)>& change)
    {
        server.With("ansa", change);
        const std::size_t before = heard.size();
        Say("what is new");
        ASSERT_TRUE(Wait("what is new", [&] { return heard.size() > before; }));
        heard.pop_back();
    }
    practice::PracticeServer server{{.data = folder.path + "/server", .assets = folder.path + "/assets"}};
    static inline std::vector<std::string> carriedOut; // by the server, which does one thing at a time
    TestVoice voice;
    std::vector<std::string> heard;
    std::vector<double> restarts;
    std::vector<bool> connecting;
};

// Against a server of bare bytes: what exactly is sent.
struct WireTest : NetTest
{
    WireTest() { Connect({}); }
    void Connect(std::map<std::string, std::string> settings)
    {
        settings["GameServer"] = rough.Address("/game/");
        Configure(settings);
        Client().SetServerAddress(settings["GameServer"]);
    }
    std::vector<MsgSet> Sent() const
    {
        std::vector<MsgSet> sets;
        for (const auto& request : rough.Requests())
            if (request.path == "/game/") sets.push_back(Read<MsgSet>(request.body));
        return sets;
    }

    std::atomic<int> answers = 0;
    std::atomic<bool> cutsSecond = false;
    RoughServer rough{{
        {"/game/login",
         [](auto& client, auto&) {
             client.Answer(R"({"result":"success","id":"u1","session":"s1","session_key":"k1","version":""})",
                           "Set-Cookie: a=1\r\n");
         }},
        {"/game/",
         [this](auto& client, auto&) {
             if (answers == 1 && cutsSecond.exchange(false))
                 return client.Send("HTTP/1.1 200 OK\r\nContent-Length: 99\r\n\r\nhalf");
             client.Answer(Write(MsgSet{.messageIndex = answers++}), "Set-Cookie: a=2\r\n");
         }},
    }};
};

} // namespace kelmor
