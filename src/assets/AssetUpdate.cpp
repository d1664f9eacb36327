#include "assets/CommonDef.h"
#include "assets/HotUpdates.h"
#include "assets/ResourceMgr.h"
#include "config/Configurations.h"
#include "config/WaitSetting.h"
#include "engine/Guard.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/Resources.h"
#include "engine/Text.h"

namespace kelmor
{

static const TimeoutSetting kManifestTimeout{"CheckManifestTimeout", 15, 60};
static const Setting<int> kManifestTries{"CheckManifestTryCount", 1};
static const Setting<int> kBundleTries{"DownloadABTryCount", 2};
static const Setting<bool> kCheckInternet{"DownloadABCheckInternetReachability", false};
static const Setting<int> kHotUpdateTries{"HotUpdateRetryMax", 3};

// ---- bundles that came with the game

Process ResourceMgr::StartupProcess()
{
    const WebRequest main = co_await Fetch(AssetServers::GetFullLocalPath(m_mainContext.crcFile));
    if (!main.IsOk()) {
        SetAndLogError(fmt::format("Buildin asset manifest CRC open error: \"{}\" URL[ {} ]", main.Error(), main.Address()));
        FireError();
        co_return;
    }
    const WebRequest add = co_await Fetch(AssetServers::GetFullLocalPath(m_addContext.crcFile));
    if (!add.IsOk()) LogError("Buildin add asset manifest CRC open error: \"{}\" URL[ {} ]", add.Error(), add.Address());
    m_mainContext.buildinManifestCRC = Trim(main.Text());
    m_addContext.buildinManifestCRC = Trim(add.Text());
    Log("[ResourceMgr] StartupProcess buildin asset manifest CRC main=\"{}\" add=\"{}\"", m_mainContext.buildinManifestCRC,
        m_addContext.buildinManifestCRC);
    m_sm.Fire(Trigger::Started);
}

bool ResourceMgr::LoadBuildinAssetsManifest(const char* name)
{
    const AssetPtr manifest = LoadResource(name, "TextAsset");
    if (!manifest) {
        Log("[ResourceMgr] Buildin asset manifest can not be found: {}", name);
        return true;
    }
    const auto entries = AssetManifestEntry::LoadString(manifest->bytes);
    if (!entries) {
        SetAndLogError("Buildin asset manifest has invalid format: " + manifest->bytes);
        FireError();
        return false;
    }
    for (const AssetManifestEntry& entry : *entries) m_manifests.buildin.insert_or_assign(entry.asset, entry);
    Log("[ResourceMgr] Buildin asset manifest loaded: {} entries", entries->size());
    return true;
}

// Used if no server has a valid manifest. Bundles downloaded earlier are still in the cache.
void ResourceMgr::UseLastManifest(UpdatingContext& context)
{
    auto entries = AssetManifestEntry::LoadString(Preferences::GetText(context.manifestContentKey));
    if (!entries || entries->empty()) return;
    for (AssetManifestEntry& entry : *entries) { // a newer version of the game may contain newer bundles
        const auto own = m_manifests.buildin.find(entry.asset);
        if (own != m_manifests.buildin.end() && own->second.version >= entry.version) entry = own->second;
    }
    m_manifests.Enter(*entries);
    context.currentManifestCRC = Preferences::GetText(context.manifestCrcKey);
    Log("[ResourceMgr] The last manifest goes on: CRC[{}]", context.currentManifestCRC);
}

// ---- bundles on the servers

namespace
{
struct Manifest
{
    std::string text;
    std::vector<AssetManifestEntry> entries;
};

std::optional<Manifest> ReadManifest(const WebRequest& request, const char* name)
{
    const auto bundle = request.GetBundle();
    if (!bundle) {
        LogError("Asset manifest can not be loaded as AssetBundle.");
        return {};
    }
    const AssetPtr asset = bundle->Load(name, "TextAsset");
    if (!asset) {
        LogError("Asset manifest can not be found in AssetBundle.");
        return {};
    }
    auto entries = AssetManifestEntry::LoadString(asset->bytes);
    if (!entries) {
        LogError("Asset manifest has invalid format: {}", asset->bytes);
        return {};
    }
    return Manifest{asset->bytes, std::move(*entries)};
}
} // namespace

Process ResourceMgr::UpdatingProcess(UpdatingContext* context)
{
    Log("[ResourceMgr] Begin updating process.");
    context->currentManifestCRC = context->buildinManifestCRC;
    const auto answer = co_await m_servers.ProbeNetwork(m_formatPrefix + context->crcFile, true);
    if (!answer) co_return m_sm.Fire(Trigger::Skip);
    const auto serverCRC = Parse<std::uint32_t>(*answer);
    if (!serverCRC) {
        LogError("Asset manifest CRC has invalid format: \"{}\"", *answer);
        co_return m_sm.Fire(Trigger::Skip);
    }
    const std::string& folder = *answer;
    context->currentManifestCRC = folder;
    m_sm.Fire(Trigger::DoneCheckingManifest);

    if (!LoadBuildinAssetsManifest(context->buildinManifestName)) co_return;
    const auto buildinCRC = Parse<std::uint32_t>(context->buildinManifestCRC);
    if (!buildinCRC) {
        LogError("Buildin asset manifest CRC has invalid format: \"{}\"", context->buildinManifestCRC);
        co_return FireError();
    }
    if (buildinCRC == serverCRC) {
        Log("[ResourceMgr] Buildin asset manifest matches latest.");
        co_return m_sm.Fire(Trigger::SameManifest);
    }

    const std::string saved = Preferences::GetText(context->manifestCrcKey);
    const bool isChanged = saved != folder;
    const auto version = static_cast<std::int32_t>(Preferences::GetInt(context->manifestVersionKey) + isChanged);
    if (isChanged) Log("[ResourceMgr] Asset manifest CRC not match: Old[{}] New[{}]", saved, folder);
    const std::string url = m_servers.UrlOf(context->manifestFile, folder);
    const WebRequest request = co_await m_servers.SmartDownload({.url = url,
                                                                 .version = version,
                                                                 .crc = *serverCRC,
                                                                 .timeout = kManifestTimeout,
                                                                 .tryCount = kManifestTries,
                                                                 .checkInternetReachability = true,
                                                                 .promptRetry = false});
    // The checksum, which is the name of the folder, may have been damaged during the transfer, so it is requested again.
    if (!request.IsOk() && co_await m_servers.PromptRetry(url)) {
        m_servers.RefeshUrlVersion();
        co_return static_cast<void>(UpdatingProcess(context));
    }
    const auto manifest = request.IsOk() ? ReadManifest(request, context->manifestAssetName) : std::nullopt;
    if (!manifest) co_return m_sm.Fire(Trigger::Skip);

    if (context->clearAllAssets) m_manifests.all.clear();
    const auto needed = m_manifests.Enter(manifest->entries);
    Log("[ResourceMgr] Asset manifest loaded: CRC[{}] VER[{}]", folder, version);
    if (!isChanged) {
        Log("[ResourceMgr] Asset manifest not changed.");
        co_return m_sm.Fire(Trigger::SameManifest);
    }

    m_sm.Fire(Trigger::DifferentManifest);
    const auto before = AssetManifestEntry::LoadString(Preferences::GetText(context->manifestContentKey));
    auto changed = CompareManifest(before.value_or(std::vector<AssetManifestEntry>{}), needed);
    for (AssetManifestEntry& entry : changed)
        entry.url = m_servers.UrlOf(entry.asset + CommonDef::ASSET_BUNDLE_EXTENTION, folder);
    if (!co_await DownloadAll(std::move(changed))) co_return FireError();

    // Stored only now, so that an interrupted update starts again. It finds the bundles it has already downloaded in the cache.
    Preferences::SetText(context->manifestContentKey, manifest->text);
    Preferences::SetInt(context->manifestVersionKey, version);
    Preferences::SetText(context->manifestCrcKey, folder);
    Preferences::Save();
    Log("[ResourceMgr] All assets are up to date.");
    m_sm.Fire(Trigger::DoneUpdating);
}

Process ResourceMgr::CheckForUpdate()
{
    if (m_useBuiltinRes) co_return;
    Log("[ResourceMgr] Begin checking for update.");
    m_servers.RefeshUrlVersion();
    const auto answer = co_await m_servers.ProbeNetwork(m_formatPrefix + m_mainContext.crcFile, false);
    if (!answer) co_return;
    m_mainContext.needUpdate = *answer != m_mainContext.currentManifestCRC;
    Log("[ResourceMgr] {}", m_mainContext.needUpdate ? "Update avaiable." : "Asset manifest is up to date.");
}

// Downloads bundles one after the other into the cache. Returns false if one of them fails.
Task<bool> ResourceMgr::DownloadAll(std::vector<AssetManifestEntry> entries, Purpose purpose)
{
    const auto setUpdating = [this](const std::string& asset, bool isUpdating) {
        const auto entry = m_manifests.all.find(asset);
        if (entry != m_manifests.all.end()) entry->second.isUpdating = isUpdating;
    };
    Log("[ResourceMgr] Asset to be download: {}", entries.size());
    m_servers.downloads = {.total = static_cast<int>(entries.size())};
    for (const AssetManifestEntry& entry : entries) {
        m_servers.downloads.totalSize += static_cast<double>(entry.size);
        setUpdating(entry.asset, true);
    }
    m_updatingEntries.assign(std::make_move_iterator(entries.begin()), std::make_move_iterator(entries.end()));
    // Bundles that are still missing are downloaded when they are needed.
    const Guard over = [&] {
        for (const AssetManifestEntry& entry : m_updatingEntries) setUpdating(entry.asset, false);
        m_updatingEntries.clear();
        m_currentName.clear();
    };
    OnProgressChanged("");

    while (!m_updatingEntries.empty()) {
        const AssetManifestEntry entry = std::move(m_updatingEntries.front());
        m_updatingEntries.pop_front();
        const Guard fetched = [&] { setUpdating(entry.asset, false); };
        m_currentName = entry.asset;
        m_servers.downloads.Next(static_cast<double>(entry.size));
        const WebRequest request = co_await m_servers.SmartDownload({.asset = entry.asset,
                                                                     .url = entry.url,
                                                                     .version = entry.version,
                                                                     .crc = entry.crc,
                                                                     .zeroSpeedTimeout = kStallTimeout,
                                                                     .tryCount = kBundleTries,
                                                                     .checkInternetReachability = kCheckInternet,
                                                                     .promptRetry = purpose != Purpose::HotUpdate});
        if (!request.IsOk()) {
            SetAndLogError(fmt::format("{}/{} {} download error: \"{}\" URL:\"{}\"", m_servers.downloads.done + 1,
                                       m_servers.downloads.total, entry.ToString(), m_servers.DownloadError(), entry.url));
            co_return false;
        }
        setUpdating(entry.asset, false);
        if (purpose == Purpose::Update && IsAutoLoad(entry.asset))
            co_await LoadBundle(entry.asset, "UpdatingAutoLoad", 0, false);
        m_servers.downloads.Finish();
        Log("[ResourceMgr] {}/{} {} downloaded.", m_servers.downloads.done, m_servers.downloads.total, entry.ToString());
        OnProgressChanged(entry.asset);
    }
    co_return true;
}

// ---- hot updates: single bundles named by the game server

Process ResourceMgr::DownloadHotUpdatesProcess()
{
    if (!co_await ApplyHotUpdates()) co_return FireError();
    m_sm.Fire(Trigger::DoneHotUpdating);
}

Task<bool> ResourceMgr::ApplyHotUpdates()
{
    const std::string text = Preferences::GetText("HotUpdates");
    if (text.empty()) {
        Log("[ResourceMgr] HotUpdate info not present.");
        co_return true;
    }
    const std::string folder = Preferences::GetText("HotUpdatesVersion");
    auto entries = AssetManifestEntry::LoadString(text);
    if (!entries || entries->empty() || !IsSafeAssetName(folder)) {
        Log("[ResourceMgr] HotUpdate empty update info.");
        ForgetHotUpdates();
        co_return true;
    }
    if (!m_servers.AreThere()) {
        LogWarning("HotUpdate waits for a start with an asset server.");
        co_return true;
    }

    std::vector<AssetManifestEntry> changed;
    for (AssetManifestEntry& entry : *entries) {
        if (m_manifests.IsCurrent(entry)) continue;
        entry.url = m_servers.UrlOf(entry.asset + CommonDef::ASSET_BUNDLE_EXTENTION, folder);
        changed.push_back(std::move(entry));
    }
    if (changed.empty()) {
        Log("HotUpdate no asset to update.");
        ForgetHotUpdates();
        co_return true;
    }
    // Later starts find the bundles in the cache, unless a newer manifest or damage has removed them.
    for (bool isDone = false; !isDone;) {
        const std::int64_t tries = Preferences::GetInt("HotUpdatesRetry");
        if (tries >= kHotUpdateTries) {
            Log("HotUpdate reach retry max, skip.");
            GiveUpHotUpdates(); // the game continues with the bundles that it has
            co_return true;
        }
        Preferences::SetInt("HotUpdatesRetry", tries + 1);
        Preferences::Save();
        isDone = co_await DownloadAll(changed, Purpose::HotUpdate);
        if (!isDone && tries + 1 < kHotUpdateTries && !co_await m_servers.PromptRetry(changed.front().url)) co_return false;
        m_error.clear(); // otherwise preloading would fail because of this download
    }
    Preferences::Delete("HotUpdatesRetry");
    Preferences::SetInt("HotUpdatesReady", 1);
    Preferences::Save();
    Log("HotUpdate done, mark as ready.");
    for (AssetManifestEntry& entry : changed) m_manifests.Replace(std::move(entry));
    co_return true;
}

// ---- preloading

Process ResourceMgr::InitializingProcess()
{
    Log("[ResourceMgr] Begin initializing process.");
    std::vector<std::string> bundles;
    for (const auto& [name, entry] : m_manifests.buildin) bundles.push_back(name);
    for (std::size_t i = 0; i < bundles.size(); ++i) {
        m_progress = static_cast<float>(i) / static_cast<float>(bundles.size());
        m_currentName = bundles[i];
        if (co_await LoadBundle(bundles[i], "ResInitialize", 0, false)) UnloadAssetBundle(bundles[i], "ResInitialize");
    }
    Preferences::SetText("ResourceInitialized", m_mainContext.buildinManifestCRC);
    m_error.clear();
    m_sm.Fire(Trigger::DoneInitializing);
}

Process ResourceMgr::PreloadingProcess()
{
    Log("[ResourceMgr] Begin preloading process.");
    const std::vector<std::string> bundles = m_preloadBundles;
    for (std::size_t i = 0; i < bundles.size(); ++i) {
        m_progress = static_cast<float>(i) / static_cast<float>(bundles.size());
        m_currentName = bundles[i];
        co_await LoadBundle(bundles[i], "ResPreload", 0, false); // remains loaded until the program ends
        if (!m_error.empty()) co_return FireError();
    }
    m_progress = 1;
    m_sm.Fire(Trigger::DonePreloading);
}

Process ResourceMgr::AddPreloadingProcess()
{
    Log("[ResourceMgr] Begin add preloading process.");
    for (const auto* table : {&m_manifests.buildin, &m_manifests.all}) {
        std::vector<std::string> bundles;
        for (const auto& [name, entry] : *table)
            if (IsAutoLoad(name)) bundles.push_back(name);
        for (const std::string& bundle : bundles) {
            co_await LoadBundle(bundle, "AddResPreload", 0, false);
            OnProgressChanged(bundle);
        }
    }
    m_sm.Fire(Trigger::DonePreloading);
}

} // namespace kelmor
