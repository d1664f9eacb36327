#include "assets/CommonDef.h"
#include "assets/ResourceMgr.h"
#include "config/SheetTable.h"
#include "engine/Log.h"

#include <set>

namespace kelmor
{
namespace
{
struct State
{
    TextMap<AssetInfo> assets;       // by bundle, name and type
    TextMap<AssetInfo> assetsByName; // by name and type
    TextMap<BundleInfo> bundles;
    ResourceMgr::ExternalLoader externalLoader;
    ResourceMgr::ExternalLoaderAll externalLoaderAll;
};
Session<State> s;

std::string KeyOf(std::string_view bundle, std::string_view name, std::string_view type)
{
    return fmt::format("{}\n{}\n{}", bundle, name, type);
}

template <class Info>
const Info* Find(const TextMap<Info>& table, std::string_view key)
{
    const auto found = table.find(key);
    return found == table.end() ? nullptr : &found->second;
}

void LoadAssetInfo(const char* sheet)
{
    Log("[ResourceMgr] LoadAssetInfo sheet={}", sheet);
    const SheetTable<AssetInfo> rows{sheet, [](Columns<AssetInfo>& column) {
                                         column("AssetName", &AssetInfo::name);
                                         column("AssetBundle", &AssetInfo::bundle);
                                         column("PlaceholderAssetName", &AssetInfo::placeholderName);
                                         column("PlaceholderAssetBundle", &AssetInfo::placeholderBundle);
                                         column("AssetType", &AssetInfo::type);
                                     }};
    for (AssetInfo info : rows) {
        info.type = ResourceMgr::ToResType(info.type);
        s->assets.insert_or_assign(KeyOf(info.bundle, info.name, info.type), info);
        s->assetsByName.insert_or_assign(KeyOf("", info.name, info.type), info);
    }
}
} // namespace

// ---- design sheets

void ResourceMgr::LoadInfo()
{
    Log("[ResourceMgr] LoadBundleInfo");
    s->bundles.clear();
    const SheetTable<BundleInfo> bundles{"Bundle", [](Columns<BundleInfo>& column) {
                                             column("BundleName", &BundleInfo::bundle);
                                             column("AutoLoad", &BundleInfo::autoLoad);
                                         }};
    for (const BundleInfo& info : bundles) s->bundles.insert_or_assign(info.bundle, info);

    s->assets.clear(), s->assetsByName.clear();
    for (const char* sheet : {CommonDef::ASSET_SHEET_SOUND, CommonDef::ASSET_SHEET_ICON, CommonDef::ASSET_SHEET_FX,
                              CommonDef::ASSET_SHEET_SCENE, CommonDef::ASSET_SHEET_MAIN})
        LoadAssetInfo(sheet);
}

std::string_view ResourceMgr::ToResType(std::string_view word)
{
    constexpr std::pair<std::string_view, std::string_view> kTypes[] = {
        {"Texture2D", "Texture2D"}, {"Texture", "Texture2D"},     {"FX", "FXConfig"},      {"Audio", "AudioClip"},
        {"AudioClip", "AudioClip"}, {"GameObject", "GameObject"}, {"Material", "Material"}};
    for (const auto& [name, type] : kTypes)
        if (name == word) return type;
    return kAnyKind;
}

const AssetInfo* ResourceMgr::GetAssetInfo(std::string_view bundle, std::string_view name, std::string_view type)
{
    return Find(s->assets, KeyOf(bundle, name, type));
}
const AssetInfo* ResourceMgr::GetAssetInfo(std::string_view name, std::string_view type)
{
    return Find(s->assetsByName, KeyOf("", name, type));
}
const BundleInfo* ResourceMgr::GetBundleInfo(std::string_view bundle) { return Find(s->bundles, bundle); }

bool ResourceMgr::IsAutoLoad(std::string_view bundle)
{
    const BundleInfo* info = GetBundleInfo(bundle);
    return info && info->autoLoad;
}

// ---- loading assets

void ResourceMgr::SetExternalLoader(ExternalLoader one, ExternalLoaderAll all)
{
    s->externalLoader = std::move(one);
    s->externalLoaderAll = std::move(all);
}

bool ResourceMgr::IsExternal(std::string_view bundle) { return s->externalLoaderAll && !s->externalLoaderAll(bundle).empty(); }

AssetPtr ResourceMgr::Load(std::string_view bundle, std::string_view name, std::string_view type, bool report,
                           bool* isPlaceholder)
{
    std::set<const AssetInfo*> tried; // placeholders may refer to each other in a circle
    for (;;) {
        if (s->externalLoader)
            if (AssetPtr asset = s->externalLoader(bundle, name, type)) return asset;
        if (!Exists()) return nullptr;
        if (const auto loaded = GetLoadedAssetBundle(bundle)) {
            AssetPtr asset = loaded->Load(name, type);
            if (!asset && report) LogWarning("Asset \"{}\" of type \"{}\" not found in bundle \"{}\".", name, type, bundle);
            return asset;
        }
        LogWarning("AssetBundle not loaded: \"{}\" while trying to load \"{}\"", bundle, name);
        const AssetInfo* info = GetAssetInfo(bundle, name, type);
        if (!info || info->placeholderBundle.empty() || info->placeholderName.empty()) return nullptr;
        if (!tried.insert(info).second) return nullptr;
        Log("Load placeholder asset: \"{}\" from \"{}\" instead.", info->placeholderName, info->placeholderBundle);
        if (isPlaceholder) *isPlaceholder = true;
        bundle = info->placeholderBundle;
        name = info->placeholderName;
    }
}

bool ResourceMgr::CanLoad(std::string_view bundle) { return s->externalLoader || GetLoadedAssetBundle(bundle); }

std::vector<AssetPtr> ResourceMgr::LoadAll(std::string_view bundle, bool report)
{
    if (s->externalLoaderAll)
        if (auto assets = s->externalLoaderAll(bundle); !assets.empty()) return assets;
    if (!Exists()) return {};
    const auto loaded = GetLoadedAssetBundle(bundle);
    if (!loaded) {
        LogWarning("AssetBundle not loaded: \"{}\" while trying to load all assets", bundle);
        return {};
    }
    auto assets = loaded->LoadAll();
    if (assets.empty() && report) LogWarning("Assets not found in bundle \"{}\".", bundle);
    return assets;
}

std::vector<std::string> ResourceMgr::GetAssetNames(std::string_view bundle)
{
    if (!Exists()) return {};
    if (const auto loaded = GetLoadedAssetBundle(bundle)) return loaded->Names();
    LogWarning("AssetBundle not loaded: \"{}\" while trying to list assets.", bundle);
    return {};
}

} // namespace kelmor
