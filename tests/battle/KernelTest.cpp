/*
 * Plays small battles and compares the outcome with figures worked out by hand. A case places
 * fighters, gives orders or launches something, lets time pass with Run or Frame where time
 * matters, and then reads positions, stats or counters. The command queue, the combat clock,
 * energy, configuration and the list of fighters are reached through static calls and not through
 * the case, so each case has to set up what it depends on. Flight callbacks write into locals of
 * the case, which is why a flight must have landed or been dropped before the case returns.
 */
#include "battle/Battlefield.h"
#include "battle/CombatCalculator.h"
#include "battle/Flights.h"
#include "battle/Modes.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/abilities/EnemyBot.h"
#include "collection/abilities/AbilityData.h"
#include "core/GameCore.h"
#include "engine/Numbers.h"
#include "proto/Record.h"
#include "tests/battle/AbilityField.h"

namespace kelmor
{
namespace
{
using namespace proto;

class KernelTest : public AbilityField
{
protected:
    // Battle seconds until the flight ends.
    static float Fly(Flight flight)
    {
        // The callback holds references to these locals, so the flight has to end within the 30 s
        // played below. Steps of 0.001 s leave an error of about a step, hence the 0.002 the
        // callers allow. A flight that never arrives shows as no hits and a negative time.
        const float begin = CombatTimebase::TotalTime();
        float end = -1;
        int hits = 0;
        flight.onArrival = [&] {
            end = CombatTimebase::TotalTime();
            ++hits;
        };
        Flights::Launch(std::move(flight));
        Run(30, 0.001);
        EXPECT_EQ(hits, 1);
        return end - begin;
    }
};

// ---- the queue

TEST_F(KernelTest, NobodyOvertakesInTheQueue)
{
    Fighter& mover = Place(TEAM_FRIEND, 0, 0);
    Fire(mover, &mover, "Hail"); // an active ability: it takes 0.8 s
    // The ability has to be under way before the move is posted, otherwise nothing would hold the
    // move up. ASSERT stops the case here because the rest would mean nothing.
    Frame();
    Frame();
    ASSERT_TRUE(mover.ActiveAbilityInProgress());
    Post::MoveToPoint(mover.ICO_Id, {1.239f, 0, -0.005f});
    Post::HideArmy(mover.ICO_Id, true);
    // Checked at 0.4 s and 0.6 s, on both sides of the half second. Hail lasts 0.8 s, so it is the
    // time limit that lets the queue go on, not the end of the ability.
    Run(0.4);
    EXPECT_FALSE(mover.ICO_IsHidden()) << "he waits behind the move";
    Run(0.2);
    EXPECT_TRUE(mover.ICO_IsHidden()) << "but no longer than half a second";
    // Written and read back, so that the path is seen as a replay would get it. Coordinates are
    // cut to hundredths towards zero: 1.239 becomes 1.23 and not 1.24, -0.005 becomes 0 and not
    // -0.01.
    const auto log = Read<MsgCombatCommandSet>(Write(CommandRunner::GetReplayData()));
    const auto move = std::ranges::find(log.commands, COMBAT_COMMAND_ARMY_MOVE_PATH,
                                        [](const MsgCombatCommand& command) { return command.header->commandId.Get(); });
    ASSERT_NE(move, log.commands.end());
    EXPECT_EQ(FromLog(move->body->Find(CombatCommandBody::cmdArmyMovePath)->path[0]), Vec3(1.23f, 0, 0));
}

TEST_F(KernelTest, EachKindOfCommandIsKnown)
{
    for (int kind = 1; kind <= 33; ++kind) {
        SCOPED_TRACE(kind);
        // Counted before and after, since warnings add up over the loop. The bool compares as 0 or
        // 1, so a retired kind must warn exactly once and a known one not at all, even though the
        // command has a header and no body.
        const auto before = Count(LogKind::Warning);
        CommandRunner::LoadStreamData(
            {.commands = {{.header = CombatCommandHeader{.commandId = static_cast<CombatCommandId>(kind)}}}});
        const bool isUnknown = kind == 1 || kind == 4 || kind == 22 || kind == 33; // retired ones
        EXPECT_EQ(Count(LogKind::Warning) - before, isUnknown);
    }
}

TEST_F(KernelTest, NobodyWaitsForTimesThatAreFarAhead)
{
    Fighter& army = Place(TEAM_FRIEND, 0, 0);
    MsgCombatCommandSet log;
    // Seven commands, with one time out of order, one that is no number and two beyond 200 s. Only
    // 5.5 s are played in all, so the replay can be done by then only if it doesn't sit out the
    // long gaps.
    for (const float time : {1.0f, 2.0f, 1e9f, 3.0f, NAN, 200.0f, 201.0f})
        log.commands.push_back(
            {.header = CombatCommandHeader{.commandId = COMBAT_COMMAND_ARMY_TURTLE, .armyId = army.ICO_Id, .timestamp = time}});
    Battle::Current().isReplay = true;
    CommandRunner::LoadStreamData(log);
    CommandRunner::StartReplay();
    Run(2.5);
    EXPECT_EQ(CommandRunner::CommandCount(), 5) << "all but the one without a time and the last";
    Run(3);
    EXPECT_TRUE(CommandRunner::IsReplayDone());
}

// ---- what flies

TEST_F(KernelTest, AnArcTakesLongerThanAStraightShot)
{
    // The way is 10 and a straight shot takes 1 s; at 45 degrees it is 1 / cos 45 = 1.414 times as
    // long. By the same rule 80 degrees would take 5.8 s and 85 degrees 11.5 s, so equal times
    // show that the angle is limited to 80 or less.
    EXPECT_NEAR(Fly({.to = {10, 0, 0}, .angle = 45}), 1.414f, 0.002f);
    EXPECT_NEAR(Fly({.to = {10, 0, 0}}), 1, 0.002f);
    EXPECT_NEAR(Fly({.to = {10, 0, 0}, .angle = 85}), Fly({.to = {10, 0, 0}, .angle = 80}), 0.002f);
    EXPECT_LT(Fly({}), 0.002f) << "no way at all";
    // Without speed the flight would never end. It has to arrive at once, and Fly also checks that
    // it does so exactly once.
    EXPECT_LT(Fly({.to = {10, 0, 0}, .speed = 0}), 0.002f) << "hits wait for it: it may not stay away";
}

TEST_F(KernelTest, WhoIsFollowedIsHitWhereHeStands)
{
    Fighter& target = Place(TEAM_ENEMY, 2, 0);
    Object& arrow = Object::Make("arrow");
    const Ref<Object> seen = arrow;
    int hits = 0;
    // At speed 4 the arrow needs 3 s of combat time for the 12 it has to go after the target
    // moves. It has flown 1 s before the pause and 2.5 s at the first check, which makes 10 and no
    // hit; at 3.5 s it would be at 14, so it has hit. The 5 s of the pause must add nothing.
    Flights::Launch({.target = target, .speed = 4, .onArrival = [&] { ++hits; }, .body = arrow});
    Run(1);
    target.GetObject().SetLocalPosition({0, 0, 12});
    CombatTimebase::PauseCombat();
    Run(5);
    EXPECT_LT(arrow.Position().z, 4.5f);
    CombatTimebase::UnpauseCombat();
    Run(1.5);
    EXPECT_EQ(hits, 0);
    Run(1);
    EXPECT_EQ(hits, 1);
    // The arrow is destroyed on arrival, so from here on only the Ref may be asked about it, not
    // the plain reference.
    EXPECT_FALSE(seen);
}

TEST_F(KernelTest, NothingOfTheLastFightArrivesInTheNext)
{
    int hits = 0;
    Flights::Launch({.to = {10, 0, 0}, .speed = 10, .onArrival = [&] { ++hits; }});
    // The flight needs 1 s and is dropped before any time passes. The 2 s that follow are twice
    // what it would have needed.
    BattleWork::BeginAll();
    Run(2);
    EXPECT_EQ(hits, 0);
}

TEST_F(KernelTest, WhoIsThrownComesDownOnTheGround)
{
    Object& soldier = Object::Make("soldier");
    const Quat turn = soldier.LocalRotation();
    // A value no landing gives, so that the check after 1 s can tell that he is still in the air.
    Vec3 landed{-1};
    // The direction is brought to length 1 first: 7.07 up and 7.07 forward. With gravity 10 he is
    // in the air for 2 * 7.07 / 10 = 1.41 s and comes down at z = 10. Taken as it stands, (0, 1,
    // 1) would give 2 s and z = 20.
    Flights::Throw({.direction = {0, 1, 1},
                    .speed = 10,
                    .gravity = 10,
                    .turning = {90, 0, 0},
                    .onLanding = [&](const Vec3& where) { landed = where; },
                    .body = soldier});
    Run(1, 0.01);
    EXPECT_NE(soldier.LocalRotation(), turn);
    EXPECT_EQ(landed, Vec3(-1));
    Run(0.5, 0.01);
    EXPECT_NEAR(landed.z, 10, 0.2f);
    // Unlike the arrow, a thrown body stays after landing, at the very place the callback was told
    // and turned as it was before the throw.
    EXPECT_EQ(soldier.Position(), landed);
    EXPECT_EQ(soldier.LocalRotation(), turn);
}

// ---- the clock

TEST_F(KernelTest, TheGameRunsFasterForAbilitiesAndForThePlayer)
{
    GameCore::Instance();
    CombatTimebase::RequestSpeedup(2);
    // The scale glides instead of jumping. After 0.15 s it is about halfway from 1 to 2, and half
    // a second later it has to be exactly 2.
    Run(0.15);
    EXPECT_NEAR(Clock::TimeScale(), 1.5, 0.15);
    Run(0.5);
    EXPECT_EQ(Clock::TimeScale(), 2);
    CombatTimebase::RequestSpeedup(1.5f);
    EXPECT_EQ(Clock::TimeScale(), 2) << "it is faster already";
    CombatTimebase::SpeedupFinish(false);
    Run(0.5);
    EXPECT_EQ(Clock::TimeScale(), 1);

    // The second argument marks the request as the player's. Finishing with false ends only what
    // abilities asked for, so the speed stays until it is finished with true.
    CombatTimebase::RequestSpeedup(2, true);
    Run(0.1);
    CombatTimebase::SpeedupFinish(false);
    Run(1);
    EXPECT_EQ(Clock::TimeScale(), 2) << "the player's own choice";
    CombatTimebase::SpeedupFinish(true);
    Run(1);
    EXPECT_EQ(Clock::TimeScale(), 1);
}

TEST_F(KernelTest, OneAtATimeHasTheClock)
{
    EXPECT_TRUE(CombatTimebase::RequestOwn(7, TEAM_FRIEND));
    EXPECT_FALSE(CombatTimebase::RequestOwn(5, TEAM_ENEMY));
    // The owner may ask again and is still the owner, but requests aren't counted: one release
    // below frees the clock after two of them. A release by somebody else changes nothing.
    EXPECT_TRUE(CombatTimebase::RequestOwn(7, TEAM_FRIEND));
    CombatTimebase::ReleaseOwn(5);
    EXPECT_TRUE(CombatTimebase::IsOwner(7));
    CombatTimebase::ReleaseOwn(7);
    EXPECT_EQ(CombatTimebase::GetOwnerTeam(), TEAM_UNKNOWN);
}

// ---- energy and the queue

TEST_F(KernelTest, FewArmiesEarnMoreAndNobodyAfterTheEnd)
{
    // A single army is few enough for the boost: 0.5 a second for 2 s, and half as much again,
    // makes 1.5.
    Configuration().Load("MaxPlayerEnergy=100\n3ArmyEnergyTickBoost%=50\n", "test");
    EnergyMgr::ResetBoth();
    Place(TEAM_FRIEND, 0, 0); // earns 0.5 a second
    Run(2);
    EXPECT_NEAR(EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy(), 1.5f, 0.01f);
    // The tag ties the payment to what was reserved. Reserving and removing 1 must cost 1 together
    // and not 2, so 0.5 is left.
    const int tag = EnergyMgr::Of(TEAM_FRIEND).Reserve(1);
    EnergyMgr::Of(TEAM_FRIEND).Remove(1, tag);
    EXPECT_NEAR(EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy(), 0.5f, 0.01f) << "paid once";
    CommandRunner::EndCombat();
    Run(2);
    EXPECT_NEAR(EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy(), 0.5f, 0.01f);
}

TEST_F(KernelTest, ASecondTapCostsNothing)
{
    Fighter& hero = Place(TEAM_FRIEND, 0, 0);
    Fighter& other = Place(TEAM_FRIEND, 1, 0);
    // Replaced by one that does nothing, so that the ability stays in the queue and can be tapped
    // again and aborted. It is put back at the end; an ASSERT in between could return early and
    // leave the empty one to later cases.
    const auto fire = std::exchange(AbilityQueue::fire, [](int) {});
    other.SetAbility(AS_Active, "GreatHorn", 1);
    const float before = EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy();
    TriggerCommanderAbility(hero.ICO_Id); // has none
    EXPECT_TRUE(AbilityQueue::IsEmpty());
    TriggerCommanderAbility(other.ICO_Id);
    const float after = EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy();
    EXPECT_LT(after, before);
    TriggerCommanderAbility(other.ICO_Id);
    // No time is played in this case, so no energy comes in and the amounts can be compared
    // exactly. Aborting has to give back the whole price.
    EXPECT_EQ(EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy(), after);
    AbortActiveAbility(other.ICO_Id);
    EXPECT_EQ(EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy(), before);
    EXPECT_TRUE(AbilityQueue::IsEmpty());
    AbilityQueue::fire = fire;
}

// ---- armies and positions

TEST_F(KernelTest, ANewArmyTakesThePlaceFreedLast)
{
    std::vector<Fighter*> fighters;
    for (int row = 0; row < 4; ++row)
        fighters.push_back(&Place(row % 2 ? TEAM_ENEMY : TEAM_FRIEND, row, 0, std::to_string(row)));
    const auto order = [] {
        std::string names;
        for (const ICombatObject* fighter : CombatObjMgr::GetFighters()) names += fighter->ICO_Name();
        return names;
    };
    // Taken before the removals on purpose: whoever is walking through the list must still find
    // four entries, while later calls of GetFighters no longer show the removed ones.
    const auto& asTheyStood = CombatObjMgr::GetFighters();
    CombatObjMgr::Remove(fighters[0]->ICO_Id);
    CombatObjMgr::Remove(fighters[2]->ICO_Id);
    EXPECT_EQ(asTheyStood.size(), 4u) << "somebody walks through them";
    // Places 0 and 2 are free, and 2 was freed last. So "a" takes 2 and "b" takes 0, which reads
    // b1a3.
    Place(TEAM_FRIEND, 0, 1, "a");
    Place(TEAM_FRIEND, 1, 1, "b");
    EXPECT_EQ(order(), "b1a3");
    CombatObjMgr::Swap("b", "3");
    EXPECT_EQ(order(), "31ab");
    // An unknown name must leave the order alone. ClearEnemy then takes out 3 and 1, the odd rows,
    // and "ab" is left.
    CombatObjMgr::Swap("b", "nobody");
    CombatObjMgr::ClearEnemy();
    EXPECT_EQ(order(), "ab");
    fighters[1] = nullptr;
    CombatObjMgr::GetFighters().front()->ICO_SceneObject()->Destroy(); // with its scene
    Run(0.1);
    EXPECT_EQ(order(), "b");
}

TEST_F(KernelTest, AHeroIdIsNeverTwice)
{
    // The team stands above the lowest 24 bits and a running number below: 1 * 16,777,216 + 1,
    // then 2 * 16,777,216 + 2. The number runs on across both teams.
    EXPECT_EQ(CommandRunner::CreateHeroId(TEAM_FRIEND), 16'777'217);
    EXPECT_EQ(CommandRunner::CreateHeroId(TEAM_ENEMY), 33'554'434);
    Fighter& fighter = Place(TEAM_FRIEND, 0, 0);
    // Clearing must not start the count again, or a new hero could get the id of a fighter who was
    // placed before the fight began.
    CommandRunner::Clear(); // the fight begins
    EXPECT_GT(CommandRunner::CreateHeroId(TEAM_FRIEND), fighter.ICO_Id);
}

TEST_F(KernelTest, TheFieldAnswers)
{
    Fighter& me = Place(TEAM_FRIEND, 2, 0);
    // With no enemy on the field "all" holds and "any" doesn't. Callers of either have to expect
    // that.
    EXPECT_TRUE(Battlefield::AreAllTargetsBehind(me));
    EXPECT_FALSE(Battlefield::AnyTargetBehind(me));
    EXPECT_TRUE(Battlefield::EvenWithEnemy(me));
    EXPECT_TRUE(Battlefield::IsFowardMarchClear(me));

    Fighter& foe = Place(TEAM_ENEMY, 2, 0);
    EXPECT_FALSE(Battlefield::AreAllTargetsBehind(me));
    EXPECT_FALSE(Battlefield::EvenWithEnemy(me));
    me.GetObject().SetLocalPosition({0, 0, 0});
    foe.GetObject().SetLocalPosition({0, 0, 6.5f}); // both are 6 wide
    EXPECT_EQ(Battlefield::FindBlocker({0, 0, 0}, {0, 0, 1}, 7, 6), &foe);
    EXPECT_EQ(Battlefield::FindBlocker({0, 0, 0}, {0, 0, 1}, 3, 6), nullptr) << "not so far";
    // Half of each width makes 3 + 3 = 6, so a path 4.5 to the side still touches him.
    EXPECT_EQ(Battlefield::FindBlocker({4.5f, 0, 0}, {0, 0, 1}, 7, 6), &foe) << "by his side";
    EXPECT_EQ(Battlefield::FindBlocker({0, 0, 0}, {0, 0, -1}, 7, 6), nullptr);
    EXPECT_FALSE(Battlefield::IsFowardMarchClear(me));
    foe.GetObject().SetLocalPosition({0, 0, -4});
    EXPECT_TRUE(Battlefield::AreAllTargetsBehind(me));
    EXPECT_TRUE(Battlefield::AnyTargetBehind(me));
    EXPECT_TRUE(Battlefield::EvenWithEnemy(me)) << "on either side";

    EXPECT_TRUE(Battlefield::IsWithinRange({0, 0, 0}, {1, 10, 0}, 0.5f));
    foe.GetObject().SetLocalPosition({1, 0, 0});
    me.GetObject().SetLocalPosition({-1, 0, 0});
    // Both stand 1 away, and foe comes later in the list, so a tie goes to the later one. Neither
    // call filters by team: the radius finds both, though they are enemies.
    EXPECT_EQ(Battlefield::GetClosestTarget(CombatObjMgr::GetFighters(), {0, 0, 0}), &foe) << "the last of equally near ones";
    EXPECT_EQ(Battlefield::GetTargetsInRadius(CombatObjMgr::GetFighters(), {0, 0, 0}, 1).size(), 2u);
}

// ---- numbers

TEST_F(KernelTest, DamageFollowsItsSteps)
{
    struct Case
    {
        const char* what;
        std::map<AbilityBuffStat, float> attacker, target;
        // Shares of the hit are cut to whole numbers: a fifth of 99 is 19.8 and counts as 19.
        // Penetration lessens the shield, not the hit: with 150 against a shield of 100 and 0.3,
        // only 70 of it works, 80 come through and 30 of the shield remain. An unpenetrable 50
        // behind it then takes its full 50, leaving 30.
        FlankBonus flank;
        bool isCritical;
        int damage, shieldLeft;
    };
    const std::map<AbilityBuffStat, float> plain;
    const Case cases[]{
        {"nothing", plain, plain, FLANK_BONUS_NONE, false, 100, 0},
        {"armour 500", plain, {{ABU_PhysDef, 500}}, FLANK_BONUS_NONE, false, 50, 0},
        {"and penetrated", {{ABU_PhysPen, 500}}, {{ABU_PhysDef, 500}}, FLANK_BONUS_NONE, false, 100, 0},
        {"critical", plain, plain, FLANK_BONUS_NONE, true, 200, 0},
        {"from the side", {{ABU_BasicAttackDamage, -1}}, plain, FLANK_BONUS_FLANK, false, 118, 0}, // 99 + 19
        {"a shield", plain, {{ABU_DamageShield, 30}}, FLANK_BONUS_NONE, false, 70, 0},
        {"passed by a third",
         {{ABU_BasicAttackDamage, 50}, {ABU_DamagePenetrate, 0.3f}},
         {{ABU_DamageShield, 100}},
         FLANK_BONUS_NONE,
         false,
         80,
         30},
        {"a firm one behind it",
         {{ABU_BasicAttackDamage, 50}, {ABU_DamagePenetrate, 0.3f}},
         {{ABU_DamageShield, 100}, {ABU_DamageShieldUnpenetrate, 50}},
         FLANK_BONUS_NONE,
         false,
         30,
         30},
        {"without end", {{ABU_DamagePenetrate, 0.3f}}, {{ABU_DamageShield, 1e6f}}, FLANK_BONUS_NONE, false, 0, 999'900},
    };
    Configuration().Load("CombatFlankBonusPercent=20\n", "test");
    const AbilityData& ability = AbilityData::GetAbilityData("Strike");
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        // A new battle for each case, so that no buffs or fighters of the last one count. The buff
        // ids run on from attacker to target.
        Begin();
        Fighter &attacker = Place(TEAM_FRIEND, 0, 0), &target = Place(TEAM_ENEMY, 0, 0);
        int id = 0;
        for (const auto& [stat, value] : one.attacker) attacker.ICO_Stats.RegisterBuff(++id, {}, stat, value);
        for (const auto& [stat, value] : one.target) target.ICO_Stats.RegisterBuff(++id, {}, stat, value);
        const auto damage = CombatCalculator::CalculateDamage({.attacker = attacker,
                                                               .target = target,
                                                               .ability = ability,
                                                               .behavior = *ability.Payloads.front()->Behaviors.front(),
                                                               .critIfAllowed = one.isCritical,
                                                               .flankBonus = one.flank});
        EXPECT_EQ(damage.damage, one.damage);
        EXPECT_EQ(Truncate(target.ICO_Stats.DamageShield()), one.shieldLeft);
    }
}

TEST_F(KernelTest, BuffsOnStatsCountAsTheyShould)
{
    // A copy, so the fighter on the field keeps his own stats.
    ArmyStats stats = Place(TEAM_FRIEND, 0, 0).ICO_Stats; // 10,000 hit points
    const ArmyStats::BuffInfo one{.attackerId = 1, .abilityName = "Horn", .isStackable = false},
        other{.attackerId = 2, .abilityName = "Horn", .isStackable = false};
    // Buffs that don't stack are told apart by attacker and ability. The 30 waits behind the first
    // 10 of the same attacker, while the other attacker's 10 is added: 20. Once buff 1 is gone the
    // 30 takes its place: 40. So a buff without effect must still be kept.
    stats.RegisterBuff(1, one, ABU_PhysPwr, 10);
    stats.RegisterBuff(2, one, ABU_PhysPwr, 30);
    stats.RegisterBuff(3, other, ABU_PhysPwr, 10);
    EXPECT_EQ(stats.PhysicalPower(), 100 + 20);
    stats.RemoveBuff(1);
    EXPECT_EQ(stats.PhysicalPower(), 100 + 40);

    stats.RegisterBuff(4, {}, ABU_BasicAttackCycleTime, 0.1f);
    stats.RegisterBuff(5, {}, ABU_BasicAttackCycleTime, 0.1f);
    EXPECT_FLOAT_EQ(stats.BasicAttackCycleTime(), 0.02f);
    EXPECT_FLOAT_EQ(stats.NotClampBasicAttackCycleTime(), 0.1f);
    stats.RegisterBuff(6, {}, ABU_EnergyGenRate, -3);
    EXPECT_EQ(stats.EnergyGenRate(), 0);

    stats.SetCurrentHp(5000);
    stats.RegisterBuff(7, {}, ABU_MaxHp, 2000);
    EXPECT_EQ(stats.CurrentHp(), 7000) << "it heals as much";
    stats.SetCurrentHp(11500);
    // Losing the buff only cuts to the new maximum. Taking the 2000 off again would leave 9500.
    stats.RemoveBuff(7);
    EXPECT_EQ(stats.CurrentHp(), 10000);
    // The floor is 30 percent of 10,000, so a blow that would kill stops at 3000.
    stats.RegisterBuff(8, {}, ABU_ClampHpPercent, 30);
    stats.SetCurrentHp(0);
    EXPECT_EQ(stats.CurrentHp(), 3000);
    stats.RemoveBuff(8);
    stats.SetCurrentHp(1000);
    stats.RegisterBuff(8, {}, ABU_ClampHpPercent, 30);
    stats.SetCurrentHp(900);
    EXPECT_EQ(stats.CurrentHp(), 1000) << "below its floor an army can't be hurt, but isn't healed either";

    // Static, because the callback captures nothing. It is cleared in case the test runs more than
    // once in a process.
    static std::vector<int> depleted;
    depleted.clear();
    stats.onDepleted = [](int id) { depleted.push_back(id); };
    stats.RegisterBuff(9, {}, ABU_DamageShield, 50);
    stats.RegisterBuff(10, {}, ABU_DamageShield, 30);
    // Shields drain as one sum: 80 - 60 = 20. Buff 9 alone held 50 and would be used up by now,
    // yet no id is reported until the sum is 0, and then both are, in order.
    stats.RemoveDamageShield(60);
    EXPECT_EQ(stats.DamageShield(), 20);
    EXPECT_TRUE(depleted.empty());
    stats.RemoveDamageShield(20);
    EXPECT_THAT(depleted, testing::ElementsAre(9, 10));
}

TEST_F(KernelTest, HealingCountsAsFarAsSomethingWasMissing)
{
    Fighter &healer = Place(TEAM_FRIEND, 0, 0), &friendly = Place(TEAM_FRIEND, 1, 0), &foe = Place(TEAM_ENEMY, 0, 0);
    // He lacks 120 of 10,000, so only 120 of the 500 healed may count.
    friendly.ICO_Stats.SetCurrentHp(9880);
    const auto register_ = [&](Fighter& target, AbilityDamageType type, int amount, int shield) {
        const CombatTransaction transaction{
            .attacker = &healer, .target = &target, .damageType = type, .damage = amount, .damageShield = shield};
        healer.ICO_CombatStats.RegisterGiven(transaction);
        target.ICO_CombatStats.RegisterTaken(transaction);
    };
    register_(friendly, ADT_Heal, 500, 0);
    EXPECT_EQ(healer.ICO_CombatStats.HealTotalGiven, 120);
    // What a shield took counts as damage too, 80 + 20. The same blow on a friend adds nothing to
    // what was given but does count as taken.
    register_(foe, ADT_Physical, 80, 20);
    register_(friendly, ADT_Physical, 80, 20);
    EXPECT_EQ(healer.ICO_CombatStats.DamageTotalGiven(), 100) << "friends don't count";
    EXPECT_EQ(friendly.ICO_CombatStats.DamageTotalTaken(), 100);
    healer.ICO_CombatStats.Reset();
    EXPECT_EQ(healer.ICO_CombatStats.HealTotalGiven, 0);
}

// ---- modes

TEST_F(KernelTest, EachModeHasItsRow)
{
    // Needs the modes to be numbered without gaps. A mode without a row would show by its number,
    // and the count of errors is checked before the unknown mode adds its own.
    for (int mode = BATTLE_MODE_CAMPAIGN; mode <= BATTLE_MODE_RANDOM_CHALLENGE; ++mode)
        EXPECT_EQ(ModeOf(static_cast<BattleMode>(mode)).mode, mode);
    EXPECT_EQ(Count(LogKind::Error), 0);
    EXPECT_EQ(ModeOf(BATTLE_MODE_UNKNOWN).mode, BATTLE_MODE_CAMPAIGN);
    EXPECT_EQ(Count(LogKind::Error), 1);
}

} // namespace
} // namespace kelmor
