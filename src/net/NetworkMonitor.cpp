#include "net/NetworkMonitor.h"

#include "config/Configurations.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Text.h"

#include <algorithm>
#include <limits>

namespace kelmor
{

static const Setting<float> kDelayTolerance{"NetworkDelayTolerance", 1};
static const Setting<std::string> kIgnoredMessages{"IgnoredMessages", ""};

Event<bool, Text>& OnConnecting()
{
    static Event<bool, Text> event;
    return event;
}

NetworkMonitor::NetworkMonitor()
{
    for (const std::string& entry : Split(kIgnoredMessages.Get(), ',')) {
        if (entry.empty()) continue;
        if (const auto id = Parse<int>(entry))
            m_ignoredMessages.insert(*id);
        else
            LogWarning("IgnoredMessages: \"{}\" is no number", entry);
    }
}

NetworkMonitor::~NetworkMonitor() { Display(false); }

int NetworkMonitor::BeginRequest(proto::MessageId message, Text info, bool instant)
{
    if (IsIgnored(message)) return INVALID_REQ_ID;
    const double begin = instant ? -std::numeric_limits<double>::infinity() : Clock::Real();
    m_requests.insert(instant ? m_requests.begin() : m_requests.end(), {++m_sid, std::move(info), begin, message});
    return m_sid;
}

void NetworkMonitor::EndRequest(int id)
{
    if (id == INVALID_REQ_ID) return;
    const auto request = std::ranges::find(m_requests, id, &RequestInfo::id);
    if (request == m_requests.end())
        LogWarning("Request not found: {}", id);
    else
        m_requests.erase(request);
}

bool NetworkMonitor::HasRequest(proto::MessageId message) const { return Contains(m_requests, message, &RequestInfo::message); }

void NetworkMonitor::Update()
{
    // An answer that arrived during a long frame hasn't been read yet, so this frame doesn't count.
    const double now = Clock::Real() - Clock::RealFrame();
    Display(!m_requests.empty() && now - m_requests.front().beginTime > kDelayTolerance);
}

void NetworkMonitor::Display(bool wanted)
{
    if (m_displaying == wanted) return;
    m_displaying = wanted;
    OnConnecting()(wanted, wanted ? m_requests.front().info : Text());
}

} // namespace kelmor
