#include "assets/AnimatorProxy.h"
#include "assets/LooseBundles.h"
#include "assets/characters/CharacterDef.h"
#include "collection/heroes/HeroTables.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

using CastTest = PlayerTest;

// All characters in the sheets have a model with all animations that battles need, and without errors in its data.
TEST_F(CastTest, EverybodyStandsMovesAndFalls)
{
    UseLooseBundles(SourceFolder("data/bundles"));
    std::set<std::string> models;
    for (const HeroDef& def : HeroTables::AllHeroDef()) {
        models.insert(def.model.begin(), def.model.end());
        if (!def.SoldierPrefab.empty()) models.insert(def.SoldierPrefab);
        for (const HeroSkinDef* skin : HeroTables::GetHeroSkinDefList(def.id)) models.insert(skin->prefab);
    }
    EXPECT_GT(models.size(), 25u);
    for (const std::string& name : models) {
        const Ref<Object> model = CharacterDef::Load(name, LoadType::Combat);
        ASSERT_TRUE(model) << name;
        const AnimatorProxy animator(*model);
        for (const auto& [trigger, state] :
             {std::pair{"MoveStart", "Locomotion"}, {"Ability01", "Ability01"}, {"Die", "Die"}}) {
            animator.SetBool("Move", true);
            animator.SetTrigger(trigger);
            Frame();
            EXPECT_TRUE(animator.IsState(state)) << name;
        }
    }
    for (const LogEntry& entry : log) EXPECT_EQ(entry.kind, LogKind::Log) << entry.text;
}

} // namespace
} // namespace kelmor
