#include "TestWorlds.h"
#include "core/NodeTable.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{
using namespace proto;
using enum ContextNodeType;

class PlainScreen : public Component, public IGameScreen
{
    PLAIN_COMPONENT(PlainScreen)
};

struct PlacesTest : EngineTest
{
    static testing::AssertionResult Arrives(const std::string& screen)
    {
        return Wait(screen.c_str(),
                    [&] { return GameUI::CurrentScreen() == screen && GameUI::IsIdle() && LevelMgr::Instance().IsFinished(); });
    }
};

TEST_F(PlacesTest, EachLeadsBackToTheCity)
{
    AddTestWorlds();
    std::set<std::string> names{"Loading"};
    for (int kind = 2; const NodeRow* row = FindNode(ContextNodeType(kind)); ++kind)
        if (!row->screen.empty() && row->kind != HeroEgg) names.insert(row->screen);
    for (const std::string& name : names) {
        Screens::Entry entry;
        entry.name = name;
        entry.type = &TypeOf<PlainScreen>();
        Screens().Add(std::move(entry));
    }
    GameUI::Reset();
    Object& ui = Object::Make("UI");
    ui.KeepOverScenes();
    ui.Add<GameUIObjects>().MainUI.push_back(ui.Add<UIRoot>());
    Frame();
    GameModes::Instance().Open();
    ASSERT_TRUE(SwitchIn(Manor));
    Frame();
    EXPECT_TRUE(SwitchTo(Manor)) << "while its world is on the way";
    ASSERT_TRUE(Arrives("Manor"));

    int entered = 0;
    for (int kind = 3; const NodeRow* row = FindNode(ContextNodeType(kind)); ++kind) {
        SCOPED_TRACE(EnumName(row->kind));
        if (!SwitchIn(row->kind)) {
            EXPECT_EQ(row->kind, HeroEgg); // its screen isn't registered
            EXPECT_EQ(GameUI::CurrentScreen(), "Manor");
            EXPECT_FALSE(ClientContext::Instance().CanSwitchOutOther());
            continue;
        }
        ++entered;
        ASSERT_TRUE(Arrives(row->kind == Battle ? "Loading" : row->screen));
        EXPECT_EQ(ClientContext::Instance().GetStackTopType(), row->kind);
        SwitchOut();
        ASSERT_TRUE(Arrives("Manor"));
        EXPECT_EQ(GameModes::Current(), GAMEMODE_MANOR);
        EXPECT_FALSE(ClientContext::Instance().CanSwitchOutOther());
    }
    EXPECT_GE(entered, 79);
    GameUI::Reset();
}

} // namespace
} // namespace kelmor
