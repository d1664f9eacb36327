#include "AnsaTest.h"
#include "proto/alliance.pb.h"
#include "proto/battle.pb.h"
#include "proto/letters.pb.h"
#include "proto/practice.pb.h"
#include "server/Alliances.h"
#include "server/Residents.h"

#include <filesystem>

// Accounts whose files have been damaged or copied by hand between two starts of the server.
namespace kelmor::practice
{

namespace
{

class AccountFileTest : public AnsaTest
{
protected:
    AccountFileTest() : AnsaTest({"HC004", "HC005"}) {}

    std::vector<std::string> PathsOf(const std::string& name) const
    {
        std::vector<std::string> paths;
        for (const auto& file : std::filesystem::directory_iterator(folder.path + "/server/players"))
            if (file.path().stem().string().ends_with("-" + name)) paths.push_back(file.path());
        return paths;
    }
    void Restart()
    {
        m_again.reset();
        m_again = std::make_unique<PracticeServer>(Options{.data = folder.path + "/server"});
        m_again->Set([](Settings& settings) { settings.packed = "no"; });
    }
    nlohmann::json LogInAgain(const std::string& name) const
    {
        return nlohmann::json::parse(ServerTest::Ask(m_again->Address() + "login?username=" + name + "&key=").Bytes());
    }
    Client Come(const std::string& name) const
    {
        const nlohmann::json answer = LogInAgain(name);
        EXPECT_EQ(answer["result"], "success");
        return {m_again->Address(), answer["id"], answer["session"], answer["session_key"]};
    }
    std::unique_ptr<PracticeServer> m_again;
};

TEST_F(AccountFileTest, ADamagedAccountOnlyKeepsItsOwnPlayerOut)
{
    std::string berit;
    server.With("berit", [&](Player& player) { berit = player.Id(); });
    server.With("ansa", [&](Player& player) {
        World& world = player.World();
        AlliancesAround(player); // makes the residents
        StandingAlliance& alliance = FoundAlliance(world, "Ours");
        alliance.founded = Now();
        Seat(alliance, *player.Other(berit), AlliancePosLeader);
        Seat(alliance, player, AlliancePosMember);
        world.Change<StandingBoss>().hunters.push_back({.userId = berit, .tryCount = 1, .maxDamage = 9, .totalDamage = 9});
    });
    std::map<std::string, std::string> whole;
    for (const char* name : {"berit", "Perrin"}) { // a player and a resident
        const std::string path = PathsOf(name).at(0);
        whole[path] = *ReadFile(path);
        ASSERT_TRUE(ReplaceFile(path, whole[path].substr(0, whole[path].size() / 2)));
    }

    Restart();
    Client ansa = Come("ansa");
    const auto members = [&] {
        const auto answer = Find<MSG_ALLIANCE_DETAIL_RSP>(ansa.Send(ansa.Request(MSG_ALLIANCE_DETAIL_REQ)));
        return answer ? answer->alliance->members : std::vector<AllianceMember>();
    };
    EXPECT_GT((Ask<MSG_PLAYER_DATA_REQ, MSG_PLAYER_DATA_RSP>(ansa).level), 0);
    EXPECT_EQ(members().size(), 1u);
    EXPECT_TRUE(Find<MSG_WORLDBOSS_HISTORY_RSP>(ansa.Send(ansa.Request<MSG_WORLDBOSS_HISTORY_REQ>({}))));
    const MsgSet letter = ansa.Send(ansa.Request<MSG_MAIL_SEND_REQ>({.toUserId = berit, .title = "Hello", .text = "Berit"}));
    EXPECT_EQ(letter.messages.front().header->err, PLAYER_NOT_EXIST);
    EXPECT_THAT(std::string(LogInAgain("berit")["result"]), testing::HasSubstr("-berit.json"));
    s_saidTime += kDay; // the others live on
    EXPECT_EQ(members().size(), 1u);

    EXPECT_EQ(PathsOf("Perrin").size(), 1u) << "nobody takes the place";
    for (const auto& [path, text] : whole) {
        EXPECT_EQ(*ReadFile(path), text.substr(0, text.size() / 2)) << path << " can still be repaired";
        EXPECT_EQ(std::ranges::count_if(log, [&](const LogEntry& entry) { return entry.text.starts_with(path); }), 1) << path;
        ASSERT_TRUE(ReplaceFile(path, text));
    }
    Come("berit");
    const auto both = members();
    ASSERT_EQ(both.size(), 2u);
    EXPECT_EQ(both.front().userId, berit);
    m_again->With("ansa", [](Player& player) { EXPECT_TRUE(player.World().FindByName("Perrin")); });
}

TEST_F(AccountFileTest, ALogInWhileTheDiskIsFullLosesNothing)
{
    const std::string path = PathsOf("ansa").at(0), obstacle = path + ".new";
    ASSERT_TRUE(std::filesystem::create_directory(obstacle)); // no file can be written there
    EXPECT_ANY_THROW(server.With("ansa", [](Player& player) {
        player.World().Change<StandingBoss>().hunters.push_back({.userId = player.Id()}); // in a file of its own
        player.Give({{.thing = GameGemCurrency, .count = 77'000}});
    }));
    EXPECT_FALSE(ServerTest::Ask(server.Address() + "login?username=ansa&key=").IsOk());
    ASSERT_TRUE(std::filesystem::remove(obstacle));
    Enter("ansa");
    server.With("ansa", [](Player& player) { EXPECT_GE(player.Get<MSG_PLAYER_DATA_RSP>().gemCurrency, 77'000); });
    EXPECT_THAT(*ReadFile(path), testing::HasSubstr("\"gemCurrency\": 77"));
}

TEST_F(AccountFileTest, ThePracticeAccountGetsVictoriesThatWereAddedLater)
{
    std::size_t all = 0;
    server.With("practice", [&](Player& player) {
        auto& history = player.Change<MSG_PLAYER_DATA_RSP>().campaignHistory;
        all = history.size();
        history.pop_back();
        history.front().playCount = 7;
    });
    Restart();
    m_again->With("practice", [&](Player& player) {
        const auto& history = player.Get<MSG_PLAYER_DATA_RSP>().campaignHistory;
        EXPECT_EQ(history.size(), all);
        EXPECT_EQ(history.front().playCount, 7);
    });
    const std::string path = PathsOf("practice").at(0);
    const auto written = std::filesystem::last_write_time(path);
    Restart();
    m_again->With("practice", [](Player&) {});
    EXPECT_EQ(std::filesystem::last_write_time(path), written) << "nothing was added";
}

TEST_F(AccountFileTest, ACopyBesideTheAccountIsIgnored)
{
    const std::string path = PathsOf("ansa").at(0), text = *ReadFile(path);
    const std::string stem = path.substr(0, path.size() - 5);
    for (const char* copy : {"-old.json", " copy.json", ".1.json"}) ASSERT_TRUE(ReplaceFile(stem + copy, text));
    std::string edited = text;
    ASSERT_TRUE(ReplaceFile(path, edited.replace(edited.find("\"level\": 1"), 10, "\"level\": 9")));
    Restart();
    m_again->With("ansa", [](Player& player) {
        EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().level, 9);
        player.Change<MSG_PLAYER_DATA_RSP>().level = 8;
    });
    EXPECT_THAT(*ReadFile(path), testing::HasSubstr("\"level\": 8"));
    for (const char* copy : {"-old.json", " copy.json", ".1.json"}) EXPECT_EQ(*ReadFile(stem + copy), text);
}

} // namespace

} // namespace kelmor::practice
