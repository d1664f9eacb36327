#include "alliance/AllianceGuardians.h"
#include "alliance/AllianceItems.h"
#include "alliance/Blessings.h"
#include "app/OnlyTap.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/army/Army.h"
#include "config/ServerTime.h"
#include "modes/city/BuildingBehavior.h"
#include "player/PlayerMgr.h"
#include "server/Battles.h"
#include "server/Time.h"
#include "tests/alliance/Ally.h"
#include "tests/battle/FieldTest.h"
#include "ui/GameUI.h"

#include <gmock/gmock.h>

// From an empty chair to a hall of one's own.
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
    testing::AssertionResult Do(std::initializer_list<const char*> taps)
    {
        for (const char* tap : taps)
            if (const auto pressed = Press(tap); !pressed) return pressed;
        return testing::AssertionSuccess();
    }
};

TEST_F(AllianceGameTest, FromAFreeChairToALeadersAndToAHallOfHisOwn)
{
    ASSERT_TRUE(EnterHall("AllianceJoin"));
    ASSERT_TRUE(Press("AllianceJoin_Salt Road"));
    ASSERT_TRUE(Press("Take back"));
    ASSERT_TRUE(Press("AllianceJoin_The Long Table"));
    ASSERT_TRUE(Reach("Alliance"));
    EXPECT_EQ(Mine().GetMemberCount(), 6);
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->AllianceName(), "The Long Table");

    ASSERT_TRUE(Do({"Guardians", "Lend a hero", "UIBattlePlayerHeroItem"}));
    ASSERT_TRUE(Wait("the guardian", [] { return AllianceGuardians::Instance().deployCurCount() == 1; }));
    Pass(1);
    EXPECT_EQ(Rank(), AlliancePosOfficer);
    Pass(6 * 86'400);
    EXPECT_EQ(Rank(), AlliancePosLeader);

    ASSERT_TRUE(Do({"Manage", "Leave", "OK"})); // he leads it
    EXPECT_EQ(Mine().GetMemberCount(), 6);
    ASSERT_TRUE(Do({"Manage", "Members", "AllianceMember_Quill", "Make leader", "Yes"}));
    ASSERT_TRUE(Wait("another leader", [] { return Rank() == AlliancePosOfficer; }));
    ASSERT_TRUE(Do({"btnClose", "Manage", "Leave", "Yes"}));
    ASSERT_TRUE(Reach("AllianceJoin"));
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->AllianceName(), "");

    ASSERT_TRUE(Press("Found one"));
    ASSERT_TRUE(Type("inputNameValue", "Night Watch"));
    ASSERT_TRUE(Type("inputMessage", "We stay awake."));
    ASSERT_TRUE(Press("Found it"));
    ASSERT_TRUE(Reach("Alliance"));
    EXPECT_EQ(Mine().Own()->name, "NightWatch");
    ASSERT_TRUE(Press("Manage"));
    EXPECT_TRUE(CanPress("Disband"));
    EXPECT_FALSE(CanPress("Leave"));
    ASSERT_TRUE(Press("btnClose"));

    Pass(300);
    EXPECT_EQ(Mine().Applications(), 5);
    ASSERT_TRUE(Do({"Manage", "Applications: 5", "AllianceRefuse_Garrik", "AllianceAccept_Mirthe", "AllianceAccept_Agnes",
                    "AllianceAccept_Hedda", "AllianceAccept_Pim"}));
    ASSERT_TRUE(Wait("everybody", [] { return Mine().GetMemberCount() == 5 && !GameUI::IsAnyDialogOpened(); }));
    ASSERT_TRUE(Do({"Manage", "Members", "AllianceMember_Mirthe", "Make officer", "AllianceMember_Pim", "Send away"}));
    ASSERT_TRUE(Wait("one less", [] { return Mine().GetMemberCount() == 4; }));
    ASSERT_TRUE(Do({"btnClose", "Manage", "What was done"}));
    ASSERT_TRUE(Wait("the log", [] { return Mine().GetTransactionRecordList().size() == 8; }));
    std::vector<std::string> deeds;
    for (const AllianceRecordInfo& deed : Mine().GetTransactionRecordList())
        deeds.push_back(std::string(deed.operation) + " " + std::string(deed.targetName));
    EXPECT_THAT(deeds, ElementsAre("KICK Pim", "PROMOTE Mirthe", "ACCEPT Pim", "ACCEPT Hedda", "ACCEPT Agnes", "ACCEPT Mirthe",
                                   "REFUSE Garrik", "FOUND Ansa"));
    EXPECT_EQ(Object::FindAll<UIAllianceTransactionRecordItem>().front()->message->GetText(), "Ansa sent Pim away.");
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

TEST_F(AllianceGameTest, CoinsAreSpentInTheHallsStore)
{
    server.With("player", [](practice::Player& player) {
        SitDown(player);
        player.Change<MSG_PLAYER_DATA_RSP>().resources[ResAllianceCurrency] = 20;
    });
    ASSERT_TRUE(EnterHall("Alliance"));
    const Player& player = *PlayerMgr::GetLocalPlayer();
    const int bottles = player.ItemCount("Elixir_Medium");
    ASSERT_TRUE(Press("Store"));
    ASSERT_TRUE(Reach("Store"));
    ASSERT_TRUE(Do({"ware 4", "buttonPurchase"}));
    ASSERT_TRUE(Wait("the bottles", [&] { return player.ItemCount("Elixir_Medium") == bottles + 3; }));
    EXPECT_EQ(player.GetResource(ResAllianceCurrency), 10);
    ASSERT_TRUE(Press("StoreBack"));
    EXPECT_TRUE(Reach("Alliance"));
}

