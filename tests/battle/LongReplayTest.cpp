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
        Replay(log, 1); // ends: nobody waits longer than a minute for the next command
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
