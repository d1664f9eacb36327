#include "tests/battle/AbilityField.h"

#include "battle/CombatCalculator.h"
#include "battle/abilities/AbilityBots.h"
#include "battle/abilities/AbilityIds.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/abilities/EnemyBot.h"
#include "proto/Record.h"
#include "support/MoreSheets.h"
#include "tests/battle/Seen.h"

#include <cstring>
#include <fstream>
#include <functional>
#include <map>

namespace kelmor
{
namespace
{
using namespace proto;

// Fighters of both sides, with one behind the front row. Each has lost 1000 of 10000 hit points.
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
    static MsgCombatCommandSet Log() { return Read<MsgCombatCommandSet>(Write(CommandRunner::GetReplayData())); }
    static std::vector<bool> Silent(const std::vector<Fighter*>& fighters)
    {
        std::vector<bool> silent;
        for (const Fighter* fighter : fighters) silent.push_back(fighter->ICO_Stats.IsSlienced());
        return silent;
    }
    static std::vector<int> Lost(const std::vector<Fighter*>& fighters)
    {
        std::vector<int> lost;
        for (const Fighter* fighter : fighters) lost.push_back(9000 - fighter->Hp());
        return lost;
    }
};

// The effects that the abilities' texts promise. A basic attack does 100 damage.
TEST_F(AbilitiesTest, EachAbilityDoesWhatItSays)
{
    using testing::Each;
    using testing::ElementsAre;
    const auto everybody = [](const std::vector<Fighter*>& fighters, const std::function<bool(const ArmyStats&)>& has) {
        return std::ranges::all_of(fighters, [&](const Fighter* fighter) { return has(fighter->ICO_Stats); });
    };
    const auto Strike = [](Sides& s, int times) {
        s.caster.CurrentTarget = s.foe;
        for (int i = 0; i < times; ++i) {
            Post::FireAbility(s.caster.ICO_Id, AS_Default);
            Run(i + 1 < times ? 2.6 : 1.6);
        }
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
        {"LanternLight", AS_Active, 1.5f, [&](Sides& s) { EXPECT_EQ(s.right.Hp(), 5110); },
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
             EXPECT_EQ(s.caster.ICO_Stats.DamageShield(), 1065);
             s.foe.CurrentTarget = s.caster;
             Post::FireAbility(s.foe.ICO_Id, AS_Default);
             Run(2);
             EXPECT_EQ(s.caster.ICO_Stats.DamageShield(), 965);
             EXPECT_THAT(Lost(s.enemies), ElementsAre(45, 0, 0, 0, 0));
         }},
        {"BurningGround", AS_Active, 9, [&](Sides& s) { EXPECT_THAT(Lost(s.enemies), ElementsAre(720, 720, 720, 720, 0)); }},
        {"LastBell", AS_Active, 2,
         [&](Sides& s) {
             EXPECT_THAT(Lost(s.enemies), Each(200)) << "the shields are gone before";
             EXPECT_TRUE(everybody(s.enemies, [](const ArmyStats& stats) { return stats.MortalWound() == 50; }));
         },
         [&](Sides& s) {
             Fire(s.foeLeft, nullptr, "LastStand", AS_Passive3);
             s.foeLeft.ICO_Stats.SetCurrentHp(3000);
             Run(0.3);
             s.foeLeft.ICO_Stats.SetCurrentHp(9000);
             Fire(s.foe, nullptr, "ShieldRing");
             Run(3);
         }},
        {"FellingBlow", AS_Active, 1.5f,
         [&](Sides& s) {
             EXPECT_THAT(Lost(s.enemies), ElementsAre(1200, 0, 0, 0, 0));
             EXPECT_EQ(s.foe.ICO_Stats.PhysicalDef(), -153);
         }},
        {"GreatHorn", AS_Active, 2,
         [&](Sides& s) {
             EXPECT_FALSE(s.left.ICO_Stats.IsSlienced());
             EXPECT_TRUE(everybody(s.friends, [](const ArmyStats& stats) { return stats.BasicAttackCycleTime() < 1.7f; }));
         },
         [&](Sides& s) {
             Fire(s.foe, nullptr, "Hush");
             Run(1.6);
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
        {"SteadyGlow", AS_Passive1, 8.5f, [&](Sides& s) { EXPECT_THAT(Lost(s.friends), ElementsAre(-120, 0, 0, 0)); },
         [](Sides& s) { Fire(s.behind, nullptr, "SteadyGlow", AS_Passive2); }},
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
        {"StoneShoulders", AS_Passive1, 0.5f, [&](Sides& s) { EXPECT_EQ(s.left.ICO_Stats.PhysicalDef(), 92); }},
        {"Fortified", AS_Passive1, 0.5f,
         [&](Sides& s) {
             EXPECT_EQ(s.caster.ICO_Stats.PhysicalDef(), 5);
             EXPECT_EQ(s.caster.ICO_Stats.MagicalDef(), 5);
         }},
        {"FirstBlow", AS_Passive1, 0.5f,
         [&](Sides& s) {
             for (const int lost : {150, 250}) {
                 s.caster.CurrentTarget = s.foe;
                 Post::FireAbility(s.caster.ICO_Id, AS_Default);
                 Run(2.2);
                 EXPECT_EQ(Lost(s.enemies).front(), lost);
             }
         }},
        {"FlyingSparks", AS_Passive1, 0.5f, [&](Sides& s) { EXPECT_FLOAT_EQ(s.caster.ICO_Stats.CriticalChance(), 12.2f); }},
        {"ClearVoice", AS_Passive1, 0.5f,
         [&](Sides& s) {
             Fire(s.foe, nullptr, "Hush");
             Run(1.5);
             EXPECT_THAT(Silent(s.friends), ElementsAre(false, true, true, true));
             EXPECT_EQ(s.caster.ICO_Stats.MagicalDef(), 43);
         },
         [](Sides& s) { Fire(s.behind, nullptr, "ClearVoice", AS_Passive2); }},
        {"NoPause", AS_Passive1, 0.5f,
         [&](Sides& s) {
             s.foe.ICO_Stats.SetCurrentHp(1);
             Fire(s.caster, &s.foe, "DoorSlam");
             Run(1.5);
             EXPECT_EQ(s.caster.ICO_Stats.BasicAttackCycleTime(), 2);
             Post::Die(s.foe.ICO_Id);
             Run(0.5);
             EXPECT_EQ(s.caster.ICO_Stats.BasicAttackCycleTime(), 1);
             Run(8);
             EXPECT_EQ(s.caster.ICO_Stats.BasicAttackCycleTime(), 2);
         }},
        {"MarchingBeat", AS_Passive1, 0.5f, [&](Sides& s) { EXPECT_LT(s.right.ICO_Stats.BasicAttackCycleTime(), 1.82f); }},
        {"Hardened", AS_Passive2, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.MaxHp(), 10810); }},
        {"GateWatch", AS_Passive2, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.MaxHp(), 10810); }},
        {"WealdWind", AS_Synergy, 0.5f, [&](Sides& s) { EXPECT_LT(s.right.ICO_Stats.BasicAttackCycleTime(), 1.93f); }},
        {"DelveStone", AS_Synergy, 0.5f,
         [&](Sides& s) {
             EXPECT_EQ(s.right.ICO_Stats.PhysicalDef(), 25);
             EXPECT_EQ(s.right.ICO_Stats.MagicalDef(), 25);
         }},
        {"PassBreath", AS_Synergy, 0.5f, [&](Sides& s) { EXPECT_FLOAT_EQ(s.right.ICO_Stats.EnergyGenRate(), 0.53f); }},
        {"DefenderCraft", AS_Profession, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.PhysicalDef(), 40); }},
        {"SupportiveDefenderCraft", AS_Profession, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.MagicalDef(), 40); }},
        {"MeleeFighterCraft", AS_Profession, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.LifeSteal(), 4); }},
        {"RangedFighterCraft", AS_Profession, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.CriticalChance(), 4); }},
        {"SupporterCraft", AS_Profession, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.MaxHp(), 10400); }},
        {"HeartOfEmber", AS_Awaken, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.CriticalChance(), 25); }},
        {"HeartOfFrost", AS_Awaken, 0.5f,
         [&](Sides& s) {
             EXPECT_EQ(s.caster.ICO_Stats.PhysicalDef(), 75);
             EXPECT_EQ(s.caster.ICO_Stats.MagicalDef(), 75);
         }},
        {"PikeDrill", AS_Troop, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.PhysicalDef(), 11); }},
        {"HammerDrill", AS_Troop, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.MaxHp(), 10110); }},
        {"BoltDrill", AS_Troop, 0.5f, [&](Sides& s) { EXPECT_FLOAT_EQ(s.caster.ICO_Stats.CriticalChance(), 2.1f); }},
        {"LeafDrill", AS_Troop, 0.5f, [&](Sides& s) { EXPECT_LT(s.caster.ICO_Stats.BasicAttackCycleTime(), 1.98f); }},
        {"LanceDrill", AS_Troop, 0.5f, [&](Sides& s) { EXPECT_FLOAT_EQ(s.caster.ICO_Stats.LifeSteal(), 1.1f); }},
        {"LynxDrill", AS_Troop, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.MagicalDef(), 11); }},
        {"Veterans", AS_TroopStar, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.MaxHp(), 10100); }},
        {"Marksmanship", AS_TroopStar, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.CriticalChance(), 1); }},
        {"CampSongs", AS_TroopRamdom, 0.5f, [&](Sides& s) { EXPECT_LT(s.caster.ICO_Stats.BasicAttackCycleTime(), 1.99f); }},
        {"OldScars", AS_TroopRamdom, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.PhysicalDef(), 20); }},
        {"LuckyCoins", AS_TroopRamdom, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.CriticalChance(), 2); }},
        {"VarnOath", AS_TroopSynergy, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.PhysicalDef(), 15); }},
        {"WealdOath", AS_TroopSynergy, 0.5f, [&](Sides& s) { EXPECT_LT(s.caster.ICO_Stats.BasicAttackCycleTime(), 1.97f); }},
        {"DelveOath", AS_TroopSynergy, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.MaxHp(), 10200); }},
        {"PassOath", AS_TroopSynergy, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.LifeSteal(), 2); }},
        {"ThickShell", AS_HeroEgg, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.PhysicalDef(), 24); }},
        {"StillShell", AS_HeroEgg, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.MagicalDef(), 24); }},
        {"HotYolk", AS_HeroEgg, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.BasicAttackDamage(), 104); }},
        {"SharpBeak", AS_HeroEgg, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.CriticalChance(), 4); }},
        {"SoftDown", AS_HeroEgg, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.MaxHp(), 10400); }},
        {"Murmur", AS_Active, 1.5f, [&](Sides& s) { EXPECT_EQ(s.right.Hp(), 5000); },
         [](Sides& s) { s.right.ICO_Stats.SetCurrentHp(4000); }},
        {"FourthBlow", AS_Passive1, 0.5f,
         [&](Sides& s) {
             s.caster.CurrentTarget = s.foe;
             for (const bool isStunned : {false, false, false, true}) {
                 Post::FireAbility(s.caster.ICO_Id, AS_Default);
                 Run(1.6);
                 EXPECT_EQ(s.foe.ICO_Stats.IsStunned(), isStunned);
                 Run(1);
             }
         }},
        {"ThirdToll", AS_Passive1, 0.5f,
         [&](Sides& s) {
             Strike(s, 3);
             EXPECT_EQ(Lost(s.enemies).back(), 177);
         }},
        {"Boilover", AS_Passive1, 0.5f,
         [&](Sides& s) {
             Strike(s, 4);
             EXPECT_EQ(Lost(s.enemies).back(), 200);
         }},
        {"Rimefall", AS_Passive1, 0.5f,
         [&](Sides& s) {
             Strike(s, 4);
             EXPECT_FALSE(s.foeBehind.ICO_Stats.IsStunned());
             Strike(s, 1);
             EXPECT_TRUE(s.foeBehind.ICO_Stats.IsStunned());
         }},
        {"GlassWard", AS_Passive1, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.MagicalDef(), 1500); }},
        {"StoneSkin", AS_Passive1, 0.5f, [&](Sides& s) { EXPECT_EQ(s.caster.ICO_Stats.PhysicalDef(), 1500); }},
        {"Cackle", AS_Active, 1.5f, [&](Sides& s) { EXPECT_THAT(Lost(s.friends), Each(0)); }},
        {"PillarGlow", AS_Default, 0.5f,
         [&](Sides& s) {
             Run(2);
             s.caster.CurrentTarget = s.right; // the lord
             Post::FireAbility(s.caster.ICO_Id, AS_Default);
             Run(1.5);
             EXPECT_THAT(Lost(s.friends), ElementsAre(0, 0, -100, 0));
         }},
        {"PillarWard", AS_Active, 1.5f, [&](Sides& s) { EXPECT_TRUE(s.right.ICO_Stats.IsTurtle()); },
         [&](Sides& s) { s.right.ICO_Stats.SetCurrentHp(500); }},
        {"Sparks", AS_Active, 1.5f, [&](Sides& s) { EXPECT_THAT(Lost(s.enemies), Each(200)); }},
        {"Rain", AS_Active, 1.5f, [&](Sides& s) { EXPECT_THAT(Lost(s.friends), Each(-600)); }},
        {"Hail", AS_Active, 1.5f, [&](Sides& s) { EXPECT_THAT(Lost(s.enemies), Each(400)); }},
        {"Calm", AS_Active, 1.5f,
         [&](Sides& s) {
             EXPECT_THAT(Silent(s.friends), Each(false));
             EXPECT_TRUE(everybody(s.friends, [](const ArmyStats& stats) { return stats.IsImmuneToDebuff(); }));
         },
         [&](Sides& s) {
             Fire(s.foe, nullptr, "Hush");
             Run(1.6);
             EXPECT_THAT(Silent(s.friends), Each(true));
         }},
        {"Hush", AS_Active, 1.5f, [&](Sides& s) { EXPECT_THAT(Silent(s.enemies), Each(true)); }},
        // A siege's towers give theirs time and again.
        {"Siege_Ring", AS_Active, 1.5f, [&](Sides& s) { EXPECT_EQ(s.right.ICO_Stats.DamageShield(), 100); }},
        {"Siege_Rain", AS_Active, 9.5f, [&](Sides& s) { EXPECT_THAT(Lost(s.friends), ElementsAre(0, -220, -220, -220)); }},
        {"Siege_Hail", AS_Active, 9.5f, [&](Sides& s) { EXPECT_THAT(Lost(s.enemies), Each(170)); }},
        {"Siege_Calm", AS_Active, 1.5f,
         [&](Sides& s) { EXPECT_THAT(Silent(s.friends), ElementsAre(true, false, false, false)); },
         [&](Sides& s) {
             Fire(s.foe, nullptr, "Hush");
             Run(1.6);
         }},
        {"Siege_Hush", AS_Active, 1.5f, [&](Sides& s) { EXPECT_THAT(Silent(s.enemies), Each(true)); }},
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
    // None is forgotten; several may do the same. What features bring in sheets of their own they try themselves.
    std::ifstream sheet(SourceFolder("data/sheets/abilities/Abilities.csv"));
    const std::string own{std::istreambuf_iterator(sheet), {}};
    ASSERT_NE(own, "");
    for (const AbilityData& ability : AbilityData::All())
        EXPECT_TRUE(
            ability.BehaviorType <= ABT_Ranged || ability.Name == "FourthArrow" ||
            own.find("," + ability.Name + ",") == std::string::npos ||
            std::ranges::any_of(
                cases, [&](const auto& one) { return AbilityData::GetAbilityData(one.ability).Payloads == ability.Payloads; }))
            << ability.Name << " has no case here; abilities in a sheet file of their own need none";
    EXPECT_EQ(Count(LogKind::Error), 0);
}

