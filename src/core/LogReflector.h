#pragma once

#include "engine/Log.h"
#include "engine/Singleton.h"
#include "net/Send.h"
#include "proto/system.pb.h"

#include <deque>
#include <string>

namespace kelmor
{

// Reports errors on players' devices to the game server: one at a time, and at most "LogReflector_LogsPerMinute" a minute.
class LogReflector : public Singleton<LogReflector>
{
    PLAIN_COMPONENT(LogReflector)
public:
    static void Init() { Instance(); }
    static void FatalError(const std::string& inReason); // sent at once, ahead of the queue

private:
    static constexpr std::size_t k_queueLimit = 20;

    void Enabled() override;
    void Disabled() override;
    void Update() override;
    void HandleLogMessage(const LogEntry& entry);
    bool MaySend();

    struct LogInfo
    {
        double logTime; // game time
        proto::ClientErrorType logType;
        std::string logMessage;
        CallStack logStack;
    };
    std::deque<LogInfo> m_queue;
    bool m_messageFull = false; // the queue was full: new messages are dropped until it is empty
    Outcome<Answer> m_sent;
    int m_hook = 0;
    bool m_running = false; // `m_throttleCount` has been initialised
    double m_logsPerMinute = 0, m_throttleCount = 0;
};

// Reports how players use certain features, such as "PerformanceTuner-QualityLevel". The setting "EnableIAP" + behaviour
// switches each one off.
class ClientBehaviorMonitorMgr
{
public:
    static bool EnableBehavior(std::string_view behavior);
    static void ReportBehavior(std::string_view key, std::string_view behavior, std::vector<std::string> args = {});
};

} // namespace kelmor
