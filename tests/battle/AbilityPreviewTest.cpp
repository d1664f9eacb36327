#include "battle/preview/AbilityPreview.h"
#include "assets/LooseBundles.h"
#include "assets/effects/FXMgr.h"
#include "collection/heroes/HeroMgr.h"
#include "engine/ui/UITouch.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

struct AbilityPreviewTest : PlayerTest
{
    AbilityPreviewTest()
        : preview(Object::Make("preview", &Object::Make("a root").Add<UIRoot>().GetObject()).Add<AbilityPreview>())
    {
        UseLooseBundles(SourceFolder("data/bundles"));
    }
    AbilityPreview& preview;
};

TEST_F(AbilityPreviewTest, EveryHerosAbilityReachesSomebodyAndEnds)
{
    int heroes = 0;
    for (const HeroDef& def : HeroTables::AllHeroDef()) {
        const std::string ability = HeroMgr::GetAbility(def, 1, 0);
        if (ability.empty() || !def.id.starts_with("HC")) continue;
        ++heroes;
        preview.CreateHero(HeroMgr::GetModel(def, 1, 0), "", ability);
        preview.FireAbility();
        preview.FireAbility(); // a second tap changes nothing
        EXPECT_TRUE(Wait("his cast", [&] { return preview.IsPlaying(); }));
        EXPECT_TRUE(Wait(ability.c_str(), [&] { return !preview.IsPlaying(); }));
        EXPECT_GT(preview.Struck(), 0) << ability;
    }
    EXPECT_GE(heroes, 12);
    EXPECT_EQ(Count(LogKind::Error) + Count(LogKind::Exception), 0);
}

TEST_F(AbilityPreviewTest, WhoeverIsAskedLastIsSeen)
{
    preview.CreateHero("RIG_HC101_Sael", "", "LeapingStorm");
    preview.FireAbility();
    EXPECT_FALSE(preview.IsPlaying());
    preview.CreateHero("RIG_HC101_Harl", "", "DoorSlam");
    preview.FireAbility();
    ASSERT_TRUE(Wait("his cast", [&] { return preview.IsPlaying(); }));
    EXPECT_TRUE(Object::Find("Combat_RIG_HC101_Harl"));
    EXPECT_FALSE(Object::Find("Combat_RIG_HC101_Sael"));
    preview.CreateHero("RIG_HC101_Sael", "", "LeapingStorm"); // not during a cast
    ASSERT_TRUE(Wait("its end", [&] { return !preview.IsPlaying(); }));
    EXPECT_TRUE(Object::Find("Combat_RIG_HC101_Harl"));
}

TEST_F(AbilityPreviewTest, OneWalksRoundThemAndComesNearer)
{
    preview.CreateHero("RIG_HC101_Harl", "", "DoorSlam");
    const Ref<Object> eye = Object::Find("Scene")->Child("eye");
    const auto away = [&] { return glm::length(Vec2(eye->LocalPosition().x, eye->LocalPosition().z)); };
    const float before = away();
    preview.Tell(OnDrag_, Vec2(180, 0)); // half a degree a pixel
    EXPECT_NEAR(eye->LocalPosition().x, -before, 0.01f);
    EXPECT_NEAR(away(), before, 0.01f);
    preview.Tell(OnScroll_, 100.0f);
    EXPECT_NEAR(away(), before / 2, 0.01f) << "not into them";
}

// If the window is closed during the demonstration, no effects follow.
TEST_F(AbilityPreviewTest, AClosedWindowLeavesNothingBehind)
{
    const auto show = [&](double seconds) {
        preview.GetObject().SetActive(true);
        preview.CreateHero("RIG_HC101_Sael", "", "LeapingStorm");
        preview.FireAbility();
        Run(seconds);
        preview.GetObject().SetActive(false);
        EXPECT_FALSE(preview.IsPlaying());
        Run(3);
        FXMgr::ClearCache(); // those that wait to be played again
        Frame();
        return Object::Count();
    };
    const std::size_t before = show(6);
    for (const double seconds : {0.0, 0.5, 1.3, 1.4, 1.5}) EXPECT_EQ(show(seconds), before) << seconds;
}

} // namespace
} // namespace kelmor
