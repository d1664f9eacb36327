#include "alliance/raids/AllianceCampaignMgr.h"
#include "alliance/raids/RaidView.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/flow/CreateArmy.h"
#include "battle/report/GameScreenRaidReport.h"
#include "modes/city/BuildingBehavior.h"
#include "player/PlayerMgr.h"
#include "server/Battles.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "tests/alliance/Ally.h"
#include "tests/battle/FieldTest.h"
#include "ui/GameUI.h"

#include <gtest/gtest.h>

namespace kelmor
{
using namespace proto;

namespace
{
TEST(RaidRulesTest, NobodyGivesMoreThanHeMay)
{
    const RaidGift rule{.whole = 3600, .step = 100, .most = 1200};
    EXPECT_EQ(rule.Left(0, 0, 5000), 1200);
    EXPECT_EQ(rule.Left(1000, 1000, 5000), 200);
    EXPECT_EQ(rule.Left(0, 3550, 5000), 50) << "the rest, although it is less than a step";
    EXPECT_EQ(rule.Left(0, 3000, 5000), 600);
    EXPECT_EQ(rule.Left(1300, 1300, 5000), 0) << "never below 0";
    EXPECT_EQ(rule.Left(0, 0, 250), 200);
    EXPECT_EQ(rule.Left(1150, 1150, 60), 0) << "less mana than a step";
    EXPECT_EQ(RaidGift().Left(0, 0, 100), 0) << "without a row";
}

class RaidTest : public FieldTest
{
protected:
    RaidTest()
    {
        practice::s_saidTime = kEight;
        server.With("player", [](practice::Player& player) {
            GrowUp(player, 17, 5);
            player.Give({{.thing = GameAbilityCurrency, .count = 2000}, {.thing = GameFoodCurrency, .count = 100}});
            SitDown(player);
        });
    }

