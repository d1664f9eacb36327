#include "BootTest.h"
#include "engine/Random.h"

#include <csignal>
#include <fcntl.h>
#include <random>
#include <spawn.h>
#include <sys/wait.h>

namespace kelmor
{
namespace
{

class LongBootTest : public BootTest
{
protected:
    struct End
    {
        int code; // -1: killed
        std::string said;
    };
    // Runs the game as a separate process and kills it after this number of output lines, which is more reliable than a time.
    End Play(std::ptrdiff_t lines = std::numeric_limits<std::ptrdiff_t>::max()) const
    {
        const std::string program = std::filesystem::canonical("/proc/self/exe").parent_path() / "kelmor";
        std::vector<std::string> words{
            program,  "--headless",           "--until", "Manor", "--settings", folder.path + "/settings", "--game", game,
            "--kept", folder.path + "/killed"};
        std::vector<char*> arguments;
        for (std::string& word : words) arguments.push_back(word.data());
        arguments.push_back(nullptr);
        int ends[2];
        EXPECT_EQ(pipe2(ends, O_CLOEXEC), 0);
        fcntl(ends[1], F_SETPIPE_SZ, 1); // the minimum, so that the process can't run far ahead of the reader
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        for (const int stream : {STDOUT_FILENO, STDERR_FILENO}) posix_spawn_file_actions_adddup2(&actions, ends[1], stream);
        pid_t process = 0;
        EXPECT_EQ(posix_spawn(&process, program.c_str(), &actions, nullptr, arguments.data(), environ), 0);
        posix_spawn_file_actions_destroy(&actions);
        close(ends[1]);

        End end{};
        char piece[100];
        for (ssize_t size; (size = read(ends[0], piece, sizeof piece)) > 0;) {
            end.said.append(piece, static_cast<std::size_t>(size));
            if (std::ranges::count(end.said, '\n') >= lines) kill(process, SIGKILL);
        }
        close(ends[0]);
        int status = 0;
        waitpid(process, &status, 0);
        end.code = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
        return end;
    }
};

// Fifty kills in all, shared by several tests so that they can run side by side.
class LongKilledTest : public LongBootTest, public testing::WithParamInterface<unsigned>
{};

// Each round has a new setting and new bundles, so that there is something to write.
TEST_P(LongKilledTest, TenKillsLeaveNoStartThatFails)
{
    ASSERT_TRUE(ReplaceFile(folder.path + "/settings", server.ClientSettings()));
    const End first = Play();
    ASSERT_EQ(first.code, 0) << first.said;

    std::mt19937 random(GetParam());
    for (int round = 0, killed = 0; killed < 10; ++round) {
        WriteSheet("GameConfig", fmt::format("Category,Key,Value,Dev Value\nroad,BootWord,round {},\n", round));
        killed += Play(std::uniform_int_distribution(1L, std::ranges::count(first.said, '\n'))(random)).code == -1;
        const End next = Play();
        ASSERT_EQ(next.code, 0) << "in round " << round << "\n" << next.said;
    }
}

INSTANTIATE_TEST_SUITE_P(, LongKilledTest, testing::Range(1u, 6u));

// The player answers "yes" to all questions.
TEST_F(LongBootTest, AnyFaultsOnTheWayEndInTheCity)
{
    const std::vector<Fault> faults{{.delay = 20},    {.lose = true},      {.drop = true},  {.repeat = true},
                                    {.cut = 20},      {.garble = true},    {.status = 500}, {.expire = true},
                                    {.answer = "{}"}, {.answer = "<html>"}};
    const std::vector<std::string> places{"login",     "status", "manifest_crc.txt",    "/design.ab",
                                          "/chaos.ab", "",       "MSG_PLAYER_DATA_REQ", "MSG_MANOR_ENTER_REQ"};
    for (int seed = 1; seed <= 100; ++seed) {
        Random::Seed(seed);
        const auto any = [](const auto& list) { return list[std::size_t(Random::Whole(0, int(list.size())))]; };
        std::string story;
        for (int count = Random::Whole(1, 6); count > 0; --count) {
            Fault fault = any(faults);
            fault.on = any(places);
            fault.times = Random::Whole(1, 5);
            server.Next(fault);
            story += fmt::format("{} of {}; ", fault.times, fault.on);
        }
        if (Random::Whole(0, 2)) std::filesystem::remove_all(folder.path + "/device");
        Start();
        const auto isThere = [&] {
            if (Clock::Frames() % 60 == 0)
                for (const std::string& box : voice->Boxes()) voice->Press(box);
            return GameUI::CurrentScreen() == "Manor" && GameUI::IsIdle();
        };
        ASSERT_TRUE(Wait("the city", isThere, 600)) << "seed " << seed << ": " << story << EnumName(ClientState());
        server.Calm();
    }
}

} // namespace
} // namespace kelmor
