#pragma once

#include "config/ObjectCache.h"
#include "core/ITask.h"
#include "engine/Process.h"
#include "engine/Singleton.h"
#include "engine/Template.h"

#include <memory>

namespace kelmor::proto
{
enum GameMode : std::int32_t;
}

namespace kelmor
{

struct LevelOptions
{
    Callback<bool> onLoaded{};   // the level has been loaded; true if it failed
    std::string localizedName{}; // for the loading screen; empty: `levelName`
    Ref<ITask> postLoadTask{};   // the load ends only when this task has finished, too
    bool showLoadingScreen = true;
};

// Loads the levels of the game modes, one at a time. A level is a scene or a template. Templates come from a bundle or from
// "scenes/NAME" and stay in memory for the next visit. The part of the name behind "@" selects the level's look.
class LevelMgr : public Singleton<LevelMgr>, public ITask
{
    PLAIN_COMPONENT(LevelMgr)
    LevelMgr();

    // Returns false and does nothing while another level is being loaded. A failed load also raises onLoadingEnd.
    bool LoadLevelAsync(const std::string& levelName, LevelOptions options = {});
    // Loads a level for a game mode: at once, or after the current load. Does nothing if the player is in another mode by then.
    void LoadWorld(proto::GameMode mode, const std::string& levelName, LevelOptions options = {});
    bool IsLoading() const { return m_load && !m_load->isPlaced; }
    bool IsFinished() const { return m_unfinished == 0; }                   // onLoadingEnd has been raised for every load
    int Loads() const { return m_loads; }                                   // number of loads begun so far
    Object* Current() const;                                                // the current level if it is a template, else null
    const std::string& LoadingSettingName() const { return m_settingName; } // the part of the level's name behind "@"

    Event<std::string, std::string, bool> onLoadingBegin; // new level, previous level, whether to show the loading screen
    Event<std::string> onLoadingEnd;

    static void SetNeedUnloadUnusedAssets(); // assets were released: free unused memory at the next load
    void ShrinkCache();
    void ClearCache();

    // Progress of the latest load.
    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override;
    std::string TaskDescription() const override;

protected:
    void Destroyed() override { ClearCache(); }

private:
    // Each load has its own record, because the next one may begin while this one waits for its task.
    struct Load
    {
        std::string levelName, previousName;
        LevelOptions options;
        float done = 0, next = 0;       // progress at the last finished step, and after the current one
        std::function<float()> running; // progress of the current step; null: not started
        bool isPlaced = false;
        bool fromCache = false;
        float ShareOfTask() const { return options.postLoadTask ? 0.5f : 0; }
    };
    using LoadPtr = std::shared_ptr<Load>;

    Process LoadLevelProcess(LoadPtr load);
    Process LoadWhenFree(proto::GameMode mode, std::string levelName, LevelOptions options);
    Task<void> LeaveLast(LoadPtr load);
    Task<bool> Place(LoadPtr load);
    Task<bool> LoadScene(LoadPtr load, std::string scene, float upTo);
    static Task<TemplatePtr> FindLevel(std::string scene);
    Task<void> FreeIfNeeded();

    LoadPtr m_load; // the latest one
    Process m_next; // waits until the current load has finished
    int m_loads = 0, m_unfinished = 0;
    bool m_isScene = false; // the last level was a scene, whose objects stay until another scene is loaded
    std::string m_settingName;
    Ref<Object> m_activeLevel;
    ObjectCache<Ref<Object>> m_cache;
};

} // namespace kelmor
