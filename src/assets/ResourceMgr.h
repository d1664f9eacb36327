#pragma once

#include "assets/AssetManifest.h"
#include "assets/AssetServers.h"
#include "assets/AssetTables.h"
#include "core/ITask.h"
#include "engine/Singleton.h"
#include "engine/StateMachine.h"

#include <algorithm>
#include <functional>
#include <list>

namespace kelmor
{

// Assets lie in bundles. A bundle is loaded as long as somebody holds it:
//     if (co_await ResourceMgr::LoadAssetBundle("city", "ManorMgr")) {
//         const AssetPtr map = ResourceMgr::Load("city", "map", "Texture2D");
//         ResourceMgr::UnloadAssetBundle("city", "ManorMgr");
//     }
// What has been taken out stays. Of a bundle that isn't there, Load gives the placeholder that the sheets name; an
// AssetPlaceholder tells when the asset itself has come. Before the manager exists there are no assets.
//
// The second half brings the bundles up to date: see AssetStart.h for its course.
class ResourceMgr final : public Singleton<ResourceMgr>, public ITask
{
    PLAIN_COMPONENT(ResourceMgr)
public:
    // ---- bundles

    // True: the caller holds the bundle, and gives it back once. False: it can't be loaded, or is being updated. The reason
    // is for the log. Whoever ends in the middle of it leaves nothing behind.
    static Task<bool> LoadAssetBundle(std::string bundle, std::string reason, int requesterId = 0);
    static void UnloadAssetBundle(std::string_view bundle, std::string_view reason);
    static std::shared_ptr<const Bundle> GetLoadedAssetBundle(std::string_view bundle);
    static void UnloadAll();

    static int GenerateRequesterId(); // for whoever may have to give up a load before its process ends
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
    // Has it fetched next. False if it isn't waiting for that.
    static bool Prioritize(std::string_view bundle);

    struct Place
    {
        std::string url;
        std::int32_t version = 0; // 0: not kept on the device
        std::uint32_t crc = 0;
    };
    static Place GetAssetUrl(std::string_view bundle);

    // ---- assets

    static AssetPtr Load(std::string_view bundle, std::string_view name, std::string_view type = kAnyKind, bool report = true,
                         bool* isPlaceholder = nullptr);
    static bool CanLoad(std::string_view bundle); // something of it, now
    static std::vector<AssetPtr> LoadAll(std::string_view bundle, bool report = true);
    static std::vector<std::string> GetAssetNames(std::string_view bundle);

    static void LoadInfo(); // reads the sheets of assets and bundles
    static const AssetInfo* GetAssetInfo(std::string_view bundle, std::string_view name, std::string_view type);
    static const AssetInfo* GetAssetInfo(std::string_view name, std::string_view type);
    static const BundleInfo* GetBundleInfo(std::string_view bundle);
    static bool IsAutoLoad(std::string_view bundle);
    static std::string_view ToResType(std::string_view word); // of a sheet: "FX" is "FXConfig"

    // Asked first when set: assets from elsewhere, while they are being worked on.
    using ExternalLoader = std::function<AssetPtr(std::string_view bundle, std::string_view name, std::string_view type)>;
    using ExternalLoaderAll = std::function<std::vector<AssetPtr>(std::string_view bundle)>;
    static void SetExternalLoader(ExternalLoader one, ExternalLoaderAll all);
    static bool IsExternal(std::string_view bundle);

    // A bundle has become available. Without a name: it is known what will be fetched.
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
    // Each version address tells the checksum of the manifest that lies at the asset address of the same place.
    void BeginUpdate(std::vector<std::string> versionAddresses, std::vector<std::string> assetAddresses);
    void Skip() { m_sm.Fire(Trigger::Skip); }
    void BeginInitialize(); // opens every bundle that came with the game once
    void BeginPreload(std::vector<std::string> bundles);
    bool BeginAddUpdate();    // the additional bundles, while the game runs; false: there is nothing to fetch
    Process CheckForUpdate(); // NeedUpdate tells afterwards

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

    bool UseBuiltinRes() const { return m_useBuiltinRes; } // no server is asked
    bool IsBuiltinResUpToDate() const;
    bool NeedUpdate() const { return m_mainContext.needUpdate || m_addContext.needUpdate; }
    static int AssetUrlIndex() { return Exists() ? Instance().m_servers.Index() : 0; } // the server in use
    static std::string AssetBaseUrl() { return Exists() ? Instance().m_servers.BaseUrl() : ""; }
    std::string GetEssentialAssetsVersion() const; // for the log-in
    // Whether the next start can fetch something new: the lines can be read, and there are servers to ask.
    static bool CanUpdateTo(std::string_view folder, std::string_view manifest);
    const std::string& Error() const { return m_error; }

    float Progress() const;
    const DownloadProgress& Downloads() const { return m_servers.downloads; }
    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override { return Progress(); }
    std::string TaskDescription() const override;

    static void ClearCaches(); // the next start fetches everything anew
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

    // There are two manifests: that of the game, and an additional one whose bundles may come later.
    struct UpdatingContext
    {
        const char* crcFile; // beside the game and on the servers
        const char* manifestFile;
        const char* manifestAssetName;
        const char* buildinManifestName;
        const char *manifestContentKey, *manifestVersionKey, *manifestCrcKey; // of the preferences: what was last applied
        bool clearAllAssets;
        std::string currentManifestCRC{}; // names the servers' folder
        std::string buildinManifestCRC{};
        bool needUpdate = false;
    };

    struct LoadedAssetBundleEntry
    {
        std::shared_ptr<const Bundle> bundle;
        int refCount = 1;
    };

    // ResourceMgr.cpp: the course of the update
    void Created() override;
    bool Is(std::initializer_list<State> states) const { return std::ranges::find(states, m_sm.Current()) != states.end(); }
    bool TryFire(Trigger trigger, std::string_view what);
    void SetAndLogError(std::string error);
    void FireError() { Later(0, &ResourceMgr::DelayedFireError); } // the failing step ends first
    void DelayedFireError() { m_sm.Fire(Trigger::Error); }
    bool HasServers() const { return !m_useBuiltinRes && m_servers.AreThere(); }
    void OnEntryCheckingManifest() { UpdatingProcess(&m_mainContext); }
    void OnEntryDownloadingHotUpdates(const Machine::Transition& transition);
    void OnEntryAddUpdating();
    void OnEntryAddPreloading(const Machine::Transition& transition);
    Process OnEntryError();

    // AssetUpdate.cpp: its steps
    Process StartupProcess();
    Process UpdatingProcess(UpdatingContext* context);
    Process DownloadHotUpdatesProcess();
    Process InitializingProcess();
    Process PreloadingProcess();
    Process AddPreloadingProcess();
    Task<bool> ApplyHotUpdates();
    Task<bool> DownloadAll(std::vector<AssetManifestEntry> entries);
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
    std::string m_formatPrefix; // of the checksum files on the servers
    std::vector<std::string> m_preloadBundles;
    std::list<AssetManifestEntry> m_updatingEntries; // what still waits for its download
    std::string m_currentName;
    float m_progress = 0; // of initialising and preloading
    std::string m_error;

    TextMap<LoadedAssetBundleEntry> m_loadedAssetBundles;
    TextMap<int> m_loadingAssetBundles; // and who fetches them
    int m_requesterSid = 0;
};

} // namespace kelmor
