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

// One bundle as a manifest lists it: a line "design,123,456,2".
struct AssetManifestEntry
{
    std::string asset;        // the bundle's name
    std::uint32_t crc = 0;    // of its file
    std::int64_t size = 0;    // bytes, for the progress shown
    std::int32_t version = 0; // 0: not kept on the device
    std::string url = {};     // of a hot update
    bool isUpdating = false;  // still waits for its download

    std::string ToString() const;

    // Nothing, and a warning, as soon as one line is malformed: half a manifest is never used. A name that would lead out of
    // its folder is malformed.
    static std::optional<std::vector<AssetManifestEntry>> LoadString(std::string_view content);
    static std::string SaveString(std::span<const AssetManifestEntry> entries);
};

// No "..", no backslash, "?" or "#", and no "/" in front: it names a file below a server's folder.
bool IsSafeAssetName(std::string_view name);

// What is new or changed, in the new order.
std::vector<AssetManifestEntry> CompareManifest(std::span<const AssetManifestEntry> oldEntries,
                                                std::span<const AssetManifestEntry> newEntries);

// The bundles that came with the game and are still current, and the newest of all that servers have told of.
struct AssetManifests
{
    TextMap<AssetManifestEntry> buildin, all;

    // As long as no server has told anything, the game's own.
    const AssetManifestEntry* Find(std::string_view asset) const;
    bool IsCurrent(const AssetManifestEntry& entry) const;
    // A server's manifest. What the game's own bundles don't have is given back.
    std::vector<AssetManifestEntry> Enter(std::span<const AssetManifestEntry> entries);
    void Replace(AssetManifestEntry entry); // by a hot update
};

} // namespace kelmor
