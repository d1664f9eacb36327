#include "CityTest.h"

#include "engine/Physics.h"

namespace kelmor
{
namespace
{
using enum CameraDampBase::DampSpeed;

template <class Damp>
int StepsUntilSettled(Damp& damp)
{
    int steps = 0;
    while (damp.UpdateValue(0.02f) && steps < 10000) ++steps;
    return steps;
}

TEST(CameraDamp, FloatsKeepTheirLimitsAndTheirPeace)
{
    CameraDampFloat distance(0.1f);
    distance.SetTarget(0, Fast);
    EXPECT_EQ(distance.GetTarget(), 0.5f) << "the least distance without limits";
    distance.IgnoreLimits = false;
    distance.SetLimits(29.9f, 30);
    distance.SetTarget(50, Fast);
    StepsUntilSettled(distance);
    EXPECT_NEAR(distance.GetValue(), 30, 0.1f);
    EXPECT_TRUE(distance.IsActive()) << "for a moment longer";
    for (int i = 0; i < 6; ++i) EXPECT_FALSE(distance.UpdateValue(0.02f));
    EXPECT_FALSE(distance.IsActive());
    distance.SetTarget(29.95f, Fast);
    EXPECT_FALSE(distance.UpdateValue(0.02f)) << "too near to move";
    distance.AddTarget(-0.01f, Fast);
    EXPECT_TRUE(distance.UpdateValue(0.02f));
}

TEST(CameraDamp, AnglesTakeTheShorterWay)
{
    CameraDampRotation angle;
    angle.SetCurrent(350);
    angle.SetTarget(370, Medium);
    EXPECT_EQ(angle.GetTarget(), 10);
    while (angle.UpdateValue(0.02f)) EXPECT_TRUE(angle.GetValue() >= 349.9f || angle.GetValue() <= 10.1f) << angle.GetValue();
    EXPECT_NEAR(angle.GetValue(), 10, 0.1f);
}

// As the city's camera uses it: x from -1 to 1, y from 0 to 1, at most 10 a second.
TEST(CameraDamp, PointsStayInTheirRectangle)
{
    CameraDampVector2 offset;
    offset.SetLimit({-1, 0, 2, 1});
    offset.MaxSpeed = 1;
    offset.SetTarget(Vec2(7, -3), 0.15f);
    EXPECT_EQ(offset.GetTarget(), Vec2(1, 0));
    EXPECT_GE(StepsUntilSettled(offset) * 0.02f, 0.9f) << "no faster than allowed";
    EXPECT_LT(glm::distance(offset.GetValue(), Vec2(1, 0)), 0.01f);

    CameraDampVector3 point;
    point.SetLimit({-1, -1, 2, 0});
    point.SetTarget(Vec3(5, 9, 5), Slow);
    EXPECT_EQ(point.GetTarget(), Vec3(1, 9, 5)) << "a side without length limits nothing";
    point.SetLimit({-1, -1, 2, 2});
    point.SetAngle(45);
    point.SetTarget(Vec3(1.4f, 0, 0), Slow);
    EXPECT_NEAR(point.GetTarget().x, 1.4f, 0.02f) << "a corner of the turned square";
}

// Setting the same speed again continues the movement; another one starts from rest.
TEST(CameraDamp, AnotherSpeedStartsFromRest)
{
    CameraDampVector2 same, other;
    for (CameraDampVector2* one : {&same, &other}) {
        one->SetTarget(Vec2(10, 0), Medium);
        for (int i = 0; i < 10; ++i) one->UpdateValue(0.02f);
    }
    same.SetTarget(Vec2(10, 0), Medium);
    other.SetTarget(Vec2(10, 0), 0.5f);
    same.UpdateValue(0.02f);
    other.UpdateValue(0.02f);
    EXPECT_GT(same.GetValue().x, other.GetValue().x);
}

class CityCameraTest : public ScreensTest
{
protected:
    // Three paths side by side, ten units apart.
    CityCamera& Make(float width, float height, std::vector<float> ratios)
    {
        Device::Facts().screenWidth = static_cast<int>(width);
        Device::Facts().screenHeight = static_cast<int>(height);
        Object& object = Object::Make("camera");
        object.SetActive(false);
        object.Add<Camera>();
        auto& camera = object.Add<CityCamera>();
        for (std::size_t i = 0; i < ratios.size(); ++i) {
            CityCamera::Settings settings{.WHRatio = ratios[i]};
            for (int path = -1; path <= 1; ++path) {
                auto& way = Object::Make("path").Add<CameraPath>();
                way.points = {{.position = Vec3(path * 10, i, 0)}, {.position = Vec3(path * 10, i, 8)}};
                settings.paths.push_back(way);
            }
            camera.settings.push_back(settings);
        }
        object.SetActive(true);
        return camera;
    }
    static Vec3 PlaceOf(const CityCamera& camera) { return camera.GetObject().Position(); }
};

TEST_F(CityCameraTest, TheScreensShapeChoosesThePaths)
{
    for (const auto& [ratios, chosen] :
         {std::pair{std::vector{1.5f, 2.0f}, 1.0f}, {{1.3f, 1.5f}, 1.0f}, {{1.8f, 2.5f}, 0.0f}}) {
        CityCamera& camera = Make(1920, 1080, ratios);
        EXPECT_EQ(PlaceOf(camera), Vec3(0, chosen, 0)) << ratios[0];
        camera.GetObject().DestroyNow();
    }
    const CityCamera& camera = Make(1920, 1080, {1.5f, 2.0f});
    Device::Facts().screenWidth = 1440;
    Frame();
    EXPECT_EQ(PlaceOf(camera), Vec3(0)) << "a window that has become narrower";
}

TEST_F(CityCameraTest, AFingerMovesItBetweenThePaths)
{
    CityCamera& camera = Make(1920, 1080, {2});
    Input::Press(0, {900, 500});
    Frame();
    for (int x = 900; x >= 700; x -= 50) {
        Input::Move(0, Vec2(x, 500));
        Frame();
    }
    Input::Release(0);
    Run(1);
    const float way = PlaceOf(camera).x;
    EXPECT_GT(way, 4) << "against the finger";
    EXPECT_LE(way, 10);
    camera.MoveCamera({9, 9});
    Run(1);
    EXPECT_LT(glm::distance(PlaceOf(camera), Vec3(10, 0, 8)), 0.1f) << "it stops at the ends";

    camera.ForceCamera();
    camera.FocusTo({0, 0});
    Run(1);
    EXPECT_GT(PlaceOf(camera).x, 9.9f) << "it is held";
    camera.ResetCamera();
    EXPECT_EQ(PlaceOf(camera), Vec3(0));
}

// A city that was left is kept for the next visit.
TEST_F(CityTest, TouchesInAnotherWorldAreNotTheCitys)
{
    Enter();
    const Ref<CityCamera> camera = CityCamera::Instance();
    ASSERT_TRUE(LevelMgr::Instance().LoadLevelAsync("Empty", {.showLoadingScreen = false}));
    ASSERT_TRUE(Wait("the other world", [] { return LevelMgr::Instance().IsFinished(); }));
    ASSERT_TRUE(camera);
    EXPECT_FALSE(CityCamera::Instance());

    const Vec2 middle = Vec2(Device::Facts().screenWidth, Device::Facts().screenHeight) / 2.0f;
    Object& thing = Object::Make("thing");
    thing.SetPosition(camera->targetCamera->ScreenRay(middle).At(50));
    thing.Add<BoxCollider>().size = Vec3(10);
    Tap(middle);
    EXPECT_FALSE(camera->IsSelection(thing));
}

TEST_F(CityTest, TheViewOfANewBuildingHidesNoneThatIsOpen)
{
    constexpr std::array kOpenFirst{BUILDING_CASTLE, BUILDING_HEROTEMPLE, BUILDING_TREASURE, BUILDING_COURTYARD};
    constexpr std::array kInOrder{BUILDING_SHOP,          BUILDING_GEMMINE,  BUILDING_FORTRESS,
                                  BUILDING_EVENTAREA,     BUILDING_ALLIANCE, BUILDING_DUNGEON,
                                  BUILDING_FORTUNETELLER, BUILDING_TOC,      BUILDING_GUINNESS};
    Enter();
    for (const int width : {1440, 2340}) {
        Device::Facts().screenWidth = width;
        Frame();
        std::vector<BuildingType> open(kOpenFirst.begin(), kOpenFirst.end());
        for (const BuildingType type : kInOrder) {
            open.push_back(type);
            CityCamera::Instance()->defaultOffset = Building(type).cameraOffset;
            CityCamera::Instance()->ResetCamera();
            for (const BuildingType other : open) {
                const float x = PixelOf(other).x;
                EXPECT_TRUE(x > 0 && x < static_cast<float>(width)) << width << " " << EnumName(type) << " " << EnumName(other);
            }
        }
    }
}

// The boxes of the buildings in front cover these walls.
TEST_F(CityTest, ATapOnAWallEntersItsBuilding)
{
    server.With("ansa", [](practice::Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().level = 30;
        player.Change<MSG_PLAYER_DATA_RSP>().pvpLevel = 1;
    });
    Enter();
    for (const auto& [type, name, screen] :
         {std::tuple{BUILDING_FORTRESS, "bastion", "BattlePvpSetup"}, {BUILDING_GEMMINE, "shaft", "Spells"}}) {
        const Object* wall = Building(type).buildingLeveled.front()->Child(name);
        ASSERT_TRUE(wall);
        Tap(Vec2(CityCamera::Instance()->targetCamera->WorldToScreen(BoundsCalculator::GetBounds(*wall).center)));
        ASSERT_TRUE(Wait(screen, [&] { return GameUI::CurrentScreen() == screen && GameUI::IsIdle(); }));
        SwitchOut();
        ASSERT_TRUE(Arrives());
    }
}

} // namespace
} // namespace kelmor