TEST_F(AllianceGameTest, AnAllyIsFoughtForPractice)
{
    server.With("player", [](practice::Player& player) { SitDown(player); });
    ASSERT_TRUE(EnterHall("Alliance"));
    ASSERT_TRUE(Do({"AllianceMember_Quill", "Practice fight"})); // he isn't in the arena yet
    Run(1);
    EXPECT_EQ(GameUI::CurrentScreen(), "Alliance");
    server.With("player", [](practice::Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().pvpLevel = LeagueBronze; });
    PlayerMgr::GetLocalPlayer()->pvpInfo.pvpLevel = LeagueBronze;
    ASSERT_TRUE(Do({"AllianceMember_Quill", "Practice fight"}));
    ASSERT_TRUE(Reach("BattlePvpTestAllEditTeam"));
    ASSERT_TRUE(Press("btnFight"));
    EXPECT_TRUE(Reach("CombatDeploy"));
}

// Whom an ally lends fights at the player's own level, and earns for the ally.
TEST_F(AllianceGameTest, AHiredGuardianStandsOnTheField)
{
    std::int64_t hall = 0;
    server.With("ally", [&](practice::Player& ally) {
        practice::StandingAlliance& own = practice::FoundAlliance(ally.World(), "Night Watch");
        hall = own.detail->allianceId;
        practice::Seat(own, ally, AlliancePosLeader);
        MsgPlayerDataRsp& data = ally.Change<MSG_PLAYER_DATA_RSP>();
        data.heroInfo.front().heroInfo.Make().level = 30;
        own.seats.front().guardians = {{.hero = HeroInfo{.id = data.heroInfo.front().heroInfo->id}, .totalEarned = 0}};
    });
    server.With("player", [&](practice::Player& player) {
        practice::Seat(practice::ChangeAlliance(player.World(), hall), player, AlliancePosMember);
        EXPECT_FALSE(practice::HiredHero(player, "HC001@" + player.Id()));
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Press("buttonBattle"));
    ASSERT_TRUE(Reach("Campaign"));
    ASSERT_TRUE(Press("Fight"));
    ASSERT_TRUE(Reach("BattlePveEditTeam"));
    ASSERT_TRUE(Do({"tabGuardian", "UIBattlePlayerHeroItem", "EditTeamConfirm"}));
    ASSERT_TRUE(Reach("CombatDeploy"));
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }));
    const auto& armies = CombatObjMgr::GetAllArmies();
    const auto guest = std::ranges::find_if(
        armies, [](const Army* army) { return army->GetHero().info.id.Get().find('@') != std::string_view::npos; });
    ASSERT_NE(guest, armies.end());
    EXPECT_LE((*guest)->GetHero().info.level, 7);
    server.With("ally", [](practice::Player& ally) {
        EXPECT_EQ(practice::AllianceOf(ally)->seats.front().guardians.front().totalEarned, 1);
    });
}

// What the button of a blessing does follows from what has been gathered.
struct Blessed final : IAllianceBlessingInfoProvider
{
    std::vector<UIAllianceBlessingInfo> GetAllBlessingInfo() const override { return {one}; }
    Deadline requestCD() const override { return wait; }
    std::vector<UIRaidDonor> GetBlessingContribute(bool) const override { return {}; }
    void ReqBlessingData() override { OnBlessingDataReady(); }
    bool DonateBlessing(const std::string&, int) override { return Did("give"); }
    bool ActivateBlessing(const std::string&) override { return Did("begin"); }
    bool RequestEssence(const std::string&) override { return Did("ask"); }
    bool Did(const char* what)
    {
        done = what;
        return true;
    }
    UIAllianceBlessingInfo one{.blessingId = "Shields", .requireDonateCount = 10, .activateCost = 20};
    Deadline wait;
    std::string done;
};
TEST_F(AllianceGameTest, ABlessingIsGatheredForBegunAndRunsOut)
{
    ASSERT_TRUE(EnterCity());
    const auto blessings = std::make_shared<Blessed>();
    GameUI::OpenDialog("AllianceBlessings", blessings);
    ASSERT_TRUE(Press("Blessing_Shields"));
    const auto tap = [&](int essences, double works, double wait) {
        blessings->done.clear();
        blessings->one.essencesCount = essences;
        blessings->one.blessingBuffKeepTime = works > 0 ? Deadline::After(works) : Deadline();
        blessings->wait = wait > 0 ? Deadline::After(wait) : Deadline();
        blessings->OnBlessingItemUpdate("Shields");
        Run(0.1);
        EXPECT_TRUE(Press("btnRequest"));
        return blessings->done;
    };
    EXPECT_EQ(tap(19, 0, 0), "ask");
    EXPECT_EQ(tap(19, 0, 90), "");
    EXPECT_EQ(tap(20, 0, 90), "begin");
    EXPECT_EQ(tap(20, 90, 0), "");
    Run(91);
    EXPECT_TRUE(Press("btnRequest"));
    EXPECT_EQ(blessings->done, "begin");
    blessings->one.requireDonateCount = 0; // it goes no higher
    blessings->OnBlessingItemUpdate("Shields");
    Run(0.1);
    blessings->done.clear();
    EXPECT_TRUE(Press("btnContribute"));
    EXPECT_EQ(blessings->done, "");
}

} // namespace
} // namespace kelmor
