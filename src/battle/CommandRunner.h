#pragma once

#include "proto/battle_log.pb.h"

namespace kelmor
{

// The battle's log and queue in one: a growing row of encoded commands and a cursor. Behind the cursor they wait for their
// time, strictly first in, first out; before it stands the log. A replay feeds it with a log and runs it again.
//     CommandRunner::Clear();                                      the fight begins: time is 0
//     CommandRunner::CombatInitData() = header;
//     CommandRunner::GetReplayData();                              what has run
class CommandRunner
{
public:
    // Posted by whoever may: see Post.
    static void AddCommand(proto::CombatCommandId kind, int armyId, const proto::CombatCommandBody& body);
    static void ProcessCommands(); // those that are due; also called once after the battle's last frame
    static void Update();

    static void Clear(); // but the ids of armies go on
    static void InitializeTime();
    // Game seconds since the battle began, also during a close-up.
    static float GetTime();
    // Marks the end: before whatever still waits.
    static void EndCombat();
    static int CommandCount(); // those that have run

    static proto::MsgCombatCommandSetHeader& CombatInitData();
    // The header with what its armies have done so far, and the log; or those of its commands from one to another, both
    // included, and nothing at all if there are none such.
    static proto::MsgCombatCommandSet GetReplayData();
    static proto::MsgCombatCommandSet GetReplayData(int from, int to);
    static proto::MsgCombatCommandSetHeader GetReplayHeader();

    // Others may have written it: what can't be is left out, and nobody waits for times that are far ahead.
    static void LoadStreamData(const proto::MsgCombatCommandSet& log);
    static void StartReplay();
    static bool IsReplayDone();
    // Runs everything at once, whatever its time: what a log does to hit points doesn't depend on frames.
    static void RunAll();

    // Of armies, bots and towers: the team stands in the top byte. Never one in use.
    static int CreateHeroId(proto::Team team);

private:
    static bool RunNext(bool isHurried); // false: it has to wait
};

} // namespace kelmor
