#pragma once

#include "core/ICampaignMap.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "core/ScreenHost.h"
#include "support/EngineTest.h"

#include <set>

namespace kelmor
{

struct ResCampaignInfo
{
    int chapter;
};

// The events in order. Reading clears the list.
inline std::vector<std::string> s_story;
inline std::vector<std::string> Story() { return std::exchange(s_story, {}); }

// Before a world begins to load, as the city asks its server first.
inline double s_askingTime = 0;

// Loads a world, and reports the end of loading if the mode's places wait for it.
template <proto::GameMode mode, class Self>
class TestWorld : public Singleton<Self>, public IClientState
{
public:
    void OnEnterState() override { s_story.push_back("into " + EnumName(GameModes::Current())); }
    void OnExitState() override { s_story.push_back("out of " + EnumName(mode)); }
    void Request(const std::string&) override { Load(); }

private:
    Process Load()
    {
        if (s_askingTime > 0) co_await Seconds(s_askingTime);
        while (GameModes::Current() == mode &&
               !LevelMgr::Instance().LoadLevelAsync("Empty", {.onLoaded = {*this, &TestWorld::Loaded}})) {
            co_await NextFrame();
        }
    }
    Process Loaded()
    {
        using namespace proto;
        if (mode == GAMEMODE_MANOR || mode == GAMEMODE_BATTLE) co_return;
        co_await Until([] { return ScreenHost::Current().IsIdle(); });
        ClientContext::Instance().WorldBegins(mode);
        co_await Seconds(0.1);
        ClientContext::Instance().WorldLoaded(mode);
    }
};

class CityWorld : public TestWorld<proto::GAMEMODE_MANOR, CityWorld>
{
    PLAIN_COMPONENT(CityWorld)
};
class BattleWorld : public TestWorld<proto::GAMEMODE_BATTLE, BattleWorld>
{
    PLAIN_COMPONENT(BattleWorld)
    SnapShotMode Sound() const override { return SnapShotMode::Combat_Realm; }
};
class CrusaderWorld : public TestWorld<proto::GAMEMODE_CRUSADER, CrusaderWorld>
{
    PLAIN_COMPONENT(CrusaderWorld)
};
class SiegeWorld : public TestWorld<proto::GAMEMODE_SIEGE, SiegeWorld>
{
    PLAIN_COMPONENT(SiegeWorld)
};
class WarWorld : public TestWorld<proto::GAMEMODE_ALLIANCE_WAR, WarWorld>
{
    PLAIN_COMPONENT(WarWorld)
};

class CampaignWorld : public TestWorld<proto::GAMEMODE_CAMPAIGN, CampaignWorld>, public ICampaignMap
{
    PLAIN_COMPONENT(CampaignWorld)
    int region = -1, progress = 5;
    Chapter last; // where the next battle waits

private:
    bool IsRegionView() const override { return region > 0; }
    int RegionNo() const override { return region; }
    int ChapterFlag() const override { return progress; }
    proto::CampaignDifficulty SelectedDifficulty() const override { return proto::CampaignDifficultyElite; }
    Chapter LastNode() const override { return last; }
    bool CanDoCampaign(const std::string& node) const override { return node == "C2_E1"; }
    Chapter SetupCampaign(const ResCampaignInfo& node) override { return {node.chapter, proto::CampaignDifficultyHell}; }
    void GoTo(int chapter, proto::CampaignDifficulty difficulty, bool immediately) override
    {
        region = chapter;
        s_story.push_back(fmt::format("chapter {} {}{}", chapter, int(difficulty), immediately ? " at once" : ""));
    }
};

inline void AddTestWorlds()
{
    s_story.clear();
    s_askingTime = 0;
    Nodes nodes;
    nodes.AddMode(proto::GAMEMODE_MANOR, &CityWorld::Instance);
    nodes.AddMode(proto::GAMEMODE_BATTLE, &BattleWorld::Instance);
    nodes.AddMode(proto::GAMEMODE_CAMPAIGN, &CampaignWorld::Instance);
    nodes.AddMode(proto::GAMEMODE_CRUSADER, &CrusaderWorld::Instance);
    nodes.AddMode(proto::GAMEMODE_SIEGE, &SiegeWorld::Instance);
    nodes.AddMode(proto::GAMEMODE_ALLIANCE_WAR, &WarWorld::Instance);
}

struct Note : PassbyRecord
{
    explicit Note(std::string text) : text(std::move(text)) {}
    std::string text;
};
inline Passby With(const char* text) { return std::make_shared<Note>(text); }

// Replaces the UI: records the requested screens and their parameters.
class TestHost final : public ScreenHost
{
public:
    TestHost() { Use(this); }
    ~TestHost() override { Use(m_before); }
    bool idle = true;
    std::set<std::string> missing;
    std::string current;
    std::string way; // the last switch's name in the analytics

private:
    bool IsIdle() const override { return idle; }
    bool HasScreen(const std::string& name) const override { return !missing.contains(name); }
    std::string CurrentScreen() const override { return current; }
    bool SwitchScreen(const std::string& name, bool transition, const Passby& passby, const std::string& context) override
    {
        if (!idle) return false;
        current = name;
        way = context;
        if (const auto* loading = passby.As<UIScreenLoadingPassby>())
            s_story.push_back(fmt::format("Loading {}{}", loading->layout, loading->showArmy ? " with army" : ""));
        else
            s_story.push_back(name + (passby.IsNone() ? "" : " of " + passby.As<Note>()->text) +
                              (transition ? "" : " at once"));
        return true;
    }
    ScreenHost* m_before = &Current();
};

} // namespace kelmor
