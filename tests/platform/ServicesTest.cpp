#include "platform/Services.h"
#include "support/EngineTest.h"

using namespace kelmor;

namespace
{
using ServicesTest = EngineTest;

// The account logic fires triggers that hold only once its own call has returned.
TEST_F(ServicesTest, NobodySignsInAndTheAnswerComesInALaterFrame)
{
    EXPECT_FALSE(SignInOf(SignInKind::PlayGames).IsReady());
    EXPECT_TRUE(SignInOf(SignInKind::Publisher).IsReady()) << "or a first start waits for ever";
    EXPECT_FALSE(SignInOf(SignInKind::Publisher).User());

    const Outcome<SignIn> answer = SignInOf(SignInKind::Facebook).Begin();
    EXPECT_FALSE(answer.IsDone());
    Frame();
    EXPECT_EQ(answer.Get().problem, "not supported");
    EXPECT_FALSE(answer.Get().user);
}
} // namespace
