#include "net/KNetworkClient.h"

#include "config/Configurations.h"
#include "config/WaitSetting.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Preferences.h"
#include "engine/Random.h"

namespace kelmor
{

using namespace proto;

static const Setting<std::string> kGameServer{"GameServer", ""};
static const Setting<bool> kServerGroups{"ServerGroupSelectionEnabled", false};
static const Setting<bool> kServerSelection{"ServerSelectionEnabled", false};
static const WaitSetting kFlushInterval{"NetworkRequestInterval", 0.1f, 5};
static const Setting<bool> kFlushOnResume{"NetworkRequestFromAppPause", false};

Event<>& OnTellAll()
{
    static Event<> event;
    return event;
}

Outcome<Answer> RequestServer(MessageId id, std::optional<MessageBody> body)
{
    return KNetworkClient::Instance().RequestServer(id, std::move(body));
}

void KNetworkClient::Created()
{
    m_guid = Random::Guid();
    m_logEnabled =
        Parse<bool>(Preferences::GetText("NetworkLogEnabled", Device::Facts().debugBuild ? "True" : "False")).value_or(false);
    const bool isChosen = kServerSelection && Preferences::Has("GameServer"); // chosen by a developer
    m_serverAddr = isChosen ? Preferences::GetText("GameServer") : kGameServer.Get();
}

bool KNetworkClient::ServerGroupEnable() const { return kServerGroups; }

void KNetworkClient::SetServerAddress(std::string address)
{
    m_serverAddr = std::move(address);
    Log("SetServerAddress:{}", AddressForLog(m_serverAddr));
}

void KNetworkClient::SetLogEnabled(bool enabled)
{
    if (m_logEnabled == enabled) return;
    m_logEnabled = enabled;
    Preferences::SetText("NetworkLogEnabled", enabled ? "True" : "False");
    Preferences::Save();
}

Outcome<Answer> KNetworkClient::RequestServer(MessageId id, std::optional<MessageBody> body)
{
    if (!IsLogin()) {
        LogError("Try to request server with {} before login", EnumName(id));
        return {};
    }
    if (m_stopped) return Answer{SESSION_EXP};
    Queue(id, std::move(body));
    return m_open.Add(id);
}

void KNetworkClient::Queue(MessageId id, std::optional<MessageBody> body)
{
    MsgProto& message = m_queue.messages.emplace_back();
    MessageHeader& header = message.header.Make();
    header = m_session;
    header.id = id;
    header.messageIndex = m_messageIndex++;
    if (body) message.body = std::move(*body);
}

void KNetworkClient::Update()
{
    m_monitor.Update();
    if (m_open.TimeOut(Clock::Real())) { // the server never confirmed something that was applied ahead
        m_mustReload = true;
        if (!m_isReloading) Reload();
    }
    if (Clock::Real() - m_requestTime <= kFlushInterval) return;
    m_requestTime = Clock::Real();
    WaitForRequest();
}

void KNetworkClient::AppResumed()
{
    if (!kFlushOnResume) return;
    m_requestTime = Clock::Real();
    WaitForRequest();
}

void KNetworkClient::CheckAndSetCookie(const WebRequest& request)
{
    const auto cookie = request.Headers().find("SET-COOKIE");
    if (cookie == request.Headers().end()) return;
    if (m_headers.contains("COOKIE"))
        LogWarning("COOKIE replaced");
    else
        Log("COOKIE set");
    m_headers["COOKIE"] = cookie->second;
}

void KNetworkClient::ClearCookie()
{
    m_headers.erase("COOKIE");
    LogWarning("COOKIE cleared");
}

} // namespace kelmor
