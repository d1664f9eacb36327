#include "assets/ResourceMgr.h"
#include "engine/Animator.h"
#include "engine/Template.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/Voices.h"
#include "platform/sound/BackgroundMusicMgr.h"
#include "platform/sound/CityAmbienceMgr.h"
#include "platform/sound/SoundMgr.h"
#include "platform/sound/SoundService.h"
#include "support/EngineTest.h"
#include "support/MoreSheets.h"
#include "support/Wave.h"
#include "ui/SlideShow.h"

#include <cmath>
#include <gmock/gmock.h>
#include <map>

namespace kelmor
{
namespace
{
constexpr int kRate = 8000;

std::string Tone(double seconds, double hz = 500)
{
    std::vector<std::int16_t> samples(static_cast<std::size_t>(seconds * kRate));
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = static_cast<std::int16_t>(12000 * std::sin(6.2831853 * hz * static_cast<double>(i) / kRate));
    return Wave(kRate, samples);
}

class SoundTest : public EngineTest
{
protected:
    SoundTest()
    {
        AudioOutput::Listen();
        MoreSheets::Use({{"SoundInfo", ",Name,Volume,Fadein,Fadeout,PitchVariations,PitchMin,PitchMax\n"
                                       "s,tap,50,,,,,\ns,loud,150,,,,,\ns,none,-5,,,,,\ns,gone,,,,,,\n"
                                       "s,clink_01,,,,,,\ns,clink_02,,,,,,\ns,clink_03,,,,,,\n"
                                       "s,ping_01,,,,3,0.9,1.1\n"
                                       "s,calm,80,1000,1000,,,\ns,storm,80,500,500,,,\ns,wind,80,1000,1000,,,\n"},
                         {"SoundVariations", ",Type,Variations\nv,clink,3\nv,ping,1\nv,lost,2\n"},
                         {"UISound", ",UI Event,Sound\nu,pressed,tap\nu,unheard,\n"}});
        ResourceMgr::SetExternalLoader(
            [this](std::string_view, std::string_view name, std::string_view) -> AssetPtr {
                if (name == "gone") return nullptr;
                read.emplace_back(name);
                const bool isLong = name == "calm" || name == "storm" || name == "wind";
                return std::make_shared<Asset>(Asset{std::string(name), "AudioClip", ".wav", Tone(isLong ? 3 : 0.25)});
            },
            nullptr);
        StartSounds();
        BackgroundMusicMgr::Initialize();
    }
    ~SoundTest() override
    {
        SoundPlayer::s_current = nullptr;
        ResourceMgr::SetExternalLoader(nullptr, nullptr);
        SetSheetSource(nullptr);
        AudioListener::volume = 1;
    }
    static float Loudness()
    {
        float most = 0;
        for (const float sample : AudioOutput::Heard()) most = std::max(most, std::abs(sample));
        return most;
    }
    static float Music() { return BackgroundMusicMgr::Instance().Source().volume; }

