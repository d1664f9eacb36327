#include "battle/CommandRunner.h"
#include "battle/flow/Arena.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "proto/Record.h"
#include "support/EngineTest.h"
#include "support/HostileRecord.h"

#include <random>

namespace kelmor
{
namespace
{
using namespace proto;

// Logs come from other players.
class LongReplayTest : public EngineTest
{
protected:
    LongReplayTest()
    {
        SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
        Configuration().LoadGameConfig();
        SetLogLevel(4);
        fight = Arena{.friends = {"HC001", "HC003", "HC008"}, .enemies = {"HC002", "HC005", "HC012"}, .seed = 3}.Run().log;
    }
    ~LongReplayTest() override { SetLogLevel(0); }

    template <class Value>
    Value OneOf(std::initializer_list<Value> values)
    {
        return values.begin()[random() % values.size()];
    }

    void Bend(MsgCombatCommand& command)
    {
        const float number = OneOf({0.0f, -1.0f, 1e9f, 1e30f, NAN, INFINITY, -INFINITY});
        const int id = OneOf({0, -1, 7, std::numeric_limits<int>::min(), std::numeric_limits<int>::max(),
                              int(fight.header->enemyHeroes[0].heroId)});
        CombatCommandHeader& header = command.header.Make();
        switch (random() % 8) {
        case 0:
            header.timestamp = number;
            break;
        case 1:
            header.armyId = id;
            break;
        case 2:
            header.commandId = static_cast<CombatCommandId>(random() % 40);
            break;
        case 3:
            command.body =
                CombatCommandBody(CombatCommandBody::cmdArmyMovePath, {.path = {{number, number, 5}, {1, 2, number}}});
            break;
        case 4:
            command.body = CombatCommandBody(CombatCommandBody::cmdArmyTakeDamage,
                                             {.attackerId = id, .abilityName = "Strike", .behaviorName = "nothing"});
            break;
        case 5:
            command.body = CombatCommandBody(CombatCommandBody::cmdArmyAbility, {.abilitySlot = static_cast<AbilitySlot>(id)});
            break;
        case 6:
            command.body = CombatCommandBody(CombatCommandBody::cmdArmyTakeBuff,
                                             {.buffId = id, .attackerId = id, .abilityName = "Horn", .abilityLevel = id});
            break;
        default:
            command = {};
        }
    }

    void Watch(const MsgCombatCommandSet& log)
    {
        Fold(log);
        Replay(log, 1); // ends, because pauses between commands are limited to a minute
    }

    MsgCombatCommandSet fight;
    std::mt19937 random{1};
};

TEST_F(LongReplayTest, BentCommandsNeitherCrashNorHang)
{
    for (int round = 0; round < 50; ++round) {
        MsgCombatCommandSet log = fight;
        for (std::size_t count = 1 + random() % 50; count; --count) Bend(log.commands[random() % log.commands.size()]);
        Watch(log);
    }
}

TEST_F(LongReplayTest, NorDoBentHeroes)
{
    for (int round = 0; round < 200; ++round) {
        MsgCombatCommandSet log = fight;
        MsgCombatCommandSetHeader& header = log.header.Make();
        for (auto* heroes : {&header.playerHeroes, &header.enemyHeroes})
            for (BattleHero& hero : *heroes) {
                const std::string before = Write(hero);
                std::string bytes = before;
                for (int i = 0; i < 3; ++i) Mutate(bytes, random);
                if (auto bent = TryRead<BattleHero>(bytes)) hero = std::move(*bent);
                const int number = OneOf({0, -1, 1'000'000, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()});
                MemHero& who = hero.memHero.Make();
                switch (random() % 8) {
                case 0:
                    who.level = number;
                    break;
                case 1:
                    who.star = number;
                    break;
                case 2:
                    who.colorRank = number;
                    break;
                case 3:
                    who.abilityLevels = {number, number, number, number, number};
                    break;
                case 4:
                    hero.maxHp = number;
                    hero.casualty = number;
                    break;
                case 5:
                    hero.troopOverrideLevel = hero.troopOverrideStar = number;
                    hero.troopTacitParam = static_cast<float>(number) * 1e20f;
                    break;
                case 6:
                    who.runes = {Rune{.id = 1, .setSerial = 1, .slot = RUNE_SLOT_LEFT, .colorRank = number, .star = number}};
                    break;
                default:
                    hero.row = hero.column = number;
                }
            }
        Fold(log);
        if (round % 10 == 0) Replay(log, 1);
    }
}

TEST_F(LongReplayTest, NorDoBentBytes)
{
    for (int round = 0; round < 100; ++round) {
        MsgCombatCommandSet log = fight;
        for (int i = 0; i < 100; ++i) {
            MsgCombatCommand& command = log.commands[random() % log.commands.size()];
            std::string bytes = Write(command);
            Mutate(bytes, random);
            if (auto bent = TryRead<MsgCombatCommand>(bytes)) command = std::move(*bent);
        }
        Fold(log);
    }
}

} // namespace
} // namespace kelmor
