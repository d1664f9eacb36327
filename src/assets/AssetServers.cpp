#include "assets/AssetServers.h"
#include "config/Configurations.h"
#include "config/WaitSetting.h"
#include "core/Ask.h"
#include "engine/Device.h"
#include "engine/DiskCache.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Text.h"
#include "net/NetworkProbe.h"

#include <chrono>

namespace kelmor
{

static const TimeoutSetting kManifestTimeout{"CheckManifestTimeout", 15, 60};
static const Setting<int> kManifestTries{"CheckManifestTryCount", 1};
static const Setting<bool> kCheckExisting{"ResMgrCheckExistingWWW", true};
static const Setting<float> kProbeInterval{"AssetNetworkProbeInterval", 600};

// ---- addresses

std::string AssetServers::GetFullURL(std::string urlPrefix, std::string_view file, std::string_view folder) const
{
    if (!urlPrefix.starts_with("http://") && !urlPrefix.starts_with("https://")) urlPrefix.insert(0, "http://");
    if (!urlPrefix.ends_with('/')) urlPrefix += '/';
    if (folder.empty()) return fmt::format("{}{}?v={}", urlPrefix, file, m_urlVersion);
    return fmt::format("{}{}/{}", urlPrefix, folder, file);
}

std::string AssetServers::GetFullLocalPath(std::string_view file)
{
    return "file://" + ReplaceAll(ReplaceAll(fmt::format("{}/{}", StreamingFolder(), file), "%", "%25"), " ", "%20");
}

void AssetServers::Use(std::vector<std::string> versionAddresses, std::vector<std::string> assetAddresses)
{
    m_assetVersionBaseURLs = std::move(versionAddresses);
    m_assetBaseURLs = std::move(assetAddresses);
}

std::string AssetServers::BaseUrl() const
{
    const auto index = static_cast<std::size_t>(m_assetURLIndex);
    return index < m_assetBaseURLs.size() ? m_assetBaseURLs[index] : "";
}

void AssetServers::RefeshUrlVersion()
{
    // In steps of 100 ns since 1601.
    constexpr std::int64_t k1970 = 116'444'736'000'000'000;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    m_urlVersion = std::to_string(std::chrono::duration_cast<std::chrono::nanoseconds>(now).count() / 100 + k1970);
}

// ---- finding a server

Task<bool> AssetServers::PromptRetry(std::string url) const
{
    co_return co_await Notice("AUTO_UPDATE_PROMPT_RETRY_DLG_TITLE",
                              Text("AUTO_UPDATE_PROMPT_RETRY_DLG_MSG", {m_downloadError, AddressForLog(url)}),
                              {.yes = "AUTO_UPDATE_PROMPT_RETRY_DLG_YES"});
}

Task<std::optional<std::string>> AssetServers::ProbeNetwork(std::string file, bool promptRetry)
{
    std::vector<std::string> urls;
    for (const std::string& base : m_assetVersionBaseURLs) urls.push_back(GetFullURL(base, file, ""));
    // If the current server has answered recently, only that one is asked.
    const auto current = static_cast<std::size_t>(m_assetURLIndex);
    const bool skip = current < urls.size() && m_probeLastTime && Clock::Real() - *m_probeLastTime < kProbeInterval;
    if (skip) urls = {urls[current]};

    const NetworkProbe::Options options{.timeout = kManifestTimeout,
                                        .tryCount = kManifestTries,
                                        .retryInterval = 1,
                                        .allAtOnce = true,
                                        .name = fmt::format("ProbeNetwork(skip={})", skip ? "True" : "False")};
    do {
        const NetworkProbe::Result found = co_await NetworkProbe::Begin(urls, options);
        if (found.index >= 0) {
            if (!skip) m_assetURLIndex = found.index;
            m_probeLastTime = Clock::Real();
            co_return std::string(Trim(found.text));
        }
        m_downloadError = found.text;
    } while (promptRetry && !urls.empty() && co_await PromptRetry(urls[0]));
    LogWarning("Asset manifest CRC download (ProbeNetwork) error.");
    co_return std::nullopt;
}

// ---- downloading

Task<WebRequest> AssetServers::SmartDownload(DownloadOrder order)
{
    co_await Until(&DiskCache::IsReady);
    do {
        for (int number = 1; number <= order.tryCount; ++number) {
            const WebRequest request = co_await TryDownload(order);
            if (request.IsOk()) co_return request;
            LogWarning("SmartDownload Error. URL=\"{}\", Error=\"{}\", Try[{}/{}].", order.url, m_downloadError, number,
                       order.tryCount);
            co_await RealSeconds(1);
        }
    } while (order.promptRetry && co_await PromptRetry(order.url));
    co_return WebRequest();
}

Task<WebRequest> AssetServers::TryDownload(const DownloadOrder& order)
{
    WebRequest request = Fetch(order.url, {.version = order.version, .checksum = order.crc});
    Track(order.asset, request);
    const Guard untrack = [&] { Untrack(order.asset, request); };

    const double begun = Clock::Real();
    std::optional<double> stalled;
    double received = 0;
    const auto measure = [&] {
        const auto now = static_cast<double>(request.Received());
        downloads.speed.Add(now - received, Clock::Real());
        // If the server doesn't send the length, use the size from the manifest.
        downloads.Receive(request.Progress() > 0 ? request.Progress() : std::min(1.0, now / std::max(downloads.size, 1.0)));
        received = now;
    };
    const auto whyNot = [&]() -> const char* {
        const double now = Clock::Real();
        if (order.checkInternetReachability && Device::Facts().network == Network::None) return "Internet not reachable.";
        if (order.timeout > 0 && now - begun >= order.timeout) return "Manual timeout.";
        if (order.zeroSpeedTimeout <= 0) return nullptr;
        const bool stands = downloads.speed.Recent() == 0;
        if (!stalled && stands) stalled = now;
        if (stalled && now - *stalled >= order.zeroSpeedTimeout) return "Can't download.";
        if (!stands) stalled.reset();
        return nullptr;
    };

    for (; !request.IsDone(); co_await NextFrame()) {
        measure();
        if (const char* failure = whyNot()) {
            request.Cancel();
            m_downloadError = failure;
            co_return request;
        }
    }
    if (request.IsOk())
        measure();
    else
        m_downloadError = request.Error();
    co_return request;
}

void AssetServers::Track(const std::string& asset, const WebRequest& request)
{
    if (asset.empty() || !kCheckExisting) return;
    std::exchange(m_requests[asset], request).Cancel();
}

void AssetServers::Untrack(const std::string& asset, const WebRequest& request)
{
    const auto tracked = m_requests.find(asset);
    if (tracked != m_requests.end() && tracked->second == request) m_requests.erase(tracked);
}

void AssetServers::CancelAll()
{
    for (auto& [asset, request] : std::exchange(m_requests, {})) request.Cancel();
}

} // namespace kelmor
