#pragma once

// Not used yet: replaces a placeholder once its bundle has been loaded. Textures and models wait by themselves
// (ui/UITextures.cpp, assets/ModelSlot.h).

#include "engine/Process.h"

#include <string>

namespace kelmor
{

// Base for components that replace a placeholder. Add one beside the component that shows the placeholder. When the bundle has
// been loaded, it calls OnAssetReady and removes itself.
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