TEST_F(AbilitiesTest, EveryFourthShotIsAnotherOne)
{
    Sides s = PlaceAll();
    Fire(s.caster, &s.foe, "FourthArrow", AS_Passive1);
    Run(0.5);
    std::vector<std::string> payloads;
    for (int shot = 1; shot <= 12; ++shot) {
        Post::FireAbility(s.caster.ICO_Id, AS_Default);
        Run(2.2);
    }
    for (const MsgCombatCommand& command : Log().commands)
        if (const auto* hit = command.body->Find(CombatCommandBody::cmdArmyTakeDamage))
            payloads.emplace_back(hit->payloadName == "FourthArrowShot" ? "bright" : "plain");
    ASSERT_EQ(payloads.size(), 12u);
    for (std::size_t i = 0; i < 12; ++i) EXPECT_EQ(payloads[i], i % 4 == 3 ? "bright" : "plain") << i + 1;
}

TEST_F(AbilitiesTest, BehaviorsWorkAfterTheLastProjectileHasLanded)
{
    MoreSheets::Use(
        {{"Abilities", ",Name,Behavior Type,Requires Target?,Energy Cost,Payload1\na,Burst,ABT_Active,TRUE,20,Burst\n"},
         {"AbilityPayloads",
          ",Name,Payload Type,Target Shape,Target Type,Radius Target Point,Target Radius,First Target "
          "Mitigation,Payload Delivery,Projectile Speed,FX Pack,Behavior1\n"
          "p,Burst,APT_FireOnce,ATS_Radius,ATT_Enemy,ATP_Enemy,9,TRUE,APD_Projectile,10,Arrow,BurstDamage\n"},
         {"AbilityBehaviors", ",Name,Behavior Type,Damage Type,Add Value\nb,BurstDamage,APBT_Damage,ADT_Physical,100\n"}});
    Configuration().Load("MaxPlayerEnergy=50\n", "test");
    Begin();
    Fighter &caster = Place(TEAM_FRIEND, 2, 0), &left = Place(TEAM_ENEMY, 1, 0), &middle = Place(TEAM_ENEMY, 2, 0),
            &right = Place(TEAM_ENEMY, 3, 0);
    Fire(caster, &middle, "Burst");
    Run(4);

    std::vector<std::string> course;
    std::vector<int> struck;
    for (const MsgCombatCommand& command : Log().commands) {
        course.push_back(EnumName(command.header->commandId.Get()).substr(std::strlen("COMBAT_COMMAND_ARMY_")));
        if (command.header->commandId == COMBAT_COMMAND_ARMY_TAKE_DAMAGE) struck.push_back(command.header->armyId);
    }
    std::erase(course, "VALUE_CHECKER");
    EXPECT_THAT(course, testing::ElementsAre("ABILITY", "REMOVE_ENERGY", "FIRE_PROJECTILE", "FIRE_PROJECTILE",
                                             "FIRE_PROJECTILE", "TAKE_DAMAGE", "TAKE_DAMAGE", "TAKE_DAMAGE"));
    EXPECT_THAT(struck, testing::ElementsAre(middle.ICO_Id, left.ICO_Id, right.ICO_Id)) << "the nearest first";
    EXPECT_EQ(middle.Lost(), 100);
    EXPECT_EQ(AbilityManager::Count(), 0);
}

