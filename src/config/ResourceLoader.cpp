#include "config/ResourceLoader.h"

#include "engine/Log.h"

namespace kelmor
{
namespace
{
BundleLoad s_load = nullptr;
}

void SetBundleLoad(BundleLoad load) { s_load = load; }

AssetPtr LoadNamed(std::string_view bundle, std::string_view path, std::string_view kind)
{
    if (path.empty()) {
        LogError("Resource name can not be empty!");
        return nullptr;
    }
    AssetPtr asset;
    if (bundle.empty())
        asset = LoadResource(path, kind);
    else if (s_load)
        asset = s_load(bundle, path, kind);
    if (!asset) LogWarning("Resource \"{}\" not found.", path);
    return asset;
}

} // namespace kelmor
