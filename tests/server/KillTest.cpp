#include "PracticeClient.h"
#include "proto/battle.pb.h"
#include "proto/event.pb.h"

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

// Answered changes are never lost, whenever the server is killed.
TEST_F(LongServerTest, AnAccountSurvivesKills)
{
    const std::string data = folder.path + "/killed";
    int answered = 0, cut = 0;
    for (int round = 0; round < 60 || cut == 0; ++round) {
        ASSERT_LT(round, 1000) << "no kill fell into a write";
        Program program(data);
        Ask(program.address.substr(0, program.address.size() - 5) + "practice/set?packed=no");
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

// A boss is removed and a player gets the reward: both changes are stored together or not at all.
TEST_F(LongServerTest, EachHuntIsPaidOnce)
{
    const std::string data = folder.path + "/killed";
    {
        PracticeServer first({.data = data});
        first.With("ansa", [](Player& player) {
            MsgPlayerDataRsp& me = player.Change<MSG_PLAYER_DATA_RSP>();
            for (const char* boss : {"Ice", "Thorn"})
                me.battleTeam.push_back({.heroes = {{.heroId = "HC001"}}, .type = BattleTeam_WorldBoss, .secondaryType = boss});
            me.resources.resize(std::max<std::size_t>(me.resources.size(), ResEnd));
            me.resources[ResFoodCurrency] = 1'000'000;
        });
    }
    constexpr int kKept = 30 * 12; // letters: for thirty days, with a boss every two hours
    int cut = 0;
    for (int round = 0; round < 100 || cut == 0; ++round) {
        ASSERT_LT(round, 1000) << "no kill fell between two files";
        Program program(data);
        const std::string root = program.address.substr(0, program.address.size() - 5);
        Ask(root + "practice/set?packed=no");
        const auto entry = nlohmann::json::parse(Ask(program.address + "login?username=ansa&key=").Bytes(), nullptr, false);
        ASSERT_EQ(entry.value("result", ""), "success") << "in round " << round;
        Client client{program.address, entry["id"], entry["session"], entry["session_key"]};
        const auto letters = Find<MSG_MAIL_LIST_RSP>(client.Send(client.Request(MSG_MAIL_LIST_REQ)));
        ASSERT_TRUE(letters);
        ASSERT_EQ(letters->mails.size(), static_cast<std::size_t>(std::min(round, kKept)));

        const int now = Find<MSG_UPDATE_REAL_TIME_RSP>(client.Send(client.Request(MSG_UPDATE_REAL_TIME_REQ))).value().realtime;
        const std::string pass = root + "gm/pass/id=" + client.user + "/";
        Ask(pass + std::to_string(7200 - now % 7200 + 30)); // the next one has just come
        const auto boss = Find<MSG_WORLDBOSS_UPDATE_RSP>(client.Send(client.Request(MSG_WORLDBOSS_UPDATE_REQ)));
        ASSERT_TRUE(boss);
        const auto battle = Find<MSG_COMBAT_INIT_RSP>(client.Send(
            client.Request<MSG_COMBAT_INIT_REQ>({.mode = BATTLE_MODE_WORLDBOSS, .campaignName = boss->campaignId})));
        ASSERT_TRUE(battle) << "in round " << round;
        client.Send(client.Request<MSG_COMBAT_START_REQ>({.battleId = battle->battleId}));
        MsgCombatEndReq end{.battleId = battle->battleId, .result = CombatResult_Defeat, .enableCommandSegmentSender = true};
        end.heroStatus.push_back({.heroId = battle->configuredHeros[0].memHero->id,
                                  .hp = 1000,
                                  .causalty = battle->state[0].casualty + 500,
                                  .ownedBy = TEAM_ENEMY});
        client.Send(client.Request<MSG_COMBAT_END_REQ>(std::move(end)));

        Ask(pass + "1800");                                            // the next request removes the boss
        program.KillAfter(round * 1137 % (40'000 * (1 + round / 20))); // a busy machine takes longer to begin saving
        Ask(client.address, {.body = Write(MsgSet{.messages = {client.Request(MSG_MAIL_LIST_REQ)}})});
        cut += std::filesystem::exists(data + "/world/unfinished");
    }
}

} // namespace kelmor::practice
