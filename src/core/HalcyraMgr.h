#pragma once

#include <string>
#include <string_view>

namespace kelmor
{

// Settings for devices of this kind, from a service that places each device in a segment. It is told by
// Report(Service::RemoteSettings, …) and answers with GotSettings; this machine has none, so no answer comes.
class HalcyraMgr
{
public:
    static void Init(); // if the settings allow it
    static void GotSettings(const std::string& settingsJson, bool isBaseline, const std::string& segmentName);
    static void OnPlayerSetQualityLevel(); // the player's choice goes before the service's
    // How the game runs, measured for some seconds at "CityEnter" or "CombatBegin": not again within the moment's interval.
    static void StartTimedSnapshot(std::string_view moment);
};

} // namespace kelmor
