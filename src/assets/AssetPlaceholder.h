#pragma once

#include "engine/Process.h"

#include <string>

namespace kelmor
{

// Beside whatever shows a placeholder: it waits until the bundle has arrived, lets the asset itself be shown, and goes.
//     class UITexturePlaceholder : public AssetPlaceholder { PLAIN_COMPONENT(...) void OnAssetReady() override { ... } };
class AssetPlaceholder : public Component
{
    PLAIN_COMPONENT(AssetPlaceholder)
public:
    std::string bundleName;
    std::string assetName;

protected:
    void Created() override;
    virtual void OnAssetReady() = 0;

private:
    void BundleArrived(const std::string& bundle);
};

} // namespace kelmor
