#pragma once

#include "platform/Trace.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

class Answers;
namespace proto
{
struct MsgBiLog;
struct MsgBIPurchaseItemPayloadRty;
} // namespace proto

// Analytics. Sends the events of features (see Trace.h) and of the server to all registered providers.
class KBi
{
public:
    class ServiceProvider
    {
    public:
        virtual ~ServiceProvider() = default;
        virtual void SetInfo(const std::string& puid) = 0;
        virtual void TrackEvent(std::string_view eventName, const TraceValues& eventValues) = 0;
        virtual void TutorialComplete() = 0;
    };
    static void Register(std::unique_ptr<ServiceProvider> provider);

    static bool Enabled();
    static void SetEnabled(bool enabled);
    // While KBi is enabled, the events of features also contain the player's level, from this function, and the test group.
    static void SetLevel(int (*ofPlayer)()) { s_level = ofPlayer; }

    static void SetInfo(const std::string& puid); // called at each log-in
    static void TutorialComplete();
    // Also works while KBi isn't enabled. Stops at the first provider that fails.
    static void TraceEvent(std::string_view eventName, const TraceValues& eventValues);
    static void TraceEventStartWith(std::string_view trigger);
    static void TraceEventPlayerInfo(std::string_view facebookId, std::string_view facebookName);
    static void HandleGooglePlayInfo(std::string_view userName, std::string_view id);

    // For the crash reporter. Sent when it has changed.
    struct UserInfo
    {
        std::string serverId, userId, userName, userLevel, userVipLevel;
        bool isPaidUser = false;
        bool operator==(const UserInfo&) const = default;
    };
    static void LogUserInfoUpdate(const UserInfo& info);

    static void HandleServerBiLog(const proto::MsgBiLog& logMsg);
    static void HandleBiPurchaseItemPayload(const proto::MsgBIPurchaseItemPayloadRty& msg);

    // Describes a purchased id. Features that have a table of ids register a function. The first function that knows the id is
    // used.
    struct BoughtThing
    {
        std::string type, subtype; // "GameItem", "Potion"
        int quantity = 0;
    };
    using ThingsBought = std::vector<BoughtThing> (*)(const std::string& itemId, int quantity);
    static void Add(ThingsBought lookup);

private:
    friend class AnalyticsSink;
    static inline int (*s_level)() = nullptr;
};

// Sends events to a service that measures where players come from. It is initialised once per run.
class AppsFlyerBiServiceProvider : public KBi::ServiceProvider
{
public:
    AppsFlyerBiServiceProvider(std::string_view developerKey, bool debug);
    void SetInfo(const std::string& puid) override;
    void TrackEvent(std::string_view eventName, const TraceValues& eventValues) override;
    void TutorialComplete() override;
};

class FacebookBiServiceProvider : public KBi::ServiceProvider
{
public:
    FacebookBiServiceProvider() { OnApplicationForeground(); }
    static void OnApplicationForeground();
    void SetInfo(const std::string&) override {}
    void TrackEvent(std::string_view eventName, const TraceValues& eventValues) override;
    void TutorialComplete() override;
};

void RegisterAnalyticsProviders(); // registers the providers that are enabled in the settings
void RegisterAnalytics(Answers& answers);

} // namespace kelmor
