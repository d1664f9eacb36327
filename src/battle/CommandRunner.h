#pragma once

#include "proto/battle_log.pb.h"

namespace kelmor
{

// The battle's log and command queue: a growing list of encoded commands with a cursor. Those before the cursor have run and
// form the log; those after it are waiting, strictly first in, first out. A replay loads a log and runs it again.
//     CommandRunner::Clear();                                      when the fight begins; sets the time to 0
//     CommandRunner::CombatInitData() = header;
//     CommandRunner::GetReplayData();                              the commands that have run
class CommandRunner
{
public:
    // Called by Post.
    static void AddCommand(proto::CombatCommandId kind, int armyId, const proto::CombatCommandBody& body);
    static void ProcessCommands(); // runs those that are due; also called once after the battle's last frame
    static void Update();

    static void Clear(); // but the ids of armies go on
    static void InitializeTime();
    // Game seconds since the battle began, also during a close-up.
    static float GetTime();
    // Marks the end of the battle, before all waiting commands.
    static void EndCombat();
    static int CommandCount(); // number of commands that have run

    static proto::MsgCombatCommandSetHeader& CombatInitData();
    // The header with what its armies have done so far, and the log; or those of its commands from one to another, both
    // included, and nothing at all if there are none such.
    static proto::MsgCombatCommandSet GetReplayData();
    static proto::MsgCombatCommandSet GetReplayData(int from, int to);
    static proto::MsgCombatCommandSetHeader GetReplayHeader();

    // The log may come from another player. Invalid commands are left out, and times far in the future are limited.
    static void LoadStreamData(const proto::MsgCombatCommandSet& log);
    static void StartReplay();
    static bool IsReplaying(); // the log has begun
    static bool IsReplayDone();
    // Runs all commands at once, ignoring their times. The result is the same, because hit points don't depend on frames.
    static void RunAll();

    // A new id for an army, bot or tower. The upper byte contains the team.
    static int CreateHeroId(proto::Team team);

private:
    static bool RunNext(bool isHurried); // false: it has to wait
};

} // namespace kelmor
