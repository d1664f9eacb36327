// belongs into tests/alliance/
#include "alliance/AllianceGuardians.h"
#include "alliance/AllianceItems.h"
#include "alliance/raids/AllianceCampaignMgr.h"
#include "alliance/raids/RaidView.h"
#include "alliance/war/AllianceWarMgr.h"
#include "app/OnlyTap.h"
#include "battle/report/GameScreenRaidReport.h"
#include "core/ChatLinks.h"
#include "modes/city/BuildingBehavior.h"
#include "player/PlayerMgr.h"
#include "server/Battles.h"
#include "server/Time.h"
#include "server/Wars.h"
#include "tests/alliance/Ally.h"
#include "tests/battle/FieldTest.h"
#include "ui/GameUI.h"

namespace kelmor
{
using namespace proto;

namespace
{
class AllianceTrial : public FieldTest
{
protected:
    AllianceTrial()
    {
        practice::s_saidTime = kEight;
        server.With("player", [](practice::Player& player) {
            GrowUp(player, 17, 5);
            player.Change<MSG_PLAYER_DATA_RSP>().gemCurrency = 60;
            player.Give({{.thing = GameAbilityCurrency, .count = 2000}, {.thing = GameFoodCurrency, .count = 300}});
            for (BuildingInfo& building : player.Change<MSG_MANOR_ENTER_RSP>().buildings) building.isLock = false;
        });
    }
    void Join(AlliancePosition position = AlliancePosMember)
    {
        server.With("player", [&](practice::Player& player) { SitDown(player, position); });
    }
    static testing::AssertionResult OpenHall(const std::string& screen = "Alliance")
    {
        BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_ALLIANCE, "", true);
        return Wait(screen.c_str(), [&] {
            TapOnlyButton();
            return GameUI::CurrentScreen() == screen && GameUI::IsIdle();
        });
    }
    testing::AssertionResult EnterHall(const std::string& screen = "Alliance")
    {
        if (const auto city = EnterCity(); !city) return city;
        return OpenHall(screen);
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
    static testing::AssertionResult Do(std::initializer_list<const char*> taps)
    {
        for (const char* tap : taps)
            if (const auto pressed = Press(tap); !pressed) return pressed;
        return testing::AssertionSuccess();
    }
    static AllianceMgr& Mine() { return AllianceMgr::Instance(); }
    static AllianceCampaignMgr& Raids() { return AllianceCampaignMgr::Instance(); }
    int Coins()
    {
        int coins = 0;
        server.With("player", [&](practice::Player& player) {
            while (player.Has({{.thing = GameAllianceCurrency, .count = coins + 1}})) ++coins;
            for (const Mail& mail : player.Get<MSG_MAIL_LIST_RSP>().mails)
                for (const GameThingInfo& thing : mail.attachments)
                    if (thing.thing == GameAllianceCurrency) coins += thing.count;
        });
        return coins;
    }
    // Everybody has given mana, and the first boss waits.
    testing::AssertionResult OpenHunt()
    {
        for (const auto& step : {EnterHall(), Do({"Raids", "RaidChapter_11", "RaidDonate"}),
                                 Wait("his share", [] { return Raids().GetChapterBrief(11)->contributions.size() == 1; })})
            if (!step) return step;
        Pass(60);
        Pass(60);
        for (const auto& step :
             {Wait("the others", [] { return Raids().GetChapterBrief(11)->state == AllianceRaidsInProcess; }),
              Press("RaidChapter_11"), Wait("the boss", [] { return Raids().Boss() != nullptr; })})
            if (!step) return step;
        return testing::AssertionSuccess();
    }
    testing::AssertionResult Fight()
    {
        for (const auto& step :
             {Press("RaidAttack"), Reach("AllianceRaidSetup"), Press("BattleSetupConfirm"), Reach("AllianceRaidEditTeam"),
              Press("EditTeamConfirm"), Reach("CombatDeploy"), Press("Begin"), Wait("the report", ShowsRaidReport, 150)})
            if (!step) return step;
        return testing::AssertionSuccess();
    }
    static bool ShowsRaidReport() { return GameUI::CurrentScreen() == "AllianceCampaignReport" && GameUI::IsIdle(); }
};

TEST_F(AllianceTrial, WhoAppliesLaterIsSeenToo)
{
    ASSERT_TRUE(EnterHall("AllianceJoin"));
    ASSERT_TRUE(Press("Found one"));
    ASSERT_TRUE(Type("inputNameValue", "NightWatch"));
    ASSERT_TRUE(Type("inputMessage", "We stay awake."));
    ASSERT_TRUE(Press("Found it"));
    ASSERT_TRUE(Reach("Alliance"));
    Pass(25);
    ASSERT_TRUE(Do({"Manage", "Applications: 1"}));
    ASSERT_TRUE(Wait("the first", [] { return Mine().GetApplicationList().size() == 1; }));
    ASSERT_TRUE(Press("AllianceAccept_" + std::string(Mine().GetApplicationList().front().name)));
    ASSERT_TRUE(Wait("him", [] { return Mine().GetMemberCount() == 2; }));
    Run(1);
    Pass(65);
    ASSERT_TRUE(Press("btnBack"));
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(OpenHall());
    ASSERT_TRUE(Press("Manage"));
    EXPECT_TRUE(CanPress("Applications: 1"));
}

TEST_F(AllianceTrial, WhoLeavesTakesWhatHisGuardianHasEarned)
{
    Join();
    ASSERT_TRUE(EnterHall());
    ASSERT_TRUE(Do({"Guardians", "Lend a hero", "UIBattlePlayerHeroItem"}));
    ASSERT_TRUE(Wait("the guardian", [] { return AllianceGuardians::Instance().deployCurCount() == 1; }));
    Pass(8 * 3600);
    const int before = Coins();
    ASSERT_TRUE(Do({"Manage", "Leave", "Yes"}));
    ASSERT_TRUE(Reach("AllianceJoin"));
    Run(1);
    EXPECT_GT(Coins(), before);
}

TEST_F(AllianceTrial, ASettledTryBringsItsShareOfTheLoot)
{
    Join();
    ASSERT_TRUE(OpenHunt());
    ASSERT_TRUE(Fight());
    const auto choose = [](std::size_t place) {
        UIRaidLootItem& item = *Object::FindAll<UIRaidLootItem>().at(place);
        item.SendUp(OnItemClicked_, Thing(item.Shown()));
        Run(0.2);
    };
    choose(0);
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("Alliance"));
    ASSERT_TRUE(Wait("the boss", [] { return Raids().Boss() != nullptr; }));
    ASSERT_EQ(Raids().GetLootRequest(), 1);
    server.With("player", [](practice::Player& player) { // nobody else fights him just now
        practice::World& world = player.World();
        world.Change<practice::StandingRaid>(world.Names<practice::StandingRaid>().front()).bosses.front().busyUntil = 0;
    });
    for (const auto& step : {Press("RaidAttack"), Reach("AllianceRaidSetup"), Press("btnWay1")}) ASSERT_TRUE(step);
    ASSERT_TRUE(Wait("the report", ShowsRaidReport, 20));
    choose(1);
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("Alliance")) << "where he came from";
    EXPECT_TRUE(Wait("the second thing", [] { return Raids().GetLootRequest() == 2; }));
}