    static void Pass(int seconds)
    {
        practice::s_saidTime = practice::s_saidTime + seconds;
        FetchPushes();
        Run(0.3);
    }
    static bool ShowsReport() { return GameUI::CurrentScreen() == "AllianceCampaignReport" && GameUI::IsIdle(); }
    testing::AssertionResult Fight()
    {
        if (const auto done = TakeSteps({{"RaidAttack", "AllianceRaidSetup"},
                                         {"BattleSetupConfirm", "AllianceRaidEditTeam"},
                                         {"EditTeamConfirm", "CombatDeploy"},
                                         {"Begin"}});
            !done)
            return done;
        return Wait("the report", &ShowsReport, 150);
    }
    static AllianceCampaignMgr& Raids() { return AllianceCampaignMgr::Instance(); }
    static int Wounds(const std::string& boss)
    {
        int wounds = 0;
        if (const AllianceRaidsRecord* record = Raids().GetRaidsRecord(boss))
            for (const AllianceRaidsHero& hero : record->heroes) wounds += hero.casualty;
        return wounds;
    }
    static int Damage(const std::string& boss)
    {
        int damage = 0;
        if (const AllianceRaidsRecord* record = Raids().GetRaidsRecord(boss))
            for (const AllianceRaidsTry& tries : record->tries) damage += tries.totalDamage;
        return damage;
    }
};

// The boss would take back the last member's damage with each try.
TEST_F(RaidTest, NoBossHealsWhenAFightBegins)
{
    ASSERT_TRUE(EnterCity());
    const practice::ServerSheet<ResAllianceCampaignInfo> hunts{"AllianceCampaign", &DescribeRaid};
    int bosses = 0;
    for (const ResAllianceCampaignInfo& hunt : hunts)
        for (BattleHero& enemy : practice::EnemiesOf(hunt.EncounterId(), CampaignDifficultyNormal)) {
            if (!enemy.isBoss) continue;
            enemy.heroId = ++bosses;
            Army* boss = CreateArmy(PlanOf(enemy, TEAM_ENEMY, ""));
            ASSERT_TRUE(boss) << hunt.name;
            boss->FirePassiveAbilities();
            Run(0.5);
            EXPECT_EQ(boss->ICO_Stats.GetStatValue(ABS_MaxHp), boss->ICO_Stats.GetStatValueNoBuffs(ABS_MaxHp)) << hunt.name;
            CombatObjMgr::Clear();
        }
    EXPECT_GE(bosses, 7);
}

// A link in the chat leads there, also from the hall itself.
TEST_F(RaidTest, WhoHasWonAChapterInHellCanOpenItsHunt)
{
    server.With("player", [](practice::Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = "C1_E7_Hell", .score = 90});
    });
    ASSERT_TRUE(EnterCity());
    BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_ALLIANCE, "", true);
    ASSERT_TRUE(Reach("Alliance"));
    Raids().EnterAllianceCampaignView();
    ASSERT_TRUE(Press("RaidChapter_1"));
    ASSERT_TRUE(Press("btnMore"));
    ASSERT_TRUE(Press("btnUp"));
    ASSERT_TRUE(Press("RaidChapter_1"));
    PressKey(Key::Back); // leads to the chapters, too
    ASSERT_TRUE(Press("RaidChapter_1"));
    const UIStepper& gift = *Object::FindAll<UIAllianceRaidView>().front()->contribute;
    EXPECT_EQ(gift.Value(), gift.least) << "each visit begins with the lowest amount";
    ASSERT_TRUE(Press("btnMore"));
    const int chosen = gift.Value();
    Player::OnPlayerDataChanged(Me()); // food has grown
    Run(0.2);
    ASSERT_TRUE(Press("RaidDonate"));
    ASSERT_TRUE(Wait("the gift", [] { return Raids().GetChapterBrief(1)->contributions.size() == 1; }));
    EXPECT_EQ(Raids().GetChapterBrief(1)->contributions.front().contribution, chosen);
    Pass(60);
    Pass(60);
    ASSERT_TRUE(Press("RaidChapter_1"));
    ASSERT_TRUE(Wait("the boss", [] { return Raids().Boss() && Raids().Boss()->name == "Meadows_Miller"; }));

    // A server that closes a hunt a little late isn't asked again and again.
    MsgAllianceRaidsChapterDetailRsp late{.chapter = *Raids().Chapter()};
    late.chapter.Make().endTime = KUtility::NowMilliSec() - 1000;
    const auto asks = [&] {
        const int asked = server.Count(MSG_ALLIANCE_RAIDS_BRIEF_REQ);
        Raids().HandleDetail(late);
        Run(2);
        return server.Count(MSG_ALLIANCE_RAIDS_BRIEF_REQ) > asked;
    };
    EXPECT_FALSE(asks() && asks() && asks()) << "once or twice, late news in the chat can be the reason";

    // After a hunt that was lost by time, the next gifts count at once.
    server.With("player", [](practice::Player& player) {
        player.World().Change<practice::StandingRaid>(player.World().Names<practice::StandingRaid>().front()).end = 1;
    });
    Raids().ReqGetRaidData();
    ASSERT_TRUE(Wait("the end", [] { return Raids().GetChapterBrief(1)->state == AllianceRaidsFailed; }));
    EXPECT_GT(Raids().MayGive(*Raids().GetChapterBrief(1)), 0);
    ASSERT_TRUE(Press("RaidDonate"));
    EXPECT_TRUE(Wait("the gift", [] { return Raids().GetChapterBrief(1)->contributions.size() == 1; }));
}

