#pragma once

#include "SourceFolder.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityManager.h"
#include "battle/abilities/BuffManager.h"
#include "battle/ai/ArmyAI.h"
#include "battle/army/Army.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "engine/Random.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

namespace kelmor
{

// An army that stays in its place and only acts on the test's orders.
class Fighter : public Army
{
    PLAIN_COMPONENT(Fighter)
    std::string profession, race = "Varn", name;
    std::string_view ICO_Profession() const override { return profession; }
    std::string ICO_RaceId() const override { return race; }

    int Hp() const { return ICO_Stats.CurrentHp(); }
    int Lost() const { return ICO_Stats.MaxHp() - Hp(); }
};

// Two sides with a basic attack of 100 points; attack, power and abilities at level 1 are multiples of this.
class AbilityField : public EngineTest
{
protected:
    AbilityField()
    {
        SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
        Configuration().LoadGameConfig();
        Configuration().Load("MaxPlayerEnergy=50\nDefaultAttackSlowdownClamp=0.3\nDefaultAttackSpeedupClamp=3\n", "test");
        Begin();
    }
    ~AbilityField() override { SetSheetSource(nullptr); }

    static void Begin()
    {
        Battle::Enter();
        Random::Seed(5);
        CombatTimebase::Instance();
        EnergyMgr::ResetBoth();
        for (const Team team : {TEAM_FRIEND, TEAM_ENEMY}) EnergyMgr::Of(team).AddEnergy(50);
    }

    // Cells are 8 wide, and the fronts are 12 apart.
    static Fighter& Place(proto::Team team, int row, int column, std::string name = "somebody", bool thinks = false)
    {
        Hero hero{.info = {.id = name}};
        hero.stats.Set(HeroStatsEnum::Health, 10000);
        hero.stats.Set(HeroStatsEnum::BasicAttackDamage, 100.0f);
        hero.stats.Set(HeroStatsEnum::PhysicalPower, 100);
        hero.stats.Set(HeroStatsEnum::MagicalPower, 100);
        hero.stats.Set(HeroStatsEnum::BasicAttackCycleTime, 2.0f);
        hero.stats.Set(HeroStatsEnum::Speed, thinks ? 6.0f : 0);
        hero.stats.Set(HeroStatsEnum::EnergyRate, 0.5f);
        hero.stats.Set(HeroStatsEnum::CriticalBonus, 2.0f);
        hero.statsNoBonus = hero.stats;
        hero.abilities = {{proto::AS_Default, "Strike", 0}};
        Object& object = Object::Make(name);
        auto& fighter = object.Add<Fighter>();
        fighter.CreateArmyFrom(hero, CommandRunner::CreateHeroId(team), team, row, column);
        const float side = team == TEAM_ENEMY ? 1.0f : -1.0f;
        object.SetLocalPosition({static_cast<float>(row - 2) * 8, 0, side * (6 + static_cast<float>(column) * 8)});
        CombatObjMgr::Add(fighter, fighter, thinks ? &object.Add<ArmyAI>() : nullptr);
        return fighter;
    }

    static void Run(double seconds, double frame = 1.0 / 30)
    {
        for (double time = 0; time < seconds - frame / 2; time += frame) Engine::Step(frame);
    }

    // The ability in a slot of its own, at once.
    static void Fire(Fighter& caster, Fighter* target, std::string_view ability, proto::AbilitySlot slot = proto::AS_Active)
    {
        caster.SetAbility(slot, ability, 1);
        caster.CurrentTarget = target;
        Post::FireAbility(caster.ICO_Id, slot);
    }

    using Team = proto::Team;
    static constexpr Team TEAM_FRIEND = proto::TEAM_FRIEND, TEAM_ENEMY = proto::TEAM_ENEMY;
};

} // namespace kelmor
