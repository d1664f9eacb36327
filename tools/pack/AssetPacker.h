#pragma once

#include <filesystem>

namespace kelmor
{

// Packs the game's data for an asset server: bundles, and manifests with their sizes and checksums. Unchanged bundles aren't
// packed again and keep their version.
struct PackedAssets
{
    int bundles = 0; // number of all bundles
    int changed = 0; // number of those that have changed
};
// `sounds`: a folder with generated sounds. Each is added to the bundle in which the game searches for its name.
PackedAssets PackAssets(const std::filesystem::path& data, const std::filesystem::path& folder,
                        const std::filesystem::path& sounds = {});

} // namespace kelmor
