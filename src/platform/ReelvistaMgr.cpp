#include "platform/ReelvistaMgr.h"

#include "config/Configurations.h"
#include "engine/Device.h"
#include "engine/Log.h"
#include "engine/Text.h"

#include <string>

namespace kelmor
{
namespace
{
const Setting<bool> kEnabled{"ReelvistaEnabled_Android", false};
const Setting<std::string> kAllowed{"ReelvistaEnabledDevices", ""}, kDenied{"ReelvistaDisabledDevices", ""};

bool CheckInDeviceModel(std::string_view deviceModel, const std::string& patterns, const char* what)
{
    if (deviceModel.empty()) {
        LogWarning("Reelvista {}=false, no model", what);
        return false;
    }
    const std::string model = ToLower(deviceModel);
    for (const std::string& pattern : Split(patterns, ';')) {
        if (pattern.empty() || model.find(ToLower(pattern)) == std::string::npos) continue;
        Log("Reelvista {}=true: model=\"{}\" match pattern=\"{}\".", what, model, pattern);
        return true;
    }
    Log("Reelvista {}=false: model=\"{}\".", what, model);
    return false;
}
} // namespace

bool ReelvistaMgr::IsPlatformEnabled() { return kEnabled; }
bool ReelvistaMgr::IsWhitelisted(std::string_view model) { return CheckInDeviceModel(model, kAllowed, "IsWhitelisted"); }
bool ReelvistaMgr::IsBlacklisted(std::string_view model) { return CheckInDeviceModel(model, kDenied, "IsBlacklisted"); }

bool ReelvistaMgr::IsSupported()
{
    const std::string& model = Device::Facts().model;
    return IsWhitelisted(model) || (IsPlatformEnabled() && !IsBlacklisted(model));
}

} // namespace kelmor
