#include "app/GameLauncher.h"

#include "app/Launch.h"
#include "app/RestartMgr.h"
#include "app/StartUp.h"
#include "assets/ResourceMgr.h"
#include "core/Ask.h"
#include "core/ConfigLayers.h"
#include "core/GameCore.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Scenes.h"
#include "ui/GameUI.h"

#include <algorithm>
#include <array>

namespace kelmor
{
namespace
{
constexpr double LOAD_CORE_TIMEOUT = 30; // seconds
constexpr std::array<float, 2> STEP_WEIGHTS{2, 8};
} // namespace

void GameLauncher::Describe(Type<Self>& type)
{
    type.Fields<&Self::tempObjects, &Self::splashObjects, &Self::launchTweeners>();
}

float GameLauncher::CalcTotalProgress(int step, float stepProgress)
{
    float done = 0, total = 0;
    for (int i = 0; i < static_cast<int>(STEP_WEIGHTS.size()); ++i) {
        total += STEP_WEIGHTS[std::size_t(i)];
        if (i < step) done += STEP_WEIGHTS[std::size_t(i)];
        if (i == step) done += STEP_WEIGHTS[std::size_t(i)] * stepProgress;
    }
    return done / total;
}

void GameLauncher::Created()
{
    GetObject().KeepOverScenes();
    RestartMgr::Instance();
}

Process GameLauncher::LaunchGameProcess()
{
    Log("GameLauncher.LaunchGameProcess Start.");
    ConfigLayers::InitConfig();
    InitBuiltinLocalization();
    m_stepDescription = Localisation::Get("STARTUP/LOAD_CORE");
    if (!GameUI::IsReady()) co_await Scenes::Load("UI", SceneMode::Add);
    co_await EndOfFrame();
    co_await ShowSplash();
    ShowLoading(*this, "OnLaunchGameProcess");
    co_await NextFrame();
    co_await NextFrame();

    if (!co_await LoadCore()) co_return;
    m_step = 1;
    m_stepDescription = Localisation::Get("STARTUP/INIT_CORE");
    co_await FollowStartUp();
    m_step = 2;
    Log("GameLauncher.LaunchGameProcess End.");
}

Task<void> GameLauncher::ShowSplash()
{
    if (UIRoot* root = GameUI::PrimaryUI())
        for (const Ref<Object>& object : splashObjects) object->SetParent(&root->GetObject(), Keep::Local);
    for (const Ref<Object>& object : tempObjects) object->Destroy();
    for (const Ref<Tweener>& tweener : launchTweeners) {
        if (!tweener) continue;
        tweener->PlayForward();
        co_await Seconds(tweener->duration);
    }
    for (const Ref<Object>& object : splashObjects) object->Destroy();
    co_await EndOfFrame();
}

float GameLauncher::TaskProgress() const
{
    return CalcTotalProgress(m_step, m_startUp ? m_startUp->TaskProgress() : m_loadProgress);
}
std::string GameLauncher::TaskDescription() const
{
    const std::string now = m_startUp ? m_startUp->TaskDescription() : "";
    return now.empty() ? m_stepDescription : now;
}

// Returns false if the game's files are damaged. The player has been told.
Task<bool> GameLauncher::LoadCore()
{
    const auto isThere = [this] {
        const auto found = Object::FindAll<StartUp>();
        if (!found.empty()) m_startUp = *found.front();
        return !found.empty();
    };
    double waited = 0;
    if (!isThere()) {
        const SceneLoad load = Scenes::Load("Core", SceneMode::Add);
        while (!load.IsDone()) {
            co_await NextFrame();
            m_loadProgress = load.Progress();
            waited += std::min(Clock::RealFrame(), 1.0); // time in the background doesn't count
            if (waited <= LOAD_CORE_TIMEOUT) continue;
            NotifyCorruptedAppData("Core takes too long to load.");
            co_return false;
        }
        if (!isThere()) NotifyCorruptedAppData("GameCore is null.");
    }
    co_return static_cast<bool>(m_startUp);
}

// Shows the progress of a download while there is one, otherwise that of the start-up steps.
Task<void> GameLauncher::FollowStartUp()
{
    using State = ResourceMgr::State;
    bool isDownload = false;
    while (m_startUp->TaskProgress() < 1) {
        co_await NextFrame();
        if (!ResourceMgr::Exists()) continue;
        ResourceMgr& assets = ResourceMgr::Instance();
        const State state = assets.CurrentState();
        if (!isDownload &&
            (state == State::DownloadingAssets || state == State::DownloadingHotUpdates || state == State::Initializing)) {
            isDownload = true;
            ShowLoading(assets, "");
        } else if (isDownload && (state == State::Updated || state == State::Preloading || assets.IsDone())) {
            isDownload = false;
            ShowLoading(*this, "");
        }
    }
}

Process GameLauncher::NotifyCorruptedAppData(std::string detail)
{
    LogError("Corrupted app data detected. {}", detail);
    co_await Notice("STARTUP/APP_CORRUPTED_DLG_TITLE", "STARTUP/APP_CORRUPTED_DLG_MSG");
    GameCore::Exit();
}

} // namespace kelmor
