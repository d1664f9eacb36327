#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/Geometry.h"
#include "engine/Particles.h"
#include "engine/Renderer.h"
#include "engine/Screen.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/RenderTexture.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIView.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

using Form = Renderer::Form;

// Seen from straight above, north upwards: a hundred pixels for ten units.
class WorldTest : public EngineTest
{
protected:
    WorldTest()
    {
        Device::Facts().screenWidth = Device::Facts().screenHeight = 200;
        camera.clear = Camera::Clear::Plain;
        camera.background = kBlack;
        camera.isOrthographic = true;
        camera.orthographicSize = 10;
        camera.GetObject().SetPosition({0, 50, 0});
        camera.GetObject().SetRotation(TurnOf({90, 0, 0}));
    }
    ~WorldTest() override { Device::Reset(); }

    static Renderer& Put(const Renderer::Look& look, const Vec3& at = Vec3(0))
    {
        auto& renderer = Object::Make("thing").Add<Renderer>();
        renderer.SetLook(look);
        renderer.GetObject().SetPosition(at);
        return renderer;
    }
    static Color At(float x, float z)
    {
        Picture picture(200, 200);
        Screen::Draw(picture);
        return picture.At(static_cast<int>(100 + x * 10), static_cast<int>(100 - z * 10));
    }
    template <class Test>
    static int Count(Test isSo)
    {
        Picture picture(200, 200);
        Screen::Draw(picture);
        int count = 0;
        for (int i = 0; i < 200 * 200; ++i) count += isSo(picture.At(i % 200, i / 200));
        return count;
    }
    Camera& camera = Object::Make("camera").Add<Camera>();
};

const Color kRed = Color::Hex(0xFF0000), kBlue = Color::Hex(0x0000FF);

TEST_F(WorldTest, TheNearerThingIsSeenWhateverTheOrder)
{
    for (const bool redFirst : {true, false}) {
        Renderer& first =
            Put({.form = Form::Box, .size = {6, 1, 6}, .color = redFirst ? kRed : kBlue}, {0, redFirst ? 3 : 0, 0});
        Renderer& second =
            Put({.form = Form::Box, .size = {6, 1, 6}, .color = redFirst ? kBlue : kRed}, {0, redFirst ? 0 : 3, 0});
        EXPECT_GT(At(0, 0).r, 0.5f);
        EXPECT_LT(At(0, 0).b, 0.1f);
        first.GetObject().SetPosition({0, redFirst ? 0 : 3, 0});
        second.GetObject().SetPosition({0, redFirst ? 3 : 0, 0});
        EXPECT_GT(At(0, 0).b, 0.5f) << "it is drawn again when something has moved";
        first.GetObject().DestroyNow();
        second.GetObject().DestroyNow();
    }
}

TEST_F(WorldTest, ThingsThrowShadowsAwayFromTheSun)
{
    auto& sun = Object::Make("sun").Add<Light>();
    sun.GetObject().SetRotation(TurnOf({45, 90, 0})); // from the west
    Put({.form = Form::Ground, .size = {20, 0, 20}});
    Renderer& tower = Put({.form = Form::Box, .size = {2, 5, 2}});
    const float lit = At(-4, 0).g, shaded = At(4, 0).g;
    EXPECT_LT(shaded, lit * 0.85f);
    EXPECT_GT(At(4, 4).g, shaded * 1.1f);
    tower.castsShadow = false;
    tower.GetObject().SetPosition({0, 0, 0.01f});
    EXPECT_GT(At(4, 0).g, lit * 0.85f);
}

TEST_F(WorldTest, AShadowDoesNotStayWhereAnEqualThingStoodBefore)
{
    auto& sun = Object::Make("sun").Add<Light>();
    sun.GetObject().SetRotation(TurnOf({45, 90, 0}));
    Put({.form = Form::Ground, .size = {20, 0, 20}});
    const Renderer::Look tower{.form = Form::Box, .size = {2, 5, 2}};
    Renderer& first = Put(tower, {0, 0, 5});
    const float lit = At(4, -5).g;
    first.GetObject().DestroyNow();
    Put(tower, {0, 0, -5});
    EXPECT_LT(At(4, -5).g, lit * 0.85f);
    EXPECT_GT(At(4, 5).g, lit * 0.85f);
}

TEST_F(WorldTest, WindowsAreLitInTheEveningOnly)
{
    camera.GetObject().SetPosition({0, 4, -20});
    camera.GetObject().SetRotation(kNoTurn);
    Put({.form = Form::House, .size = {12, 9, 8}, .color = kBlue, .trim = kBlue});
    const SceneLook before = SceneLook::Current();
    const auto lit = [](const Color& ambient) {
        SceneLook::Current().ambient = ambient;
        return Count([](const Color& color) { return color.r > 0.8f && color.g > 0.6f; });
    };
    EXPECT_EQ(lit(Color::Hex(0xA3B6D2)), 0) << "noon";
    EXPECT_GT(lit(Color::Hex(0xAA9CB2)), 50) << "evening";
    SceneLook::Current() = before;
}

