#include "assets/SceneVisualMgr.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

using SceneVisualTest = EngineTest;

TEST_F(SceneVisualTest, ASceneIsSeenInOneLightAtATime)
{
    SetResourceFolder(SourceFolder("data"));
    const Color before = SceneLook::Current().ambient;
    const TemplatePtr meadows = FindTemplate("scenes/battle/Meadows");
    ASSERT_TRUE(meadows);
    Object& field = meadows->Copy();
    auto& lights = *field.Get<SceneVisualMgr>();
    EXPECT_EQ(lights.CurrentIndex(), 0);
    const Color day = SceneLook::Current().ambient;
    lights.SwitchTo("Evening");
    const Color evening = SceneLook::Current().ambient;
    EXPECT_NE(evening, day);
    EXPECT_EQ(Light::All().size(), 1u);
    lights.SwitchTo("Dawn"); // unknown: nothing changes
    lights.SwitchTo(7);
    EXPECT_EQ(SceneLook::Current().ambient, evening);
    EXPECT_EQ(Count(LogKind::Warning), 2);
    lights.SwitchTo("Day");
    EXPECT_EQ(SceneLook::Current().ambient, day);
    field.DestroyNow();
    EXPECT_EQ(SceneLook::Current().ambient, before);
}

} // namespace
} // namespace kelmor
