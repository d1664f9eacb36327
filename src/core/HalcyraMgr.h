#pragma once

#include <string>
#include <string_view>

namespace kelmor
{

// Settings for this kind of device, from a remote service that divides devices into segments. Report(Service::RemoteSettings,
// …) starts it, and it answers through GotSettings. On a PC there is no such service, so no answer comes.
class HalcyraMgr
{
public:
    static void Init(); // if enabled in the settings
    static void GotSettings(const std::string& settingsJson, bool isBaseline, const std::string& segmentName);
    static void OnPlayerSetQualityLevel(); // the player's choice overrides the service's
    // Measures performance for some seconds, at the moment "CityEnter" or "CombatBegin". Each moment has a minimum interval
    // between two measurements.
    static void StartTimedSnapshot(std::string_view moment);
};

} // namespace kelmor
