#include "collection/abilities/AbilityData.h"
#include "config/Configurations.h"
#include "tests/config/ConfigTest.h"

namespace kelmor
{
namespace
{
using namespace proto;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Stats final : IAbilityStats
{
    float GetStatValue(AbilityBaseStat stat) const override { return stat == ABS_PhysPwr ? 100 : 0; }
    float GetStatValueNoBuffs(AbilityBaseStat stat) const override { return stat == ABS_PhysPwr ? 80 : 0; }
    float BasicAttackCycleTime() const override { return 2; }
    float StarFactor() const override { return 1.2f; }
};

class AbilityDataTest : public ConfigTest
{};

TEST_F(AbilityDataTest, AnAbilityKnowsItsPayloadsAndTheyTheirBehaviors)
{
    UseSheets({{"Abilities", ",Name,LocTagName,Requires Target?,FXPack,Payload1,Payload2,Payload4\n"
                             "h,Shout,abilities/shout,,Loud,,Wide,\n"
                             "h,Whisper,,true,,Wide,Narrow,Wide\n"
                             "h,Shout,other,,,,,\n"
                             "h,,,,,,,\n"
                             "h,,,,,,,\n"
                             "h,Last,,,,,,\n"},
               {"AbilityPayloads", ",Name,Target Shape,Max Targets,Projectile Speed,Deploy Target Loc 1,Deploy Target Loc 2,"
                                   "Deploy Target Loc 3,Deploy Target Loc 4,Behavior1,Behavior2\n"
                                   "p,Wide,ATS_Deploy,,,ADTL_Forward,ADTL_Invalid,ADTL_Forward,ADTL_Left,,Hurt\n"
                                   "p,Narrow,ATS_Single,3,20,,,,,,\n"},
               {"AbilityBehaviors", ",Name,Behavior Type\nb,Hurt,APBT_Damage\n"},
               {"AbilityFXPacks", ",Name,Cast Sound\nf,Loud,bang\nf,Gold,chime\n"}});

    const AbilityData& shout = AbilityData::GetAbilityData("Shout");
    EXPECT_EQ(shout.DisplayName, "ABILITIES/SHOUT");
    EXPECT_FALSE(shout.RequiresTarget) << "an empty cell says no, whatever the start value";
    EXPECT_EQ(shout.FXPack->CastSound, "bang");
    ASSERT_EQ(shout.Payloads.size(), 1u) << "empty cells are passed over";
    EXPECT_THAT(shout.GetDeployLocations(), ElementsAre(ADTL_Forward, ADTL_Left));
    EXPECT_TRUE(shout.Payloads[0]->HasDamageBehavior());
    EXPECT_EQ(shout.Payloads[0]->MaxTargets, 1);

    const AbilityData& whisper = AbilityData::GetAbilityData("Whisper");
    EXPECT_TRUE(whisper.RequiresTarget);
    ASSERT_EQ(whisper.Payloads.size(), 2u) << "the fourth column stands behind a gap";
    EXPECT_EQ(whisper.Payloads[0], shout.Payloads[0]) << "one row for all";
    EXPECT_EQ(AbilityData::GetAbilityData("Last").Name, "Last") << "repeated names don't end the sheet";

    log.clear();
    EXPECT_THAT(AbilityData::GetAbilityData("Song").Payloads, IsEmpty());
    EXPECT_THAT(TakeLog(), ElementsAre("AbilityData: Unable to find ability 'Song'."));

    const AbilityData& golden = AbilityData::GetAbilityData("Shout@Gold");
    EXPECT_EQ(golden.FXPack->CastSound, "chime");
    EXPECT_EQ(golden.Payloads, shout.Payloads);
    EXPECT_EQ(&AbilityData::GetAbilityData("Shout@Gold"), &golden);
}

TEST_F(AbilityDataTest, UnknownKindsBecomeTheOneThatDoesNothing)
{
    UseSheets({{"Abilities", ",Name,Payload1\na,Future,Future\n"},
               {"AbilityPayloads", ",Name,Payload Type,Target Shape,Payload Delivery,Behavior1\np,Future,7,24,-1,Future\n"},
               {"AbilityBehaviors", ",Name,Behavior Type,Buff Trigger,Proc Trigger\nb,Future,99,24,-3\n"}});
    const AbilityDataPayload& payload = AbilityDataPayload::GetAbilityDataPayload("Future");
    EXPECT_EQ(payload.TargetShape, ATS_Invalid);
    EXPECT_EQ(payload.Delivery, APD_Invalid);
    EXPECT_EQ(payload.Type, APT_Invalid);
    const AbilityDataBehavior& behavior = *payload.Behaviors.at(0);
    EXPECT_EQ(behavior.Type, APBT_Invalid);
    EXPECT_EQ(behavior.BuffTrigger, ABTT_Invalid);
    EXPECT_EQ(behavior.ProcTrigger, ABTT_Invalid);
    EXPECT_THAT(TakeLog(), testing::Contains("Unable to create Ability Payload Targeter of type 24 in Future"));
}

TEST_F(AbilityDataTest, NumbersGrowWithLevelStarsAndStats)
{
    UseSheets({{"AbilityBehaviors", ",Name,Behavior Type,Add Value,Affected,Buff Trigger Param,Proc Trigger Param\n"
                                    "b,Level,APBT_Damage,100,,12.5,3\n"
                                    "b,All,APBT_Damage,100,ABAT_All,,\n"
                                    "b,Stars,APBT_Damage,100,ABAT_StarRating,,\n"
                                    "b,Strong,APBT_Damage,0,,,\n"
                                    "b,Calm,APBT_Cleanse,5,,,\n"},
               {"AbilityPayloads", ",Name,Target Radius,Payload Persist Time\np,Fire,2,-1\n"},
               {"AbilityGrowth", ",Connect To Object,Output Stat,Growth Per Level\n"
                                 "g,Level,AGS_AddValue,10\ng,All,AGS_AddValue,10\ng,Stars,AGS_AddValue,10\n"
                                 "g,Fire,AGS_TargetRadius,0.5\ng,Fire,AGS_TargetRadius,0.25\ng,Fire,AGS_PayloadPersistTime,1\n"
                                 "g,,AGS_AddValue,1000\n"},
               {"AbilityStatMods", ",Connect To Object,Output Type,Input Stat,Multiplier\n"
                                   "s,Strong,ASM_BaseDamage,ABS_PhysPwr,0.5\ns,Strong,ASM_BaseDamage,ABS_PhysPwr,0.5\n"
                                   "s,Calm,ASM_BaseDamage,ABS_PhysPwr,1\n"}});
    const Stats stats;
    const auto value = [&](const char* name, const IAbilityStats* of) {
        return AbilityDataBehavior::GetAbilityDataBehavior(name).GetAddValue(5, of);
    };
    EXPECT_EQ(value("Level", &stats), 150);
    EXPECT_EQ(value("All", &stats), 160);
    EXPECT_EQ(value("Stars", &stats), 112);
    EXPECT_EQ(value("Stars", nullptr), 110);
    EXPECT_EQ(value("Strong", &stats), 90) << "buffs count once";
    EXPECT_EQ(value("Calm", &stats), 5) << "neither damage nor buff";
    EXPECT_THROW(value("Strong", nullptr), std::invalid_argument);

    const AbilityDataBehavior& level = AbilityDataBehavior::GetAbilityDataBehavior("Level");
    EXPECT_EQ(level.GetAddValue(5, &stats, 0), 0);
    EXPECT_EQ(level.GetBuffTriggerParamFloat(1), 22.5f);
    Configuration().Load("EnableProcTriggerParamGrowth=false\n", "test");
    EXPECT_EQ(level.GetProcTriggerParam(5), 3);

    const AbilityDataPayload& fire = AbilityDataPayload::GetAbilityDataPayload("Fire");
    EXPECT_EQ(fire.GetTargetRadius(0), 2);
    EXPECT_EQ(fire.GetTargetRadius(3), 4.25f);
    EXPECT_TRUE(fire.IsInfinitePersist()) << "though it grows";
}

} // namespace
} // namespace kelmor