TEST_F(AbilitiesTest, TimeStandsStillForBuffsWhileTheBattlePauses)
{
    Sides s = PlaceAll();
    Fire(s.caster, &s.foe, "DoorSlam");
    Run(1);
    EXPECT_TRUE(s.foe.ICO_Stats.IsStunned());
    CombatTimebase::PauseCombat();
    Run(2);
    CombatTimebase::UnpauseCombat();
    Run(2.7);
    EXPECT_TRUE(s.foe.ICO_Stats.IsStunned());
    Run(0.6);
    EXPECT_FALSE(s.foe.ICO_Stats.IsStunned());
}

// The next ability in the queue starts, with or without a close-up, and also after an interruption.
TEST_F(AbilitiesTest, TheNextInTheQueueIsToldOnce)
{
    Sides s = PlaceAll();
    static std::vector<int> fired;
    fired.clear();
    const auto fire = std::exchange(AbilityQueue::fire, [](int army) {
        fired.push_back(army);
        Post::FireAbility(army, AS_Active);
    });
    s.caster.SetAbility(AS_Active, "DoorSlam", 1);
    s.left.SetAbility(AS_Active, "ShieldRing", 1); // shown from close by
    s.right.SetAbility(AS_Active, "GreatHorn", 1);
    s.behind.SetAbility(AS_Active, "ThreeArrows", 1); // has no target
    s.caster.CurrentTarget = s.foe;
    EnergyMgr::Of(TEAM_FRIEND).AddEnergy(50);
    for (Fighter* fighter : {&s.caster, &s.left, &s.behind, &s.right}) {
        EnergyMgr::Of(TEAM_FRIEND).AddEnergy(50);
        TriggerCommanderAbility(fighter->ICO_Id);
    }
    EXPECT_EQ(fired.size(), 1u);
    Run(5);
    EXPECT_THAT(fired, testing::ElementsAre(s.caster.ICO_Id, s.left.ICO_Id, s.behind.ICO_Id, s.right.ICO_Id));
    EXPECT_TRUE(AbilityQueue::IsEmpty());
    EXPECT_FALSE(CombatTimebase::CombatPaused());
    EXPECT_EQ(AbilityManager::Count(), 0);
    AbilityQueue::fire = fire;
}

