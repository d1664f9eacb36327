#include "tests/battle/AbilityField.h"

#include "battle/abilities/AbilityQueue.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/minds/TowerSM.h"
#include "battle/ai/ways/TargetMgr.h"
#include "battle/ai/ways/TargetSlots.h"
#include "engine/BehaviorTree.h"
#include "proto/Record.h"

namespace kelmor
{
namespace
{
using namespace proto;

class MindsTest : public AbilityField
{
protected:
    // Creates an army whose AI waits for the battle.
    static ArmyAI& Put(Team team, int row, int column, bool isTower = false)
    {
        Fighter& fighter = Place(team, row, column, "somebody", true);
        ArmyAI& mind = *fighter.GetObject().Get<ArmyAI>();
        isTower ? mind.Initialize(std::make_shared<TowerSM>(), fighter) : mind.Initialize("trees/Army AI", fighter);
        mind.EnableWatchdog();
        return mind;
    }
    // The important commands for an army since the last call.
    std::string Orders(const Army& army)
    {
        static const std::map<CombatCommandId, const char*> names{
            {COMBAT_COMMAND_ARMY_DIE, "die "},        {COMBAT_COMMAND_ARMY_VICTORY, "win "},
            {COMBAT_COMMAND_ARMY_STUN, "stun "},      {COMBAT_COMMAND_ARMY_TURTLE, "turtle "},
            {COMBAT_COMMAND_ARMY_MARCH, "march "},    {COMBAT_COMMAND_ARMY_MOVE_TARGET, "follow "},
            {COMBAT_COMMAND_ARMY_MOVE_PATH, "walk "}, {COMBAT_COMMAND_ARMY_ABILITY, "strike "}};
        std::string orders;
        const auto log = Read<MsgCombatCommandSet>(Write(CommandRunner::GetReplayData()));
        for (; m_read < log.commands.size(); ++m_read) {
            const MsgCombatCommand& command = log.commands[m_read];
            const auto known = names.find(command.header->commandId);
            if (command.header->armyId != army.ICO_Id || known == names.end()) continue;
            const auto* ability = command.body->Find(CombatCommandBody::cmdArmyAbility);
            orders += ability && ability->abilitySlot == AS_Active ? "cast " : known->second;
        }
        return orders;
    }
    std::size_t m_read = 0;
};

TEST_F(MindsTest, OnlyDeathBreaksOffAnActiveAbility)
{
    for (const bool dies : {false, true}) {
        Begin();
        m_read = 0;
        ArmyAI& mind = Put(TEAM_FRIEND, 2, 0);
        Put(TEAM_ENEMY, 2, 0);
        Army& caster = *mind.MyArmy;
        caster.SetAbility(AS_Active, "DoorSlam", 1);
        mind.BeginCombat();
        ASSERT_TRUE(Wait("him to come near", [&] { return caster.ActiveAbility().AiHasTarget; }));
        Orders(caster);
        TriggerCommanderAbility(caster.ICO_Id);
        Run(0.2);
        caster.ICO_Stats.RegisterBuff(1, {}, ABU_Stun, 1);
        Run(0.2);
        EXPECT_EQ(Orders(caster), "cast ");
        if (dies) caster.ICO_Stats.SetCurrentHp(0);
        Run(3);
        EXPECT_EQ(Orders(caster), dies ? "die " : "stun ");
        EXPECT_EQ(caster.IsAlive(), !dies);
    }
}

TEST_F(MindsTest, ARefusedAbilityIsForgottenAndPaidBack)
{
    ArmyAI &mind = Put(TEAM_FRIEND, 2, 0), &enemy = Put(TEAM_ENEMY, 2, 0);
    Army& caster = *mind.MyArmy;
    caster.SetAbility(AS_Active, "DoorSlam", 1);
    enemy.GetObject().SetLocalPosition({0, 0, 40});
    mind.BeginCombat();
    Run(0.5);
    const float energy = EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy();
    TriggerCommanderAbility(caster.ICO_Id);
    EXPECT_LT(EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy(), energy);
    Run(0.1);
    EXPECT_GE(EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy(), energy);
    Run(15);
    const std::string orders = Orders(caster);
    EXPECT_EQ(orders.find("cast"), orders.npos);
    EXPECT_NE(orders.find("strike"), orders.npos) << "he goes on";
}

TEST_F(MindsTest, ItEndsOnce)
{
    const auto fell = [](ArmyAI& mind) { mind.MyArmy->ICO_Stats.SetCurrentHp(0); };
    const auto won = [](ArmyAI& mind) { mind.Victory(); };
    const auto left = [](ArmyAI& mind) { mind.Retreat(); };
    const struct
    {
        std::vector<void (*)(ArmyAI&)> what;
        const char* orders;
    } cases[]{{{fell, won, left}, "die "}, {{won, fell}, "die "}, {{won, left}, "win "}, {{left}, "walk "}};
    for (const auto& [what, orders] : cases) {
        Begin();
        m_read = 0;
        ArmyAI& mind = Put(TEAM_FRIEND, 2, 0);
        const Army& army = *mind.MyArmy;
        mind.BeginCombat();
        Run(0.5);
        Orders(army);
        for (const auto happens : what) happens(mind);
        Run(0.1);
        EXPECT_FALSE(mind.IsRunning());
        for (const auto happens : what) happens(mind);
        Run(20);
        EXPECT_EQ(Orders(army), orders);
    }
}

TEST_F(MindsTest, ATowerStrikesAtTheNearestInItsRange)
{
    ArmyAI &mind = Put(TEAM_ENEMY, 2, 0, true), &near = Put(TEAM_FRIEND, 2, 0);
    Put(TEAM_FRIEND, 2, 2);
    Army& tower = *mind.MyArmy;
    near.GetObject().SetLocalPosition({0, 0, 5});
    Run(1);
    EXPECT_FALSE(mind.CurrentTarget) << "before the fight it does nothing";
    mind.BeginCombat();
    Run(1);
    ASSERT_TRUE(mind.CurrentTarget);
    EXPECT_EQ(mind.CurrentTarget->Target, &near);
    EXPECT_EQ(Orders(tower), "strike ");
    near.GetObject().SetLocalPosition({0, 0, -30});
    Run(3);
    EXPECT_FALSE(mind.CurrentTarget);
    Orders(tower);
    mind.Victory();
    tower.ICO_Stats.SetCurrentHp(0);
    Run(1);
    EXPECT_EQ(Orders(tower), "die ");
}

TEST_F(MindsTest, WhoStandsIdleBeginsAnew)
{
    Configuration().Load("AiWatchDogEnabled=true\n", "test");
    ArmyAI& mind = Put(TEAM_FRIEND, 2, 0);
    Put(TEAM_ENEMY, 2, 0);
    const Army& army = *mind.MyArmy;
    mind.BeginCombat();
    Run(0.3);
    mind.GetObject().Get<BehaviorTree>()->Set("Pause", true);
    Run(3.2);
    EXPECT_EQ(Count(LogKind::Warning), 1);
    EXPECT_EQ(Count(LogKind::Error), 0);
    Run(3.2);
    EXPECT_EQ(Count(LogKind::Error), 1);
    Run(5);
    EXPECT_NE(Orders(army).find("strike"), std::string::npos);
}

TEST_F(MindsTest, WhoHasNobodyToAttackGoesToAFriend)
{
    ArmyAI &mind = Put(TEAM_FRIEND, 0, 0), &other = Put(TEAM_FRIEND, 4, 0), &enemy = Put(TEAM_ENEMY, 2, 0);
    enemy.MyArmy->DisableTargeting = true;
    for (ArmyAI* one : {&mind, &other}) one->BeginCombat();
    const float before = glm::distance(mind.Position(), other.Position());
    Run(8);
    EXPECT_NE(Orders(*mind.MyArmy).find("walk"), std::string::npos);
    EXPECT_LT(glm::distance(mind.Position(), other.Position()), before);
}

TEST_F(MindsTest, WanderersClaimPlacesOfTheirOwnAndGiveThemBack)
{
    ArmyAI &mind = Put(TEAM_FRIEND, 0, 0), &other = Put(TEAM_FRIEND, 4, 0), &enemy = Put(TEAM_ENEMY, 2, 0);
    enemy.MyArmy->DisableTargeting = true;
    const auto claimed = [&] {
        int count = 0;
        for (const int slot : TargetSlots::SecondarySlots)
            count += TargetMgr::IsSlotOpen(enemy, slot) && !TargetMgr::IsWanderTargetAvailable(enemy, enemy, slot);
        return count;
    };
    for (ArmyAI* one : {&mind, &other}) one->BeginCombat();
    Run(1);
    EXPECT_EQ(claimed(), 2);
    other.MyArmy->ICO_Stats.SetCurrentHp(0);
    Run(0.2);
    EXPECT_EQ(claimed(), 1) << "the fallen hold nothing";
    enemy.MyArmy->DisableTargeting = false;
    Run(0.2);
    ASSERT_TRUE(mind.CurrentTarget);
    EXPECT_EQ(claimed(), 0);
}

TEST_F(MindsTest, HeGoesRoundWhoStandsInHisWay)
{
    ArmyAI &mind = Put(TEAM_FRIEND, 2, 0), &enemy = Put(TEAM_ENEMY, 2, 0);
    mind.GetObject().SetLocalPosition({0, 0, -20});
    enemy.GetObject().SetLocalPosition({0, 0, 25});
    const Fighter& standing = Place(TEAM_FRIEND, 4, 0);
    standing.GetObject().SetLocalPosition({0.5f, 0, 0});
    mind.BeginCombat();
    float nearest = 100;
    ASSERT_TRUE(Wait("the first blow", [&] {
        nearest = std::min(nearest, glm::distance(mind.Position(), standing.Position()));
        return mind.HasEngagedEnemy;
    }));
    EXPECT_GT(nearest, 3);
    const std::string orders = Orders(*mind.MyArmy);
    EXPECT_NE(orders.find("walk"), std::string::npos) << orders;
}

} // namespace
} // namespace kelmor
