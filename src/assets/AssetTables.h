#pragma once

#include <string>
#include <string_view>

// What the design sheets say of assets and bundles.
namespace kelmor
{

struct AssetInfo
{
    std::string name;
    std::string bundle;
    std::string placeholderName; // shown while the bundle isn't loaded
    std::string placeholderBundle;
    std::string type; // its kind in a bundle: "Texture2D"
};

struct BundleInfo
{
    std::string bundle;
    bool autoLoad = false; // as soon as it is there
};

} // namespace kelmor
