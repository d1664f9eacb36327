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
    Callback<bool> onLoaded{};   // the level is in place; true: it couldn't be loaded
    std::string localizedName{}; // for the loading screen; empty: the level's own name
    Ref<ITask> postLoadTask{};   // the load ends when this has, too
    bool showLoadingScreen = true;
};

// Loads the worlds of the game modes, one at a time. A level is a scene or a template, from a bundle or "scenes/NAME"; those
// are kept for the next visit. What follows an "@" in its name chooses how it looks.
class LevelMgr : public Singleton<LevelMgr>, public ITask
{
    PLAIN_COMPONENT(LevelMgr)
    LevelMgr();

    // False, and nothing has changed, while another load is under way. A failed load ends like any other.
    bool LoadLevelAsync(const std::string& levelName, LevelOptions options = {});
    // The game mode's own: at once, or after the load under way. Not if the player is, or is then, on the way elsewhere.
    void LoadWorld(proto::GameMode mode, const std::string& levelName, LevelOptions options = {});
    bool IsLoading() const { return m_load && !m_load->isPlaced; }
    bool IsFinished() const { return m_unfinished == 0; }                   // the ends of all loads have been told
    int Loads() const { return m_loads; }                                   // so many have begun
    Object* Current() const;                                                // the template level that is shown
    const std::string& LoadingSettingName() const { return m_settingName; } // after the "@"

    Event<std::string, std::string, bool> onLoadingBegin; // its name, the one before, whether to show the loading screen
    Event<std::string> onLoadingEnd;

    static void SetNeedUnloadUnusedAssets(); // something was dropped: worth looking for the rest between two levels
    void ShrinkCache();
    void ClearCache();

    // The latest load
    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override;
    std::string TaskDescription() const override;

protected:
    void Destroyed() override { ClearCache(); }

private:
    // Each load has its own: the next one may begin while this one waits for its task.
    struct Load
    {
        std::string levelName, previousName;
        LevelOptions options;
        float done = 0, next = 0;       // how much is done, and will be after what runs now
        std::function<float()> running; // how far that is; none: it hasn't begun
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

    LoadPtr m_load; // the latest
    Process m_next; // waits for its end
    int m_loads = 0, m_unfinished = 0;
    bool m_isScene = false; // the last level: its objects go only when another scene comes
    std::string m_settingName;
    Ref<Object> m_activeLevel;
    ObjectCache<Ref<Object>> m_cache;
};

} // namespace kelmor
