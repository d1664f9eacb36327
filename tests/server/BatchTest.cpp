#include "PracticeClient.h"
#include "SourceFolder.h"
#include "proto/alliance.pb.h"
#include "proto/city.pb.h"
#include "proto/collection.pb.h"
#include "server/Handler.h"

#include <cstdlib>
#include <lz4.h>
#include <set>

namespace kelmor::practice
{

namespace
{

MsgSetPackage Pack(const MsgSet& batch)
{
    const std::string plain = Write(batch);
    const auto size = static_cast<int>(plain.size());
    std::string packed(plain.size() + 100, '\0');
    packed.resize(static_cast<std::size_t>(LZ4_compress_default(plain.data(), packed.data(), size, size + 100)));
    return {.type = 1, .data = packed, .dataSize = size};
}

// Like a handler in a feature's file, which the server finds automatically.
const Handler<TEST_MSG_SIMPLE_REQ> simple = [](Player& player, const MsgSimpleTestReq& request) {
    if (request.heroTests.empty()) throw std::runtime_error("no heroes");
    if (request.heroTests[0].heroId == "poor") return player.Refuse(NOT_ENOUGH_GOLD);
    player.Change<MSG_PLAYER_DATA_RSP>().gemCurrency += 1;
    player.Send<TEST_MSG_SIMPLE_RSP>({.result = "now " + std::to_string(player.Get<MSG_PLAYER_DATA_RSP>().gemCurrency)});
};

MsgSimpleTestReq Simple(const std::string& hero) { return {.heroTests = {HeroTest{.heroId = hero}}}; }

constexpr int kGems = 50; // of a new player

std::vector<MessageId> Ids(const MsgSet& set)
{
    std::vector<MessageId> ids;
    for (const MsgProto& message : set.messages) ids.push_back(message.header->id);
    return ids;
}

} // namespace

class BatchTest : public ServerTest
{};

TEST_F(BatchTest, TheWayToTheCity)
{
    Client client = Enter("ansa");
    const MsgSet data = client.Send(client.Request<MSG_PLAYER_DATA_REQ>({.dataMask = -1}));
    EXPECT_EQ(data.messageIndex, 0);
    ASSERT_THAT(Ids(data), testing::IsSupersetOf({MSG_PLAYER_DATA_RSP, MSG_TUTORIAL_LESSON_UPDATE})); // and what is on today
    const MsgPlayerDataRsp& player = *data.messages[0].body->Find(MessageBody::playerDataRsp);
    EXPECT_EQ(player.level, 1);
    EXPECT_EQ(player.groupId, "1");
    EXPECT_GT(player.foodProductTime, 0);

    const MsgSet city = client.Send(client.Request(MSG_MANOR_ENTER_REQ), client.Request(MSG_CLIENT_BEHAVIOR_MONITOR));
    EXPECT_EQ(city.messageIndex, 1);
    ASSERT_EQ(Ids(city), std::vector{MSG_MANOR_ENTER_RSP});
    const auto& buildings = city.messages[0].body->Find(MessageBody::manorEnterRsp)->buildings;
    EXPECT_EQ(buildings.size(), std::size_t(BUILDING_END - BUILDING_CASTLE));
    EXPECT_GE(std::ranges::count(buildings, true, &BuildingInfo::isLock), 9);
}

TEST_F(BatchTest, HugeRequestsAreRefused)
{
    std::string many;
    for (int i = 0; i < 20'000; ++i) many.append("\x0a\x02\x0a\x00", 4); // an empty message each
    EXPECT_NE(Ask(server.Address(), {.body = many}).Error(), "");

    Client client = Enter("ansa");
    const MsgSet answer =
        client.Send(client.Request<MSG_FAVORITE_TROOP_REQ>({.troopId = std::string(20'000, 'x'), .favorite = true}));
    EXPECT_EQ(answer.messages.front().header->err, SYSTEM);

    const DefenderInfo crowded{.towers = std::vector<ShootingTower>(5'000, {.type = "Spire"})};
    for (const MsgProto& request :
         {client.Request<MSG_SIEGE_GATHER_REQ>({.buildings = std::vector<SiegeBuildingType>(1'000, SIEGE_BUILDING_FORTRESS1)}),
          client.Request<MSG_SAVE_PRESET_RUNE_REQ>({.presetRune = RunePreset{.runeId = std::vector<int>(100, 1), .index = 1}}),
          client.Request<MSG_SAVE_DEFENDER_TEAM_REQ>({.defenders = crowded}),
          client.Request<MSG_COMBAT_INIT_REQ>(
              {.mode = BATTLE_MODE_CAMPAIGN, .campaignName = "C1_E1_Normal", .attackTeam = std::vector<ProxyDefHero>(10'000)})})
        EXPECT_NE(client.Send(request).messages.front().header->err, NONE) << EnumName(request.header->id);

    // Equal records pack so well that few bytes could fill the memory.
    MsgSaveBattleTeamReq team;
    team.heroes.resize(1'000'000, {.heroId = "", .column = 0, .row = 0, .hasValidPos = false});
    const std::string few = Write(Pack({.messages = {client.Request<MSG_SAVE_BATTLE_TEAM_REQ>(std::move(team))}}));
    EXPECT_LT(few.size(), 60'000u);
    EXPECT_FALSE(Ask(server.Address(), {.body = few}).IsOk());
}

TEST_F(BatchTest, TheSameBatchIsCarriedOutOnce)
{
    Client client = Enter("ansa");
    const MsgSet batch{.messages = {client.Request<TEST_MSG_SIMPLE_REQ>(Simple("rich"))}};
    const std::string first = Write(client.Send(batch));
    client.Send(client.Request<TEST_MSG_SIMPLE_REQ>(Simple("rich")));
    EXPECT_EQ(Write(client.Send(batch)), first);
    EXPECT_EQ(server.Count(TEST_MSG_SIMPLE_REQ), 2);
    server.With("ansa", [](Player& player) { EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().gemCurrency, kGems + 2); });
}

TEST_F(BatchTest, WhoIsAheadOfTheServerIsntToldWhatHePaid)
{
    ReplaceHandler(MSG_MANOR_BUILD_REQ, [](Player& player, MessageBody&) {
        MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
        std::int32_t& gold = data.resources.at(ResGoldCurrency);
        EXPECT_TRUE(player.Take({{.thing = GameGemCurrency, .count = 1}, {.thing = GameGoldCurrency, .count = 1}}));
        EXPECT_EQ(data.gemCurrency, kGems - 1);
        gold = 77; // still the player's
    });
    Client client = Enter("ansa");
    EXPECT_EQ(Ids(client.Send(client.Request<MSG_MANOR_BUILD_REQ>({.type = BUILDING_SHOP}))), (std::vector{MSG_PRE_CALC_RSP}));
    server.With("ansa", [](Player& player) {
        EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().resources.at(ResGoldCurrency), 77);
        player.Give({{.thing = GameGemCurrency, .count = 1}});
    });
    EXPECT_EQ(Ids(client.Send(client.Request(MSG_CLIENT_ERROR))), (std::vector{MSG_GAME_DATA_UPDATE_NTY, MSG_CLIENT_ERROR}));
}

TEST_F(BatchTest, NoCountTurnsPayingIntoGetting)
{
    Enter("ansa");
    server.With("ansa", [](Player& player) {
        constexpr int kMost = std::numeric_limits<int>::max();
        for (const int count : {-1, -kMost - 1}) EXPECT_FALSE(player.Take({{.thing = GameGemCurrency, .count = count}}));
        EXPECT_FALSE(player.Take({{.thing = GameGemCurrency, .count = kMost}}));
        EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().gemCurrency, kGems);
        player.Give({{.thing = GameGemCurrency, .count = kMost}});
        EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().gemCurrency, kMost) << "as many as can be counted";
    });
}

TEST_F(BatchTest, AClientThatLogsInAgainGoesOnCountingAnswers)
{
    Client client = Enter("ansa");
    client.Send(client.Request(MSG_CLIENT_ERROR));
    const std::string cookie = "session=" + client.session;
    const auto again =
        nlohmann::json::parse(Ask(client.address + "login?username=ansa&key=", {.headers = {{"COOKIE", cookie}}}).Bytes());
    client.session = again["session"], client.key = again["session_key"];
    EXPECT_EQ(client.Send(client.Request(MSG_CLIENT_ERROR)).messageIndex, 1);
    EXPECT_EQ(Enter("ansa").Send(client.Request(MSG_CLIENT_ERROR)).messageIndex, -2);
}

TEST_F(BatchTest, TwoAccountsDontSeeEachOther)
{
    Client ansa = Enter("ansa"), berit = Enter("berit");
    ansa.Send(ansa.Request<MSG_PLAYER_SET_NAME_REQ>({.name = "Queen Ansa"}));
    server.With("ansa", [](Player& player) { player.Send(MSG_RATE_APP_RSP); });
    const MsgSet data = berit.Send(berit.Request<MSG_PLAYER_DATA_REQ>({.dataMask = -1}));
    ASSERT_EQ(Ids(data).front(), MSG_PLAYER_DATA_RSP);
    EXPECT_NE(data.messages[0].body->Find(MessageBody::playerDataRsp)->name, "Queen Ansa");
    EXPECT_EQ(Ids(ansa.Send(ansa.Request(MSG_CLIENT_ERROR))), (std::vector{MSG_RATE_APP_RSP, MSG_CLIENT_ERROR}));

    // A client can't use another user's id, and a second log-in ends the first.
    Client thief = berit;
    thief.user = ansa.user;
    EXPECT_EQ(thief.Send(thief.Request(MSG_MANOR_ENTER_REQ)).messageIndex, -2);
    Enter("ansa");
    EXPECT_EQ(ansa.Send(ansa.Request(MSG_MANOR_ENTER_REQ)).messageIndex, -2);
}

TEST_F(BatchTest, ManyClientsSendManyBatchesAtOnce)
{
    constexpr int kEach = 25;
    std::vector<Client> clients;
    std::vector<WebRequest> requests;
    for (const char* name : {"ansa", "berit", "calle", "dora"}) clients.push_back(Enter(name));
    for (int i = 0; i < kEach; ++i)
        for (Client& client : clients)
            requests.push_back(Fetch(
                client.address, {.body = Write(MsgSet{.messages = {client.Request<TEST_MSG_SIMPLE_REQ>(Simple("rich"))}})}));
    std::map<std::size_t, std::set<std::int32_t>> sets;
    for (std::size_t i = 0; i < requests.size(); ++i) {
        ASSERT_TRUE(Wait("an answer", [&] { return requests[i].IsDone(); }));
        sets[i % clients.size()].insert(Read<MsgSet>(requests[i].Bytes()).messageIndex);
    }
    for (const auto& [client, numbers] : sets) {
        EXPECT_EQ(numbers.size(), kEach);
        EXPECT_EQ(*numbers.rbegin(), kEach - 1);
    }
    server.With("dora", [](Player& player) { EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().gemCurrency, kGems + kEach); });
}

TEST_F(BatchTest, WhatCantBeDoneIsAnsweredWithAnError)
{
    Client client = Enter("ansa");
    const MsgSet answer =
        client.Send(client.Request<TEST_MSG_SIMPLE_REQ>(Simple("poor")), client.Request<TEST_MSG_SIMPLE_REQ>({}),
                    client.Request(MSG_PVP_HISTORY_REQ), client.Request<TEST_MSG_SIMPLE_REQ>(Simple("rich")));
    ASSERT_EQ(Ids(answer), (std::vector{TEST_MSG_SIMPLE_RSP, TEST_MSG_SIMPLE_RSP, MSG_PVP_HISTORY_RSP, TEST_MSG_SIMPLE_RSP}));
    EXPECT_EQ(answer.messages[0].header->err, NOT_ENOUGH_GOLD);
    EXPECT_EQ(answer.messages[1].header->err, EXCEPTION);
    EXPECT_EQ(answer.messages[2].header->err, SYSTEM);
    EXPECT_FALSE(answer.messages[3].header->err.Has());

    server.Next({.on = "MSG_ITEM_SELL_REQ", .refuse = ITEM_SELL_NOT_ENOUGH_ITEM});
    const MsgSet refused = client.Send(client.Request(MSG_ITEM_SELL_REQ));
    ASSERT_EQ(Ids(refused), std::vector{MSG_PRE_CALC_RSP});
    EXPECT_EQ(refused.messages[0].body->Find(MessageBody::preCalcRsp)->id, "MSG_ITEM_SELL_REQ");
    EXPECT_EQ(refused.messages[0].header->err, ITEM_SELL_NOT_ENOUGH_ITEM);
}

TEST_F(BatchTest, NobodyIsToldMoreThanCanBeRead)
{
    server.With("ansa", [](Player& player) {
        const std::int64_t never = std::numeric_limits<std::int64_t>::max();
        player.Change<MSG_MAIL_LIST_RSP>().mails = {{.mailId = 1, .expireTime = never, .text = std::string(3 << 20, 'a')}};
    });
    Client client = Enter("ansa");
    MsgSet batch;
    for (int i = 0; i < 10; ++i) batch.messages.push_back(client.Request(MSG_MAIL_LIST_REQ));
    const MsgSet answer = client.Send(batch);
    ASSERT_EQ(answer.messages.size(), 10u);
    EXPECT_FALSE(answer.messages[2].header->err.Has());
    for (std::size_t i = 3; i < 10; ++i) EXPECT_EQ(answer.messages[i].header->err, SYSTEM);
}

TEST_F(BatchTest, LongOnesTravelPackedBothWays)
{
    server.Set([](Settings& settings) { settings.packed = "yes"; });
    server.With("ansa", [](Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().allianceName = std::string(5000, 'a'); });
    Client client = Enter("ansa");
    const MsgSetPackage request = Pack({.messages = {client.Request<MSG_PLAYER_DATA_REQ>({.dataMask = -1})}});

    const auto answer = Read<MsgSetPackage>(Ask(client.address, {.body = Write(request)}).Bytes());
    const std::string_view data = answer.data;
    std::string unpacked(static_cast<std::size_t>(answer.dataSize), '\0');
    ASSERT_EQ(LZ4_decompress_safe(data.data(), unpacked.data(), static_cast<int>(data.size()), answer.dataSize),
              answer.dataSize);
    EXPECT_GE(Read<MsgSet>(unpacked).messages.size(), 2u);
}

TEST_F(BatchTest, TheAppAndItsAssetsMayBeOutdatedAtAnyMoment)
{
    Client client = Enter("ansa");
    server.Set([](Settings& settings) {
        settings.version = "2.5", settings.versionMin = "2.4";
        settings.assetVersion = "123", settings.assetUpdate = "design,1,2,3";
    });
    const MsgSet answer = client.Send(client.Request(MSG_CLIENT_ERROR));
    EXPECT_EQ(answer.messages[0].header->version->versionMin, "2.4");
    EXPECT_EQ(answer.messages[0].header->asset->info, "design,1,2,3");
    EXPECT_FALSE(client.Send(client.Request(MSG_CLIENT_ERROR)).messages[0].header->version.Has());
    EXPECT_EQ(LogIn("username=berit&key=")["app_version_min"], "2.4");
}

TEST_F(BatchTest, NonsenseGetsAnErrorAndNothingElse)
{
    const std::string huge(9 << 20, 'x');
    for (const std::string& body : {std::string(), std::string("nonsense"), std::string("\x0a\xff\xff\xff\xff\x0f"), huge})
        EXPECT_FALSE(Ask(server.Address(), {.body = body}).IsOk()) << body.size();
    const MsgSetPackage bomb{.type = 1, .data = "x", .dataSize = 2'000'000'000};
    EXPECT_FALSE(Ask(server.Address(), {.body = Write(bomb)}).IsOk());
    EXPECT_FALSE(Ask(Root() + std::string(5000, 'a')).IsOk());
    EXPECT_FALSE(Ask(Root() + "gm/change/id=1/{}").IsOk());
    EXPECT_EQ(LogIn("username=ansa&key=")["result"], "success");
}

TEST_F(BatchTest, PlayersKnowEachOther)
{
    Client ansa = Enter("ansa");
    const std::string berit = Enter("berit").user;
    const MsgSet answer = ansa.Send(
        ansa.Request<MSG_ID_NAME_MAPPING_REQ>({.userIds = {berit, "5"}}),
        ansa.Request<MSG_LIKE_PLAYER_REQ>({.likeUserId = berit}),
        ansa.Request<MSG_BLACK_BLOCK_PLAYER_REQ>({.blockUserId = berit}),
        ansa.Request<MSG_ADD_FRIEND_REQ>({.playerUserId = berit}), ansa.Request<MSG_ADD_FRIEND_REQ>({.playerUserId = berit}),
        ansa.Request<MSG_REMOVE_FRIEND_REQ>({.removePlayerUserId = berit}),
        ansa.Request<MSG_LIKE_PLAYER_REQ>({.likeUserId = "5"}), ansa.Request<MSG_PLAYER_DATA_REQ>({.dataMask = -1}));
    EXPECT_EQ(answer.messages.at(0).body->Find(MessageBody::idNameMappingRsp)->idnames.size(), 1u);
    EXPECT_EQ(answer.messages.at(3).body->Find(MessageBody::addRemoveFriendList)->userList, std::vector{berit});
    EXPECT_EQ(answer.messages.at(4).header->err, FRIEND_PLAYER_EXIST);
    EXPECT_TRUE(answer.messages.at(5).body->Find(MessageBody::addRemoveFriendList)->userList.empty());
    EXPECT_EQ(answer.messages.at(6).header->err, PLAYER_NOT_EXIST);
    EXPECT_EQ(answer.messages.at(7).body->Find(MessageBody::playerDataRsp)->blackInfoList.at(0).userId, berit);
    server.With("berit", [](Player& player) { EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().belikedTwice, 1); });
}

// Writes a request and reads its answer with protoc, as described in server/README.md.
TEST_F(BatchTest, SpeaksToOtherTools)
{
    const Client client = Enter("ansa");
    const std::string& at = folder.path;
    const std::string protoc = "cd '" + at + "' && protoc -I '" + SourceFolder("proto") + "' envelope.proto ";
    const std::string text = "messages { header { id: MSG_UPDATE_REAL_TIME_REQ userid: \"" + client.user + "\" sessionid: \"" +
                             client.session + "\" sessionkey: \"" + client.key + "\" } }";
    ASSERT_TRUE(ReplaceFile(at + "/text", text));
    ASSERT_EQ(std::system((protoc + "--encode=kelmor.proto.MsgSet <text >batch").c_str()), 0);
    ASSERT_TRUE(ReplaceFile(at + "/answer", Ask(client.address, {.body = ReadFile(at + "/batch")}).Bytes()));
    ASSERT_EQ(std::system((protoc + "--decode=kelmor.proto.MsgSet <answer >said").c_str()), 0);
    EXPECT_THAT(*ReadFile(at + "/said"), testing::HasSubstr("updateRealTimeRsp {"));
}

} // namespace kelmor::practice
