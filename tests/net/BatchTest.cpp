#include "NetTest.h"
#include "config/Compression.h"
#include "net/Pending.h"
#include "platform/Services.h"
#include "proto/Record.h"
#include "proto/collection.pb.h"
#include "proto/player.pb.h"

namespace kelmor
{
namespace
{

struct BatchTest : NetTest
{
    BatchTest()
    {
        Configure(kSettings);
        Answers::Instance().On(TEST_MSG_SIMPLE_RSP, [](const MsgSimpleTestRsp& answer) {
            if (answer.result == "bad") throw std::runtime_error("broken feature");
        });
        Client().onError.Add([this](MessageId, const std::string& text) { errors.push_back(text); });
    }
    int Reloads() const { return server.Count(MSG_PLAYER_DATA_REQ); }
    static inline const std::map<std::string, std::string> kSettings{{"VersionNotifyInterval", "1800"}};
    std::vector<std::string> errors;
};

TEST_F(BatchTest, RequestsOfOneIntervalLeaveTogether)
{
    LogIn();
    const int before = server.Batches();
    Say("a"), Say("b"), Say("c");
    ASSERT_TRUE(Wait("three answers", [&] { return heard.size() == 3; }));
    EXPECT_THAT(heard, ElementsAre("a", "b", "c"));
    EXPECT_EQ(server.Batches(), before + 1);
    Say("d");
    ASSERT_TRUE(Wait("one more", [&] { return heard.size() == 4; }));
    EXPECT_EQ(server.Batches(), before + 2);
}

TEST_F(BatchTest, ALostAnswerIsSentForAgainAndNobodyOvertakesIt)
{
    LogIn();
    server.Next({.on = "TEST_MSG_SIMPLE_REQ", .drop = true});
    Say("first");
    Run(0.3);
    Say("second");
    Run(0.6);
    EXPECT_THAT(connecting, IsEmpty());
    ASSERT_TRUE(Wait("the dialog", [&] { return connecting == std::vector{true}; }, 1));
    EXPECT_THAT(heard, IsEmpty());
    ASSERT_TRUE(Wait("both", [&] { return heard.size() == 2; }, 30));
    EXPECT_THAT(heard, ElementsAre("first", "second"));
    EXPECT_EQ(server.Count(TEST_MSG_SIMPLE_REQ), 2);
    Frame();
    EXPECT_THAT(connecting, ElementsAre(true, false));
    EXPECT_EQ(Reloads(), 0);
}

TEST_F(BatchTest, AnswersAreHeldUntilTheStartUpIsOver)
{
    LogIn();
    Client().SetCanProcessResponse(false);
    Say("early");
    Run(1);
    EXPECT_THAT(heard, IsEmpty());
    Client().SetCanProcessResponse(true);
    Frame();
    EXPECT_THAT(heard, ElementsAre("early"));
}

TEST_F(BatchTest, AfterAPauseTheQueueMayLeaveAtOnce)
{
    LogIn();
    for (const bool atOnce : {false, true}) {
        Configure({{"NetworkRequestFromAppPause", atOnce ? "true" : "false"}});
        heard.clear();
        Say("first");
        ASSERT_TRUE(Wait("the first", [&] { return heard.size() == 1; })); // the next batch isn't due for a while
        const int before = server.Batches();
        Say("second");
        Engine::Resume();
        Frame(0.01);
        Frame(0.01); // waits until what has left has arrived
        EXPECT_EQ(server.Batches() > before, atOnce);
        ASSERT_TRUE(Wait("the second", [&] { return heard.size() == 2; }));
    }
}

TEST_F(BatchTest, AFailingFeatureCostsNoOtherItsAnswer)
{
    LogIn();
    Say("bad"), Say("good");
    ASSERT_TRUE(Wait("both", [&] { return heard.size() == 2; }));
    EXPECT_EQ(Count(LogKind::Exception), 1);
    EXPECT_THAT(errors, IsEmpty());
    ASSERT_TRUE(Wait("what it has missed", [&] { return Reloads() == 1; }));
    Say("bad");
    Run(1);
    EXPECT_EQ(Reloads(), 1) << "not again and again";

    Answers::Instance().On(MSG_ITEM_UPDATE, [](const MsgItemUpdate&) { throw std::runtime_error("broken bag"); });
    Deliver([](practice::Player& player) {
        player.Send<MSG_PLAYER_PUSH_EVENT_NTY>(
            {.pushEvents = {PushEvent{.type = PET_ITEM_CHANGED, .itemUpdate = ItemUpdateInfo{.id = "Key", .count = 1}}}});
    });
    EXPECT_TRUE(Wait("what a push has brought", [&] { return Reloads() == 2; }));
}

TEST_F(BatchTest, ADeadServerIsTriedForAWhileAndThenThePlayerDecidesForAllBatches)
{
    LogIn();
    const int before = server.Batches();
    const double start = Clock::Real();
    server.Next({.times = -1, .status = 503});
    Say("a");
    Run(0.3);
    Say("b");
    ASSERT_TRUE(Wait("the question", [&] { return !voice.Boxes().empty(); }, 60));
    EXPECT_NEAR(Clock::Real() - start, 22.3, 0.3); // every 2 s, and once more after 20 s
    ASSERT_TRUE(Wait("the other batch", [&] { return server.Batches() == before + 2 * 12; }, 1));
    Run(1);
    EXPECT_THAT(voice.Boxes(), ElementsAre("NETWORK_ERROR_PROMPT_MSG"));
    EXPECT_THAT(voice.Find("NETWORK_ERROR_PROMPT_MSG")->Arguments(), ElementsAre("503 Service Unavailable"));

    server.Calm();
    EXPECT_TRUE(voice.Press("NETWORK_ERROR_PROMPT_MSG"));
    ASSERT_TRUE(Wait("both answers", [&] { return heard.size() == 2; }));
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(BatchTest, RetriesGoOnWhileTheGameIsPaused)
{
    LogIn();
    server.Next({.status = 503});
    Say("a");
    Run(0.2);
    Clock::SetTimeScale(0);
    for (int i = 0; i < 200 && heard.empty(); ++i) Engine::Step(0, 1.0 / 60);
    Clock::SetTimeScale(1);
    EXPECT_THAT(heard, ElementsAre("a"));
}

// A batch that was given up may or may not have been executed, so it is unknown whether its answers have a number.
TEST_F(BatchTest, GivingUpDropsNoOlderAnswerAndHoldsNoLaterOne)
{
    auto settings = kSettings;
    settings.insert({{"NetworkMaxRetryCount", "0"}, {"NetworkTimeout", "50"}});
    Configure(settings);
    LogIn();
    server.Next({.delay = 20});
    Say("old");
    Run(0.3);
    server.Next({.status = 503});
    const Outcome<Answer> lost = Say("lost");
    Run(0.3);
    EXPECT_FALSE(lost.IsDone());
    EXPECT_TRUE(voice.Press("NETWORK_ERROR_PROMPT_MSG", false));
    Run(0.1);
    EXPECT_TRUE(lost.IsDone() && !lost.Get());
    EXPECT_THAT(errors, ElementsAre("503 Service Unavailable"));
    Say("new");
    Run(5);
    EXPECT_THAT(heard, IsEmpty());
    EXPECT_EQ(Reloads(), 0);
    ASSERT_TRUE(Wait("the old answer", [&] { return heard.size() == 2; }, 20));
    EXPECT_THAT(heard, ElementsAre("old", "new"));
    Run(0.3);
    EXPECT_EQ(Reloads(), 1);

    server.Next({.on = "TEST_MSG_SIMPLE_REQ", .drop = true}); // executed: its answers have a number that never arrives
    Say("gone");
    Run(51);
    EXPECT_TRUE(voice.Press("NETWORK_ERROR_PROMPT_MSG", false));
    Say("after it");
    ASSERT_TRUE(Wait("the next answer", [&] { return heard.back() == "after it"; }));
    Run(0.3);
    EXPECT_EQ(Reloads(), 2);
}

TEST_F(BatchTest, AnAnswerThatCantBeReadAsksForARestartAndHoldsNobody)
{
    const std::string block = *KCompress::Compress(1, Write(MsgSet{.messageIndex = 0}));
    const struct
    {
        const char* what;
        std::string answer;
    } cases[] = {
        {"no record", "secret words"},
        {"a damaged block", Write(MsgSetPackage{.type = 1, .data = "secret words", .dataSize = 40})},
        {"a length to fill the memory", Write(MsgSetPackage{.type = 1, .data = block, .dataSize = 2'000'000'000})},
        {"no length at all", Write(MsgSetPackage{.type = 1, .data = "se"})},
    };
    LogIn();
    for (const auto& [what, answer] : cases) {
        SCOPED_TRACE(what);
        log.clear(), errors.clear(), restarts.clear();
        server.Next({.on = "TEST_MSG_SIMPLE_REQ", .answer = answer});
        const Outcome<Answer> unread = Say("unread");
        Run(0.3);
        EXPECT_TRUE(unread.IsDone() && !unread.Get());
        ASSERT_EQ(errors.size(), 1u);
        EXPECT_THAT(errors[0], HasSubstr(std::to_string(answer.size()) + " bytes"));
        for (const LogEntry& entry : log) EXPECT_THAT(entry.text, testing::Not(HasSubstr("secret")));
        ASSERT_TRUE(voice.Find("ERROR/EXCEPTION_TEXT"));
        EXPECT_THAT(voice.Find("ERROR/EXCEPTION_TEXT")->Arguments(), ElementsAre("9"));

        Say("later");
        ASSERT_TRUE(Wait("a later answer", [&] { return !heard.empty(); }));
        heard.clear();
        EXPECT_TRUE(voice.Press("ERROR/EXCEPTION_TEXT"));
        Frame();
        EXPECT_THAT(restarts, ElementsAre(0));
    }
}

// It was never carried out, and no other request may take its number: the server would give that one the old answer.
TEST_F(BatchTest, ABareNumberIsNoAnswer)
{
    LogIn();
    server.Next({.on = "TEST_MSG_SIMPLE_REQ", .answer = "17"});
    const Outcome<Answer> first = Say("first");
    Run(0.3);
    const Outcome<Answer> second = Say("second");
    ASSERT_TRUE(Wait("both", [&] { return first.IsDone() && second.IsDone(); }));
    EXPECT_TRUE(first.Get() && second.Get());
    EXPECT_THAT(heard, testing::UnorderedElementsAre("first", "second"));
    EXPECT_THAT(voice.Boxes(), IsEmpty());
}

TEST_F(BatchTest, AServerWhoseNumbersCantBeHasForgottenUs)
{
    for (const int number : {0, 100, std::numeric_limits<int>::max()}) {
        SCOPED_TRACE(number);
        Client().GetObject().DestroyNow();
        restarts.clear();
        voice.Press("ERROR/SESSION_EXPIRE_TEXT");
        LogIn();
        Say("a");
        ASSERT_TRUE(Wait("the first answer", [&] { return heard.size() == 1; }));
        server.Next({.on = "TEST_MSG_SIMPLE_REQ", .answer = Write(MsgSet{.messageIndex = number})});
        Say("b");
        Run(0.3);
        EXPECT_TRUE(voice.Find("ERROR/SESSION_EXPIRE_TEXT"));
        EXPECT_THAT(restarts, ElementsAre(5));
    }
}

TEST_F(BatchTest, AnAnswerMayNotFillTheMemory)
{
    Configure({{"NetworkLargestAnswer", "5000"}});
    LogIn();
    const std::string set = Write(
        MsgSet{.messages = {MsgProto{.body = MessageBody(MessageBody::testSimpleRsp, {.result = std::string(6000, 'a')})}}});
    server.Next({.on = "TEST_MSG_SIMPLE_REQ",
                 .answer = Write(MsgSetPackage{.type = 1, .data = *KCompress::Compress(1, set), .dataSize = int(set.size())})});
    Say("packed");
    Run(0.3);
    EXPECT_TRUE(voice.Press("ERROR/EXCEPTION_TEXT"));
    server.Next({.on = "TEST_MSG_SIMPLE_REQ", .answer = set});
    Say("plain");
    ASSERT_TRUE(Wait("it is asked for again", [&] { return !heard.empty(); }));
}

TEST_F(BatchTest, TheServerMayAskForABatchAgainUpToALimit)
{
    LogIn();
    server.Next({.times = 5, .fail = RETRY_REQUIRED});
    Say("patient");
    ASSERT_TRUE(Wait("the answer", [&] { return heard.size() == 1; }, 1)); // at once, without a pause
    EXPECT_THAT(voice.Boxes(), IsEmpty());
    server.Next({.times = 6, .fail = RETRY_REQUIRED});
    Say("impatient");
    ASSERT_TRUE(Wait("the end", [&] { return !voice.Boxes().empty(); }, 1));
    EXPECT_THAT(voice.Find("ERROR/EXCEPTION_TEXT")->Arguments(), ElementsAre("1"));
}

TEST_F(BatchTest, ABatchThatFailedAsAWholeIsExplained)
{
    LogIn();
    server.Next({.fail = NOT_ENOUGH_GOLD});
    const Outcome<Answer> refused = Say("a");
    Run(0.3);
    EXPECT_EQ(refused.Get().error, NOT_ENOUGH_GOLD);
    EXPECT_THAT(voice.toasts, ElementsAre("ERROR/NOT_ENOUGH_GOLD"));
    server.Next({.fail = EXCEPTION});
    Say("b");
    Run(0.3);
    ASSERT_TRUE(voice.Find("ERROR/EXCEPTION_TEXT"));
    EXPECT_THAT(voice.Find("ERROR/EXCEPTION_TEXT")->Arguments(), ElementsAre("4"));
}

TEST_F(BatchTest, AnExpiredSessionRestartsTheClient)
{
    LogIn();
    server.Expire("ansa");
    const Outcome<Answer> asked = Say("a");
    Run(0.3);
    EXPECT_FALSE(asked.Get());
    EXPECT_THAT(voice.Boxes(), ElementsAre("ERROR/SESSION_EXPIRE_TEXT"));
    EXPECT_THAT(restarts, ElementsAre(5));
    const int before = server.Batches();
    EXPECT_EQ(Say("b").Get().error, SESSION_EXP);
    Run(1);
    EXPECT_EQ(server.Batches(), before);
    EXPECT_TRUE(voice.Press("ERROR/SESSION_EXPIRE_TEXT"));
    Frame();
    EXPECT_THAT(restarts, ElementsAre(5, 0));
}

TEST_F(BatchTest, OneMessageThatCantBeWrittenCostsOnlyItself)
{
    LogIn();
    const Outcome<Answer> unwritable = RequestServer(static_cast<MessageId>(123456));
    Say("fine");
    ASSERT_TRUE(Wait("the other", [&] { return heard.size() == 1; }));
    EXPECT_TRUE(unwritable.IsDone() && !unwritable.Get());
}

TEST_F(WireTest, MessagesAreNumberedAndARepeatedBatchIsTheSameBytes)
{
    cutsSecond = true;
    LogIn();
    Say("a"), Say("b"), Say("c");
    Run(0.2);
    Say("d");
    Run(3);
    const auto sent = Sent();
    ASSERT_EQ(sent.size(), 3u);
    ASSERT_EQ(sent[0].messages.size(), 3u);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(sent[0].messages[i].header->messageIndex, i);
    EXPECT_EQ(sent[1].messages.at(0).header->messageIndex, 3);
    const MessageHeader& header = sent[0].messages[0].header;
    EXPECT_EQ(header.userid, "u1");
    EXPECT_EQ(header.sessionid, "s1");
    EXPECT_EQ(header.sessionkey, "k1");
    EXPECT_FALSE(sent[0].messageIndex.Has() || header.err.Has());

    const auto requests = rough.Requests(); // the log-in, a batch, one whose answer was cut, the same again
    EXPECT_EQ(requests.at(2).body, requests.at(3).body);
    EXPECT_EQ(rough.Connections(), 2); // the cut one, and one for all the rest
    EXPECT_THAT(requests[1].head, HasSubstr("COOKIE: a=1\r\n"));
    EXPECT_THAT(requests[2].head, HasSubstr("COOKIE: a=2\r\n"));
}

TEST_F(WireTest, OnlyWhatIsLongerThanTheThresholdIsPacked)
{
    LogIn();
    const auto sizeWith = [&](const std::string& threshold) {
        Connect({{"NetworkCompressionThreshold", threshold}});
        Say(std::string(300, 'a'));
        Run(3);
        const std::string body = rough.Requests().back().body;
        const auto package = TryRead<MsgSetPackage>(body);
        if (!package) return std::pair{false, int(body.size())};
        EXPECT_EQ(package->type, 1);
        EXPECT_EQ(KCompress::Decompress(1, package->data, package->dataSize)->size(), std::size_t(package->dataSize));
        return std::pair{true, int(package->dataSize)};
    };
    const int size = sizeWith("1024").second;
    EXPECT_EQ(sizeWith(std::to_string(size)), (std::pair{false, size}));
    EXPECT_EQ(sizeWith(std::to_string(size - 1)), (std::pair{true, size}));
}

} // namespace
} // namespace kelmor
