#include "BootTest.h"
#include "core/AppUpdate.h"
#include "core/GameCore.h"
#include "engine/Archive.h"
#include "engine/Device.h"
#include "platform/Services.h"

namespace kelmor
{
namespace
{

using testing::ElementsAre;
using testing::IsEmpty;

class VersionTest : public BootTest, DeviceActions
{
protected:
    VersionTest()
    {
        Device::SetActions(this);
        settings = {{"AssetServer", ""}, {"AssetVersionServer", ""}};
        OnReport().Add([this](Service, std::string_view, const TraceValues& values) {
            if (!values.empty() && values.front().second == "P_CHECK_VERSION") status = values[1].second;
        });
    }
    ~VersionTest() override
    {
        Device::SetActions(nullptr);
        OnReport().Clear();
    }
    bool OpenAddress(const std::string& address) override
    {
        opened.push_back(address);
        return true;
    }
    std::vector<std::string> opened;
    std::string status; // of the start-up's check
};

TEST_F(VersionTest, WhoMayStillPlayIsAskedAndGoesOn)
{
    settings["VersionServer"] = ""; // only the log-in sends the version
    server.Set([](practice::Settings& all) {
        all.version = "1.2.10";
        all.link = "https://kelmor.example/new";
    });
    Start();
    ASSERT_TRUE(Wait("the question", [&] { return voice->Find("VERSION_UPDATABLE_MSG"); }));
    EXPECT_THAT(voice->Find("VERSION_UPDATABLE_MSG")->Arguments(), ElementsAre("1.0.0", "1.2.10"));
    voice->Press("VERSION_UPDATABLE_MSG");
    Frame();
    EXPECT_THAT(opened, ElementsAre("https://kelmor.example/new"));
    ASSERT_TRUE(Wait("the question again", [&] { return voice->Find("VERSION_UPDATABLE_MSG"); }));
    EXPECT_NE(GameUI::CurrentScreen(), "Manor");
    voice->Press("VERSION_UPDATABLE_MSG", false);
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(VersionTest, WhoIsTooOldCanOnlyUpdate)
{
    server.Set([](practice::Settings& all) { all.version = all.versionMin = "1.1"; });
    settings["VersionServer"] = "";
    Start();
    for (int i = 0; i < 3; ++i) {
        ASSERT_TRUE(Wait("the box", [&] { return voice->Press("VERSION_FORCEDUPDATE_MSG"); }));
        Frame();
    }
    EXPECT_THAT(opened, ElementsAre("market://details?id=kelmor", "market://details?id=kelmor", "market://details?id=kelmor"));
    Run(10);
    EXPECT_EQ(ClientState(), ClientControl::State::Login);
}

TEST_F(VersionTest, WhoIsTooNewBeginsAnewOnceTheServerHasFollowed)
{
    server.Set([](practice::Settings& all) { all.versionMax = "0.9"; });
    Start();
    ASSERT_TRUE(Wait("the box", [&] { return voice->Find("VersionTooNew"); }));
    EXPECT_THAT(voice->Boxes(), ElementsAre("VersionTooNew"));
    server.Set([](practice::Settings& all) { all.versionMax = "1"; });
    voice->Press("VersionTooNew");
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(VersionTest, OnlyPagesAreOpened)
{
    for (const char* link : {"file:///etc/passwd", "javascript:alert(1)", "/bin/sh", "-version", "ftp://kelmor.example"}) {
        AppUpdate::Instance().Tell(AppUpdate::Kind::Optional, "2", link);
        ASSERT_TRUE(voice->Press("VERSION_UPDATABLE_MSG")) << link;
        Run(1.1);
        voice->Press("VERSION_UPDATABLE_MSG", false);
        Frame();
    }
    EXPECT_THAT(opened, IsEmpty());
}

TEST_F(VersionTest, TheStartAsksTheVersionServer)
{
    server.Next({.on = "version.txt", .answer = R"({"version":"1.3","link_android":"http://kelmor.example/"})"});
    Start();
    ASSERT_TRUE(Wait("the question", [&] { return voice->Find("VERSION_UPDATABLE_MSG"); }));
    Run(10);
    EXPECT_EQ(ClientState(), ClientControl::State::Starting);
    EXPECT_EQ(status, "200");
    voice->Press("VERSION_UPDATABLE_MSG", false);
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(VersionTest, AVersionServerThatSaysNothingHindersNobody)
{
    const Fault faults[] = {{.answer = ""},  {.answer = "<html>"}, {.answer = "[]"}, {.answer = R"({"version":13})"},
                            {.delay = 1000}, {.status = 500}};
    for (Fault fault : faults) {
        fault.on = "version.txt";
        server.Next(fault);
        Start();
        ASSERT_TRUE(Reach("Manor")) << fault.answer.value_or("");
        EXPECT_EQ(status, "400") << fault.answer.value_or("");
        EXPECT_THAT(voice->Boxes(), IsEmpty());
    }
}

class HotUpdateTest : public BootTest
{
protected:
    // Agrees to everything on the way.
    [[nodiscard]] testing::AssertionResult GetIn()
    {
        const auto isIn = [&] {
            voice->Press("ASSET_FORCEDUPDATE_DLG_MSG");
            voice->Press("AUTO_UPDATE_PROMPT_RETRY_DLG_MSG");
            return GameUI::CurrentScreen() == "Manor" && GameUI::IsIdle();
        };
        return Wait("the city", isIn, 90);
    }
};

TEST_F(HotUpdateTest, OneOfTheAdditionalBundlesTakesOneRestart)
{
    std::filesystem::create_directories(game + "/bundles/add_wolf");
    ReplaceFile(game + "/bundles/add_wolf/wolf.txt", "wolf");
    PackAssets(game, assets);
    const std::string wolf = Pack({{"wolf.txt", "hot wolf"}});
    ReplaceFile(assets + "/android/777/add_wolf.ab", wolf);
    server.Next({.on = "login", .times = -1, .delay = 1}); // the manifest of the additional bundles comes first
    for (const int version : {9, 0}) {                     // newer than that manifest, and older
        server.Set([&](practice::Settings& all) {
            all.assetVersion = "777";
            all.assetUpdate = fmt::format("add_wolf,{},{},{}", Checksum(wolf), wolf.size(), version);
        });
        Start();
        EXPECT_TRUE(GetIn()) << version;
    }
}

TEST_F(HotUpdateTest, OneThatTheServersHaveLostIsGivenUp)
{
    const std::string hot = Pack({{"hot.txt", "hot"}});
    ReplaceFile(assets + "/android/777/icons.ab", hot);
    server.Set([&](practice::Settings& all) {
        all.assetVersion = "777";
        all.assetUpdate = fmt::format("icons,{},{},9", Checksum(hot), hot.size());
    });
    Start();
    ASSERT_TRUE(GetIn());
    server.Set([](practice::Settings& all) { all.assetVersion = all.assetUpdate = ""; });
    std::filesystem::create_directories(game + "/bundles/icons");
    ReplaceFile(game + "/bundles/icons/new.txt", "new");
    PackAssets(game, assets); // only the new folders remain, and the new bundle takes the other one's place in the cache
    Start();
    EXPECT_TRUE(GetIn());
}

TEST_F(HotUpdateTest, OneThatCantBeDownloadedIsGivenUp)
{
    server.Set([](practice::Settings& all) {
        all.assetVersion = "777";
        all.assetUpdate = "icons,1,2,9";
    });
    Start();
    EXPECT_TRUE(GetIn());
    Start();
    EXPECT_TRUE(Reach("Manor")) << "it isn't offered again";
}

TEST_F(VersionTest, PartsCompareAsNumbers)
{
    EXPECT_FALSE(AppUpdate::IsVersionMatch("1.2.10", "1.2.9"));
    EXPECT_FALSE(AppUpdate::IsVersionMatch("1.3", "1.2.99"));
    EXPECT_TRUE(AppUpdate::IsVersionMatch("1.2", "1.2.0"));
    EXPECT_TRUE(AppUpdate::IsVersionMatch("1.2.0", "1.10"));
    EXPECT_TRUE(AppUpdate::IsVersionMatch("new", "1.0"));
}

} // namespace
} // namespace kelmor
