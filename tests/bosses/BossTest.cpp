#include "battle/Battle.h"
#include "battle/team/GameScreenEditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "core/Nodes.h"
#include "engine/ui/UIPainter.h"
#include "engine/ui/UITouch.h"
#include "modes/bosses/GameScreenTenHeroSelect.h"
#include "modes/bosses/TimedBoss.h"
#include "player/PlayerMgr.h"
#include "server/Alliances.h"
#include "server/Handler.h"
#include "server/Time.h"
#include "support/TestVoice.h"
#include "tests/battle/FieldTest.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"

#include <gmock/gmock.h>

// The three kinds of timed bosses, played by taps.
namespace kelmor
{
using namespace proto;

namespace
{
constexpr std::time_t kEight = 1'766'563'200; // in the morning of a day B
constexpr int kHour = 3600;

class BossTest : public FieldTest
{
protected:
    BossTest()
    {
        practice::s_saidTime = kEight + 100;
        server.With("player", [](practice::Player& player) {
            auto& data = player.Change<MSG_PLAYER_DATA_RSP>();
            data.name = "Ansa";
            data.level = 10;
            data.campaignHistory.push_back({.name = "C1_E1_Elite", .score = 60});
            data.resources.resize(std::max<std::size_t>(data.resources.size(), ResEnd));
            data.resources[ResFoodCurrency] = 100;
            for (int hero = 1; hero <= 11; ++hero)
                if (const auto id = fmt::format("HC{:03}", hero);
                    std::ranges::none_of(data.heroInfo, [&](const MsgHeroInfo& one) { return one.heroInfo->id == id; }))
                    player.Give({{.thing = GameHero, .count = 1, .key = id}});
        });
    }

    // From the start of the game to the world boss's page, with its health.
    testing::AssertionResult OpenPage()
    {
        const TimedBoss& boss = WorldBossMgr::Instance();
        if (const auto done = EnterCity(); !done) return done;
        if (const auto done = Wait("the boss", [&] { return boss.Who() != nullptr; }); !done) return done;
        if (const auto done = TakeSteps({{"WorldBoss", "WorldBossCampaignSetup"}}); !done) return done;
        return Wait("its health", [&] { return boss.Health().has_value(); });
    }

