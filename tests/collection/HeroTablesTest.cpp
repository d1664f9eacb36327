#include "collection/heroes/HeroDisplayStats.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "config/Configurations.h"
#include "tests/config/ConfigTest.h"

namespace kelmor
{

namespace
{

using namespace proto;
using testing::ElementsAre;
using testing::HasSubstr;

// The sheets contain a hero with round numbers.
struct HeroTablesTest : ConfigTest
{
    HeroTablesTest() { Use({}); }

    static void Use(const Texts& others, const char* settings = "RuneStatesAffectColorLimit=20\n")
    {
        Texts sheets{
            {"HeroDef", "Tab,Identifier,HeroStats,ColorPromotion,DefaultStarRating,Race,Specialization,HeroMissionTag,"
                        "Commander Prefab 1,Commander Prefab 2,Commander Prefab 3,In Citadel,GameAbility 1,GameAbility 2\n"
                        "heroes,Ann,AnnStats,Ranks,2,Hill,Physical Dps,siege;support,one,two,three,yes,Roar,\n"
                        "heroes,Legend,AnnStats,Ranks,5,,,,,,,,,\n"
                        "Tower,Arrows,AnnStats,,,,,,,,,no,,\n"},
            {"HeroStatsInfo", "Tab,Stats Name,Type,Growth Name,In Heros,In ColorDef,Serial Number\n"
                              "a,HealthGrowth,Float,,yes,,101\na,Health,Integer,HealthGrowth,y,y,4\n"
                              "a,PhysicalPower,Integer,,y,y,6\na,BasicAttackCycleTime,Float,,y,,17\n"
                              "a,Speed,Float,Nonsense,y,,13\n"},
            {"HeroStatsDef",
             "Tab,Identifier,Health,HealthGrowth,PhysicalPower,BasicAttackCycleTime\na,AnnStats,10,2.5,100,2\n"},
            {"HeroStarInfo", "Tab,Rarity Rank,Token Cost,Unlock Cost,GrowthRateModifier\na,1,10,5,1\na,2,20,,1.5\na,9,1,1,1\n"},
            {"HeroColorDef", "Tab,Index,Color Rank,Health,PhysicalPower,Ingredient 1 Req\na,Ranks,0,,,\na,Ranks,1,100,,Hat\n"
                             "a,Ranks,2,,50,Coat\na,Ranks,3,,50,\na,Ranks,21,9999,,\n"},
            {"HeroXpInfo", "Tab,Level,Xp To Next Level\nDefault,1,100\nDefault,2,200\nDefault,3,300\n"},
            {"AbilityUnlock", "Tab,Unlock,Color\na,1,1\na,2,3\na,3,6\na,4,9\na,7,9\n"},
            {"RuneStatsDef", "Tab,ID,Step\nStatsDefStar1,PhysicalPower,1\nStatsDefStar1,PhysicalPower_%,1\n"
                             "StatsDefStar1,BasicAttackCycleTime_%,-1\n"},
            {"RuneSetDef",
             "Tab,Rune Set,Serial Number,Set Bonus Require,Set Bonus,Set Qty,IsAbility\na,Fury,1,2,PhysicalPower,7,\n"
             "a,Howl,2,2,Howling,,true\na,Broken,3,0,PhysicalPower,7,\n"},
        };
        for (const auto& [name, lines] : others) sheets[name] = lines;
        UseSheets(sheets);
        Configuration().Load(settings, "test");
    }

