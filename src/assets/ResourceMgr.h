#pragma once

#include "assets/AssetManifest.h"
#include "assets/AssetServers.h"
#include "assets/AssetTables.h"
#include "core/ITask.h"
#include "engine/Find.h"
#include "engine/Singleton.h"
#include "engine/StateMachine.h"

#include <functional>
#include <list>

namespace kelmor
{

// Loads assets from bundles. A bundle remains loaded while it has at least one user:
//     if (co_await ResourceMgr::LoadAssetBundle("city", "ManorMgr")) {
//         const AssetPtr map = ResourceMgr::Load("city", "map", "Texture2D");
//         ResourceMgr::UnloadAssetBundle("city", "ManorMgr");
//     }
// Assets remain valid after their bundle is unloaded. If a bundle isn't available, Load returns the placeholder from the design
// sheets; an AssetPlaceholder reports when the real asset has arrived. Before the manager exists, there are no assets.
//
// The second half of the class updates the bundles. AssetStart.h starts the update.
class ResourceMgr final : public Singleton<ResourceMgr>, public ITask
{
    PLAIN_COMPONENT(ResourceMgr)
public:
    // ---- bundles

    // Returns true if the bundle is loaded; the caller must then unload it once. Returns false if it can't be loaded or is
    // being updated. The reason is only logged. If the calling process ends while waiting, the bundle is released
    // automatically.
    static Task<bool> LoadAssetBundle(std::string bundle, std::string reason, int requesterId = 0);
    static void UnloadAssetBundle(std::string_view bundle, std::string_view reason);
    static std::shared_ptr<const Bundle> GetLoadedAssetBundle(std::string_view bundle);
    static void UnloadAll();

    static int GenerateRequesterId(); // for callers that may have to cancel a load before their process ends
    static void ClearLoadingAssetBundle(std::string_view bundle, int requesterId = 0);
    static bool IsLoadingAssetBundle(std::string_view bundle);

    enum class AssetStatus
    {
        Ready,
        Builtin,
        Updating,
        NotExist
    };
    static AssetStatus GetAssetBundleStatus(std::string_view bundle);
    static bool IsBuildin(std::string_view bundle);
    // Moves the bundle to the front of the download queue. Returns false if it isn't in the queue.
    static bool Prioritize(std::string_view bundle);

    struct Place
    {
        std::string url;
        std::int32_t version = 0; // 0: isn't cached on the device
        std::uint32_t crc = 0;
    };
    static Place GetAssetUrl(std::string_view bundle);

    // ---- assets

    static AssetPtr Load(std::string_view bundle, std::string_view name, std::string_view type = kAnyKind, bool report = true,
                         bool* isPlaceholder = nullptr);
    static bool CanLoad(std::string_view bundle); // whether any asset of the bundle can be loaded now
    static std::vector<AssetPtr> LoadAll(std::string_view bundle, bool report = true);
    static std::vector<std::string> GetAssetNames(std::string_view bundle);

    static void LoadInfo(); // reads the design sheets about assets and bundles
    static const AssetInfo* GetAssetInfo(std::string_view bundle, std::string_view name, std::string_view type);
    static const AssetInfo* GetAssetInfo(std::string_view name, std::string_view type);
    static const BundleInfo* GetBundleInfo(std::string_view bundle);
    static bool IsAutoLoad(std::string_view bundle);
    static std::string_view ToResType(std::string_view word); // converts a type from the design sheets: "FX" is "FXConfig"

    // If set, this is called first. Used to load assets from other places during development.
    using ExternalLoader = std::function<AssetPtr(std::string_view bundle, std::string_view name, std::string_view type)>;
    using ExternalLoaderAll = std::function<std::vector<AssetPtr>(std::string_view bundle)>;
    static void SetExternalLoader(ExternalLoader one, ExternalLoaderAll all);
    static bool IsExternal(std::string_view bundle);

    // Raised when a bundle has become available. With an empty name: when the list of downloads is known.
    static Event<std::string> OnProgressChanged;

    // ---- the update

    enum class State
    {
        Init,
        Starting,
        Started,
        CheckingManifest,
        LoadingManifest,
        DownloadingAssets,
        DownloadingHotUpdates,
        Updated,
        Initializing,
        Initialized,
        Preloading,
        AddUpdating,
        AddPreloading,
        Error,
        AllDone,
        AddDone,
        Fini
    };

    void Init();
    // The two lists correspond: each version address has the checksum of the manifest at the asset address with the same index.
    void BeginUpdate(std::vector<std::string> versionAddresses, std::vector<std::string> assetAddresses);
    void Skip() { m_sm.Fire(Trigger::Skip); }
    void BeginInitialize(); // opens every bundle that came with the game once
    void BeginPreload(std::vector<std::string> bundles);
    bool BeginAddUpdate();    // downloads the additional bundles while the game is running; false if there are none
    Process CheckForUpdate(); // sets NeedUpdate

