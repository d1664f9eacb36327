#include "core/Restart.h"
#include "BootTest.h"
#include "app/MainLoop.h"
#include "assets/ResourceMgr.h"
#include "core/GameCore.h"
#include "core/GameQualities.h"
#include "core/ResolutionSelector.h"
#include "engine/Calendar.h"
#include "engine/Device.h"
#include "engine/Guard.h"
#include "engine/Localisation.h"
#include "engine/sound/Voices.h"
#include "engine/ui/UIInput.h"
#include "modes/siege/SiegeMgr.h"
#include "net/Send.h"
#include "platform/Sound.h"
#include "platform/sound/BackgroundMusicMgr.h"
#include "platform/sound/SoundMgr.h"
#include "player/PlayerMgr.h"
#include "player/UserMgr.h"
#include "proto/system.pb.h"
#include "server/Player.h"
#include "server/Time.h"
#include "support/Wave.h"
#include "ui/options/GameDialogOptions.h"

namespace kelmor
{
namespace
{

class RestartTest : public BootTest
{
protected:
    RestartTest()
    {
        settings = {{"AssetServer", ""}, {"AssetVersionServer", ""}};
        Start();
        EXPECT_TRUE(Reach("Manor"));
    }
    // The session's own object.
    [[nodiscard]] testing::AssertionResult ReachRestart(double atMost)
    {
        const Ref<GameCore> core(GameCore::Instance());
        return Wait("the restart", [&] { return !core; }, atMost);
    }
};

TEST_F(RestartTest, LeavesNothingBehind)
{
    Run(1);
    const std::size_t objects = Object::Count();
    for (int i = 0; i < 5; ++i) {
        GameCore::Pause();
        GameUI::ChangeUIStatus(false);
        Restart("test");
        ASSERT_TRUE(ReachRestart(1));
        EXPECT_EQ(PlayerMgr::GetLocalPlayer(), nullptr);
        ASSERT_TRUE(Reach("Manor"));
        Run(1);
        EXPECT_EQ(Object::Count(), objects);
        EXPECT_EQ(Clock::TimeScale(), 1);
        EXPECT_TRUE(GameUI::IsVisible);
    }
    EXPECT_EQ(Count(LogKind::Exception), 0) << WholeLog();
}

TEST_F(RestartTest, LeavesOneListenerAndSound)
{
    for (const char* sound : {"music_city", "ui_main"}) {
        const std::string bundle = game + "/bundles/" + SoundMgr::GetSoundBundleName(SoundMgr::GetSoundNameHash(sound));
        std::filesystem::create_directories(bundle);
        ReplaceFile(fmt::format("{}/{}.wav", bundle, sound), Wave(1000, std::vector<std::int16_t>(10'000)));
    }
    PackAssets(game, assets);
    settings.clear();
    Start();
    ASSERT_TRUE(Reach("Manor"));
    Engine::Pause();
    Engine::Step(0, 901);
    Engine::Resume(); // restarts before the sounds are resumed
    ASSERT_TRUE(ReachRestart(1));
    PlayUISound("main_click"); // before its assets are loaded
    ASSERT_TRUE(Reach("Manor"));
    Run(1);
    EXPECT_EQ(Object::FindAll<AudioListener>().size(), 1u);
    EXPECT_TRUE(BackgroundMusicMgr::IsPlaying());
    const std::size_t before = Voices::Get().Count();
    PlayUISound("main_click");
    Run(0.1);
    EXPECT_EQ(Voices::Get().Count(), before + 1);
}

TEST_F(RestartTest, TheEarliestRequestCountsAndWhoIsBusyHoldsItBack)
{
    Restart("late", 10);
    Run(2);
    EXPECT_TRUE(GameCore::Exists());
    Restart("now");
    Restart("later still", 20);
    {
        const RestartHold busy;
        Run(3);
        EXPECT_TRUE(IsRestarting());
        EXPECT_TRUE(GameCore::Exists());
    }
    EXPECT_TRUE(ReachRestart(0.1));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_FALSE(IsRestarting());
}

TEST_F(RestartTest, ComesAlsoWhileASceneIsRead)
{
    settings.clear();
    for (int frames = 0; frames < 5; ++frames) {
        Restart("first");
        ASSERT_TRUE(Wait("the loading screen", [] { return !IsRestarting() && GameUI::CurrentScreen() == "Loading"; }));
        for (int i = 0; i < frames; ++i) Frame();
        Restart("second", 0.001); // in the next frame, behind the launcher's turn
        ASSERT_TRUE(Reach("Manor")) << "after " << frames << " frames";
    }
    EXPECT_EQ(Count(LogKind::Error), 0) << WholeLog();
}

TEST_F(RestartTest, AnExpiredSessionRestartsByItself)
{
    for (const bool isSeen : {true, false}) {
        server.Expire("player");
        Send<proto::MSG_UPDATE_REAL_TIME_REQ>();
        ASSERT_TRUE(Wait("the notice", [&] { return voice->Find("ERROR/SESSION_EXPIRE_TEXT"); }));
        const double told = Clock::Real();
        if (isSeen) voice->Press("ERROR/SESSION_EXPIRE_TEXT");
        ASSERT_TRUE(ReachRestart(6));
        EXPECT_NEAR(Clock::Real() - told, isSeen ? 0 : 5, 0.2);
        ASSERT_TRUE(Reach("Manor"));
    }
}

TEST_F(RestartTest, AnotherLanguageRestartsAndStays)
{
    std::filesystem::create_directories(game + "/texts/Elvish");
    ReplaceFile(game + "/texts/Elvish/start.txt", "CROWDIN_CODE = el\nSTARTUP/LOGIN = Mellon\n");
    Restart("the new texts");
    ASSERT_TRUE(ReachRestart(1));
    ASSERT_TRUE(Reach("Manor"));
    const auto languages = Localisation::Languages();

    EXPECT_FALSE(ChangeLanguage("Klingon"));
    EXPECT_FALSE(ChangeLanguage(Localisation::Language()));
    EXPECT_FALSE(IsRestarting());
    GameUI::OpenDialog("Options", PlayerMgr::Instance());
    ASSERT_TRUE(Wait("the options", [] { return GameUI::IsDialogOpened("Options") && GameUI::IsIdle(); }));
    auto& options = *Object::FindAll<GameDialogOptions>().front();
    options.musicBar->Set(0.25f);
    server.Next({.on = "MSG_USER_OPTION_SETTINGS_CHANGE_REQ", .delay = 2});
    options.GetObject().Tell(HandleLanguageSelect_, std::string("Elvish"));
    GameUI::CloseDialog("Options");
    ASSERT_TRUE(ReachRestart(4));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(Localisation::Language(), "Elvish");
    EXPECT_EQ(Localisation::Get("STARTUP/LOGIN"), "Mellon");
    EXPECT_EQ(UserMgr::MusicVolume, 0.25f) << "it was changed before";
    EXPECT_EQ(Localisation::Languages(), languages) << "nothing piles up";
}

Process LoadBundle(GameCore&, std::optional<bool>& loaded) { loaded = co_await ResourceMgr::LoadAssetBundle("icons", "test"); }

TEST_F(RestartTest, NothingIsLoadedWhileOneIsComing)
{
    settings.clear();
    Start();
    ASSERT_TRUE(Reach("Manor"));
    Restart("soon", 3);
    std::optional<bool> loaded;
    LoadBundle(GameCore::Instance(), loaded);
    Run(1);
    EXPECT_EQ(loaded, false);
    ASSERT_TRUE(ReachRestart(3));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(Count(LogKind::Error), 0) << WholeLog();
    LoadBundle(GameCore::Instance(), loaded);
    ASSERT_TRUE(Wait("the bundle", [&] { return loaded == true; }));
}

TEST_F(RestartTest, ComesAfterALongTimeAway)
{
    const auto leave = [](double seconds) {
        Engine::Pause();
        Engine::Step(0, seconds);
        Engine::Resume();
    };
    leave(899);
    EXPECT_FALSE(IsRestarting());
    Engine::Step(0, 901);
    Engine::Resume(); // of a window that was only made smaller
    EXPECT_FALSE(IsRestarting());
    auto& letter = Object::Make("letter", &GameUI::PrimaryUI()->GetObject()).Add<UIInput>();
    letter.Select();
    letter.Set("Dear fr");
    leave(901);
    EXPECT_FALSE(IsRestarting()) << "the letter would be lost";
    letter.Set("");
    leave(901);
    EXPECT_TRUE(IsRestarting());
    EXPECT_TRUE(ReachRestart(1));
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(RestartTest, ComesWhenTheDeviceWakesAfterALongSleep)
{
    StepOverSleep(899);
    EXPECT_FALSE(IsRestarting());
    StepOverSleep(901);
    EXPECT_TRUE(ReachRestart(1));
    EXPECT_TRUE(Reach("Manor"));

    Engine::Pause(); // the window is minimised, also while the device sleeps
    StepOverSleep(600);
    Engine::Step(0, 600);
    Engine::Resume();
    EXPECT_TRUE(IsRestarting());
}

TEST_F(RestartTest, BringsBackTheFullResolution)
{
    const int width = Device::Facts().screenWidth;
    const auto choose = [](QualityLevel level) {
        GameQualities::SetLevel(level);
        ResolutionSelector::SwitchIfRequired();
        Run(1);
    };
    choose(QualityLevel::Low);
    ASSERT_LT(Device::Facts().screenWidth, width);
    Restart("test");
    ASSERT_TRUE(ReachRestart(1));
    ASSERT_TRUE(Reach("Manor"));
    choose(QualityLevel::High);
    EXPECT_EQ(Device::Facts().screenWidth, width);
}

// The client gives up a raid whose time is over. Only the server knows when that is.
class RaidTest : public RestartTest
{
protected:
    ~RaidTest() override
    {
        WallClock::FollowDevice();
        practice::s_saidTime = 0;
    }
    void Raid(int secondsLeft)
    {
        server.With("player", [&](practice::Player& player) {
            auto& data = player.Change<practice::MSG_PLAYER_DATA_RSP>();
            data.level = 15;
            data.siegeInfo.Make().rating = 1000;
            data.siegeInfo.Make().attack = proto::SiegeAttack{.opponentId = "nobody",
                                                              .ratingLoseLost = 10,
                                                              .state = proto::SIEGE_ATTACK_INPROCESS,
                                                              .endTime = practice::NowMilliseconds() + secondsLeft * 1000LL,
                                                              .lootRes = 0};
        });
    }
    bool IsRaiding()
    {
        Run(5);
        bool is = false;
        server.With("player", [&](practice::Player& player) {
            is = player.Get<practice::MSG_PLAYER_DATA_RSP>().siegeInfo->attack->state == proto::SIEGE_ATTACK_INPROCESS;
        });
        return is;
    }
};

TEST_F(RaidTest, GoesOnThoughTheDevicesClockIsFast)
{
    Raid(1200);
    WallClock::Set(WallClock::Utc() + TimeSpan::Seconds(3600));
    Start();
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_TRUE(IsRaiding());
}

TEST_F(RaidTest, GoesOnWhenTheDeviceHasSlept)
{
    constexpr int kSleep = 960;
    practice::s_saidTime = practice::Now();
    Start();
    ASSERT_TRUE(Reach("Manor"));
    Raid(1790);
    practice::s_saidTime = practice::s_saidTime + kSleep;
    StepOverSleep(kSleep);
    ASSERT_TRUE(ReachRestart(1));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_TRUE(IsRaiding());
}

TEST_F(RaidTest, GoesOnWhenTheDevicesClockIsSet)
{
    WallClock::Set(WallClock::Utc() + TimeSpan::Seconds(3600));
    Run(1);
    Raid(1800);
    server.With("player", [](practice::Player& player) {
        SiegeMgr::Instance().UpdateInfo(*player.Get<practice::MSG_PLAYER_DATA_RSP>().siegeInfo);
    });
    EXPECT_TRUE(IsRaiding());
}

} // namespace
} // namespace kelmor
