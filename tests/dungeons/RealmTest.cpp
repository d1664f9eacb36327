#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/Modes.h"
#include "battle/ai/ArmyAI.h"
#include "battle/flow/Arena.h"
#include "battle/flow/CreateArmy.h"
#include "collection/heroes/HeroRows.h"
#include "engine/Engine.h"
#include "engine/Preferences.h"
#include "modes/dungeons/Realms.h"
#include "platform/Sound.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

// The rules themselves, without a window.
class RealmTest : public PlayerTest
{
protected:
    // Creates all enemies of a realm, and one of the player's armies that doesn't act.
    void Enter(const std::string& realm)
    {
        Battle& battle = Battle::Enter();
        battle.mode = &ModeOf(BATTLE_MODE_DUNGEON);
        battle.realm = realm;
        CombatTimebase::Instance();
        battle.enemyHeroes = RealmMgr::EnemiesOf(battle);
        for (BattleHero& hero : battle.enemyHeroes) {
            hero.heroId = CommandRunner::CreateHeroId(TEAM_ENEMY);
            enemies.push_back(Place(hero, TEAM_ENEMY));
        }
        watcher =
            Place({.memHero = NewHero("HC001", 1), .row = 2, .column = 2, .heroId = CommandRunner::CreateHeroId(TEAM_FRIEND)},
                  TEAM_FRIEND);
        CombatObjMgr::GetAI(watcher->ICO_Id)->Dummy = true;
        rules = RealmMgr::RulesOf(battle);
        ASSERT_TRUE(rules);
        for (ArmyAI* mind : CombatObjMgr::GetAllAIs()) mind->BeginCombat();
    }
    static Army* Place(const BattleHero& hero, Team team)
    {
        return CreateArmy({.hero = MakeHero(*hero.memHero),
                           .id = hero.heroId,
                           .team = team,
                           .row = hero.row,
                           .column = hero.column,
                           .isSeen = false});
    }
    static void SetHealth(Army& army, double part)
    {
        army.ICO_Stats.SetCurrentHp(static_cast<int>(army.ICO_Stats.MaxHp() * part));
    }
    OwnRules::Standing Step(int frames = 1)
    {
        OwnRules::Standing now;
        for (int i = 0; i < frames; ++i) {
            Engine::Step(1.0 / 30);
            now = rules->Update(CombatTimebase::DeltaTime());
        }
        return now;
    }

    std::vector<Army*> enemies;
    Army* watcher = nullptr;
    std::shared_ptr<OwnRules> rules;
};

TEST_F(RealmTest, TheGoblinMovesOnTwiceAndIsGone)
{
    Enter("goblins_1"); // 10 s, and three times 20
    std::vector<int> left;
    OwnRules::Standing now;
    bool wasCasting = false;
    while (now.result == CombatResult_Unknown && CombatTimebase::TotalTime() < 100) {
        now = Step();
        const bool isCasting = enemies[0]->ActiveAbilityInProgress();
        if (isCasting && !std::exchange(wasCasting, isCasting)) left.push_back(static_cast<int>(CombatTimebase::TotalTime()));
        wasCasting = isCasting;
    }
    EXPECT_EQ(left, (std::vector{29, 48, 69}));
    EXPECT_EQ(now.result, CombatResult_Defeat);
    EXPECT_EQ(now.score, 0);
    EXPECT_GE(CombatTimebase::TotalTime(), 70) << "he gets away first";
}

TEST_F(RealmTest, EachQuarterOfHisHealthOpensAChest)
{
    Enter("goblins_1");
    EXPECT_EQ(Step().score, 0);
    SetHealth(*enemies[0], 0.4);
    EXPECT_EQ(Step().score, 2) << "one blow, two of them";
    SetHealth(*enemies[0], 0);
    const OwnRules::Standing end = Step(5);
    EXPECT_EQ(end.result, CombatResult_Victory);
    EXPECT_EQ(end.score, 4);
    EXPECT_EQ(end.progress, 1);
}

