#include "battle/flow/Arena.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "support/EngineTest.h"

#include <iostream>

namespace kelmor
{
namespace
{
using namespace proto;

// Five against five with a tower on each side, both played by the game itself.
class LongMindsTest : public EngineTest
{
protected:
    LongMindsTest()
    {
        SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
        Configuration().LoadGameConfig();
        Configuration().Load("AiWatchDogEnabled=true\n", "test");
    }
    ~LongMindsTest() override { SetSheetSource(nullptr); }

    static constexpr float kLimit = 400; // seconds: towers that are left over take their time
    using Side = std::vector<std::string>;
    static Side Draw()
    {
        Side heroes{"HC001", "HC002", "HC003", "HC004", "HC005", "HC006", "HC007", "HC008", "HC009", "HC010", "HC011", "HC012"};
        while (heroes.size() > 5) heroes.erase(heroes.begin() + Random::Whole(0, static_cast<int>(heroes.size())));
        heroes.emplace_back("Watchtower");
        return heroes;
    }

    // The number of victories of each side.
    struct Record
    {
        int friends = 0, enemies = 0, nobody = 0;
        int usual = 0; // between 30 and 120 s
    };
    Record Play(int fights, const std::function<Arena(std::uint64_t)>& plan)
    {
        Record record;
        for (int seed = 1; seed <= fights; ++seed) {
            log.clear();
            const Arena arena = plan(static_cast<std::uint64_t>(seed));
            const Fight fight = arena.Run();
            Check(fight, seed);
            (fight.winner == TEAM_FRIEND ? record.friends : fight.winner == TEAM_ENEMY ? record.enemies : record.nobody)++;
            record.usual += fight.seconds >= 30 && fight.seconds <= 120;
        }
        std::cout << fmt::format("{} : {}, {} without an end, {} took 30 to 120 s\n", record.friends, record.enemies,
                                 record.nobody, record.usual);
        return record;
    }

    // Each army either falls or wins, exactly once, and the log gives the same result.
    void Check(const Fight& fight, int seed) const
    {
        std::map<int, int> ends;
        for (const auto& [id, left] : fight.left) ends[id] = 0;
        for (const MsgCombatCommand& command : fight.log.commands)
            if (command.header->commandId == COMBAT_COMMAND_ARMY_DIE ||
                command.header->commandId == COMBAT_COMMAND_ARMY_VICTORY)
                ++ends[command.header->armyId];
        for (const auto& [id, count] : ends) EXPECT_EQ(count, 1) << "army " << id << " in fight " << seed;
        for (const LogEntry& entry : log)
            if (entry.kind != LogKind::Log)
                EXPECT_EQ(entry.text.find("atchdog"), std::string::npos) << entry.text << ", fight " << seed;
        EXPECT_EQ(Fold(fight.log).left, fight.left) << "fight " << seed;
    }
};

TEST_F(LongMindsTest, EqualSidesWinEquallyOften)
{
    const Record record = Play(100, [](std::uint64_t seed) {
        Random::Seed(seed);
        const Side side = Draw();
        return Arena{.friends = side, .enemies = side, .seed = seed, .timeLimit = kLimit};
    });
    EXPECT_EQ(record.nobody, 0);
    EXPECT_GE(record.usual, 60);
    EXPECT_GE(record.friends, 35);
    EXPECT_LE(record.friends, 65);
}

TEST_F(LongMindsTest, TheStrongerSideWinsWhereverItStands)
{
    constexpr int kFights = 50, kStrong = 12, kWeak = 8; // levels
    for (const bool areFriends : {true, false}) {
        const Record record = Play(kFights, [areFriends](std::uint64_t seed) {
            Random::Seed(seed);
            const Side side = Draw();
            return Arena{.friends = side,
                         .enemies = side,
                         .seed = seed,
                         .level = areFriends ? kStrong : kWeak,
                         .enemyLevel = areFriends ? kWeak : kStrong,
                         .timeLimit = kLimit};
        });
        EXPECT_GE(areFriends ? record.friends : record.enemies, kFights * 9 / 10);
    }
}

TEST_F(LongMindsTest, WhoTendsToWinDoesSoFromTheOtherSide)
{
    constexpr int kFights = 50;
    const auto plan = [](std::uint64_t seed, bool isSwapped) {
        Random::Seed(seed);
        Side one = Draw(), other = Draw();
        if (isSwapped) std::swap(one, other);
        return Arena{.friends = one, .enemies = other, .seed = seed, .timeLimit = kLimit};
    };
    const Record record = Play(kFights, [&](std::uint64_t seed) { return plan(seed, false); });
    const Record swapped = Play(kFights, [&](std::uint64_t seed) { return plan(seed, true); });
    EXPECT_NEAR(record.friends, swapped.enemies, kFights / 5);
}

} // namespace
} // namespace kelmor
