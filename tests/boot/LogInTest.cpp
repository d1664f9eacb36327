#include "BootTest.h"
#include "platform/Services.h"
#include "player/PlayerMgr.h"
#include "server/Player.h"

namespace kelmor
{
namespace
{

using State = ClientControl::State;

class LogInTest : public BootTest
{
protected:
    LogInTest()
    {
        settings = {{"AssetServer", ""}, {"AssetVersionServer", ""}}; // they aren't needed here
        OnReport().Add([this](Service service, std::string_view what, const TraceValues& values) {
            if (service == Service::CrashReporter && what == "log") reports.push_back(values.front().second);
        });
    }
    ~LogInTest() override { OnReport().Clear(); }
    std::vector<std::string> reports;
};

TEST_F(LogInTest, GetsInAfterTwoTimeouts)
{
    server.Next({.on = "login", .times = 2, .delay = 1000});
    Start();
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_TRUE(voice->Boxes().empty()) << "two are no news";
    EXPECT_TRUE(reports.empty());
}

TEST_F(LogInTest, TellsTheThirdTimeoutAndGoesOn)
{
    server.Next({.on = "login", .times = 3, .delay = 1000});
    Start();
    ASSERT_TRUE(Wait("the notice", [&] { return voice->Find("LOGIN_FAILED_DLG_MESSAGE"); }, 60));
    EXPECT_EQ(reports, std::vector<std::string>{"LoginError: Code=Timeout, Msg=Timeout."});
    const double told = Clock::Real();
    ASSERT_TRUE(ReachState(State::Login));
    EXPECT_NEAR(Clock::Real() - told, 5, 0.1);
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(LogInTest, TheNextTryClosesItsOwnBoxOnly)
{
    const auto isOpen = [] { return GameUI::IsDialogOpened("Message"); };
    server.Next({.on = "login", .answer = R"({"result":"full"})"});
    Start();
    voice.reset();
    ASSERT_TRUE(Wait("the notice", isOpen, 60));
    ASSERT_TRUE(Wait("its end", [&] { return !isOpen(); }, 6));
    ASSERT_TRUE(Reach("Manor")); // the next fault isn't for this start

    server.Next({.on = "login", .delay = 1000});
    Start();
    ASSERT_TRUE(ReachState(State::LoginRetryWaiting));
    const Outcome<bool> read = Notice("CONNECTING", "CONNECTING");
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_TRUE(isOpen() && !read.IsDone());

    server.Next({.on = "login", .answer = R"({"result":"full"})"});
    Start();
    ASSERT_TRUE(Wait("an interface", [] { return GameUI::Objects() && GameUI::IsIdle(); }));
    Notice("CONNECTING", "CONNECTING");
    ASSERT_TRUE(ReachState(State::LoginRetryWaiting));
    ASSERT_TRUE(Reach("Manor"));
    GameUI::CloseDialog("Message");
    Run(1);
    EXPECT_FALSE(isOpen()) << "the failure waited behind the other box";
}

TEST_F(LogInTest, TellsARefusalAtOnce)
{
    server.Next({.on = "login", .answer = R"({"result":"full"})"});
    Start();
    ASSERT_TRUE(ReachState(State::LoginRetryWaiting));
    ASSERT_TRUE(voice->Find("LOGIN_FAILED_DLG_MESSAGE"));
    EXPECT_EQ(voice->Find("LOGIN_FAILED_DLG_MESSAGE")->Arguments(), std::vector<std::string>{"full"});
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(LogInTest, ABannedPlayerCanOnlyLeave)
{
    server.With("player", [](practice::Player& player) { player.ChangeLogIn().banned = true; });
    Start();
    ASSERT_TRUE(Wait("the notice", [&] { return voice->Find("ACCOUNT_BANNED_DLG_MESSAGE"); }));
    Run(60);
    EXPECT_EQ(ClientState(), State::LoginRetryWaiting);
    voice->Press("ACCOUNT_BANNED_DLG_MESSAGE");
    EXPECT_TRUE(Wait("the end", [] { return Engine::IsQuitting(); }));
}

TEST_F(LogInTest, ThePlayerChoosesBetweenTwoAccounts)
{
    server.With("other", [](practice::Player& player) {
        player.ChangeLogIn().password = "SECRET";
        player.Change<practice::MSG_PLAYER_DATA_RSP>().name = "Bartholomew the Magnificent";
    });
    server.With("player", [](practice::Player& player) { player.ChangeLogIn().conflict = "other"; });
    Start();
    ASSERT_TRUE(ReachState(State::SelectingAccount));
    const auto isAsked = [] { return GameUI::IsDialogOpened("Prompt") && GameUI::IsIdle(); };
    ASSERT_TRUE(Wait("the question", isAsked));
    PressKey(Key::Back);
    ASSERT_TRUE(Wait("its end", [] { return !GameUI::IsDialogOpened("Prompt"); }));
    ASSERT_TRUE(Wait("the question again", isAsked));
    EXPECT_EQ(ClientState(), State::SelectingAccount) << "going back chooses nobody";
    ASSERT_TRUE(Press("Bartholomew t..."));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(PlayerMgr::LocalPlayerName(), "Bartholomew the Magnificent");
    EXPECT_THAT(WholeLog(), testing::Not(HasSubstr("SECRET")));
}

TEST_F(LogInTest, TwoAccountsOfOneNameCanBeToldApart)
{
    server.With("other", [](practice::Player& player) { player.Change<practice::MSG_PLAYER_DATA_RSP>().level = 9; });
    server.With("player", [](practice::Player& player) { player.ChangeLogIn().conflict = "other"; });
    Start();
    ASSERT_TRUE(Wait("the question", [] { return GameUI::IsDialogOpened("Prompt") && GameUI::IsIdle(); }));
    ASSERT_TRUE(Press("Ansa(Lv.9)"));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(PlayerMgr::LocalPlayerLevel(), 9);
}

TEST_F(LogInTest, AnUnreadableConflictTellsNoPasswords)
{
    for (const char* data : {R"({\"accountA\": {\"puid\": \"a\", \"password\": \"SECRET\" SECRET)",
                             R"({\"accountA\": {\"puid\": \"a\", \"password\": \"SECRET\"}})", R"([\"SECRET\"])", "SECRET"}) {
        server.Next({.on = "login", .answer = fmt::format(R"({{"result":"conflict","data":"{}"}})", data)});
        Start();
        ASSERT_TRUE(ReachState(State::LoginRetryWaiting)) << data;
        EXPECT_THAT(WholeLog(), HasSubstr("Failed to parse login extra json data of "));
        EXPECT_THAT(WholeLog(), testing::Not(HasSubstr("SECRET")));
    }
    EXPECT_TRUE(Reach("Manor"));
}

} // namespace
} // namespace kelmor
