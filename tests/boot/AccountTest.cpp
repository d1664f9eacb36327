#include "BootTest.h"
#include "app/GameLauncher.h"
#include "core/GameCore.h"
#include "core/Restart.h"
#include "engine/Localisation.h"
#include "engine/SecretStore.h"
#include "engine/Web.h"
#include "engine/ui/UIPictures.h"
#include "net/KNetworkClient.h"
#include "platform/KAccount.h"
#include "platform/Services.h"
#include "player/PlayerMgr.h"
#include "server/OutsideUsers.h"
#include "server/Player.h"

namespace kelmor
{
namespace
{

using testing::Not;

class GameAccountTest : public BootTest
{
protected:
    GameAccountTest()
    {
        settings = {{"GameAccountEnabled", "true"}, {"AssetServer", ""}, {"AssetVersionServer", ""}};
        practice::s_askOutsideService = [](std::string_view, std::string_view, std::string_view authData) {
            return authData.find("HUSH") != authData.npos;
        };
    }
    ~GameAccountTest() override
    {
        practice::s_askOutsideService = nullptr;
        SetSignIn(SignInKind::Publisher, nullptr);
    }

    // All readable data stored on this device.
    std::string DeviceFiles() const
    {
        std::string all;
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder.path + "/device"))
            if (file.is_regular_file()) all += file.path().string() + "\n" + ReadFile(file.path()).value_or("");
        return all;
    }
};

TEST_F(GameAccountTest, LogOutLeavesNothingOfTheFirstAccount)
{
    Start();
    ASSERT_TRUE(Reach("Manor"));
    const std::string first = KAccount::AccountId(), password = KAccount::AccountKey();
    const std::string user(KNetworkClient::Instance().UserId());
    ASSERT_FALSE(first.empty() || password.empty());
    server.With(first, [](practice::Player& player) { player.Change<practice::MSG_PLAYER_DATA_RSP>().name = "Bartholomew"; });

    Start();
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(KAccount::AccountId(), first) << "the device knows it";
    EXPECT_EQ(PlayerMgr::LocalPlayerName(), "Bartholomew");
    EXPECT_THAT(DeviceFiles(), HasSubstr(first));

    const Ref<GameCore> session(GameCore::Instance());
    PlayerMgr::Instance().HandleLogout();
    ASSERT_TRUE(voice->Press("SETTINGS/LOGOUT_PROMPT_UNBOUND_MSG"));
    ASSERT_TRUE(Wait("the restart", [&] { return !session; }));
    EXPECT_EQ(PlayerMgr::GetLocalPlayer(), nullptr);
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_NE(KAccount::AccountId(), first);
    EXPECT_NE(KNetworkClient::Instance().UserId(), user);
    EXPECT_NE(PlayerMgr::LocalPlayerName(), "Bartholomew");
    Preferences::Save();

    const std::string files = DeviceFiles(), all = WholeLog();
    for (const std::string& trace : {first, user, std::string("Bartholomew")}) EXPECT_THAT(files, Not(HasSubstr(trace)));
    for (const std::string& secret : {password, KAccount::AccountKey()}) {
        EXPECT_THAT(files, Not(HasSubstr(secret)));
        EXPECT_THAT(all, Not(HasSubstr(secret)));
    }
}

TEST_F(GameAccountTest, WhoseSecretIsLostGetsAnotherAccount)
{
    Start();
    ASSERT_TRUE(Reach("Manor"));
    const std::string first = KAccount::AccountId();
    std::filesystem::remove_all(folder.path + "/device/keys");
    Start();
    ASSERT_TRUE(Reach("Manor"));
    const std::string second = KAccount::AccountId();
    EXPECT_NE(second, first);
    Start();
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(KAccount::AccountId(), second);
}

TEST_F(GameAccountTest, APasswordIsNeverPairedWithAnotherAccount)
{
    Start();
    ASSERT_TRUE(Reach("Manor"));
    const std::string first = KAccount::AccountId(), password = KAccount::AccountKey();
    for (const bool isKeptAsBefore : {false, true}) {
        // What couldn't be written any more is still another account's.
        Preferences::SetText("GameAccount_PUID", isKeptAsBefore ? first : "another");
        Preferences::Save(); // the next start reads the file
        if (isKeptAsBefore) SecretStore::Set("GameAccount_Password", password);
        Start();
        ASSERT_TRUE(Reach("Manor")) << isKeptAsBefore;
        EXPECT_EQ(KAccount::AccountId(), first) << isKeptAsBefore;
    }
}

