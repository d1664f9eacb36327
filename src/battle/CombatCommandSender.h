#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"
#include "net/Send.h"
#include "proto/battle.pb.h"

#include <optional>

namespace kelmor
{

// Tells the server what happens in a battle while it runs, so many commands at a time; the report follows when the last of them
// is there.
//     CombatCommandSender::StartCombat(id);           the fight begins
//     co_await CombatCommandSender::EndCombat(report);    always leaves: without a stream at once, with the whole log inside
//     CombatCommandSender::Close();                   or the battle is left without one
class CombatCommandSender : public Singleton<CombatCommandSender>
{
    PLAIN_COMPONENT(CombatCommandSender)

    static bool EnableCombatSender();
    static bool Running() { return Exists() && Instance().m_battleId != 0; }

    static void StartCombat(std::int64_t battleId);
    static Outcome<Answer> EndCombat(proto::MsgCombatEndReq report); // how the server has taken it
    static void Close();                                             // a report that still waits leaves now
    static void HandleCombatReplaySegmentRsp(const proto::MsgCombatReplaySegmentRsp& reply);

private:
    Process Stream();
    static Outcome<Answer> Report(proto::MsgCombatEndReq report, bool isStreamed);

    std::int64_t m_battleId = 0;    // 0: nothing is sent
    int m_currentSequenceIndex = 0; // the first command that the server hasn't confirmed
    std::optional<int> m_confirmed; // by the reply to the segment under way
    std::optional<proto::MsgCombatEndReq> m_report;
    std::optional<Resolver<Answer>> m_told; // to whoever waits for the report's answer
    Process m_stream;
};

} // namespace kelmor
