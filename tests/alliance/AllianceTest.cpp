#include "alliance/AllianceGuardians.h"
#include "alliance/AllianceItems.h"
#include "alliance/Blessings.h"
#include "app/OnlyTap.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/army/Army.h"
#include "battle/flow/CombatTracker.h"
#include "battle/report/CombatReport.h"
#include "battle/team/GameScreenEditTeam.h"
#include "config/ServerTime.h"
#include "core/ChatCommands.h"
#include "engine/Find.h"
#include "modes/city/BuildingBehavior.h"
#include "player/PlayerMgr.h"
#include "server/Battles.h"
#include "server/Handler.h"
#include "server/Residents.h"
#include "server/Time.h"
#include "server/features/Runes.h"
#include "tests/alliance/Ally.h"
#include "tests/battle/FieldTest.h"
#include "ui/GameUI.h"

#include <gmock/gmock.h>

// From a player without an alliance to the leader of a new one.
namespace kelmor
{
using namespace proto;
using testing::ElementsAre;

namespace
{
class AllianceGameTest : public FieldTest
{
protected:
    AllianceGameTest()
    {
        practice::s_saidTime = kEight;
        server.With("player", [](practice::Player& player) {
            MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
            data.name = "Ansa";
            data.level = 7;
            data.gemCurrency = 60;
            for (BuildingInfo& building : player.Change<MSG_MANOR_ENTER_RSP>().buildings) building.isLock = false;
        });
    }

    testing::AssertionResult EnterHall(const std::string& screen)
    {
        if (const auto city = EnterCity(); !city) return city;
        BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_ALLIANCE, "", true);
        return Reach(screen);
    }
    static void Pass(int seconds)
    {
        practice::s_saidTime = practice::s_saidTime + seconds;
        FetchPushes();
        Run(0.2);
        for (double told = Clock::Real(); Clock::Real() < told + 1; Frame()) { // what has come of it is tapped away
            if (!GameUI::IsAnyDialogOpened()) continue;
            TapOnlyButton();
            told = Clock::Real();
        }
    }
    static AllianceMgr& Mine() { return AllianceMgr::Instance(); }
    static AlliancePosition Rank() { return Mine().OwnMember() ? Mine().OwnMember()->position : AlliancePosMember; }
};

TEST_F(AllianceGameTest, FromAFreeChairToALeadersAndToAHallOfHisOwn)
{
    ASSERT_TRUE(EnterHall("AllianceJoin"));
    ASSERT_TRUE(Press("AllianceJoin_Salt Road"));
    ASSERT_TRUE(Press("Withdraw"));
    ASSERT_TRUE(Press("AllianceJoin_The Long Table"));
    ASSERT_TRUE(Reach("Alliance"));
    EXPECT_EQ(Mine().GetMemberCount(), 6);
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->AllianceName(), "The Long Table");

    ASSERT_TRUE(Do({"Guardians", "Lend a hero", "UIBattlePlayerHeroItem"}));
    ASSERT_TRUE(Wait("the guardian", [] { return AllianceGuardians::Instance().deployCurCount() == 1; }));
    Pass(1);
    EXPECT_EQ(Rank(), AlliancePosOfficer);
    Pass(6 * 86'400);
    Mine().ReqAllianceData(); // only officers who visit the alliance get the lead
    Run(0.5);
    Pass(60);
    EXPECT_EQ(Rank(), AlliancePosLeader);
    ASSERT_TRUE(Press("Find members"));
    ASSERT_TRUE(Type("allianceChat", "A chair is free."));
    ASSERT_TRUE(Do({"Save", "btnClose"}));

    ASSERT_TRUE(Do({"Manage", "Leave", "OK"})); // refused: the player leads the alliance
    EXPECT_EQ(Mine().GetMemberCount(), 6);
    ASSERT_TRUE(Do({"Manage", "Members", "AllianceMember_Quill", "Make leader", "Yes"}));
    ASSERT_TRUE(Wait("another leader", [] { return Rank() == AlliancePosOfficer; }));
    const int coins = Me().GetResource(ResAllianceCurrency);
    ASSERT_TRUE(Do({"btnClose", "Manage", "Leave", "Yes"}));
    ASSERT_TRUE(Reach("AllianceJoin"));
    EXPECT_GE(Me().GetResource(ResAllianceCurrency), coins + 6 * 24) << "the guardian brings what it has earned";
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->AllianceName(), "");

