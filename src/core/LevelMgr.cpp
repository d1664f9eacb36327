#include "core/LevelMgr.h"

#include "assets/ResourceMgr.h"
#include "config/Configurations.h"
#include "core/ConfigLayers.h"
#include "core/DeviceProbe.h"
#include "core/GameModes.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Scenes.h"
#include "engine/Text.h"
#include "engine/TextFormat.h"
#include "platform/Services.h"

namespace kelmor
{
namespace
{
constexpr double LOADING_BEGIN_WAIT_TIME = 0.5;
constexpr const char* SCENE_EMPTY = "Empty";

const Setting<int> kReportInterval{"LevelMgrCacheReportInterval", 10};

bool s_needUnloadUnusedAssets = false;

void Unload(const std::string& name, const Ref<Object>& level)
{
    level->Destroy();
    LevelMgr::SetNeedUnloadUnusedAssets();
    Log("level {} unloaded", name);
}

std::string SceneOf(const std::string& levelName) { return levelName.substr(0, levelName.find('@')); }
bool IsDone(const Ref<ITask>& task) { return !task || !task->TaskHasProgress() || task->TaskProgress() >= 1; }
} // namespace

LevelMgr::LevelMgr()
    : m_cache("Level",
              {.size = DeviceProbe::ForMemory("LevelMgrCacheSize_", 4),
               .least = DeviceProbe::ForMemory("LevelMgrCacheSizeMin_", 2),
               .shrinkFactor = DeviceProbe::ForMemory("LevelMgrCacheSizeShrinkFactor_", 0.5f),
               .reportInterval = kReportInterval},
              &Unload)
{}

void LevelMgr::SetNeedUnloadUnusedAssets() { s_needUnloadUnusedAssets = true; }

void LevelMgr::ShrinkCache()
{
    Log("LevelMgr.ShrinkCache");
    if (m_cache.Shrink()) SetNeedUnloadUnusedAssets();
}
void LevelMgr::ClearCache()
{
    m_activeLevel = nullptr;
    m_cache.Clear();
}

Object* LevelMgr::Current() const { return m_activeLevel && m_activeLevel->IsActive() ? m_activeLevel.Get() : nullptr; }

bool LevelMgr::LoadLevelAsync(const std::string& levelName, LevelOptions options)
{
    if (IsLoading()) return false;
    const std::string previous = m_load ? m_load->levelName : "DefaultLevelName";
    m_load = std::make_shared<Load>(Load{.levelName = levelName, .previousName = previous, .options = std::move(options)});
    ++m_loads;
    LoadLevelProcess(m_load);
    return true;
}

void LevelMgr::LoadWorld(proto::GameMode mode, const std::string& levelName, LevelOptions options)
{
    if (GameModes::Current() != mode) return; // the answer was late: the player is already in another mode
    m_next.Stop();
    if (IsLoading())
        m_next = LoadWhenFree(mode, levelName, std::move(options));
    else
        LoadLevelAsync(levelName, std::move(options));
}

Process LevelMgr::LoadWhenFree(proto::GameMode mode, std::string levelName, LevelOptions options)
{
    co_await Until([this] { return !IsLoading(); });
    if (GameModes::Current() == mode) LoadLevelAsync(levelName, std::move(options));
}

Process LevelMgr::LoadLevelProcess(LoadPtr load)
{
    const double begun = Clock::Real();
    ++m_unfinished;
    const Guard ended = [this, load] {
        load->isPlaced = true;
        --m_unfinished;
    };

    co_await LeaveLast(load);
    bool stands = false;
    try {
        stands = co_await Place(load);
    } catch (...) {
        LogFailure("level " + load->levelName);
    }
    load->isPlaced = true;
    load->done = 1 - load->ShareOfTask();
    load->next = 1;
    load->running = [task = load->options.postLoadTask] { return task ? task->TaskProgress() : 1; };
    try {
        load->options.onLoaded(!stands);
    } catch (...) {
        LogFailure("level " + load->levelName + ", loaded");
    }
    co_await EndOfFrame();
    co_await Until([load] { return IsDone(load->options.postLoadTask); });
    load->options.postLoadTask = nullptr;
    load->done = 1;
    co_await FreeIfNeeded();
    co_await EndOfFrame();

    onLoadingEnd(load->levelName);
    Report(Service::PerformanceTuner, "request",
           {{"service", "P_LEVEL_" + ToUpper(SceneOf(load->levelName)) + (load->fromCache ? "_C" : "")},
            {"status", "200"},
            {"seconds", fmt::format("{:.3f}", Clock::Real() - begun)}});
}

Task<void> LevelMgr::LeaveLast(LoadPtr load)
{
    co_await EndOfFrame();
    onLoadingBegin(load->levelName, load->previousName, load->options.showLoadingScreen);
    co_await RealSeconds(LOADING_BEGIN_WAIT_TIME);
    ConfigLayers::CheckForSave();
    co_await FreeIfNeeded();
    if (m_activeLevel) m_activeLevel->SetActive(false);
    m_activeLevel = nullptr;
    co_await EndOfFrame();
}

Task<bool> LevelMgr::Place(LoadPtr load)
{
    const std::string scene = SceneOf(load->levelName);
    const auto parts = Split(load->levelName, '@');
    m_settingName = parts.size() > 1 ? parts[1] : "";
    const float all = 1 - load->ShareOfTask();
    if (Scenes::CanLoad(scene)) {
        m_isScene = true;
        co_return co_await LoadScene(load, scene, all);
    }

    if (std::exchange(m_isScene, false)) co_await LoadScene(load, SCENE_EMPTY, 0.15f);
    if (const auto* cached = m_cache.TryGet(scene)) {
        load->fromCache = true;
        m_activeLevel = cached->obj;
    } else if (const TemplatePtr level = co_await FindLevel(scene)) {
        m_activeLevel = level->Copy(&GetObject());
        m_cache.Add(scene, {m_activeLevel});
    } else {
        co_return false;
    }
    m_activeLevel->SetActive(true);
    co_return true;
}

Task<bool> LevelMgr::LoadScene(LoadPtr load, std::string scene, float upTo)
{
    const SceneLoad loading = Scenes::Load(std::move(scene));
    load->next = upTo;
    load->running = [loading] { return loading.Progress(); };
    const bool stands = co_await loading;
    load->done = upTo;
    load->running = {};
    co_return stands;
}

Task<TemplatePtr> LevelMgr::FindLevel(std::string scene)
{
    TemplatePtr level;
    const AssetInfo* inBundle = ResourceMgr::GetAssetInfo("scene_" + scene, "GameObject");
    if (inBundle) {
        const std::string bundle = inBundle->bundle; // a copy, because the asset tables may be reloaded meanwhile
        if (co_await ResourceMgr::LoadAssetBundle(bundle, "LoadLevel")) {
            level = Template::From(ResourceMgr::Load(bundle, scene, "GameObject"));
            ResourceMgr::UnloadAssetBundle(bundle, "LoadLevel");
        }
        if (!level) LogError("Failed to load \"{}\" from \"{}\".", scene, bundle);
    } else {
        level = FindTemplate("scenes/" + scene);
        if (!level) LogError("Failed to load \"scenes/{}\".", scene);
    }
    co_return level;
}

Task<void> LevelMgr::FreeIfNeeded()
{
    if (std::exchange(s_needUnloadUnusedAssets, false)) static_cast<void>(co_await FreeUnused());
}

float LevelMgr::TaskProgress() const
{
    if (!m_load || m_load->done >= 1) return 1;
    return m_load->done + (m_load->next - m_load->done) * (m_load->running ? m_load->running() : 0);
}

std::string LevelMgr::TaskDescription() const
{
    if (!m_load) return {};
    if (m_load->isPlaced && m_load->options.postLoadTask) return m_load->options.postLoadTask->TaskDescription();
    const std::string& name = m_load->options.localizedName;
    return Format(Localisation::Get("LOADING_LEVEL"), name.empty() ? m_load->levelName : name);
}

} // namespace kelmor