// Otherwise a slow phone would lose fights against the clock.
TEST_F(AbilitiesTest, ArmiesStrikeAsOftenAtALowFrameRate)
{
    const auto strike = [](double frame) {
        Begin();
        Fighter &army = Place(TEAM_FRIEND, 2, 0), &target = Place(TEAM_ENEMY, 2, 0);
        army.CurrentTarget = target;
        Post::FireAbility(army.ICO_Id, AS_Default);
        bool isAsked = true; // the command hasn't run yet
        for (double time = 0; time < 120; time += frame) {
            Engine::Step(frame);
            isAsked = !isAsked && army.IsIdle() && army.DefaultAbility().IsReady();
            if (isAsked) Post::FireAbility(army.ICO_Id, AS_Default);
        }
        return target.Lost();
    };
    const int usual = strike(1.0 / 60);
    EXPECT_NEAR(usual, 6000, 100);
    EXPECT_NEAR(strike(1.0 / 10), usual, 100);
}

TEST_F(AbilitiesTest, SpellsAndTrapsAreCastByNobody)
{
    Sides s = PlaceAll();
    SpellAbilityBot& spells = SpellAbilityBot::Create(-1);
    spells.InitSpell("Spell_Hail", 6);
    spells.Fire();
    Run(0.5);
    EXPECT_THAT(Lost(s.enemies), testing::Each(600)) << "at level 6 a blow is 150";
    EXPECT_EQ(spells.ICO_CombatStats.DamageTotalGiven(), 3000);

    auto& trap = Object::Make("Trap").Add<AbilityBot>();
    trap.StartAbility(); // without an ability
    Run(0.2);
    EXPECT_EQ(CombatTimebase::Owner(), -1);
    const auto spring = [](const char* ability) -> AbilityBot& {
        Object& falling = Object::Make("Trap");
        falling.SetActive(false);
        auto& bot = falling.Add<AbilityBot>();
        bot.abilityName = ability;
        bot.executeDelay = 1;
        falling.SetActive(true);
        bot.StartAbility();
        return bot;
    };
    const AbilityBot& rocks = spring("Hail");
    Run(0.5);
    EXPECT_EQ(CombatTimebase::Owner(), rocks.ICO_Id);
    EXPECT_THAT(Lost(s.enemies), testing::Each(600));
    Run(1);
    EXPECT_THAT(Lost(s.enemies), testing::Each(1000));
    EXPECT_EQ(CombatTimebase::Owner(), -1);
    spring("ShieldRing");
    Run(0.5);
    EXPECT_TRUE(CombatTimebase::CombatPaused()) << "for its close-up";
    Run(1);
    EXPECT_FALSE(CombatTimebase::CombatPaused());
}

