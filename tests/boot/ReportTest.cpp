#include "BootTest.h"
#include "config/Configurations.h"
#include "core/DeepLinkListener.h"
#include "core/LogReflector.h"
#include "engine/Find.h"
#include "engine/FrameRate.h"
#include "proto/account.pb.h"
#include "server/Handler.h"
#include "ui/IdleDetector.h"
#include "ui/tools/ConsoleMgr.h"
#include "ui/tools/GamePanelLog.h"

namespace kelmor
{
namespace
{

using namespace proto;
using testing::ElementsAre;
using testing::SizeIs;
using testing::StartsWith;

// ---- error reports to the server

class ReportTest : public BootTest
{
protected:
    ReportTest()
    {
        reports.clear();
        behaviours.clear();
        SetLogLevel(0);
    }
    void Play(const std::string& perMinute)
    {
        settings = {{"AssetServer", ""}, {"AssetVersionServer", ""}, {"LogReflector_LogsPerMinute", perMinute}};
        Start();
        ASSERT_TRUE(Reach("Manor"));
        ASSERT_THAT(reports, SizeIs(0));
    }
    // Reports received by the server, one at a time.
    static inline std::vector<MsgClientError> reports;
    static inline std::vector<ClientBehaviorMonitor> behaviours;

    static void SetUpTestSuite()
    {
        practice::ReplaceHandler(MSG_CLIENT_ERROR, [](practice::Player& player, MessageBody& body) {
            reports.push_back(body.Make(MessageBody::clientError));
            player.Send(MSG_CLIENT_ERROR);
        });
        practice::ReplaceHandler(MSG_CLIENT_BEHAVIOR_MONITOR, [](practice::Player&, MessageBody& body) {
            behaviours.push_back(body.Make(MessageBody::clientBehaviorMonitorReq).monitor);
        });
    }
};

TEST_F(ReportTest, AFloodIsCutAndTheRestArrivesOneByOne)
{
    Play("60");
    Log("a line");
    LogWarning("a warning");
    for (int i = 0; i < 30; ++i) LogError("trouble {}\nin two lines", i);
    ASSERT_TRUE(Wait("all reports", [&] { return reports.size() >= 20; }, 60));
    LogError("the next one");
    Run(5);
    ASSERT_THAT(reports, SizeIs(21));
    EXPECT_EQ(reports[0].errorMessage, "trouble 0;  in two lines");
    EXPECT_EQ(reports[0].errorType, CLIENT_ERROR_TYPE_ERROR);
    EXPECT_THAT(std::string(reports[0].stackTrace), HasSubstr(" ==> Top"));
    for (std::size_t i = 0; i < 21; ++i) EXPECT_EQ(reports[i].tooMany, i == 19) << i;
    EXPECT_EQ(reports[20].errorMessage, "the next one");
}

TEST_F(ReportTest, ARefusedOrLostReportHoldsNoOther)
{
    Play("60");
    server.Next({.on = "MSG_CLIENT_ERROR", .refuse = SYSTEM});
    LogError("refused");
    LogError("taken");
    ASSERT_TRUE(Wait("the second report", [&] { return !reports.empty(); }));
    EXPECT_EQ(reports[0].errorMessage, "taken");
    EXPECT_THAT(voice->toasts, SizeIs(0)) << "the player has nothing to do with it";
}

TEST_F(ReportTest, WithoutAnAllowanceNothingLeaves)
{
    Play("1");
    LogError("trouble");
    Run(200);
    EXPECT_THAT(reports, SizeIs(0));
    LogReflector::FatalError("no memory");
    Run(1);
    ASSERT_THAT(reports, SizeIs(1));
    EXPECT_EQ(reports[0].errorType, CLIENT_ERROR_TYPE_NONE);
}

TEST_F(ReportTest, BehavioursAreToldUnlessTheyAreSwitchedOff)
{
    Play("0");
    Configuration().Load("EnableIAPChangeQualityLevel=false", "test");
    ClientBehaviorMonitorMgr::ReportBehavior("PerformanceTuner", "QualityLevel", {"", "High", "", "Low"});
    ClientBehaviorMonitorMgr::ReportBehavior("PerformanceTuner", "ChangeQualityLevel", {"High"});
    Run(1);
    ASSERT_THAT(behaviours, SizeIs(1));
    EXPECT_EQ(behaviours[0].key, "PerformanceTuner-QualityLevel");
    EXPECT_THAT(behaviours[0].infos, ElementsAre("High", "Low"));
}

// ---- the captured log

TEST_F(ReportTest, TheConsoleKeepsTheLatestLines)
{
    Play("0");
    ConsoleMgr& console = ConsoleMgr::Instance();
    console.SetLogOption(false);
    console.Clear();
    console.SetLogOption(true);
    EXPECT_THAT(console.Line(0), StartsWith("[FFFFFF]0 ("));
    EXPECT_THAT(console.Line(0), HasSubstr("): ConsoleLog: Log monitoring Enabled"));
    LogError("trouble");
    EXPECT_THAT(console.GetDetailLog(1), HasSubstr("ReportTest.cpp"));
    for (std::size_t i = 0; i < ConsoleMgr::kMostLines; ++i) Log("line {}", i);
    EXPECT_EQ(console.First(), 2);
    EXPECT_EQ(console.End() - console.First(), static_cast<int>(ConsoleMgr::kMostLines));
    EXPECT_EQ(console.GetDetailLog(1), "");
    EXPECT_THAT(console.Line(2), HasSubstr("2 ("));
    EXPECT_THAT(console.Line(console.End() - 1), HasSubstr("line 1999"));
}

TEST_F(ReportTest, TheSettingsSayHowMuchIsLogged)
{
    using enum LogKind;
    const std::vector<std::pair<const char*, std::vector<LogKind>>> levels = {{"0", {LogKind::Log, Warning, Error, Exception}},
                                                                              {"1", {Warning, Error, Assertion, Exception}},
                                                                              {"2", {Error, Assertion, Exception}},
                                                                              {"-1", {Error, Assertion, Exception}},
                                                                              {"3", {Exception}},
                                                                              {"5", {}},
                                                                              {"-7", {}}};
    for (const auto& [level, wanted] : levels) {
        settings = {{"AssetServer", ""}, {"AssetVersionServer", ""}, {"LogLevel", level}};
        Start();
        ASSERT_TRUE(Reach("Manor"));
        for (const LogKind kind : {LogKind::Log, Warning, Error, Exception})
            EXPECT_EQ(LogWanted(kind), Contains(wanted, kind)) << level << " " << EnumName(kind);
    }
    SetLogLevel(0);
}

TEST_F(ReportTest, ALinkThatOpensTheAppIsLoggedWithoutItsSecrets)
{
    Play("0");
    ASSERT_TRUE(Object::Find("DeepLinkListener"));
    Object::Find("DeepLinkListener")->Tell(HandleDeepLink_, "kelmor://city/gate?code=HUSH");
    EXPECT_THAT(WholeLog(), HasSubstr("kelmor://city/gate"));
    EXPECT_THAT(WholeLog(), testing::Not(HasSubstr("HUSH")));
}

TEST_F(ReportTest, TheLogPanelFollowsUntilSomebodyLooksBack)
{
    Play("0");
    voice.reset();
    ConsoleMgr::Instance().Clear();
    for (int i = 0; i < 200; ++i) Log("line {}", i);
    GamePanelLog::SetVisible(true);
    ASSERT_TRUE(Wait("the panel", [] { return GamePanelLog::Visible() && GameUI::IsIdle(); }));
    const GamePanelLog& panel = *Object::FindAll<GamePanelLog>().front();
    const auto shows = [&](std::string_view text) {
        for (const UILogItem* item : Object::FindAll<UILogItem>())
            if (item->GetObject().IsActive() && item->text->GetText().ends_with(text)) return true;
        return false;
    };
    Log("the newest");
    EXPECT_TRUE(Wait("the newest line", [&] { return shows("the newest"); }));
    ASSERT_TRUE(Press("buttonFirst"));
    EXPECT_TRUE(Wait("the first line", [&] { return shows("line 0"); }));
    Log("newer still");
    Run(0.5);
    EXPECT_TRUE(shows("line 0"));
    ASSERT_TRUE(Press("buttonNext"));
    Run(0.2);
    EXPECT_FALSE(shows("line 0"));
    ASSERT_TRUE(Press("buttonPrevious"));
    Run(0.2);
    EXPECT_TRUE(shows("line 0"));
    ASSERT_TRUE(Press("buttonCurrent"));
    EXPECT_TRUE(Wait("the end", [&] { return shows("newer still"); }));
    ASSERT_TRUE(Press("buttonClear"));
    Run(0.2);
    EXPECT_LT(panel.logTable->Count(), 20u);
    ASSERT_TRUE(Press("buttonClose"));
    EXPECT_FALSE(GamePanelLog::Visible());
}

// ---- inactive players

TEST_F(ReportTest, WhoDoesNothingIsAskedAndTheGameSavesPower)
{
    settings = {{"AssetServer", ""}, {"AssetVersionServer", ""}};
    Start();
    ASSERT_TRUE(Reach("Manor"));
    Run(100);
    Tap({5, 500}); // a tap without effect counts as activity
    Run(100);
    EXPECT_FALSE(voice->Find("IDLE_DIALOG_MSG"));
    ASSERT_TRUE(Wait("the question", [&] { return voice->Find("IDLE_DIALOG_MSG"); }, 60));
    EXPECT_EQ(FrameRate::Target(), 5);
    voice->Press("IDLE_DIALOG_MSG");
    Frame();
    EXPECT_EQ(FrameRate::Target(), 60);

    ASSERT_TRUE(Wait("the question again", [&] { return voice->Find("IDLE_DIALOG_MSG"); }, 160));
    EXPECT_EQ(FrameRate::Target(), 5);
    Start();
    EXPECT_EQ(FrameRate::Target(), 60) << "the next session is awake";
    voice->Press("IDLE_DIALOG_MSG"); // still open
    ASSERT_TRUE(Reach("Manor"));
    IdleDetector::SetPaused(true);
    Run(200);
    IdleDetector::SetPaused(false);
    Run(100);
    EXPECT_FALSE(voice->Find("IDLE_DIALOG_MSG")) << "going on counts as playing";
}

} // namespace
} // namespace kelmor