TEST_F(WorldTest, AnEffectNeverShowsTheEdgeOfAModelsPicture)
{
    constexpr int kSide = 100;
    Object& stage = Object::Make("stage");
    auto& disc = Object::Make("disc", &stage).Add<Particles>();
    disc.form = Particles::Form::Disc;
    disc.burst = 1;
    disc.life = {50, 50};
    camera.stage = stage;
    camera.background = kClear;
    const auto texture = RenderTexture::Make("stage", kSide, kSide);
    camera.SetTarget(texture);
    const auto opacity = [&](float size, int x) {
        disc.size = {size};
        disc.Clear();
        disc.Play();
        Frame();
        texture->Draw(camera);
        Picture picture(kSide, kSide);
        {
            Canvas canvas(picture);
            texture->Paint(canvas, {0, 0, kSide, kSide});
        }
        return picture.At(x, kSide / 2).a;
    };
    EXPECT_GT(opacity(6, kSide / 2), 0.9f);
    for (const float size : {9.0f, 11.0f, 14.0f, 20.0f, 60.0f}) EXPECT_LT(opacity(size, 1), 0.55f) << size;
    EXPECT_EQ(opacity(20, 1), 0) << "it would be a square";
}

TEST_F(WorldTest, RainDoesNotHideThePictureOfANearCamera)
{
    camera.isOrthographic = false;
    auto& rain = Object::Make("rain").Add<Particles>();
    rain.burst = 60;
    rain.radius = 2;
    rain.gravity = {6000, 0, 0}; // across the view
    rain.life = {5, 5};
    rain.size = {0.1f};
    rain.stretch = 0.05f;
    const auto drops = [&](float height) {
        rain.GetObject().SetPosition({0, height, 0});
        rain.Clear();
        rain.Play();
        Frame();
        return Count([](const Color& color) { return color.g > 0.3f; });
    };
    EXPECT_GT(drops(0), 100);
    EXPECT_EQ(drops(46), 0);
}

// Works like a window: asks for changes in each frame and draws only if there are some.
TEST_F(WorldTest, AfterAMoveThePictureIsDrawnWithAllCareAgain)
{
    Put({.form = Form::Ball, .size = {9, 4, 7}, .color = kRed});
    std::uint64_t shown = 0;
    const auto watch = [&](int frames) {
        int drawn = 0;
        for (; frames > 0; --frames) {
            Frame();
            drawn += std::exchange(shown, Screen::Changes()) != Screen::Changes();
        }
        return drawn;
    };
    const auto look = [] {
        Picture picture(200, 200);
        Screen::Draw(picture);
        return std::vector<std::uint32_t>(picture.Row(0), picture.Row(199));
    };
    watch(10);
    const auto careful = look();
    for (const float x : {1.0f, 2.0f, 0.0f}) {
        camera.GetObject().SetPosition({x, 50, 0});
        EXPECT_EQ(watch(1), 1);
    }
    EXPECT_NE(look(), careful) << "quickly drawn";
    EXPECT_EQ(watch(30), 1) << "once more, when it has come to rest";
    EXPECT_EQ(look(), careful);
}

TEST_F(WorldTest, AModelAtRestIsDrawnWithAllCare)
{
    constexpr int kSide = 100;
    Object& stage = Object::Make("stage");
    Renderer& ball = Put({.form = Form::Ball, .size = {9, 4, 7}, .color = kRed});
    ball.GetObject().SetParent(&stage);
    Put({.form = Form::Ground, .size = {20, 0, 20}}).GetObject().SetParent(&stage); // uneven
    camera.stage = stage;
    const auto texture = RenderTexture::Make("stage", kSide, kSide);
    camera.SetTarget(texture);
    const auto look = [&](int frames) {
        for (; frames > 0; --frames) {
            Frame();
            texture->Follow(camera);
            texture->Finished({kSide, kSide});
        }
        const PictureRef seen = texture->Finished({kSide, kSide});
        return std::vector<std::uint32_t>(seen->Row(0), seen->Row(kSide));
    };
    const auto careful = look(1);
    for (const int rest : {100, 30}) { // a long rest gives back the memory of its drawing
        for (const float x : {1.0f, 0.0f}) {
            ball.GetObject().SetPosition({x, 0, 0});
            EXPECT_NE(look(1), careful) << "moving";
        }
        EXPECT_EQ(look(rest), careful);
    }
}

