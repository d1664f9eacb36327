#include "collection/abilities/AbilityRecords.h"
#include "collection/heroes/HeroMgr.h"
#include "support/MoreSheets.h"
#include "support/PlayerTest.h"

namespace kelmor
{

namespace
{
using testing::HasSubstr;
using testing::Not;

struct AbilityRecordsTest : PlayerTest
{
    AbilityRecordsTest() { Configuration().LoadGameConfig(); }

    static Hero Torge(int level, std::vector<std::int32_t> abilities)
    {
        MemHero hero = NewHero("HC011", 2);
        hero.level = level;
        hero.abilityLevels = std::move(abilities);
        return MakeHero(std::move(hero));
    }
    static void ReadsWell(const std::string& text)
    {
        EXPECT_THAT(text, HasSubstr(" "));
        for (const char* wrong : {"InvalidArgument", "<", "[b]0[/b]", "{", "}"}) EXPECT_THAT(text, Not(HasSubstr(wrong)));
    }
};

TEST_F(AbilityRecordsTest, AnAbilityGrowsUpToItsHerosLevel)
{
    const struct
    {
        int slot, heroLevel, level;
        const char* why; // it can't grow
    } cases[]{
        {1, 21, 20, ""},
        {1, 20, 20, "ERROR/HERO_LEVEL_NOT_HIGH_ENOUGH"},
        {0, 20, 1, "ABILITY_SLOT==0"},
        {0, 99, 99, "ERROR/ABILITY_REACH_MAX_LEVEL"},
        {1, 99, 99, "ERROR/ABILITY_REACH_MAX_LEVEL"},
    };
    for (const auto& one : cases) {
        const Hero hero = Torge(one.heroLevel, {one.level, one.level, 1, -1, -1});
        const auto info = CreatAbilityInfo(hero, one.slot, true);
        ASSERT_TRUE(info);
        EXPECT_EQ(info->unupgradableInfo, one.why) << one.slot << " at level " << one.level;
        EXPECT_EQ(info->upgradable, info->unupgradableInfo.empty());
    }
    const auto horn = CreatAbilityInfo(Torge(21, {1, 20, 1, -1, -1}), 1, true);
    EXPECT_EQ(horn->name, "GreatHorn");
    EXPECT_EQ(horn->cost, HeroTables::GetAbilityLeveling(21)->GetApCost(1));
    EXPECT_GT(horn->energyCost, 0);
    EXPECT_NE(horn->stats2, horn->stats4) << "the next level";
    EXPECT_EQ(CreatAbilityInfo(Torge(21, {1, 20}), 1, false)->stats2, horn->stats4);
    EXPECT_FALSE(CreatAbilityInfo(Torge(21, {}), 9, false));
}

TEST_F(AbilityRecordsTest, WhoeverWaitsForARankReadsWhich)
{
    const auto locked = CreatAbilityInfo(Torge(1, {1, 1, -1, -1, -1}), 2, false);
    EXPECT_TRUE(locked->IsLocked());
    EXPECT_EQ(locked->unlockInfo, "Opens at rank Green");
    EXPECT_EQ(locked->stats1, CreatAbilityInfo(Torge(1, {1, 1, 1}), 2, false)->stats1);
}

TEST_F(AbilityRecordsTest, OfficesAndEggsBringAbilitiesAndPower)
{
    MoreSheets::Use({{"SoloCommanderInfo", ",Id,ItemId,HeroId,Ability,AbilityLevel,Icon,Power\n"
                                           "c,First,A,HC011,Hardened,3,solo,10\nc,Second,B,HC011,LastStand,4,other,20\n"
                                           "c,Third,B,HC001,LastStand,4,,30\n"},
                     {"HeroEgg", ",EggId,Power,Ability\ne,Egg,5;7,PikeDrill\n"}});
    Hero hero = Torge(20, {1, 1});
    const int power = hero.info.power;
    EXPECT_FALSE(CreateSoloCmdAbilityInfo(hero.info));
    EXPECT_FALSE(CreateEggAbilityInfo(hero.info));

    hero.info.commander = CommanderData{.soloCmdId = "Second"};
    hero.info.egg = HeroEggData{.infos = {{.eggId = "Egg", .eggLevel = 5}}, .selectId = "Egg"};
    hero = MakeHero([&] {
        MemHero better = hero.info;
        better.power = 0;
        return better;
    }());
    EXPECT_GT(hero.info.power, power);
    const auto office = CreateSoloCmdAbilityInfo(hero.info);
    EXPECT_EQ(office->name, "LastStand");
    EXPECT_EQ(office->level, 4);
    EXPECT_EQ(CreateEggAbilityInfo(hero.info)->level, 5);
    EXPECT_NE(CreateEggAbilityInfo(hero.info, 1.5f)->stats1, CreateEggAbilityInfo(hero.info)->stats1) << "trust counts";
    EXPECT_EQ(GetHeroPreviewInfo("HC011")->soloCmdIcon, "solo") << "his first";
    const auto inBattle = [&](AbilitySlot slot) { return std::ranges::count(hero.abilities, slot, &HeroAbility::slot); };
    EXPECT_EQ(inBattle(AS_SoloCmd), 1);
    EXPECT_EQ(inBattle(AS_HeroEgg), 1);

    hero.info.commander = CommanderData{.soloCmdId = "Third"};
    EXPECT_FALSE(CreateSoloCmdAbilityInfo(hero.info)) << "somebody else's, and a repeated item";
}

TEST_F(AbilityRecordsTest, EverybodyWhoCanBeCalledReadsWell)
{
    int heroes = 0, growing = 0;
    for (const HeroDef& def : HeroTables::AllHeroDef()) {
        if (!def.inCitadel || def.type == TOWER) continue;
        ++heroes;
        const auto info = GetHeroPreviewInfo(def.id);
        ASSERT_TRUE(info);
        EXPECT_EQ(info->star, def.defaultStarRating);
        EXPECT_EQ(std::ranges::count_if(info->abilities, std::not_fn(&UIHeroAbilityInfo::isAwakeningAbility)), 4) << def.id;
        for (const UIHeroAbilityInfo& ability : info->abilities) {
            EXPECT_EQ(ability.level, ability.isAwakeningAbility() ? 1 : 0);
            ReadsWell(ability.stats1);
            if (ability.stats4 != ability.stats2) ++growing;
            for (const std::string& text : {ability.stats2, ability.stats3, ability.stats4})
                if (!text.empty()) ReadsWell(text); // an ability that the hero doesn't have
        }
        const Hero hero = MakeHero(HeroMgr::GetSummonedHeroInfo(def.id));
        for (const auto& shared : {CreateSynerAbilityInfo(hero), CreateProfessionAbilityInfo(hero)}) {
            ASSERT_TRUE(shared) << def.id;
            ReadsWell(shared->stats1);
        }
    }
    EXPECT_GE(heroes, 12);
    EXPECT_GT(growing, 40) << "the next level is another one";

    const int levels[]{7, 8};
    const auto info = GetHeroPreviewInfo("HC011", 4, levels);
    EXPECT_EQ(info->star, 4);
    EXPECT_EQ(info->abilities[1].level, 8);
    EXPECT_EQ(info->abilities[0].stats1, CreatAbilityInfo(Torge(1, {1, 7}), 1, false)->stats1);
    EXPECT_FALSE(GetHeroPreviewInfo("Nobody"));
}

TEST_F(AbilityRecordsTest, ATroopTellsWhatItRollsAndWhatItsLevelGives)
{
    MoreSheets::Use(
        {{"TroopUpgradeDef", ",Name,LocTagName,Level Buff Ability,GameAbility1Name,GameAbility1Desc,DefaultStarRating\n"
                             "t,Guards,TROOP/GUARDS,Hardened,TROOP/ROLL,ABILITIES/HARDENED_STATS1,2\n"}});
    const auto info = GetTroopPreviewInfo("Guards");
    EXPECT_TRUE(info->useTroop);
    EXPECT_EQ(info->star, 2);
    EXPECT_EQ(info->troopAbilityName, "TROOP/ROLL");
    ReadsWell(info->troopAbility);
    EXPECT_THAT(info->troopLevelAbility, testing::AllOf(HasSubstr("[999999]"), Not(HasSubstr("[CCCCCC]"))));
    EXPECT_FALSE(GetTroopPreviewInfo("Nobody"));
    EXPECT_THAT(GetAbilityStat1LocalWithNoFormat("Hardened", 3), testing::AllOf(Not(IsEmpty()), Not(HasSubstr("[b]"))));
}

} // namespace
} // namespace kelmor
