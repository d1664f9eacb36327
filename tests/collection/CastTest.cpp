#include "assets/AnimatorProxy.h"
#include "assets/LooseBundles.h"
#include "assets/characters/CharacterDef.h"
#include "collection/heroes/HeroTables.h"
#include "engine/Files.h"
#include "support/PlayerTest.h"

#include <filesystem>
#include <regex>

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

// Includes models that other tests don't show, for example those of the weekend sale.
TEST_F(CastTest, EveryModelInTheSheetsExists)
{
    using std::filesystem::recursive_directory_iterator;
    std::set<std::string> models;
    for (const auto& file : recursive_directory_iterator(SourceFolder("data/bundles"))) models.insert(file.path().stem());
    static const std::regex s_model(R"(\bRIG_\w+)");
    for (const auto& file : recursive_directory_iterator(SourceFolder("data/sheets"))) {
        const std::string sheet = file.path().extension() == ".csv" ? ReadFile(file.path()).value_or("") : "";
        for (std::sregex_iterator name(sheet.begin(), sheet.end(), s_model), end; name != end; ++name)
            EXPECT_TRUE(models.contains(name->str())) << name->str() << " in " << file.path();
    }
}

} // namespace
} // namespace kelmor
