#include "PracticeClient.h"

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
}

TEST_F(LogInTest, AFileChangedByHandCountsFromTheNextLogInAndABrokenOneIsLeftAlone)
{
    Enter("ansa");
    const std::string path = folder.path + "/server/players/10010000001-ansa.json";
    std::string text = *ReadFile(path);
    ASSERT_TRUE(ReplaceFile(path, text.replace(text.find("\"level\": 4"), 10, "\"level\": 9")));
    Client client = Enter("ansa");
    const MsgSet answer = client.Send(client.Request<MSG_PLAYER_DATA_REQ>({.dataMask = -1}));
    EXPECT_EQ(answer.messages[0].body->Find(MessageBody::playerDataRsp)->level, 9);

    ASSERT_TRUE(ReplaceFile(path, "{\"name\": \"ansa\", \"records\": {\"playerDataRsp\": {\"level\": \"many\"}}}"));
    EXPECT_THAT(std::string(LogIn("username=ansa&key=")["result"]), testing::HasSubstr("playerDataRsp: level: a whole number"));
    EXPECT_THAT(*ReadFile(path), testing::HasSubstr("many"));
}

} // namespace kelmor::practice
