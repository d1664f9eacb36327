#include "battle/Battle.h"
#include "battle/CombatCommandSender.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/Modes.h"
#include "battle/Post.h"
#include "proto/practice.pb.h"
#include "server/World.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

// A battle that consists only of commands, sent to the practice server.
class StreamTest : public OnlinePlayerTest
{
protected:
    static constexpr std::int64_t kBattle = 7;

    void BeginBattle()
    {
        LogIn();
        server.With("ansa", [](practice::Player& me) {
            me.Change<MSG_COMBAT_INIT_RSP>() = {.battleId = kBattle, .mode = BATTLE_MODE_CAMPAIGN};
            me.World().Change<StartedFight>(me.Id()).battleId = kBattle;
        });
        Battle& battle = Battle::Enter();
        battle.id = kBattle;
        battle.mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
        CombatTimebase::Instance();
        CommandRunner::CombatInitData() = {.battleId = kBattle, .mode = BATTLE_MODE_CAMPAIGN};
        CombatCommandSender::StartCombat(kBattle);
    }
    void PostMany(int count)
    {
        for (int i = 0; i < count; ++i) {
            Post::PostCheckValue(COMBAT_COMMAND_ARMY_TAKE_DAMAGE, i, ++m_posted);
            if (i % 50 == 49) Frame();
        }
        Frame();
    }
    std::vector<std::string> Segments() const
    {
        std::vector<std::string> begins;
        for (const LogEntry& entry : log)
            if (entry.text.starts_with("SendCombatReplaySegmentReq"))
                begins.push_back(entry.text.substr(entry.text.find("Index=") + 6));
        return begins;
    }
    MsgCombatCommandSet Stored()
    {
        const Outcome<Answer> asked = Send<MSG_COMBAT_REPLAY_REQ>({.battleId = kBattle});
        EXPECT_TRUE(Wait("the log", [&] { return asked.IsDone(); }));
        return asked.Get().Get<MSG_COMBAT_REPLAY_RSP>().replayData;
    }
    bool HasEnded() const { return server.Count(MSG_COMBAT_END_REQ) > 0; }

    int m_posted = 0;
};

TEST_F(StreamTest, TheServerHasTheWholeLogBeforeTheReport)
{
    BeginBattle();
    server.Next({.on = "MSG_COMBAT_REPLAY_SEGMENT_REQ", .skip = 1, .mute = true}); // the answer to the second part is lost
    PostMany(4500);
    ASSERT_TRUE(Wait("the second part again", [&] { return server.Count(MSG_COMBAT_REPLAY_SEGMENT_REQ) == 3; }, 20));
    CommandRunner::EndCombat();
    CombatCommandSender::EndCombat({.battleId = kBattle});
    ASSERT_TRUE(Wait("the report", [&] { return HasEnded(); }, 20));
    EXPECT_THAT(Segments(), ElementsAre("0", "2000", "2000", "4000"));

    const MsgCombatCommandSet stored = Stored();
    ASSERT_EQ(stored.commands.size(), 4501u);
    for (int i = 0; i < 4500; ++i)
        ASSERT_EQ(stored.commands[std::size_t(i)].body->Find(CombatCommandBody::cmdArmyValueChecker)->checkValueI, i + 1);
    EXPECT_FALSE(CombatCommandSender::Running());
}

TEST_F(StreamTest, AReportAlwaysLeaves)
{
    BeginBattle();
    PostMany(10);
    server.Next({.on = "MSG_COMBAT_REPLAY_SEGMENT_REQ", .times = -1, .refuse = SYSTEM});
    CombatCommandSender::EndCombat({.battleId = kBattle});
    ASSERT_TRUE(Wait("the report", [&] { return HasEnded(); }, 3)) << "the player waits for it";
    EXPECT_EQ(Stored().commands.size(), 10u) << "inside of it";
    EXPECT_THAT(voice.toasts, IsEmpty());

    // Or no commands of the battle were sent, for example because the stream ended early.
    server.Calm();
    BeginBattle();
    PostMany(5);
    CombatCommandSender::Close();
    CombatCommandSender::EndCombat({.battleId = kBattle});
    ASSERT_TRUE(Wait("the report", [&] { return server.Count(MSG_COMBAT_END_REQ) == 2; }));
    EXPECT_EQ(Stored().commands.size(), 5u);
}

TEST_F(StreamTest, AnswersFromElsewhereChangeNothing)
{
    BeginBattle();
    server.Next({.on = "MSG_COMBAT_REPLAY_SEGMENT_REQ", .times = -1, .mute = true});
    PostMany(2000);
    ASSERT_TRUE(Wait("the first part", [&] { return Segments().size() == 1; }));
    CombatCommandSender::HandleCombatReplaySegmentRsp({.battleId = kBattle + 1, .sequenceSize = 1});
    Run(1);
    EXPECT_EQ(Segments().size(), 1u) << "another battle's";
    CombatCommandSender::HandleCombatReplaySegmentRsp({.sequenceSize = -5});
    Run(1);
    EXPECT_THAT(Segments(), ElementsAre("0", "0"));
}

} // namespace
} // namespace kelmor
