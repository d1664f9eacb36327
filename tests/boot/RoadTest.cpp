#include "BootTest.h"
#include "app/Features.h"
#include "app/StartUp.h"
#include "assets/ResourceMgr.h"
#include "config/Configurations.h"
#include "core/Nodes.h"
#include "engine/Archive.h"
#include "engine/Files.h"
#include "engine/Guard.h"
#include "net/Answers.h"
#include "player/PlayerMgr.h"
#include "proto/city.pb.h"
#include "proto/envelope.pb.h"
#include "server/Handler.h"

namespace kelmor
{
namespace
{

TEST_F(BootTest, ReachesTheCityOnANewDeviceAndAgain)
{
    for (const char* device : {"new", "known"}) {
        Start();
        float shown = 0;
        std::vector<std::string> texts;
        ASSERT_TRUE(Wait("the core is ready", [&] {
            for (const StartUp* startUp : Object::FindAll<StartUp>()) {
                EXPECT_GE(startUp->TaskProgress(), shown);
                shown = startUp->TaskProgress();
                if (texts.empty() || texts.back() != startUp->TaskDescription()) texts.push_back(startUp->TaskDescription());
            }
            return ClientState() == ClientControl::State::Login;
        }));
        EXPECT_EQ(shown, 1) << device;
        EXPECT_GE(texts.size(), 6u) << "each step tells what it does";
        ASSERT_TRUE(Reach("Manor")) << device;
        EXPECT_EQ(ClientContext::Instance().GetStackTopType(), ContextNodeType::Manor);
        EXPECT_EQ(PlayerMgr::LocalPlayerName(), "Ansa");
        EXPECT_EQ(Count(LogKind::Exception), 0) << WholeLog();
    }
}

TEST_F(BootTest, FirstTowersAreCelebrated)
{
    Start();
    ASSERT_TRUE(Reach("Manor"));
    const auto learn = [](std::vector<proto::MsgLessonInfo> lessons) {
        proto::MessageBody body(proto::BodyOf<proto::MSG_TUTORIAL_LESSON_UPDATE>::kField,
                                proto::MsgTutorialLessonUpdate{.lessonList = std::move(lessons)});
        EXPECT_TRUE(TheGame().answers.Tell({proto::MSG_TUTORIAL_LESSON_UPDATE, &body}));
        Run(0.5);
        return GameUI::IsDialogOpened("CityNotice");
    };
    const proto::MsgLessonInfo towers{.lessonName = "TowerGain", .lessonComplete = true};
    EXPECT_FALSE(learn({towers, {.lessonName = "Runes", .lessonComplete = true}})) << "they come with the first log-in";
    EXPECT_TRUE(learn({towers}));
}

TEST_F(BootTest, GoesItsWayWithoutAssetServers)
{
    settings = {{"AssetServer", ""}, {"AssetVersionServer", ""}, {"LogLevel", "2"}};
    Start();
    ASSERT_TRUE(ReachState(ClientControl::State::LoadingData));
    const ClientControl& client = *Object::FindAll<ClientControl>().front();
    EXPECT_FALSE(client.IsLogin()) << "not before the player's data is there";
    EXPECT_TRUE(Reach("Manor"));
    EXPECT_TRUE(client.IsLogin());
    EXPECT_EQ(LogLevel(), 2);

    settings.erase("LogLevel");
    Start();
    ASSERT_TRUE(ReachState(ClientControl::State::Login));
    EXPECT_EQ(LogLevel(), 0) << "a setting that has gone counts no more";
}

TEST_F(BootTest, AFailedUpdateEndsTheGameIfItShall)
{
    settings = {{"ExitOnUpdateFailure", "true"}};
    server.Next({.on = "manifest_crc.txt", .times = -1, .answer = "<html>"});
    Start();
    ASSERT_TRUE(Wait("the notice", [&] { return voice->Press("AUTO_UPDATE_ERROR_DLG_MSG"); }, 60));
    EXPECT_TRUE(Wait("the end", [] { return Engine::IsQuitting(); }));
}

TEST_F(BootTest, ADamagedGameSaysSoAndEnds)
{
    std::filesystem::remove(game + "/resources/scenes/Core.scene");
    Start();
    ASSERT_TRUE(Wait("the notice", [&] { return voice->Press("STARTUP/APP_CORRUPTED_DLG_MSG"); }));
    EXPECT_TRUE(Wait("the end", [] { return Engine::IsQuitting(); }));
}

TEST_F(BootTest, TimeAwayIsNoDamage)
{
    Start();
    while (Object::FindAll<StartUp>().empty() && voice->Boxes().empty()) Engine::Step(1.0 / 60, 40);
    EXPECT_THAT(voice->Boxes(), testing::IsEmpty());
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(BootTest, WhatGetsLostIsAskedForAgain)
{
    for (const char* request : {"MSG_PLAYER_DATA_REQ", "MSG_MANOR_ENTER_REQ"})
        server.Next({.on = request, .times = 2, .fail = proto::SYSTEM});
    Start();
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(BootTest, WhoGetsNoDataIsToldOnce)
{
    server.Next({.on = "MSG_PLAYER_DATA_REQ", .refuse = proto::SYSTEM});
    server.Next({.on = "MSG_PLAYER_DATA_REQ", .bare = true});
    server.Next({.on = "MSG_PLAYER_DATA_REQ", .times = 2, .refuse = proto::SYSTEM});
    Start();
    ASSERT_TRUE(Wait("the notice", [&] { return voice->Find("NO_ANSWER_TEXT"); }, 100));
    EXPECT_THAT(voice->toasts, testing::IsEmpty());
    EXPECT_EQ(voice->Boxes().size(), 1u);
    EXPECT_TRUE(voice->Press("NO_ANSWER_TEXT"));
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(BootTest, AnOutdatedAppAsksForTheUpdate)
{
    server.Next({.on = "MSG_PLAYER_DATA_REQ", .times = 4, .refuse = proto::REQUIRE_UPDATE});
    Start();
    ASSERT_TRUE(Wait("the question", [&] { return voice->Find("UPDATE_REQUIRED_CONTENT"); }, 100));
    Run(10);
    EXPECT_EQ(std::ranges::count(voice->Boxes(), "UPDATE_REQUIRED_CONTENT"), 1) << "although the data is requested again";
}

TEST_F(BootTest, WhoGetsNoLessonsIsTold)
{
    const Guard later = [usual = *practice::FindHandler(proto::MSG_PLAYER_DATA_REQ)] {
        practice::ReplaceHandler(proto::MSG_PLAYER_DATA_REQ, usual);
    };
    practice::ReplaceHandler(proto::MSG_PLAYER_DATA_REQ, [](practice::Player& player, proto::MessageBody&) {
        player.Send<proto::MSG_PLAYER_DATA_RSP>(player.Get<proto::MSG_PLAYER_DATA_RSP>());
    });
    Start();
    ASSERT_TRUE(Wait("the notice", [&] { return voice->Find("NO_ANSWER_TEXT"); }, 100));
    EXPECT_EQ(ClientState(), ClientControl::State::LoadingData);
}

TEST_F(BootTest, AManagerThatFailsIsNamedAndHindersNobody)
{
    const Guard later = [usual = TheGame().starts] { TheGame().starts = usual; };
    static bool s_next = false;
    TheGame().starts.Add("RankItemPackageMgr", +[] { throw std::runtime_error("no packages"); });
    TheGame().starts.Add("StoreMgr", +[] { s_next = true; });
    Start();
    EXPECT_TRUE(Reach("Manor"));
    EXPECT_TRUE(s_next);
    EXPECT_THAT(WholeLog(), HasSubstr("start of RankItemPackageMgr: no packages"));
}

TEST_F(BootTest, AMissingCoreSystemIsNamedAndHindersNobody)
{
    ReplaceFile(game + "/resources/scenes/Core.scene", "Core\n    keepOverScenes: yes\n    [StartUp]\n    [ClientControl]\n");
    Start();
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_THAT(WholeLog(), HasSubstr("Failed to load core system: core_buildings"));
}

TEST_F(BootTest, AChangedSettingCountsFromTheNextStartsFirstFrame)
{
    WriteSheet("GameConfig", "Category,Key,Value,Dev Value\nroad,BootWord,one,\n");
    Start();
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(Configuration().Get("BootWord"), "one");

    WriteSheet("GameConfig", "Category,Key,Value,Dev Value\nroad,BootWord,two,\n");
    Start();
    ASSERT_TRUE(Wait("the launcher", [] { return !Configuration().Get("BootWord").empty(); }));
    EXPECT_EQ(Configuration().Get("BootWord"), "one") << "the last start's, before any server has been asked";
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(Configuration().Get("BootWord"), "two");

    Start();
    ASSERT_TRUE(Wait("the launcher", [] { return !Configuration().Get("BootWord").empty(); }));
    EXPECT_EQ(Configuration().Get("BootWord"), "two");
}

TEST_F(BootTest, AFailedUpdateKeepsTheGoodSettings)
{
    WriteSheet("GameConfig", "Category,Key,Value,Dev Value\nroad,BootWord,good,\n");
    Start();
    ASSERT_TRUE(Reach("Manor"));
    Preferences::Save();
    const std::string saved = Preferences::GetText("Config");
    ASSERT_FALSE(saved.empty());

    // The next start has neither bundles nor sheets.
    std::filesystem::remove_all(game + "/sheets");
    settings = {{"AssetServer", ""}, {"AssetVersionServer", ""}};
    Start();
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(Configuration().Get("BootWord"), "good");
    EXPECT_EQ(Preferences::GetText("Config"), saved);
}

// New players don't wait for the assets of later places.
TEST_F(BootTest, TheRestOfTheAssetsHoldsExperiencedPlayers)
{
    for (const int level : {1, 2}) {
        server.With("player", [&](practice::Player& player) { player.Change<practice::MSG_PLAYER_DATA_RSP>().level = level; });
        server.Next({.on = "add_manifest", .delay = 8});
        Start();
        bool hasWaited = false;
        ASSERT_TRUE(Wait(
            "the city",
            [&] {
                hasWaited |= ClientState() == ClientControl::State::Postload;
                return GameUI::CurrentScreen() == "Manor";
            },
            60));
        EXPECT_EQ(hasWaited, level > 1);
        server.Calm();
    }
}

// The server sends the update's name at each log-in, even if it is already installed.
TEST_F(BootTest, AHotUpdateTakesOneRestart)
{
    const std::string icons = Pack({{"sword.txt", "hot sword"}});
    ReplaceFile(assets + "/android/777/icons.ab", icons);
    server.Set([&](practice::Settings& all) {
        all.assetVersion = "777";
        all.assetUpdate = fmt::format("icons,{},{},9", Checksum(icons), icons.size());
    });
    Start();
    ASSERT_TRUE(Wait("the notice", [&] { return voice->Press("ASSET_FORCEDUPDATE_DLG_MSG"); }, 60));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(ResourceMgr::Load("icons", "sword")->bytes, "hot sword");
    EXPECT_TRUE(voice->Boxes().empty());
}

TEST_F(BootTest, WaitsWhileTheServerIsClosed)
{
    server.Set([](practice::Settings& all) { all.status = "closed"; });
    Start();
    ASSERT_TRUE(Wait("the notice", [&] { return voice->Find("Maintenance"); }));
    Run(20);
    EXPECT_EQ(ClientState(), ClientControl::State::Starting);
    server.Set([](practice::Settings& all) { all.status = "on"; });
    EXPECT_TRUE(voice->Press("Maintenance"));
    EXPECT_TRUE(Reach("Manor"));
}

} // namespace
} // namespace kelmor
