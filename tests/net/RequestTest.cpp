#include "NetTest.h"
#include "net/Pending.h"
#include "net/PlayerMessage.h"
#include "proto/city.pb.h"
#include "proto/player.pb.h"

namespace kelmor
{
namespace
{

class Shop : public Component
{
    PLAIN_COMPONENT(Shop)
public:
    Process Refresh()
    {
        const auto turn = refresh.Take();
        if (!turn || !co_await Ask("STORE/TITLE", "STORE/TEXT")) co_return;
        const Answer answer = co_await refresh.Call<TEST_MSG_SIMPLE_REQ>({.heroTests = {HeroTest{.heroId = "refresh"}}});
        ended.push_back(answer.error);
    }
    Pending refresh;
    std::vector<ErrorCode> ended;
};

struct RequestTest : NetTest
{
    RequestTest()
    {
        if (!practice::FindHandler(MSG_MANOR_BUILD_REQ)) practice::AddHandler(MSG_MANOR_BUILD_REQ, [](auto&, auto&) {});
    }
    static Outcome<Answer> Build() { return Send<MSG_MANOR_BUILD_REQ>({.type = BUILDING_SHOP}, Ahead); }
    static std::vector<bool> Done(const std::vector<Outcome<Answer>>& requests)
    {
        std::vector<bool> done;
        for (const auto& request : requests) done.push_back(request.IsDone());
        return done;
    }
};

TEST_F(RequestTest, BeforeLogInNothingLeavesAndNoNumberIsUsed)
{
    const Outcome<Answer> early = Say("early");
    EXPECT_TRUE(early.IsDone() && early.Get().error == NETWORK_ERROR);
    EXPECT_THAT(log.back().text, "Try to request server with TEST_MSG_SIMPLE_REQ before login");
    LogIn();
    Say("first");
    ASSERT_TRUE(Wait("the first", [&] { return heard.size() == 1; }));
    EXPECT_EQ(server.Count(TEST_MSG_SIMPLE_REQ), 1);
}

TEST_F(RequestTest, ATurnLastsFromTheQuestionToTheAnswer)
{
    LogIn();
    Shop& shop = Object::Make("shop").Add<Shop>();
    shop.Refresh(), shop.Refresh(); // the second tap finds it taken
    EXPECT_THAT(voice.Boxes(), ElementsAre("STORE/TEXT"));
    EXPECT_TRUE(shop.refresh.IsBusy());
    voice.Press("STORE/TEXT", false);
    Frame();
    EXPECT_FALSE(shop.refresh.IsBusy());

    shop.Refresh();
    voice.Press("STORE/TEXT");
    Frame();
    EXPECT_FALSE(shop.refresh.Call<TEST_MSG_SIMPLE_REQ>().Get()); // one is under way
    ASSERT_TRUE(Wait("the end", [&] { return !shop.refresh.IsBusy(); }));
    EXPECT_THAT(shop.ended, ElementsAre(NONE));
    EXPECT_THAT(heard, ElementsAre("refresh"));

    shop.Refresh();
    shop.GetObject().SetActive(false); // ends its processes
    EXPECT_FALSE(shop.refresh.IsBusy());
}

TEST_F(RequestTest, EveryRequestEnds)
{
    LogIn();
    server.Next({.on = "TEST_MSG_SIMPLE_REQ", .refuse = NOT_ENOUGH_GOLD});
    const Outcome<Answer> refused = Say("a");
    ASSERT_TRUE(Wait("the refusal", [&] { return refused.IsDone(); }));
    EXPECT_EQ(refused.Get().error, NOT_ENOUGH_GOLD);
    EXPECT_THAT(voice.toasts, ElementsAre("ERROR/NOT_ENOUGH_GOLD"));

    const Outcome<Answer> carriedOut = Send<MSG_CLIENT_BEHAVIOR_MONITOR>(); // the server has no answer to it
    ASSERT_TRUE(Wait("its batch", [&] { return carriedOut.IsDone(); }, 1));
    EXPECT_TRUE(carriedOut.Get());

    Configure({{"NetworkTimeout", "0"}}); // a wrong setting must not cause endless waiting
    const double start = Clock::Real();
    const Outcome<Answer> forgotten = Say("unanswered");
    ASSERT_TRUE(Wait("the time-out", [&] { return forgotten.IsDone(); }, 20));
    EXPECT_NEAR(Clock::Real() - start, 15, 0.5);
    EXPECT_FALSE(forgotten.Get());

    server.Next({.on = "MSG_CLIENT_ERROR", .refuse = SYSTEM}); // or no further report would ever leave
    const Outcome<Answer> report = Send<MSG_CLIENT_ERROR>({});
    ASSERT_TRUE(Wait("any answer", [&] { return report.IsDone(); }, 1));

    const Outcome<Answer> restarted = Say("b");
    Client().GetObject().DestroyNow();
    Frame();
    EXPECT_TRUE(restarted.IsDone() && !restarted.Get());
}

TEST_F(RequestTest, RequestsOfOneIdEndInTheirOrderEvenIfBatchesOvertake)
{
    LogIn();
    server.Next({.on = "TEST_MSG_SIMPLE_REQ", .lose = true}); // so the second batch is carried out first
    const std::vector slow{Say("1"), Say("2")};
    Run(0.3);
    const std::vector quick{Say("3"), Say("4")};
    ASSERT_TRUE(Wait("the quick ones", [&] { return quick[1].IsDone(); }, 5));
    EXPECT_EQ(Done(slow), (std::vector{false, false}));
    ASSERT_TRUE(Wait("the slow ones", [&] { return slow[1].IsDone(); }, 30));
    EXPECT_THAT(heard, ElementsAre("3", "4", "1", "2"));
}

TEST_F(RequestTest, WhatIsDoneAheadIsConfirmedOrTheWholePlayerComesAnew)
{
    LogIn();
    const std::vector built{Build(), Build()};
    EXPECT_EQ(log.back().text, "pre calc send, count 2 : *+");
    ASSERT_TRUE(Wait("both", [&] { return built[1].IsDone(); }));
    EXPECT_TRUE(built[0].Get() && built[1].Get());
    EXPECT_EQ(server.Count(MSG_PLAYER_DATA_REQ), 0);

    server.Next({.on = "MSG_MANOR_BUILD_REQ", .refuse = NOT_ENOUGH_FOOD});
    const Outcome<Answer> rejected = Build();
    ASSERT_TRUE(Wait("the rejection", [&] { return rejected.IsDone(); }));
    EXPECT_EQ(rejected.Get().error, NOT_ENOUGH_FOOD);
    EXPECT_THAT(voice.Boxes(), ElementsAre("ERROR/NOT_ENOUGH_FOOD"));
    ASSERT_TRUE(Wait("the player", [&] { return server.Count(MSG_PLAYER_DATA_REQ) == 1; }));

    // The result of a request without an answer is unknown.
    server.Next({.on = "MSG_MANOR_BUILD_REQ", .mute = true});
    const Outcome<Answer> unconfirmed = Build();
    ASSERT_TRUE(Wait("its end", [&] { return unconfirmed.IsDone(); }, 20));
    ASSERT_TRUE(Wait("the player", [&] { return server.Count(MSG_PLAYER_DATA_REQ) == 2; }));

    // Nothing of the rejected request remains: the next confirmation belongs to the next request.
    const Outcome<Answer> next = Build();
    ASSERT_TRUE(Wait("the next", [&] { return next.IsDone(); }));
    EXPECT_TRUE(next.Get());
    Deliver([](practice::Player& player) { player.Send<MSG_PRE_CALC_RSP>({.id = "MSG_MANOR_BUILD_REQ"}); });
    EXPECT_TRUE(std::ranges::any_of(
        log, [](const LogEntry& entry) { return entry.text == "error pre calc rsp: not exist MSG_MANOR_BUILD_REQ"; }));
}

TEST_F(RequestTest, ARefusalOfWhatIsDoneAheadIsNoticedUnderEachId)
{
    using enum OpenRequests::Heard;
    const std::map<MessageId, OpenRequests::Heard> kinds{{MSG_ITEM_SELL_REQ, WasAhead},
                                                         {MSG_TOWER_CAHNGE_REQ, WasAhead},
                                                         {MSG_PVP_REFILL_REQ, WasAhead},
                                                         {MSG_MAIL_LIST_REQ, Asked}};
    for (const auto& [request, heard] : kinds)
        for (const MessageId id : {request, AnswerTo(request)}) {
            if (id == MSG_PRE_CALC_RSP) continue; // names the request itself
            OpenRequests open;
            const Outcome<Answer> refused = open.Add(request);
            open.Leave(1);
            if (id != request) open.Confirm(1, EnumName(request), NONE); // the server may still refuse the rest
            EXPECT_EQ(open.Hear(1, id, SYSTEM), heard) << EnumName(request) << " by " << EnumName(id);
            EXPECT_EQ(refused.Get().error, SYSTEM);
        }
}

TEST_F(RequestTest, AnAnswerBelongsToWhoeverAskedAndAQuestionIsShared)
{
    LogIn();
    Pending names;
    const auto one = names.Join<MSG_ID_NAME_MAPPING_REQ>({.userIds = {"ann"}}),
               two = names.Join<MSG_ID_NAME_MAPPING_REQ>({.userIds = {"ann"}});
    const auto busy = names.Call<MSG_ID_NAME_MAPPING_REQ>({.userIds = {"bea"}});
    EXPECT_TRUE(busy.IsDone() && busy.Get().isBusy && !busy.Get());
    ASSERT_TRUE(Wait("the answer", [&] { return one.IsDone() && two.IsDone(); }));
    EXPECT_EQ(server.Count(MSG_ID_NAME_MAPPING_REQ), 1);
    EXPECT_TRUE(two.Get() && two.Get().body == one.Get().body && two.Get().body);

    // Several requests at a time: none is dropped, and none is sent twice.
    std::vector<Outcome<Answer>> taps;
    for (const char* name : {"ann", "bea", "ann"}) taps.push_back(names.Join<MSG_ID_NAME_MAPPING_REQ>({.userIds = {name}}));
    EXPECT_TRUE(names.Call<MSG_ID_NAME_MAPPING_REQ>({.userIds = {"cat"}}).Get().isBusy);
    ASSERT_TRUE(Wait("all", [&] { return !names.IsBusy(); }));
    EXPECT_EQ(server.Count(MSG_ID_NAME_MAPPING_REQ), 3);
    EXPECT_TRUE(taps[0].Get() && taps[1].Get() && taps[2].Get().body == taps[0].Get().body);

    // Another question isn't shared, nor is a deed.
    const auto ann = names.Call<MSG_ID_NAME_MAPPING_REQ>({.userIds = {"ann"}}),
               bea = names.Join<MSG_ID_NAME_MAPPING_REQ>({.userIds = {"bea"}}), time = names.Join<MSG_UPDATE_REAL_TIME_REQ>();
    ASSERT_TRUE(Wait("all", [&] { return ann.IsDone() && bea.IsDone() && time.IsDone(); }));
    EXPECT_EQ(server.Count(MSG_ID_NAME_MAPPING_REQ), 5);
    EXPECT_GT(time.Get().Get<MSG_UPDATE_REAL_TIME_RSP>().realtime, 0);
}

TEST_F(RequestTest, AnAnswerWithoutTheRecordThatSomebodyNeedsIsAnError)
{
    LogIn();
    server.Next({.on = "MSG_UPDATE_REAL_TIME_REQ", .bare = true});
    const auto time = Send<MSG_UPDATE_REAL_TIME_REQ>();
    ASSERT_TRUE(Wait("the answer", [&] { return time.IsDone(); }));
    EXPECT_EQ(time.Get().error, SYSTEM);
}

TEST_F(RequestTest, WhoeverIsToldNumbersKnowsWhetherTheyAreOld)
{
    LogIn();
    std::vector<bool> old;
    Answers::Instance().On(TEST_MSG_SIMPLE_RSP, [&old](const MsgSimpleTestRsp&, bool isOld) { old.push_back(isOld); });
    server.Next({.on = "TEST_MSG_SIMPLE_REQ", .delay = 1});
    Say("one");
    Run(0.3);
    Build();
    Run(1);
    Say("two");
    ASSERT_TRUE(Wait("both", [&] { return old.size() == 2; }));
    EXPECT_THAT(old, ElementsAre(true, false));
}

TEST_F(RequestTest, AReloadThatIsOlderThanWhatThePlayerDidIsAskedForAgain)
{
    LogIn();
    int loaded = 0;
    Answers::Instance().On(MSG_PLAYER_DATA_RSP, [&loaded](const MsgPlayerDataRsp&) { ++loaded; });
    server.Next({.on = "MSG_PLAYER_DATA_REQ", .delay = 1});
    const Outcome<Answer> reload = PlayerMessage::SendPlayerDataReq(-1);
    Run(0.3);
    const Outcome<Answer> built = Build();
    ASSERT_TRUE(Wait("the reload", [&] { return reload.IsDone(); }));
    EXPECT_TRUE(reload.Get() && built.IsDone());
    EXPECT_EQ(server.Count(MSG_PLAYER_DATA_REQ), 2);
    EXPECT_EQ(loaded, 1);
}

TEST_F(RequestTest, TheConnectingDialogFollowsTheOldestRequest)
{
    Configure({{"IgnoredMessages", "5007,,99"}});
    NetworkMonitor monitor;
    const auto isShown = [&] { return monitor.Update(), monitor.InConnectDisplay(); };
    EXPECT_EQ(monitor.BeginRequest(MSG_CLIENT_ERROR), NetworkMonitor::INVALID_REQ_ID);
    const int first = monitor.BeginRequest(MSG_MAIL_LIST_REQ);
    Run(0.5);
    const int second = monitor.BeginRequest(MSG_MANOR_ENTER_REQ);
    Run(0.4);
    EXPECT_FALSE(isShown());
    Run(0.2);
    EXPECT_TRUE(isShown());
    monitor.EndRequest(first);
    EXPECT_FALSE(isShown());
    EXPECT_TRUE(monitor.HasRequest(MSG_MANOR_ENTER_REQ));

    const int instant = monitor.BeginRequest(TEST_MSG_SIMPLE_REQ, "LOAD_CHALLENGE", true);
    EXPECT_TRUE(isShown());
    monitor.EndRequest(instant);
    EXPECT_FALSE(isShown());
    monitor.EndRequest(second);
    monitor.EndRequest(second);
    EXPECT_EQ(log.back().text, "Request not found: " + std::to_string(second));
}

} // namespace
} // namespace kelmor