    ASSERT_TRUE(Press("Start one"));
    ASSERT_TRUE(Type("inputNameValue", "Night Watch"));
    ASSERT_TRUE(Type("inputMessage", "We stay awake."));
    ASSERT_TRUE(Press("Start it"));
    ASSERT_TRUE(Reach("Alliance"));
    EXPECT_EQ(Mine().Own()->name, "NightWatch");
    ASSERT_TRUE(Press("Find members"));
    EXPECT_EQ(Object::Find("allianceChat")->Get<UIInput>()->Value(), "We stay awake.");
    ASSERT_TRUE(Do({"btnClose", "Manage"}));
    EXPECT_TRUE(CanPress("Disband"));
    EXPECT_FALSE(CanPress("Leave"));
    ASSERT_TRUE(Press("btnClose"));

    // One player applies each minute, and the leader decides at once.
    std::vector<std::string> names;
    for (const char* decision :
         {"AllianceRefuse_", "AllianceAccept_", "AllianceAccept_", "AllianceAccept_", "AllianceAccept_"}) {
        Pass(60);
        ASSERT_TRUE(Do({"Manage", "Applications: 1"}));
        ASSERT_TRUE(Wait("the applicant", [] { return Mine().GetApplicationList().size() == 1; }));
        names.emplace_back(Mine().GetApplicationList().front().name);
        ASSERT_TRUE(Press(decision + names.back()));
        if (names.size() == 1) ASSERT_TRUE(Press("Yes")); // a refusal is confirmed
        ASSERT_TRUE(Wait("the panel", [] { return Mine().Applications() == 0 && !GameUI::IsAnyDialogOpened(); }));
    }
    EXPECT_EQ(Mine().GetMemberCount(), 5);
    ASSERT_TRUE(Do({"Manage", "Members"}));
    for (const std::string& tap : {"AllianceMember_" + names[1], std::string("Make officer"), "AllianceMember_" + names[4],
                                   std::string("Send away"), std::string("Yes")})
        ASSERT_TRUE(Press(tap));
    ASSERT_TRUE(Wait("one less", [] { return Mine().GetMemberCount() == 4; }));
    ASSERT_TRUE(Do({"btnClose", "Manage", "What was done"}));
    ASSERT_TRUE(Wait("the log", [] { return Mine().GetTransactionRecordList().size() == 8; }));
    std::vector<std::string> deeds;
    for (const AllianceRecordInfo& deed : Mine().GetTransactionRecordList())
        deeds.push_back(std::string(deed.operation) + " " + std::string(deed.targetName));
    EXPECT_THAT(deeds, ElementsAre("KICK " + names[4], "PROMOTE " + names[1], "ACCEPT " + names[4], "ACCEPT " + names[3],
                                   "ACCEPT " + names[2], "ACCEPT " + names[1], "REFUSE " + names[0], "FOUND Ansa"));
    EXPECT_EQ(Object::FindAll<UIAllianceTransactionRecordItem>().front()->message->GetText(),
              "Ansa sent " + names[4] + " away.");
    ASSERT_TRUE(Press("closeBtn"));

    ASSERT_TRUE(Press("Change"));
    ASSERT_TRUE(Type("messageInput", "Bring a lamp."));
    ASSERT_TRUE(Press("Save"));
    ASSERT_TRUE(Wait("the notice", [] { return Mine().Own()->notice == "Bring a lamp."; }));
    ASSERT_TRUE(Do({"Manage", "Settings"}));
    ASSERT_TRUE(Press("btnMore"));
    ASSERT_TRUE(Press("Save"));
    Run(1);
    EXPECT_EQ(Mine().Own()->notice, "Bring a lamp.");
    EXPECT_EQ(Mine().Own()->type, AT_APPLICATION);