TEST_F(RealmTest, ThePillarsStandForThreeQuarters)
{
    Enter("defendlord_1");
    ASSERT_EQ(enemies.size(), 4u);
    Step(90);
    SetHealth(*enemies[1], 0.5);
    EXPECT_NEAR(Step().progress, 0.125, 0.002);
    for (std::size_t i = 1; i < 4; ++i) CombatObjMgr::GetAI(enemies[i]->ICO_Id)->CommandDied();
    SetHealth(*enemies[0], 0.5);
    const OwnRules::Standing now = Step(3);
    EXPECT_NEAR(now.progress, 0.875, 0.002);
    EXPECT_EQ(now.score, 3);
    EXPECT_EQ(now.result, CombatResult_Unknown);
}

TEST_F(RealmTest, WithoutTheirLordThePillarsCanBeBroken)
{
    Enter("defendlord_1");
    Step(90);
    EXPECT_TRUE(enemies[1]->IsHidden());
    CombatObjMgr::GetAI(enemies[0]->ICO_Id)->KillArmy(); // before a pillar could shield the lord
    Step(150);
    EXPECT_FALSE(enemies[1]->IsHidden());
    EXPECT_TRUE(enemies[1]->ICO_IsTargetable());
}

TEST_F(RealmTest, GoblinsStandWhereTheyStoodUntilTheirFightIsOver)
{
    const auto places = [] {
        Battle& battle = Battle::Enter();
        battle.realm = "sacks_1";
        std::vector<std::array<int, 4>> all;
        for (const BattleHero& one : RealmMgr::EnemiesOf(battle))
            all.push_back({one.row, one.column, one.facingRow, one.facingColumn});
        return all;
    };
    const auto first = places();
    ASSERT_EQ(first.size(), 4u);
    EXPECT_EQ(std::set(first.begin(), first.end()).size(), 4u);
    EXPECT_EQ(places(), first);
    Preferences::SetText("RandomGatherSlotChoices_sacks_1", "[3, \"x\"]");
    EXPECT_EQ(places().size(), 4u) << "what is broken is chosen anew";
    Preferences::SetText(
        "RandomGatherSlotChoices_sacks_1",
        R"([{"slot":2,"direction":0},{"slot":2,"direction":0},{"slot":0,"direction":0},{"slot":0,"direction":0}])");
    const auto told = places();
    EXPECT_EQ(told[0][0], 1) << "the third slot";
    EXPECT_EQ(told[1][0], 2) << "the third of those that are left";
}

TEST_F(RealmTest, EveryTierCanBeWonByItsTime)
{
    struct Case
    {
        const char* realm;
        int level; // of the heroes at this point of the game
    };
    for (const Case& one : {Case{"goblins", 9}, {"defendlord", 9}, {"teleport", 9}, {"armored", 11}, {"sacks", 9}})
        for (int tier = 1; tier <= 3; ++tier) {
            Arena arena{.friends = {"HC005", "HC001", "HC010", "", "", "HC003", "HC002"},
                        .seed = 3,
                        .level = one.level + 6 * (tier - 1)};
            arena.realm = std::string(one.realm) + "_" + std::to_string(tier);
            if (arena.realm.starts_with("sacks") && tier > 1) arena.level = tier == 2 ? 24 : 32;
            const Fight fight = arena.Run();
            EXPECT_EQ(fight.winner, TEAM_FRIEND)
                << arena.realm << " at level " << arena.level << ": " << fight.progress << " after " << fight.seconds;
            EXPECT_EQ(Replay(fight.log, 1.0 / 10).left, fight.left) << arena.realm;
        }
}

TEST_F(RealmTest, AnUnknownRealmIsNoBattle)
{
    Battle& battle = Battle::Enter();
    battle.realm = "nowhere";
    EXPECT_EQ(RealmMgr::RulesOf(battle), nullptr);
}

} // namespace
} // namespace kelmor
