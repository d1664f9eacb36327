#include "net/ServerStatusChecker.h"

#include "config/Chance.h"
#include "config/Configurations.h"
#include "config/WaitSetting.h"
#include "core/Ask.h"
#include "engine/Engine.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Web.h"

namespace kelmor
{

static const Setting<std::string> kAddress{"ServerStatusAddress", ""};
static const TimeoutSetting kTimeout{"ServerStatusTimeout", 10, 60};

Outcome<bool> ServerStatusChecker::CheckWithRetry()
{
    if (kAddress->empty()) return true;
    Resolver<bool> on;
    const auto outcome = on.GetOutcome();
    Instance().WaitUntilOn(std::move(on));
    return outcome;
}

Process ServerStatusChecker::WaitUntilOn(Resolver<bool> on)
{
    for (;;) {
        const std::optional<std::string> status = co_await Check();
        if (!status || IsServerOn(*status)) break;
        if (!co_await KeepOut(Closed::Maintenance)) co_await RealSeconds(1); // the message wasn't shown
    }
    on.Resolve(true);
}

Outcome<std::optional<std::string>> ServerStatusChecker::Check()
{
    if (kAddress->empty()) return {};
    Resolver<std::optional<std::string>> status;
    const auto outcome = status.GetOutcome();
    Instance().GetServerStatus(KUtility::AntiCacheRandomize(*kAddress), std::move(status));
    return outcome;
}

Process ServerStatusChecker::GetServerStatus(std::string address, Resolver<std::optional<std::string>> status)
{
    Log("Server status check begin");
    const double begun = Clock::Real();
    const WebRequest request = co_await Fetch(address, {.timeout = kTimeout});
    std::optional<std::string> found;
    if (!request.IsOk()) {
        LogWarning("Request server status error({}), url={}", request.Error(), AddressForLog(address));
    } else {
        const Json answer = Json::Read(request.Text());
        found = answer["status"].Text();
        if (answer.IsBroken()) LogError("Exception parsing response: {}", answer.Problem());
        if (!found) LogWarning("Invalid server response \"{}\"", request.Text().substr(0, 200));
    }
    WriteLog(found == "on" ? LogKind::Log : LogKind::Warning,
             fmt::format("Server status is \"{}\", cost={:.2f}s", found.value_or(""), Clock::Real() - begun));
    status.Resolve(found);
}

} // namespace kelmor
