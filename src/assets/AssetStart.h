#pragma once

#include "engine/Process.h"

#include <string>
#include <vector>

// The first step of the start-up: what the asset servers have changed is fetched, and what the game always needs is loaded.
// From then on sheets and texts come from bundles. Meanwhile ResourceMgr::Instance() is the task to show.
namespace kelmor
{

Outcome<bool> UpdateAssets(); // false: it failed, and the player knows

// As configured, parted by commas or semicolons.
struct AssetAddresses
{
    std::vector<std::string> versions; // where a manifest's checksum lies
    std::vector<std::string> assets;
};
AssetAddresses GetAssetAddresses();
std::vector<std::string> GetPreloadAssetbundles(); // also what the packing tool always makes
std::string SelectedAssetServer();                 // the address as configured; empty: none

} // namespace kelmor
