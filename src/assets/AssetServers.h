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

// So many seconds without a byte end a download.
inline const TimeoutSetting kStallTimeout{"DownloadABZeroSpeedTimeout", 5, 60};

struct DownloadOrder
{
    std::string asset; // its bundle; empty: a manifest
    std::string url;
    std::int32_t version = 0;
    std::uint32_t crc = 0;
    double timeout = 0, zeroSpeedTimeout = 0; // seconds; 0: none
    int tryCount = 1;
    bool checkInternetReachability = false;
    bool promptRetry = true; // when all tries have failed
};

// The asset servers of this run, and what is asked of them. A server has two addresses: one tells the newest manifest's
// checksum, the other has the manifest and the bundles. While nobody answers, the player is asked whether to try again.
class AssetServers
{
public:
    void Use(std::vector<std::string> versionAddresses, std::vector<std::string> assetAddresses);
    bool AreThere() const { return !m_assetBaseURLs.empty(); }
    int Index() const { return m_assetURLIndex; } // the one in use
    std::string BaseUrl() const;

    // Of the server in use. Without a folder no cache on the way may answer.
    std::string UrlOf(std::string_view file, std::string_view folder) const { return GetFullURL(BaseUrl(), file, folder); }
    static std::string GetFullLocalPath(std::string_view file); // of what came with the game
    void RefeshUrlVersion();

    // The first to answer is used from now on. Its answer, or nothing.
    Task<std::optional<std::string>> ProbeNetwork(std::string file, bool promptRetry);
    // Into the cache. What can't be had comes back with an error, and DownloadError tells which.
    Task<WebRequest> SmartDownload(DownloadOrder order);
    const std::string& DownloadError() const { return m_downloadError; }
    Task<bool> PromptRetry(std::string url) const; // tells the player that error
    DownloadProgress downloads;

    // A newer request for an asset ends the older one, and whoever waited for that sees an error.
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
    TextMap<WebRequest> m_requests; // under way
};

} // namespace kelmor