    void Pass(int seconds)
    {
        practice::s_saidTime = practice::s_saidTime + seconds;
        FetchPushes();
        Run(2);
    }
};

TEST_F(BossTest, TwoTriesAgainstTheGlassGiant)
{
    ASSERT_TRUE(EnterCity());
    TimedBoss& boss = WorldBossMgr::Instance();
    ASSERT_TRUE(Wait("the boss", [&] { return boss.Who() != nullptr; }));
    EXPECT_NEAR(boss.Until().Remaining(), 1700, 30);
    EXPECT_TRUE(Wait("its mark", [] { return Notices::Has("WorldBoss"); }));
    ASSERT_TRUE(Press("WorldBoss"));
    ASSERT_TRUE(Reach("WorldBossCampaignSetup"));

    const auto heldFood = [this] { // on the server, whose clock stands still
        int food = 0;
        server.With("player",
                    [&](practice::Player& me) { food = me.Get<MSG_PLAYER_DATA_RSP>().resources.at(ResFoodCurrency); });
        return food;
    };
    std::string first;
    for (const int cost : {6, 8}) {
        Run(1);
        EXPECT_EQ(boss.FoodCost(), cost);
        const int food = heldFood();
        ASSERT_TRUE(Press("Choose your team"));
        ASSERT_TRUE(Reach("WorldBossCampaignEditTeam"));
        Run(1);
        BattleEditTeamBasicSnapshot* team = Object::FindAll<GameScreenBasicEditTeam>().front()->GetProvider();
        ASSERT_TRUE(team);
        for (const std::string& id : team->HeroIdList()) team->HeroSelected(id); // out again
        for (const UIBattlePlayerHeroInfo& hero : team->GetReserveHeros()) {
            if (hero.id == first) EXPECT_EQ(hero.status, HeroItemStatus::Invalid);
            if (team->GetSeletedCount() == 0) team->HeroSelected(hero.id);
        }
        EXPECT_NE(team->HeroIdList().front(), first);
        first = team->HeroIdList().front();
        ASSERT_TRUE(Press("EditTeamConfirm"));
        ASSERT_TRUE(Reach("CombatDeploy"));
        ASSERT_TRUE(Press("Begin"));
        ASSERT_TRUE(
            Wait("the report", [] { return GameUI::CurrentScreen() == "WorldBossCampaignReport" && GameUI::IsIdle(); }, 130));
        EXPECT_EQ(heldFood(), food - cost);
        EXPECT_FALSE(boss.MayFight(UnitKind::Hero, first)) << "known before the next page has asked the server";
        const auto& result = CombatMgr::Instance().Result().worldBossCampaignResult;
        EXPECT_GT(result->damageDealt, 0);
        ASSERT_FALSE(result->lootDrops.empty());
        ASSERT_TRUE(Press("UIRaidLootItem"));
        ASSERT_TRUE(Press("ReportConfirm"));
        ASSERT_TRUE(Reach("WorldBossCampaignSetup"));
    }
    EXPECT_FALSE(Notices::Has("WorldBoss")) << "it has been tried";
    ASSERT_TRUE(Press("Ranking"));
    ASSERT_TRUE(Reach("WorldBossRanking"));
    Run(1);
    EXPECT_GT(boss.Own(false).place, 0);
    EXPECT_NE(boss.Own(true).battleId, 0);
    EXPECT_EQ(boss.Own(false).battleId, 0);

    ASSERT_TRUE(Press("Best try")); // which can be watched, and leads back
    Run(1);
    ASSERT_TRUE(Press("replayBtn"));
    ASSERT_TRUE(Wait("the replay", [] { return GameUI::CurrentScreen() == "CombatNew" && Battle::Current().isReplay; }));
    CombatMgr::Instance().Retreat();
    ASSERT_TRUE(Reach("WorldBossRanking"));
    ASSERT_TRUE(Press("PowerRankClose"));
    ASSERT_TRUE(Reach("WorldBossCampaignSetup"));

    Pass(1800); // its time is up, whatever the player looks at
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_FALSE(Entrances::Of("WorldBoss").IsOn());
    server.With("player", [](practice::Player& player) {
        const auto& letters = player.Get<MSG_MAIL_LIST_RSP>().mails;
        EXPECT_EQ(std::ranges::count(letters, std::string("MAIL/WORLD_BOSS"), &Mail::title), 1);
    });
    Pass(5500);
    ASSERT_TRUE(Wait("the other one", [&] { return boss.Who() != nullptr; }));
    EXPECT_EQ(boss.FoodCost(), 6);
}

TEST_F(BossTest, TheCityNeverFlashesUpBetweenItsPages)
{
    ASSERT_TRUE(OpenPage());
    ASSERT_TRUE(Press("Choose your team"));
    ASSERT_TRUE(Reach("WorldBossCampaignEditTeam"));
    Run(1);
    PressKey(Key::Back);
    for (int i = 0; i < 20; ++i, Frame()) EXPECT_TRUE(UIPainter::HidesWorld()) << "frame " << i;
    EXPECT_EQ(GameUI::CurrentScreen(), "WorldBossCampaignSetup");
}

// Begun in its 25th minute, over in its 31st.
TEST_F(BossTest, AFightThatOutlastsTheBossIsPaid)
{
    practice::s_saidTime = kEight + 1500;
    ASSERT_TRUE(EnterCity());
    TimedBoss& boss = WorldBossMgr::Instance();
    ASSERT_TRUE(Wait("the boss", [&] { return boss.Who() != nullptr; }));
    ASSERT_TRUE(Press("WorldBoss"));
    for (const char* tap : {"BattleSetupConfirm", "EditTeamConfirm", "Begin"}) {
        ASSERT_TRUE(Wait(tap, [&] { return CanPress(tap); }, 60));
        ASSERT_TRUE(Press(tap));
    }
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }, 60));
    Run(20);
    Pass(360);
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "WorldBossCampaignReport"; }, 130));
    const auto& result = CombatMgr::Instance().Result().worldBossCampaignResult;
    EXPECT_GT(result->damageDealt, 0);
    EXPECT_GT(result->damageReward->count, 0);
    EXPECT_FALSE(result->lootDrops.empty());
    server.With("player", [](practice::Player& player) {
        const auto& letters = player.Get<MSG_MAIL_LIST_RSP>().mails;
        EXPECT_EQ(std::ranges::count(letters, std::string("MAIL/WORLD_BOSS"), &Mail::title), 1)
            << "the others had theirs before";
    });
}

TEST_F(BossTest, ItsFallLeadsOutOfTheDeployment)
{
    ASSERT_TRUE(OpenPage());
    TimedBoss& boss = WorldBossMgr::Instance();
    const float health = *boss.Health();
    practice::s_saidTime += 300;
    Run(31);
    EXPECT_LT(*boss.Health(), health) << "others fight it while the player looks";
    for (const char* tap : {"BattleSetupConfirm", "EditTeamConfirm"}) {
        ASSERT_TRUE(Wait(tap, [&] { return CanPress(tap); }, 60));
        ASSERT_TRUE(Press(tap));
    }
    ASSERT_TRUE(Reach("CombatDeploy"));
    const int food = Me().GetResource(ResFoodCurrency);
    const TestVoice voice;
    boss.Hear({.values = {std::string(boss.Who()->campaignId), "", "success", std::to_string(kEight)}});
    ASSERT_TRUE(Reach("Manor")) << "there is nothing left to fight";
    EXPECT_THAT(voice.toasts, testing::Each("WORLDBOSS/MESSAGE_SUCCESS"));
    EXPECT_FALSE(voice.toasts.empty());
    EXPECT_GE(Me().GetResource(ResFoodCurrency), food);
}

