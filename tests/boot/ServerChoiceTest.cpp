#include "BootTest.h"
#include "core/Restart.h"
#include "engine/Device.h"
#include "net/KNetworkClient.h"
#include "ui/accounts/ServerGroupMgr.h"

namespace kelmor
{
namespace
{

using testing::ElementsAre;
using State = ClientControl::State;

class ServerChoiceTest : public BootTest
{
protected:
    ~ServerChoiceTest() override { Device::Reset(); }
    [[nodiscard]] static testing::AssertionResult WaitForDialog(const std::string& name)
    {
        return Wait(name.c_str(), [&] { return GameUI::GetCurDialogName() == name && GameUI::IsIdle(); }, 30);
    }
};

// ---- the asset server knows where

TEST_F(ServerChoiceTest, TheAssetServerLeadsToTheGameServer)
{
    settings = {{"ServerLocatorEnabled", "true"}, {"GameServer", "http://127.0.0.1:1/game/"}};
    server.Next({.on = "server.json", .times = 3, .status = 500});
    Start();
    ASSERT_TRUE(Wait("the failure", [&] { return voice->Find("STARTUP/LOCATE_SERVER_FAILED_MSG"); }, 30));
    EXPECT_THAT(voice->Find("STARTUP/LOCATE_SERVER_FAILED_MSG")->Arguments().front(), HasSubstr("/android/server.json"));
    Run(5);
    EXPECT_EQ(ClientState(), State::Starting);
    voice->Press("STARTUP/LOCATE_SERVER_FAILED_MSG");
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(KNetworkClient::Instance().ServerAddr(), server.Address());
}

TEST_F(ServerChoiceTest, AGameWithoutBundlesAsksTheConfiguredAddress)
{
    settings = {{"ServerLocatorEnabled", "true"}, {"UseBuiltinResources", "true"}, {"GameServer", "http://127.0.0.1:1/game/"}};
    Start();
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(KNetworkClient::Instance().ServerAddr(), server.Address());
}

TEST_F(ServerChoiceTest, WhereItHelpsTheNearestServerIsTaken)
{
    settings = {{"ServerLocatorEnabled", "true"}};
    const std::string info = fmt::format(
        R"({{"game":"http://127.0.0.1:1/game/","chat":"chat.kelmor.example","backup_games":"http://127.0.0.1:2/,{}"}})",
        server.Address());
    Device::Facts().language = "zh";
    server.Next({.on = "server_1.0.0.json", .answer = info});
    Start();
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(KNetworkClient::Instance().ServerAddr(), server.Address());
    EXPECT_EQ(Preferences::GetText("ChatServer"), "chat.kelmor.example");
}

TEST_F(ServerChoiceTest, AWrongDocumentIsToldOnce)
{
    settings = {{"ServerLocatorEnabled", "true"}};
    for (const auto& [answer, error] :
         {std::pair{"[]", "Invalid server info format."}, {R"({"chat":"x"})", "Invalid primary game addr."}}) {
        server.Next({.on = "server_1.0.0.json", .answer = answer});
        Start();
        ASSERT_TRUE(Wait("the failure", [&] { return voice->Find("STARTUP/LOCATE_SERVER_FAILED_MSG"); }, 30));
        EXPECT_EQ(voice->Find("STARTUP/LOCATE_SERVER_FAILED_MSG")->Arguments().back(), error);
        EXPECT_EQ(voice->Boxes().size(), 1u);
        voice->Press("STARTUP/LOCATE_SERVER_FAILED_MSG");
    }
}

// ---- groups of players

TEST_F(ServerChoiceTest, TheGroupIsChosenOnceAndCanBeChanged)
{
    settings = {{"ServerGroupSelectionEnabled", "true"}, {"AssetServer", ""}, {"AssetVersionServer", ""}};
    server.Next({.on = "group", .status = 500});
    Start();
    ASSERT_TRUE(Wait("the failure", [&] { return voice->Press("SERVER_GROUP_FAILED"); }, 30));
    ASSERT_TRUE(WaitForDialog("LoginServerSelect"));
    ASSERT_TRUE(Press("btnClose"));
    ASSERT_TRUE(Wait("the reminder", [&] { return voice->Press("SERVER_GROUP_NEEDED"); }));
    ASSERT_TRUE(WaitForDialog("LoginServerSelect"));
    EXPECT_EQ(ClientState(), State::SelectGroup);
    ASSERT_TRUE(Press("Practice 2"));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(ServerGroupMgr::GetGroupId(KNetworkClient::Instance().UserId()), "2");

    Start();
    ASSERT_TRUE(Reach("Manor")) << "it isn't asked again";
    EXPECT_EQ(ServerGroupMgr::GetGroupId(KNetworkClient::Instance().UserId()), "2");

    ServerGroupMgr::Instance().ReselectServerGroup();
    ASSERT_TRUE(voice->Press("RESELECT_SERVER_GROUP_CONTENT"));
    ASSERT_TRUE(WaitForDialog("LoginServerSelect"));
    ASSERT_TRUE(Press("Practice 1"));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(ServerGroupMgr::GetGroupId(KNetworkClient::Instance().UserId()), "1");
    EXPECT_EQ(Preferences::GetInt("SelectServerGroup"), 0);
}

TEST_F(ServerChoiceTest, AUsersIdTellsTheGroup)
{
    EXPECT_EQ(ServerGroupMgr::GetGroupId("10030000123"), "3");
    EXPECT_EQ(ServerGroupMgr::GetGroupId("10010000000"), "1");
    EXPECT_EQ(ServerGroupMgr::GetGroupId("10009999999"), "");
    EXPECT_EQ(ServerGroupMgr::GetGroupId(""), "");
    EXPECT_EQ(ServerGroupMgr::GetGroupId("ansa"), "");
}

// ---- developers' servers

TEST_F(ServerChoiceTest, ADeveloperChoosesAServerForThisDevice)
{
    settings = {{"ServerSelectionEnabled", "true"},
                {"GameServer", "http://127.0.0.1:1/game/"},
                {"AssetServer", ""},
                {"AssetVersionServer", ""}};
    std::string list;
    for (int i = 0; i < 7; ++i)
        list +=
            fmt::format(R"({}{{"name":"{}","url":"{}","chat":"c{}"}})", i ? "," : "", i, i % 3 == 1 ? "" : server.Address(), i);
    server.Next({.on = "/servers", .answer = "[" + list + "]"});
    Start();
    ASSERT_TRUE(WaitForDialog("SelectServer"));
    ASSERT_TRUE(Wait("the list", [&] { return Press("[5] " + server.Address().substr(7, 23) + "..."); }) ||
                Wait("the list", [&] { return Press("[5] " + server.Address().substr(7)); }));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(Preferences::GetText("ChatServer"), "c5");
    Start();
    ASSERT_TRUE(Reach("Manor")) << "it isn't asked again";
}

TEST_F(ServerChoiceTest, AListOfOneAsksNobodyAndABadOneHindersNobody)
{
    settings = {{"ServerSelectionEnabled", "true"}, {"AssetServer", ""}, {"AssetVersionServer", ""}};
    const std::vector<std::pair<Fault, bool>> cases = {{{.answer = ""}, false},
                                                       {{.answer = "[]"}, false},
                                                       {{.delay = 100}, false},
                                                       {{.answer = R"([{"name":"a"},{"name":"b"}])"}, false},
                                                       {{.answer = "\r\n" + server.Address() + "\r\n"}, true}};
    for (auto [fault, isKept] : cases) {
        fault.on = "/servers";
        server.Next(fault);
        Start();
        ASSERT_TRUE(Reach("Manor")) << fault.answer.value_or("");
        EXPECT_EQ(Preferences::Has("GameServer"), isKept) << fault.answer.value_or("");
    }
}

// ---- closed doors

TEST_F(ServerChoiceTest, TheMaintenanceDialogAsksTheServerAgain)
{
    settings = {{"AssetServer", ""}, {"AssetVersionServer", ""}};
    server.Set([](practice::Settings& all) { all.status = "closed"; });
    voice.reset(); // the game's own dialogs
    Start();
    ASSERT_TRUE(WaitForDialog("Maintenance"));
    ASSERT_TRUE(Press("buttonReconnet"));
    Run(2);
    EXPECT_TRUE(GameUI::IsDialogOpened("Maintenance")) << "it is still closed";
    server.Set([](practice::Settings& all) { all.status = "on"; });
    ASSERT_TRUE(Press("buttonReconnet"));
    ASSERT_TRUE(Reach("Manor"));

    server.Set([](practice::Settings& all) { all.versionMax = "0.9"; });
    Start();
    ASSERT_TRUE(WaitForDialog("Maintenance"));
    ASSERT_TRUE(Press("buttonReconnet"));
    EXPECT_TRUE(IsRestarting());
}

} // namespace
} // namespace kelmor
