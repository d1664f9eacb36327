#include "assets/AssetStart.h"

#include "assets/BundleSheets.h"
#include "assets/CommonDef.h"
#include "assets/ResourceMgr.h"
#include "config/Configurations.h"
#include "core/ConfigLayers.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/Resources.h"
#include "engine/Text.h"

namespace kelmor
{

static const Setting<std::string> kAssetServer{"AssetServer", ""};
static const Setting<std::string> kVersionServer{"AssetVersionServer", ""};
static const Setting<bool> kUseBuiltin{"UseBuiltinResources", true};
static const Setting<bool> kInitialize{"InitializeForTheFirstTime", false};

namespace
{
std::vector<std::string> ReadServers(const std::string& list)
{
    std::vector<std::string> servers = SplitAny(list, ",;");
    std::erase_if(servers, [](const std::string& server) { return Trim(server).empty(); });
    return servers;
}

bool HasBundles()
{
    return (!kUseBuiltin && !kAssetServer->empty()) || LoadResource(CommonDef::BUILDIN_ASSET_MANIFEST_NAME, "TextAsset");
}

class AssetStart : public Component
{
    PLAIN_COMPONENT(AssetStart)
public:
    Process Run(Resolver<bool> result); // the result is false if the manager is destroyed first

private:
    Task<void> UpdateLocalization();
};

Process AssetStart::Run(Resolver<bool> result)
{
    ResourceMgr& mgr = ResourceMgr::Instance();
    mgr.Init();
    co_await Until([&] { return !mgr.IsStarting(); });
    auto [versions, assets] = GetAssetAddresses();
    mgr.BeginUpdate(std::move(versions), std::move(assets));
    co_await Until([&] { return !mgr.IsUpdating(); });
    if (kInitialize) {
        mgr.BeginInitialize();
        co_await Until([&] { return !mgr.IsInitializing(); });
    }
    mgr.BeginPreload(GetPreloadAssetbundles());
    co_await Until([&] { return mgr.IsDone(); });
    if (ResourceMgr::GetLoadedAssetBundle(CommonDef::AB_DESIGN)) UseUpdatedSheets(std::make_shared<BundleSheets>());
    ConfigLayers::SetUpdateText([] {
        const AssetPtr text = ResourceMgr::Load(CommonDef::AB_CHAOS, "config", "TextAsset");
        return text ? std::shared_ptr<const std::string>(text, &text->bytes) : nullptr;
    });
    if (!mgr.IsBuiltinResUpToDate()) co_await UpdateLocalization();
    result.Resolve(mgr.Success());
}

// Adds the downloaded texts, which replace those that came with the game.
Task<void> AssetStart::UpdateLocalization()
{
    if (!co_await ResourceMgr::LoadAssetBundle(CommonDef::AB_LOCALS, "InitLocalization")) co_return;
    for (const AssetPtr& texts : ResourceMgr::LoadAll(CommonDef::AB_LOCALS))
        Localisation::Add(texts->name.substr(0, texts->name.find('/')), texts->bytes, texts->name);
    ResourceMgr::UnloadAssetBundle(CommonDef::AB_LOCALS, "InitLocalization");
    Localisation::SelectStartLanguage(Preferences::GetText("Language")); // it may have come with these texts
    Log("UpdateLocalization.CurrentLanguage: \"{}\"", Localisation::Language());
}
} // namespace

Outcome<bool> UpdateAssets()
{
    if (!HasBundles()) {
        Log("There are no bundles, neither here nor on a server: the game reads its folders.");
        return true;
    }
    Resolver<bool> result;
    const Outcome<bool> outcome = result.GetOutcome();
    ResourceMgr::Instance().GetObject().Add<AssetStart>().Run(std::move(result));
    return outcome;
}

AssetAddresses GetAssetAddresses()
{
    const std::vector<std::string> servers = ReadServers(kAssetServer);
    AssetAddresses addresses{ReadServers(kVersionServer), servers};
    if (kVersionServer->empty()) {
        Log("AssetVersionServer not set, use AssetServer as fallback.");
        addresses.versions = servers;
    } else if (addresses.versions.size() != servers.size()) {
        LogWarning("AssetVersionServer(count={}) does not match AssetServer(count={}), use AssetServer as fallback.",
                   addresses.versions.size(), servers.size());
        addresses.versions = servers;
    }
    for (auto* list : {&addresses.versions, &addresses.assets})
        for (std::string& address : *list) address = fmt::format("{}{}/", Trim(address), CommonDef::PLATFORM_DIR);
    return addresses;
}

std::vector<std::string> GetPreloadAssetbundles()
{
    using namespace CommonDef;
    std::vector<std::string> bundles{AB_CHAOS, AB_DESIGN, AB_SHADERS, AB_CHAR_SHARED, AB_FX_SHARED, AB_FXS, AB_ICONS, AB_MAPS};
    for (int i = 0; i < SOUND_HASH_GROUP_NUM; ++i) bundles.push_back(fmt::format("{}_{}", AB_SOUNDS, i));
    return bundles;
}

std::string SelectedAssetServer()
{
    const std::vector<std::string> servers = ReadServers(kAssetServer);
    if (servers.empty() || !ResourceMgr::Exists()) return {};
    const auto index = static_cast<std::size_t>(ResourceMgr::AssetUrlIndex());
    return servers[index < servers.size() ? index : 0];
}

} // namespace kelmor
