#include "BootTest.h"

#include <chrono>
#include <csignal>
#include <fcntl.h>
#include <random>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

namespace kelmor
{
namespace
{

class LongBootTest : public BootTest
{
protected:
    // The game as a program of its own. Below 0: it is left alone. Answers its exit code, or -1 if it was killed.
    int Play(int microseconds) const
    {
        const std::string program = std::filesystem::canonical("/proc/self/exe").parent_path() / "kelmor";
        std::vector<std::string> words{
            program,  "--headless",           "--until", "Manor", "--settings", folder.path + "/settings", "--game", game,
            "--kept", folder.path + "/killed"};
        std::vector<char*> arguments;
        for (std::string& word : words) arguments.push_back(word.data());
        arguments.push_back(nullptr);
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        const std::string output = folder.path + "/output";
        for (const int stream : {STDOUT_FILENO, STDERR_FILENO})
            posix_spawn_file_actions_addopen(&actions, stream, output.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
        pid_t process = 0;
        EXPECT_EQ(posix_spawn(&process, program.c_str(), &actions, nullptr, arguments.data(), environ), 0);
        posix_spawn_file_actions_destroy(&actions);
        if (microseconds >= 0) {
            std::this_thread::sleep_for(std::chrono::microseconds(microseconds));
            kill(process, SIGKILL);
        }
        int status = 0;
        waitpid(process, &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }
};

// Each round has a new setting and new bundles, so that there is something to write.
TEST_F(LongBootTest, FiftyKillsLeaveNoStartThatFails)
{
    std::string lines;
    for (const auto& [key, value] : server.ClientSettings()) lines += key + "=" + value + "\n";
    ASSERT_TRUE(ReplaceFile(folder.path + "/settings", lines));
    const auto begun = std::chrono::steady_clock::now();
    ASSERT_EQ(Play(-1), 0) << ReadFile(folder.path + "/output").value_or("");
    const auto whole = std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now() - begun).count();

    std::mt19937 random(7);
    int killed = 0;
    for (int round = 0; round < 50; ++round) {
        WriteSheet("GameConfig", fmt::format("Category,Key,Value,Dev Value\nroad,BootWord,round {},\n", round));
        killed += Play(std::uniform_int_distribution(0, static_cast<int>(whole))(random)) == -1;
        std::filesystem::remove(folder.path + "/output");
        ASSERT_EQ(Play(-1), 0) << "after kill " << round << "\n" << ReadFile(folder.path + "/output").value_or("");
    }
    EXPECT_GT(killed, 10) << "the others had arrived before";
}

} // namespace
} // namespace kelmor
