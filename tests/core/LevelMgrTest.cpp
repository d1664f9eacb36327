#include "core/LevelMgr.h"
#include "engine/Localisation.h"
#include "engine/Scenes.h"
#include "platform/Services.h"
#include "support/EngineTest.h"

#include <fstream>
#include <gmock/gmock.h>

namespace kelmor
{
namespace
{
using testing::ElementsAre;

class SlowTask : public Component, public ITask
{
    PLAIN_COMPONENT(SlowTask)
    float progress = 0;
    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override { return progress; }
    std::string TaskDescription() const override { return "settling in"; }
};

class LevelMgrTest : public EngineTest
{
protected:
    LevelMgrTest()
    {
        std::filesystem::create_directories(folder.path + "/resources/scenes");
        for (const char* file : {"Empty.scene", "Arena.scene", "Town.template", "Forest.template"})
            std::ofstream(folder.path + "/resources/scenes/" + file) << (file[0] == 'E' ? "" : std::string(file, 5) + "\n");
        SetResourceFolder(folder.path);
        On(levels.onLoadingBegin, [this](const std::string& level, const std::string& previous, const bool&) {
            story.push_back(previous + " > " + level);
        });
        On(levels.onLoadingEnd, [this](const std::string& level) { story.push_back(level + " ends"); });
    }
    template <class Event, class Listener>
    void On(Event& event, Listener listener)
    {
        event.Add(listener);
    }
    Callback<bool> Loaded()
    {
        return [this](const bool& error) { story.emplace_back(error ? "failed" : "loaded"); };
    }
    std::vector<std::string> Load(const std::string& level)
    {
        story.clear();
        EXPECT_TRUE(levels.LoadLevelAsync(level, {.onLoaded = Loaded()}));
        EXPECT_FALSE(levels.LoadLevelAsync("Elsewhere"));
        EXPECT_TRUE(Wait(level.c_str(), [&] { return levels.IsFinished(); }));
        return story;
    }
    std::string CurrentName() const { return levels.Current() ? levels.Current()->Name() : "none"; }

    std::vector<std::string> story;
    LevelMgr& levels = LevelMgr::Instance();
};

TEST_F(LevelMgrTest, TemplatesAreKeptAndScenesClearedAway)
{
    EXPECT_THAT(Load("Town@Winter"), ElementsAre("DefaultLevelName > Town@Winter", "loaded", "Town@Winter ends"));
    EXPECT_EQ(levels.LoadingSettingName(), "Winter");
    const Object* town = levels.Current();
    EXPECT_EQ(CurrentName(), "Town");
    Load("Forest");
    EXPECT_EQ(CurrentName(), "Forest");
    EXPECT_FALSE(town->IsActive());
    Load("Arena");
    EXPECT_EQ(CurrentName(), "none");
    EXPECT_TRUE(Object::Find("Arena"));
    Load("Town");
    EXPECT_EQ(levels.Current(), town);
    EXPECT_FALSE(Object::Find("Arena"));
    EXPECT_EQ(Scenes::Current(), "Empty");

    levels.ClearCache();
    Frame();
    Load("Town");
    EXPECT_EQ(CurrentName(), "Town");
}

TEST_F(LevelMgrTest, EachLoadIsTracedAsAService)
{
    std::vector<std::string> services;
    OnReport().Add([&services](Service, std::string_view, const TraceValues& values) {
        services.push_back(values[0].second + " " + values[1].second);
    });
    for (const char* level : {"Town@Winter", "Forest", "Town"}) Load(level);
    OnReport().Clear();
    EXPECT_THAT(services, ElementsAre("P_LEVEL_TOWN 200", "P_LEVEL_FOREST 200", "P_LEVEL_TOWN_C 200"));
}

TEST_F(LevelMgrTest, AFailedLoadEndsLikeAnyOther)
{
    EXPECT_THAT(Load("Nowhere"), ElementsAre("DefaultLevelName > Nowhere", "failed", "Nowhere ends"));
    EXPECT_EQ(Count(LogKind::Error), 1);
    std::ofstream(folder.path + "/resources/scenes/Nowhere.template") << "Nowhere\n";
    SetResourceFolder(folder.path);                                                           // its list of files is read anew
    EXPECT_THAT(Load("Nowhere"), ElementsAre("Nowhere > Nowhere", "loaded", "Nowhere ends")); // it was tried anew
}

TEST_F(LevelMgrTest, TheNextLoadMayBeginWhileTheLastOneSettles)
{
    Localisation::Add("English", "LOADING_LEVEL = To {0}");
    auto& task = Object::Make("task").Add<SlowTask>();
    task.GetObject().KeepOverScenes();
    levels.LoadLevelAsync("Town", {.onLoaded = Loaded(), .localizedName = "the town", .postLoadTask = task});
    EXPECT_EQ(levels.TaskDescription(), "To the town");
    ASSERT_TRUE(Wait("the town", [&] { return !levels.IsLoading(); }));
    EXPECT_EQ(levels.TaskDescription(), "settling in");
    task.progress = 0.5f;
    EXPECT_FLOAT_EQ(levels.TaskProgress(), 0.75f);

    EXPECT_TRUE(levels.LoadLevelAsync("Forest"));
    EXPECT_EQ(levels.TaskDescription(), "To Forest");
    EXPECT_FLOAT_EQ(levels.TaskProgress(), 0);
    Run(1);
    EXPECT_EQ(CurrentName(), "Forest");
    EXPECT_FALSE(levels.IsFinished());
    task.progress = 1;
    Run(0.1);
    EXPECT_TRUE(levels.IsFinished());
    EXPECT_FLOAT_EQ(levels.TaskProgress(), 1);
    EXPECT_THAT(story, ElementsAre("DefaultLevelName > Town", "loaded", "Town > Forest", "Forest ends", "Town ends"));
    Localisation::Clear();
}

} // namespace
} // namespace kelmor
