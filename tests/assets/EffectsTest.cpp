#include "assets/LooseBundles.h"
#include "assets/effects/FXMgr.h"
#include "engine/Particles.h"
#include "engine/Resources.h"
#include "support/EngineTest.h"

#include <filesystem>

namespace kelmor
{
namespace
{

class EffectsTest : public EngineTest
{
protected:
    EffectsTest()
    {
        SetResourceFolder(SourceFolder("data"));
        UseLooseBundles(GameFolder() + "/bundles");
        FXMgr::Install();
    }
    Object& place = Object::Make("place");
};

TEST_F(EffectsTest, PlaysAnEndedOneAgainOutOfReachOfItsOldHandle)
{
    const EffectHandle first = PlayEffect("fx_hit_steel", place);
    FXInstance* effect = FXMgr::Find(first.Id());
    ASSERT_TRUE(effect);
    Run(1.5);
    EXPECT_FALSE(first.IsPlaying());

    const EffectHandle second = PlayEffect("fx_hit_steel", place);
    EXPECT_EQ(FXMgr::Find(second.Id()), effect);
    EffectHandle(first).Stop();
    EffectHandle(first).End();
    EXPECT_TRUE(second.IsPlaying());
    Run(0.1);
    EXPECT_GT(effect->GetObject().GetBelow<Particles>()->Count(), 0u);
}

TEST_F(EffectsTest, WhatLastsGoesOnUntilItIsEnded)
{
    EffectHandle dome = PlayEffect("fx_buff_shield", place);
    Run(20);
    EXPECT_TRUE(dome.IsPlaying());
    const EffectHandle kept = dome;
    dome.End();
    Run(0.1);
    EXPECT_TRUE(kept.IsPlaying()); // dying out
    Run(1);
    EXPECT_FALSE(kept.IsPlaying());
}

TEST_F(EffectsTest, StandsStillWithTheBattle)
{
    const EffectHandle blow = PlayEffect("fx_hit_steel", place);
    Run(0.1);
    FXMgr::OnPause();
    Run(5);
    EXPECT_TRUE(blow.IsPlaying());
    FXMgr::OnUnpause();
    Run(1.5);
    EXPECT_FALSE(blow.IsPlaying());
}

TEST_F(EffectsTest, EndsWithWhoBearsIt)
{
    const EffectHandle dome = PlayEffect("fx_buff_shield", place);
    place.Destroy();
    Run(0.1);
    EXPECT_FALSE(dome.IsPlaying());
    EXPECT_EQ(FXMgr::CountPlaying(), 0u);
}

// Stopping an effect must not stop a new one that reuses the same instance.
TEST_F(EffectsTest, WhatIsStillToComeIsOnlyForItsOwnPlay)
{
    EffectHandle dome = PlayEffect("fx_buff_shield", place);
    FXInstance* effect = FXMgr::Find(dome.Id());
    effect->Show(0.3f);
    effect->KillSelf(0.5f);
    dome.Stop();
    const EffectHandle next = PlayEffect("fx_buff_shield", place);
    ASSERT_EQ(FXMgr::Find(next.Id()), effect);
    effect->Hide();
    Run(1);
    EXPECT_TRUE(next.IsPlaying());
    EXPECT_FALSE(effect->GetObject().IsActive());
}

TEST_F(EffectsTest, EndsWhenItsBearerIsHidden)
{
    const EffectHandle dome = PlayEffect("fx_buff_shield", place);
    place.SetActive(false);
    Run(0.1);
    EXPECT_FALSE(dome.IsPlaying());
    place.SetActive(true);
    EXPECT_EQ(place.Children().size(), 0u);
}

TEST_F(EffectsTest, OneTemplateTakesTheColourOfEachKind)
{
    const auto colorOf = [this](const char* name) {
        const FXInstance* effect = FXMgr::Find(PlayEffect(name, place).Id());
        return effect ? effect->GetObject().Child("sparks")->Get<Particles>()->colors.front() : kWhite;
    };
    EXPECT_EQ(colorOf("fx_hit_magic"), Color::Hex(0x4DCCFF));
    EXPECT_EQ(colorOf("fx_hit_true"), Color::Hex(0xB266FF));
}

// All effects of the game show something, and only looping ones don't end.
TEST_F(EffectsTest, AllOfThemPlayAndEnd)
{
    for (const auto& file : std::filesystem::directory_iterator(GameFolder() + "/bundles/fxs")) {
        const std::string name = file.path().stem();
        const EffectHandle effect = PlayEffect(name, place);
        ASSERT_TRUE(effect.IsPlaying()) << name;
        const bool lasts = FXMgr::Find(effect.Id())->loop;
        Run(5);
        EXPECT_EQ(effect.IsPlaying(), lasts) << name;
        EffectHandle(effect).Stop();
    }
    EXPECT_FALSE(PlayEffect("fx_that_nobody_made", place).IsPlaying());
    EXPECT_EQ(Count(LogKind::Error), 0);
}

} // namespace
} // namespace kelmor
