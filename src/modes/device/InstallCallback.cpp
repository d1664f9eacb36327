#include "modes/device/InstallCallback.h"

#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "engine/Base64.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/Web.h"
#include "net/KNetworkClient.h"

#include <fmt/format.h>

namespace kelmor
{

static const Setting<std::string> kAppKey{"DomobAppKey", ""}, kSignKey{"DomobSignKey", ""}, kAddress{"DomobAddress", ""};
static constexpr const char* kDone = "DomobCallbackSuccess"; // a preference
static constexpr double kPatience = 5;                       // seconds

std::string DomobMgr::Signature(const std::string& appKey, const std::string& device, const std::string& signKey)
{
    return Md5(appKey + device + signKey);
}

Process DomobMgr::Active()
{
    const bool isWanted = !kAppKey->empty() && !kSignKey->empty() && !kAddress->empty() && Preferences::GetInt(kDone) != 1;
    if (!isWanted || m_isAsking) co_return;
    m_isAsking = true;
    const Guard over = [this] { m_isAsking = false; };
    const Outcome<std::string> device = s_device ? s_device() : Outcome<std::string>();
    for (const double end = Clock::Real() + kPatience; !device.IsDone() && Clock::Real() < end;) co_await NextFrame();
    if (device.Get().empty()) {
        LogWarning("[DomobMgr] domob ifa get failed!");
        co_return;
    }
    const std::string address = fmt::format(
        "{}/track/ow/api/callback?appkey={}&ifa={}&acttime={}&acttype=2&returnFormat=1&sign={}&appversion={}&userid={}",
        *kAddress, EscapeValue(*kAppKey), EscapeValue(device.Get()), KUtility::NowMilliSec(),
        Signature(*kAppKey, device.Get(), *kSignKey), EscapeValue(Device::Facts().appVersion),
        EscapeValue(KNetworkClient::Instance().UserId()));
    const WebRequest answer = co_await Fetch(address, {.timeout = 3});
    const Json success = answer.IsOk() ? Json::Read(answer.Text())["success"] : Json();
    if (success.Text() != "true" && success.Flag() != true) {
        LogWarning("[DomobMgr] domob active fail! {}", answer.Error());
        co_return;
    }
    Preferences::SetInt(kDone, 1);
    Preferences::Save();
}

} // namespace kelmor
