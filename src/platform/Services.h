#pragma once

#include "engine/Event.h"
#include "engine/Process.h"
#include "platform/Trace.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Services that other companies run. This machine has none of them: each answers as on a device that lacks it, so the game
// goes its own way at once. Where there is one, it is put in the place of the stand-in.
//     const SignIn signIn = co_await SignInOf(SignInKind::PlayGames).Begin();
namespace kelmor
{

enum class SignInKind
{
    PlayGames,
    Facebook,
    Publisher // always ready, with a guest: the first start waits for it
};

struct OutsideUser
{
    std::string id;
    std::string name;
    std::string credential; // for the game server only; never logged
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
    virtual std::optional<OutsideUser> User() const { return {}; } // none: nobody, or a guest
    virtual Outcome<SignIn> Begin(bool silently = false);          // the answer comes in a later frame
    virtual void SignOut() {}

private:
    bool m_ready;
};

SignInService& SignInOf(SignInKind kind);
void SetSignIn(SignInKind kind, SignInService* service); // null: the stand-in

// What a player has reached, for everybody to see.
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
    static void Use(GameServices* service); // null: this one
};

// The publisher's own window over the game.
struct PublisherNews
{
    Event<> onUserChanged; // SignInOf(SignInKind::Publisher) tells who it is
    Event<bool> onPanel;   // it has opened, or closed
    Event<const std::string&, const std::string&> onAward; // its kind, and what the game server shall know
};
PublisherNews& OfPublisher();

// Services that are only told something and never answer. Nobody listens here but tests.
//     Report(Service::CrashReporter, "log", {{"text", text}});
enum class Service
{
    CrashReporter,
    Attribution,
    AppEvents,
    PerformanceTuner,
    RemoteSettings,
    Push,
    AppServices // how far the player is
};
void Report(Service service, std::string_view what, const TraceValues& values = {});
Event<Service, std::string_view, const TraceValues&>& OnReport();

// Shown by the device while the game is away. This one shows none.
struct LocalNotification
{
    std::string ticker, title, text;
    double seconds = 0; // from the moment of asking
};
class LocalNotifications
{
public:
    virtual ~LocalNotifications() = default;
    virtual bool CanShow() const { return false; }    // the device knows such things
    virtual bool AreAllowed() const { return false; } // and the player has said yes
    virtual void Allow() {}                           // he has
    virtual void Schedule(LocalNotification) {}
    virtual void CancelAll() {}

    static LocalNotifications& Current();
    static void Use(LocalNotifications* service); // null: this one
};

} // namespace kelmor
