#include "PracticeClient.h"

#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

namespace kelmor::practice
{

namespace
{

// The server as a program of its own, so that it can be killed.
class Program
{
public:
    explicit Program(const std::string& folder)
    {
        const std::string path = std::filesystem::canonical("/proc/self/exe").parent_path() / "practice_server";
        int ends[2];
        EXPECT_EQ(pipe2(ends, O_CLOEXEC), 0);
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
        std::vector<std::string> words{path, "--port", "0", "--data", folder};
        std::vector<char*> arguments;
        for (std::string& word : words) arguments.push_back(word.data());
        arguments.push_back(nullptr);
        EXPECT_EQ(posix_spawn(&m_process, path.c_str(), &actions, nullptr, arguments.data(), environ), 0);
        posix_spawn_file_actions_destroy(&actions);
        close(ends[1]);
        m_output = ends[0];

        std::string said(200, '\0');
        said.resize(static_cast<std::size_t>(std::max<ssize_t>(0, read(m_output, said.data(), said.size()))));
        address = said.substr(std::min(said.find("http"), said.size()));
        address = address.substr(0, address.find('\n'));
    }
    Program(const Program&) = delete;
    ~Program()
    {
        kill(m_process, SIGKILL);
        waitpid(m_process, nullptr, 0);
        close(m_output);
    }
    void KillAfter(int microseconds)
    {
        m_killer = std::jthread([this, microseconds] {
            std::this_thread::sleep_for(std::chrono::microseconds(microseconds));
            kill(m_process, SIGKILL);
        });
    }

    std::string address;

private:
    pid_t m_process = 0;
    int m_output;
    std::jthread m_killer;
};

} // namespace

class LongServerTest : public ServerTest
{};

// What was answered is there afterwards, whenever the server dies.
TEST_F(LongServerTest, AnAccountSurvivesKills)
{
    const std::string data = folder.path + "/killed";
    int answered = 0, cut = 0;
    for (int round = 0; round < 60 || cut == 0; ++round) {
        ASSERT_LT(round, 1000) << "no kill fell into a write";
        Program program(data);
        const auto entry = nlohmann::json::parse(Ask(program.address + "login?username=ansa&key=").Bytes(), nullptr, false);
        ASSERT_EQ(entry.value("result", ""), "success") << "in round " << round;
        Client client{program.address, entry["id"], entry["session"], entry["session_key"]};
        const MsgSet before = client.Send(client.Request<MSG_PLAYER_DATA_REQ>({.dataMask = -1}));
        const auto& settings = before.messages.at(0).body->Find(MessageBody::playerDataRsp)->settings->settings;
        const int found = settings.empty() ? 0 : std::stoi(std::string(settings[0].value));
        ASSERT_TRUE(found == answered || found == answered + 1) << found << " instead of " << answered << " in round " << round;

        for (int next = found;; ++next) {
            answered = next;
            if (next == found + 1) program.KillAfter(round * 137 % 8000); // a slow machine answers one in each round, too
            const UserSettings changed{.settings = {{.key = "Count", .value = std::to_string(next + 1)}}};
            const MsgSet batch{.messages = {client.Request<MSG_USER_OPTION_SETTINGS_CHANGE_REQ>({.settings = changed})}};
            if (!Ask(client.address, {.body = Write(batch)}).IsOk()) break;
        }
        cut += std::filesystem::exists(data + "/players/10010000001-ansa.json.new");
    }
    EXPECT_GE(answered, 60);
}

} // namespace kelmor::practice
