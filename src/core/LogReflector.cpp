#include "core/LogReflector.h"

#include "config/Configurations.h"
#include "core/GameCore.h"
#include "engine/Engine.h"
#include "engine/Text.h"
#include "net/KNetworkClient.h"
#include "proto/account.pb.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

static const Setting<int> kLogsPerMinute{"LogReflector_LogsPerMinute", 0};

void LogReflector::Enabled()
{
    m_hook = AddLogHook([this](const LogEntry& entry) { HandleLogMessage(entry); });
}
void LogReflector::Disabled() { RemoveLogHook(m_hook); }

void LogReflector::HandleLogMessage(const LogEntry& entry)
{
    if (m_messageFull || entry.kind == LogKind::Log || entry.kind == LogKind::Warning) return;
    const ClientErrorType type = entry.kind == LogKind::Exception   ? CLIENT_ERROR_TYPE_EXCEPTION
                                 : entry.kind == LogKind::Assertion ? CLIENT_ERROR_TYPE_ASSERT
                                                                    : CLIENT_ERROR_TYPE_ERROR;
    m_queue.push_back({Clock::Game(), type, entry.text, entry.stack});
    m_messageFull = m_queue.size() >= k_queueLimit;
}

bool LogReflector::MaySend()
{
    // Before log-in the connection would refuse the report and log that as another error.
    if (!GameCore::IsReady() || !KNetworkClient::Exists() || !KNetworkClient::Instance().IsLogin()) return false;
    if (!std::exchange(m_running, true)) m_throttleCount = m_logsPerMinute = kLogsPerMinute;
    m_throttleCount = std::min(m_throttleCount + m_logsPerMinute / 60 * Clock::Frame(), m_logsPerMinute);
    return m_sent.IsDone() && !m_queue.empty() && m_throttleCount > 1;
}

void LogReflector::Update()
{
    if (!MaySend()) return;
    m_throttleCount -= 1;
    const LogInfo info = std::move(m_queue.front());
    m_queue.pop_front();
    const std::string stack = info.logStack.Text();
    const bool isLastOfMany = m_messageFull && m_queue.empty();
    if (isLastOfMany) m_messageFull = false;
    m_sent = Send<MSG_CLIENT_ERROR>({.timeSinceStart = static_cast<float>(info.logTime),
                                     .errorType = info.logType,
                                     .errorMessage = ReplaceAll(info.logMessage, "\n", ";  "),
                                     .stackTrace = stack.empty() ? "Empty" : ReplaceAll(stack, "\n", " ==> ") + "Top",
                                     .tooMany = isLastOfMany});
}

void LogReflector::FatalError(const std::string& inReason)
{
    Send<MSG_CLIENT_ERROR>({.timeSinceStart = static_cast<float>(Clock::Game()),
                            .errorType = CLIENT_ERROR_TYPE_NONE,
                            .errorMessage = inReason,
                            .stackTrace = "",
                            .tooMany = false});
}

bool ClientBehaviorMonitorMgr::EnableBehavior(std::string_view behavior)
{
    return Configuration().GetBool(fmt::format("EnableIAP{}", behavior), true);
}

void ClientBehaviorMonitorMgr::ReportBehavior(std::string_view key, std::string_view behavior, std::vector<std::string> args)
{
    if (!EnableBehavior(behavior)) return;
    std::erase(args, "");
    Send<MSG_CLIENT_BEHAVIOR_MONITOR>(
        {.monitor = ClientBehaviorMonitor{.key = fmt::format("{}-{}", key, behavior), .infos = std::move(args)}});
}

} // namespace kelmor
