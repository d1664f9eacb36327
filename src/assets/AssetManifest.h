#pragma once

#include "config/TextMap.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

// A bundle in a manifest: one line such as "design,123,456,2".
struct AssetManifestEntry
{
    std::string asset;        // name of the bundle
    std::uint32_t crc = 0;    // checksum of its file
    std::int64_t size = 0;    // in bytes, to display the progress
    std::int32_t version = 0; // 0: isn't cached on the device
    std::string url = {};     // only for hot updates
    bool isUpdating = false;  // not downloaded yet

    std::string ToString() const;

    // Returns nothing and logs a warning if any line is invalid, so that an incomplete manifest is never used. Names that lead
    // out of the bundle folder are invalid.
    static std::optional<std::vector<AssetManifestEntry>> LoadString(std::string_view content);
    static std::string SaveString(std::span<const AssetManifestEntry> entries);
};

// Whether the name refers to a file inside a server's folder. It may not contain "..", backslashes, "?" or "#", or begin with
// "/".
bool IsSafeAssetName(std::string_view name);

// Returns new and changed entries, in the order of the new manifest.
std::vector<AssetManifestEntry> CompareManifest(std::span<const AssetManifestEntry> oldEntries,
                                                std::span<const AssetManifestEntry> newEntries);

// The bundles that came with the game and are still current, and the newest version of each bundle on the servers.
struct AssetManifests
{
    TextMap<AssetManifestEntry> buildin, all;

    // Before a server has sent a manifest, this returns the game's own entries.
    const AssetManifestEntry* Find(std::string_view asset) const;
    bool IsCurrent(const AssetManifestEntry& entry) const; // this version of the bundle is known, or a newer one
    // Adds a server's manifest. Returns the entries that differ from the game's own bundles. Newer hot updates remain.
    std::vector<AssetManifestEntry> Enter(std::span<const AssetManifestEntry> entries);
    void Replace(AssetManifestEntry entry); // used by hot updates
};

} // namespace kelmor