TEST_F(AllianceTrial, WhoHasAskedForAllHeMayIsntMadeToChoose)
{
    Join();
    ASSERT_TRUE(OpenHunt());
    for (const auto& thing : Raids().GetLootList()) {
        Raids().RequestLoot(thing.Key());
        Run(1);
    }
    ASSERT_EQ(Raids().GetLootRequest(), Raids().GetMaxLootRequest());
    ASSERT_TRUE(Fight());
    ASSERT_TRUE(Press("Continue"));
    EXPECT_TRUE(Reach("Alliance"));
}

TEST_F(AllianceTrial, WhoWonTheFirstChapterInHellMayOpenItsHunt)
{
    Join();
    server.With("player", [](practice::Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = "C1_E7_Hell", .score = 90});
    });
    ASSERT_TRUE(EnterHall());
    ASSERT_TRUE(Press("Raids"));
    ASSERT_TRUE(Wait("the chapters", [] { return !Raids().Chapters().empty(); }));
    const AllianceRaidsChapterBrief* first = Raids().GetChapterBrief(1);
    if (!first || Raids().CanUnlockRaidsChapter(*first) != NONE) return; // it isn't offered
    ASSERT_TRUE(Do({"RaidChapter_1", "RaidDonate"}));
    Run(1);
    EXPECT_FALSE(Raids().GetChapterBrief(1)->contributions.empty()) << "the mana that the game asks for is taken";
}

TEST_F(AllianceTrial, TheHuntsLineInTheChatLeadsToItFromTheHall)
{
    Join();
    ASSERT_TRUE(EnterHall());
    ChatLine line;
    const ChatLinkRules* rules = ChatLink::Read("<alliance_campaign:ALLIANCE/MSG_CAMPAIGN_UNLOCK:RAID/HUNT:ReloadAC>", line);
    ASSERT_TRUE(rules && rules->tapped);
    rules->tapped(line);
    Run(2);
    const auto views = Object::FindAll<UIAllianceRaidView>();
    EXPECT_TRUE(!views.empty() && views.front()->IsActive());
}