// Only the visible parts that change are drawn again, with the shadows in them. The result is the same as if all were drawn.
TEST_F(WorldTest, WhatMovesLeavesNothingBehind)
{
    auto& sun = Object::Make("sun").Add<Light>();
    sun.GetObject().SetRotation(TurnOf({30, 90, 0})); // from the west: long shadows
    Put({.form = Form::Ground, .size = {20, 0, 20}});
    Put({.form = Form::House, .size = {3, 3, 3}}, {2, 0, 3});
    Renderer& walker = Put({.form = Form::Box, .size = {1, 2, 1}, .color = kRed}, {-8, 0, -8});
    Renderer& guest = Put({.form = Form::Tower, .size = {1, 4, 1}}, {-3, 0, -2});
    auto& root = Object::Make("root").Add<UIRoot>();
    auto& panel = Object::Make("panel", &root.GetObject()).Add<UISurface>(); // covers a part of the way
    panel.SetSize(Vec2(root.ActiveHeight() * 0.8f));
    Picture shown(200, 200);
    std::uint64_t drawn = 0;
    const auto watch = [&](int frames) { // like a window
        for (; frames > 0; --frames) {
            Frame();
            if (std::exchange(drawn, Screen::Changes()) != drawn) Screen::Draw(shown);
        }
    };
    const auto walk = [&](const Vec3& from, const Vec3& step) {
        watch(10);
        for (int i = 0; i < 30; ++i) {
            walker.GetObject().SetPosition(from + step * static_cast<float>(i));
            if (i == 20) guest.GetObject().SetActive(false);
            watch(1);
        }
        panel.GetObject().SetActive(false);
        watch(30);
        const float before = std::exchange(camera.depth, camera.depth + 1); // forgets all of it
        Picture whole(200, 200);
        Screen::Draw(whole);
        camera.depth = before;
        Screen::Draw(whole);
        int others = 0;
        for (int y = 0; y < 200; ++y)
            for (int x = 0; x < 200; ++x) others += shown.At(x, y) != whole.At(x, y);
        return others;
    };
    EXPECT_EQ(walk({-8, 0, -8}, {0.5f, 0, 0.4f}), 0);
    camera.isOrthographic = false;
    camera.GetObject().SetPosition({0, 1.5f, -10});
    camera.GetObject().SetRotation(TurnOf({5, 0, 0}));
    EXPECT_EQ(walk({-0.8f, 0, -11}, {0, 0, 0.1f}), 0) << "past the camera";
    auto& veil = Object::Make("veil", &root.GetObject()).Add<UISurface>();
    veil.surface = theme::Surface::Dim;
    veil.SetSize(Vec2(root.ActiveHeight() * 1.1f));
    EXPECT_EQ(walk({-3, 0, -2}, {0.2f, 0, 0.1f}), 0) << "behind a veil";
}

TEST_F(WorldTest, LandMayWindAsItLikes)
{
    // An L shape; its inner corner isn't part of it.
    const std::vector<Vec2> outline{{-8, -8}, {8, -8}, {8, -4}, {-4, -4}, {-4, 8}, {-8, 8}};
    for (const bool turned : {false, true}) {
        std::vector<Vec2> points = outline;
        if (turned) std::ranges::reverse(points);
        Renderer& land = Put({.form = Form::Land, .size = Vec3(0), .color = kRed, .outline = points});
        EXPECT_GT(At(5, -6).r, 0.3f) << turned;
        EXPECT_GT(At(-6, 5).r, 0.3f) << turned;
        EXPECT_EQ(At(4, 4), kBlack) << turned;
        land.GetObject().DestroyNow();
    }
}

TEST_F(WorldTest, WallsHideWhoStandsBehind)
{
    camera.isOrthographic = false;
    camera.fieldOfView = 40;
    camera.GetObject().SetPosition({0, 1, -20});
    camera.GetObject().SetRotation(Quat(1, 0, 0, 0));
    Put({.form = Form::Figure, .size = {1, 4, 1}, .color = kRed});
    const auto redPixels = [] {
        Picture picture(200, 200);
        Screen::Draw(picture);
        int count = 0;
        for (int y = 0; y < 200; ++y)
            for (int x = 0; x < 200; ++x) count += picture.At(x, y).r > picture.At(x, y).b + 0.2f;
        return count;
    };
    const int whole = redPixels();
    EXPECT_GT(whole, 100);
    Put({.form = Form::Box, .size = {8, 1, 1}, .color = kBlue}, {0, 0, -3});
    const int half = redPixels();
    EXPECT_GT(half, whole / 10);
    EXPECT_LT(half, whole * 9 / 10);
    Put({.form = Form::Box, .size = {8, 6, 1}, .color = kBlue}, {0, 0, -4});
    EXPECT_LT(redPixels(), whole / 50) << "its foot reaches a little below the wall";
}

} // namespace
} // namespace kelmor
