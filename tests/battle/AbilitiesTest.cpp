#include "tests/battle/AbilityField.h"

#include "battle/CombatCalculator.h"

#include <functional>

namespace kelmor
{
namespace
{
using namespace proto;

// A row of each side with somebody behind it. Everybody has lost 1000 of 10000 points.
struct Sides
{
    Fighter &caster, &left, &right, &behind;
    Fighter &foe, &foeLeft, &foeRight, &foeBehind, &foeFar;
    std::vector<Fighter*> friends{&caster, &left, &right, &behind}, enemies{&foe, &foeLeft, &foeRight, &foeBehind, &foeFar};
};

class AbilitiesTest : public AbilityField
{
protected:
    static Sides PlaceAll()
    {
        Sides sides{Place(TEAM_FRIEND, 2, 0), Place(TEAM_FRIEND, 1, 0), Place(TEAM_FRIEND, 3, 0),
                    Place(TEAM_FRIEND, 2, 1), Place(TEAM_ENEMY, 2, 0),  Place(TEAM_ENEMY, 1, 0),
                    Place(TEAM_ENEMY, 3, 0),  Place(TEAM_ENEMY, 2, 1),  Place(TEAM_ENEMY, 4, 0)};
        for (const auto* side : {&sides.friends, &sides.enemies})
            for (Fighter* fighter : *side) fighter->ICO_Stats.SetCurrentHp(9000);
        return sides;
    }
    static std::vector<int> Lost(const std::vector<Fighter*>& fighters)
    {
        std::vector<int> lost;
        for (const Fighter* fighter : fighters) lost.push_back(9000 - fighter->Hp());
        return lost;
    }
};

// What the texts promise: a blow is 100.
TEST_F(AbilitiesTest, EachAbilityDoesWhatItSays)
{
    using testing::Each;
    using testing::ElementsAre;
    const auto everybody = [](const std::vector<Fighter*>& fighters, const std::function<bool(const ArmyStats&)>& has) {
        return std::ranges::all_of(fighters, [&](const Fighter* fighter) { return has(fighter->ICO_Stats); });
    };
    const struct
    {
        const char* ability;
        AbilitySlot slot;
        float seconds;
        std::function<void(Sides&)> check;
        std::function<void(Sides&)> prepare = [](Sides&) {};
    } cases[]{
        {"DoorSlam", AS_Active, 1.5f,
         [&](Sides& s) {
             EXPECT_THAT(Lost(s.enemies), ElementsAre(500, 0, 0, 0, 0));
             EXPECT_TRUE(s.foe.ICO_Stats.IsStunned());
             Run(3);
             EXPECT_FALSE(s.foe.ICO_Stats.IsStunned());
         }},
        {"LanternLight", AS_Active, 1.5f, [&](Sides& s) { EXPECT_EQ(s.right.Hp(), 5200); },
         [](Sides& s) { s.right.ICO_Stats.SetCurrentHp(4000); }},
        {"ThreeArrows", AS_Active, 2.5f, [&](Sides& s) { EXPECT_THAT(Lost(s.enemies), ElementsAre(300, 300, 300, 0, 0)); }},
        {"LanceCharge", AS_Active, 2.5f, [&](Sides& s) { EXPECT_THAT(Lost(s.enemies), ElementsAre(600, 0, 0, 600, 0)); }},
        {"ShieldRing", AS_Active, 3,
         [&](Sides& s) {
             EXPECT_TRUE(everybody(s.friends, [](const ArmyStats& stats) { return stats.DamageShield() == 500; }));
             Run(8);
             EXPECT_TRUE(everybody(s.friends, [](const ArmyStats& stats) { return stats.DamageShield() == 0; }));
         }},
        {"SilentKnives", AS_Active, 1.5f,
         [&](Sides& s) {
             EXPECT_THAT(Lost(s.enemies), ElementsAre(1000, 0, 0, 0, 0));
             EXPECT_TRUE(s.foeBehind.ICO_Stats.IsSlienced());
             EXPECT_FALSE(s.foe.ICO_Stats.IsSlienced());
         },
         [](Sides& s) { s.foeBehind.profession = "Supporter"; }},
        {"SpikedBulwark", AS_Active, 1.5f,
         [&](Sides& s) {
             EXPECT_EQ(s.caster.ICO_Stats.DamageShield(), 1200);
             s.foe.CurrentTarget = s.caster;
             Post::FireAbility(s.foe.ICO_Id, AS_Default);
             Run(2);
             EXPECT_EQ(s.caster.ICO_Stats.DamageShield(), 1100);
             EXPECT_THAT(Lost(s.enemies), ElementsAre(50, 0, 0, 0, 0));
         }},
        {"BurningGround", AS_Active, 9, [&](Sides& s) { EXPECT_THAT(Lost(s.enemies), ElementsAre(720, 720, 720, 720, 0)); }},
        {"LastBell", AS_Active, 2,
         [&](Sides& s) {
             EXPECT_THAT(Lost(s.enemies), Each(200)) << "the shields are gone before";
             EXPECT_TRUE(everybody(s.enemies, [](const ArmyStats& stats) { return stats.MortalWound() == 50; }));
         },
         [&](Sides& s) {
             Fire(s.foe, nullptr, "ShieldRing");
             Run(3);
         }},
        {"FellingBlow", AS_Active, 1.5f,
         [&](Sides& s) {
             EXPECT_THAT(Lost(s.enemies), ElementsAre(1200, 0, 0, 0, 0));
             EXPECT_EQ(CombatCalculator::GetDefense(s.foe, ADT_Physical), 0);
         }},
        {"GreatHorn", AS_Active, 2,
         [&](Sides& s) {
             EXPECT_FALSE(s.left.ICO_Stats.IsSlienced());
             EXPECT_TRUE(everybody(s.friends, [](const ArmyStats& stats) { return stats.BasicAttackCycleTime() < 1.7f; }));
         },
         [&](Sides& s) {
             Fire(s.foe, nullptr, "Hush");
             Run(1.2);
             EXPECT_TRUE(s.left.ICO_Stats.IsSlienced());
         }},
        {"LeapingStorm", AS_Active, 5,
         [&](Sides& s) {
             std::vector<int> lost = Lost(s.enemies);
             EXPECT_EQ(lost.front(), 700);
             std::ranges::sort(lost);
             EXPECT_THAT(lost, ElementsAre(300, 400, 500, 600, 700));
         }},
        {"StandBehindMe", AS_Passive1, 0.5f,
         [&](Sides& s) {
             EXPECT_EQ(s.behind.ICO_Stats.PhysicalDef(), 123);
             EXPECT_EQ(s.left.ICO_Stats.PhysicalDef(), 0);
         }},
        {"SideBySide", AS_Passive1, 0.5f,
         [&](Sides& s) {
             EXPECT_EQ(s.left.ICO_Stats.MagicalDef(), 123);
             EXPECT_EQ(s.right.ICO_Stats.MagicalDef(), 123);
             EXPECT_EQ(s.behind.ICO_Stats.MagicalDef(), 0);
         }},
        {"SteadyGlow", AS_Passive1, 8.5f, [&](Sides& s) { EXPECT_THAT(Lost(s.friends), ElementsAre(0, 0, 0, 0)); }},
        {"LynxHunger", AS_Passive1, 0.5f,
         [&](Sides& s) {
             s.caster.CurrentTarget = s.foe;
             Post::FireAbility(s.caster.ICO_Id, AS_Default);
             Run(1.5);
             EXPECT_EQ(s.caster.Hp(), 9015);
         }},
        {"StormWell", AS_Passive1, 0.5f, [&](Sides& s) { EXPECT_NEAR(s.caster.ICO_Stats.EnergyGenRate(), 0.6275f, 1e-4f); }},
        {"VarnHearth", AS_Synergy, 0.5f,
         [&](Sides& s) {
             EXPECT_EQ(s.left.ICO_Stats.MaxHp(), 10400);
             EXPECT_EQ(s.right.ICO_Stats.MaxHp(), 10000);
         },
         [](Sides& s) { s.right.race = "Pass"; }},
        {"LastStand", AS_Passive3, 0.5f,
         [&](Sides& s) {
             EXPECT_EQ(s.caster.ICO_Stats.DamageShield(), 0);
             s.caster.ICO_Stats.SetCurrentHp(3000);
             Run(0.2);
             EXPECT_EQ(s.caster.ICO_Stats.DamageShield(), 500);
         }},
        {"BannerOfTheTower", AS_TeamCmd, 1,
         [&](Sides& s) {
             EXPECT_EQ(s.left.ICO_Stats.BasicAttackDamage(), 108);
             s.left.GetObject().SetLocalPosition({100, 0, 0});
             Run(1);
             EXPECT_EQ(s.left.ICO_Stats.BasicAttackDamage(), 100) << "too far from it";
             s.left.GetObject().SetLocalPosition({0, 0, 0});
             Run(1);
             EXPECT_EQ(s.left.ICO_Stats.BasicAttackDamage(), 108);
         }},
        {"Thorns", AS_Passive1, 0.5f,
         [&](Sides& s) {
             s.foe.CurrentTarget = s.caster;
             Post::FireAbility(s.foe.ICO_Id, AS_Default);
             Run(1.5);
             EXPECT_THAT(Lost(s.enemies), ElementsAre(50, 0, 0, 0, 0));
         }},
        {"RaskFury", AS_Passive1, 0.5f,
         [&](Sides& s) {
             EXPECT_EQ(s.caster.ICO_Stats.BasicAttackCycleTime(), 2);
             s.caster.ICO_Stats.SetCurrentHp(5000);
             Run(0.2);
             EXPECT_EQ(s.caster.ICO_Stats.BasicAttackCycleTime(), 1);
         }},
        {"DeepRoots", AS_Passive1, 0.5f,
         [&](Sides& s) {
             Fighter& sapling = Place(TEAM_FRIEND, 0, 2, "Sapling");
             Run(0.2);
             s.caster.ICO_Stats.SetCurrentHp(100);
             EXPECT_EQ(s.caster.Hp(), 5000);
             Post::Die(sapling.ICO_Id);
             Run(0.2);
             s.caster.ICO_Stats.SetCurrentHp(100);
             EXPECT_EQ(s.caster.Hp(), 100);
         }},
        {"MoltenIron", AS_Passive1, 0.5f,
         [&](Sides& s) {
             for (const int left : {7400, 4800, 2200, 100}) { // of 10000
                 s.caster.ICO_Stats.SetCurrentHp(left);
                 Run(0.3);
             }
             EXPECT_THAT(Lost(s.enemies), Each(1200)) << "three times";
         },
         [](Sides& s) { s.caster.ICO_Stats.SetCurrentHp(10000); }},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.ability);
        Begin();
        Sides sides = PlaceAll();
        one.prepare(sides);
        Fire(sides.caster, AbilityData::GetAbilityData(one.ability).RequiresTarget ? &sides.foe : nullptr, one.ability,
             one.slot);
        Run(one.seconds);
        one.check(sides);
    }
}

} // namespace
} // namespace kelmor
