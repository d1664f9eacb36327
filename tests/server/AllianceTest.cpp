#include "AnsaTest.h"
#include "engine/Find.h"
#include "proto/practice.pb.h"
#include "server/Alliances.h"
#include "server/Chat.h"
#include "server/Residents.h"
#include "server/Wars.h"

#include <filesystem>

// Alliances whose members leave, stay away or are gone.
namespace kelmor::practice
{

namespace
{

class AllianceTest : public AnsaTest
{
protected:
    AllianceTest() : AnsaTest({"HC002", "HC003"})
    {
        server.With("ansa", [](Player& player) { AlliancesAround(player); }); // they are founded now
    }

    // A later start of the server, with the same files.
    struct NextStart
    {
        explicit NextStart(const std::string& folder) : server({.data = folder + "/server"})
        {
            server.Set([](Settings& settings) { settings.packed = "no"; });
        }
        Client Enter(const std::string& name) const
        {
            const auto answer =
                nlohmann::json::parse(AllianceTest::Ask(server.Address() + "login?username=" + name + "&key=").Bytes());
            Client client{server.Address(), answer["id"], answer["session"], answer["session_key"]};
            EXPECT_TRUE(ServerTest::Find<MSG_PLAYER_DATA_RSP>(client.Send(client.Request<MSG_PLAYER_DATA_REQ>({})))) << name;
            return client;
        }
        PracticeServer server;
    };
    void Delete(const std::string& name) const
    {
        for (const auto& file : std::filesystem::directory_iterator(folder.path + "/server/players"))
            if (file.path().stem().string().ends_with("-" + name)) std::filesystem::remove(file);
    }
    static ErrorCode Error(const MsgSet& answer) { return answer.messages.front().header->err; }

