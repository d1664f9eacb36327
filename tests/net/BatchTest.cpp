#include "NetTest.h"
#include "net/Pending.h"

namespace kelmor
{
namespace
{

TEST_F(NetTest, RequestsOfOneIntervalLeaveTogetherAndAreAppliedInOrder)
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

TEST_F(NetTest, ALostAnswerIsSentForAgainAndOvertakesNobody)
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
}

} // namespace
} // namespace kelmor
