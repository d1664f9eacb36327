#include "PracticeClient.h"
#include "proto/city.pb.h"
#include "server/Start.h"

namespace kelmor::practice
{

class LogInTest : public ServerTest
{};

TEST_F(LogInTest, TheFirstLogInMakesTheAccountAndItsPassword)
{
    const auto first = LogIn("username=ansa&key=secret");
    EXPECT_EQ(first["result"], "success");
    EXPECT_EQ(first["id"], "10010000001");
    EXPECT_NE(first["session"], "");
    EXPECT_EQ(LogIn("username=ansa&key=secret")["id"], first["id"]);
    EXPECT_EQ(LogIn("username=ansa&key=guess")["result"], "Wrong password");
    EXPECT_NE(LogIn("username=berit&key=")["id"], first["id"]);
    for (const char* simulated : {"Torvald", "Bess%4010010000001"})
        EXPECT_EQ(LogIn(std::string("username=") + simulated + "&key=")["result"], "This name is taken");
}

TEST_F(LogInTest, AClientWithoutAnAccountGetsOneAndKeepsItWhenItAsksAgain)
{
    const auto first = LogIn("username=&key=&guid=device");
    ASSERT_EQ(first["result"], "success");
    EXPECT_EQ(LogIn("username=&key=&guid=device")["puid"], first["puid"]);
    EXPECT_NE(LogIn("username=&key=&guid=other")["puid"], first["puid"]);
    const std::string name = first["puid"], password = first["password"];
    EXPECT_EQ(LogIn("username=" + name + "&key=" + password)["id"], first["id"]);
    EXPECT_NE(LogIn("username=" + name + "&key=")["result"], "success");
}

TEST_F(LogInTest, TheSameNameInAnotherGroupIsAnotherPlayer)
{
    EXPECT_EQ(LogIn("username=ansa&key=&groupId=2")["id"], "10020000001");
    EXPECT_EQ(LogIn("username=ansa&key=&groupId=1")["id"], "10010000001");
    EXPECT_NE(LogIn("username=ansa&key=&groupId=77")["result"], "success");
    const auto groups = nlohmann::json::parse(Ask(server.Address() + "group").Bytes());
    EXPECT_EQ(groups["groups"][1]["id"], "2");
}

TEST_F(LogInTest, RefusesRedirectsAndAsksForAChoice)
{
    server.With("ansa", [](Player& player) { player.ChangeLogIn().banned = true; });
    EXPECT_EQ(LogIn("username=ansa&key=")["result"], "ban");

    const auto move = [&](const std::string& address) {
        server.With("berit", [&](Player& player) { player.ChangeLogIn().redirect = address; });
        return LogIn("username=berit&key=");
    };
    EXPECT_EQ(move("http://127.0.0.1:1/game/")["redirect"], "http://127.0.0.1:1/game/");
    EXPECT_EQ(move(server.Address())["result"], "success"); // already there

    server.With("calle", [](Player& player) { player.ChangeLogIn().conflict = "dora"; });
    const auto conflict = LogIn("username=calle&key=");
    EXPECT_EQ(conflict["result"], "conflict");
    EXPECT_EQ(nlohmann::json::parse(std::string(conflict["data"]))["accountB"]["puid"], "dora");
    EXPECT_EQ(LogIn("username=dora&key=&connect=true")["result"], "success");
    EXPECT_EQ(LogIn("username=calle&key=&connect=true")["result"], "success");
    EXPECT_EQ(LogIn("username=calle&key=")["result"], "success");

    // Both play in the same group.
    const std::string calle = LogIn("username=calle&key=&groupId=2")["id"], dora = LogIn("username=dora&key=&groupId=2")["id"];
    server.With("ansa", [&](Player& player) {
        player.Other(dora)->Change<MSG_PLAYER_DATA_RSP>().level = 7;
        player.Other(calle)->ChangeLogIn().conflict = "dora";
    });
    const std::string choice = LogIn("username=calle&key=&groupId=2")["data"];
    EXPECT_EQ(nlohmann::json::parse(choice)["accountB"]["playerLevel"], 7);
}

TEST_F(LogInTest, AFileChangedByHandCountsFromTheNextLogInAndABrokenOneIsLeftAlone)
{
    Enter("ansa");
    const std::string path = folder.path + "/server/players/10010000001-ansa.json";
    std::string text = *ReadFile(path);
    ASSERT_TRUE(ReplaceFile(path, text.replace(text.find("\"level\": 1"), 10, "\"level\": 9")));
    Client client = Enter("ansa");
    const MsgSet answer = client.Send(client.Request<MSG_PLAYER_DATA_REQ>({.dataMask = -1}));
    EXPECT_EQ(answer.messages[0].body->Find(MessageBody::playerDataRsp)->level, 9);

    ASSERT_TRUE(ReplaceFile(path, "{\"name\": \"ansa\", \"records\": {\"playerDataRsp\": {\"level\": \"many\"}}}"));
    EXPECT_THAT(std::string(LogIn("username=ansa&key=")["result"]), testing::HasSubstr("playerDataRsp: level: a whole number"));
    EXPECT_THAT(*ReadFile(path), testing::HasSubstr("many"));
}

TEST_F(LogInTest, AnOldAccountGetsWhatAnUpdateBringsAndKeepsWhatItHas)
{
    const std::string path = folder.path + "/server/players/10010000001-ansa.json";
    Enter("ansa");
    // An old account from before potions and most buildings existed, with a sword and a list that the player has emptied.
    ASSERT_TRUE(ReplaceFile(path, R"({"name": "ansa",
        "given": ["lessons.tutorialLessonUpdate.lessonList", "city.manorEnterRsp.buildings"],
        "records": {"playerDataRsp": {"level": 7, "items": [{"name": "Sword", "number": 1}]},
                    "manorEnterRsp": {"buildings": [{"type": "BUILDING_SHOP", "isLock": false}]}}})"));
    for (int times = 0; times < 2; ++times) {
        Enter("ansa");
        server.With("ansa", [](Player& player) {
            EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().level, 7);
            EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().rating, 1000);
            EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().items.front().name, "Sword");
            EXPECT_EQ(player.Get<MSG_MANOR_ENTER_RSP>().buildings.size(), std::size_t(BUILDING_END - BUILDING_CASTLE));
            EXPECT_FALSE(player.Get<MSG_MANOR_ENTER_RSP>().buildings.front().isLock);
            EXPECT_TRUE(player.Get<MSG_TUTORIAL_LESSON_UPDATE>().lessonList.empty());
        });
    }
}

TEST_F(LogInTest, ThePracticePlayerOwnsMore)
{
    const auto gems = [&](const char* name) {
        int count = 0;
        server.With(name, [&](Player& player) { count = player.Get<MSG_PLAYER_DATA_RSP>().gemCurrency; });
        return count;
    };
    EXPECT_GT(gems(Start::kPracticePlayer), 10 * gems("ansa"));
}

} // namespace kelmor::practice
