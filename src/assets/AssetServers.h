#pragma once

#include "assets/DownloadProgress.h"
#include "config/Configurations.h"
#include "config/TextMap.h"
#include "config/WaitSetting.h"
#include "engine/Process.h"
#include "engine/Web.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

// Seconds without any data after which a download is aborted.
inline const TimeoutSetting kStallTimeout{"DownloadABZeroSpeedTimeout", 5, 60};

struct DownloadOrder
{
    std::string asset; // the name of the bundle; empty for a manifest
    std::string url;
    std::int32_t version = 0;
    std::uint32_t crc = 0;
    double timeout = 0, zeroSpeedTimeout = 0; // in seconds; 0: none
    int tryCount = 1;
    bool checkInternetReachability = false;
    bool promptRetry = true; // asks the player when all attempts have failed
};

// The asset servers and the requests to them. A server has two addresses: one for the checksum of the newest manifest, one for
// the manifest and the bundles. If no server answers, the player is asked whether to try again.
class AssetServers
{
public:
    void Use(std::vector<std::string> versionAddresses, std::vector<std::string> assetAddresses);
    bool AreThere() const { return !m_assetBaseURLs.empty(); }
    int Index() const { return m_assetURLIndex; } // index of the current server
    std::string BaseUrl() const;

    // Returns an address on the current server. Without a folder, the address is changed so that proxies don't return a cached
    // file.
    std::string UrlOf(std::string_view file, std::string_view folder) const { return GetFullURL(BaseUrl(), file, folder); }
    static std::string GetFullLocalPath(std::string_view file); // path of a file that came with the game
    void RefeshUrlVersion();

    // Asks all servers for a file and selects the first one that answers. Returns its answer, or nothing.
    Task<std::optional<std::string>> ProbeNetwork(std::string file, bool promptRetry);
    // Downloads a file into the cache. If this fails, the result has an error, which DownloadError describes.
    Task<WebRequest> SmartDownload(DownloadOrder order);
    const std::string& DownloadError() const { return m_downloadError; }
    Task<bool> PromptRetry(std::string url) const; // shows the player this error
    DownloadProgress downloads;

    // Registers a request. An older request for the same asset is cancelled, so code waiting for it gets an error.
    void Track(const std::string& asset, const WebRequest& request);
    void Untrack(const std::string& asset, const WebRequest& request);
    void CancelAll();

private:
    std::string GetFullURL(std::string urlPrefix, std::string_view file, std::string_view folder) const;
    Task<WebRequest> TryDownload(const DownloadOrder& order);

    std::vector<std::string> m_assetVersionBaseURLs, m_assetBaseURLs;
    int m_assetURLIndex = 0;
    std::string m_urlVersion;
    std::optional<double> m_probeLastTime;
    std::string m_downloadError;
    TextMap<WebRequest> m_requests; // running requests
};

} // namespace kelmor