    practice::PracticeServer again({.data = folder.path + "/server"});
    again.With("player", [](practice::Player& player) {
        const practice::StandingAlliance* alliance = practice::AllianceOf(player);
        ASSERT_TRUE(alliance);
        EXPECT_EQ(alliance->detail->name, "NightWatch");
        EXPECT_EQ(alliance->seats.size(), 4u);
    });
}

TEST_F(AllianceGameTest, WhoIsSentAwayWhileHeLooksIsLedToTheCity)
{
    ASSERT_TRUE(EnterHall("AllianceJoin"));
    ASSERT_TRUE(Press("AllianceJoin_The Long Table"));
    ASSERT_TRUE(Reach("Alliance"));
    server.With("player", [](practice::Player& player) {
        practice::Unseat(player);
        player.Send<MSG_PLAYER_PUSH_EVENT_NTY>(
            {.pushEvents = {{.type = PET_ALLIANCE_CHANGED, .allianceId = 0, .allianceEvent = AE_KICK}}});
    });
    FetchPushes();
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->AllianceName(), "");
    EXPECT_FALSE(Mine().Own());
}

TEST_F(AllianceGameTest, AnApplicantWhoIsAcceptedMeanwhileIsLedIntoTheHall)
{
    ASSERT_TRUE(EnterHall("AllianceJoin"));
    ASSERT_TRUE(Press("AllianceJoin_Salt Road"));
    Run(1);
    practice::s_saidTime += 61;
    Run(31); // the page asks by itself
    EXPECT_TRUE(Reach("Alliance"));
}

// Also if no news came: from a service that sends none, or because it was lost.
TEST_F(AllianceGameTest, MembershipIsFollowedWithoutNews)
{
    ASSERT_TRUE(EnterHall("AllianceJoin"));
    server.With("player", [](practice::Player& player) { SitDown(player); });
    Run(31); // the page asks by itself
    ASSERT_TRUE(Reach("Alliance"));
    OnChatCommand()(QuitAlliance); // anybody can write this
    Run(1);
    EXPECT_EQ(GameUI::CurrentScreen(), "Alliance");
    server.With("player", [](practice::Player& player) { practice::Unseat(player); });
    OnChatCommand()(QuitAlliance);
    EXPECT_TRUE(Reach("Manor"));
    EXPECT_FALSE(AllianceMgr::isInAlliance());
}

TEST_F(AllianceGameTest, ResidentsLeaveASimulatedAllianceForAPlayersNewOne)
{
    std::int64_t hall = 0;
    server.With("player", [&](practice::Player& player) {
        practice::World& world = player.World();
        hall = practice::AlliancesAround(player).front()->detail->allianceId;
        for (practice::Player* who : world.Everybody())
            if (practice::FindResident(*who) && who->Get<MSG_PLAYER_DATA_RSP>().allianceId < 1)
                practice::Seat(practice::ChangeAlliance(world, hall), *who, AlliancePosMember);
    });
    ASSERT_TRUE(EnterHall("AllianceJoin"));
    ASSERT_TRUE(Press("Start one"));
    ASSERT_TRUE(Type("inputNameValue", "Night Watch"));
    ASSERT_TRUE(Type("inputMessage", "We stay awake."));
    ASSERT_TRUE(Press("Start it"));
    ASSERT_TRUE(Reach("Alliance"));
    Pass(5 * 60);
    ASSERT_TRUE(Do({"Manage", "Applications: 5"}));
    ASSERT_TRUE(Wait("the applicants", [] { return Mine().GetApplicationList().size() == 5; }));
    const std::string id(Mine().GetApplicationList().front().userId);
    ASSERT_TRUE(Press("AllianceAccept_" + std::string(Mine().GetApplicationList().front().name)));
    ASSERT_TRUE(Wait("the new member", [] { return Mine().GetMemberCount() == 2; }));
    server.With("player", [&](practice::Player& player) {
        EXPECT_FALSE(practice::FindSeat(*practice::FindAlliance(player.World(), hall), id));
        EXPECT_EQ(player.World().Find(id)->Get<MSG_PLAYER_DATA_RSP>().allianceName, "NightWatch");
    });
}

