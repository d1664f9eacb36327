#include "assets/CommonDef.h"
#include "assets/ResourceMgr.h"
#include "core/Restart.h"
#include "engine/DiskCache.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Log.h"

#include <algorithm>

namespace kelmor
{

// ---- status of a bundle

ResourceMgr::AssetStatus ResourceMgr::GetAssetBundleStatus(std::string_view bundle)
{
    if (IsBuildin(bundle) || IsExternal(bundle)) return AssetStatus::Builtin;
    if (!Exists()) return AssetStatus::NotExist;
    const auto& all = Instance().m_manifests.all;
    const auto entry = all.find(bundle);
    if (entry == all.end()) return AssetStatus::NotExist;
    return entry->second.isUpdating ? AssetStatus::Updating : AssetStatus::Ready;
}

bool ResourceMgr::IsBuildin(std::string_view bundle) { return Exists() && Instance().m_manifests.buildin.contains(bundle); }

ResourceMgr::Place ResourceMgr::GetAssetUrl(std::string_view bundle)
{
    const ResourceMgr& mgr = Instance();
    Place place;
    if (const AssetManifestEntry* entry = mgr.m_manifests.Find(bundle)) {
        place = {entry->url, entry->version, entry->crc};
        if (!place.url.empty()) return place;
    }
    const std::string file = std::string(bundle) + CommonDef::ASSET_BUNDLE_EXTENTION;
    const UpdatingContext& context = bundle.starts_with(CommonDef::ADD_PREFIX) ? mgr.m_addContext : mgr.m_mainContext;
    if (!mgr.HasServers() || IsBuildin(bundle))
        place.url = AssetServers::GetFullLocalPath(file);
    else
        place.url = mgr.m_servers.UrlOf(file, context.currentManifestCRC);
    return place;
}

bool ResourceMgr::Prioritize(std::string_view bundle)
{
    if (!Exists()) return false;
    auto& queue = Instance().m_updatingEntries;
    const auto entry = std::ranges::find(queue, bundle, &AssetManifestEntry::asset);
    if (entry == queue.end() || entry == queue.begin()) return false;
    queue.splice(queue.begin(), queue, entry);
    return true;
}

// ---- loading

Task<bool> ResourceMgr::LoadAssetBundle(std::string bundle, std::string reason, int requesterId)
{
    return LoadBundle(std::move(bundle), std::move(reason), requesterId, true);
}

// Waits for a request, but not for ever if the server stops sending. Time that the game spends in the background doesn't count.
static Task<void> Arrival(WebRequest request)
{
    double silence = 0;
    for (std::int64_t received = 0; !request.IsDone(); co_await NextFrame()) {
        silence = request.Received() == received ? silence + std::min(Clock::RealFrame(), 1.0) : 0;
        received = request.Received();
        if (kStallTimeout > 0 && silence >= kStallTimeout) request.Cancel();
    }
}

// Runs in the process of the caller and may continue after the manager is destroyed.
Task<bool> ResourceMgr::LoadBundle(std::string bundle, std::string reason, int requesterId, bool checkUpdating)
{
    const Ref<ResourceMgr> self = Exists() ? &Instance() : nullptr;
    const auto isOver = [&] { return !self || IsRestarting(); };
    if (isOver()) co_return false;
    if (self->Hold(bundle)) co_return true;
    if (checkUpdating && GetAssetBundleStatus(bundle) == AssetStatus::Updating) co_return false;

    // Another caller is already loading it.
    while (!isOver() && self->m_loadingAssetBundles.contains(bundle)) co_await NextFrame();
    if (isOver()) co_return false;
    if (self->Hold(bundle)) co_return true;
    self->m_loadingAssetBundles.emplace(bundle, requesterId);
    const Guard unmark = [&] {
        if (self) ClearLoadingAssetBundle(bundle, requesterId);
    };

    co_await Until(&DiskCache::IsReady);
    if (isOver()) co_return false;
    const Place place = GetAssetUrl(bundle);
    const WebRequest request = Fetch(place.url, {.version = place.version, .checksum = place.version != 0 ? place.crc : 0});
    self->m_servers.Track(bundle, request);
    const Guard untrack = [&] {
        if (self) self->m_servers.Untrack(bundle, request);
    };
    co_await Arrival(request);

    if (isOver()) co_return false;
    if (!request.IsOk()) {
        self->SetAndLogError(fmt::format("Failed to load AssetBundle \"{}\"\nError: \"{}\"\nRequester={}\nReason={}", place.url,
                                         request.Error(), requesterId, reason));
        co_return false;
    }
    auto loaded = request.GetBundle();
    if (!loaded) co_return false;
    if (self->Hold(bundle)) co_return true;
    self->m_loadedAssetBundles.emplace(bundle, LoadedAssetBundleEntry{std::move(loaded)});
    OnProgressChanged(bundle);
    co_return true;
}

bool ResourceMgr::Hold(std::string_view bundle)
{
    const auto entry = m_loadedAssetBundles.find(bundle);
    if (entry == m_loadedAssetBundles.end()) return false;
    ++entry->second.refCount;
    return true;
}

void ResourceMgr::UnloadAssetBundle(std::string_view bundle, std::string_view reason)
{
    if (!Exists()) return;
    auto& loaded = Instance().m_loadedAssetBundles;
    const auto entry = loaded.find(bundle);
    if (entry == loaded.end())
        LogWarning("AssetBundle not loaded, can not be unload: {}", bundle);
    else if (--entry->second.refCount == 0)
        loaded.erase(entry);
}

std::shared_ptr<const Bundle> ResourceMgr::GetLoadedAssetBundle(std::string_view bundle)
{
    if (!Exists()) return nullptr;
    const auto& loaded = Instance().m_loadedAssetBundles;
    const auto entry = loaded.find(bundle);
    return entry == loaded.end() ? nullptr : entry->second.bundle;
}

void ResourceMgr::UnloadAll()
{
    if (!Exists()) return;
    Instance().m_loadedAssetBundles.clear();
    Instance().m_servers.CancelAll();
}

// ---- requesters

int ResourceMgr::GenerateRequesterId() { return ++Instance().m_requesterSid; }

bool ResourceMgr::IsLoadingAssetBundle(std::string_view bundle)
{
    return Exists() && Instance().m_loadingAssetBundles.contains(bundle);
}

void ResourceMgr::ClearLoadingAssetBundle(std::string_view bundle, int requesterId)
{
    if (!Exists()) return;
    auto& loading = Instance().m_loadingAssetBundles;
    const auto mark = loading.find(bundle);
    if (mark == loading.end()) return;
    if (mark->second == requesterId)
        loading.erase(mark);
    else
        LogWarning("ClearLoadingAssetBundle {} current id({}) != requesterId({})", bundle, mark->second, requesterId);
}

} // namespace kelmor
