#include "platform/KBi.h"

#include "config/AbTest.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Find.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "net/Answers.h"
#include "platform/Services.h"
#include "proto/account.pb.h"

#include <algorithm>
#include <cstdlib>

namespace kelmor
{

using namespace proto;

namespace
{
const Setting<bool> kTellUser{"CrashlyticsUserInfoUpdateEnabled", true};
const Setting<bool> kTellUserName{"CrashlyticsUserNameEnabled", true};
const Setting<std::string> kLevelKey{"CrashlyticsUserLevelKey", "user_level"};
const Setting<std::string> kVipLevelKey{"CrashlyticsUserVipLevelKey", "vip_level"};
const Setting<std::string> kPaidKey{"CrashlyticsIsPaidUserKey", "is_paid_user"};

struct State
{
    bool enabled = false;
    std::vector<std::unique_ptr<KBi::ServiceProvider>> providers;
    std::optional<KBi::UserInfo> told;
};
Session<State> s;
std::vector<KBi::ThingsBought> s_lookups; // registered when the program starts

Json ResourcesOf(const MsgBIPurchaseItemPayloadRty& bought)
{
    const std::string item = bought.itemId;
    std::vector<KBi::BoughtThing> things;
    for (const KBi::ThingsBought lookup : s_lookups)
        if (things = lookup(item, bought.quantity); !things.empty()) break;
    if (things.empty() && item.find("Rune") != std::string::npos) things.push_back({"GameRune", item, bought.quantity});
    Json list = Json::List();
    for (const KBi::BoughtThing& thing : things)
        list.Add(Json::Object({{"resource_type", thing.type},
                               {"resource_subtype", thing.subtype},
                               {"resource_quantity", std::to_string(thing.quantity)},
                               {"source_type", bought.location.Get()}}));
    return list;
}
} // namespace

class AnalyticsSink final : public TraceSink
{
public:
    AnalyticsSink() { s_current = this; }
    void Trace(std::string_view event, const TraceValues& values) override
    {
        if (!KBi::Enabled()) return KBi::TraceEvent(event, values);
        TraceValues all = values;
        const auto add = [&](const char* name, std::string value) {
            if (!Contains(values, name, &TraceValues::value_type::first)) all.emplace_back(name, std::move(value));
        };
        add("level", std::to_string(std::max(1, KBi::s_level ? KBi::s_level() : 1)));
        if (!AbTestMgr::LocalAbId().empty()) add("abgroup", AbTestMgr::LocalAbId());
        KBi::TraceEvent(event, all);
    }
};
static AnalyticsSink s_sink;

void KBi::Register(std::unique_ptr<ServiceProvider> provider) { s->providers.push_back(std::move(provider)); }
void KBi::Add(ThingsBought lookup) { s_lookups.push_back(lookup); }
bool KBi::Enabled() { return s->enabled; }
void KBi::SetEnabled(bool enabled) { s->enabled = enabled; }

void KBi::SetInfo(const std::string& puid)
{
    for (const auto& provider : s->providers) provider->SetInfo(puid);
}
void KBi::TutorialComplete()
{
    for (const auto& provider : s->providers) provider->TutorialComplete();
}

void KBi::TraceEvent(std::string_view eventName, const TraceValues& eventValues)
{
    try {
        for (const auto& provider : s->providers) provider->TrackEvent(eventName, eventValues);
    } catch (const std::exception& failure) {
        LogError("KBI Failed to TrackEvent: {}", failure.what());
    }
}

void KBi::TraceEventStartWith(std::string_view trigger) { TraceEvent("start_with", {{"trigger", std::string(trigger)}}); }

void KBi::TraceEventPlayerInfo(std::string_view facebookId, std::string_view facebookName)
{
    if (facebookId.empty() || facebookName.empty()) return;
    TraceEvent("player_info", {{"fb_user_id", std::string(facebookId)}, {"fb_username", std::string(facebookName)}});
}
void KBi::HandleGooglePlayInfo(std::string_view userName, std::string_view id)
{
    TraceEvent("googlePlayInfo",
               {{"google_play_services_alias", std::string(userName)}, {"google_play_services_id", std::string(id)}});
}

void KBi::LogUserInfoUpdate(const UserInfo& info)
{
    if (!s->enabled || s->told == info) return;
    if (kTellUser) {
        const auto tell = [](const std::string& key, const std::string& value) {
            if (!key.empty()) Report(Service::CrashReporter, "set", {{key, value}});
        };
        if (kTellUserName) Report(Service::CrashReporter, "user name", {{"name", info.userName}});
        tell(kLevelKey, info.userLevel);
        tell(kVipLevelKey, info.userVipLevel);
        tell(kPaidKey, info.isPaidUser ? "True" : "False");
        Log("BiLogUserInfoUpdate: serverId={} userId={} userName={} userLevel={} userVipLevel={} isPaidUser={}", info.serverId,
            info.userId, info.userName, info.userLevel, info.userVipLevel, info.isPaidUser ? "True" : "False");
    }
    s->told = info;
}

void KBi::HandleServerBiLog(const MsgBiLog& logMsg)
{
    for (const BiLog& log : logMsg.logs) {
        if (log.parameters.empty()) continue;
        TraceValues values;
        for (const BiLogParameter& parameter : log.parameters) values.emplace_back(parameter.name, parameter.val);
        TraceEvent(log.event, values);
    }
}

void KBi::HandleBiPurchaseItemPayload(const MsgBIPurchaseItemPayloadRty& msg)
{
    // Spent currency is reported as a negative change, whatever sign the server uses.
    const GameThingInfo& paid = msg.currency.Get();
    const auto change = [&](GameThing thing) {
        return std::to_string(paid.thing == thing ? -std::abs(std::int64_t(paid.count)) : 0);
    };
    const std::string action = msg.action, item = msg.itemId;
    TraceEvent("economy_transactions",
               {{"type", action},
                {"resources_summary", action == "fortunetellReset" ? action : fmt::format("{}+{}", item, msg.quantity.Get())},
                {"hard_currency_change", change(GameGemCurrency)},
                {"soft_currency_change", change(GameGoldCurrency)},
                {"soft_currency_2_change", change(GameAbilityCurrency)},
                {"context_of_offer", msg.location},
                {"resources_change", item.empty() ? "" : ResourcesOf(msg).Write()}});
}

void RegisterAnalytics(Answers& answers)
{
    answers.On(MSG_BI_LOG, &KBi::HandleServerBiLog);
    answers.On(MSG_BI_PURCHASE_ITEM_PAYLOAD_RTY, &KBi::HandleBiPurchaseItemPayload);
}

} // namespace kelmor