    std::vector<std::string> read; // in this order
};

TEST_F(SoundTest, IsHeardAndEndsInTime)
{
    PlayUISound("pressed");
    Run(0.1);
    const float half = Loudness();
    EXPECT_GT(half, 0.05);
    Run(0.25);
    EXPECT_EQ(Voices::Get().Count(), 0u);

    EXPECT_TRUE(SoundMgr::Play("loud")); // more than all counts as all
    Run(0.1);
    EXPECT_NEAR(Loudness(), 2 * half, 0.05 * half);
    EXPECT_EQ(SoundMgr::Get("none")->volume, 0);
}

TEST_F(SoundTest, AVolleyIsAsLoudAsOneShot)
{
    SoundMgr::Play("tap");
    Run(0.1);
    const float one = Loudness();
    Run(0.3);
    for (int i = 0; i < 10; ++i) SoundMgr::Play("tap");
    Run(0.1);
    EXPECT_NEAR(Loudness(), one, 0.05 * one);
}

TEST_F(SoundTest, WhatIsMissingIsToldOnce)
{
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(SoundMgr::Play("nobody"));
        EXPECT_FALSE(SoundMgr::Play("gone"));
        EXPECT_FALSE(SoundMgr::PlayRandom("lost"));
        EXPECT_FALSE(SoundMgr::PlayUISound("unheard"));
    }
    // Its two variants, the type itself, and the name: each once.
    EXPECT_EQ(Count(LogKind::Warning), 4) << log.back().text;
}

TEST_F(SoundTest, EachVariantComesBeforeAnyComesAgain)
{
    for (int i = 0; i < 6; ++i) {
        EXPECT_TRUE(SoundMgr::PlayRandom("clink"));
        if (i == 2) EXPECT_THAT(std::exchange(read, {}), testing::UnorderedElementsAre("clink_01", "clink_02", "clink_03"));
        if (i == 2) SoundMgr::ClearCache(); // so that they are read again
    }
    EXPECT_THAT(read, testing::UnorderedElementsAre("clink_01", "clink_02", "clink_03"));
}

TEST_F(SoundTest, ATemplatePlaysItsSoundOnce)
{
    const AssetPtr text(new Asset{"gate", "GameObject", ".template", "gate\n    [KPlaySound]\n        sound: tap\n"});
    Template::From(text)->Copy();
    Run(0.1);
    EXPECT_THAT(read, testing::ElementsAre("tap"));
    EXPECT_EQ(Voices::Get().Count(), 1u);
}

TEST_F(SoundTest, AClipPlaysASoundPartwayThrough)
{
    const AssetPtr moves(new Asset{"Bell", std::string(kControllerKind), ".controller",
                                   "Bell\n    states\n        Ring\n    clips\n        Ring\n            length: 2\n"
                                   "            events: 0.5 PlaySoundEvent pressed\n"});
    const AssetPtr text(new Asset{"bell", "GameObject", ".template", "bell\n    [AnimEventSoundEvent]\n"});
    Template::From(text)->Copy().Add<Animator>().SetController(AnimatorController::From(moves));
    Run(0.4);
    EXPECT_THAT(read, testing::IsEmpty());
    Run(0.2);
    EXPECT_THAT(read, testing::ElementsAre("tap"));
}

TEST_F(SoundTest, SwitchedOffCountsAsPlayed)
{
    SoundMgr::SetEffects(false, 0);
    EXPECT_TRUE(SoundMgr::Play("tap") && SoundMgr::PlayRandom("clink"));
    Frame();
    EXPECT_EQ(Voices::Get().Count(), 0u);
    PlayMusic("calm"); // has a volume of its own
    Run(2);
    EXPECT_GT(Loudness(), 0.1);
}

TEST_F(SoundTest, MusicFadesOverAndKeepsThePlayersVolume)
{
    BackgroundMusicMgr::SetVolume(0.5f);
    PlayMusic("calm");
    Run(0.5);
    EXPECT_GT(Music(), 0.05);
    EXPECT_LT(Music(), 0.35);
    Run(1);
    EXPECT_FLOAT_EQ(Music(), 0.4f); // 0.5 of the player, 0.8 of the sheet

    PlayMusic("storm");
    Run(0.5);
    EXPECT_LT(Music(), 0.3);
    PlayMusic("calm"); // was asked for last, and hasn't ended yet
    const float faded = Music();
    Run(0.5);
    EXPECT_GT(Music(), faded);
    Run(1);
    EXPECT_EQ(BackgroundMusicMgr::Instance().CurrentMusic(), "calm");
    EXPECT_FLOAT_EQ(Music(), 0.4f);

    PlayMusic("storm");
    Run(0.2);
    EXPECT_TRUE(BackgroundMusicMgr::Play("wind")); // at once, without a following fade
    Run(1);
    EXPECT_FLOAT_EQ(Music(), 0.4f);
    EXPECT_EQ(BackgroundMusicMgr::Instance().CurrentMusic(), "wind");
    EXPECT_TRUE(BackgroundMusicMgr::Crossfade("calm"));

    BackgroundMusicMgr::SetMusicEnabled(false);
    Run(4);
    EXPECT_EQ(Loudness(), 0);
    EXPECT_TRUE(BackgroundMusicMgr::IsPlaying());
}

TEST_F(SoundTest, AmbienceComesBackFromItsFadeOut)
{
    Configuration().Load("AmbienceCityOutdoor=wind", "test");
    const auto volume = [] { return CityAmbienceMgr::Instance().Sound().Volume(); };
    SetAmbience(true);
    Run(1.5);
    EXPECT_FLOAT_EQ(volume(), 0.8f);
    SetAmbience(false);
    Run(0.5);
    EXPECT_NEAR(volume(), 0.4, 0.03);
    SetAmbience(true);
    Run(1.1);
    EXPECT_FLOAT_EQ(volume(), 0.8f);
    SetAmbience(false);
    Run(1.5);
    EXPECT_FALSE(CityAmbienceMgr::IsEnabled());
    EXPECT_EQ(Loudness(), 0);
    SetAmbience(true);
    Run(1.5);
    EXPECT_FLOAT_EQ(volume(), 0.8f);
}

TEST_F(SoundTest, IsFainterFromAfar)
{
    Object& far = Object::Make("Far");
    const auto heard = [&](float distance) {
        far.SetPosition({0, 0, distance});
        SoundObject::Of(far, "Magic").Play("loud");
        Run(0.1);
        const float loudness = Loudness();
        Run(0.3);
        return loudness;
    };
    const float near = heard(10);
    EXPECT_GT(near, 0.1);
    EXPECT_NEAR(heard(60), near / 2, near * 0.05);
    SoundObject::Of(far, "Magic").Play("calm");
    Frame();
    far.DestroyNow(); // nothing sounds on without its object
    Frame();
    EXPECT_EQ(Voices::Get().Count(), 0u);
}

TEST_F(SoundTest, AStoryFadesFromMusicToMusic)
{
    Object& object = Object::Make("story");
    auto& story = object.Add<UILoadingSlideMgr>();
    story.groupMusics = {{.music = "calm"}, {.music = "calm"}, {.music = "storm", .startDelayMillisecond = 500}};
    for (int page = 0; page < 3; ++page) story.groups.emplace_back(Object::Make("page", &object).Add<UILoadingSlideGroup>());
    story.NextGroup();
    Run(0.5);
    const SlideMusic* calm = story.Music();
    ASSERT_NE(calm, nullptr);
    EXPECT_NEAR(calm->Source().volume, 0.4, 0.05);
    Run(0.6);
    story.NextGroup();
    Run(0.1);
    EXPECT_EQ(story.Music(), calm);
    EXPECT_FLOAT_EQ(calm->Source().volume, 0.8f) << "it goes on";
    story.NextGroup();
    Run(0.6);
    EXPECT_NEAR(calm->Source().volume, 0.32, 0.05);
    EXPECT_NEAR(story.Music()->Source().volume, 0.08, 0.05) << "at the same time";
    Run(1);
    EXPECT_EQ(Voices::Get().Count(), 1u);
    story.PreviousGroup();
    Run(0.2);
    story.NextGroup(); // before the fade has ended
    Run(2);
    EXPECT_EQ(Voices::Get().Count(), 1u);
    EXPECT_FLOAT_EQ(story.Music()->Source().volume, 0.8f);
}

} // namespace
} // namespace kelmor
