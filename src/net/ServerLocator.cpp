#include "net/ServerLocator.h"

#include "assets/AssetStart.h"
#include "assets/ResourceMgr.h"
#include "config/Configurations.h"
#include "config/WaitSetting.h"
#include "core/Ask.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/Text.h"
#include "engine/Web.h"
#include "net/KNetworkClient.h"
#include "net/NetworkProbe.h"

namespace kelmor
{
namespace
{
const Setting<int> kTryCount{"ServerLocatorTryCount", 3};
const WaitSetting kRetryWait{"ServerLocatorRetryWait", 1, 30};
const TimeoutSetting kTimeout{"ServerLocatorTimeout", 10, 60};
const Setting<bool> kProbe{"ServerAddrProbeEnabled", true};

// Only used in China, where the connection to the main server is often worse than to another one.
bool IsServerAddrProbeEnabled()
{
    const std::string& language = Device::Facts().language;
    return kProbe && (language == "zh" || language == "zh_CN");
}
} // namespace

Outcome<ServerLocator::Found> ServerLocator::Locate(Options options)
{
    auto& locator = Object::Make("ServerLocator").Add<ServerLocator>();
    locator.GetObject().KeepOverScenes();
    if (!options.baseUrl.ends_with('/')) options.baseUrl += '/';
    locator.m_options = std::move(options);
    Resolver<Found> answer;
    const Outcome<Found> outcome = answer.GetOutcome();
    locator.ProbeProcess(std::move(answer));
    return outcome;
}

Process ServerLocator::ProbeProcess(Resolver<Found> answer)
{
    const double begun = Clock::Real();
    for (int attempt = 1;; ++attempt) {
        std::string error = co_await Retrieve(false);
        if (!error.empty()) {
            Log("No server info at \"{}\" ({}), trying the default one [{}/{}]", m_found.url, error, attempt,
                m_options.tryCount);
            error = co_await Retrieve(true);
        }
        m_found.error = error;
        if (error.empty()) {
            Log("Server info at \"{}\", cost={:.3f}s [{}/{}]", m_found.url, Clock::Real() - begun, attempt, m_options.tryCount);
            co_await Read();
            break;
        }
        LogWarning("No server info at \"{}\" ({}) [{}/{}]", m_found.url, error, attempt, m_options.tryCount);
        if (attempt >= m_options.tryCount) break;
        co_await RealSeconds(m_options.retryWait);
    }
    if (!m_found.error.empty()) m_found.isDefault = false;
    answer.Resolve(m_found);
    GetObject().Destroy();
}

Task<std::string> ServerLocator::Retrieve(bool isDefault)
{
    m_found.isDefault = isDefault;
    m_found.url = m_options.baseUrl + (isDefault ? "server.json" : "server_" + m_options.clientVersion + ".json");
    const WebRequest request = co_await Fetch(m_found.url, {.timeout = m_options.timeout});
    m_text = request.Text();
    co_return request.Error() == "timeout" ? "Manual Timeout" : request.Error();
}

Task<void> ServerLocator::Read()
{
    const Json info = Json::Read(m_text);
    const std::string game = info["game"].Text().value_or("");
    if (info.IsBroken())
        m_found.error = fmt::format("Invalid server info format. Exception \"{}\".", info.Problem());
    else if (!info.IsObject())
        m_found.error = "Invalid server info format.";
    else if (game.empty())
        m_found.error = "Invalid primary game addr.";
    if (!m_found.error.empty()) co_return;
    m_found.gameAddr = game;
    m_found.chatAddr = info["chat"].Text().value_or("");
    const std::string backups = info["backup_games"].Text().value_or("");
    if (!IsServerAddrProbeEnabled() || backups.empty()) co_return;

    std::vector<std::string> all = Split(backups, ',');
    all.insert(all.begin(), game);
    const NetworkProbe::Result first =
        co_await NetworkProbe::Begin(std::move(all), {.timeout = 5, .tryCount = 3, .retryInterval = 3});
    if (first.index >= 0) m_found.gameAddr = first.url;
}

// ---- at start-up

// A game without bundles has not loaded the configured addresses.
static std::string BaseUrl()
{
    const std::string loaded = ResourceMgr::AssetBaseUrl();
    const std::vector<std::string> configured = GetAssetAddresses().assets;
    return loaded.empty() && !configured.empty() ? configured.front() : loaded;
}

static Process LocateUntilFound(KNetworkClient& client, Resolver<bool> done)
{
    ServerLocator::Found found;
    for (;;) {
        const std::string base = BaseUrl(), version = Device::Facts().appVersion;
        Log("StartServerLocator: AssetBaseUrl={}, BundleVersion={}", base, version);
        found = co_await ServerLocator::Locate(
            {.baseUrl = base, .clientVersion = version, .tryCount = kTryCount, .retryWait = kRetryWait, .timeout = kTimeout});
        if (found.error.empty()) break;
        LogError("Failed to locate server: \"{}\".", found.error);
        co_await Notice("STARTUP/LOCATE_SERVER_FAILED_TITLE",
                        Text("STARTUP/LOCATE_SERVER_FAILED_MSG", {found.url, found.error}),
                        {.yes = "STARTUP/LOCATE_SERVER_FAILED_CONFIRM", .onTop = true});
    }
    client.SetServerAddress(found.gameAddr);
    if (!found.chatAddr.empty()) SetChatServer(found.chatAddr);
    done.Resolve(true);
}

Outcome<bool> ServerLocator::StartServerLocator()
{
    Resolver<bool> done;
    const Outcome<bool> outcome = done.GetOutcome();
    LocateUntilFound(KNetworkClient::Instance(), std::move(done));
    return outcome;
}

void SetChatServer(const std::string& address)
{
    Preferences::SetText("ChatServer", address);
    Preferences::Save();
    Log("Chat address set to: {}", AddressForLog(address));
}

} // namespace kelmor