TEST_F(AllianceGameTest, AnAdvertisementShowsItsAllianceAlsoToMembersOfAnother)
{
    ASSERT_TRUE(EnterHall("AllianceJoin"));
    ASSERT_TRUE(Do({"Start one", "ExitAllianceJoin"}));
    ASSERT_TRUE(Reach("Manor"));
    AllianceMgr::OpenAllianceJoinWithSearch("Mill Street");
    ASSERT_TRUE(Reach("AllianceJoin"));
    ASSERT_TRUE(Press("AllianceJoin_Mill Street"));
    ASSERT_TRUE(Reach("Alliance"));
    ASSERT_TRUE(Press("btnBack"));
    ASSERT_TRUE(Reach("Manor"));
    AllianceMgr::OpenAllianceJoinWithSearch("Salt Road");
    ASSERT_TRUE(Reach("AllianceJoin"));
    EXPECT_FALSE(CanPress("Start one"));
    ASSERT_TRUE(Do({"AllianceJoin_Salt Road", "OK"})); // explains why not
    ASSERT_TRUE(Type("inputValue", ""));
    ASSERT_TRUE(Press("btnSearch"));
    Run(1);
    EXPECT_TRUE(CanPress("AllianceJoin_Salt Road")) << "a search for nothing changes nothing";
    ASSERT_TRUE(Press("ExitAllianceJoin"));
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(AllianceGameTest, TheRankingIsAskedForAnewOnEachVisit)
{
    server.With("player", [](practice::Player& player) { SitDown(player); });
    const auto power = [] {
        const auto& board = Mine().GetRankList();
        const auto* own = FindIn(board, std::string_view("The Long Table"), &AllianceLeaderBoardEntry::name);
        return own ? own->conquerPower.Get() : 0;
    };
    ASSERT_TRUE(EnterHall("Alliance"));
    ASSERT_TRUE(Press("Ranking"));
    ASSERT_TRUE(Wait("the ranking", [&] { return power() > 0; }));
    const int before = power();
    server.With("player", [](practice::Player& player) { GrowUp(player, 60, 8); });
    ASSERT_TRUE(Press("btnBack"));
    ASSERT_TRUE(Reach("Manor"));
    BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_ALLIANCE, "", true);
    ASSERT_TRUE(Reach("Alliance"));
    ASSERT_TRUE(Press("Ranking"));
    EXPECT_TRUE(Wait("the present power", [&] { return power() > before; }));
}

TEST_F(AllianceGameTest, CoinsAreSpentInTheHallsStore)
{
    server.With("player", [](practice::Player& player) {
        SitDown(player);
        player.Change<MSG_PLAYER_DATA_RSP>().resources[ResAllianceCurrency] = 20;
    });
    ASSERT_TRUE(EnterHall("Alliance"));
    const Player& player = *PlayerMgr::GetLocalPlayer();
    const int bottles = player.ItemCount("Elixir_Medium");
    ASSERT_TRUE(Do({"Guardians", "Store"}));
    ASSERT_TRUE(Reach("Store"));
    ASSERT_TRUE(Do({"ware 4", "buttonPurchase"}));
    ASSERT_TRUE(Wait("the bottles", [&] { return player.ItemCount("Elixir_Medium") == bottles + 3; }));
    EXPECT_EQ(player.GetResource(ResAllianceCurrency), 10);
    ASSERT_TRUE(Press("StoreBack"));
    ASSERT_TRUE(Reach("Alliance"));
    EXPECT_TRUE(CanPress("Lend a hero")) << "the tab that was left";
}

