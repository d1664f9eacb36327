#pragma once

#include "engine/Log.h"
#include "engine/Singleton.h"
#include "net/Send.h"
#include "proto/system.pb.h"

#include <deque>
#include <string>

namespace kelmor
{

// Tells the game server of the errors that players' devices log: one at a time, and so many a minute as
// "LogReflector_LogsPerMinute" allows.
class LogReflector : public Singleton<LogReflector>
{
    PLAIN_COMPONENT(LogReflector)
public:
    static void Init() { Instance(); }
    static void FatalError(const std::string& inReason); // at once, whatever waits

private:
    static constexpr std::size_t k_queueLimit = 20;

    void Enabled() override;
    void Disabled() override;
    void Update() override;
    void HandleLogMessage(const LogEntry& entry);
    bool MaySend();

    struct LogInfo
    {
        double logTime; // of the game
        proto::ClientErrorType logType;
        std::string logMessage;
        CallStack logStack;
    };
    std::deque<LogInfo> m_queue;
    bool m_messageFull = false; // what comes is lost until the queue has been emptied
    Outcome<Answer> m_sent;
    int m_hook = 0;
    bool m_running = false; // the allowance is known
    double m_logsPerMinute = 0, m_throttleCount = 0;
};

// What a player does with something that the game offers, told to the server: "PerformanceTuner-QualityLevel". Each behaviour
// can be switched off by "EnableIAP" and its name.
class ClientBehaviorMonitorMgr
{
public:
    static bool EnableBehavior(std::string_view behavior);
    static void ReportBehavior(std::string_view key, std::string_view behavior, std::vector<std::string> args = {});
};

} // namespace kelmor
