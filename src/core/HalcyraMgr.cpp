#include "core/HalcyraMgr.h"

#include "config/Configurations.h"
#include "config/TextMap.h"
#include "core/GameQualities.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Preferences.h"
#include "net/KNetworkClient.h"
#include "net/Send.h"
#include "platform/Services.h"
#include "proto/account.pb.h"

#include <fmt/format.h>

namespace kelmor
{
namespace
{
constexpr const char* KEY_SEGMENT_NAME = "SegmentName";
const Setting<bool> kEnabled{"HalcyraEnabled", false}, kSandbox{"HalcyraSandbox", true}, kRecord{"RecordSegmentNameToBI", true};

bool s_init = false;    // once for each run of the program
TextMap<double> s_next; // by moment: real time of the next measurement allowed

struct MySettings
{
    float TroopCapFactor = 1; // received, but not used
    std::string RecommendedQualityLevel = "Unknown";
    using Members = MemberList<&MySettings::TroopCapFactor, &MySettings::RecommendedQualityLevel>;
};

void SetSegmentName(const std::string& segment)
{
    if (Preferences::GetText(KEY_SEGMENT_NAME) == segment) return;
    if (segment.empty())
        Preferences::Delete(KEY_SEGMENT_NAME);
    else
        Preferences::SetText(KEY_SEGMENT_NAME, segment);
    if (kRecord && KNetworkClient::Exists()) Send<proto::MSG_BI_TAG_REQ>({.key = "game-halcyra_segment", .value = segment});
}
} // namespace

void HalcyraMgr::Init()
{
    if (!kEnabled) return;
    s_init = true;
    Log("Halcyra init.");
    Report(Service::RemoteSettings, "init",
           {{"version", Device::Facts().appVersion},
            {"defaults", ToJson(MySettings()).Write()},
            {"sandbox", kSandbox ? "true" : "false"}});
}

void HalcyraMgr::GotSettings(const std::string& settingsJson, bool isBaseline, const std::string& segmentName)
{
    Log("Halcyra got settings: isBaseline={}, segmentName={}, settingsJson={}", isBaseline, segmentName, settingsJson);
    if (isBaseline) return SetSegmentName({});
    const Json json = Json::Read(settingsJson);
    const auto settings = FromJson<MySettings>(json);
    if (!settings) return LogWarning("HalcyraMgr exception parsing settingsJson: {}", json.Problem());
    if (const auto level = Parse<QualityLevel>(settings->RecommendedQualityLevel))
        GameQualities::SetRecommendedQualityLevel(*level);
    else
        LogWarning("HalcyraMgr exception parsing RecommendedQualityLevel \"{}\"", settings->RecommendedQualityLevel);
    SetSegmentName(settings->RecommendedQualityLevel);
}

void HalcyraMgr::OnPlayerSetQualityLevel()
{
    if (!s_init) return;
    Log("HalcyraMgr SetPlayerOverride");
    Report(Service::RemoteSettings, "player_override");
}

void HalcyraMgr::StartTimedSnapshot(std::string_view moment)
{
    if (!s_init || Clock::Real() < s_next[std::string(moment)]) return;
    const auto key = [moment](const char* what) { return fmt::format("HalcyraSnapshot_{}_{}", moment, what); };
    const std::string name = Configuration().Get(key("Name"), moment == "CityEnter" ? "city_enter" : "combat_begin");
    const int duration = Configuration().GetInt(key("Duration"), 10);
    s_next[std::string(moment)] = Clock::Real() + Configuration().GetInt(key("Interval"), 600);
    if (name.empty() || duration < 1) return;
    Log("HalcyraMgr StartTimedSnapshot \"{}\" duration={}", name, duration);
    Report(Service::RemoteSettings, "snapshot", {{"name", name}, {"duration", std::to_string(duration)}});
}

} // namespace kelmor