TEST_F(AbilitiesTest, WhatOneSeesComesAndGoes)
{
    const SeenEffects effects;
    Sides s = PlaceAll();
    Fire(s.caster, &s.foe, "BurningGround");
    Run(1.5);
    EXPECT_THAT(effects.names, testing::IsSupersetOf({"fx_cast_fire", "fx_ground_fire"}));
    EXPECT_TRUE(Object::Find("Area"));
    Fire(s.left, &s.foe, "DoorSlam");
    Run(1.6);
    EXPECT_EQ(std::ranges::count(effects.names, "fx_buff_stun"), 1);
    Post::FireAbility(s.right.ICO_Id, AS_Default);
    s.right.SetAbility(AS_Default, "Arrow", 0);
    s.right.CurrentTarget = s.foe;
    Run(0.6);
    EXPECT_TRUE(Object::Find("Projectile"));
    Run(7);
    EXPECT_FALSE(Object::Find("Projectile"));
    EXPECT_FALSE(Object::Find("Area"));
    for (const auto& [play, name] : effects.playing)
        EXPECT_FALSE(name == "fx_buff_stun" || name == "fx_ground_fire") << "lasts for ever";
}

TEST_F(AbilitiesTest, WhatComesToNothingLeavesNothing)
{
    Sides s = PlaceAll();
    Fire(s.caster, &s.foe, "LeapingStorm"); // a chain
    Run(0.2);
    EXPECT_EQ(AbilityManager::Count(), 1);
    s.caster.ActiveAbility().Cancel();
    EXPECT_EQ(AbilityManager::Count(), 0);
    EXPECT_FALSE(CombatTimebase::CombatPaused());

    // The target dies and is removed while the arrows are flying.
    EnergyMgr::Of(TEAM_FRIEND).AddEnergy(50);
    Fire(s.caster, &s.foe, "ThreeArrows");
    Run(0.9);
    for (const Fighter* fighter : {&s.foe, &s.foeLeft}) CombatObjMgr::Remove(fighter->ICO_Id);
    Run(3);
    EXPECT_EQ(AbilityManager::Count(), 0);
    EXPECT_EQ(Lost({&s.foeRight}).front(), 300);
}

TEST_F(AbilitiesTest, IdsCountOnForEachArmy)
{
    AbilityIdSet ids(5, 1);
    constexpr int kFirst = static_cast<int>(1u << 31 | 1u << 28 | 1u << 18 | 1u << 16);
    EXPECT_EQ(ids.GetId(2), kFirst);
    EXPECT_EQ(AbilityIdSet::GetTypeFromId(kFirst), 2);
    EXPECT_EQ(ids.GetId(1) & 0xFFFF, 1) << "one count for all kinds";
    EXPECT_EQ(ids.GetId(4), 0);
    EXPECT_EQ(ids.GetIdOfSameType(kFirst), kFirst + 2);

    int last = 0;
    for (int i = 3; i < 65535; ++i) last = ids.GetId(1);
    EXPECT_EQ(last & 0xFFFF, 65534);
    EXPECT_EQ(ids.GetId(1) & 0xFFFF, 0) << "from the start again";
    EXPECT_EQ(AbilityIdSet(4096 + 5, 1).GetId(2), kFirst) << "a large army id keeps its low bits";
}

} // namespace
} // namespace kelmor
