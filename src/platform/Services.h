#pragma once

#include "engine/Event.h"
#include "engine/Process.h"
#include "platform/Trace.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Services of other companies. On a PC there are none, so the defaults answer as on a device without the service, and the game
// continues without them. A platform that has a service registers it here.
//     const SignIn signIn = co_await SignInOf(SignInKind::PlayGames).Begin();
namespace kelmor
{

enum class SignInKind
{
    PlayGames,
    Facebook,
    Publisher // always ready, with a guest, because the first start waits for it
};

struct OutsideUser
{
    std::string id;
    std::string name;
    std::string credential; // only for the game server; never log it
};

struct SignIn
{
    std::optional<OutsideUser> user;
    std::string problem;
};

class SignInService
{
public:
    explicit SignInService(bool ready = false) : m_ready(ready) {}
    virtual ~SignInService() = default;
    virtual bool IsReady() const { return m_ready; }
    virtual std::optional<OutsideUser> User() const { return {}; } // empty: not signed in, or a guest
    virtual Outcome<SignIn> Begin(bool silently = false);          // the result arrives in a later frame
    virtual void SignOut() {}

private:
    bool m_ready;
};

SignInService& SignInOf(SignInKind kind);
void SetSignIn(SignInKind kind, SignInService* service); // null: the default

// An achievement of the player, which other players can see.
struct Achievement
{
    std::string id;
    bool isDone = false;
};
class GameServices
{
public:
    virtual ~GameServices() = default;
    virtual bool IsThere() const { return false; }
    virtual Outcome<std::vector<Achievement>> Load() { return {}; }
    virtual Outcome<bool> Unlock(const std::string&) { return {}; }
    virtual void Show() {}

    static GameServices& Current();
    static void Use(GameServices* service); // null: the default
};

// The publisher's news window.
struct PublisherNews
{
    Event<> onWanted;      // the player wants to open the window; without a handler the button is hidden
    Event<> onUserChanged; // SignInOf(SignInKind::Publisher) returns the new user
    Event<bool> onPanel;   // true: opened, false: closed
    Event<const std::string&, const std::string&> onAward; // the kind of award, and data for the game server
};
PublisherNews& OfPublisher();

// Services that only receive reports and never answer. On a PC, only tests read the reports.
//     Report(Service::CrashReporter, "log", {{"text", text}});
enum class Service
{
    CrashReporter,
    Attribution,
    AppEvents,
    PerformanceTuner,
    RemoteSettings,
    Push,
    AppServices // receives the player's progress
};
void Report(Service service, std::string_view what, const TraceValues& values = {});
Event<Service, std::string_view, const TraceValues&>& OnReport();

// A notification that the device shows while the game isn't running. On a PC none are shown.
struct LocalNotification
{
    std::string ticker, title, text;
    double seconds = 0; // seconds from now
};
class LocalNotifications
{
public:
    virtual ~LocalNotifications() = default;
    virtual bool CanShow() const { return false; }    // whether the device supports notifications
    virtual bool AreAllowed() const { return false; } // whether the player has allowed them
    virtual void Allow() {}                           // called when the player allows them
    virtual std::string TakeLaunch() { return {}; }   // text of the one that has opened the game; only returned once
    virtual void Schedule(LocalNotification) {}
    virtual void CancelAll() {}

    static LocalNotifications& Current();
    static void Use(LocalNotifications* service); // null: the default
};

// Raise it when the push service has a new id for this device. Empty: the device no longer receives remote notifications.
Event<const std::string&>& OnRemoteNotificationUserId();

// Videos that the player watches for a reward. A placement names the place in the game where they are offered.
class Advertising
{
public:
    virtual ~Advertising() = default;
    virtual void Begin(const std::string& /*gameId*/, bool /*isTest*/) {} // called at each start, also after a restart
    virtual bool IsReady(const std::string& /*placement*/) const { return false; }
    virtual Outcome<bool> Show(const std::string& /*placement*/) { return {}; } // true: watched to the end

    static Advertising& Current();
    static void Use(Advertising* service); // null: the default
};

} // namespace kelmor
