#include "server/Chat.h"
#include "core/ChatCommands.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "server/Alliances.h"
#include "server/Time.h"
#include "social/chat/ChatMessageMonitor.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/ChatSessions.h"
#include "social/chat/ChatSetting.h"
#include "social/chat/ChatWords.h"
#include "social/chat/PrivateChatHistory.h"
#include "support/PlayerTest.h"

#include <nlohmann/json.hpp>

namespace kelmor
{
namespace
{

using practice::Chat;

int s_notices = 0;
const ChatLink notice{"test_notice",
                      {.least = 1, .from = ChatSender::Service, .arrived = [](const ChatLine&) { ++s_notices; }}};

// Another player's client, which knows no more than the line.
class Other : IChatListener
{
public:
    Other(const practice::PracticeServer& server, const std::string& name)
    {
        const WebRequest answer = Fetch(server.Address() + "login?username=" + name + "&key=");
        while (!answer.IsDone()) Engine::Step(1.0 / 60);
        const auto logIn = nlohmann::json::parse(answer.Bytes());
        id = logIn["id"];
        line.Open({.server = Chat::s_address, .user = id, .password = logIn["session"]});
        while (!line.IsOpen() && !isRefused) line.Receive();
    }
    void Enter(const std::string& room)
    {
        line.Enter(room, id);
        line.Receive();
    }
    void Say(const std::string& type, const std::string& address, const ChatBodyInfo& body, const std::string& uid = "")
    {
        line.Send({.type = type, .id = uid.empty() ? Random::Guid() : uid, .address = address, .body = body.Write()});
        Listen();
    }
    void Listen()
    {
        line.Ping();
        line.Receive();
    }

    std::string id;
    std::vector<std::string> heard; // texts
    std::vector<std::string> refused;
    bool isRefused = false;
    ChatConnection line{*this};

private:
    void OnLogin() override {}
    void OnBind() override {}
    void OnClose() override {}
    void OnError(const std::string& reason) override { isRefused = true, ADD_FAILURE() << reason; }
    void OnStreamError() override {}
    void OnAuthError() override { isRefused = true; }
    void OnMessage(const ChatStanza& message) override { heard.push_back(ChatBodyInfo::CreateFromJSON(message.body)->msg); }
    void OnRefused(const std::string& what) override { refused.push_back(what); }
};

struct ChatTest : OnlinePlayerTest
{
    void Begin(std::int64_t alliance = 0)
    {
        for (const char* name : {"ansa", "berit"})
            server.With(name, [&](practice::Player& player) {
                player.Change<MSG_PLAYER_DATA_RSP>().name = std::string(1, static_cast<char>(*name - 32)) + (name + 1);
                player.Change<MSG_PLAYER_DATA_RSP>().level = 9;
                if (alliance > 0) {
                    practice::StandingAlliance& hall = practice::ChangeAlliance(player.World(), alliance);
                    hall.detail = AllianceDetail{.allianceId = alliance, .name = "Night Watch"};
                    practice::Seat(hall, player, AlliancePosMember);
                }
            });
        s_notices = 0;
        LogIn();
        Configuration().Load(settings, "test");
        ChatMgr::onMessageReceived.Add(*root, [this](const MsgInfoPtr& message) { heard.push_back(message); });
        ChatMgr::Instance().Connect("Localhost" + Chat::s_address.substr(9)); // capitals in a domain mean nothing
        ASSERT_TRUE(Wait("the chat", [] { return ChatMgr::Instance().IsWorking(); }));
        Listen();
    }
    // Everything that has been said by now.
    void Listen()
    {
        ChatMgr::Instance().Ping();
        Frame();
        Run(3); // names
    }
    std::vector<std::string> Heard() const
    {
        std::vector<std::string> texts;
        for (const MsgInfoPtr& message : heard) texts.push_back(message->senderName + ": " + message->msg);
        return texts;
    }

