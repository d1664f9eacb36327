#include "assets/HotUpdates.h"

#include "engine/Calendar.h"
#include "engine/Log.h"
#include "engine/Preferences.h"

#include <fmt/format.h>

namespace kelmor
{

void SetHotUpdates(std::string_view version, std::string_view hotUpdates)
{
    Preferences::Delete("HotUpdatesReady");
    Preferences::Delete("HotUpdatesRetry");
    if (version.empty())
        Preferences::Delete("HotUpdatesVersion");
    else
        Preferences::SetText("HotUpdatesVersion", version);
    Preferences::SetText("HotUpdates", hotUpdates);
    Log("Asset HotUpdates({}): {}", version, hotUpdates);
}

bool IsInstalled(std::string_view version, std::string_view hotUpdates)
{
    return Preferences::GetInt("HotUpdatesReady") > 0 && Preferences::GetText("HotUpdatesVersion") == version &&
           Preferences::GetText("HotUpdates") == hotUpdates;
}

static std::string DescribeToday(std::string_view version, std::string_view hotUpdates)
{
    return fmt::format("{} {} {}", WallClock::Utc().ToUnix() / 86400, version, hotUpdates);
}

void GiveUpHotUpdates()
{
    Preferences::SetText("HotUpdatesGivenUp",
                         DescribeToday(Preferences::GetText("HotUpdatesVersion"), Preferences::GetText("HotUpdates")));
    ForgetHotUpdates();
}

bool AreGivenUp(std::string_view version, std::string_view hotUpdates)
{
    return Preferences::GetText("HotUpdatesGivenUp") == DescribeToday(version, hotUpdates);
}

void ForgetHotUpdates()
{
    for (const char* key : {"HotUpdatesReady", "HotUpdatesVersion", "HotUpdates", "HotUpdatesRetry"}) Preferences::Delete(key);
    Log("HotUpdate info deleted.");
}

} // namespace kelmor
