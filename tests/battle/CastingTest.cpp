#include "assets/LooseBundles.h"
#include "assets/characters/CharacterDef.h"
#include "assets/effects/FXMgr.h"
#include "battle/Flights.h"
#include "battle/Modes.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/abilities/EnemyBot.h"
#include "engine/Resources.h"
#include "tests/battle/AbilityField.h"
#include "tests/battle/Seen.h"

#include <algorithm>

namespace kelmor
{
namespace
{

struct CastingTest : AbilityField
{
    ~CastingTest() override { AbilityQueue::fire = usual; }
    static float Energy() { return EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy(); }

    decltype(AbilityQueue::fire) usual = AbilityQueue::fire;
    Fighter &first = Place(TEAM_FRIEND, 1, 0), &second = Place(TEAM_FRIEND, 2, 0), &third = Place(TEAM_FRIEND, 3, 0),
            &foe = Place(TEAM_ENEMY, 2, 0), &other = Place(TEAM_ENEMY, 3, 0);
};

TEST_F(CastingTest, WhoFallsWhileHeWaitsGivesHisEnergyBack)
{
    AbilityQueue::fire = [](int) {}; // the first one is still being shown
    for (Fighter* one : {&first, &second}) {
        one->SetAbility(proto::AS_Active, "GreatHorn", 1);
        TriggerCommanderAbility(one->ICO_Id);
    }
    const float kept = Energy();
    Post::Die(second.ICO_Id);
    Run(0.1);
    EXPECT_GE(Energy(), kept + 19);
}

TEST_F(CastingTest, TheBarsComeBackWithThePicture)
{
    const Ref<Camera> camera = MakeFieldCamera();
    Run(1);
    static double s_over;
    s_over = 0;
    Ability::OnPresentation().Add(+[](bool begins) {
        if (!begins) s_over = Clock::Game();
    });
    const auto layers = camera->layers;
    first.SetAbility(proto::AS_Active, "ShieldRing", 1);
    first.CurrentTarget = foe;
    Post::FireAbility(first.ICO_Id, proto::AS_Active);
    double black = 0;
    for (int i = 0; i < 150; ++i) {
        Engine::Step(1.0 / 30);
        if (camera->layers != layers) black = Clock::Game();
    }
    ASSERT_GT(black, 0);
    EXPECT_GE(s_over + 0.1, black);
}

TEST_F(CastingTest, WhatABuffReleasesIsSeen)
{
    const SeenEffects seen;
    UseLooseBundles(GameFolder() + "/bundles");
    Fire(foe, nullptr, "MoltenIron", proto::AS_Passive1);
    Run(0.5);
    foe.ICO_Stats.SetCurrentHp(7000);
    Run(1);
    EXPECT_GT(first.Lost(), 0);
    EXPECT_TRUE(std::ranges::any_of(Object::FindAll<FXInstance>(),
                                    [](const auto* effect) { return effect->GetObject().Name() == "fx_pour"; }));
}

TEST_F(CastingTest, AfterTheFightFlamesHurtNobodyAndGoOut)
{
    Fire(first, &foe, "BurningGround");
    Run(3);
    Fire(second, &foe, "LastBell");
    Run(1); // the bell's blow follows its toll
    const int lost = foe.Lost();
    EXPECT_GT(lost, 0);
    EXPECT_EQ(AbilityManager::Count(), 2);
    CommandRunner::EndCombat();
    Run(7);
    EXPECT_EQ(foe.Lost(), lost);
    EXPECT_EQ(AbilityManager::Count(), 0);
}

TEST_F(CastingTest, ABuffThatWasMissedIsSeenLater)
{
    SeenEffects seen;
    Battle::Current().catchingUp = true;
    Fire(first, &foe, "SpikedBulwark");
    Run(2);
    EXPECT_TRUE(seen.names.empty());
    Battle::Current().catchingUp = false;
    Run(0.1);
    EXPECT_FALSE(seen.names.empty());
}

TEST_F(CastingTest, ACastIsSeenWhereItBelongsOnHisBody)
{
    SeenEffects seen;
    UseLooseBundles(GameFolder() + "/bundles");
    const Ref<Object> body = CharacterDef::Load("RIG_HC101_Harl", LoadType::Combat);
    ASSERT_TRUE(body);
    first.MyCommander->SetBody(*body);
    using Places = std::vector<std::string>;
    for (const auto& [ability, places] :
         {std::pair{"DoorSlam", Places{"ACH_CoreCast"}}, {"ThreeArrows", Places{"ACH_Cast01", "ACH_Cast02"}}}) {
        seen.places.clear();
        Fire(first, &foe, ability);
        Run(0.1);
        EXPECT_EQ(seen.places, places) << ability;
        Run(4);
    }
}

// In a long frame the hero walks, attacks and casts at once; only the last action counts.
TEST_F(CastingTest, ACastIsToldByItsClipHoweverLongTheFrames)
{
    UseLooseBundles(GameFolder() + "/bundles");
    first.MyCommander->SetBody(*CharacterDef::Load("RIG_HC101_Runa", LoadType::Combat));
    for (const double frame : {1.0 / 60, 1.0 / 10, 1.0 / 4})
        for (const bool sets : {false, true}) {
            log.clear();
            EnergyMgr::Of(TEAM_FRIEND).AddEnergy(50);
            if (sets)
                first.MyCommander->EnabledMove(5);
            else
                first.MyCommander->StartDefaultAbility(1);
            Fire(first, &foe, "DoorSlam");
            for (double time = 0; time < 3; time += frame) Engine::Step(frame);
            for (const LogEntry& entry : log) EXPECT_THAT(entry.text, testing::Not(testing::HasSubstr("missing"))) << frame;
            EXPECT_TRUE(first.IsIdle());
        }
}

TEST_F(CastingTest, AShieldOnOneselfIsNoHit)
{
    static int s_hits;
    s_hits = 0;
    CombatObjMgr::onNews().Add(+[](const CombatNews& news) {
        if (news.what == CombatNews::AbilityHit) s_hits += news.amount;
    });
    Fire(first, &foe, "SpikedBulwark");
    Run(3);
    EXPECT_EQ(s_hits, 0);
}

TEST_F(CastingTest, WhoIsTakenOffTheFieldCostsNobodyHisFrame)
{
    Fire(second, &foe, "ThreeArrows");
    Run(0.4);
    CombatObjMgr::Remove(other.ICO_Id);
    Run(3);
    EXPECT_GT(foe.Lost(), 0);
    for (const LogEntry& entry : log) EXPECT_NE(entry.kind, LogKind::Exception) << entry.text;
}

TEST_F(CastingTest, AnArrowWhoseTargetIsGoneDoesNotFlyBack)
{
    Object& arrow = Object::Make("arrow");
    Flights::Launch({.from = Vec3(0), .to = Vec3(0, 0, 20), .target = foe, .speed = 10, .onArrival = [] {}, .body = arrow});
    const Ref<Object> seen(arrow);
    float way = 0;
    for (int i = 0; i < 60 && seen; ++i) {
        Run(1.0 / 30);
        if (i == 15) CombatObjMgr::Remove(foe.ICO_Id);
        if (!seen) break;
        EXPECT_GE(glm::length(seen->Position()) + 0.01f, way) << i;
        way = glm::length(seen->Position());
    }
}

TEST_F(CastingTest, AutoBattleWaitsForItsTurn)
{
    Configuration().Load("TriggerActiveAbilityCooldown=3\nMaxPlayerEnergy=5000\n", "test");
    Battle::Current().mode = &ModeOf(proto::BATTLE_MODE_TEN_HERO);
    EnergyMgr::Of(TEAM_FRIEND).AddEnergy(5000);
    static std::vector<int> s_fired;
    s_fired.clear();
    AbilityQueue::fire = [](int army) {
        s_fired.push_back(army);
        Post::FireAbility(army, proto::AS_Active);
    };
    for (Fighter* one : {&first, &second, &third}) {
        one->SetAbility(proto::AS_Active, "GreatHorn", 1);
        one->CurrentTarget = foe;
        one->ActiveAbility().AiHasTarget = true;
    }
    EnemyBot::EnableCombat(TEAM_FRIEND, true);
    EnemyBot::StartCombat();
    Run(30);
    ASSERT_GE(s_fired.size(), 3u);
    EXPECT_EQ(s_fired[1], second.ICO_Id);
    EXPECT_EQ(s_fired[2], third.ICO_Id);
}

} // namespace
} // namespace kelmor