// An outside sign-in service, which may answer late.
class Publisher final : public SignInService
{
public:
    bool IsReady() const override { return Clock::Real() >= readyAt; }
    std::optional<OutsideUser> User() const override { return user; }
    double readyAt = 0;
    std::optional<OutsideUser> user;
};

TEST_F(GameAccountTest, APublisherThatIsNeverReadyHoldsNobodyForLong)
{
    Publisher publisher;
    publisher.readyAt = 1e9;
    SetSignIn(SignInKind::Publisher, &publisher);
    Start();
    ASSERT_TRUE(Wait("the sign-in", [] { return KAccount::AccountType() == KAccount::Type::Quorvane; }));
    const double begun = Clock::Real();
    std::string said; // on the loading screen
    ASSERT_TRUE(Wait(
        "the next kind",
        [&] {
            if (KAccount::IsReady()) return true;
            said = Object::FindAll<GameLauncher>().front()->TaskDescription();
            return false;
        },
        20));
    EXPECT_NEAR(Clock::Real() - begun, 10, 0.2);
    EXPECT_EQ(said, Localisation::Get("STARTUP/LOGIN_PALVEX_ACCOUNT"));
    EXPECT_EQ(KAccount::AccountType(), KAccount::Type::Express);
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(GameAccountTest, ThePublishersUserLogsInAndIsntLogged)
{
    Publisher publisher;
    publisher.user = OutsideUser{"12345678901", "Bo", "HUSH"};
    SetSignIn(SignInKind::Publisher, &publisher);
    Start();
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(KAccount::AuthProvider(), "QUORVANE");
    EXPECT_EQ(KAccount::AuthData(), R"({"user_id":12345678901,"game_auth_token":"HUSH"})");
    EXPECT_EQ(KAccount::SnsId(), "12345678901");
    EXPECT_THAT(WholeLog(), Not(HasSubstr("HUSH")));
}

TEST_F(GameAccountTest, WhenAllKindsFailTheyAreTriedAgain)
{
    settings["LoginExpressEnabled"] = "false";
    Publisher publisher;
    SetSignIn(SignInKind::Publisher, &publisher);
    Start();
    ASSERT_TRUE(Wait("the failure", [&] { return !voice->toasts.empty(); }));
    EXPECT_THAT(voice->toasts.front(), HasSubstr("Login social error"));
    EXPECT_FALSE(KAccount::Login(KAccount::Type::GameCenter));
    EXPECT_FALSE(KAccount::Login(KAccount::Type::Wechat));
    publisher.user = OutsideUser{"7", "Bo", "HUSH"};
    const double failed = Clock::Real();
    ASSERT_TRUE(Wait("the second try", [] { return KAccount::IsReady(); }));
    EXPECT_NEAR(Clock::Real() - failed, 3, 0.2);
    EXPECT_FALSE(KAccount::Login(KAccount::Type::Express)) << "it is done";
}

// ---- accounts that move

class Games final : public SignInService
{
public:
    Games() { SetSignIn(SignInKind::PlayGames, this); }
    ~Games() override { SetSignIn(SignInKind::PlayGames, nullptr); }
    bool IsReady() const override { return true; }
    std::optional<OutsideUser> User() const override { return user; }
    Outcome<SignIn> Begin(bool) override { return isDeaf ? never.GetOutcome() : Outcome<SignIn>(SignIn{.user = user}); }
    std::optional<OutsideUser> user = OutsideUser{"77", "Bo", "HUSH"};
    bool isDeaf = false;
    Resolver<SignIn> never;
};

TEST_F(GameAccountTest, ACodeBringsTheAccountToAnotherDevice)
{
    Games games;
    Start();
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(KAccount::BindAccount(KAccount::Type::GooglePlay, {}));
    ASSERT_TRUE(Wait("the binding", [] { return KAccount::IsSocialConnected(); }));
    const std::string first = KAccount::AccountId(), password = KAccount::AccountKey();
    server.With(first, [](practice::Player& player) { player.Change<practice::MSG_PLAYER_DATA_RSP>().name = "Bartholomew"; });
    GameUI::OpenDialog("ShowTransferCode");
    std::string code;
    ASSERT_TRUE(Wait("the code", [&] {
        const Object* label = Object::Find("transferCodeLabel");
        code = label ? label->Get<UILabel>()->GetText() : "";
        return code.size() == 12;
    }));

    std::string all = WholeLog(), files = DeviceFiles(); // of the first device
    std::filesystem::remove_all(folder.path + "/device");
    games.user->id = "78";
    Start();
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_NE(KAccount::AccountId(), first);
    for (const bool isFirst : {true, false}) {
        GameUI::OpenDialog("InputTransferCode");
        ASSERT_TRUE(Type("inputTransferCode", code));
        ASSERT_TRUE(Press("CodeConfirm"));
        if (!isFirst) break;
        ASSERT_TRUE(Wait("whose it is", [] { return GameUI::IsDialogOpened("ShowGamerInfo"); }));
        const Ref<GameCore> session(GameCore::Instance());
        server.Next({.on = "MSG_TRANSFER_ACCOUNT_CONFIRM_REQ", .delay = 2});
        ASSERT_TRUE(Press("TransferConfirm"));
        PressKey(Key::Back);
        Run(0.5);
        EXPECT_TRUE(GameUI::IsDialogOpened("ShowGamerInfo")) << "it is under way";
        ASSERT_TRUE(Wait("the restart", [&] { return !session; }));
        ASSERT_TRUE(Reach("Manor"));
        EXPECT_EQ(KAccount::AccountId(), first);
        EXPECT_EQ(PlayerMgr::LocalPlayerName(), "Bartholomew");
    }
    EXPECT_TRUE(Wait("the refusal", [&] { return voice->Press("TRANSFER/ERROR_CODE_CONTENT"); })) << "it works once";
    all += WholeLog();
    files += DeviceFiles();
    for (const std::string& secret : {password, std::string("HUSH")}) {
        EXPECT_THAT(all, Not(HasSubstr(secret)));
        EXPECT_THAT(files, Not(HasSubstr(secret)));
    }
    EXPECT_THAT(all, Not(HasSubstr(code)));
}

TEST_F(GameAccountTest, WhoIsBoundElsewhereChooses)
{
    Games games;
    Start();
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(KAccount::BindAccount(KAccount::Type::GooglePlay, {}));
    ASSERT_TRUE(Wait("the binding", [] { return KAccount::IsSocialConnected(); }));
    const std::string first = KAccount::AccountId();
    std::filesystem::remove_all(folder.path + "/device");
    const auto choose = KAccount::s_choose;
    static KAccount::Choice choice;
    choice = KAccount::Choice::Keep;
    games.user.reset();
    Start();
    KAccount::s_choose = [](const proto::BindAccountInfo&, const proto::BindAccountInfo&) {
        return Outcome<KAccount::Choice>(choice);
    };
    ASSERT_TRUE(Reach("Manor"));
    games.user = OutsideUser{"77", "Bo", "HUSH"};
    const std::string second = KAccount::AccountId();
    ASSERT_NE(second, first);
    std::vector<bool> told;
    const auto bind = [&] {
        return KAccount::BindAccount(KAccount::Type::GooglePlay, [&](bool isBound) { told.push_back(isBound); });
    };
    ASSERT_TRUE(Wait("its turn", bind));
    ASSERT_TRUE(Wait("the end", [&] { return told.size() == 1; }, 40));
    EXPECT_EQ(KAccount::AccountId(), second);
    games.isDeaf = true;
    games.user.reset();
    ASSERT_TRUE(bind()) << "it never comes back";
    games.isDeaf = false;
    games.user = OutsideUser{"77", "Bo", "HUSH"};
    choice = KAccount::Choice::Load;
    const Ref<GameCore> session(GameCore::Instance());
    ASSERT_TRUE(bind());
    EXPECT_EQ(told.size(), 2u) << "the next one takes its place";
    ASSERT_TRUE(Wait("the restart", [&] { return !session; }));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(KAccount::AccountId(), first);
    KAccount::s_choose = choose;
}

TEST_F(GameAccountTest, WhatIsntAnsweredEndsOnceAndAnotherBegins)
{
    Games games;
    Start();
    ASSERT_TRUE(Reach("Manor"));
    std::vector<bool> told;
    const auto tell = [&](bool isDone) { told.push_back(isDone); };
    const auto lasts = [&](bool isBegun) {
        const double begun = Clock::Real();
        const std::size_t before = told.size();
        EXPECT_TRUE(isBegun);
        EXPECT_FALSE(KAccount::BindAccount(KAccount::Type::GooglePlay, tell)) << "one at a time";
        EXPECT_TRUE(Wait("the end", [&] { return told.size() > before; }, 40));
        return Clock::Real() - begun;
    };
    server.Next({.on = "MSG_BIND_ACCOUNT_REQ", .mute = true});
    EXPECT_LT(lasts(KAccount::BindAccount(KAccount::Type::GooglePlay, tell)), 30.5);
    Run(5);
    EXPECT_THAT(told, testing::ElementsAre(false)) << "once";
    lasts(KAccount::BindAccount(KAccount::Type::GooglePlay, tell));
    EXPECT_TRUE(KAccount::IsSocialConnected());
    server.Next({.on = "MSG_UNBIND_ACCOUNT_REQ", .mute = true});
    EXPECT_NEAR(lasts(KAccount::UnbindAccount(KAccount::Type::GooglePlay, tell)), 10, 0.5);
    EXPECT_TRUE(KAccount::IsSocialConnected());
    lasts(KAccount::UnbindAccount(KAccount::Type::GooglePlay, tell));
    EXPECT_FALSE(KAccount::IsSocialConnected());
    EXPECT_THAT(told, testing::ElementsAre(false, true, false, true));
}

TEST_F(GameAccountTest, ALateAnswerDoesntCountForTheNextRequest)
{
    const Games games;
    Start();
    ASSERT_TRUE(Reach("Manor"));
    std::vector<bool> told;
    const auto tell = [&](bool isDone) { told.push_back(isDone); };
    const auto ends = [&](std::size_t count) { return Wait("the answer", [&] { return told.size() == count; }, 40); };
    ASSERT_TRUE(KAccount::BindAccount(KAccount::Type::GooglePlay, tell));
    ASSERT_TRUE(ends(1));
    server.Next({.on = "MSG_UNBIND_ACCOUNT_REQ", .delay = 12});
    ASSERT_TRUE(KAccount::UnbindAccount(KAccount::Type::GooglePlay, tell));
    ASSERT_TRUE(ends(2));
    ASSERT_TRUE(KAccount::BindAccount(KAccount::Type::GooglePlay, tell));
    ASSERT_TRUE(ends(3));
    EXPECT_TRUE(told.back());
}

TEST_F(BootTest, ARecoveredGameStaysOnThisDevice)
{
    settings = {{"AssetServer", ""}, {"AssetVersionServer", ""}, {"UserName", "lost"}};
    Start();
    ASSERT_TRUE(Reach("Manor"));
    server.With("lost", [](practice::Player& player) { player.Change<practice::MSG_PLAYER_DATA_RSP>().name = "Bartholomew"; });
    const WebRequest support =
        Fetch(server.Address() + "../gm/recovery/id=" + std::string(KNetworkClient::Instance().UserId()));
    ASSERT_TRUE(Wait("support", [&] { return support.IsDone(); }));
    settings["UserName"] = "player";
    Start();
    ASSERT_TRUE(Reach("Manor"));
    GameUI::OpenDialog("Options", PlayerMgr::Instance());
    ASSERT_TRUE(Press("OptionsRecover"));
    ASSERT_TRUE(Type("inputTransferCode", std::string(support.Text())));
    server.Next({.on = "MSG_RECOVER_ACCOUNT_REQ", .delay = 2});
    ASSERT_TRUE(Press("CodeConfirm"));
    GameUI::CloseDialog("InputRecoverCode"); // the code is used up all the same
    const Ref<GameCore> session(GameCore::Instance());
    ASSERT_TRUE(Wait("the good news", [&] { return voice->Press("RECOVER/RECOVER_SUCCESS_MSG"); }));
    ASSERT_TRUE(Wait("the restart", [&] { return !session; }));
    ASSERT_TRUE(Press("Bartholomew"));
    ASSERT_TRUE(Reach("Manor"));
    Start();
    EXPECT_TRUE(Reach("Manor")) << "without another question";
    EXPECT_EQ(PlayerMgr::LocalPlayerName(), "Bartholomew");

    SecretStore::Set("ChosenAccount_player", ""); // as older versions have stored it
    Preferences::SetText("ChosenAccount_player", "lost");
    Preferences::Save();
    Start();
    EXPECT_TRUE(Reach("Manor"));
    EXPECT_EQ(PlayerMgr::LocalPlayerName(), "Bartholomew");
}

TEST_F(GameAccountTest, SupportBringsALostAccountBack)
{
    Start();
    ASSERT_TRUE(Reach("Manor"));
    const std::string lost = KAccount::AccountId(), user(KNetworkClient::Instance().UserId());
    server.With(lost, [](practice::Player& player) { player.Change<practice::MSG_PLAYER_DATA_RSP>().name = "Bartholomew"; });
    const std::string desk = server.Address() + "../gm/recovery/id=" + user;
    const WebRequest support = Fetch(desk);
    ASSERT_TRUE(Wait("support", [&] { return support.IsDone(); }));
    const std::string code(support.Text());
    ASSERT_EQ(code.size(), 12u) << desk;

    std::filesystem::remove_all(folder.path + "/device");
    Start();
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_NE(KAccount::AccountId(), lost);
    GameUI::OpenDialog("Options", PlayerMgr::Instance());
    ASSERT_TRUE(Wait("the options", [] { return GameUI::IsDialogOpened("Options") && GameUI::IsIdle(); }));
    for (const char* refusing : {"btnLinkDevice", "btnFaceBook", "btnGooglePlus", "btnAchievement"})
        EXPECT_FALSE(CanPress(refusing)) << refusing;
    ASSERT_TRUE(Press("OptionsRecover"));
    ASSERT_TRUE(Type("inputTransferCode", "000000000000"));
    ASSERT_TRUE(Press("CodeConfirm"));
    ASSERT_TRUE(Wait("the word", [&] { return !voice->toasts.empty(); }));
    EXPECT_EQ(voice->toasts.back(), "ERROR/RECOVER_CODE_INFO_NOT_FOUND");
    EXPECT_TRUE(GameUI::IsDialogOpened("InputRecoverCode"));
    ASSERT_TRUE(Type("inputTransferCode", code));
    ASSERT_TRUE(Press("CodeConfirm"));
    ASSERT_TRUE(Wait("the good news", [&] { return voice->Find("RECOVER/RECOVER_SUCCESS_MSG"); }));
    const Ref<GameCore> session(GameCore::Instance());
    voice->Press("RECOVER/RECOVER_SUCCESS_MSG");
    ASSERT_TRUE(Wait("the restart", [&] { return !session; }));
    ASSERT_TRUE(Press("Bartholomew"));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(KAccount::AccountId(), lost);
    EXPECT_EQ(PlayerMgr::LocalPlayerName(), "Bartholomew");
}

TEST_F(GameAccountTest, AGuestMayThinkAgainInThePublishersWindow)
{
    Publisher publisher;
    publisher.user = OutsideUser{"7", "Bo", "HUSH"};
    SetSignIn(SignInKind::Publisher, &publisher);
    Start();
    ASSERT_TRUE(Reach("Manor"));
    const std::string id = KAccount::AccountId();
    const Ref<GameCore> session(GameCore::Instance());
    OfPublisher().onPanel(true);
    publisher.user.reset();
    OfPublisher().onUserChanged();
    publisher.user = OutsideUser{"7", "Bo", "HUSH"};
    OfPublisher().onUserChanged();
    OfPublisher().onPanel(false);
    Run(1);
    EXPECT_TRUE(session);
    EXPECT_EQ(KAccount::AccountId(), id);

    OfPublisher().onPanel(true);
    publisher.user.reset();
    OfPublisher().onUserChanged();
    Run(1);
    EXPECT_EQ(KAccount::AccountId(), id) << "not before the window closes";
    OfPublisher().onPanel(false);
    EXPECT_TRUE(Wait("the restart", [&] { return !session; }));
}

} // namespace
} // namespace kelmor