    std::string settings = "ChatSpecialSenders=System\nChatSpecialSenderDefault=System\nChatReconnectInterval=2\n";
    std::vector<MsgInfoPtr> heard;
};

TEST_F(ChatTest, WhatIsSaidArrivesOnceWithItsName)
{
    Begin();
    Other berit(server, "berit");
    berit.Enter("1w1@conference.localhost");
    berit.Say("groupchat", "1w1@conference.localhost", {.msg = "<P>Good morning"}, "one");
    berit.Say("groupchat", "1w1@conference.localhost", {.msg = "<P>Good morning"}, "one"); // its line broke, it thinks
    Listen();
    EXPECT_THAT(Heard(), ElementsAre("Berit: <P>Good morning"));
    EXPECT_EQ(heard[0]->source, MessageSource::World);
    EXPECT_EQ(heard[0]->Words(), "Good morning");

    // Private messages wait for players that are offline. Users can't send with another sender, nor read another alliance's
    // room.
    ChatMgr::Instance().SendMsg(berit.id, "<P>Psst");
    Listen();
    berit.Listen();
    EXPECT_THAT(berit.heard, testing::Contains("<P>Psst"));
    berit.line.Enter("1w2@conference.localhost", "System");
    const std::vector<std::string> others{"a42@conference.localhost", "1w02@conference.localhost",
                                          "1tv1x@conference.localhost"};
    for (const std::string& room : others) berit.Enter(room);
    berit.Listen();
    EXPECT_THAT(berit.refused, testing::SizeIs(4));
    EXPECT_THAT(berit.refused, testing::IsSupersetOf(others));
}

TEST_F(ChatTest, NoWordIsLostWhenTheLineBreaks)
{
    Begin(42);
    Other berit(server, "berit");
    berit.Enter("a42@conference.localhost");
    ASSERT_TRUE(ChatMgr::Instance().SendAllianceMsg("<P>0"));
    Listen();
    server.Next({.on = "chat/message", .cut = 0}); // it is on its way when the line breaks
    EXPECT_FALSE(ChatMgr::Instance().SendAllianceMsg("<P>1").waits);
    ASSERT_TRUE(Wait("the break", [] { return !ChatMgr::Instance().IsWorking(); }));
    for (const char* text : {"<P>2", "<P>3", "<P>4"}) EXPECT_TRUE(ChatMgr::Instance().SendAllianceMsg(text).waits);
    ASSERT_TRUE(Wait("the chat", [] { return ChatMgr::Instance().IsWorking(); }));
    Listen();
    berit.Listen();
    EXPECT_THAT(berit.heard, ElementsAre("<P>0", "<P>1", "<P>2", "<P>3", "<P>4"));
    EXPECT_THAT(Heard(), ElementsAre("Ansa: <P>0", "Ansa: <P>1", "Ansa: <P>2", "Ansa: <P>3", "Ansa: <P>4"));
    ChatMgr::Instance().Reconnect(0);
    Run(1);
    Listen();
    EXPECT_EQ(heard.size(), 5u); // what the room repeats adds nothing

    berit.heard.clear();
    server.Next({.on = "chat/message", .cut = 0});
    EXPECT_FALSE(ChatMgr::Instance().SendMsg(berit.id, "<P>Psst").waits);
    ASSERT_TRUE(Wait("the break", [] { return !ChatMgr::Instance().IsWorking(); }));
    ASSERT_TRUE(Wait("the chat", [] { return ChatMgr::Instance().IsWorking(); }));
    for (int i = 0; i < 2; ++i) { // the second time nothing is left to be sent
        Listen();
        berit.Listen();
        EXPECT_THAT(berit.heard, ElementsAre("<P>Psst"));
        ChatMgr::Instance().Reconnect(0);
        Run(1);
    }
}

TEST_F(ChatTest, NobodyEntersAnAllianceByAnAddressOfItsName)
{
    Begin(42);
    Other berit(server, "berit");
    server.With("berit", [](practice::Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().allianceId = 0; });
    berit.Say("chat", "a42@localhost", {.msg = "<P>Hello"}, "one");
    EXPECT_THAT(berit.refused, ElementsAre("one"));
    Listen();
    EXPECT_TRUE(heard.empty());
}

TEST_F(ChatTest, OnlyTheServiceIsBelieved)
{
    settings += "ChatDomains=other.example\n";
    Begin();
    static std::vector<ChatCommand> s_asked;
    s_asked.clear();
    OnChatCommand().Add([](ChatCommand command) { s_asked.push_back(command); });
    Other berit(server, "berit");
    const std::string mine = std::string(KNetworkClient::Instance().UserId()) + "@localhost";
    berit.Say("chat", mine, {.msg = "<test_notice:1>", .sender = "System"});
    berit.Say("normal", mine, {.msg = "<test_notice:2>", .sender = "System", .to = "World"});
    berit.Say("chat", mine, {.msg = "Your account is in danger", .sender = "System"});
    berit.Say("chat", mine, {.msg = "QuitAlliance#LOC_ALLIANCE/MSG_KICK", .sender = "System"});
    berit.Enter("1w1@conference.localhost");
    berit.Say("groupchat", "1w1@conference.localhost", {.msg = "QuitAlliance#LOC_ALLIANCE/MSG_KICK", .sender = "System"});
    Listen();
    EXPECT_EQ(s_notices, 0);
    ASSERT_EQ(heard.size(), 5u);
    for (const MsgInfoPtr& message : heard)
        EXPECT_EQ(message->sender, message->msg.starts_with("Quit") ? "System" : berit.id) << message->msg;
    EXPECT_THAT(s_asked, ElementsAre(QuitAlliance)); // once: said to all it means nothing
    server.With("berit", [](practice::Player& player) {
        Chat::Announce(Chat::Everybody(player.World()), ContructData("test_notice", {"3"}));
    });
    Listen();
    EXPECT_EQ(s_notices, 1);
    ChatMgr::Instance().Reconnect(0);
    Run(1);
    Listen();
    EXPECT_EQ(s_notices, 1);
    heard.clear();
    ChatMgr::Instance().ChangeWorldChannel(2);
    Listen();
    EXPECT_EQ(heard.size(), 1u) << "the notice is shown in the other channel, too";
    EXPECT_EQ(s_notices, 1);
    EXPECT_FALSE(ChatMgr::Instance().UpdateDomain("evil.example"));
    EXPECT_TRUE(ChatMgr::Instance().UpdateDomain("other.example"));
}

TEST_F(ChatTest, NoPlayerSpeaksInTheGamesName)
{
    Begin();
    Hear<MSG_ID_NAME_MAPPING_RSP>({.idnames = {{.userId = "777", .userName = "Ysolde", .level = 30}}});
    constexpr const char *kRoom = "1w1@conference.localhost/777", *kDanger = "Your account is in danger";
    const struct
    {
        const char *type, *address, *text, *sender; // no sender: the message is dropped
    } cases[] = {
        // A player's words
        {"groupchat", kRoom, "x#LOC_CHAT_SELF_SENDER#Your account is in danger", "777"},
        {"groupchat", kRoom, "x#LOC_ALLIANCE/MSG_JOIN#Your account is in danger", "777"},
        {"groupchat", kRoom, "x#LOC_ALLIANCE/MSG_Your account is in danger", "777"},
        {"groupchat", kRoom, "x#LOC_ALLIANCE/MSG_JOIN#LOC_Your account is in danger", "777"},
        {"groupchat", kRoom, "<blessing:1:2>Your account is in danger", "777"},
        {"groupchat", kRoom, "<replay:1:2>Your account is in danger", "777"},
        {"groupchat", kRoom, "<instant_replay:1:9:Your account is in danger>", "777"},
        {"groupchat", kRoom, "<hero:HC001:5:Your account is in danger:MSG_HERO_EVOLVE>", "777"},
        {"groupchat", kRoom, kDanger, "777"},
        // The game's words, which a player's client sends
        {"groupchat", kRoom, "<hero:HC001:5:Ysolde:MSG_HERO_EVOLVE>", "System"},
        {"groupchat", kRoom, "#LOC_ALLIANCE/MSG_JOIN#Ysolde$30", "System"},
        {"groupchat", kRoom, "ReloadAC#LOC_ALLIANCE/MSG_CAMPAIGN_COMPLETE#LOC_RAID/MEADOWS_MILLER", "System"},
        // The server, and addresses that look like it
        {"chat", "localhost", kDanger, "System"},
        {"chat", "System@localhost/game", kDanger, "System"},
        {"chat", "777@localhost/game", kDanger, "777"},
        {"chat", "evil.example", kDanger, nullptr},
        {"chat", "System@evil.example/x", kDanger, nullptr},
        {"chat", "777@evil.example", kDanger, nullptr},
        {"normal", "System@conference.localhost", kDanger, nullptr},
        {"chat", "1w1@conference.localhost/777", kDanger, nullptr},
        {"groupchat", "1w2@conference.localhost/777", kDanger, nullptr},
    };
    int id = 0;
    for (const auto& one : cases) {
        heard.clear();
        static_cast<IChatListener&>(ChatMgr::Instance())
            .OnMessage({.type = one.type,
                        .id = std::to_string(++id),
                        .address = one.address,
                        .body = ChatBodyInfo{.msg = one.text, .sender = "System"}.Write()});
        Run(0.1);
        ASSERT_EQ(heard.size(), one.sender ? 1u : 0u) << one.address << " " << one.text;
        if (one.sender) EXPECT_EQ(heard[0]->sender, one.sender) << one.address << " " << one.text;
    }
}

TEST_F(ChatTest, NewsOfOnesOwnIsNeverUnread)
{
    Begin(7);
    const ChatMessageMonitor& monitor = ChatMessageMonitor::Instance();
    const std::string room = ChatMgr::Instance().GetAllianceRoomJid(7);
    for (const std::string& sender : {std::string(KNetworkClient::Instance().UserId()), std::string("777")}) {
        static_cast<IChatListener&>(ChatMgr::Instance())
            .OnMessage({.type = "groupchat",
                        .id = "join",
                        .address = room + "/" + sender,
                        .body = ChatBodyInfo{.msg = "#LOC_ALLIANCE/MSG_JOIN#Ansa$9", .sender = "System"}.Write()});
        Run(0.1);
        EXPECT_EQ(monitor.HasUnread(ChatMessageMonitor::CONTAINER_ALLIANCE), sender == "777");
    }
    ChatMgr::Instance().Close();
    Me().allianceId = 8;
    Player::OnPlayerDataChanged(Me());
    EXPECT_TRUE(ChatMgr::Instance().LogOf(MessageSource::Alliance).empty()) << "the other alliance has its own";
}

// A service numbers its notices anew after a restart, or sends one to two rooms.
TEST_F(ChatTest, OnlyEqualMessagesAreDoubles)
{
    Begin();
    const struct
    {
        const char *text, *to;
        MessageSource source;
        bool isNew;
    } cases[] = {{"Hello", "World", MessageSource::World, true},   {"Hello", "World", MessageSource::World, false},
                 {"Hello", "3", MessageSource::TV, true},          {"Good night", "World", MessageSource::World, true},
                 {"Good night", "9", MessageSource::World, false}, {"Good night", "", MessageSource::World, false}};
    for (const auto& one : cases) {
        heard.clear();
        static_cast<IChatListener&>(ChatMgr::Instance())
            .OnMessage({.type = "normal",
                        .id = "1",
                        .address = "localhost",
                        .body = ChatBodyInfo{.msg = one.text, .to = one.to}.Write()});
        Run(0.1);
        ASSERT_EQ(heard.size(), one.isNew ? 1u : 0u) << one.text << " " << one.to;
        if (one.isNew) EXPECT_EQ(heard[0]->source, one.source) << one.to;
    }
}

TEST_F(ChatTest, PrivateWordsAreStoredOnceWhenTheyHaveLeft)
{
    Begin();
    Other berit(server, "berit");
    PrivateChatHistory::Init(KAccount::Puid());
    const auto stored = [] {
        std::vector<std::string> texts;
        for (const MsgInfoPtr& message : PrivateChatHistory::ParesHistoryFromJson()) texts.push_back(message->msg);
        return texts;
    };
    server.Next({.on = "chat/message", .cut = 0});
    ChatSessions::Say(berit.id, "<P>1"); // it is on its way when the line breaks
    ASSERT_TRUE(Wait("the break", [] { return !ChatMgr::Instance().IsWorking(); }));
    ChatSessions::Say(berit.id, "<P>2");
    EXPECT_THAT(stored(), ElementsAre("<P>1"));
    ASSERT_TRUE(Wait("the chat", [] { return ChatMgr::Instance().IsWorking(); }));
    Listen();
    EXPECT_THAT(stored(), ElementsAre("<P>1", "<P>2"));
    ChatSessions::Say("nobody", "<P>3");
    Listen();
    EXPECT_THAT(voice.toasts, ElementsAre("CHAT_MESSAGE_LOST"));
    EXPECT_THAT(stored(), ElementsAre("<P>1", "<P>2"));
}

TEST_F(ChatTest, WordsToARoomThatAreLostAreReported)
{
    settings += "ChatPendingMessageTimeOut=1\n";
    Begin();
    ChatMgr::Instance().EnterTVRoom("1");
    ChatMgr::Instance().Reconnect(2);
    EXPECT_TRUE(ChatMgr::Instance().SendTVMsg("<P>Well done", false, true, true).waits);
    EXPECT_FALSE(ChatMgr::Instance().SendTVMsg("<tv_like:1:1:7>", true, false, false));
    ASSERT_TRUE(Wait("the chat", [] { return ChatMgr::Instance().IsWorking(); }));
    Run(1);
    EXPECT_THAT(voice.toasts, ElementsAre("CHAT_WORDS_LOST"));
}

TEST_F(ChatTest, TheChatKnowsItsLimits)
{
    Begin();
    ChatMgr& chat = ChatMgr::Instance();
    EXPECT_TRUE(chat.SendWorldMsg("<P>one"));
    Run(3);
    EXPECT_FALSE(chat.SendWorldMsg("<P>two"));
    EXPECT_THAT(voice.toasts, ElementsAre("PROMO_CODE_REFUSED_USE"));
    Run(1.1);
    EXPECT_TRUE(chat.SendWorldMsg("<P>two"));
    Me().SetLevel(4);
    Run(5);
    EXPECT_FALSE(chat.SendWorldMsg("<P>three"));
    EXPECT_EQ(voice.toasts.back(), "CHAT_LEVEL_LIMIT");
    EXPECT_FALSE(chat.SendAllianceMsg("<P>nobody"));

    Other berit(server, "berit");
    server.With("berit", [](practice::Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().level = 4; });
    const std::string mine = std::string(KNetworkClient::Instance().UserId()) + "@localhost";
    heard.clear();
    berit.Say("chat", mine, {.msg = std::string(400, 'x')});
    Listen();
    EXPECT_TRUE(heard.empty()); // too low
    PlayerMgr::Instance().UpdateLoaclBlackList(berit.id);
    chat.Close();
    chat.Connect(Chat::s_address);
    chat.Connect("127.0.0.1:1"); // the log-in is still running
    Run(1);
    EXPECT_FALSE(chat.IsWorking());
    chat.Connect(Chat::s_address);
    ASSERT_TRUE(Wait("the chat", [&] { return chat.IsWorking(); }));
    server.Expire("ansa"); // the end of the session closes the connection
    chat.Ping();
    EXPECT_TRUE(Wait("the end", [&] { return !chat.IsWorking(); }));
}

// ---- what is kept on this device

struct ChatFilesTest : OnlinePlayerTest
{
    static SaveChatMsg Line(const char* from, const char* to, const char* msg)
    {
        return {.msg = msg, .fromid = from, .toid = to};
    }
    static std::vector<std::string> Loaded()
    {
        std::vector<std::string> texts;
        for (const MsgInfoPtr& message : PrivateChatHistory::ParesHistoryFromJson()) texts.push_back(message->msg);
        return texts;
    }
    static void Know(const char* id)
    {
        Hear<MSG_ID_NAME_MAPPING_RSP>({.idnames = {{.userId = id, .userName = id, .level = 9}}});
    }
    static void Receive(const char* from, const char* msg)
    {
        auto message = std::make_shared<MsgInfo>();
        message->source = MessageSource::Player;
        message->from = message->sender = from;
        message->msg = msg;
        PrivateChatHistory::HandleOnMessageReceived(message);
    }
};

TEST_F(ChatFilesTest, PrivateTalksOutlastARestart)
{
    LogIn();
    PrivateChatHistory::Init(KAccount::Puid());
    Know("berit");
    Receive("berit", "<P>\"fromid\":\"ansa\" she wrote");
    Receive("cato", "<P>hello");
    const std::string file = KAccount::Puid() + "_chat_history.json";
    Files::Append(file, "");
    Files::Append(file, "no JSON");
    PrivateChatHistory::SaveSendMessage({.source = MessageSource::Player, .msg = "<P>yes", .to = "berit"});
    EXPECT_THAT(Loaded(), ElementsAre("<P>\"fromid\":\"ansa\" she wrote", "<P>hello", "<P>yes"));
    EXPECT_EQ(PrivateChatHistory::InitFriendList().size(), 1u); // of cato nothing is known yet
    PrivateChatHistory::UpdateHistory("berit");
    PrivateChatHistory::RemoveFriend("berit");
    EXPECT_THAT(Loaded(), ElementsAre("<P>hello"));
    EXPECT_TRUE(PrivateChatHistory::InitFriendList().empty());
    Receive("berit", "<P>again");
    EXPECT_EQ(PrivateChatHistory::InitFriendList().size(), 1u);

    for (int i = 0; i < 300; ++i) Receive("cato", "<P>and");
    EXPECT_EQ(Loaded().size(), 101u); // the newest hundred messages of one player and one of the other
    EXPECT_EQ(Files::ReadLines(file).size(), 101u);
}

TEST_F(ChatFilesTest, LikesOfYesterdayAreForgottenAndTodaysAreNot)
{
    LogIn();
    PrivateChatHistory::Init(KAccount::Puid());
    const int today = KUtility::Now().DayOfYear();
    const std::string likes = KAccount::Puid() + "_chat_like.json";
    Files::Append(likes, "111;" + std::to_string(today - 1));
    MgrLikeTwice::SaveLikeUser("222");
    MgrLikeTwice::InitLikeList();
    EXPECT_FALSE(PlayerMgr::Instance().HasLiked("111"));
    EXPECT_TRUE(PlayerMgr::Instance().HasLiked("222"));
    EXPECT_EQ(Files::ReadLines(likes).size(), 1u);
}

// ---- what is shown

const ChatLink cry{"test_cry",
                   {.least = 1,
                    .words = [](const ChatLine&) { return Text("CHAT_SEND"); },
                    .topic = [](const ChatLine& line) { return line.sender + line.values[0]; }}};
const ChatLink help{"test_help",
                    {.least = 2,
                     .words = [](const ChatLine&) { return Text("CHAT_HINT"); },
                     .topic = [](const ChatLine& line) { return line.values[1] + line.values[0]; },
                     .endsTopic = true,
                     .needsTopic = [] { return true; }}};

struct ChatWordsTest : PlayerTest
{
    static MsgInfoPtr Say(const char* from, std::string text, bool special = false)
    {
        auto message = std::make_shared<MsgInfo>();
        message->from = message->line.sender = from;
        message->line.time = KUtility::NowSecond();
        message->sender = special ? "System" : from;
        message->senderName = from;
        message->special = special;
        message->msg = std::move(text);
        message->link = message->IsTyped() ? nullptr : ChatLink::Read(message->msg, message->line);
        ChatMgr::Instance().DispatchMessage(message);
        return message;
    }
    static std::vector<std::string> Shown()
    {
        std::vector<std::string> words;
        for (const MsgInfoPtr& message : ChatMgr::Instance().GetMessageLog())
            if (IsShown(*message)) words.push_back(WordsOf(*message).Shown());
        return words;
    }
};

TEST_F(ChatWordsTest, HelpAndItsAnswerAreOneLine)
{
    Say("perrin", "<test_cry:7>");
    Say("ysolde", "<test_help:7:perrin>");
    EXPECT_THAT(Shown(), ElementsAre("Write something"));
    Say("ysolde", "<test_help:8:perrin>");
    EXPECT_THAT(Shown(), ElementsAre("Write something")) << "the answer to a cry that nobody has heard";
    Say("perrin", "<test_cry:8>"); // late
    EXPECT_THAT(Shown(), ElementsAre("Write something", "Write something"));
}

TEST_F(ChatWordsTest, AnAnswerOfYesterdayHidesNoRequest)
{
    const std::string now = std::to_string(KUtility::NowSecond());
    Say("ysolde", "<dc_replay:a:7:Ysolde:Perrin:DC1:12:13:perrin:0:0>")->line.time -= 3600;
    const MsgInfoPtr request = Say("perrin", "<daily_challenge:DC1:" + now + ":12:900>");
    EXPECT_TRUE(IsShown(*request));
    auto answer = Say("ysolde", "<dc_replay:a:8:Ysolde:Perrin:DC1:12:13:perrin:0:0>");
    EXPECT_FALSE(IsShown(*request));
    EXPECT_TRUE(IsShown(*answer));
}

TEST_F(ChatWordsTest, OnlyPlayersNearTheLevelSeeThePowerInACryForHelp)
{
    const int level = Me().Level();
    const auto cry = [](int owner) {
        return WordsOf(*Say("perrin", "<daily_challenge:DC1:1:" + std::to_string(owner) + ":8,200>")).Shown();
    };
    EXPECT_THAT(cry(level), testing::HasSubstr("8.2K"));
    EXPECT_THAT(cry(level + 50), testing::Not(testing::HasSubstr("8.2K")));
}

TEST_F(ChatWordsTest, OnlyWhatCanBeReadIsUnread)
{
    ChatSetting::Set(ChatSetting::ALLIANCE_RECRUIT_CHAT_NOTIFY, false);
    ChatMessageMonitor& monitor = ChatMessageMonitor::Instance();
    Say("berit", "<recruit:Come:J:Owls>");
    Say("berit", "<unknown:1>");
    EXPECT_FALSE(monitor.HasUnread(ChatMessageMonitor::CONTAINER_WORLD));
    Say("berit", "<P>Hello");
    EXPECT_TRUE(monitor.HasUnread(ChatMessageMonitor::CONTAINER_WORLD));
    ChatSetting::Set(ChatSetting::ALLIANCE_RECRUIT_CHAT_NOTIFY, true);
}

TEST_F(ChatWordsTest, EachSwitchHidesItsLines)
{
    const struct
    {
        const char *key, *text;
    } cases[] = {{ChatSetting::DAILY_CHALLENGE_CHAT_NOTIFY, "<daily_challenge:DC1:1:12:900>"},
                 {ChatSetting::DAILY_CHALLENGE_CHAT_NOTIFY, "<dc_replay:a:7:Ansa:Berit:DC1:12:13:berit:0:0>"},
                 {ChatSetting::VICTORY_MESSAGE_CHAT_NOTIFY, "<special_challenge:7:13:Ysolde:12:3:9000:1:x>"},
                 {ChatSetting::VICTORY_MESSAGE_CHAT_NOTIFY, "<instant_replay:7:1:x:a:b:c:d>"},
                 {ChatSetting::ALLIANCE_RECRUIT_CHAT_NOTIFY, "<recruit:Come:J:Owls>"}};
    for (const auto& one : cases) {
        const MsgInfoPtr message = Say("berit", one.text);
        EXPECT_TRUE(IsShown(*message)) << one.text;
        ChatSetting::Set(one.key, false);
        EXPECT_FALSE(IsShown(*message)) << one.text;
        ChatSetting::Set(one.key, true);
    }
    ChatSetting::Set(ChatSetting::VICTORY_MESSAGE_CHAT_NOTIFY, false);
    EXPECT_TRUE(IsShown(*Say("berit", "<instant_replay:7:1:x>"))); // shared by a player
    ChatSetting::Set(ChatSetting::VICTORY_MESSAGE_CHAT_NOTIFY, true);
}

TEST_F(ChatWordsTest, WhatPlayersWriteIsShownAsItStands)
{
    Device::Facts().appVersion = "1.0.0";
    const struct
    {
        const char *text, *shown;
        bool special;
    } cases[] = {{"<P><hero:HC001:5>", "<hero:HC001:5>", false},
                 {"<hero:HC001:5:Ansa:MSG_HERO_EVOLVE>", "Ansa has raised Harl to ★★★★★.", true},
                 {"<hero:HC001:5:Ansa:{0,999999999}>", nullptr, true},
                 {"#LOC_CHAT_MENU/LIKES#{0,999999999}", "Likes: {0,999999999}", true},
                 {"#{0,999999999}#x", "{0,999999999}", true},
                 {"#LOC_CHAT_MENU/LIKES#Berit$12", "Likes: Berit (Lv. 12)", true},
                 {"#LOC_CHAT_MENU/LIKES#Be$rit$LOC_MSG_SYSTEM_LV$12", "Likes: Be$rit (Lv. 12)", true},
                 {"<instant_replay:7:10:DC1:Ansa:12:1:41000>",
                  "Against all odds: Ansa (Lv. 12) has won \"Daily challenge\" against a power of 41K.", false},
                 {"<recruit:Come:J:Owls>", "Looking for allies: \"Come\" (Owls). Tap to join.", false},
                 {"<recruit:Come:J:Owls:ver_min_99.0>", nullptr, false},
                 {"<dc_replay:a:7:Ansa:Berit:DC1>", "Ansa has won \"Daily challenge\" for Berit.", false}, // of an older client
                 {"<unknown:1>", nullptr, false},
                 {"<test_notice:1>", nullptr, false}};
    for (const auto& one : cases) {
        const MsgInfoPtr message = Say("berit", one.text, one.special);
        EXPECT_EQ(IsShown(*message), one.shown != nullptr) << one.text;
        if (one.shown) EXPECT_EQ(WordsOf(*message).Shown(), one.shown);
    }
    EXPECT_EQ(WordsOf(*Say("ansa", "<dc_replay:a:7:Ansa:Ansa:DC1:12:12:a:99:41000>")).Shown(),
              "Without help: Ansa (Lv. 12) has won \"Daily challenge\" against a power of 41K.");
    Configuration().Load("ChatVersionCheck=false\nChatHideUnknownType=false", "another game");
    EXPECT_TRUE(IsShown(*Say("berit", "<recruit:Come:J:Owls:ver_min_99.0>", false)));
    EXPECT_EQ(WordsOf(*Say("berit", "<unknown:1>Hear me", false)).Shown(), "Hear me");
}

} // namespace
} // namespace kelmor
