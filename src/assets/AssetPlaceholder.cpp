#include "assets/AssetPlaceholder.h"

#include "assets/ResourceMgr.h"
#include "engine/Guard.h"

namespace kelmor
{

void AssetPlaceholder::Created() { On(ResourceMgr::OnProgressChanged, &Self::BundleArrived); }

void AssetPlaceholder::BundleArrived(const std::string& bundle)
{
    if (bundle != bundleName) return;
    const Guard done = [this] {
        Off(ResourceMgr::OnProgressChanged, &Self::BundleArrived);
        Destroy();
    };
    try {
        OnAssetReady();
    } catch (...) {
        LogFailure(fmt::format("AssetPlaceholder exception calling OnAssetReady() asset={} bundle={}", assetName, bundleName));
    }
}

} // namespace kelmor
