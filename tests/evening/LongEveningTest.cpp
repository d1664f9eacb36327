#include "Evening.h"

#include "modes/campaign/CampaignRows.h"
#include "ui/GameUI.h"

#include <ctime>
#include <iostream>

namespace kelmor
{
namespace
{

double ProcessorTime() { return static_cast<double>(std::clock()) / CLOCKS_PER_SEC; }

// The first evenings with the game, from the first picture into the third chapter.
//     tools/build play test_evening && build/play/test_evening | grep '^[0-9]*:'      the journeys' report
//     KELMOR_SEED=7 ./test LongEvening                                                another player
class LongEveningTest : public EveningTest, public testing::WithParamInterface<unsigned>
{
protected:
    LongEveningTest() : EveningTest(GetParam()) {}
};

TEST_P(LongEveningTest, AStrangerComesIntoTheThirdChapter)
{
    const double begun = ProcessorTime();
    try {
        Start(kBegun);
        FollowTheTutorial();
        for (int i = 0; Next().chapter < 3 && i < 100; ++i) GoOn();
        EXPECT_EQ(Next().chapter, 3);
        const double kept = Megabytes();
        std::cout << fmt::format("{:.0f} s of processor time; {:.0f} MB, {:.0f} at the first returns to the city\n",
                                 ProcessorTime() - begun, kept, AtFirstReturns());
        EXPECT_LE(kept, AtFirstReturns() + 8) << "more than the levels and people that he has met since";
    } catch (const Stuck&) { // already reported
    }
    for (const std::string& complaint : Complaints()) ADD_FAILURE() << complaint;
}

TEST_P(LongEveningTest, WhoNeverUpgradesStopsInTheFirstChapter)
{
    Start(kBegun);
    if (!HasFatalFailure()) FollowTheTutorial();
    for (Outcome last = Outcome::Won; !HasFatalFailure() && last != Outcome::Lost && Next().chapter == 1;) {
        if (GameUI::CurrentScreen() == "Manor") Go("buttonBattle", "Campaign");
        if (!HasFatalFailure()) last = Fight({});
        if (last == Outcome::Won && !HasFatalFailure()) Go("Continue", "Campaign");
    }
    EXPECT_EQ(Next().chapter, 1);
    EXPECT_GE(Next().numstr, "1-4") << "but not at once";
}

INSTANTIATE_TEST_SUITE_P(, LongEveningTest, testing::Range(1u, 6u));

} // namespace
} // namespace kelmor
