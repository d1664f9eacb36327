#include "AbilityField.h"
#include "assets/LooseBundles.h"
#include "assets/effects/FXMgr.h"
#include "battle/Battlefield.h"
#include "engine/Geometry.h"
#include "engine/Guard.h"
#include "engine/Input.h"
#include "engine/Resources.h"
#include "support/MoreSheets.h"
#include "tests/battle/Seen.h"

#include <cmath>
#include <set>

// The battle's camera: from the flight over the field to the last close-up.
namespace kelmor
{
namespace
{

class BattleCameraTest : public AbilityField
{
protected:
    CombatCameraControl& Control() const { return *CombatCameraControl::Instance(); }
    Vec3 Eye() const { return camera->GetObject().Position(); }
    bool Sees(const Army& army) const
    {
        const Vec3 seen = camera->WorldToViewport(army.Position());
        return seen.z > 0 && seen.x > 0 && seen.x < 1 && seen.y > 0 && seen.y < 1;
    }
    bool SeesAll() const
    {
        return std::ranges::all_of(CombatObjMgr::GetAllArmies(), [this](const Army* army) { return Sees(*army); });
    }
    bool IsSound() const
    {
        const Matrix& place = camera->GetObject().ToWorld();
        float sum = camera->fieldOfView;
        for (int i = 0; i < 4; ++i) sum += glm::dot(place[i], Vec4(1));
        return std::isfinite(sum) && camera->fieldOfView > 0.5f && camera->fieldOfView < 175;
    }
    static void Swipe(Vec2 by)
    {
        Gestures::Press(0, {500, 500}, false);
        for (int i = 1; i <= 4; ++i) {
            Gestures::Move(0, Vec2(500) + by * (static_cast<float>(i) / 4));
            Run(1.0 / 30);
        }
        Gestures::Release(0);
    }
    Ref<Camera> camera = MakeFieldCamera();
};

TEST_F(BattleCameraTest, FliesOverTheFieldGlidesBackAndThenShowsEverybody)
{
    Place(TEAM_FRIEND, 0, 9);
    Place(TEAM_ENEMY, 4, 10);
    int halfWay = 0, arrived = 0;
    ASSERT_TRUE(Control().BeginDeploy(IFieldCamera::Walk::Attack, [&] { ++halfWay; }, [&] { ++arrived; }));
    Run(10);
    EXPECT_EQ(halfWay, 1);
    EXPECT_EQ(arrived, 1);
    const Vec3 deploying = Eye();
    Control().EndDeploy();
    Run(0.1);
    EXPECT_GT(glm::length(Eye() - deploying), 0);
    EXPECT_LT(glm::length(Eye() - deploying), 20); // no leap
    Run(1.9);
    EXPECT_FALSE(SeesAll());
    const float height = Eye().y;
    Run(0.9);
    EXPECT_NEAR(Eye().y, height, 0.5f);
    Run(12);
    EXPECT_TRUE(SeesAll());
}

TEST_F(BattleCameraTest, FewArmiesAreSeenFromNearFromTheFirstSecond)
{
    const auto distance = [this](int column) {
        CombatObjMgr::Clear();
        Place(TEAM_FRIEND, 2, 0);
        Place(TEAM_ENEMY, 2, column);
        Control().BeginDeploy(IFieldCamera::Walk::Attack, [] {}, [] {});
        Run(10);
        Control().EndDeploy();
        Run(1);
        EXPECT_TRUE(SeesAll());
        return Eye().y;
    };
    const float near = distance(0);
    EXPECT_GT(distance(4), near * 1.1f);
}

TEST_F(BattleCameraTest, WhoBeginsDuringTheFlightHearsNoMoreOfIt)
{
    int halfWay = 0, arrived = 0;
    ASSERT_TRUE(Control().BeginDeploy(IFieldCamera::Walk::Attack, [&] { ++halfWay; }, [&] { ++arrived; }));
    Run(0.5);
    Swipe({40, 0});
    EXPECT_EQ(halfWay, 1);
    EXPECT_FALSE(Control().AutoCenterSuspend());
    Control().EndDeploy();
    Run(10);
    EXPECT_EQ(halfWay, 1);
    EXPECT_EQ(arrived, 0);
}

TEST_F(BattleCameraTest, ACloseUpShowsHimAndHisTargetsAndPutsAllBack)
{
    Fighter &caster = Place(TEAM_FRIEND, 1, 0), &target = Place(TEAM_ENEMY, 1, 0), &other = Place(TEAM_ENEMY, 3, 0);
    target.GetObject().SetLayer(LayerNumber("EnvTerrain"));
    Object& soldier = Object::Make("soldier", &target.GetObject());
    const auto layers = [&] {
        return std::array{caster.GetObject().Layer(), target.GetObject().Layer(), soldier.Layer(), other.GetObject().Layer()};
    };
    const auto before = layers();
    const auto isSeen = [&](const Object& object) { return (camera->layers >> object.Layer() & 1) != 0; };
    Run(1);
    const Vec3 eye = Eye();
    const AbilityDataFXPack look{.PresentationTime = 1.2f};
    int told = 0, toldNext = 0;
    Control().Begin(caster, look, {target, target});
    Run(0.6);
    EXPECT_TRUE(isSeen(caster.GetObject()) && isSeen(soldier) && !isSeen(other.GetObject()));
    EXPECT_LT(glm::length(Eye() - caster.Position()), glm::length(eye - caster.Position()) * 0.6f);
    const Vec3 held = Eye();
    Engine::Step(0);
    EXPECT_EQ(Eye(), held);

    // The next one begins before this one is over.
    Control().End([&] { ++told; });
    Control().Begin(other, look, {caster});
    EXPECT_EQ(told, 1);
    Control().End([&] { ++toldNext; });
    EXPECT_EQ(toldNext, 1); // an enemy's close-up doesn't delay others
    EXPECT_EQ(layers(), before);
    Run(4);
    Control().Begin(caster, look, {target});
    Run(0.8);
    Control().End([&] { ++told; });
    target.GetObject().Destroy();
    Run(1);
    EXPECT_EQ(told, 1);
    Run(3);
    EXPECT_EQ(told, 2);
    EXPECT_TRUE(isSeen(other.GetObject()));
    EXPECT_EQ(caster.GetObject().Layer(), before[0]);
}

TEST_F(BattleCameraTest, ACloseUpShowsTheBlow)
{
    UseLooseBundles(GameFolder() + "/bundles");
    const Guard back = [usual = EffectPlayer::s_current] { EffectPlayer::s_current = usual; };
    FXMgr::Install();
    Fighter &gisla = Place(TEAM_FRIEND, 1, 0), &sael = Place(TEAM_FRIEND, 2, 0), &target = Place(TEAM_ENEMY, 1, 0);
    Run(1);
    std::set<std::string> shown;
    for (const auto& [caster, ability] : {std::pair{&gisla, "BurningGround"}, {&sael, "LeapingStorm"}}) {
        Fire(*caster, &target, ability);
        for (int i = 0; i < 150; ++i) {
            Engine::Step(1.0 / 30);
            if (camera->layers == kAllLayers) continue;
            for (const FXInstance* effect : Object::FindAll<FXInstance>())
                if (effect->Id() && (camera->layers >> effect->GetObject().Layer() & 1) != 0)
                    shown.insert(effect->GetObject().Name());
        }
    }
    EXPECT_THAT(shown, testing::IsSupersetOf({"fx_ground_fire", "fx_hit_fire", "fx_bolt", "fx_lightning"}));
}

TEST_F(BattleCameraTest, AFieldWithoutAFlightBorrowsNone)
{
    camera->GetObject().Parent()->SetActive(false); // the last field
    Object& eye = Object::Make("camera");
    eye.SetTag("MainCamera");
    eye.Add<Camera>();
    CombatCameraControl::Watch();
    EXPECT_FALSE(Control().BeginDeploy(IFieldCamera::Walk::Attack, [] {}, [] {}));
}

TEST_F(BattleCameraTest, ASwipeWinsOverTheArmies)
{
    Place(TEAM_FRIEND, 1, 0);
    Fighter& enemy = Place(TEAM_ENEMY, 1, 0);
    Run(15); // until the camera is as near as possible
    const auto aside = [this, right = Camera::Main()->GetObject().Rotation() * kRight] { return glm::dot(Eye(), right); };
    const float before = aside();
    Swipe({-400, 0});
    Run(1);
    const float pushed = aside();
    EXPECT_GT(pushed, before + 5);
    enemy.GetObject().SetLocalPosition({0, 0, -30});
    Run(2);
    EXPECT_NEAR(aside(), pushed, 0.2f);
    Control().ResumeAutoCenter();
    Run(3);
    EXPECT_LT(aside(), before);
}

TEST_F(BattleCameraTest, APausedReplayCanBeLookedAtAndGoesOnWithoutALeap)
{
    Place(TEAM_FRIEND, 1, 0);
    Place(TEAM_ENEMY, 1, 0);
    const auto lookInPause = [this] {
        Clock::SetTimeScale(0);
        for (int i = 0; i < 120; ++i) Frame();
        const Vec3 before = Eye();
        Gestures::Press(0, {500, 500}, false);
        Gestures::Move(0, {100, 500});
        Gestures::Release(0);
        for (int i = 0; i < 120; ++i) Frame();
        const Vec3 looked = Eye();
        Clock::SetTimeScale(1);
        Frame();
        EXPECT_LT(glm::distance(Eye(), looked), 1.1f);
        return glm::distance(looked, before);
    };
    ASSERT_TRUE(Control().BeginDeploy(IFieldCamera::Walk::Attack, [] {}, [] {}));
    Run(1);
    EXPECT_EQ(lookInPause(), 0) << "the flight waits";
    Run(10);
    Control().EndDeploy();
    Run(0.2);
    EXPECT_GT(lookInPause(), 5) << "on the way to the armies";
    Run(5);
    EXPECT_GT(lookInPause(), 5);
}

TEST_F(BattleCameraTest, AfterwardsThoseAreSeenFromCloseByWhoHaveWonTogether)
{
    Fighter &one = Place(TEAM_FRIEND, 1, 0), &other = Place(TEAM_FRIEND, 2, 0);
    Place(TEAM_FRIEND, 4, 7); // far behind: doesn't widen the view
    Run(15);
    const float before = glm::distance(Eye(), one.Position());
    const float side = glm::dot(Eye() - one.Position(), glm::cross(Battlefield::GetMarchDirection(TEAM_FRIEND), kUp));
    Control().ShowWinners(TEAM_FRIEND);
    Run(3);
    EXPECT_TRUE(Sees(one) && Sees(other));
    const float near = glm::distance(Eye(), one.Position());
    EXPECT_LT(near, before * 0.7f);
    const Vec3 march = Battlefield::GetMarchDirection(TEAM_FRIEND);
    const auto facing = [&] { return glm::dot(camera->GetObject().Rotation() * kForward, march); };
    EXPECT_LT(facing(), -0.5f); // into their faces
    Run(60);                    // the report is open
    EXPECT_LT(facing(), -0.5f);
    EXPECT_GT(glm::dot(Eye() - one.Position(), glm::cross(march, kUp)) * side, 0) << "among the houses";
    Control().ShowWinners(TEAM_ENEMY); // no survivors
    Control().EndDeploy();             // on a field that stays, the next fight begins
    Run(3);
    EXPECT_GT(glm::distance(Eye(), one.Position()), near * 1.5f);
}

// Wrong values in the sheets don't break the camera.
TEST_F(BattleCameraTest, NoSheetLeadsItAstray)
{
    for (const char* cell : {"", "0", "-5", "nan", "inf", "1e39", "some"}) {
        std::string row = "Wide", heads = "Category,Aspect";
        for (const char* head : {"FOV", "Distance Start", "Distance Min", "Distance Max", "Angle Min", "Angle Max", "Rotation",
                                 "Friend Ability Distance", "Enemy Ability Distance", "Auto Center Offset", "FlyEndX",
                                 "FlyEndY", "FlyEndZ", "FlySpeed"}) {
            heads += std::string(",") + head;
            row += std::string(",") + cell;
        }
        camera->GetObject().Parent()->DestroyNow();
        MoreSheets::Use({{"CameraBattleInfo", heads + "\nBattle," + row + "\n"},
                         {"CameraDeployInfo", heads + "\nDeploy," + row + "\n"},
                         {"CameraSettings", std::string("Category,Name,Value\nSettings,BigShakeX,") + cell +
                                                "\nSettings,BigShakeTime," + cell + "\n"}});
        Begin();
        camera = MakeFieldCamera();
        Fighter& caster = Place(TEAM_FRIEND, 1, 0);
        Control().BeginDeploy(IFieldCamera::Walk::Attack, [] {}, [] {});
        for (int i = 0; i < 200; ++i) {
            if (i == 20) Swipe({60, 30});
            if (i == 60) Control().EndDeploy();
            if (i == 110) Control().Begin(caster, {.PresentationTime = 1}, {});
            if (i == 120) Control().Shake(ScreenShakeSize::Big);
            if (i == 140) Control().End([] {});
            Run(0.05);
            ASSERT_TRUE(IsSound()) << "'" << cell << "', step " << i;
        }
    }
}

} // namespace
} // namespace kelmor