    static Rune Carved(int set, std::vector<RuneAttr> attributes, int attach = 3)
    {
        return {.setSerial = set, .star = 1, .attrs = std::move(attributes), .attach = attach};
    }
    static constexpr int kPower = 6, kCycle = 17; // serials
};

TEST_F(HeroTablesTest, IdsMayNameTheOwnerAndTheInstance)
{
    EXPECT_EQ(HeroMgr::MakeHeroId("D", "U", "7"), "D@U#7");
    EXPECT_EQ(HeroMgr::MakeHeroId("D", "", "7"), "D#7");
    struct Case
    {
        const char *id, *def, *user, *instance;
    };
    for (const Case& one : {Case{"D@U#7", "D", "U", "7"},
                            {"D@U", "D", "U", ""},
                            {"D#7", "D", "", "7"},
                            {"D", "D", "", ""},
                            {"@x", "@x", "", ""},
                            {"D@", "D", "", ""},
                            {"D#", "D", "", ""}}) {
        EXPECT_EQ(HeroMgr::GetDefIdFromHeroId(one.id), one.def) << one.id;
        EXPECT_EQ(HeroMgr::GetUserIdFromHeroId(one.id), one.user) << one.id;
        EXPECT_EQ(HeroMgr::GetInstanceIdFromHeroId(one.id), one.instance) << one.id;
    }
    EXPECT_EQ(HeroMgr::GetDef("Ann@somebody#3"), HeroMgr::GetDef("Ann"));
}

TEST_F(HeroTablesTest, DefinitionsSayWhoItIsAndHowHeLooks)
{
    const HeroDef& ann = *HeroMgr::GetDef("Ann");
    EXPECT_THAT(ann.TagTypeList, ElementsAre(SIEGE, SUPPORT));
    EXPECT_TRUE(ann.inCitadel);
    EXPECT_FALSE(HeroMgr::GetDef("Arrows")->inCitadel);
    EXPECT_TRUE(HeroMgr::IsHeroTower("Arrows"));
    EXPECT_FALSE(HeroMgr::IsHeroTower("Ann"));
    EXPECT_THAT(HeroMgr::GetDef("Legend")->TagTypeList, ElementsAre(HERO_TAG_NONE));

    EXPECT_EQ(HeroMgr::GetModel(ann, 3, HeroMgr::kNoSkin), "three");
    EXPECT_EQ(HeroMgr::GetModel(ann, 3, 0), "one"); // a skin's place, but no skin
    log.clear();
    EXPECT_EQ(HeroMgr::GetModel(ann, 6, HeroMgr::kNoSkin), "one");
    EXPECT_EQ(Count(LogKind::Error), 1);
}

TEST_F(HeroTablesTest, WrongRowsAreLeftOutAndTheRestWorks)
{
    Use({{"HeroSkinDef", "Tab,Identifier,HeroId,SkinSlot,Commander Prefab,Ability 1 FXPack\na,Fur,Ann,1,furred,Snow\n"
                         "a,Silk,Ann,1,silken,\na,Wool,Ann,2,woollen,\n"}});
    log.clear();
    HeroMgr::LoadFromDesignSheets();
    EXPECT_EQ(HeroMgr::GetSkinDef("Ann", 1)->prefab, "furred");
    EXPECT_EQ(HeroMgr::GetSkinDef("Ann", 2)->prefab, "woollen");
    EXPECT_EQ(HeroMgr::GetAbility(*HeroMgr::GetDef("Ann"), 1, 1), "Roar@Snow");
    EXPECT_EQ(HeroMgr::GetAbility(*HeroMgr::GetDef("Ann"), 1, 2), "Roar");
    EXPECT_EQ(HeroMgr::GetStarNeed(2), 20);
    EXPECT_EQ(HeroMgr::GetStarNeed(9), 0);
    EXPECT_TRUE(HeroMgr::GetStar(9)) << "for enemies";
    EXPECT_EQ(HeroMgr::GetColorRank("Ranks", 21), nullptr);
    EXPECT_EQ(HeroMgr::GetUnlockAbilityCount(9), 4);
    std::string complaints;
    for (const LogEntry& entry : log)
        if (entry.kind != LogKind::Log) complaints += entry.text + "\n";
    for (const char* named : {"HeroSkinDef", "COLOR_RANK_MAX reached: Index=Ranks, ColorRank=21", "AbilityUnlock",
                              "hero stats info load error :Speed"})
        EXPECT_THAT(complaints, HasSubstr(named));
}

TEST_F(HeroTablesTest, LevelsComeFromAllThatAHeroEverGot)
{
    EXPECT_EQ(HeroMgr::GetTotalXpFromLevel(4), 600);
    EXPECT_EQ(HeroMgr::GetTotalXpFromLevel(5), 0);
    for (const auto& [exp, level] : {std::pair(-1, 0), {0, 1}, {99, 1}, {100, 2}, {300, 3}, {599, 3}, {600, 99}})
        EXPECT_EQ(HeroMgr::GetLevelFromTotalXp(exp), level) << exp;
    EXPECT_EQ(HeroMgr::GetXpCap(2), 299); // one short of the level above the player's

    const Ladder& levels = HeroMgr::Levels();
    EXPECT_EQ(levels.Climb({1, 0}, 250, 3, Ladder::OneShort), (Height{2, 150}));
    EXPECT_EQ(levels.Climb({1, 0}, 9999, 2, Ladder::OneShort), (Height{2, 199}));
    EXPECT_EQ(levels.Climb({1, 0}, 9999, 2, Ladder::Nothing), (Height{2, 0}));
    EXPECT_EQ(levels.Climb({3, 5}, 100, 2, Ladder::OneShort), (Height{3, 5})); // above the highest already
    EXPECT_EQ(levels.Climb({1, 0}, 9999, 99, Ladder::Anything), (Height{4, 0}));
}

TEST_F(HeroTablesTest, StatsGrowByLevelStarsAndRanks)
{
    const auto health = [](int level, int rank, int star) {
        return GetHeroStats("Ann", level, rank, star).Int(HeroStatsEnum::Health);
    };
    EXPECT_EQ(health(1, 0, 1), 13); // 12.5, rounded up
    EXPECT_EQ(health(4, 0, 2), 25); // 10 + 1.5 * 4 * 2.5
    EXPECT_EQ(health(1, 2, 1), 113);
    EXPECT_EQ(GetHeroStats("Ann", 1, 3, 1).Int(HeroStatsEnum::PhysicalPower), 200);

    log.clear();
    EXPECT_EQ(GetHeroStats("Nobody", 1, 1, 1), HeroStatsState());
    EXPECT_EQ(GetHeroStats("Ann", 1, 1, 6), HeroStatsState());
    EXPECT_EQ(health(1, 9, 1), 13); // a rank that doesn't exist: as without any
    EXPECT_EQ(Count(LogKind::Error), 3);
}

TEST_F(HeroTablesTest, RunesAddTheirShareToWhatWasThereBefore)
{
    const auto with = [](std::vector<Rune> runes, int rank = 0) { return GetHeroStats("Ann", 1, rank, 1, runes); };
    const auto power = [&](std::vector<Rune> runes, int rank = 0) {
        return with(std::move(runes), rank).Int(HeroStatsEnum::PhysicalPower);
    };
    const RuneAttr flat{.attrSerial = kPower, .qty = 20}, ten{.attrSerial = kPower, .qty = 10, .isPercent = true},
        hidden{.index = 2, .attrSerial = kPower, .qty = 500};
    EXPECT_EQ(power({Carved(2, {flat, ten, ten})}), 140); // percentages leave out what the rune itself adds
    EXPECT_EQ(power({Carved(2, {flat, hidden}, 1)}), 120);
    EXPECT_EQ(power({Carved(1, {}), Carved(1, {}), Carved(1, {})}), 107); // three make one pair
    EXPECT_EQ(power({Carved(3, {}), Carved(3, {})}), 100);                // a set of none is never complete
    EXPECT_EQ(power({Carved(9, {{.attrSerial = 999, .qty = 5}})}), 100);  // unknown attribute

    const RuneAttr faster{.attrSerial = kCycle, .qty = 20, .isPercent = true};
    EXPECT_NEAR(with({Carved(2, {faster, faster})}).Float(HeroStatsEnum::BasicAttackCycleTime), 4.0 / 3, 1e-5);

    // Ranks above the limit come on top.
    Use({}, "RuneStatesAffectColorLimit=2\n");
    EXPECT_EQ(power({Carved(2, {ten})}, 3), 215); // 150 * 1.1 + 50
    EXPECT_THAT(GetHeroRuneAbilityInfo({.runes = {Carved(2, {}), Carved(2, {}), Carved(1, {}), Carved(1, {})}}),
                ElementsAre(std::pair(2, 1)));
}

TEST_F(HeroTablesTest, PowerIsOneNumberForAll)
{
    EXPECT_EQ(EvaluateHeroPower(PowerOf{}), 240);
    const std::int32_t abilities[]{1, 1, 0, -1};
    EXPECT_EQ(EvaluateHeroPower(PowerOf{.colorRank = 2, .abilitys = abilities}), 500);
    EXPECT_EQ(EvaluateHeroPower(PowerOf{.heroId = "Ann"}), 240);
    EXPECT_EQ(EvaluateHeroPower(PowerOf{.heroId = "Legend"}), 283); // 18% more

    const std::vector<Rune> pair{Carved(1, {{.attrSerial = kPower, .qty = 10}}, 0), Carved(1, {})};
    EXPECT_EQ(EvaluateHeroPower(PowerOf{.runes = pair}), 248); // 10 * 0.03125 * 2 / 48 and 0.02 for the set
    EXPECT_EQ(EvaluateHeroPower(MemHero{.level = 1, .star = 1, .troopPower = 100}), 240); // no troop is a measure yet
    Configuration().Load("TROOP_POWER_PARAM_1=2\nTROOP_POWER_PARAM_2=5\n", "test");       // the strongest: 605
    EXPECT_EQ(EvaluateHeroPower(MemHero{.level = 1, .star = 1, .troopPower = 605}), 288);
}

TEST_F(HeroTablesTest, RatesOfWhoStandsStillAreNothing)
{
    Hero hero{.abilities = {{AS_Active, "Roar", 3}, {AS_Synergy, "Climb", 1}}};
    hero.stats.Set(HeroStatsEnum::BasicAttackDamage, 100.0f);
    hero.stats.Set(HeroStatsEnum::Health, 1000);
    hero.stats.Set(HeroStatsEnum::PhysicalDef, 500);
    const HeroDisplayStats rates(hero);
    EXPECT_EQ(rates.BasicAttackDPS(), 0);
    EXPECT_EQ(rates.EnergyGenPerMin(), 0);
    EXPECT_EQ(rates.TotalPower(), 1500 + 300);
    hero.stats.Set(HeroStatsEnum::BasicAttackCycleTime, 2.0f);
    EXPECT_EQ(rates.TotalPower(), 1500 + 50 * 30 + 300);
}

TEST_F(HeroTablesTest, AHolidayChangesAPeopleOnlyWhileItLasts)
{
    Use({{"HeroRaceInfo", "Tab,Identifier,Local Name,Ability,Ability Level\na,Hill,HILL,Climb,1\n"}});
    const auto holiday = [](HeroRaceInfo& people) { people.LocalName = "FEAST"; };
    HeroMgr::OnRaceAsked.Add(+holiday);
    EXPECT_EQ(HeroMgr::GetHeroRaceInfo("Hill")->LocalName, "FEAST");
    HeroMgr::OnRaceAsked.Remove(+holiday);
    EXPECT_EQ(HeroMgr::GetHeroRaceInfo("Hill")->LocalName, "HILL");
    EXPECT_FALSE(HeroMgr::GetHeroRaceInfo("Sea"));
}

} // namespace
} // namespace kelmor
