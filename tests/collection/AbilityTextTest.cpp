#include "SourceFolder.h"
#include "collection/abilities/AbilityData.h"
#include "collection/abilities/AbilityLocalizationParser.h"
#include "config/Configurations.h"
#include "engine/Localisation.h"
#include "tests/config/ConfigTest.h"

namespace kelmor
{
namespace
{
using namespace proto;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

struct Stats final : IAbilityStats
{
    float GetStatValue(AbilityBaseStat) const override { return 100; }
    float GetStatValueNoBuffs(AbilityBaseStat) const override { return 100; }
    float BasicAttackCycleTime() const override { return 2; }
    float StarFactor() const override { return 1; }
};

class AbilityTextTest : public ConfigTest
{
protected:
    AbilityTextTest() { Localisation::AddFolder(SourceFolder("data/texts")); }

    static std::string Say(const std::string& text, int level = 5, const IAbilityStats* stats = nullptr)
    {
        Localisation::Add("English", "TEST/TEXT = " + text);
        return AbilityLocalizationParser::LocalizeAbilityData("TEST/TEXT", level, stats);
    }
};

TEST_F(AbilityTextTest, TellsTheNumbersThatTheBattleUses)
{
    UseSheets({{"Abilities", ",Name,Energy Cost,Cooldown\na,A,20,12.5\n"},
               {"AbilityPayloads", ",Name,Target Radius,Tick Time,Payload Persist Time,Deploy Target Loc 1\n"
                                   "p,P,2,0.5,6,ADTL_Back\np,Bare,,,,\n"},
               {"AbilityBehaviors", ",Name,Behavior Type,Damage Type,Add Value,Buff Stat,Buff Percent Add Value,Buff Duration\n"
                                    "b,X,APBT_Damage,ADT_Physical,100,,,\n"
                                    "b,Fast,APBT_Buff,,,ABU_BasicAttackCycleTime,-20,8\n"
                                    "b,Slow,APBT_DeBuff,,,ABU_BasicAttackCycleTime,25,8\n"
                                    "b,Strong,APBT_Damage,ADT_Magical,50,,,\n"},
               {"AbilityGrowth", ",Connect To Object,Output Stat,Growth Per Level\ng,X,AGS_AddValue,10\n"},
               {"AbilityStatMods", ",Connect To Object,Output Type,Input Stat,Multiplier\n"
                                   "s,Strong,ASM_BaseDamage,ABS_MagPwr,2.125\n"}});
    const Stats stats;
    const struct
    {
        const char *text, *says;
        const IAbilityStats* stats = nullptr;
    } cases[]{
        {"Deals {Behavior!X!Add Value} {Behavior!X!Damage Type} damage", "Deals [FFFF80][b]150[/b][CCCCCC] steel damage"},
        {"{Behavior!X!Add Value} {Behavior!X!Add Value!Next Level}", "[FFFF80][b]150[/b][CCCCCC] [FFFF80][b]160[/b][CCCCCC]"},
        {"{Behavior!X!Add Value!Next Level} {Behavior!X!Add Value}", "[FFFF80][b]160[/b][CCCCCC] [FFFF80][b]160[/b][CCCCCC]"},
        {"{Behavior!X!Add Value!Multiply!3} {Behavior!X!Add Value}", "[FFFF80][b]450[/b][CCCCCC] [FFFF80][b]450[/b][CCCCCC]"},
        {"{Ability!A!Energy Cost} {Ability!A!Cooldown}{}", "20 12.5"},
        {"{Payload!P!Tick Time} {Payload!P!Tick Time Raw} {Payload!P!Target Radius}", "120 0.5 2"},
        {"{Payload!P!Payload Persist Time} {Payload!P!Deploy Target Loc 1}", "[FFFFFF][b]6[/b][CCCCCC] behind"},
        {"{Behavior!Fast!Buff Percent Add Value}%", "[FFFFFF][b]25[/b][CCCCCC]%"},
        {"{Behavior!Slow!Buff Percent Add Value}%", "[FFFFFF][b]20[/b][CCCCCC]%"},
        {"{Behavior!Strong!Add Value}", "[4DCCFF][b]262[/b][CCCCCC]", &stats},
        {"{StatMod!Strong!Output Value} {StatMod!Strong!Input Stat}", "212 [4DCCFF]magical power[CCCCCC]", &stats},
        {"{StatMod!Strong!Input Stat!Index!1}", "InvalidArgument"},
        {"{Behavior!X!Basic Attack DPS}", "[FFFF80][b]50[/b][CCCCCC]", &stats},
        {"{Payload!Bare!Deploy Target Loc 1} {Ability!A} {Ability!A!Smell} {Song!A!Name}, {Behavior!X!Damage Type}",
         "InvalidArgument InvalidArgument InvalidArgument InvalidArgument, steel"},
        // These can't be replaced by a single value.
        {"{Behavior!Strong!Add Value}", ""},
        {"{Behavior!X!Basic Attack DPS}", ""},
        {"100 {Behavior!X!Add Value", ""},
    };
    for (const auto& one : cases) EXPECT_EQ(Say(one.text, 5, one.stats), one.says) << one.text;
    EXPECT_EQ(AbilityLocalizationParser::LocalizeAbilityData("TEST/NONE", 1), "<TEST/NONE>");

    Say("{Behavior!Nobody!Add Value}");
    log.clear();
    EXPECT_EQ(Say("{Behavior!Nobody!Add Value}"), "[FFFFFF][b]0[/b][CCCCCC]");
    EXPECT_THAT(log, IsEmpty()) << "told once";
}

// The texts of the practice game's abilities.
TEST_F(AbilityTextTest, AllAbilitiesReadWell)
{
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Configuration().LoadGameConfig();
    const Stats stats;
    int texts = 0;
    for (const AbilityData& ability : AbilityData::All()) {
        for (const std::string& key : {ability.DisplayName, ability.Description, ability.Detail, ability.Stats1, ability.Stats2,
                                       ability.Stats3, ability.DeployActivateText, ability.DeployDeactivateText}) {
            if (key.empty()) continue;
            for (const int level : {1, 50}) {
                const std::string text = AbilityLocalizationParser::LocalizeAbilityData(key, level, &stats);
                EXPECT_THAT(text, Not(IsEmpty())) << key;
                for (const char* wrong : {"InvalidArgument", "<", "[b]0[/b]", "{", "}"})
                    EXPECT_THAT(text, Not(HasSubstr(wrong))) << key;
                ++texts;
            }
        }
    }
    EXPECT_GT(texts, 200);
    EXPECT_THAT(AbilityLocalizationParser::LocalizeAbilityData("ABILITIES/LASTSTAND_STATS1", 50),
                HasSubstr("Below [FFFFFF][b]30[/b][CCCCCC]% health"))
        << "at every level";
    EXPECT_THAT(TakeLog(), IsEmpty());
}

} // namespace
} // namespace kelmor
