#pragma once

#include <filesystem>

namespace kelmor
{

// Makes of the game's data what an asset server offers: bundles, and manifests with their true sizes and checksums. What
// hasn't changed since the last time is left alone and keeps its version.
struct PackedAssets
{
    int bundles = 0; // all
    int changed = 0; // of them
};
// `sounds` holds clips that were made for the game: each goes into the bundle where its name is looked for.
PackedAssets PackAssets(const std::filesystem::path& data, const std::filesystem::path& folder,
                        const std::filesystem::path& sounds = {});

} // namespace kelmor
