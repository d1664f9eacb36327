#include "assets/HotUpdates.h"

#include "engine/Log.h"
#include "engine/Preferences.h"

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

void ForgetHotUpdates()
{
    for (const char* key : {"HotUpdatesReady", "HotUpdatesVersion", "HotUpdates", "HotUpdatesRetry"}) Preferences::Delete(key);
    Log("HotUpdate info deleted.");
}

} // namespace kelmor
