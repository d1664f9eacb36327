#include "app/SplashScreen.h"
#include "engine/Scenes.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

using SplashScreenTest = EngineTest;

TEST_F(SplashScreenTest, WaitsForItsScene)
{
    SetResourceFolder(folder.path);
    ReplaceFile(folder.path + "/resources/scenes/Splash.scene", R"(Splash
    [SplashScreen]
        initTweener: logo
        loopTweener: spinner
    logo
        [AlphaTween]
            from: 0
            to: 1
            duration: 0.5
    spinner
        [RotationTween]
            to: 0 0 360
            style: Loop
    infoLabel
)");
    Scenes::Load("Splash");
    Run(0.3);
    const auto found = Object::FindAll<SplashScreen>();
    ASSERT_EQ(found.size(), 1u);
    EXPECT_FALSE(found.front()->infoLabel->IsActive());
    Run(5);
    EXPECT_EQ(found.front()->infoLabel->GetText(), "Loading... 00.0%");
    EXPECT_TRUE(found.front()->loopTweener->IsActive());

    ReplaceFile(folder.path + "/resources/scenes/Main.scene", "Castle\n");
    SetResourceFolder(folder.path);
    EXPECT_TRUE(Wait("the scene", [] { return Object::Find("Castle"); }, 1));
    EXPECT_FALSE(Object::Find("Splash"));
}

} // namespace
} // namespace kelmor
