#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/Frames.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityManager.h"
#include "battle/abilities/BuffManager.h"
#include "battle/army/Army.h"
#include "collection/abilities/AbilityData.h"
#include "collection/abilities/AbilityRecords.h"
#include "collection/heroes/HeroTables.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "engine/Log.h"

using namespace kelmor;

namespace
{
// All heroes that players can own, at a high level.
std::vector<Hero> TheTwelve()
{
    std::vector<Hero> heroes;
    for (const HeroDef& def : HeroTables::AllHeroDef())
        if (def.inCitadel)
            heroes.push_back(
                MakeHero({.id = def.id, .level = 50, .colorRank = 9, .star = 4, .abilityLevels = {50, 50, 50, 50, 50}}));
    return heroes;
}

// Places six armies on each side, each with ten buffs.
void PlaceArmies()
{
    Battle::Enter();
    CombatTimebase::Instance();
    Hero hero;
    hero.stats.Set(HeroStatsEnum::Health, 1000000);
    for (int i = 0; i < 12; ++i) {
        const proto::Team team = i < 6 ? proto::TEAM_FRIEND : proto::TEAM_ENEMY;
        Army& army = Object::Make("army").Add<Army>();
        army.CreateArmyFrom(hero, CommandRunner::CreateHeroId(team), team, i % 6, 0);
        army.GetObject().SetLocalPosition({static_cast<float>(i % 6) * 8, 0, i < 6 ? 0.0f : 1000.0f});
        CombatObjMgr::Add(army, army, nullptr);
        const char* buffs[]{"Hardened", "LastStand",  "FourthArrow", "LynxHunger", "NoPause",
                            "RaskFury", "MoltenIron", "StoneSkin",   "FirstBlow",  "DeepRoots"};
        for (int slot = 0; slot < 10; ++slot) {
            const auto place = static_cast<proto::AbilitySlot>(proto::AS_Passive1 + slot);
            army.SetAbility(place, buffs[slot], 1);
            Post::FireAbility(army.ICO_Id, place);
        }
    }
    Frames(30);
}

// Launches arrows that fly for a minute.
void LaunchPayloads(int count)
{
    static const AbilityDataPayload slow = [] {
        AbilityDataPayload row = AbilityDataPayload::GetAbilityDataPayload("Arrow");
        row.ProjectileSpeed = 1;
        return row;
    }();
    const auto& armies = CombatObjMgr::GetFighters();
    for (int i = 0; i < count; ++i)
        AbilityManager::Activate(AbilityManager::Make({.ability = &AbilityData::GetAbilityData("Arrow"),
                                                       .row = &slow,
                                                       .Owner = *armies[static_cast<std::size_t>(i % 6)],
                                                       .PrimaryTarget = *armies[static_cast<std::size_t>(6 + i % 6)]}));
    Frames(10);
}
} // namespace

int main()
{
    SetLogLevel(4);
    Localisation::AddFolder(SourceFolder("data/texts"));
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Configuration().LoadGameConfig();

    const std::vector<Hero> heroes = TheTwelve();
    const auto [described] = Fastest([&] {
        for (std::size_t i = 0; i < 100; ++i) Use(*CreatAbilityInfo(heroes[i % heroes.size()], static_cast<int>(i % 5), true));
    });
    Show("100 ability records with all their texts", described * 1e3, "ms", AtMost(1));

    Engine::Begin();
    PlaceArmies();
    LaunchPayloads(50);
    Show("buffs", BuffManager::Count(), "");
    Show("payloads on their way", AbilityManager::Count(), "");
    const auto [frame] = Fastest([] {
        AbilityManager::Update();
        BuffManager::Update();
    });
    Show("a frame of theirs", frame * 1e3, "ms", AtMost(0.03));
    return Verdict();
}
