#pragma once

#include "core/Ask.h"
#include "proto/message_id.pb.h"

#include <set>
#include <vector>

namespace kelmor
{

// Shows the dialog "Connecting" when the oldest open request takes too long. Features can add requests of their own for other
// waits:
//     const int wait = monitor.BeginRequest(TEST_MSG_SIMPLE_REQ, "LOAD_CHALLENGE", true);
class NetworkMonitor
{
public:
    static constexpr int INVALID_REQ_ID = 0;

    NetworkMonitor();
    ~NetworkMonitor();

    // An empty text shows the dialog's default text. An instant request shows the dialog in the next frame. Returns
    // INVALID_REQ_ID for messages that don't need the dialog.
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
        double beginTime; // real time in seconds
        proto::MessageId message;
    };
    void Display(bool wanted);

    int m_sid = INVALID_REQ_ID;
    std::vector<RequestInfo> m_requests; // the first one determines the text and the delay
    std::set<int> m_ignoredMessages;
    bool m_displaying = false;
};

// Raised when the dialog should open with this text, or close. Handled by the UI.
Event<bool, Text>& OnConnecting();

} // namespace kelmor
