/*
 * Checks what the server offers at plain web addresses beside its message traffic: settings,
 * status, asset files and the gm commands. Each test fetches an address and compares the text or
 * JSON that comes back. For commands it also looks into the player's record through server.With,
 * since an answer alone doesn't prove a change. The id 10010000001 in the paths is ansa's, so she
 * has to enter before a command can name her.
 */
#include "PracticeClient.h"
#include "config/PropertyFile.h"

#include <filesystem>

namespace kelmor::practice
{

class DocumentTest : public ServerTest
{};

TEST_F(DocumentTest, AClientFindsEverythingByItsSettings)
{
    const auto lines = PropertyFile::ReadString(server.ClientSettings());
    const std::map<std::string, std::string> settings(lines.begin(), lines.end());
    // Address and rest are joined with nothing between them, so a setting that stands for a folder
    // must end in a slash. A missing key or an answer that isn't JSON throws and fails the test.
    const auto read = [&](const std::string& key, const std::string& rest) {
        return nlohmann::json::parse(Ask(settings.at(key) + rest).Bytes());
    };
    // Changed while the server runs, so the answers below have to follow the settings of the
    // moment.
    server.Set([](Settings& own) { own.version = "2.5", own.status = "closed"; });
    EXPECT_EQ(read("ServerStatusAddress", "?p=1")["status"], "closed");
    EXPECT_EQ(read("VersionServer", "android/version.txt?v=1")["version"], "2.5");
    EXPECT_EQ(read("AssetServer", "android/server.json")["game"], settings.at("GameServer"));
    EXPECT_FALSE(Ask(settings.at("AssetServer") + "android/server_1.0.json").IsOk());
    EXPECT_EQ(read("ServerSelectionAddress", "")[0]["url"], settings.at("GameServer"));
}

TEST_F(DocumentTest, AssetsAreServedAndNothingOutsideTheirFolder)
{
    const std::string assets = folder.path + "/assets/android/";
    ASSERT_TRUE(ReplaceFile(assets + "manifest_crc.txt", "123"));
    // Large enough that the size check below shows a long body arriving whole.
    ASSERT_TRUE(ReplaceFile(assets + "123/design.ab", std::string(3'000'000, 'x')));
    // Its path begins with the same letters as the assets folder, so comparing the start of the
    // path as text wouldn't keep it out.
    ASSERT_TRUE(ReplaceFile(folder.path + "/assets-secret", "secret"));
    // A link within the folder that leads out of it: the path looks right until the link is
    // followed.
    std::filesystem::create_symlink("/etc", assets + "etc");
    EXPECT_EQ(Ask(Root() + "assets/android/manifest_crc.txt?v=7").Text(), "123");
    EXPECT_EQ(Ask(Root() + "assets/android/123/design.ab").Bytes().size(), 3'000'000u);
    // Steps upwards, plain and percent-encoded, the link, a doubled slash, bare folders, an
    // encoded null and a stored player must all be refused.
    for (const char* path :
         {"assets/../assets-secret", "assets/%2e%2e/assets-secret", "assets/android/etc/hostname", "assets//etc/hostname",
          "assets/android", "assets/", "assets/android/%00", "assets/%2e%2e/server/players/10010000001-ansa.json"})
        EXPECT_FALSE(Ask(Root() + path).IsOk()) << path;
}

TEST_F(DocumentTest, CommandsReachTheNamedPlayerOrTheOneWhoAsks)
{
    Client client = Enter("ansa");
    const auto level = [&] {
        int value = 0;
        server.With("ansa", [&](Player& player) { value = player.Get<MSG_PLAYER_DATA_RSP>().level; });
        return value;
    };
    // The end of the path is percent-encoded JSON that names only the fields to change.
    EXPECT_EQ(Ask(Root() + "gm/change/id=10010000001/%7B%22playerDataRsp%22:%7B%22level%22:7%7D%7D").Text(), "Changed");
    EXPECT_EQ(level(), 7);
    const std::string change = Root() + "gm/change/%7B%22playerDataRsp%22:%7B%22level%22:8%7D%7D";
    // With neither an id nor a session there is no player to change. The cookie in the next
    // request supplies one, and its header's name counts in any case.
    EXPECT_FALSE(Ask(change).IsOk());
    EXPECT_TRUE(Ask(change, {.headers = {{"COOKIE", "session=" + client.session}}}).IsOk());
    EXPECT_EQ(level(), 8);

    Ask(Root() + "gm/push/id=10010000001/%7B%22restartRequiredRsp%22:%7B%22prompt%22:true%7D%7D");
    // A pushed message waits for the player's next request and comes first in that answer,
    // whatever was asked.
    const MsgSet answer = client.Send(client.Request(MSG_CLIENT_ERROR));
    EXPECT_EQ(answer.messages.at(0).header->id, MSG_RESTART_REQUIRED_RSP);
    EXPECT_FALSE(Ask(Root() + "gm/fly/id=10010000001").IsOk());
}

TEST_F(DocumentTest, VictoriesByCommandReachAsFarAsAsked)
{
    Enter("ansa");
    server.With("ansa", [](Player& player) {
        // A score of 40 isn't the 90 that isWon looks for, so the first node counts as not yet
        // won.
        player.Change<MSG_PLAYER_DATA_RSP>().campaignHistory = {{.name = "C1_E1_Normal", .score = 40}};
    });
    const struct
    {
        const char *wish, *answer, *last, *next; // the last node that is won with three stars then, and the one behind it
    } cases[]{{"C1_E3_Norml", "Invalid: there is no node \"C1_E3_Norml\"", "", "C1_E1_Normal"},
              {"Crusader_Unknown", "Invalid: there is no node \"Crusader_Unknown\"", "", "C1_E1_Normal"},
              {"", "Invalid: there is no node \"\"", "", "C1_E1_Normal"},
              {"c1_e3_normal", "Won up to C1_E3_Normal", "C1_E3_Normal", "C1_E4_Normal"},
              {"C1_E2_Normal", "Won up to C1_E2_Normal", "C1_E3_Normal", "C1_E4_Normal"},
              {"chapter", "Won up to C1_E7_Normal", "C1_E7_Normal", "C2_E1_Normal"},
              {"C1_E2_Elite", "Won up to C1_E2_Elite", "C1_E2_Elite", "C1_E3_Elite"}};
    // The cases build on each other, as nothing is reset between them. C1_E2_Normal still finds
    // C1_E3_Normal won by the case before it, which shows that a nearer wish takes no victory
    // away.
    for (const auto& [wish, answer, last, next] : cases) {
        EXPECT_EQ(Ask(Root() + "gm/win/id=10010000001/" + wish).Text(), answer);
        server.With("ansa", [&](Player& player) {
            const auto isWon = [&](std::string_view node) {
                return std::ranges::any_of(player.Get<MSG_PLAYER_DATA_RSP>().campaignHistory,
                                           [&](const CampaignRecord& one) { return one.name == node && one.score == 90; });
            };
            // The refused wishes have an empty last, as they win nothing that could be checked.
            if (*last) EXPECT_TRUE(isWon(last)) << wish;
            EXPECT_FALSE(isWon(next)) << wish;
        });
    }
}

TEST_F(DocumentTest, ALevelAndRichesByCommandLast)
{
    Enter("ansa");
    EXPECT_TRUE(Ask(Root() + "gm/level/id=10010000001/20").IsOk());
    EXPECT_TRUE(Ask(Root() + "gm/rich/id=10010000001/5000").IsOk());
    server.With("ansa", [](Player& player) {
        // One more point of experience makes the server count again, and the level set by command
        // has to survive that.
        player.Give({{.thing = GameExp, .count = 1}});
        const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
        EXPECT_EQ(data.level, 20);
        EXPECT_GE(data.gemCurrency, 5000);
        for (const ResourceType currency : {ResGoldCurrency, ResSiegeCurrency, ResAutoChessCurrency})
            EXPECT_GE(data.resources.at(currency), 5000);
    });
}

} // namespace kelmor::practice
