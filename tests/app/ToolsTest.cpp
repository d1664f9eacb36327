#include "config/Configurations.h"
#include "config/Deadline.h"
#include "core/BattleProgressContextLock.h"
#include "core/DebugUtility.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Resources.h"
#include "engine/Text.h"
#include "modes/arena/PvpMgr.h"
#include "modes/city/BuildingBehavior.h"
#include "player/PlayerMgr.h"
#include "server/Calendar.h"
#include "server/Command.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "support/GameTest.h"
#include "support/RoughServer.h"
#include "ui/GameUI.h"
#include "ui/Things.h"
#include "ui/tools/DebugConsoleMgr.h"
#include "ui/tools/GameDebugMenu.h"
#include "ui/tools/GameDialogConsole.h"
#include "ui/tools/ResMap.h"

namespace kelmor
{
namespace
{
using namespace proto;

class ConsoleTest : public GameTest
{
protected:
    ConsoleTest() { settings["DebugMenuEnabled"] = "true"; }
    ~ConsoleTest() override { Clock::SetTimeScale(1); }
    testing::AssertionResult Say(const std::string& line)
    {
        if (!GameUI::IsDialogOpened("Console")) GameUI::OpenDialog("Console");
        if (const auto typed = Type("input", line); !typed) return typed;
        GameDialogConsole::Instance()->input->Submit();
        Run(0.5);
        return testing::AssertionSuccess();
    }
    static std::string Said() // the newest line
    {
        const auto& lines = GameDialogConsole::Instance()->textList->Records();
        return lines.empty() ? "" : lines.back();
    }
};

TEST_F(ConsoleTest, ClientAndServerDoAsTheyAreTold)
{
    ASSERT_TRUE(EnterCity());
    for (const char* line : {"timescale 2", "TIMESCALE 2"}) {
        Clock::SetTimeScale(1);
        ASSERT_TRUE(Say(line));
        EXPECT_EQ(Clock::TimeScale(), 2) << line;
    }
    ASSERT_TRUE(Say("alpha"));
    EXPECT_NE(Said().find("Invalid command format"), std::string::npos);
    ASSERT_TRUE(Say("level 17"));
    EXPECT_NE(Said().find("Result: [00FF00]"), std::string::npos) << Said();
    ASSERT_TRUE(Wait("the new level", [] { return PlayerMgr::GetLocalPlayer()->Level() == 17; }));
    for (const char* line : {"nonsense now", "rich many", "pass 2147483647"}) {
        ASSERT_TRUE(Say(line));
        EXPECT_NE(Said().find("[FF0000]"), std::string::npos) << line << ": " << Said();
    }

    // Two at once: each keeps its own answer.
    DebugConsoleMgr& console = DebugConsoleMgr::Instance();
    const Outcome<bool> good = console.ExecuteGMCommand({"level", "18"}, false);
    const Outcome<bool> bad = console.ExecuteGMCommand({"level", "x"}, false);
    ASSERT_TRUE(Wait("both", [&] { return good.IsDone() && bad.IsDone(); }));
    EXPECT_TRUE(good.Get());
    EXPECT_FALSE(bad.Get());
}

TEST_F(ConsoleTest, FeaturesDoAsTheyAreTold)
{
    settings["UserName"] = "practice"; // a player with everything unlocked
    ASSERT_TRUE(EnterCity());
    for (const auto& [line, answer] : {std::pair{"testchest Silver/x", "[Error] can't load cmd param of 'testchest' "},
                                       {"testchest", "something has to stand behind it"},
                                       {"testchest Silver/1", "No.1 Tag:"},
                                       {"logdungeon", "[Log Dungeon Result] end of list"},
                                       {"switchcampaignmanafx", "now is state: False"},
                                       {"switchcampaignmanafx", "now is state: True"},
                                       {"dailylogin", "[Daily Login Debug] rewards 0 is "}}) {
        ASSERT_TRUE(Say(line));
        EXPECT_TRUE(Wait(answer, [&] { return Said().find(answer) != std::string::npos; })) << line << ": " << Said();
    }

    ASSERT_TRUE(Say("unawakened HC012"));
    EXPECT_TRUE(Wait("his sleep", [&] {
        bool isAsleep = false;
        server.With("practice", [&](practice::Player& me) {
            for (const MsgHeroInfo& one : me.Get<MSG_PLAYER_DATA_RSP>().heroInfo)
                if (one.heroInfo->id == "HC012") isAsleep = !one.heroInfo->awakening.Has();
        });
        return isAsleep;
    }));

    // Another player's defenders, and a team without a real fight.
    PvpMgr::Instance().RequestOpponents();
    ASSERT_TRUE(Wait("rivals", [] { return !PvpMgr::Instance().GetMatchList().empty(); }));
    ASSERT_TRUE(Say("pvprobot " + PvpMgr::Instance().GetMatchList().front().playerID));
    GameUI::CloseDialog("Console");
    ASSERT_TRUE(Reach("RolSetup"));
    EXPECT_TRUE(Wait("those who defend him", [] { return Object::Find("labelEnemiesPower") != nullptr; }));
    ASSERT_TRUE(Press("btnEnterBattle"));
    ASSERT_TRUE(Reach("BattlePvpEditTeam"));
    const int tickets = PlayerMgr::GetLocalPlayer()->GetResource(ResPvpTicket);
    ASSERT_TRUE(Press("EditTeamConfirm"));
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->GetResource(ResPvpTicket), tickets - 1);
    EXPECT_FALSE(BattleProgressContextLock::IsLocked());

