#include "platform/Services.h"

#include "engine/Engine.h"

#include <map>

namespace kelmor
{
namespace
{
std::map<SignInKind, SignInService*> s_signIns;
std::vector<LocalNotification> s_notifications;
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

void Report(Service service, std::string_view what, const TraceValues& values) { OnReport()(service, what, values); }
Event<Service, std::string_view, const TraceValues&>& OnReport()
{
    static Event<Service, std::string_view, const TraceValues&> reported;
    return reported;
}

void LocalNotifications::Schedule(LocalNotification notification) { s_notifications.push_back(std::move(notification)); }
void LocalNotifications::CancelAll() { s_notifications.clear(); }
const std::vector<LocalNotification>& LocalNotifications::Scheduled() { return s_notifications; }

} // namespace kelmor
