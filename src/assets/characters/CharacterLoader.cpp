#include "assets/characters/CharacterLoader.h"

#include "assets/ResourceMgr.h"
#include "config/Version.h"
#include "core/GameCore.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Guard.h"
#include "engine/Log.h"

namespace kelmor
{
namespace
{
using Status = ResourceMgr::AssetStatus;
bool IsThere(std::string_view bundle)
{
    const Status status = ResourceMgr::GetAssetBundleStatus(bundle);
    return status == Status::Ready || status == Status::Builtin;
}

// Returns the placeholder for models that don't have their own.
const char* DefaultFor(std::string_view model)
{
    if (model.starts_with("PFB_")) return "PFB_DEFAULT";
    return model.starts_with("RIG_") && model.ends_with("_Bust") ? "RIG_DEFAULT_Bust" : "RIG_DEFAULT";
}
} // namespace

Ref<CharacterLoader> CharacterLoader::BeginLoad(std::string model, LoadType type, LoadCallback onLoaded, Options options)
{
    if (IsRestarting() || Engine::IsQuitting()) return {};
    if (IsFull()) {
        LogWarning("Too many(>={}) CharacterLoaders.", MAX_COUNT);
        return {};
    }
    const auto bundle = KUtility::GetCharacterAssetBundleName(model);
    if (!bundle) {
        LogWarning("Bad character prefab name \"{}\".", model);
        return {};
    }
    Object& object = Object::Make(fmt::format("Load [{}[ from [{}]", model, *bundle),
                                  GameCore::Exists() ? &GameCore::Instance().GetObject() : nullptr);
    object.KeepOverScenes();
    auto& loader = object.Add<CharacterLoader>();
    loader.m_bundle = *bundle;
    loader.m_model = std::move(model);
    loader.m_type = type;
    loader.m_onLoaded = std::move(onLoaded);
    loader.m_options = std::move(options);
    return loader;
}

void CharacterLoader::Destroyed()
{
    --s_totalCount;
    if (m_started) --s_workingCount;
}

Process CharacterLoader::LoadProcess()
{
    const Guard done = [this] { GetObject().Destroy(); };
    const auto tell = [this](const Ref<Object>& model) {
        if (m_onLoaded && !m_cancelled)
            m_onLoaded(model, m_isPlaceholder);
        else if (model)
            CharacterDef::Unload(*model);
    };
    for (; IsBusy() && !IsOver(); co_await EndOfFrame()) {
    }
    if (m_options.strategy == AssetStrategy::Wait) {
        const auto hasArrived = [this] {
            return IsThere(m_bundle) || !ResourceMgr::Exists() || ResourceMgr::Instance().IsAddUpdateDone();
        };
        for (; !hasArrived() && !IsOver(); co_await NextFrame()) {
        }
    }
    if (IsOver()) co_return;
    if (m_options.strategy == AssetStrategy::Null && !IsThere(m_bundle)) {
        tell({});
        co_return;
    }

    m_started = true;
    ++s_workingCount;
    if (ResourceMgr::GetAssetBundleStatus(m_bundle) == Status::Updating) ResourceMgr::Prioritize(m_bundle);
    if (!IsThere(m_bundle)) m_isPlaceholder = UsePlaceholder();
    const bool isHeld =
        !CharacterDef::IsBundleCached(m_bundle) && co_await ResourceMgr::LoadAssetBundle(m_bundle, "AssetLoader");
    const Guard release = [isHeld, bundle = m_bundle] {
        if (isHeld) ResourceMgr::UnloadAssetBundle(bundle, "AssetLoader"); // the model keeps the assets that it needs
    };
    if (IsOver()) co_return;
    tell(CharacterDef::Load(m_model, m_type, m_options.awakeningType, m_options.giaFallback));
}

bool CharacterLoader::UsePlaceholder()
{
    const auto isUseful = [](const AssetInfo* info) {
        return info && !info->placeholderBundle.empty() && !info->placeholderName.empty();
    };
    const AssetInfo* info = ResourceMgr::GetAssetInfo(m_bundle, m_model, "GameObject");
    if (!isUseful(info)) info = ResourceMgr::GetAssetInfo("default", DefaultFor(m_model), "GameObject");
    if (!isUseful(info)) return false;
    LogWarning("Character asset \"{}\" not ready for \"{}\", use placeholder asset \"{}\" from \"{}\" instead.", m_bundle,
               m_model, info->placeholderName, info->placeholderBundle);
    m_bundle = info->placeholderBundle;
    m_model = info->placeholderName;
    return true;
}

// ---- preloading

void CharacterPreloader::PreLoad(std::string_view model, LoadType type)
{
    if (!model.empty() && !IsPreloaded(model, type)) m_preloadingList.push_back({std::string(model), type});
}

bool CharacterPreloader::IsPreloaded(std::string_view model, LoadType) const
{
    return CharacterDef::IsPrefabCached(model) || (m_loader && m_pending == model) ||
           Contains(m_preloadingList, model, &PreloadInfo::model);
}

void CharacterPreloader::Update()
{
    if (m_loader || m_preloadingList.empty() || !CharacterLoader::IsEmpty()) return;
    const PreloadInfo next = m_preloadingList.front();
    m_preloadingList.pop_front();
    m_pending = next.model;
    // Refused requests aren't repeated.
    m_loader = CharacterLoader::BeginLoad(next.model, next.type, [](const Ref<Object>& model, bool) {
        if (model) CharacterDef::Unload(*model);
    });
}

} // namespace kelmor
