#include "BootTest.h"
#include "app/Features.h"
#include "core/GameCore.h"
#include "core/GameModes.h"
#include "engine/Device.h"
#include "engine/Input.h"
#include "engine/Scenes.h"
#include "net/KNetworkClient.h"

namespace kelmor
{
namespace
{

using testing::ElementsAre;

class CoreTest : public BootTest, DeviceActions
{
protected:
    CoreTest()
    {
        Device::SetActions(this);
        GameCore::OnApplicationInFocusNetworkRequest().Add([this] { ++refreshes; });
        settings = {{"AssetServer", ""}, {"AssetVersionServer", ""}};
        Start();
        EXPECT_TRUE(Reach("Manor"));
    }
    ~CoreTest() override
    {
        Device::SetActions(nullptr);
        GameCore::OnApplicationInFocusNetworkRequest().Clear();
    }
    void GoToBackground() override { ++leavings; }

    static void PressBack()
    {
        Input::Press(Key::Back);
        Frame();
        Input::Release(Key::Back);
        Frame();
    }
    int refreshes = 0, leavings = 0;
};

TEST_F(CoreTest, TheSecondBackLeavesTheGame)
{
    PressBack();
    Run(3.5);
    PressBack();
    EXPECT_THAT(voice->toasts, ElementsAre("MINIMIZE_INFO", "MINIMIZE_INFO")) << "too late for a second one";
    EXPECT_EQ(leavings, 0);
    Run(1);
    PressBack();
    EXPECT_EQ(leavings, 1);
    EXPECT_FALSE(Engine::IsQuitting());
}

TEST_F(CoreTest, ScenesHandTheirSettingsToTheCore)
{
    Object& settings = Object::MakeInactive("settings");
    settings.Add<ConfigData>().configs = {"Rain=5"};
    settings.SetActive(true);
    EXPECT_EQ(GameCore::CachedConfig()->GetInt("Rain", 0), 5);
    GameCore::Instance().GetObject().Destroy();
    GameCore::Instance(); // as a restart makes it: before the old one has gone
    Frame();
    ASSERT_TRUE(GameCore::CachedConfig());
    EXPECT_EQ(GameCore::CachedConfig()->GetInt("Rain", 0), 0);
}

TEST_F(CoreTest, WhoComesBackDuringAPauseGetsNewsAfterIt)
{
    Engine::Focus(true);
    EXPECT_EQ(refreshes, 1);
    GameCore::Pause();
    GameCore::Pause();
    EXPECT_EQ(Clock::TimeScale(), 0);
    Engine::Focus(true);
    EXPECT_EQ(refreshes, 1);
    GameCore::Resume();
    EXPECT_EQ(refreshes, 2);
    GameCore::Resume();
    EXPECT_EQ(refreshes, 2);
    EXPECT_EQ(Clock::TimeScale(), 1);

    Clock::SetTimeScale(3);
    GameCore::CheckTimescale();
    EXPECT_EQ(Clock::TimeScale(), 1);
}

TEST_F(CoreTest, TheBackKeyAnswersTheQuestionWhetherToQuit)
{
    GameCore::PromptToQuit(false);
    EXPECT_TRUE(GameCore::PromptingQuit());
    EXPECT_TRUE(voice->Press("QUIT_GAME_PROMPT_MSG", false));
    Run(0.1);
    EXPECT_FALSE(GameCore::PromptingQuit());
    EXPECT_FALSE(Engine::IsQuitting());

    voice.reset(); // the game's own dialogs
    GameCore::PromptToQuit(false);
    ASSERT_TRUE(Wait("the question", [] { return GameUI::IsDialogOpened("Prompt") && GameUI::IsIdle(); }));
    PressBack();
    EXPECT_TRUE(Wait("the end", [] { return Engine::IsQuitting(); }));
}

TEST_F(CoreTest, TheHelpDeskLiesBesideTheGameServer)
{
    KNetworkClient& client = KNetworkClient::Instance();
    const std::string root = server.Address().substr(0, server.Address().rfind("game"));
    EXPECT_EQ(GameCore::GenerateZendeskUrl("returnTo", "help"),
              fmt::format("{}zendesk/login?sessionid={}&userid={}&returnTo=help", root, client.SessionId(), client.UserId()));
    client.SetServerAddress("http://nowhere/");
    EXPECT_EQ(GameCore::GenerateZendeskUrl("returnTo", "help"), "");
}

TEST_F(CoreTest, AWorldIsOpenedOnItsOwn)
{
    ReplaceFile(game + "/resources/scenes/Meadow.scene", "Cow\nLoader\n    [GameCoreLoader]\n        skipLogin: yes\n"
                                                         "        forceGameMode: GAMEMODE_MANOR\n        customTag: Meadow\n");
    Start();
    Engine::Begin();
    SessionBase::DropAll();
    Scenes::Load("Meadow");
    ASSERT_TRUE(ReachState(ClientControl::State::Idle));
    EXPECT_EQ(GameModes::Current(), proto::GAMEMODE_MANOR);
    EXPECT_TRUE(Object::Find("Cow"));
    EXPECT_FALSE(Object::Find("Loader"));
    EXPECT_FALSE(KNetworkClient::Instance().IsLogin());
}

} // namespace
} // namespace kelmor
