#include "core/Nodes.h"
#include "core/ICampaignMap.h"
#include "core/LevelMgr.h"
#include "core/NodeTable.h"
#include "core/ScreenHost.h"
#include "support/EngineTest.h"
#include "ui/GameUI.h"

#include <gmock/gmock.h>

namespace kelmor
{

struct ResCampaignInfo
{
    int chapter;
};

namespace
{
using namespace proto;
using enum ContextNodeType;
using testing::ElementsAre;
using testing::HasSubstr;

std::vector<std::string> s_story;
std::vector<std::string> Story() { return std::exchange(s_story, {}); }

class PlainScreen : public Component, public IGameScreen
{
    PLAIN_COMPONENT(PlainScreen)
    void SetPassbyObject(const Passby& passby) override { s_passby = passby; }
    static Passby s_passby;
};
Passby PlainScreen::s_passby;

// Loads a world, and tells when it stands if the mode's places wait for that.
template <GameMode mode>
class World : public Singleton<World<mode>>, public IClientState
{
    PLAIN_COMPONENT(World)
    static constexpr bool kTellsItself =
        mode == GAMEMODE_CAMPAIGN || mode == GAMEMODE_CRUSADER || mode == GAMEMODE_SIEGE || mode == GAMEMODE_ALLIANCE_WAR;
    void OnEnterState() override { s_story.push_back("into " + EnumName(GameModes::Current())); }
    void OnExitState() override { s_story.push_back("out of " + EnumName(mode)); }
    void Request(const std::string&) override
    {
        LevelMgr::Instance().LoadLevelAsync("Empty", {.onLoaded = {*this, &World::Loaded}});
    }
    Process Loaded()
    {
        if (!kTellsItself) co_return;
        co_await Until([] { return GameUI::IsIdle(); });
        ClientContext::Instance().WorldBegins(mode);
        co_await Seconds(0.1);
        co_await Until([] { return GameUI::IsIdle(); });
        ClientContext::Instance().WorldLoaded(mode);
    }
};

class NodesTest : public EngineTest
{
protected:
    NodesTest()
    {
        static const bool registered = [] {
            Nodes nodes;
            nodes.AddMode(GAMEMODE_MANOR, &World<GAMEMODE_MANOR>::Instance);
            nodes.AddMode(GAMEMODE_BATTLE, &World<GAMEMODE_BATTLE>::Instance);
            nodes.AddMode(GAMEMODE_CAMPAIGN, &World<GAMEMODE_CAMPAIGN>::Instance);
            nodes.AddMode(GAMEMODE_CRUSADER, &World<GAMEMODE_CRUSADER>::Instance);
            nodes.AddMode(GAMEMODE_SIEGE, &World<GAMEMODE_SIEGE>::Instance);
            nodes.AddMode(GAMEMODE_ALLIANCE_WAR, &World<GAMEMODE_ALLIANCE_WAR>::Instance);
            AddScreen("Loading");
            for (int kind = 2; const NodeRow* row = FindNode(ContextNodeType(kind)); ++kind)
                if (*row->screen && row->kind != HeroEgg) AddScreen(row->screen);
            return true;
        }();
        static_cast<void>(registered);
        GameUI::Reset();
        Object& root = Object::Make("UI");
        root.KeepOverScenes();
        root.Add<GameUIObjects>().MainUI.push_back(root.Add<UIRoot>());
        Frame();
        GameModes::Instance().Open();
        EXPECT_TRUE(SwitchIn(Manor));
        EXPECT_TRUE(Arrives("Manor"));
        log.clear();
        Story();
    }
    ~NodesTest() override { GameUI::Reset(); }

    static void AddScreen(const std::string& name)
    {
        Screens::Entry entry;
        entry.name = name;
        entry.type = &TypeOf<PlainScreen>();
        if (!ScreenHost::Current().HasScreen(name)) Screens().Add(std::move(entry));
    }
    static testing::AssertionResult Arrives(const std::string& screen)
    {
        return Wait(screen.c_str(),
                    [&] { return GameUI::CurrentScreen() == screen && GameUI::IsIdle() && LevelMgr::Instance().IsFinished(); });
    }
};

TEST_F(NodesTest, AnyPlaceLeadsBackToTheCity)
{
    for (int kind = 3; const NodeRow* row = FindNode(ContextNodeType(kind)); ++kind) {
        SCOPED_TRACE(EnumName(row->kind));
        if (!SwitchIn(row->kind)) {
            EXPECT_EQ(row->kind, HeroEgg); // nobody registered its screen
            EXPECT_EQ(GameUI::CurrentScreen(), "Manor");
            EXPECT_FALSE(ClientContext::Instance().CanSwitchOutOther());
            continue;
        }
        ASSERT_TRUE(Arrives(row->kind == Battle ? "Loading" : row->screen));
        EXPECT_EQ(ClientContext::Instance().GetStackTopType(), row->kind);
        SwitchOut();
        ASSERT_TRUE(Arrives("Manor"));
        EXPECT_EQ(GameModes::Current(), GAMEMODE_MANOR);
        EXPECT_FALSE(ClientContext::Instance().CanSwitchOutOther());
    }
}

} // namespace
} // namespace kelmor
