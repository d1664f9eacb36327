#include "assets/BundleSheets.h"

#include "assets/CommonDef.h"
#include "assets/ResourceMgr.h"

namespace kelmor
{

std::shared_ptr<const std::string> BundleSheets::Read(std::string_view name)
{
    const AssetPtr asset = ResourceMgr::Load(CommonDef::AB_DESIGN, name, "TextAsset", false);
    return asset ? std::shared_ptr<const std::string>(asset, &asset->bytes) : nullptr;
}

std::vector<std::string> BundleSheets::Names() { return ResourceMgr::GetAssetNames(CommonDef::AB_DESIGN); }

} // namespace kelmor
