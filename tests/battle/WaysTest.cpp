#include "battle/FieldWatch.h"
#include "battle/TargetFilter.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/PathFinder.h"
#include "battle/ai/ways/TargetMgr.h"
#include "battle/ai/ways/TargetPather.h"
#include "battle/ai/ways/TargetSlots.h"
#include "battle/flow/Arena.h"
#include "battle/flow/CreateArmy.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "support/EngineTest.h"

#include "SourceFolder.h"
#include "battle/Battle.h"
#include "battle/CommandRunner.h"
#include "collection/heroes/HeroRows.h"

#include <fmt/format.h>

namespace kelmor
{
namespace
{
using namespace proto;

class WaysTest : public EngineTest
{
protected:
    WaysTest()
    {
        SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
        Configuration().LoadGameConfig();
        Battle::Enter();
    }
    ~WaysTest() override { SetSheetSource(nullptr); }

    // HC003 shoots, HC004 and HC010 may fall on others from the side, HC001 defends.
    static ArmyAI& Place(Team team, int row, int column, const std::string& who = "HC001")
    {
        const int id = CommandRunner::CreateHeroId(team);
        CreateArmy({.hero = MakeHero(NewHero(who, 1)), .id = id, .team = team, .row = row, .column = column, .isSeen = false});
        return *CombatObjMgr::GetAI(id);
    }
    // The target as "row:slot".
    static std::string Meets(const ArmyAI& ai)
    {
        const TargetInfo* pair = TargetMgr::GetDeployTargetFor(ai);
        return pair ? fmt::format("{}:{}", pair->Target->MyArmy->ICO_DeployRow(), pair->SlotNum) : "nobody";
    }
};

TEST_F(WaysTest, WhoFacesHimComesFirstThenTheNextRowFromTheSide)
{
    const ArmyAI &facing = Place(TEAM_FRIEND, 1, 0), &archer = Place(TEAM_FRIEND, 1, 1, "HC003"),
                 &second = Place(TEAM_FRIEND, 1, 2), &beside = Place(TEAM_FRIEND, 2, 0, "HC004");
    ArmyAI& enemy = Place(TEAM_ENEMY, 1, 0);
    EXPECT_EQ(Meets(facing), "1:1");
    EXPECT_EQ(Meets(enemy), "1:1") << "a duel";
    EXPECT_EQ(Meets(archer), "1:0") << "over his friend";
    EXPECT_EQ(Meets(second), "nobody") << "he follows";
    EXPECT_EQ(Meets(beside), "1:4") << "from the side";
    EXPECT_EQ(TargetMgr::GetDeployTargetFor(beside)->BonusType, COMBAT_PAIR_FLANK);
    EXPECT_EQ(TargetMgr::GetDeployTargetFor(facing)->BonusType, COMBAT_PAIR_NONE);
    enemy.MyArmy->SetDeployCell({0, 2});
    EXPECT_EQ(Meets(beside), "2:1") << "who is moved changes it at once";
    EXPECT_EQ(Meets(facing), "2:2");
}

TEST_F(WaysTest, AWayLeadsRoundWhoStandsThereButNotRoundOneself)
{
    ArmyAI &walker = Place(TEAM_FRIEND, 2, 0), &standing = Place(TEAM_FRIEND, 2, 1), &enemy = Place(TEAM_ENEMY, 2, 0);
    const auto find = [&] { return PathFinder::FindPathTo(walker, enemy, 1); };
    EXPECT_EQ(find().points.size(), 2u);
    standing.GetObject().SetPosition(Vec3(0));
    const GridPaths::Way round = find();
    EXPECT_GT(round.points.size(), 2u);
    EXPECT_LT(round.length, glm::distance(round.points.front(), round.points.back()) + 3) << "and not round half the field";

    // A new target: nothing of the old way is left.
    const auto first = TargetMgr::SetManualTarget(walker, enemy.MyArmy.Get());
    const auto way = TargetPather::GetPath(first);
    ASSERT_TRUE(way);
    Run(1);
    EXPECT_EQ(TargetPather::GetPath(first), way) << "nobody has moved: he keeps it";
    ArmyAI& other = Place(TEAM_ENEMY, 4, 0);
    const auto now = TargetPather::GetPath(TargetMgr::SetManualTarget(walker, other.MyArmy.Get()));
    ASSERT_TRUE(now);
    EXPECT_EQ(now->points.back(), other.Position());
}

TEST_F(WaysTest, SomeCantBeChosen)
{
    ArmyAI &mine = Place(TEAM_FRIEND, 2, 0), &near = Place(TEAM_ENEMY, 2, 0), &far = Place(TEAM_ENEMY, 0, 1);
    const auto choose = [](auto... who) {
        std::string ids;
        for (const ICombatObject* one : GetAllTargets(TEAM_FRIEND, who...)) ids += fmt::format("{} ", one->ICO_Id & 0xFF);
        return ids;
    };
    const std::string race = mine.MyArmy->ICO_RaceId();
    EXPECT_EQ(choose(), "1 2 3 ");
    EXPECT_EQ(choose(&TargetFriends), "1 ");
    EXPECT_EQ(choose(race, &TargetFriends), "1 ");
    EXPECT_EQ(choose(std::string(), &TargetFriends), "");
    EXPECT_TRUE(Meets(mine).starts_with("2:"));
    near.MyArmy->DisableTargeting = true;
    EXPECT_EQ(choose(&TargetEnemies), "3 ");
    EXPECT_FALSE(Meets(mine).starts_with("2:")) << "the pairs were made before";

    TargetMgr::SetManualTarget(mine, far.MyArmy.Get());
    EXPECT_TRUE(TargetMgr::GetTargetFor(mine, true));
    TargetMgr::DebugHold = true;
    EXPECT_FALSE(TargetMgr::GetTargetFor(mine, true)) << "they all hold still";
    TargetMgr::DebugHold = false;
    EXPECT_TRUE(TargetMgr::GetTargetFor(mine, true)) << "the pairs are still there";
}

TEST_F(WaysTest, WhoIsAttackedTurnsToTheNearest)
{
    ArmyAI &far = Place(TEAM_ENEMY, 0, 1, "HC003"), &near = Place(TEAM_ENEMY, 2, 0, "HC003"),
           &attacked = Place(TEAM_FRIEND, 2, 0, "HC003");
    TargetMgr::GetDeployTargetFor(attacked);
    TargetMgr::ClearAllTargets();
    TargetMgr::SetFlank(far, attacked, 0);
    TargetMgr::SetFlank(near, attacked, 0);
    const TargetInfo* pair = TargetMgr::GetTargetFor(attacked, true);
    ASSERT_TRUE(pair);
    EXPECT_EQ(pair->Target, &near);
    EXPECT_EQ(pair->SlotNum, 0);
    // Two ranged armies with the same target have separate pairs.
    EXPECT_EQ(TargetMgr::GetTargetFor(far, true)->Owner, &far);
    EXPECT_EQ(TargetMgr::GetTargetFor(near, true)->Owner, &near);
    TargetMgr::ReserveWanderPoint(far, Vec3(1));
    Battle::Enter();
    EXPECT_FALSE(TargetMgr::IsWanderPoint(Vec3(1))) << "the next battle knows nothing of it";
}

TEST_F(WaysTest, AThirdOneFallsOnWhoIsBusyFromAPlaceOfHisOwn)
{
    ArmyAI &fighter = Place(TEAM_FRIEND, 2, 0), &third = Place(TEAM_FRIEND, 3, 0, "HC004"), &enemy = Place(TEAM_ENEMY, 2, 0);
    TargetMgr::GetDeployTargetFor(third);
    TargetMgr::ClearAllTargets();
    TargetMgr::SetMatchedPair(fighter, enemy, 1);
    const TargetInfo* pair = TargetMgr::GetTargetFor(third, true);
    ASSERT_TRUE(pair);
    EXPECT_EQ(pair->Target, &enemy);
    EXPECT_GT(pair->SlotNum, 1);
    TargetMgr::Update();
    EXPECT_EQ(TargetMgr::GetTargetFor(third, true)->BonusType, COMBAT_PAIR_FLANK);
}

// The oak's health stops at half while a sapling lives.
TEST_F(WaysTest, WhoCantBeHurtIsLeftForThoseWhoCan)
{
    std::vector<std::string> enemies(15);
    enemies[2] = "HollowOak";
    enemies[11] = enemies[13] = "Sapling"; // far back on both sides
    for (const std::string hero : {"HC004", "HC010"}) {
        const Fight fight =
            Arena{.friends = {"", "", hero}, .enemies = enemies, .level = 34, .enemyLevel = 10, .timeLimit = 200}.Run();
        EXPECT_EQ(fight.winner, TEAM_FRIEND) << hero;
    }
}

// Five against five armies in random cells. No army stands idle, changes its direction too often, or walks through another one.
class LongWaysTest : public WaysTest, public testing::WithParamInterface<int>
{};

TEST_P(LongWaysTest, NobodyIdlesOrWavers)
{
    constexpr int kFights = 50;
    float pressed = 0, through = 0;
    for (int seed = GetParam() * kFights; seed < (GetParam() + 1) * kFights; ++seed) {
        Random::Seed(static_cast<std::uint64_t>(seed));
        const auto side = [] {
            std::vector<std::string> team(15);
            for (int placed = 0; placed < 5;)
                if (std::string& cell = team[static_cast<std::size_t>(Random::Whole(0, 15))]; cell.empty()) {
                    cell = fmt::format("HC{:03}", Random::Whole(1, 13));
                    ++placed;
                }
            return team;
        };
        const Arena arena{.friends = side(), .enemies = side(), .seed = static_cast<std::uint64_t>(seed)};
        auto& watch = Object::Make("watch").Add<FieldWatch>();
        arena.Run();
        EXPECT_LE(watch.longestIdle, 5) << "fight " << seed;
        EXPECT_LE(watch.mostTurns, 2) << "fight " << seed;
        pressed += watch.pressed;
        through += watch.through;
        watch.GetObject().DestroyNow();
    }
    fmt::print("pressed {:.3f}, through {:.3f}\n", pressed / kFights, through / kFights);
    EXPECT_LT(pressed / kFights, 0.4) << "seconds a fight";
    EXPECT_LT(through / kFights, 0.1);
}
INSTANTIATE_TEST_SUITE_P(, LongWaysTest, testing::Range(0, 20));

} // namespace
} // namespace kelmor