// Allies may still lend a hero. Which ones is only known on the team's page.
TEST_F(BossTest, OnlyAMemberOfAnAllianceGoesOnWithoutAnUntiredHero)
{
    ASSERT_TRUE(OpenPage());
    TimedBoss& boss = WorldBossMgr::Instance();
    Battle last;
    for (const HeroMgr::Entry& hero : Me().Get<HeroMgr>().ReadyHeroes()) last.playerHeroes.push_back({.memHero = hero->info});
    boss.AddTry(last);
    const TestVoice voice;
    ASSERT_TRUE(Press("Choose your team"));
    Run(1);
    EXPECT_THAT(voice.toasts, testing::ElementsAre("TENHERO/ALL_HERO_USED"));
    EXPECT_EQ(GameUI::CurrentScreen(), "WorldBossCampaignSetup");
    Me().allianceId = 7;
    ASSERT_TRUE(Press("Choose your team"));
    EXPECT_TRUE(Reach("WorldBossCampaignEditTeam"));
}

// In an odd hour of a day C.
TEST_F(BossTest, TenHeroesGoAtOnceEachWithHisOwnSoldiers)
{
    practice::s_saidTime = kEight + 25 * kHour + 100;
    server.With("player", [](practice::Player& player) { // the team of the last campaign fight leads other soldiers
        player.Give({{.thing = GameTroop, .count = 1, .key = "Pikemen"}});
        auto& data = player.Change<MSG_PLAYER_DATA_RSP>();
        data.battleTeam.push_back(
            {.heroes = {{.heroId = "HC001", .troopId = data.troops.back().index.Get()}}, .type = BattleTeam_Campaign});
    });
    ASSERT_TRUE(EnterCity());
    TimedBoss& boss = TenHeroMgr::Instance();
    ASSERT_TRUE(Wait("the boss", [&] { return boss.Who() != nullptr; }));
    EXPECT_FALSE(WorldBossMgr::Instance().Who());
    ASSERT_TRUE(Press("TenHeroBoss"));
    ASSERT_TRUE(Reach("TenHeroBossCampaignSetup"));
    Run(1);
    ASSERT_TRUE(Press("Choose your team"));
    ASSERT_TRUE(Reach("TenHeroEditTeam"));
    Run(1);
    const std::string first = TenHeroes::Instance().Focused();
    for (const auto& [way, isFirst] : {std::pair{-300.0f, false}, {300.0f, true}}) { // a swipe selects the neighbour, once
        Object& panel = *Object::Find("dragSelectPanel");
        panel.Tell(OnPress_, true);
        for (int i = 0; i < 3; ++i) panel.Tell(OnDrag_, Vec2(way, 0));
        panel.Tell(OnPress_, false);
        EXPECT_EQ(TenHeroes::Instance().Focused() == first, isFirst);
    }
    const auto strip = Object::FindAll<UISelectItemListView>().front();
    for (const int count : {1, 0}) {
        strip->Cell(0)->GetObject().SetName("portrait");
        ASSERT_TRUE(Press("portrait"));
        EXPECT_EQ(TenHeroes::Instance().Count(), count) << "a tap on the shown hero takes it along or leaves it behind";
    }
    ASSERT_TRUE(Drag("portrait", {-50, 0})); // not a tap, and not far enough for the next hero
    EXPECT_EQ(TenHeroes::Instance().Count(), 0);
    ASSERT_TRUE(Press("HeroFill"));
    const int chosen = TenHeroes::Instance().Count();
    ASSERT_TRUE(TakeSteps({{"buttonReturn", "TenHeroBossCampaignSetup"}, {"Choose your team", "TenHeroEditTeam"}}));
    EXPECT_EQ(TenHeroes::Instance().Count(), chosen) << "they wait while the player looks at the boss";
    const std::size_t owned = Me().Get<HeroMgr>().ReadyHeroes().size();
    ASSERT_TRUE(Press("HeroesGo"));
    if (owned < 10) ASSERT_TRUE(Press("Yes"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    EXPECT_EQ(Battle::Current().playerHeroes.size(), std::min<std::size_t>(owned, 10));
    for (const BattleHero& hero : Battle::Current().playerHeroes) EXPECT_EQ(hero.memHero->troopId, 0) << "none has his own";
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(
        Wait("the report", [] { return GameUI::CurrentScreen() == "WorldBossCampaignReport" && GameUI::IsIdle(); }, 130));
    EXPECT_GT(CombatMgr::Instance().Result().tenHeroCampaignResult->damageDealt, 0);
    ASSERT_TRUE(Press("UIRaidLootItem"));
    ASSERT_TRUE(Press("ReportConfirm"));
    ASSERT_TRUE(Reach("TenHeroBossCampaignSetup"));
    Run(1);
    if (owned > 10) return;
    ASSERT_TRUE(Press("Choose your team"));
    Run(1);
    EXPECT_EQ(GameUI::CurrentScreen(), "TenHeroBossCampaignSetup") << "nobody is left";
}

// In an odd hour of a day A.
TEST_F(BossTest, OnlyMembersHuntTheirAlliancesBoss)
{
    practice::s_saidTime = kEight + 49 * kHour + 60; // the boss of an alliance without players comes with the first of them
    server.With("player", [](practice::Player& player) {
        const std::int64_t alliance = practice::AlliancesAround(player).front()->detail->allianceId;
        practice::Seat(practice::ChangeAlliance(player.World(), alliance), player, AlliancePosMember);
    });
    practice::s_saidTime = kEight + 49 * kHour + 100;
    ASSERT_TRUE(EnterCity());
    TimedBoss& boss = AllianceMiniBossMgr::Instance();
    ASSERT_TRUE(Wait("the boss", [&] { return boss.Who() != nullptr; }));
    const practice::AnyHandler tell = *practice::FindHandler(MSG_ALLIANCE_MINI_BOSS_SETUP_REQ);
    practice::ReplaceHandler(MSG_ALLIANCE_MINI_BOSS_SETUP_REQ,
                             [](practice::Player& player, MessageBody&) { player.Refuse(ALLIANCE_NOT_MEMBER); });
    Run(2); // its notice opens
    ASSERT_TRUE(Press("AllianceMiniBoss"));
    ASSERT_TRUE(Wait("the refusal", [&] { return server.Count(MSG_ALLIANCE_MINI_BOSS_SETUP_REQ) > 0; }));
    practice::ReplaceHandler(MSG_ALLIANCE_MINI_BOSS_SETUP_REQ, tell);
    Run(1);
    ASSERT_TRUE(Reach("Manor")) << "a refused set-up closes itself";
    boss.Ask();
    ASSERT_TRUE(Wait("the boss", [&] { return boss.Who() != nullptr; }));
    ASSERT_TRUE(Press("AllianceMiniBoss"));
    ASSERT_TRUE(Reach("AllianceMiniCampaignSetup"));
    Run(1);
    for (const char* tap : {"Choose your team", "EditTeamConfirm", "Begin"}) {
        ASSERT_TRUE(Wait(tap, [&] { return CanPress(tap); }, 60));
        ASSERT_TRUE(Press(tap));
    }
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }, 60));
    Run(5);
    const std::string start = std::to_string(kEight + 49 * kHour), whose = std::to_string(Me().allianceId);
    boss.Hear({.values = {"Frost", whose, "timeout", start}}); // the fight ends with the boss
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "AllianceMiniCampaignReport"; }, 60));
    EXPECT_EQ(CombatMgr::Instance().Result().result, CombatResult_Retreat);
    boss.Ask();
    ASSERT_TRUE(Wait("the server's word", [&] { return boss.Who() != nullptr; }));
    const auto move = [](std::size_t to) {
        return [to](practice::Player& player) {
            practice::Unseat(player);
            const auto around = practice::AlliancesAround(player);
            if (to >= around.size()) return;
            practice::Seat(practice::ChangeAlliance(player.World(), around[to]->detail->allianceId), player, AlliancePosMember);
            player.Send<MSG_PLAYER_DATA_RSP>(player.Get<MSG_PLAYER_DATA_RSP>());
        };
    };
    ASSERT_TRUE(Press("UIRaidLootItem"));
    ASSERT_TRUE(Press("ReportConfirm"));
    ASSERT_TRUE(Reach("AllianceMiniCampaignSetup"));
    PressKey(Key::Back);
    ASSERT_TRUE(Reach("Manor"));
    server.With("player", move(1)); // another alliance, another boss
    Pass(1);
    ASSERT_TRUE(Press("AllianceMiniBoss"));
    ASSERT_TRUE(Reach("AllianceMiniCampaignSetup"));
    ASSERT_TRUE(Press("Choose your team"));
    ASSERT_TRUE(Reach("WorldBossCampaignEditTeam"));
    server.With("player", move(99)); // leaving an alliance means leaving its boss
    Pass(1);
    EXPECT_FALSE(boss.Who());
}

} // namespace
} // namespace kelmor
