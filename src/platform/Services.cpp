#include "platform/Services.h"

#include "config/Configurations.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Text.h"
#include "platform/Notifications.h"

#include <map>

namespace kelmor
{
namespace
{
std::map<SignInKind, SignInService*> s_signIns;
LocalNotifications* s_notifications = nullptr;
} // namespace

Outcome<SignIn> SignInService::Begin(bool silently)
{
    const auto answer = std::make_shared<Resolver<SignIn>>();
    Engine::Post([answer] { answer->Resolve({.problem = "not supported"}); });
    return answer->GetOutcome();
}

SignInService& SignInOf(SignInKind kind)
{
    static SignInService none, guest(true);
    SignInService* service = s_signIns[kind];
    if (service) return *service;
    return kind == SignInKind::Publisher ? guest : none;
}
void SetSignIn(SignInKind kind, SignInService* service) { s_signIns[kind] = service; }

static GameServices* s_games = nullptr;
GameServices& GameServices::Current()
{
    static GameServices none;
    return s_games ? *s_games : none;
}
void GameServices::Use(GameServices* service) { s_games = service; }

PublisherNews& OfPublisher()
{
    static PublisherNews news;
    return news;
}

void Report(Service service, std::string_view what, const TraceValues& values)
{
    if (service != Service::Push || AreNotificationsSupported()) OnReport()(service, what, values);
}
Event<Service, std::string_view, const TraceValues&>& OnReport()
{
    static Event<Service, std::string_view, const TraceValues&> reported;
    return reported;
}

LocalNotifications& LocalNotifications::Current()
{
    static LocalNotifications none;
    return s_notifications ? *s_notifications : none;
}
void LocalNotifications::Use(LocalNotifications* service) { s_notifications = service; }
bool AreNotificationsSupported()
{
    static const Setting<bool> kIsLimited{"EnableNotificationLimitHack", false};
    const std::string system = ToLower(Device::Facts().system);
    return !kIsLimited || (system.find("api-26") == std::string::npos && system.find("api-27") == std::string::npos);
}

Event<const std::string&>& OnRemoteNotificationUserId()
{
    static Event<const std::string&> changed;
    return changed;
}

static Advertising* s_advertising = nullptr;
Advertising& Advertising::Current()
{
    static Advertising none;
    return s_advertising ? *s_advertising : none;
}
void Advertising::Use(Advertising* service) { s_advertising = service; }

} // namespace kelmor
