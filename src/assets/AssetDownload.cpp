#include "assets/ResourceMgr.h"
#include "config/Configurations.h"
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

static const Setting<float> kManifestTimeout{"CheckManifestTimeout", 15};
static const Setting<int> kManifestTries{"CheckManifestTryCount", 1};
static const Setting<float> kProbeInterval{"AssetNetworkProbeInterval", 600};

// ---- addresses

std::string ResourceMgr::GetFullURL(std::string urlPrefix, std::string_view file, std::string_view versionDir) const
{
    if (!urlPrefix.starts_with("http://") && !urlPrefix.starts_with("https://")) urlPrefix.insert(0, "http://");
    if (!urlPrefix.ends_with('/')) urlPrefix += '/';
    if (versionDir.empty()) return fmt::format("{}{}?v={}", urlPrefix, file, m_urlVersion);
    return fmt::format("{}{}/{}", urlPrefix, versionDir, file);
}

std::string ResourceMgr::GetFullLocalPath(std::string_view file)
{
    return "file://" + ReplaceAll(fmt::format("{}/{}", StreamingFolder(), file), " ", "%20");
}

std::string ResourceMgr::AssetBaseUrl()
{
    if (!Exists()) return {};
    const auto& urls = Instance().m_assetBaseURLs;
    const auto index = static_cast<std::size_t>(Instance().m_assetURLIndex);
    return index < urls.size() ? urls[index] : "";
}

void ResourceMgr::RefeshUrlVersion()
{
    // In steps of 100 ns since 1601.
    constexpr std::int64_t k1970 = 116'444'736'000'000'000;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    m_urlVersion = std::to_string(std::chrono::duration_cast<std::chrono::nanoseconds>(now).count() / 100 + k1970);
}

// ---- asking

// Which server answers first, and its checksum of the manifest.
Task<std::optional<std::string>> ResourceMgr::ProbeNetwork(const UpdatingContext* context, bool promptRetry)
{
    std::vector<std::string> urls;
    for (const std::string& base : m_assetVersionBaseURLs)
        urls.push_back(GetFullURL(base, (m_assetFormat.empty() ? "" : m_assetFormat + "_") + context->crcFile, ""));
    // The one that has answered a short while ago is asked alone.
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
    } while (promptRetry && !urls.empty() && co_await PromptRetry(urls[0], m_downloadError));
    LogWarning("Asset manifest CRC download (ProbeNetwork) error.");
    co_return std::nullopt;
}

Task<bool> ResourceMgr::PromptRetry(std::string url, std::string error)
{
    co_return co_await Notice("AUTO_UPDATE_PROMPT_RETRY_DLG_TITLE",
                              Text("AUTO_UPDATE_PROMPT_RETRY_DLG_MSG", {std::move(error), AddressForLog(url)}),
                              {.yes = "AUTO_UPDATE_PROMPT_RETRY_DLG_YES"});
}

// ---- fetching

// As often as the player wants. What couldn't be fetched comes back with an error.
Task<WebRequest> ResourceMgr::SmartDownload(DownloadOrder order)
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
    } while (co_await PromptRetry(order.url, m_downloadError));
    co_return WebRequest();
}

Task<WebRequest> ResourceMgr::TryDownload(const DownloadOrder& order)
{
    WebRequest request = Fetch(order.url, {.version = order.version, .checksum = order.crc});
    Track(order.asset, request);
    const Guard untrack = [&] { Untrack(order.asset, request); };

    const double begun = Clock::Real();
    std::optional<double> stalled;
    double received = 0;
    const auto measure = [&] {
        const double now = request.Progress() * m_downloads.size;
        m_downloads.speed.Add(now - received, Clock::Real());
        m_downloads.Receive(request.Progress());
        received = now;
    };
    const auto whyNot = [&]() -> const char* {
        const double now = Clock::Real();
        if (order.checkInternetReachability && Device::Facts().network == Network::None) return "Internet not reachable.";
        if (order.timeout > 0 && now - begun >= order.timeout) return "Manual timeout.";
        if (order.zeroSpeedTimeout <= 0) return nullptr;
        const bool stands = m_downloads.speed.Recent() == 0;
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

} // namespace kelmor
