#include "NetTest.h"
#include "SourceFolder.h"
#include "assets/ResourceMgr.h"
#include "config/ServerTime.h"
#include "core/AppUpdate.h"
#include "core/Refuse.h"
#include "engine/Localisation.h"
#include "engine/Preferences.h"
#include "engine/Scenes.h"
#include "net/NetworkProbe.h"
#include "net/PlayerMessage.h"
#include "net/Pushes.h"
#include "platform/Services.h"
#include "proto/account.pb.h"
#include "proto/alliance.pb.h"
#include "proto/collection.pb.h"
#include "proto/player.pb.h"

namespace kelmor
{
namespace
{

using Player = practice::Player;

struct DispatchTest : NetTest
{
    DispatchTest() { LogIn(); }
    ~DispatchTest() override { Localisation::Clear(); }
    void FetchError(MessageId id, ErrorCode code)
    {
        Deliver([=](Player& player) { player.Send(id).header.Make().err = code; });
    }
};

TEST_F(DispatchTest, EachRefusalHasItsWords)
{
    FetchError(MSG_ALLIANCE_FIND_RSP, ALLIANCE_CANT_FIND);
    FetchError(MSG_ALLIANCE_CREATE_RSP, ALLIANCE_ALREADY_EXIST);
    EXPECT_THAT(voice.Boxes(), ElementsAre("ERROR/ALLIANCE_CANT_FIND", "ERROR/ALLIANCE_CREATE_NAME_IS_EXIST"));
    FetchError(MSG_ALLIANCE_FIND_RSP, SYSTEM);
    FetchError(MSG_ALLIANCE_FIND_RSP, NONE); // present, so it's refused, but there is nothing to say
    EXPECT_THAT(voice.toasts, ElementsAre("ERROR/SYSTEM"));
    FetchError(MSG_ALLIANCE_FIND_RSP, REQUIRE_UPDATE);
    EXPECT_TRUE(voice.Press("UPDATE_REQUIRED_CONTENT", false));
}

TEST_F(DispatchTest, NoRefusalIsWithoutAText)
{
    Localisation::AddFolder(SourceFolder("data/texts"));
    for (const EnumEntry& code : DeclaredNames(ErrorCode{}))
        EXPECT_TRUE(code.value == NONE || Localisation::Find("ERROR/" + std::string(code.name))) << code.name;
}

TEST_F(DispatchTest, AFeatureMayHandleItsErrorsItself)
{
    std::vector<ErrorCode> codes;
    Answers& answers = Answers::Instance();
    answers.On(
        MSG_ALLIANCE_LIST_RSP, [&](const MsgAllianceListRsp* list, ErrorCode code) { codes.push_back(code); }, Errors::Mine);
    answers.OnError(MSG_PEEK_PLAYER_RSP, [&](ErrorCode code) { codes.push_back(code); });
    FetchError(MSG_ALLIANCE_LIST_RSP, SYSTEM);
    FetchError(MSG_PEEK_PLAYER_RSP, PLAYER_NOT_EXIST);
    EXPECT_THAT(codes, ElementsAre(SYSTEM, PLAYER_NOT_EXIST));
    EXPECT_THAT(voice.toasts, IsEmpty());
}

TEST_F(DispatchTest, NoneIsASuccessForAnswersWithAnErrorCode)
{
    std::vector<MessageId> successes;
    for (const MessageId id : {MSG_COMBAT_START_RSP, MSG_UNBIND_ACCOUNT_RSP, MSG_ALLIANCE_FIND_RSP}) {
        Answers::Instance().On(id, [&](MessageId answer) { successes.push_back(answer); });
        FetchError(id, NONE);
    }
    EXPECT_THAT(successes, ElementsAre(MSG_COMBAT_START_RSP, MSG_UNBIND_ACCOUNT_RSP));
}

TEST_F(DispatchTest, AnExceptionIsToldAndAnExpiredSessionStopsEverything)
{
    std::vector<std::string> errors;
    Client().onError.Add([&](MessageId, const std::string& text) { errors.push_back(text); });
    FetchError(MSG_EXCEPTION_RSP, DB_ERROR);
    ASSERT_TRUE(voice.Find("ERROR/EXCEPTION_TEXT"));
    EXPECT_THAT(voice.Find("ERROR/EXCEPTION_TEXT")->Arguments(), ElementsAre("7"));
    EXPECT_THAT(errors, ElementsAre("Unknown server exception."));
    FetchError(MSG_EXCEPTION_RSP, SESSION_EXP);
    EXPECT_THAT(restarts, ElementsAre(5));
    EXPECT_FALSE(Say("more").Get());
}

TEST_F(DispatchTest, TheServerMayDemandARestart)
{
    Localisation::SetLanguage("English");
    Deliver([](Player& player) { player.Send<MSG_RESTART_REQUIRED_RSP>({.prompt = true, .infoLocalKey = "NO/SUCH_TEXT"}); });
    EXPECT_THAT(restarts, IsEmpty());
    EXPECT_TRUE(voice.Press("RESTART_GAME_PROMPT_MSG"));
    Deliver([](Player& player) { player.Send<MSG_RESTART_REQUIRED_RSP>({.prompt = true, .info = "Back at 12"}); });
    ASSERT_TRUE(voice.Find("Back at 12"));
    EXPECT_TRUE(voice.Find("Back at 12")->IsPlain());
    restarts.clear();
    Deliver([](Player& player) { player.Send<MSG_RESTART_REQUIRED_RSP>({}); });
    EXPECT_THAT(restarts, ElementsAre(0));
}

TEST_F(DispatchTest, APushTakesTheWayOfTheAnswerItStandsFor)
{
    std::vector<std::string> items;
    std::vector<std::int64_t> alliances;
    Answers::Instance().On(MSG_ITEM_UPDATE, [&](const MsgItemUpdate& item) { items.push_back(item.id); });
    OnPush(PET_ALLIANCE_CHANGED).Add([&](const PushEvent& push) { alliances.push_back(push.allianceId); });
    Deliver([](Player& player) {
        MsgPlayerPushEventNty pushes;
        pushes.pushEvents = {PushEvent{.type = PET_GIFT_POINT_BUY}, PushEvent{.type = PET_ITEM_CHANGED},
                             PushEvent{.type = PET_ITEM_CHANGED, .itemUpdate = ItemUpdateInfo{.id = "Potion", .count = 2}},
                             PushEvent{.type = PET_ALLIANCE_CHANGED, .allianceId = 7}};
        player.Send<MSG_PLAYER_PUSH_EVENT_NTY>(std::move(pushes));
    });
    OnPush(PET_ALLIANCE_CHANGED).Clear();
    EXPECT_THAT(items, ElementsAre("Potion"));
    EXPECT_THAT(alliances, ElementsAre(7));
    EXPECT_EQ(Count(LogKind::Error), 1); // the gift
}

// Countdowns are stopped until the answer.
TEST_F(DispatchTest, AQuestionForTheTimeAlwaysEnds)
{
    server.Next({.on = "MSG_UPDATE_REAL_TIME_REQ", .fail = SYSTEM});
    KUtility::UpdateTime();
    KUtility::UpdateAfterAppFocusOn();
    EXPECT_TRUE(KUtility::InRealtimeUpdateProgress());
    EXPECT_TRUE(Wait("its end", [] { return !KUtility::InRealtimeUpdateProgress(); }));
}

TEST_F(DispatchTest, AProbeOutlivesTheScene)
{
    const auto found = NetworkProbe::Begin({"http://127.0.0.1:1/", server.Address()}, {.timeout = 5});
    Scenes::Load("Empty");
    ASSERT_TRUE(Wait("the scene", [] { return Scenes::Current() == "Empty"; }));
    ASSERT_TRUE(Wait("the answer", [&] { return found.IsDone(); }));
    EXPECT_EQ(found.Get().index, 1);
}

TEST_F(DispatchTest, TagsGoToThePushService)
{
    std::vector<std::string> told;
    OnReport().Add([&](Service service, std::string_view what, const TraceValues& values) {
        if (service == Service::Push) told.push_back(std::string(what) + " " + values.at(0).first + "=" + values[0].second);
    });
    Deliver([](Player& player) {
        player.Send<MSG_ONE_SIGNAL_NTY>({.tagName = "alliance", .tagValue = "7"});
        player.Send<MSG_ONE_SIGNAL_NTY>({.tagName = "alliance", .tagValue = "", .omega = "deletetag"});
        player.Send<MSG_ONE_SIGNAL_NTY>({.tagName = "alliance", .tagValue = "7", .omega = "deletetag"});
    });
    OnReport().Clear();
    EXPECT_THAT(told, ElementsAre("tag alliance=7", "delete tag alliance=7"));
}

TEST_F(DispatchTest, VersionsThatMayNotPlayAreStoppedWheneverTheyAreTold)
{
    const auto tell = [&](const std::string& latest, const std::string& min, const std::string& max) {
        server.Set([&](practice::Settings& settings) {
            settings.version = latest, settings.versionMin = min, settings.versionMax = max;
        });
        Deliver([](Player&) {});
    };
    // An optional notice is throttled for each latest version.
    tell("1.1", "", "");
    EXPECT_TRUE(voice.Press("VERSION_UPDATABLE_MSG", false));
    tell("1.1", "0.9", "");
    EXPECT_THAT(voice.Boxes(), IsEmpty());
    tell("1.2", "", "");
    EXPECT_TRUE(voice.Press("VERSION_UPDATABLE_MSG", false));
    Run(1801);
    tell("1.2", "", "2.0");
    EXPECT_TRUE(voice.Find("VERSION_UPDATABLE_MSG"));
    EXPECT_FALSE(AppUpdate::Instance().CanContinue());

    // One that must be followed isn't, and "no" to the other doesn't pass it.
    tell("1.2", "1.1", "");
    EXPECT_TRUE(voice.Press("VERSION_UPDATABLE_MSG", false));
    Run(1.5);
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(AppUpdate::Instance().CanContinue());
        EXPECT_TRUE(voice.Press("VERSION_FORCEDUPDATE_MSG"));
        Run(1.5);
    }
    EXPECT_THAT(voice.Find("VERSION_FORCEDUPDATE_MSG")->Arguments(), ElementsAre("1.0.0", "1.2"));
}

TEST_F(DispatchTest, AnAppThatIsTooNewWaitsForTheServer)
{
    server.Set([](practice::Settings& settings) { settings.versionMax = "0.9"; });
    Deliver([](Player&) {});
    EXPECT_FALSE(AppUpdate::Instance().CanContinue());
    EXPECT_TRUE(voice.Press("VersionTooNew"));
    Frame();
    EXPECT_THAT(restarts, ElementsAre(0));
}

TEST_F(DispatchTest, NewAssetsAreNotedBeforeTheRestart)
{
    const auto tell = [&](const char* lines) {
        server.Set([&](practice::Settings& settings) { settings.assetVersion = "7", settings.assetUpdate = lines; });
        Deliver([](Player&) {});
    };
    tell("icons,1,2,3");
    EXPECT_THAT(voice.Boxes(), IsEmpty()) << "there is no server to fetch them from";
    ResourceMgr::Instance().BeginUpdate({"assets/"}, {"assets/"});
    tell("nonsense");
    EXPECT_THAT(voice.Boxes(), IsEmpty());
    tell("icons,1,2,4");
    EXPECT_EQ(Preferences::GetText("HotUpdates"), "icons,1,2,4");
    EXPECT_EQ(Preferences::GetText("HotUpdatesVersion"), "7");
    EXPECT_TRUE(voice.Press("ASSET_FORCEDUPDATE_DLG_MSG"));
    Frame();
    EXPECT_THAT(restarts, ElementsAre(0));
}

TEST(VersionTest, ThreePartsCountAndABadOneHindersNobody)
{
    EXPECT_FALSE(AppUpdate::IsVersionMatch("1.2.10", "1.2.9"));
    EXPECT_TRUE(AppUpdate::IsVersionMatch("1.2", "1.2.0"));
    EXPECT_TRUE(AppUpdate::IsVersionMatch("2.5.0.7", "2.5.0"));
    EXPECT_TRUE(AppUpdate::IsVersionMatch("1.2-beta", "0.1"));
    EXPECT_TRUE(AppUpdate::IsVersionMatch("9", "mine"));
}

TEST(PlayerMessageTest, SystemsAreNamedByTheirVersion)
{
    const std::pair<const char*, const char*> cases[] = {
        {"Android OS 7 / API-24 (N)", "7.0"}, {"Android OS / API-20", "4.4W"}, {"Android API-23", "6.0"},
        {"Android OS 9 / API-25 x", nullptr}, {"Android OS / API-0", nullptr}, {"Android OS / API- 3", nullptr},
        {"Android OS / API-", nullptr},       {"iPhone OS 9.3.1", "9.3.1"},    {"Mac OS X 10.11", "10.11"},
        {"Linux 6.1 API-20", nullptr}};
    for (const auto& [system, version] : cases) EXPECT_EQ(PlayerMessage::GetVersion(system), version ? version : system);
}

} // namespace
} // namespace kelmor
