#include "assets/LooseBundles.h"
#include "assets/characters/CharacterDef.h"
#include "assets/effects/FXMgr.h"
#include "battle/Battle.h"
#include "battle/CombatTimebase.h"
#include "battle/army/DeathFx.h"
#include "battle/army/HitFx.h"
#include "engine/Geometry.h"
#include "engine/Resources.h"
#include "support/EngineTest.h"

// The effects of hits and deaths in a battle.
namespace kelmor
{
namespace
{

class DeathTest : public EngineTest
{
protected:
    DeathTest()
    {
        SetResourceFolder(SourceFolder("data"));
        UseLooseBundles(GameFolder() + "/bundles");
        FXMgr::Install();
        Battle::Enter();
        CombatTimebase::Instance();
        character.Add<CharacterDef>();
        Frame(0);
    }
    // The duration, including a pause of one second.
    template <class Death>
    static double TimeOf(const Death& death)
    {
        const double start = Clock::Game();
        Run(1);
        CombatTimebase::PauseCombat();
        Run(1);
        CombatTimebase::UnpauseCombat();
        EXPECT_TRUE(Wait("the end", [&] { return death.IsComplete(); }, 20));
        return Clock::Game() - start;
    }
    Object& army = Object::Make("army");
    Object& character = Object::Make("model", &army);
};

TEST_F(DeathTest, ASoldierWithoutAnyOfHisOwnSinks)
{
    const DeathFx death = DeathFx::OfSoldier(character);
    death.Start();
    EXPECT_NEAR(TimeOf(death), 2.5 + 1.5 + 1, 0.05);
    EXPECT_FLOAT_EQ(character.LocalPosition().y, -1.5f);
}

TEST_F(DeathTest, WhoIsStruckGivesWayAndStandsAsBefore)
{
    const Ref<Object> model = CharacterDef::Load("RIG_HC101_Harl", LoadType::Combat);
    ASSERT_TRUE(model);
    army.SetLocalRotation(TurnAbout(kUp, 90));
    model->SetParent(&army, Keep::Nothing);
    const auto isLit = [&] {
        return std::ranges::any_of(model->GetAllBelow<Renderer>(),
                                   [](const Renderer* one) { return one->MainColor() != kWhite; });
    };
    HitFx hit;
    for (int blow = 0; blow < 2; ++blow) { // the second one during the reaction to the first
        hit.Strike(*model, {0, 5, 3}, 1);
        hit.Step(0.05f);
        EXPECT_TRUE(isLit());
        EXPECT_GT(model->Position().z, 0.4f);
        EXPECT_NEAR(model->Position().x, 0, 1e-4f);
        hit.Step(0.05f);
        EXPECT_FALSE(isLit());
    }
    hit.Step(1);
    EXPECT_EQ(model->LocalPosition(), Vec3(0));
    EXPECT_EQ(model->LocalRotation(), kNoTurn);
}

TEST_F(DeathTest, ALeaderDissolvesAndIsWholeAgainAfterwards)
{
    const Ref<Object> model = CharacterDef::Load("RIG_HC101_Harl", LoadType::Combat);
    ASSERT_TRUE(model);
    const auto decay = [&] {
        float most = 0;
        for (const Renderer* renderer : model->GetAllBelow<Renderer>())
            most = std::max(most, renderer->Overrides().Number(MaterialKey("_Decay")));
        return most;
    };
    const DeathFx death = DeathFx::OfCommander(*model);
    death.Start();
    Run(4.75);
    EXPECT_NEAR(decay(), 0.5f, 0.03f);
    Run(1);
    EXPECT_TRUE(death.IsComplete());
    EXPECT_EQ(decay(), 1);
    death.Restore();
    EXPECT_EQ(decay(), 0);
    EXPECT_FALSE(death.IsComplete());
}

TEST_F(DeathTest, EffectsGoOnWhenTheyHaveHiddenTheirModel)
{
    auto& own = Object::Make("grave", &character).Add<DeathPlayFx>();
    own.SetDelayTime(0.5f);
    own.hideCharacterBeforePlayFX = true;
    own.fxList = {{.fxName = "fx_hit_magic", .delayTime = 1}, {.fxName = "fx_hit_steel"}};
    const DeathFx death = DeathFx::OfCommander(character);
    death.Start();
    Run(0.6);
    EXPECT_FALSE(character.IsActive());
    EXPECT_EQ(FXMgr::CountPlaying(), 1u);
    EXPECT_GT(TimeOf(death), 1.5);
    EXPECT_EQ(FXMgr::CountPlaying(), 0u);
}

} // namespace
} // namespace kelmor
