#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"
#include "net/Send.h"
#include "proto/battle.pb.h"

#include <optional>

namespace kelmor
{

// Sends a battle's commands to the server while it runs, in parts. The report follows after the last part has arrived.
//     CombatCommandSender::StartCombat(id);           when the fight begins
//     co_await CombatCommandSender::EndCombat(report);    always sent; without streaming, it contains the whole log
//     CombatCommandSender::Close();                   if the battle is left without a report
class CombatCommandSender : public Singleton<CombatCommandSender>
{
    PLAIN_COMPONENT(CombatCommandSender)

    static bool EnableCombatSender();
    static bool Running() { return Exists() && Instance().m_battleId != 0; }

    static void StartCombat(std::int64_t battleId);
    static Outcome<Answer> EndCombat(proto::MsgCombatEndReq report); // returns the server's answer
    static void Close();                                             // a report that still waits leaves now
    static void HandleCombatReplaySegmentRsp(const proto::MsgCombatReplaySegmentRsp& reply);

private:
    Process Stream();
    static Outcome<Answer> Report(proto::MsgCombatEndReq report, bool isStreamed);

    std::int64_t m_battleId = 0;    // 0: nothing is sent
    int m_currentSequenceIndex = 0; // the first command that the server hasn't confirmed
    std::optional<int> m_confirmed; // by the reply to the segment under way
    std::optional<proto::MsgCombatEndReq> m_report;
    std::optional<Resolver<Answer>> m_told; // for the caller of EndCombat
    Process m_stream;
};

} // namespace kelmor
