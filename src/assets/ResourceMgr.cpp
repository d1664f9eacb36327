#include "assets/ResourceMgr.h"

#include "assets/CommonDef.h"
#include "assets/HotUpdates.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "config/ResourceLoader.h"
#include "core/Ask.h"
#include "engine/DiskCache.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/TextFormat.h"
#include "platform/Services.h"

namespace kelmor
{

static const Setting<bool> kUseBuiltin{"UseBuiltinResources", true};
static const Setting<std::string> kAssetFormat{CommonDef::CFG_KEY_ASSET_FORMAT, ""};
static const Setting<bool> kReportErrors{"ResourceMgrErrorFaultvineLogEnabled", true};

Event<std::string> ResourceMgr::OnProgressChanged;

void ResourceMgr::Created()
{
    m_mainContext = {.crcFile = CommonDef::ASSET_MANIFEST_CRC,
                     .manifestFile = "manifest.ab",
                     .manifestAssetName = CommonDef::ASSET_MANIFEST_NAME,
                     .buildinManifestName = CommonDef::BUILDIN_ASSET_MANIFEST_NAME,
                     .manifestContentKey = "ManifestContent",
                     .manifestVersionKey = "ManifestVersion",
                     .manifestCrcKey = "ManifestCRC",
                     .clearAllAssets = true};
    m_addContext = {.crcFile = CommonDef::ADD_ASSET_MANIFEST_CRC,
                    .manifestFile = "add_manifest.ab",
                    .manifestAssetName = CommonDef::ADD_ASSET_MANIFEST_NAME,
                    .buildinManifestName = CommonDef::BUILDIN_ADD_ASSET_MANIFEST_NAME,
                    .manifestContentKey = "AddManifestContent",
                    .manifestVersionKey = "AddManifestVersion",
                    .manifestCrcKey = "AddManifestCRC",
                    .clearAllAssets = false};
    m_servers.RefeshUrlVersion();
    SetBundleLoad(
        [](std::string_view bundle, std::string_view name, std::string_view kind) { return Load(bundle, name, kind); });

    m_sm.In(State::Init).To(Trigger::Init, State::Starting).To(Trigger::Skip, State::Started);
    m_sm.In(State::Starting)
        .To(Trigger::Started, State::Started)
        .To(Trigger::Error, State::Started)
        .Enter(&ResourceMgr::StartupProcess);
    m_sm.In(State::Started).To(Trigger::BeginUpdate, State::CheckingManifest).To(Trigger::Skip, State::DownloadingHotUpdates);
    m_sm.In(State::CheckingManifest)
        .To(Trigger::DoneCheckingManifest, State::LoadingManifest)
        .To(Trigger::Skip, State::DownloadingHotUpdates)
        .To(Trigger::Error, State::Error)
        .Enter(&ResourceMgr::OnEntryCheckingManifest);
    m_sm.In(State::LoadingManifest)
        .To(Trigger::SameManifest, State::DownloadingHotUpdates)
        .To(Trigger::DifferentManifest, State::DownloadingAssets)
        .To(Trigger::Skip, State::DownloadingHotUpdates)
        .To(Trigger::Error, State::Error)
        .Ignore(Trigger::DoneCheckingManifest);
    m_sm.In(State::DownloadingAssets)
        .To(Trigger::DoneUpdating, State::DownloadingHotUpdates)
        .To(Trigger::Skip, State::DownloadingHotUpdates)
        .To(Trigger::Error, State::Error);
    m_sm.In(State::DownloadingHotUpdates)
        .To(Trigger::DoneHotUpdating, State::Updated)
        .To(Trigger::Error, State::Error)
        .Enter(&ResourceMgr::OnEntryDownloadingHotUpdates);
    m_sm.In(State::Updated)
        .To(Trigger::BeginInitializing, State::Initializing)
        .To(Trigger::DoneInitializing, State::Initialized)
        .To(Trigger::BeginPreloading, State::Preloading)
        .To(Trigger::Skip, State::AllDone)
        .To(Trigger::Error, State::Error);
    m_sm.In(State::Initializing)
        .To(Trigger::DoneInitializing, State::Initialized)
        .To(Trigger::Error, State::Error)
        .Enter(&ResourceMgr::InitializingProcess);
    m_sm.In(State::Initialized).To(Trigger::BeginPreloading, State::Preloading).To(Trigger::Error, State::Error);
    m_sm.In(State::Preloading)
        .To(Trigger::DonePreloading, State::AllDone)
        .To(Trigger::Error, State::Error)
        .Enter(&ResourceMgr::PreloadingProcess);
    m_sm.In(State::AllDone)
        .To(Trigger::BeginAddUpdate, State::AddUpdating)
        .To(Trigger::SkipAddUpdate, State::AddPreloading)
        .Ignore(Trigger::Skip)
        .Ignore(Trigger::Error);
    // Errors in the additional bundles don't stop the game.
    m_sm.In(State::AddUpdating)
        .To(Trigger::Skip, State::AddPreloading)
        .To(Trigger::Error, State::AddPreloading)
        .To(Trigger::SameManifest, State::AddPreloading)
        .To(Trigger::DoneUpdating, State::AddPreloading)
        .Ignore(Trigger::DoneCheckingManifest)
        .Ignore(Trigger::DifferentManifest)
        .Enter(&ResourceMgr::OnEntryAddUpdating);
    m_sm.In(State::AddPreloading)
        .To(Trigger::DonePreloading, State::AddDone)
        .Ignore(Trigger::Error)
        .Enter(&ResourceMgr::OnEntryAddPreloading);
    m_sm.In(State::AddDone).Ignore(Trigger::Skip).Ignore(Trigger::Error);
    m_sm.In(State::Error)
        .Again(Trigger::Error)
        .To(Trigger::Quit, State::Fini)
        .Ignore(Trigger::Skip)
        .Enter(&ResourceMgr::OnEntryError);
}

// ---- called by the start-up

bool ResourceMgr::TryFire(Trigger trigger, std::string_view what)
{
    if (m_sm.CanFire(trigger)) return m_sm.Fire(trigger), true;
    LogWarning("ResourceMgr can not {} in state {}", what, EnumName(CurrentState()));
    return false;
}

void ResourceMgr::Init()
{
    m_useBuiltinRes = kUseBuiltin;
    TryFire(Trigger::Init, "init");
}

void ResourceMgr::BeginUpdate(std::vector<std::string> versionAddresses, std::vector<std::string> assetAddresses)
{
    const bool areEven = versionAddresses.size() == assetAddresses.size();
    if (!areEven)
        LogError("assetVersionAddresses.Length({}) does not match assetAddress.Length({})", versionAddresses.size(),
                 assetAddresses.size());
    m_servers.Use(std::move(versionAddresses), std::move(assetAddresses));
    m_formatPrefix = Preferences::GetText(CommonDef::CFG_KEY_ASSET_FORMAT);
    if (m_formatPrefix.empty()) m_formatPrefix = kAssetFormat;
    if (!m_formatPrefix.empty()) m_formatPrefix += '_';
    if (areEven && HasServers())
        TryFire(Trigger::BeginUpdate, "begin update");
    else
        m_sm.Fire(Trigger::Skip);
}

void ResourceMgr::BeginInitialize()
{
    const bool wasDone = Preferences::GetText("ResourceInitialized") == m_mainContext.buildinManifestCRC;
    if (m_sm.CanFire(Trigger::BeginInitializing) && wasDone)
        m_sm.Fire(Trigger::DoneInitializing);
    else
        TryFire(Trigger::BeginInitializing, "begin initializing");
}

void ResourceMgr::BeginPreload(std::vector<std::string> bundles)
{
    if (m_sm.CanFire(Trigger::BeginPreloading)) m_preloadBundles = std::move(bundles);
    TryFire(Trigger::BeginPreloading, "begin preloading");
}

bool ResourceMgr::BeginAddUpdate()
{
    if (HasServers()) return TryFire(Trigger::BeginAddUpdate, "begin add updating");
    if (m_sm.CanFire(Trigger::SkipAddUpdate)) m_sm.Fire(Trigger::SkipAddUpdate);
    return false;
}

// ---- actions of the states

void ResourceMgr::OnEntryDownloadingHotUpdates(const Machine::Transition& transition)
{
    const auto [source, destination, trigger] = transition;
    if (trigger == Trigger::Skip) {
        const bool isUnknown = source == State::CheckingManifest || source == State::Started;
        if (isUnknown && !LoadBuildinAssetsManifest(m_mainContext.buildinManifestName)) return;
        if (source != State::Started) UseLastManifest(m_mainContext);
    }
    DownloadHotUpdatesProcess();
}

void ResourceMgr::OnEntryAddUpdating()
{
    m_servers.downloads = {};
    UpdatingProcess(&m_addContext);
}

void ResourceMgr::OnEntryAddPreloading(const Machine::Transition& transition)
{
    if (transition.trigger == Trigger::Skip || transition.trigger == Trigger::SkipAddUpdate)
        LoadBuildinAssetsManifest(m_addContext.buildinManifestName);
    if (transition.trigger == Trigger::Skip) UseLastManifest(m_addContext);
    AddPreloadingProcess();
}

Process ResourceMgr::OnEntryError()
{
    if (kReportErrors) Report(Service::CrashReporter, "log", {{"text", "ResourceMgr.OnEntryError: " + m_error}});
    co_await Notice("AUTO_UPDATE_ERROR_DLG_TITLE", Text("AUTO_UPDATE_ERROR_DLG_MSG", {m_error}),
                    {.yes = "AUTO_UPDATE_ERROR_DLG_CONFIRM"});
    if (m_sm.CanFire(Trigger::Quit)) m_sm.Fire(Trigger::Quit);
}

void ResourceMgr::SetAndLogError(std::string error)
{
    m_error = std::move(error);
    LogError("{}", m_error);
}

// ---- queries

bool ResourceMgr::IsBuiltinResUpToDate() const
{
    return !HasServers() || m_mainContext.currentManifestCRC == m_mainContext.buildinManifestCRC;
}

// The checksum of the design data, or "0" if it has no version yet.
std::string ResourceMgr::GetEssentialAssetsVersion() const
{
    const AssetManifestEntry* design = m_manifests.Find(CommonDef::AB_DESIGN);
    return std::to_string(design && design->version > 0 ? design->crc : 0);
}

bool ResourceMgr::CanUpdateTo(std::string_view folder, std::string_view manifest)
{
    const auto entries = AssetManifestEntry::LoadString(manifest);
    if (!entries || !IsSafeAssetName(folder)) {
        LogError("The server names an asset update that can't be read.");
        return false;
    }
    if (!Exists() || !Instance().m_servers.AreThere()) {
        LogWarning("The server names an asset update, but there is no asset server to fetch it from.");
        return false;
    }
    if (AreGivenUp(folder, manifest)) {
        LogWarning("The server names an asset update that couldn't be downloaded today.");
        return false;
    }
    if (IsInstalled(folder, manifest)) return false;
    const AssetManifests& ours = Instance().m_manifests;
    return !std::ranges::all_of(*entries, [&](const AssetManifestEntry& entry) { return ours.IsCurrent(entry); });
}

float ResourceMgr::Progress() const
{
    if (Success()) return 1;
    if (Is({State::Initializing, State::Initialized, State::Preloading})) return m_progress;
    return static_cast<float>(m_servers.downloads.Share());
}

std::string ResourceMgr::TaskDescription() const
{
    const auto say = [](const char* key, const auto&... args) { return Format(Localisation::Get(key), args...); };
    const auto bytes = [](double count, int decimals) { return KUtility::GetFriendlyBytes(Truncate(count), decimals); };
    const auto download = [&](const char* key) {
        return say(key, bytes(m_servers.downloads.doneSize + m_servers.downloads.received, 0),
                   bytes(m_servers.downloads.totalSize, 0), bytes(m_servers.downloads.speed.Recent(), 1));
    };
    switch (CurrentState()) {
    case State::Init:
    case State::Starting:
    case State::Started:
    case State::CheckingManifest:
    case State::LoadingManifest:
        return say("RESOURCE/STATE_CHECKING_FOR_UPDATE");
    case State::DownloadingAssets:
    case State::DownloadingHotUpdates:
        return download("RESOURCE/STATE_DOWNLOADING_ASSETS");
    case State::AddUpdating:
        return download("RESOURCE/STATE_DOWNLOADING_ADD_ASSETS");
    case State::Initializing:
        return say("RESOURCE/STATE_INITIALIZING", Progress() * 100, m_currentName);
    case State::Preloading:
    case State::AddPreloading:
        return say("RESOURCE/STATE_PRELOADING", Progress() * 100, m_currentName);
    case State::Error:
        return say("RESOURCE/STATE_ERROR", m_error);
    case State::AllDone:
    case State::AddDone:
        return say("RESOURCE/STATE_ALL_DONE");
    case State::Fini:
        return say("RESOURCE/STATE_FINISHED");
    case State::Updated:
    case State::Initialized:
        return say("RESOURCE/STATE_DEFAULT");
    }
    return {};
}

// ---- stored data

void ResourceMgr::ClearCaches()
{
    for (const char* key : {"ManifestContent", "ManifestVersion", "ManifestCRC", "AddManifestContent", "AddManifestVersion",
                            "AddManifestCRC", "ResourceInitialized"})
        Preferences::Delete(key);
    DiskCache::Clear();
}

void ResourceMgr::OverrideAssetFormat(std::string_view format)
{
    if (format.empty())
        Preferences::Delete(CommonDef::CFG_KEY_ASSET_FORMAT);
    else
        Preferences::SetText(CommonDef::CFG_KEY_ASSET_FORMAT, format);
    Preferences::Save();
}

} // namespace kelmor