    static StandingAlliance& Found(Player& player, const char* name)
    {
        StandingAlliance& alliance = FoundAlliance(player.World(), name);
        alliance.byPlayer = true;
        alliance.founded = Now();
        Seat(alliance, player, AlliancePosLeader);
        return alliance;
    }
    static const StandingAlliance* LongTable(Player& player) { return AlliancesAround(player).front(); }
    static void Sit(Player& player, AlliancePosition position = AlliancePosMember)
    {
        Seat(ChangeAlliance(player.World(), LongTable(player)->detail->allianceId), player, position);
    }
    // Passes days in which nothing happens.
    void Skip(int seconds)
    {
        const int until = static_cast<int>(s_saidTime) + seconds;
        server.With("ansa", [=](Player& player) { player.World().Change<WorldClock>().lived = until - 60; });
        s_saidTime = until;
    }
    void Pass(int seconds)
    {
        s_saidTime = s_saidTime + seconds;
        server.With("ansa", [](Player& player) { AllianceOf(player); });
    }
};

TEST_F(AllianceTest, DeletedAccountsLeaveTheWorldToTheOthers)
{
    server.With("founder", [](Player& player) { Found(player, "Night Watch"); });
    Pass(300);
    std::string applicant;
    server.With("founder", [&](Player& player) {
        ASSERT_EQ(AllianceOf(player)->askers.size(), 5u);
        applicant = AllianceOf(player)->askers.front().userId;
        Accept(player, *player.Other(applicant));
    });
    server.With("head", [](Player& player) {
        Sit(player);
        PassLead(*LeaderOf(player.World(), *AllianceOf(player)), player);
        player.World().Change<StandingBoss>().hunters.push_back({.userId = player.Id(), .maxDamage = 5, .totalDamage = 5});
        for (const char* record : {"Rask", "Oak", "Smith"})
            player.World().Change<HallOfFame>().records.push_back({.id = record, .holder = player.Id(), .time = 20});
    });
    std::int64_t own = 0;
    server.With("ansa", [&](Player& player) { own = Found(player, "Day Watch").detail->allianceId; });
    server.With("guest", [&](Player& player) { Seat(ChangeAlliance(player.World(), own), player, AlliancePosMember); });
    for (const char* name : {"founder", "head", "guest"}) Delete(name);

    NextStart next(folder.path);
    s_saidTime = s_saidTime + 60;
    next.Enter("practice"); // takes the lead of The Long Table
    Client ansa = next.Enter("ansa");
    EXPECT_TRUE(Find<MSG_WORLDBOSS_HISTORY_RSP>(ansa.Send(ansa.Request<MSG_WORLDBOSS_HISTORY_REQ>({}))));
    const auto hall = Find<MSG_GUINNESS_CHALLENGE_OPEN_RSP>(ansa.Send(ansa.Request(MSG_GUINNESS_CHALLENGE_OPEN_REQ)));
    ASSERT_TRUE(hall);
    EXPECT_EQ(hall->guinnessChallenges.size(), 3u) << "residents hold the records again";
    for (const GuinnessChallengeInfo& record : hall->guinnessChallenges) EXPECT_GT(record.time, 20);
    next.server.With("ansa", [&](Player& player) {
        EXPECT_EQ(LeaderOf(player.World(), *LongTable(player))->LogIn().name, "practice");
        for (const StandingAlliance* alliance : AlliancesAround(player)) EXPECT_NE(alliance->detail->name, "Night Watch");
        EXPECT_EQ(player.Other(applicant)->Get<MSG_PLAYER_DATA_RSP>().allianceId, 0);
    });
    EXPECT_EQ(Error(ansa.Send(ansa.Request(MSG_ALLIANCE_DISMISS_REQ))), NONE) << "nobody else is left in it";
}

// Its opponents and its alliance have numbers of the other server.
TEST_F(AllianceTest, AnAccountFromAnotherServerPlaysOn)
{
    server.With("ansa", [](Player& player) {
        MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
        data.allianceId = LongTable(player)->detail->allianceId;
        data.allianceName = "The Long Table";
        data.pvpLevel = LeagueBronze;
        player.Change<MSG_COMBAT_OPPONENT_LIST_RSP>().opponents = {{.userId = "19999999999"}, {.userId = "19999999998"}};
    });
    Client ansa = Enter("ansa");
    const auto data = Ask<MSG_PLAYER_DATA_REQ, MSG_PLAYER_DATA_RSP>(ansa);
    EXPECT_EQ(data.allianceId, 0);
    EXPECT_EQ(data.allianceName, "");
    EXPECT_GE((Ask<MSG_COMBAT_OPPONENT_LIST_REQ, MSG_COMBAT_OPPONENT_LIST_RSP>(ansa, {.isGetCurrent = true}).opponents.size()),
              2u);
    EXPECT_EQ(Error(ansa.Send(ansa.Request<MSG_ALLIANCE_GUARDIAN_DISPATCH_REQ>({.index = 0, .heroId = "HC002"}))),
              ALLIANCE_NOT_MEMBER);
}

TEST_F(AllianceTest, ResidentsAlsoComeToAPlayersNextAlliance)
{
    Client ansa = Enter("ansa");
    const auto found = [&](const char* name) {
        server.With("ansa", [](Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().gemCurrency = 50; });
        return Ask<MSG_ALLIANCE_CREATE_REQ, MSG_ALLIANCE_CREATE_RSP>(
                   ansa, {.name = name, .logo = 1, .country = "VARN", .type = AT_APPLICATION, .declaration = "Come in."})
            .alliance.Has();
    };
    const auto askers = [&] {
        std::vector<std::string> ids;
        server.With("ansa", [&](Player& player) {
            for (const AllianceAsker& asker : AllianceOf(player)->askers) ids.emplace_back(asker.userId);
        });
        return ids;
    };
    ASSERT_TRUE(found("Night Watch"));
    Pass(300);
    const std::vector<std::string> people = askers();
    ASSERT_EQ(people.size(), 5u);
    for (const std::string& one : people)
        ansa.Send(ansa.Request<MSG_ALLIANCE_APPLICATION_OP_REQ>({.userId = one, .accepted = true}));
    ansa.Send(
        ansa.Request<MSG_ALLIANCE_REPOSITION_REQ>({.userId = people.front(), .promote = true, .position = AlliancePosLeader}));
    ASSERT_EQ(Error(ansa.Send(ansa.Request(MSG_ALLIANCE_QUIT_REQ))), NONE);

    ASSERT_TRUE(found("Night Watch")) << "the name is free again";
    Pass(300);
    ASSERT_EQ(askers().size(), 5u);
    for (const std::string& one : people)
        ansa.Send(ansa.Request<MSG_ALLIANCE_APPLICATION_OP_REQ>({.userId = one, .accepted = false}));
    Pass(3600);
    EXPECT_TRUE(askers().empty()) << "they have been refused";
    ansa.Send(ansa.Request<MSG_ALLIANCE_RECRUIT_REQ>({.lastRecruitTime = 1}));
    Pass(300);
    EXPECT_EQ(askers().size(), 5u);
}

// It was founded while residents didn't leave their alliances. One of them leads its own by the time it is accepted.
TEST_F(AllianceTest, ResidentsAlsoComeToAForgottenAlliance)
{
    std::string asker;
    server.With("ansa", [&](Player& player) {
        Found(player, "Night Watch").founded = 0;
        for (Player* who : player.World().Everybody())
            if (FindResident(*who) && who->Get<MSG_PLAYER_DATA_RSP>().allianceId < 1) asker = who->Id();
        Seat(ChangeAlliance(player.World(), LongTable(player)->detail->allianceId), *player.Other(asker), AlliancePosMember);
    });
    Pass(60);
    server.With("ansa", [&](Player& player) {
        ASSERT_EQ(AllianceOf(player)->askers.size(), 5u);
        PassLead(*LeaderOf(player.World(), *LongTable(player)), *player.Other(asker));
        Accept(player, *player.Other(asker));
        EXPECT_TRUE(FindSeat(*AllianceOf(player), asker));
        EXPECT_TRUE(LeaderOf(player.World(), *LongTable(player)));
    });
}

// The leader is a player who never comes again.
TEST_F(AllianceTest, AnAllianceGoesOnWithoutItsLeader)
{
    server.With("practice", [](Player& player) {
        Sit(player);
        PassLead(*LeaderOf(player.World(), *AllianceOf(player)), player);
    });
    server.With("ansa", [](Player& player) { Sit(player); });
    Client ansa = Enter("ansa");
    const auto rank = [&] {
        AlliancePosition position{};
        ansa.Send(ansa.Request(MSG_ALLIANCE_INFO_REQ)); // a visit
        server.With("ansa", [&](Player& player) { position = PositionOf(player); });
        return position;
    };
    const auto lend = [&](const char* hero, int place) {
        ansa.Send(ansa.Request<MSG_ALLIANCE_GUARDIAN_DISPATCH_REQ>({.index = place, .heroId = hero}));
    };
    lend("HC002", 0);
    EXPECT_EQ(rank(), AlliancePosMember) << "the leader was here today";
    Skip(4 * kDay);
    rank();
    lend("HC003", 1);
    EXPECT_EQ(rank(), AlliancePosOfficer);
    Skip(2 * kDay - kHour);
    rank();
    Pass(kHour + 60);
    EXPECT_EQ(rank(), AlliancePosLeader);
    server.With("ansa", [](Player& player) {
        const auto& mails = player.Get<MSG_MAIL_LIST_RSP>().mails;
        const auto* letter = FindIn(mails, std::string_view("MAIL/ALLIANCE_LEAD"), &Mail::title);
        ASSERT_TRUE(letter);
        EXPECT_NE(letter->sender, player.World().FindByName("practice")->Get<MSG_PLAYER_DATA_RSP>().name);
        EXPECT_GT(AllianceOf(player)->wars, 0) << "they have also fought meanwhile";
    });
}

TEST_F(AllianceTest, WhoeverIsSentAwayStaysAway)
{
    std::string nell;
    server.With("ansa", [&](Player& player) {
        const auto all = AlliancesAround(player);
        const auto* mill = *FindIn(all, [](const StandingAlliance* one) { return one->detail->name == "Mill Street"; });
        StandingAlliance& alliance = ChangeAlliance(player.World(), mill->detail->allianceId);
        Seat(alliance, player, AlliancePosMember);
        PassLead(*LeaderOf(player.World(), alliance), player);
        nell = player.World().FindByName("Nell@" + player.Id())->Id();
    });
    Client ansa = Enter("ansa");
    EXPECT_EQ(Error(ansa.Send(ansa.Request<MSG_ALLIANCE_KICK_REQ>({.userId = nell}))), NONE);
    server.With("ansa", [&](Player& player) {
        AlliancesAround(player);
        EXPECT_FALSE(FindSeat(*AllianceOf(player), nell));
    });
}

// Both sides reach the limit in the same minute.
TEST_F(AllianceTest, MorePointsWinAWarAndOnlyWhoHasFoughtIsPaid)
{
    s_saidTime = s_saidTime + 60;
    std::int64_t war = 0;
    int rating = 0;
    const auto fight = [&](CombatResult result, bool isLeft) {
        Client ansa = Enter("ansa");
        const auto battle =
            Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(ansa, {.mode = BATTLE_MODE_ALLIANCE_WAR, .warNode = "Post2"});
        ASSERT_GT(battle.battleId, 0);
        Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>(ansa, {.battleId = battle.battleId});
        MsgCombatEndReq end{.battleId = battle.battleId, .result = result, .duration = 10};
        if (!isLeft) end.heroStatus.push_back({.heroId = "HC001", .hp = 0, .ownedBy = TEAM_FRIEND});
        Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(ansa, std::move(end));
    };
    const auto letters = [&] {
        std::ptrdiff_t count = 0;
        server.With("ansa", [&](Player& player) {
            count = std::ranges::count(player.Get<MSG_MAIL_LIST_RSP>().mails, std::string_view("MAIL/WAR_WON"), &Mail::title);
        });
        return count;
    };
    server.With("ansa", [](Player& player) {
        Sit(player, AlliancePosOfficer);
        MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
        data.battleTeam.push_back({.heroes = data.battleTeam.front().heroes, .type = BattleTeam_War});
        data.resources.resize(ResEnd);
        data.resources[ResFoodCurrency] = 1000;
        data.resources[ResWarToken] = 10;
    });
    for (const bool runsAway : {true, false}) {
        s_saidTime = s_saidTime + 10;
        server.With("ansa", [&](Player& player) {
            Declare(player, WarOpponents(player).front()->detail->allianceId);
            war = AllianceOf(player)->war;
            rating = RatingOf(*AllianceOf(player));
        });
        s_saidTime = s_saidTime + 61;
        fight(runsAway ? CombatResult_Retreat : CombatResult_Defeat, false);
        server.With("ansa", [&](Player& player) {
            auto& sides = ChangeWar(player.World(), war).detail.Make().alliances;
            sides[0].warPoint = 1025;
            sides[1].warPoint = 1003;
        });
        s_saidTime = s_saidTime + 61;
        server.With("ansa", [&](Player& player) {
            EXPECT_EQ(WarOf(player)->detail->state, AllianceWarFinished);
            EXPECT_TRUE(SideOf(*WarOf(player), AllianceOf(player)->detail->allianceId)->win);
            EXPECT_EQ(RatingOf(*AllianceOf(player)), rating + 20);
        });
        EXPECT_EQ(letters(), runsAway ? 0 : 1);
    }
}

TEST_F(AllianceTest, OnlyWhoIsInTheRoomAnswers)
{
    server.With("ansa", [](Player& player) {
        const auto heard = [&](const std::string& room, const char* words) {
            Chat::Take();
            ChatEar::Tell(player, room, std::string(kPlayerWords) + words);
            const std::vector<Chat::Line> said = Chat::Take();
            return said.empty() ? std::string() : std::string(player.Other(said.front().from)->Get<MSG_PLAYER_DATA_RSP>().name);
        };
        player.World().Everybody();
        EXPECT_EQ(heard(Chat::Everybody(player.World()), "Is Torvald strong?"), "Torvald");
        EXPECT_EQ(heard(Chat::Everybody(player.World()), "I am in the kitchen."), "");
        for (const auto& [alliance, words, answers] :
             {std::tuple("The Long Table", "Is Torvald strong?", ""), std::tuple("The Long Table", "Quill, is he?", "Quill"),
              std::tuple("Mill Street", "Hello Wat", "Wat")}) {
            const auto all = AlliancesAround(player);
            const auto* hall = *FindIn(all, [&](const StandingAlliance* one) { return one->detail->name == alliance; });
            Seat(ChangeAlliance(player.World(), hall->detail->allianceId), player, AlliancePosMember);
            EXPECT_EQ(heard(Chat::Alliance(hall->detail->allianceId), words), answers) << words;
            Unseat(player);
        }
    });
}

} // namespace

} // namespace kelmor::practice
