/*
 * Orders faults from the practice server and checks what a client sees of each. A test arms a
 * fault through server.Next or the practice/fault address, then Try sends one request and records
 * how long it took. The server's count of handled messages tells a lost answer from a lost
 * request. Faults and counts carry over from step to step, so the order within a test matters.
 */
#include "PracticeClient.h"

namespace kelmor::practice
{

class FaultTest : public ServerTest
{
protected:
    // Sends one request and steps the clock, up to the client's time-out.
    WebRequest Try(Client& client, double timeout = 15)
    {
        const double start = Clock::Real();
        WebRequest request =
            Ask(client.address, {.body = Write(MsgSet{.messages = {client.Request(MSG_CLIENT_ERROR)}}), .timeout = timeout});
        passed = Clock::Real() - start;
        return request;
    }
    // Seconds the last Try took by Clock::Real.
    double passed = 0;
};

TEST_F(FaultTest, ADelayedOrLostAnswerCostsOnlySteppedTime)
{
    Client client = Enter("ansa");
    server.Next({.delay = 3});
    EXPECT_TRUE(Try(client).IsOk());
    EXPECT_NEAR(passed, 3, 0.1);
    // The delay was spent on the request before, so this one is quick again.
    EXPECT_TRUE(Try(client).IsOk());
    EXPECT_LT(passed, 0.1);

    // The request is handled and only its answer vanishes: the count reaches 3 while the client
    // waits out its 15 seconds. With lose, further down, the count stays at 3.
    server.Next({.drop = true});
    EXPECT_FALSE(Try(client).IsOk());
    EXPECT_NEAR(passed, 15, 0.1);
    EXPECT_EQ(server.Count(MSG_CLIENT_ERROR), 3);
    server.Next({.lose = true});
    EXPECT_FALSE(Try(client).IsOk());
    EXPECT_EQ(server.Count(MSG_CLIENT_ERROR), 3);
}

TEST_F(FaultTest, AnAnswerArrivesDamagedOrNotAsHoped)
{
    Client client = Enter("ansa");
    server.Next({.cut = 2});
    EXPECT_FALSE(Try(client).IsOk());
    server.Next({.garble = true});
    // The damage shows only when the bytes are read as messages.
    EXPECT_THROW(Read<MsgSet>(Try(client).Bytes()), WireError);
    server.Next({.status = 503});
    EXPECT_FALSE(Try(client).IsOk());
    server.Next({.answer = "5"});
    EXPECT_EQ(Try(client).Bytes(), "5");
    server.Next({.fail = RETRY_REQUIRED});
    const auto failed = Read<MsgSet>(Try(client).Bytes());
    EXPECT_EQ(failed.messageIndex, -1);
    EXPECT_EQ(failed.messages.at(0).header->err, RETRY_REQUIRED);

    const int before = server.Count(MSG_CLIENT_ERROR);
    // However often the request arrives, it may be handled only once.
    server.Next({.repeat = true});
    EXPECT_EQ(Read<MsgSet>(Try(client).Bytes()).messageIndex, 2);
    EXPECT_EQ(server.Count(MSG_CLIENT_ERROR), before + 1);
    server.Next({.expire = true});
    EXPECT_EQ(Read<MsgSet>(Try(client).Bytes()).messageIndex, -2);
    // No new fault is armed here: an expired session stays expired.
    EXPECT_EQ(Read<MsgSet>(Try(client).Bytes()).messageIndex, -2);
}

TEST_F(FaultTest, CanBeAskedForFromOutsideAndForWhatItIsMeant)
{
    Client client = Enter("ansa");
    EXPECT_TRUE(Ask(Root() + "practice/fault?on=MSG_CLIENT_ERROR&skip=1&times=2&status=500").IsOk());
    EXPECT_TRUE(Ask(Root() + "practice/fault?on=status&status=404").IsOk());
    EXPECT_THAT(Ask(Root() + "practice/fault?delay=long").Text(), testing::HasSubstr("delay can't be"));
    // A misspelt name is answered with the one that was probably meant.
    EXPECT_THAT(Ask(Root() + "practice/fault?dealy=1").Text(), testing::HasSubstr("delay"));
    std::vector<bool> fine;
    // One request is skipped and two fail, so the fourth is fine again. The fault for the status
    // page isn't used up by these and still strikes below.
    for (int i = 0; i < 4; ++i) fine.push_back(Try(client).IsOk());
    EXPECT_EQ(fine, (std::vector{true, false, false, true}));
    EXPECT_FALSE(Ask(Root() + "status").IsOk());

    Ask(Root() + "practice/fault?times=-1&status=500");
    EXPECT_FALSE(Try(client).IsOk());
    Ask(Root() + "practice/calm");
    EXPECT_TRUE(Try(client).IsOk());
}

} // namespace kelmor::practice