TEST_F(RaidTest, ManaOpensAChapterAndEachFightLeavesAWound)
{
    ASSERT_TRUE(EnterCity());
    BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_ALLIANCE, "", true);
    ASSERT_TRUE(Reach("Alliance"));
    Raids().HandleBrief({.chapters = {{.chapter = 1, .state = AllianceRaidsInProcess}}});
    Raids().RaidView(1);
    Run(0.5);
    EXPECT_FALSE(GameUI::IsDialogOpened("StoreRefreshConfirmation")) << "no fee for a hunt where the player may not go";
    ASSERT_TRUE(Press("Hunts"));
    ASSERT_TRUE(Wait("the chapters", [] { return Raids().Chapters().size() == 3; }));
    ASSERT_TRUE(Press("RaidChapter_11"));
    const int mana = Price{GameAbilityCurrency, 0}.Held();
    UIStepper& gift = *Object::FindAll<UIAllianceRaidView>().front()->contribute;
    server.Next({.on = "MSG_ALLIANCE_RAIDS_CHAPTER_RESET_REQ", .times = 2, .delay = 1});
    for (const int amount : {500, 700}) {
        gift.Set(amount);
        ASSERT_TRUE(Press("RaidDonate"));
    }
    ASSERT_TRUE(Press("RaidDonate")); // a tap too many
    EXPECT_TRUE(Wait("both gifts", [&] { return Price{GameAbilityCurrency, 0}.Held() == mana - 1200; }));
    Run(1);
    EXPECT_FALSE(GameUI::IsAnyDialogOpened());
    EXPECT_EQ(Raids().GetChapterBrief(11)->contributions.size(), 1u);
    Pass(60);
    Pass(60);
    ASSERT_TRUE(Wait("the others", [] { return Raids().GetChapterBrief(11)->state == AllianceRaidsInProcess; }));
    ASSERT_TRUE(Press("RaidChapter_11"));
    ASSERT_TRUE(Wait("the boss", [] { return Raids().Boss(); }));
    EXPECT_EQ(Raids().Boss()->name, "Hunt_Rask");
    EXPECT_EQ(Raids().GetMaxLootRequest(), 3) << "he has given most";

    // A retreat before the first blow: the player can't settle further tries, because they would do no damage.
    ASSERT_TRUE(TakeSteps({{"RaidAttack", "AllianceRaidSetup"},
                           {"BattleSetupConfirm", "AllianceRaidEditTeam"},
                           {"EditTeamConfirm", "CombatDeploy"},
                           {"Begin"}}));
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }));
    CombatMgr::Instance().Retreat();
    ASSERT_TRUE(Wait("the report", &ShowsReport));
    EXPECT_EQ(CombatMgr::Instance().Result().allianceCampaignResult->damageDealt, 0);
    ASSERT_TRUE(Press("Continue")); // nothing is offered
    ASSERT_TRUE(Reach("Alliance"));
    ASSERT_TRUE(Wait("the same chapter", [] { return Raids().Boss() != nullptr; }));
    EXPECT_FALSE(Raids().CanRaid());

    ASSERT_TRUE(Fight());
    const AllianceCampaignResult result = *CombatMgr::Instance().Result().allianceCampaignResult;
    EXPECT_GT(result.damageDealt, 0);
    EXPECT_GT(result.progress, 500) << "a sixth, or so";
    EXPECT_LT(result.progress, 3500);

    ASSERT_TRUE(Press("Continue")); // an item must be chosen first
    EXPECT_EQ(GameUI::CurrentScreen(), "AllianceCampaignReport");
    const auto choose = [](std::size_t place) {
        UIRaidLootItem& item = *Object::FindAll<UIRaidLootItem>().at(place);
        item.SendUp(OnItemClicked_, Thing(item.Shown()));
        Run(0.2);
    };
    choose(1);
    server.Next({.on = "MSG_ALLIANCE_RAIDS_LOOT_REQUEST_REQ", .delay = 1});
    for (int tap = 0; tap < 2; ++tap) ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Wait("the place in the queue", [] { return GameUI::IsDialogOpened("Message"); }));
    ASSERT_TRUE(Reach("Alliance"));
    ASSERT_TRUE(Wait("the same chapter", [] { return Raids().Boss() != nullptr; }));
    EXPECT_EQ(Raids().GetLootRequest(), 1);
    EXPECT_EQ(Wounds("Hunt_Rask"), result.damageDealt);
    EXPECT_EQ(Raids().FoodCost(false), 30) << "the third try";
    EXPECT_TRUE(Raids().CanRaid());

    // Settled without a fight: the report asks for a thing all the same, and leads back here.
    ASSERT_TRUE(TakeSteps({{"RaidAttack", "AllianceRaidSetup"}, {"btnWay1"}}));
    ASSERT_TRUE(Wait("the report", &ShowsReport));
    choose(2);
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("Alliance"));
    ASSERT_TRUE(Wait("the second thing", [] { return Raids().GetLootRequest() == 2; }));

    for (int minute = 0; minute < 5; ++minute) Pass(60);
    practice::s_saidTime += 60;
    Run(31); // the page asks by itself
    EXPECT_EQ(Raids().GetRaidsRecord("Hunt_Rask")->tries.size(), 3u) << "two others have fought";
    EXPECT_EQ(Wounds("Hunt_Rask"), Damage("Hunt_Rask"));

    // The queue for the loot is shown; it is sorted by damage, not by time.
    UIAllianceRaidView::Loot();
    ASSERT_TRUE(Press("RaidLootQueue"));
    ASSERT_TRUE(Wait("who waits", [] { return GameUI::IsDialogOpened("AllianceRaidsLootRequestDetail"); }));
    EXPECT_EQ(Object::Find("dialog_raidqueue")->Get<UIAllianceRaidRequestQueuePopPanel>()->priorityValue->GetText(),
              "You are number 1");
    ASSERT_TRUE(Press("btnClose"));
    ASSERT_TRUE(Press("btnClose"));

    // The boss has only a few hit points left.
    server.With("player", [&](practice::Player& player) {
        practice::StandingRaid& raid =
            player.World().Change<practice::StandingRaid>(player.World().Names<practice::StandingRaid>().front());
        for (CombatHeroState& one : raid.bosses.front().wounds) one.casualty = one.maxHp - 50;
        raid.bosses.front().busyUntil = 0;
    });
    ASSERT_TRUE(Fight());
    EXPECT_EQ(CombatMgr::Instance().Result().allianceCampaignResult->progress, 10000);
    choose(0);
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("Alliance"));
    ASSERT_TRUE(Wait("who comes next", [] { return Raids().Boss() && Raids().Boss()->name == "Hunt_Oak"; }));
    Pass(120);
    server.With("player", [](practice::Player& player) {
        int letters = 0;
        for (const Mail& mail : player.Get<MSG_MAIL_LIST_RSP>().mails) letters += mail.title == "MAIL/RAID_LOOT";
        EXPECT_EQ(letters, 3) << "no member stands before the player in the first chapter";
    });

    AllianceRaidsChapter chapter = *Raids().Chapter();
    for (AllianceRaidsRecord& record : chapter.records) record.drops.resize(1);
    Raids().HandleDetail({.chapter = chapter});
    EXPECT_EQ(Raids().GetLootList().size(), 3u) << "also what isn't in stock";

    // A report asks for nothing more once the player waits for as much as possible.
    for (const UIRaidRequestLootInfo& thing : Raids().GetLootList()) {
        Raids().RequestLoot(thing.Key());
        Run(1);
    }
    ASSERT_EQ(Raids().GetLootRequest(), Raids().GetMaxLootRequest());
    ASSERT_TRUE(Fight());
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("Alliance"));

    // The others alone are too slow, and the hour is over before the player's next fight begins.
    ASSERT_TRUE(TakeSteps({{"RaidAttack", "AllianceRaidSetup"},
                           {"BattleSetupConfirm", "AllianceRaidEditTeam"},
                           {"EditTeamConfirm", "CombatDeploy"}}));
    const int food = Me().GetResource(ResFoodCurrency);
    Pass(3600);
    ASSERT_TRUE(Reach("Alliance"));
    EXPECT_GE(Me().GetResource(ResFoodCurrency), food);
    ASSERT_TRUE(Wait("the end", [] {
        const AllianceRaidsChapterBrief* chapter = Raids().GetChapterBrief(11);
        return chapter && chapter->state == AllianceRaidsFailed && chapter->contributions.empty();
    }));
    EXPECT_FALSE(Raids().Chapter());
}

} // namespace
} // namespace kelmor