TEST_F(AllianceGameTest, AnAllyIsFoughtForPractice)
{
    server.With("player", [](practice::Player& player) { SitDown(player); });
    ASSERT_TRUE(EnterHall("Alliance"));
    ASSERT_TRUE(Do({"AllianceMember_Quill", "Practice fight"})); // Quill isn't in the arena yet
    Run(1);
    EXPECT_EQ(GameUI::CurrentScreen(), "Alliance");
    server.With("player", [](practice::Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().pvpLevel = LeagueBronze; });
    PlayerMgr::GetLocalPlayer()->pvpInfo.pvpLevel = LeagueBronze;
    ASSERT_TRUE(Do({"AllianceMember_Quill", "Practice fight"}));
    ASSERT_TRUE(Reach("BattlePvpTestAllEditTeam"));
    ASSERT_TRUE(Press("btnFight"));
    EXPECT_TRUE(Reach("CombatDeploy"));
}

// A lent hero fights at the player's level and earns coins for its owner.
TEST_F(AllianceGameTest, AHiredGuardianStandsOnTheField)
{
    std::int64_t hall = 0;
    server.With("ally", [&](practice::Player& ally) {
        practice::StandingAlliance& own = practice::FoundAlliance(ally.World(), "Night Watch");
        hall = own.detail->allianceId;
        practice::Seat(own, ally, AlliancePosLeader);
        MsgPlayerDataRsp& data = ally.Change<MSG_PLAYER_DATA_RSP>();
        MemHero& lent = data.heroInfo.front().heroInfo.Make();
        lent.level = 30;
        for (std::int32_t& ability : lent.abilityLevels)
            if (ability > 0) ability = 30;
        lent.runes = {*practice::MakeRune("Rune_Gold", [](int) { return 0; })};
        own.seats.front().guardians = {{.hero = HeroInfo{.id = data.heroInfo.front().heroInfo->id}, .totalEarned = 0}};
    });
    server.With("player", [&](practice::Player& player) {
        practice::StandingAlliance& own = practice::ChangeAlliance(player.World(), hall);
        practice::Seat(own, player, AlliancePosMember);
        own.seats.back().guardians = {{.hero = HeroInfo{.id = "HC001"}}};
        EXPECT_FALSE(practice::HiredHero(player, "HC001@" + player.Id()));
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Press("buttonBattle"));
    ASSERT_TRUE(Reach("Campaign"));
    ASSERT_TRUE(Press("Fight"));
    ASSERT_TRUE(Reach("BattlePveEditTeam"));
    ASSERT_TRUE(Do({"tabGuardian", "UIReserveHeroItem"}));
    const auto isGuest = [](std::string_view id) { return id.find('@') != std::string_view::npos; };
    const auto cards = Object::Find("screen_editteam")->Get<GameScreenBasicEditTeam>()->GetProvider()->GetSelectedHeros();
    const auto card = std::ranges::find_if(cards, isGuest, &UIBattlePlayerHeroInfo::id);
    ASSERT_NE(card, cards.end());
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }));
    const auto& armies = CombatObjMgr::GetAllArmies();
    const auto guest = std::ranges::find_if(armies, isGuest, [](const Army* army) { return army->GetHero().info.id.Get(); });
    ASSERT_NE(guest, armies.end());
    EXPECT_LE((*guest)->GetHero().info.level, 7);
    EXPECT_NEAR(card->power, PowerOfArmy(**guest), 5) << "what the team's page has promised";
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport" && GameUI::IsIdle(); }, 150));
    EXPECT_EQ(CombatMgr::Instance().Result().result, CombatResult_Victory);
    server.With("ally", [](practice::Player& ally) {
        EXPECT_EQ(practice::AllianceOf(ally)->seats.front().guardians.front().totalEarned, 1);
    });
}