    State CurrentState() const { return m_sm.Current(); }
    bool Success() const { return Is({State::AllDone, State::AddDone}); }
    bool IsDone() const { return Is({State::AllDone, State::AddDone, State::Fini}); }
    bool IsStarting() const { return Is({State::Starting}); }
    bool IsUpdating() const
    {
        return Is({State::CheckingManifest, State::LoadingManifest, State::DownloadingAssets, State::DownloadingHotUpdates});
    }
    bool IsInitializing() const { return Is({State::Initializing}); }
    bool IsPreloading() const { return Is({State::Preloading}); }
    bool IsAddUpdating() const { return Is({State::AddUpdating, State::AddPreloading}); }
    bool IsAddUpdateDone() const { return Is({State::AddDone}); }
    bool HasAddUpdateBegunOrDone() const { return IsAddUpdating() || IsAddUpdateDone(); }

    bool UseBuiltinRes() const { return m_useBuiltinRes; } // true if no server is used
    bool IsBuiltinResUpToDate() const;
    bool NeedUpdate() const { return m_mainContext.needUpdate || m_addContext.needUpdate; }
    static int AssetUrlIndex() { return Exists() ? Instance().m_servers.Index() : 0; } // of the current server
    static std::string AssetBaseUrl() { return Exists() ? Instance().m_servers.BaseUrl() : ""; }
    std::string GetEssentialAssetsVersion() const; // sent at log-in
    // Whether the next start can download this update: the manifest is valid and there are asset servers.
    static bool CanUpdateTo(std::string_view folder, std::string_view manifest);
    const std::string& Error() const { return m_error; }

    float Progress() const;
    const DownloadProgress& Downloads() const { return m_servers.downloads; }
    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override { return Progress(); }
    std::string TaskDescription() const override;

    static void ClearCaches(); // the next start downloads everything again
    static void OverrideAssetFormat(std::string_view format);

private:
    enum class Trigger
    {
        Init,
        Started,
        Skip,
        Error,
        Quit,
        BeginUpdate,
        DoneCheckingManifest,
        SameManifest,
        DifferentManifest,
        DoneUpdating,
        DoneHotUpdating,
        BeginInitializing,
        DoneInitializing,
        BeginPreloading,
        DonePreloading,
        BeginAddUpdate,
        SkipAddUpdate
    };
    using Machine = StateMachine<State, Trigger, ResourceMgr>;

    // There are two manifests: the main one, and an additional one for bundles that are downloaded later.
    struct UpdatingContext
    {
        const char* crcFile; // name of the checksum file, which exists both locally and on the servers
        const char* manifestFile;
        const char* manifestAssetName;
        const char* buildinManifestName;
        // Keys in Preferences for the last manifest that was applied.
        const char *manifestContentKey, *manifestVersionKey, *manifestCrcKey;
        bool clearAllAssets;
        std::string currentManifestCRC{}; // also the name of the folder on the servers
        std::string buildinManifestCRC{};
        bool needUpdate = false;
    };

    struct LoadedAssetBundleEntry
    {
        std::shared_ptr<const Bundle> bundle;
        int refCount = 1;
    };

    // ResourceMgr.cpp: the states of the update
    void Created() override;
    bool Is(std::initializer_list<State> states) const { return Contains(states, m_sm.Current()); }
    bool TryFire(Trigger trigger, std::string_view what);
    void SetAndLogError(std::string error);
    void FireError() { Later(0, &ResourceMgr::DelayedFireError); } // delayed so that the failing step can end first
    void DelayedFireError() { m_sm.Fire(Trigger::Error); }
    bool HasServers() const { return !m_useBuiltinRes && m_servers.AreThere(); }
    void OnEntryCheckingManifest() { UpdatingProcess(&m_mainContext); }
    void OnEntryDownloadingHotUpdates(const Machine::Transition& transition);
    void OnEntryAddUpdating();
    void OnEntryAddPreloading(const Machine::Transition& transition);
    Process OnEntryError();

    // AssetUpdate.cpp: the steps of the update
    Process StartupProcess();
    Process UpdatingProcess(UpdatingContext* context);
    Process DownloadHotUpdatesProcess();
    Process InitializingProcess();
    Process PreloadingProcess();
    Process AddPreloadingProcess();
    Task<bool> ApplyHotUpdates();
    enum class Purpose
    {
        Update,
        HotUpdate // counts its own tries, and takes effect as a whole
    };
    Task<bool> DownloadAll(std::vector<AssetManifestEntry> entries, Purpose purpose = Purpose::Update);
    bool LoadBuildinAssetsManifest(const char* name);
    void UseLastManifest(UpdatingContext& context);

    // BundleLoading.cpp
    static Task<bool> LoadBundle(std::string bundle, std::string reason, int requesterId, bool checkUpdating);
    bool Hold(std::string_view bundle);

    Machine m_sm{*this, State::Init};
    UpdatingContext m_mainContext, m_addContext;
    AssetManifests m_manifests;
    AssetServers m_servers;
    bool m_useBuiltinRes = false;
    std::string m_formatPrefix; // for the checksum files on the servers
    std::vector<std::string> m_preloadBundles;
    std::list<AssetManifestEntry> m_updatingEntries; // waiting for their download
    std::string m_currentName;
    float m_progress = 0; // of initialising and preloading
    std::string m_error;

    TextMap<LoadedAssetBundleEntry> m_loadedAssetBundles;
    TextMap<int> m_loadingAssetBundles; // with the requester's id
    int m_requesterSid = 0;
};

} // namespace kelmor
