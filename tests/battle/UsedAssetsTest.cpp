#include "battle/flow/UsedAssets.h"

#include "collection/abilities/AbilityData.h"
#include "support/EngineTest.h"
#include "support/MoreSheets.h"

#include <gmock/gmock.h>

namespace kelmor
{
namespace
{
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class UsedAssetsTest : public EngineTest
{
protected:
    ~UsedAssetsTest() override { SetSheetSource(nullptr); }
};

TEST_F(UsedAssetsTest, HowManyEffectsMayPlayAtOnce)
{
    MoreSheets::Use(
        {{"Abilities", ",Name,FXPack,Behavior Type,Payload1\nx,Rain,Cloud,ABT_Active,Rain\nx,Shot,Cloud,ABT_Ranged,Shot\n"},
         {"AbilityFXPacks", ",Name,Core Cast FX,Cast Sound\nx,Cloud,fx_cast,thunder\n"},
         {"AbilityPayloads", ",Name,Payload Type,Target Shape,Target Type,FX Pack,Behavior1\n"
                             "x,Rain,APT_FireOnce,ATS_Team,ATT_Friend,Drops,Wet\n"
                             "x,Shot,APT_BasicAttack,ATS_Radius,ATT_Enemy,Drops,Wet\n"},
         {"AbilityPayloadFXPacks", ",Name,Projectile,Target FX\nx,Drops,fx_drop,fx_wet\n"},
         {"AbilityBehaviors", ",Name,Behavior Type,Buff Stat,Proc Payload\nx,Wet,APBT_Buff,ABU_Speed,Rain\n"}}); // of itself

    UsedAssets used;
    const AbilityData &rain = AbilityData::GetAbilityData("Rain"), &shot = AbilityData::GetAbilityData("Shot");
    for (int hero = 0; hero < 2; ++hero) used.AddUsedFX(rain, 1, true);
    EXPECT_THAT(used.effects, ElementsAre(Pair("fx_cast", 2), Pair("fx_drop", 2), Pair("fx_wet", 10)));

    UsedAssets soldiers;
    soldiers.AddUsedFX(shot, 12, false);
    EXPECT_THAT(soldiers.effects, ElementsAre(Pair("fx_drop", 12 + 36))) << "and what the buffs of three targets release";

    used.AddUsedSound(rain);
    EXPECT_THAT(used.sounds, ElementsAre("thunder"));
}

TEST_F(UsedAssetsTest, ABundleIsNamedOnce)
{
    MoreSheets::Use({});
    Battle battle;
    for (const char* id : {"HC001", "HC001", "HC003", "nobody"})
        battle.playerHeroes.push_back({.memHero = proto::MemHero{.id = id, .level = 1, .star = 1}});
    UsedAssets used;
    used.GatherUsedAssets(battle);
    EXPECT_THAT(std::set(used.bundles.begin(), used.bundles.end()).size(), used.bundles.size());
    EXPECT_THAT(used.bundles, testing::Not(IsEmpty()));
}

} // namespace
} // namespace kelmor
