#pragma once

#include "core/Ask.h"
#include "proto/message_id.pb.h"

#include <set>
#include <vector>

namespace kelmor
{

// Shows the dialog "Connecting" while the oldest request has been open for too long. Features open requests of their own for
// other waits:
//     const int wait = monitor.BeginRequest(TEST_MSG_SIMPLE_REQ, "LOAD_CHALLENGE", true);
class NetworkMonitor
{
public:
    static constexpr int INVALID_REQ_ID = 0;

    NetworkMonitor();
    ~NetworkMonitor();

    // Without a text it shows the dialog's own words. An instant request shows at the next frame, whatever else is open.
    // INVALID_REQ_ID for a message that nobody needs to see waiting.
    int BeginRequest(proto::MessageId message, Text info = {}, bool instant = false);
    void EndRequest(int id);
    bool HasRequest(proto::MessageId message) const;
    bool IsIgnored(proto::MessageId message) const { return m_ignoredMessages.contains(message); }
    bool InConnectDisplay() const { return m_displaying; }
    void Update();

private:
    struct RequestInfo
    {
        int id;
        Text info;
        double beginTime; // seconds of real time
        proto::MessageId message;
    };
    void Display(bool wanted);

    int m_sid = INVALID_REQ_ID;
    std::vector<RequestInfo> m_requests; // the first one counts
    std::set<int> m_ignoredMessages;
    bool m_displaying = false;
};

// The dialog is wanted, with this text, or no longer. Whoever shows it listens.
Event<bool, Text>& OnConnecting();

} // namespace kelmor
