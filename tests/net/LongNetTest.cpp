#include "NetTest.h"

#include <random>
#include <set>

namespace kelmor
{
namespace
{

struct LongNetTest : NetTest
{};

// With any network fault, each request is executed and answered exactly once, or reported as refused.
TEST_F(LongNetTest, NoAnswerIsLostOrAppliedTwice)
{
    Configure({{"InvalidIndexRetryMax", "1000"}});
    LogIn();
    for (unsigned seed = 1; seed <= 10; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        const auto dice = [&](int sides) { return int(random() % unsigned(sides)); };
        std::map<std::string, Outcome<Answer>> asked;
        heard.clear(), log.clear();
        server.With("ansa", [](practice::Player&) { carriedOut.clear(); });

        for (const int end = server.Batches() + 1000; server.Batches() < end; Frame()) {
            if (dice(30) == 0) { // the server remembers the answers of 256 batches, a patient player may need minutes
                const std::string word = std::to_string(asked.size());
                asked[word] = Say(word);
            }
            voice.Press("NETWORK_ERROR_PROMPT_MSG"); // the player is patient
            if (dice(100) != 0) continue;
            Fault fault{.skip = dice(3), .times = 1 + dice(3)};
            const int kind = dice(9);
            fault.drop = kind == 0;
            fault.lose = kind == 1;
            fault.repeat = kind == 2;
            if (kind == 3) fault.cut = std::size_t(dice(200));
            if (kind == 4) fault.status = 500 + dice(4);
            if (kind == 5) fault.fail = RETRY_REQUIRED;
            if (kind == 6) fault.refuse = NOT_ENOUGH_GOLD;
            if (kind == 7) fault.delay = 0.1 * dice(100);
            if (kind == 8) fault.answer = std::to_string(dice(100));
            server.Next(fault);
        }
        server.Calm();
        const auto isOver = [&] {
            voice.Press("NETWORK_ERROR_PROMPT_MSG");
            return std::ranges::all_of(asked, [](const auto& one) { return one.second.IsDone(); });
        };
        ASSERT_TRUE(Wait("the last answers", isOver, 100));

        server.With("ansa", [this](practice::Player&) { EXPECT_EQ(heard, carriedOut); });
        std::multiset<std::string> once(heard.begin(), heard.end());
        for (const auto& [word, end] : asked) {
            EXPECT_EQ(once.count(word), end.Get() ? 1u : 0u) << word;
            EXPECT_TRUE(end.Get() || end.Get().error == NOT_ENOUGH_GOLD) << word;
        }
        EXPECT_GT(heard.size(), asked.size() / 2);
        EXPECT_THAT(voice.Boxes(), IsEmpty());
    }
}

// Batches are sent, executed, answered and given up in random order. No answer is skipped, and none waits for an answer that
// never arrives.
TEST(AnswerOrderTest, GivesUpOnlyWhatCantComeAnyMore)
{
    std::mt19937 random(1);
    const auto take = [&](std::vector<int>& from) {
        std::swap(from[random() % from.size()], from.back());
        const int taken = from.back();
        from.pop_back();
        return taken;
    };
    for (int round = 0; round < 2000; ++round) {
        AnswerOrder order;
        std::vector<int> sent, carriedOut; // batches; the latter by the number of their answer set
        std::map<int, int> batches;
        int applied = -1, answered = 0, seen = 0;
        for (int step = 0; step < 60 || !sent.empty() || !carriedOut.empty(); ++step) {
            const unsigned what = random() % 8;
            if (what < 3 && step < 60) {
                sent.push_back(order.Begin());
            } else if (what < 5 && !sent.empty()) {
                const int index = int(batches.size());
                batches[index] = take(sent);
                carriedOut.push_back(index);
            } else if (what < 7 && !carriedOut.empty()) {
                const int index = take(carriedOut);
                ASSERT_TRUE(order.Hold(batches[index], MsgSet{.messageIndex = index}));
                ++answered;
            } else if (!sent.empty()) {
                order.End(take(sent));
            } else if (!carriedOut.empty()) {
                order.End(batches[take(carriedOut)]);
            }
            while (const auto due = order.Next()) {
                ASSERT_GT(due->index, applied);
                applied = due->index;
                ++seen;
            }
        }
        ASSERT_EQ(seen, answered);
    }
}

} // namespace
} // namespace kelmor