    ASSERT_TRUE(Say("visitor goblins"));
    EXPECT_NE(Said().find("Waits in chapter "), std::string::npos) << Said();
    ASSERT_TRUE(Say("testdungeon goblins"));
    EXPECT_TRUE(Reach("CombatDeploy"));
}

TEST_F(ConsoleTest, TheMenuMovesTheClock)
{
    ASSERT_TRUE(EnterCity());
    const int before = practice::Now();
    const std::int64_t then = KUtility::NowSecond() + 3 * 86'400;
    if (!CanPress("Clock")) ASSERT_TRUE(Press("Debug")); // waiting for the city also taps on open dialogs
    for (const char* button : {"Clock", "Tomorrow", "An hour"}) ASSERT_TRUE(Press(button));
    ASSERT_TRUE(Wait("the next day and an hour", [&] { return practice::Now() > before + 3600; }));
    const double passed = practice::Now() - before;
    const auto isTold = [&] { return Deadline::At(then).Remaining() < 3 * 86'400 - passed + 60; }; // as all countdowns are
    ASSERT_TRUE(Wait("the game to follow", isTold));
    ASSERT_TRUE(EnterCity()); // anew
    EXPECT_TRUE(isTold());
    if (!CanPress("Hide UI")) ASSERT_TRUE(Press("Debug"));
    ASSERT_TRUE(Press("Hide UI"));
    Run(0.5);
    EXPECT_FALSE(CanPress("Debug"));
    ASSERT_TRUE(Press("Show"));
    EXPECT_TRUE(CanPress("Debug"));
}

TEST_F(ConsoleTest, ANewPlayerStandsInABuildingWithinAMinute)
{
    settings["UserName"] = "newcomer";
    practice::s_saidTime = DateTime::Of(2026, 12, 25, 12, 40).ToUnix(); // no news interrupts the player then
    ASSERT_TRUE(EnterCity());
    const double begun = Clock::Real();
    BuildingBehavior& city = BuildingBehavior::Instance();
    EXPECT_TRUE(city.GetInst(proto::BUILDING_GUINNESS)->isLock);
    if (!CanPress("Player")) ASSERT_TRUE(Press("Debug"));
    for (const char* button : {"Player", "Level 40", "Win all"}) ASSERT_TRUE(Press(button));
    ASSERT_TRUE(Wait("the restart", [] { return GameUI::CurrentScreen() != "Manor"; }));
    ASSERT_TRUE(Reach("Manor"));
    for (int type = proto::BUILDING_HEROTEMPLE; type < proto::BUILDING_END; ++type)
        if (const BuildingInst* one = BuildingBehavior::Instance().GetInst(static_cast<proto::BuildingType>(type)))
            EXPECT_FALSE(one->isLock) << type;
    BuildingBehavior::Instance().OpenBuildingScreen(proto::BUILDING_GUINNESS, "", true);
    ASSERT_TRUE(Wait("its screen", [] { return GameUI::IsIdle() && GameUI::CurrentScreen() != "Manor"; }));
    EXPECT_LT(Clock::Real() - begun, 60);
}

TEST_F(ConsoleTest, WhatHasBegunGoesOnBehindTheHiddenInterface)
{
    ASSERT_TRUE(EnterCity());
    Thing stones = ThingOf(GameGoldCurrency, 50);
    stones.context = "Special"; // shown as a chest
    ShowGains({.things = {stones}});
    Run(0.3);
    EXPECT_FALSE(CanPress("btnOkay"));
    GameUI::ChangeUIStatus(false);
    Run(5);
    EXPECT_FALSE(CanPress("btnOkay"));
    GameUI::ChangeUIStatus(true);
    EXPECT_TRUE(Press("btnOkay"));
}

TEST_F(ConsoleTest, NobodyElseSeesIt)
{
    settings.clear();
    ASSERT_TRUE(EnterCity());
    for (const char* tool : {"GameDebugMenu", "TestPanel", "DebugText", "DebugRender", "DebugOverlay"})
        EXPECT_FALSE(Object::Find(tool)) << tool;
}

TEST(ConsoleWordsTest, SuggestionsKnowEveryCommand)
{
    Trie known;
    const auto text = ReadFile(SourceFolder("data/bundles/chaos/gm_auto_completion.txt"));
    ASSERT_TRUE(text);
    for (const std::string& line : SplitLines(*text)) known.Add(line);
    std::vector<std::string> commands = DebugConsoleMgr::ClientCommands();
    for (const std::string& line : SplitLines(practice::RunCommand("help", "", {}, nullptr)))
        if (const std::size_t end = line.find("  "); end != std::string::npos) commands.push_back(line.substr(0, end));
    for (const std::string& command : commands) EXPECT_FALSE(known.Match(command, 1).empty()) << command;
    EXPECT_EQ(known.Match("SHOWA").size(), 2u);
    const std::string line = R"(change me {"playerDataRsp": {"level": 5}})"; // its names need their upper-case letters
    known.Add(line);
    EXPECT_EQ(known.Match("Change me"), std::vector{line});
}

TEST(ConsoleWordsTest, MapsReadAsTheyAreWritten)
{
    ResMap inner, map;
    inner.SetContent("gm", "level 5: now");
    map.SetContent("id", "a/b");
    map.SetContent("nested", inner);
    const ResMap again = ResMap::LoadFrom(map.ToString());
    EXPECT_EQ(again.GetStr("id"), "a/b");
    EXPECT_EQ(again.GetMap("nested").GetStr("gm"), "level 5: now");
    EXPECT_EQ(ResMap::LoadFrom("no braces").GetInt("id"), 0);
    EXPECT_EQ(ResMap::RegexGetArray("[ab;\n{'id:x',};\n"), (std::vector<std::string>{"[ab", "{'id:x',}"}));
    SetResourceFolder(SourceFolder("data"));
    practice::ServerSheets::Use(SourceFolder("data/sheets"), "");
    for (const std::string& row : practice::CalendarNames())
        EXPECT_TRUE(GameUserDefineDebugMenu::Elements().contains(row)) << row << " can't be reached by the menu";
    for (const auto& [id, element] : GameUserDefineDebugMenu::Elements())
        for (const std::string& member : element.members)
            EXPECT_TRUE(element.tag != "layer" || GameUserDefineDebugMenu::Elements().contains(member)) << id << member;
}

class MeasureTest : public EngineTest
{};

TEST_F(MeasureTest, FramesOfAStretch)
{
    DebugUtility::BeginFPS("Siege");
    for (int i = 0; i < 30; ++i) Engine::Step(0.02);
    DebugUtility::EndFPS();
    ASSERT_EQ(DebugUtility::Frames().size(), 1u);
    EXPECT_NEAR(DebugUtility::Frames()[0].average, 50, 2);
    EXPECT_NEAR(DebugUtility::Frames()[0].min, 50, 3);
    DebugUtility::AddSample("Open", 0.25);
    EXPECT_NE(DebugUtility::WriteReport().find("Open,1,0.250000,0.250000,0.250000\n"), std::string::npos);
    EXPECT_EQ(FtpUtil::EscapeFileName("A 1/b:c\xC3\xA9?.csv"), "A 1bc.csv");
}

// A report counts as sent when the server has confirmed it.
TEST_F(MeasureTest, TheReportIsSentAway)
{
    Device::Facts().model = "Slate 7";
    DebugUtility::AddSample("Open", 0.25);
    const auto upload = [](const std::string& server) {
        Configuration().Load("ProfilerUploadServer=" + server + "\nProfilerUploadUsername=me\nProfilerUploadPassword=word\n",
                             "test");
        const Outcome<bool> sent = DebugUtility::UploadProfilerInfo();
        EXPECT_TRUE(Wait("the server's word", [&] { return sent.IsDone(); }, 20));
        return sent.Get();
    };
    RoughServer web({{"/taken", [](auto& client, auto&) { client.Answer("fine"); }},
                     {"/refused", [](auto& client, auto&) { client.Send("HTTP/1.1 500 No\r\nContent-Length: 0\r\n\r\n"); }}});
    EXPECT_TRUE(upload(web.Address("/taken")));
    EXPECT_NE(web.Requests()[0].body.find("filename=\"SLATE 7_V1_"), std::string::npos);
    EXPECT_NE(web.Requests()[0].body.find("Open,1,0.250000"), std::string::npos);
    EXPECT_FALSE(upload(web.Address("/refused")));
    EXPECT_FALSE(upload(""));
    Device::Reset();
}

} // namespace
} // namespace kelmor
