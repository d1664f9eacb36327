#include "app/scenes/EffectTools.h"
#include "app/scenes/MapPrototype.h"
#include "app/scenes/PaperDoll.h"
#include "app/scenes/PerformanceTest.h"
#include "app/scenes/SmallTools.h"
#include "app/scenes/ToolScenes.h"
#include "assets/LooseBundles.h"
#include "assets/effects/FXMgr.h"
#include "core/LevelMgr.h"
#include "engine/Camera.h"
#include "engine/Geometry.h"
#include "modes/device/ObbDownloader.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"
#include "ui/tools/DebugDraw.h"

#include <fstream>

namespace kelmor
{
namespace
{

class ScenesTest : public GameTest
{
protected:
    static testing::AssertionResult Open(const std::string& scene)
    {
        if (!OpenToolScene(scene)) return testing::AssertionFailure() << "another world comes";
        return Wait("the scene",
                    [] { return LevelMgr::Instance().IsFinished() && GameUI::CurrentScreen() == "Empty" && GameUI::IsIdle(); });
    }
    // Taps on an object of the scene.
    static void TapOn(const Object& object)
    {
        const Vec3 pixel = Camera::Main()->WorldToScreen(object.Position() + kUp * 0.1f);
        Tap(Vec2(pixel));
        Run(0.1);
    }
};

TEST_F(ScenesTest, EachOpensAndCanBeUsed)
{
    ASSERT_TRUE(EnterCity());
    for (const std::string& scene : ToolScenes()) {
        log.clear();
        ASSERT_TRUE(Open(scene)) << scene;
        Run(0.5);
        for (const LogEntry& entry : log)
            EXPECT_TRUE(entry.kind != LogKind::Exception && entry.text.find(".scene") == std::string::npos) << entry.text;
        EXPECT_TRUE(CanPress("-")) << scene << ": no panel";
    }

    ASSERT_TRUE(Open("Performance"));
    const Object& figures = *Object::Find("Figures");
    EXPECT_EQ(figures.Children().size(), 10u);
    ASSERT_TRUE(Press("+10"));
    EXPECT_EQ(figures.Children().size(), 20u);
    ASSERT_TRUE(Press("--"));
    EXPECT_TRUE(figures.Children().empty());
}

TEST_F(ScenesTest, TheWayToABossIsClearedInItsOrder)
{
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Open("MapPrototype"));
    Run(8); // the first boss and its path have risen
    Object& level = *Object::Find("level1");
    MapPrototypeBoss& boss = *level.Child("1")->Get<MapPrototypeBoss>();
    ASSERT_TRUE(boss.visual);
    EXPECT_FALSE(level.Child("2")->Get<MapPrototypeBoss>()->visual);
    const auto piece = [&](int number) -> const Object& { return *level.Child("way1/piece" + std::to_string(number)); };
    TapOn(piece(2));
    EXPECT_FALSE(boss.IsCleared(1));
    TapOn(boss.GetObject());
    EXPECT_FALSE(boss.defeat);
    Run(1.5);
    for (int number : {1, 2, 3}) TapOn(piece(number));
    EXPECT_TRUE(boss.IsReached());
    TapOn(boss.GetObject());
    EXPECT_TRUE(boss.defeat);
    Run(8);
    EXPECT_TRUE(level.Child("2")->Get<MapPrototypeBoss>()->visual);

    // Two fingers: at once as far as they want, then ever less.
    MapPrototypeCore& map = *Object::FindAll<MapPrototypeCore>().front();
    Camera::Main()->GetObject().SetPosition({0, 30, 0});
    map.pinchPower = 3800;
    Frame();
    EXPECT_EQ(Camera::Main()->GetObject().Position(), map.zoomLevelPos[0]);
    Run(1);
    EXPECT_NEAR(map.pinchPower, 3780, 1);
}

TEST_F(ScenesTest, ExpansionFilesAreDownloadedBeforeTheNextScene)
{
    struct Storage final : ExpansionFiles
    {
        Storage() { s_current = this; }
        ~Storage() override { s_current = nullptr; }
        std::string Folder() const override { return folder; }
        std::string MainFile() const override { return file; }
        void Download() override { ++downloads; }
        std::string folder, file;
        int downloads = 0;
    } storage;
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Open("Expansion"));
    constexpr const char* kDownload = "Start Download !";
    EXPECT_FALSE(CanPress(kDownload)) << "there is no place for them";
    storage.folder = folder.path;
    Frame();
    Frame();
    for (int i = 1; i <= 2; ++i) {
        ASSERT_TRUE(Press(kDownload));
        EXPECT_EQ(storage.downloads, i);
    }
    const auto isNext = [] { return Object::FindAll<TestBuildingDamage>().size() == 1; };
    storage.file = folder.path + "/main.obb"; // can't be read yet
    Run(2);
    EXPECT_FALSE(CanPress(kDownload));
    EXPECT_FALSE(isNext());
    std::ofstream(storage.file) << "assets";
    EXPECT_TRUE(Wait("the next scene", isNext));
    EXPECT_TRUE(Wait("its end", [] { return LevelMgr::Instance().IsFinished(); }));
}

class DebugDrawTest : public EngineTest
{};

TEST_F(DebugDrawTest, WordsStayAsLongAsTheyAreMeantTo)
{
    DebugText& text = DebugText::Instance();
    text.SetText2D("one", kWhite);
    text.SetText2D("two", kWhite);
    text.SetText("there", Vec3(0), 1, kWhite);
    Frame();
    EXPECT_EQ(text.Count(), 3u);
    Frame();
    EXPECT_EQ(text.Count(), 1u);
    Run(1.1);
    EXPECT_EQ(text.Count(), 0u);
}

class DollTest : public EngineTest
{};

TEST_F(DollTest, AnEffectIsPlayedOnceAtATime)
{
    UseLooseBundles(GameFolder() + "/bundles");
    FXMgr::Install();
    auto& player = Object::Make("player").Add<FXTestPlayer>();
    player.fxName = "fx_default_mana_acquisition";
    player.PlayFX();
    player.PlayFX();
    EXPECT_EQ(FXMgr::CountPlaying(), 1u);
    player.Reset();
    player.PlayFX();
    EXPECT_EQ(FXMgr::CountPlaying(), 1u);
    EXPECT_TRUE(Wait("its end", [&] { return !player.IsActive(); }));

    auto& tester = Object::Make("tester").Add<FXTester>();
    tester.fxs = {player.fxName};
    Run(2.5);
    EXPECT_EQ(FXMgr::CountPlaying(), 1u);
}

TEST_F(DollTest, TheWheelBringsHimNearer)
{
    Object& eye = Object::Make("eye");
    eye.SetTag("MainCamera");
    eye.Add<Camera>();
    eye.SetPosition({0, 0, -3});
    auto& camera = eye.Add<PaperDollCamera>();
    camera.SetTarget(Object::Make("stage"));
    Frame();
    EXPECT_NEAR(eye.Position().y, 5, 0.01); // half as high as it is far: 30 degrees
    EXPECT_NEAR(glm::length(eye.Position()), 10, 0.01);
    Input::Scroll(100);
    Frame();
    EXPECT_EQ(camera.Distance(), 5);
    Input::Scroll(-100);
    Frame();
    EXPECT_EQ(camera.Distance(), 200);
}

} // namespace
} // namespace kelmor
