#pragma once

#include <string>
#include <string_view>

// Rows of the design sheets about assets and bundles.
namespace kelmor
{

struct AssetInfo
{
    std::string name;
    std::string bundle;
    std::string placeholderName; // shown while the bundle isn't loaded
    std::string placeholderBundle;
    std::string type; // kind in the bundle, such as "Texture2D"
};

struct BundleInfo
{
    std::string bundle;
    bool autoLoad = false; // loaded as soon as it is available
};

} // namespace kelmor
