#include "battle/show/BattleSounds.h"
#include "AbilityField.h"
#include "assets/LooseBundles.h"
#include "assets/ResourceMgr.h"
#include "battle/show/BattleAmbienceMgr.h"
#include "battle/show/TroopMovementSoundMgr.h"
#include "engine/Find.h"
#include "engine/sound/Voices.h"
#include "platform/sound/BackgroundMusicMgr.h"
#include "platform/sound/SoundMgr.h"
#include "platform/sound/SoundService.h"
#include "support/Wave.h"

namespace kelmor
{
namespace
{
using namespace proto;

struct BattleSoundsTest : AbilityField
{
    BattleSoundsTest()
    {
        UseLooseBundles(SourceFolder("data/bundles"));
        ResourceMgr::SetExternalLoader(
            [this](std::string_view, std::string_view name, std::string_view type) -> AssetPtr {
                if (type != "AudioClip") return nullptr;
                played.emplace_back(name);
                return std::make_shared<Asset>(
                    Asset{std::string(name), "AudioClip", ".wav", Wave(1000, std::vector<std::int16_t>(10'000))});
            },
            nullptr);
        StartSounds();
        BackgroundMusicMgr::Initialize();
    }
    ~BattleSoundsTest() override
    {
        SoundPlayer::s_current = nullptr;
        ResourceMgr::SetExternalLoader(nullptr, nullptr);
    }
    static Fighter& Lead(int soldiers, int row)
    {
        Fighter& army = Place(TEAM_FRIEND, row, 0, "HC001"); // infantry
        army.Soldiers.Muster(army, soldiers, "RIG_INF_Footman", "SoldierStrike");
        army.ICO_Stats.RegisterBuff(1, {}, ABU_Speed, 1);
        return army;
    }
    bool Played(std::string_view name) const { return Contains(played, name); }

    std::vector<std::string> played; // for the first time
};

TEST_F(BattleSoundsTest, TheMoreMarchTheMoreIsHeardAndNobodyMeansSilence)
{
    Fighter &few = Lead(6, 0), &many = Lead(20, 2);
    BattleSounds::Enable();
    Run(0.5);
    EXPECT_NE(BackgroundMusicMgr::Instance().CurrentMusic(), "music_battle"); // a moment after the begin
    Run(1.5);
    const auto& march = TroopMovementSoundMgr::Instance();
    EXPECT_EQ(BackgroundMusicMgr::Instance().CurrentMusic(), "music_battle");
    EXPECT_EQ(march.Layers(few.UnitType()), 0);
    EXPECT_TRUE(BattleAmbienceMgr::Instance().Sound().IsPlaying());

    const auto walk = [](const Fighter& army) { Post::MoveToPoint(army.ICO_Id, army.Position() + Vec3(0, 0, 50)); };
    walk(few);
    Run(1);
    EXPECT_EQ(march.Layers(few.UnitType()), 1);
    walk(many);
    Run(1);
    EXPECT_EQ(march.Layers(few.UnitType()), 3);
    EXPECT_EQ(march.Layers(ARCHER), 0);
    Post::MoveStop(many.ICO_Id, many.Position());
    Run(1);
    EXPECT_EQ(march.Layers(few.UnitType()), 1);
    Post::MoveStop(few.ICO_Id, few.Position());
    Run(1);
    EXPECT_EQ(march.Layers(few.UnitType()), 0);

    walk(many);
    Run(1);
    BattleSounds::Disable();
    Run(5);
    EXPECT_EQ(BackgroundMusicMgr::Instance().CurrentMusic(), "music_meadows");
    EXPECT_EQ(Voices::Get().Count(), 1u); // the music alone
}

TEST_F(BattleSoundsTest, AStunIsHeardUntilItEnds)
{
    Fighter& army = Lead(6, 2);
    Run(0.1);
    Post::StunArmy(army.ICO_Id, true);
    Run(3);
    EXPECT_TRUE(Played("fx_infantry_stun_small"));
    const SoundObject& throat = SoundObject::Of(army.GetObject(), "Army");
    EXPECT_TRUE(throat.source->IsPlaying());
    Post::StunArmy(army.ICO_Id, false);
    Run(0.1);
    EXPECT_FALSE(throat.source->IsPlaying());
}

TEST_F(BattleSoundsTest, WhoIsHitGivesASound)
{
    BattleSounds::Enable(true);
    Fighter &attacker = Lead(6, 2), &target = Place(TEAM_ENEMY, 2, 0, "HC001");
    Fire(attacker, &target, "Strike");
    Run(2);
    EXPECT_GT(target.Lost(), 0);
    EXPECT_TRUE(Played("fx_infantry_get_hit_01") || Played("fx_infantry_get_hit_02"));
}

TEST_F(BattleSoundsTest, TheDinFollowsTheNumberOfSoldiers)
{
    EXPECT_EQ(BattleAmbienceMgr::SoundFor(0), "ambience_battle_small");
    EXPECT_EQ(BattleAmbienceMgr::SoundFor(59), "ambience_battle_small");
    EXPECT_EQ(BattleAmbienceMgr::SoundFor(500), "ambience_battle_large");
}

} // namespace
} // namespace kelmor
