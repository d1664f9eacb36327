#include "battle/CombatCommandSender.h"

#include "battle/CommandRunner.h"
#include "config/Configurations.h"
#include "engine/Engine.h"
#include "engine/Log.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kEnable{"EnableCombatSender", true};
const Setting<int> kCommandSendCount{"CommandSendCount", 2000};
const Setting<float> kTimeOut{"CommandSendRspTimeOutSeconds", 5}, kCheck{"CheckReplayCommandDuartion", 1}; // real seconds
constexpr int kTriesAtTheEnd = 3; // then the report contains the whole log, because the player waits for it
} // namespace

bool CombatCommandSender::EnableCombatSender() { return kEnable; }

void CombatCommandSender::StartCombat(std::int64_t battleId)
{
    if (!kEnable) return LogWarning("EnableCombatSender: false");
    if (battleId < 1) return LogError("CombatCommandSender StartCombat Error!");
    if (Running()) return LogError("CombatCommandSender Can't StartCombat Now!");
    CombatCommandSender& sender = Instance();
    sender.m_battleId = battleId;
    sender.m_currentSequenceIndex = 0;
    sender.m_stream = sender.Stream();
}

Process CombatCommandSender::Stream()
{
    int triesAtTheEnd = 0;
    while (!m_report || m_currentSequenceIndex < CommandRunner::CommandCount()) {
        const int size =
            m_report ? CommandRunner::CommandCount() - m_currentSequenceIndex : std::max<int>(kCommandSendCount, 1);
        if (m_currentSequenceIndex + size > CommandRunner::CommandCount()) {
            co_await Until([this, next = Clock::Real() + kCheck] { return m_report || Clock::Real() >= next; });
            continue;
        }
        if (m_report && ++triesAtTheEnd > kTriesAtTheEnd) break;
        Log("SendCombatReplaySegmentReq: m_battleId={}, m_currentSequenceIndex={}", m_battleId, m_currentSequenceIndex);
        m_confirmed.reset();
        const Outcome<Answer> answer = Send<MSG_COMBAT_REPLAY_SEGMENT_REQ>(
            {.battleId = m_battleId,
             .sequenceIndex = m_currentSequenceIndex,
             .replayData = CommandRunner::GetReplayData(m_currentSequenceIndex, m_currentSequenceIndex + size - 1)});
        // At the end the player waits for the report, so a refused part is sent again at once.
        co_await Until([&, end = Clock::Real() + kTimeOut] {
            return m_confirmed || Clock::Real() >= end || (m_report && answer.IsDone());
        });
        if (m_confirmed)
            m_currentSequenceIndex = *m_confirmed;
        else
            Log("CombatCommandSender Request Timeout");
    }
    const bool isStreamed = m_currentSequenceIndex >= CommandRunner::CommandCount();
    m_battleId = 0;
    const Answer answer = co_await Report(*std::exchange(m_report, {}), isStreamed);
    if (auto told = std::exchange(m_told, {})) told->Resolve(answer);
}

void CombatCommandSender::HandleCombatReplaySegmentRsp(const MsgCombatReplaySegmentRsp& reply)
{
    Log("HandleCombatReplaySegmentRsp: battleId={}, sequenceSize={}", reply.battleId.Get(), reply.sequenceSize.Get());
    if (!Running() || (reply.battleId.Has() && reply.battleId != Instance().m_battleId)) return;
    Instance().m_confirmed = std::max<int>(reply.sequenceSize, 0);
}

Outcome<Answer> CombatCommandSender::Report(MsgCombatEndReq report, bool isStreamed)
{
    report.enableCommandSegmentSender = isStreamed;
    report.replayData =
        isStreamed ? MsgCombatCommandSet{.header = CommandRunner::GetReplayHeader()} : CommandRunner::GetReplayData();
    return Send<MSG_COMBAT_END_REQ>(std::move(report));
}

Outcome<Answer> CombatCommandSender::EndCombat(MsgCombatEndReq report)
{
    if (!Running()) return Report(std::move(report), false);
    Instance().m_report = std::move(report);
    return Instance().m_told.emplace().GetOutcome();
}

void CombatCommandSender::Close()
{
    if (!Running()) return;
    CombatCommandSender& sender = Instance();
    sender.m_stream.Stop();
    sender.m_battleId = 0;
    if (sender.m_report) Report(*std::exchange(sender.m_report, {}), false);
}

} // namespace kelmor