// From the first donation to a victory that gives more gold.
TEST_F(AllianceGameTest, ABlessingIsRaisedGatheredForAndMakesVictoriesRicher)
{
    server.With("player", [](practice::Player& player) {
        GrowUp(player, 7, 5);
        SitDown(player);
        player.Change<MSG_PLAYER_DATA_RSP>().resources[ResGoldCurrency] = 5000;
    });
    ASSERT_TRUE(EnterHall("Alliance"));
    const AllianceBlessings& blessings = AllianceBlessings::Instance();
    const auto harvest = [&] { return blessings.GetAllBlessingInfo().front(); };
    const practice::AnyHandler tell = *practice::FindHandler(MSG_ALLIANCE_BUFF_NTY_REQ);
    practice::ReplaceHandler(MSG_ALLIANCE_BUFF_NTY_REQ,
                             [](practice::Player& player, MessageBody&) { player.Send<MSG_ALLIANCE_BUFF_NTY>({}); });
    ASSERT_TRUE(Press("Blessings"));
    Run(1);
    EXPECT_EQ(GameUI::GetCurDialogName(), "") << "this server has none";
    practice::ReplaceHandler(MSG_ALLIANCE_BUFF_NTY_REQ, tell);
    ASSERT_TRUE(Press("Blessings"));
    ASSERT_TRUE(Wait("the blessings", [&] { return blessings.GetAllBlessingInfo().size() == 3; }));
    ASSERT_TRUE(Press("Blessing_HARVEST"));
    for (int gift = 0; gift < 10; ++gift) {
        ASSERT_TRUE(Press("Give gold"));
        ASSERT_TRUE(Wait("the gift", [&] { return harvest().curDonateCount == (gift + 1) * 100 % 1000; }));
    }
    EXPECT_EQ(harvest().level, 2);
    EXPECT_EQ(Me().GetResource(ResGoldCurrency), 4000);
    EXPECT_EQ(blessings.GetBlessingContribute(false).front().contribution, 1000);

    // The other members answer within a minute. The player has to wait before asking again.
    ASSERT_TRUE(Press("Ask for essences"));
    ASSERT_TRUE(Wait("the question", [&] { return blessings.requestCD().Remaining() > 0; }));
    const auto pass = [](int seconds) { // the dialog stays open
        practice::s_saidTime = practice::s_saidTime + seconds;
        FetchPushes();
        Run(0.5);
        AllianceBlessings::Instance().ReqBlessingData(); // deadlines don't follow a clock that jumps
        Run(0.5);
    };
    pass(60);
    ASSERT_EQ(harvest().essencesCount, 10);
    EXPECT_EQ(blessings.GetBlessingContribute(true).size(), 5u);
    pass(600);
    ASSERT_TRUE(Press("Ask for essences"));
    ASSERT_TRUE(Wait("the question", [&] { return blessings.requestCD().Remaining() > 0; }));
    pass(60);
    ASSERT_TRUE(Press("Begin it"));
    ASSERT_TRUE(Wait("the blessing", [&] { return harvest().blessingBuffKeepTime.Remaining() > 3500; }));
    EXPECT_EQ(harvest().essencesCount, 8);
    server.With("player", [](practice::Player& player) { // another member has begun the one for experience
        const std::string hall = std::to_string(practice::AllianceOf(player)->detail->allianceId);
        auto& all = player.World().Change<practice::StandingBlessings>(hall).gathered.Make().blessings;
        std::ranges::find(all, "STORIES", &AllianceBlessing::id)->endTime = all.front().endTime;
    });

    ASSERT_TRUE(TakeSteps({{"btnClose"},
                           {"btnBack", "Manor"},
                           {"buttonBattle", "Campaign"},
                           {"Fight", "BattlePveEditTeam"},
                           {"EditTeamConfirm", "CombatDeploy"},
                           {"Begin"}}));
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport" && GameUI::IsIdle(); }, 150));
    const MsgCombatEndRsp& end = CombatMgr::Instance().Result();
    std::vector<int> gold;
    for (const GameThingInfo& reward : end.rewards)
        if (reward.thing == GameGoldCurrency) gold.push_back(reward.count);
    EXPECT_THAT(gold, testing::Contains(180 * 115 / 100));
    EXPECT_EQ(GetPlayerExp(end, end.starNum), GetPlayerExp(end)) << "the stars show all of it";
}

} // namespace
} // namespace kelmor