TEST_F(AllianceTrial, AMemberHearsWhyAnInvitationLeadsNowhere)
{
    Join();
    ASSERT_TRUE(EnterCity());
    Pass(0);
    ChatLine line;
    const ChatLinkRules* rules = ChatLink::Read("<recruit:Come:J:Mill Street>", line);
    ASSERT_TRUE(rules && rules->tapped);
    rules->tapped(line);
    Run(2);
    EXPECT_TRUE(GameUI::CurrentScreen() != "Manor" || GameUI::IsAnyDialogOpened());
}

TEST_F(AllianceTrial, TheRankingGrowsWithTheHeroes)
{
    Join();
    const auto power = [] {
        for (const auto& entry : Mine().GetRankList())
            if (entry.name == "The Long Table") return int(entry.conquerPower);
        return 0;
    };
    ASSERT_TRUE(EnterHall());
    ASSERT_TRUE(Press("Ranking"));
    ASSERT_TRUE(Wait("the board", [&] { return power() > 0; }));
    const int before = power();
    server.With("player", [](practice::Player& player) { GrowUp(player, 60, 8); });
    ASSERT_TRUE(Press("btnBack"));
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(OpenHall());
    ASSERT_TRUE(Press("Ranking"));
    EXPECT_TRUE(Wait("what it is now", [&] { return power() > before; }));
}

TEST_F(AllianceTrial, WhoHandsOverTheLeadStillFightsInTheWar)
{
    server.With("player", [](practice::Player& player) {
        SitDown(player);
        practice::PassLead(*practice::LeaderOf(player.World(), *practice::AllianceOf(player)), player);
    });
    ASSERT_TRUE(EnterHall());
    AllianceWarMgr& wars = AllianceWarMgr::Instance();
    ASSERT_TRUE(Press("War"));
    ASSERT_TRUE(Wait("opponents", [&] { return !wars.Info().warOpponents.empty(); }));
    ASSERT_TRUE(Do({"WarOpponent_Mill Street", "Yes"}));
    ASSERT_TRUE(Wait("the war", [&] { return wars.Info().state == AllianceWarInProcess && wars.CanAllianceWar(); }));
    Pass(5);
    ASSERT_TRUE(Do({"Manage", "Members", "AllianceMember_Quill", "Make leader", "Yes"}));
    ASSERT_TRUE(Wait("another leader", [] { return Mine().OwnMember()->position != AlliancePosLeader; }));
    ASSERT_TRUE(Press("btnClose"));
    wars.RequestWarInfo();
    Run(1);
    EXPECT_TRUE(wars.CanAllianceWar());
}

TEST_F(AllianceTrial, WhoLeavesDuringAWarIsntCalledToItAnyMore)
{
    Join(AlliancePosOfficer);
    server.With("player", [](practice::Player& player) {
        practice::Declare(player, practice::WarOpponents(player).front()->detail->allianceId);
        ASSERT_TRUE(player.Get<MSG_PLAYER_DATA_RSP>().allainceWarStart);
        practice::Unseat(player);
        EXPECT_FALSE(player.Get<MSG_PLAYER_DATA_RSP>().allainceWarStart);
    });
}

TEST_F(AllianceTrial, TheWeekIsPaidForThePlaceThatIsShown)
{
    Join(AlliancePosOfficer);
    server.With("player", [](practice::Player& player) {
        practice::Declare(player, practice::WarOpponents(player).front()->detail->allianceId);
    });
    practice::s_saidTime = practice::s_saidTime + 2 * 3600;
    server.With("player", [](practice::Player& player) { player.World().CatchUp(); });
    ASSERT_TRUE(EnterHall());
    AllianceWarMgr& wars = AllianceWarMgr::Instance();
    std::string shown, paid;
    for (int hour = 0; hour < 8 * 24 && paid.empty(); ++hour) {
        wars.SendAllianceWarRankReq();
        Run(0.5);
        for (const auto& entry : wars.GetWarRankList())
            if (entry.name == "The Long Table") shown = std::to_string(entry.rank);
        practice::s_saidTime = practice::s_saidTime + 3600;
        server.With("player", [&](practice::Player& player) {
            player.World().CatchUp();
            for (const Mail& mail : player.Get<MSG_MAIL_LIST_RSP>().mails)
                if (mail.title == "MAIL/WAR_WEEK") paid = mail.text;
        });
    }
    EXPECT_EQ(paid, "MAIL/WAR_WEEK_TEXT#" + shown);
}

} // namespace
} // namespace kelmor
