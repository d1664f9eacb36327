#pragma once

#include "engine/Process.h"

#include <string>
#include <vector>

// The first step of the start-up. It downloads changed bundles and loads those that are always needed. After that, design
// sheets and texts come from bundles. Meanwhile, ResourceMgr::Instance() provides the progress to display.
namespace kelmor
{

Outcome<bool> UpdateAssets(); // false if the update has failed; the player has already been told

// The configured addresses, which are separated by commas or semicolons.
struct AssetAddresses
{
    std::vector<std::string> versions; // addresses of the manifests' checksums
    std::vector<std::string> assets;
};
AssetAddresses GetAssetAddresses();
std::vector<std::string> GetPreloadAssetbundles(); // the packing tool always creates these bundles too
std::string SelectedAssetServer();                 // the configured address; empty if none is set

} // namespace kelmor
