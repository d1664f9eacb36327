#include "app/OnlyTap.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/EnergyMgr.h"
#include "battle/army/Army.h"
#include "battle/report/CombatReport.h"
#include "battle/team/EditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/runes/RuneMgr.h"
#include "config/Configurations.h"
#include "core/Happenings.h"
#include "core/Nodes.h"
#include "engine/Animator.h"
#include "modes/crusade/CrusaderBattle.h"
#include "modes/crusade/CrusaderMgr.h"
#include "modes/crusade/CrusaderVisualMgr.h"
#include "modes/crusade/GameScreenBattleToc.h"
#include "player/CampaignRecords.h"
#include "player/PlayerMgr.h"
#include "server/Time.h"
#include "tests/battle/FieldTest.h"

namespace kelmor
{
using namespace proto;

namespace
{

class CrusadeTest : public FieldTest
{
protected:
    // A run of six rounds against two weak enemies.
    void Begin(const std::function<void(Crusader&)>& change = [](Crusader&) {})
    {
        server.With("player", [&](practice::Player& me) {
            Crusader& run = me.Change<MSG_PLAYER_DATA_RSP>().crusader.Make();
            run = {.startTime = 1, .level = 4, .tier = 1};
            for (int round = 1; round <= 6; ++round)
                run.allLevels.push_back({.level = round,
                                         .playerLevel = 5,
                                         .name = "Torvald",
                                         .levelHeros = {{.id = "HC001", .level = 1, .colorRank = 1, .star = 1},
                                                        {.id = "HC002", .level = 1, .colorRank = 1, .star = 1}},
                                         .levelDefHeros = {{.id = "HC001", .row = 1}, {.id = "HC002", .row = 3}}});
            change(run);
        });
    }
    Crusader Kept()
    {
        Crusader run;
        server.With("player", [&](practice::Player& me) { run = *me.Get<MSG_PLAYER_DATA_RSP>().crusader; });
        return run;
    }
    testing::AssertionResult Enter()
    {
        if (const auto city = EnterCity(); !city) return city;
        if (!SwitchIn(ContextNodeType::Crusader)) return testing::AssertionFailure() << "no way in";
        return Wait("the map", [] { return CrusaderVisualMgr::Current() && CrusaderVisualMgr::Current()->View() > 0; });
    }
    static CrusaderMgr& Crusade() { return CrusaderMgr::Instance(); }
    static CrusaderVisualMgr& Map() { return *CrusaderVisualMgr::Current(); }
};

TEST_F(CrusadeTest, AChestComesBeforeTheNextRound)
{
    Begin([](Crusader& run) {
        run.chestToOpen = CrusaderChest{
            .round = 3, .rewards = {{.thing = GameGemCurrency, .count = 7}, {.thing = GameHero, .count = 1, .key = "HC012"}}};
    });
    ASSERT_TRUE(Enter());
    const int gems = PlayerMgr::GetLocalPlayer()->GemCurrency();
    ASSERT_TRUE(Wait("the chest", [] { return Map().Node(3)->IsUp(); }));
    EXPECT_TRUE(Map().Node(1)->chest->GetObject().IsActive());
    EXPECT_FALSE(Map().Node(4)->IsUp()) << "it isn't to be seen yet";
    ASSERT_TRUE(Wait("what was in it", [] { return GameUI::CurrentScreen() == "ChestOpen" && GameUI::IsIdle(); }));
    EXPECT_EQ(server.Count(MSG_CRUSADER_OPEN_CHEST), 0);
    ASSERT_TRUE(Wait("the fourth round", [] {
        if (GameUI::CurrentScreen() == "ChestOpen") PressKey(Key::Back);
        return GameUI::CurrentScreen() == "BattleTocSetup";
    }));
    EXPECT_EQ(server.Count(MSG_CRUSADER_OPEN_CHEST), 1);
    EXPECT_FALSE(Kept().chestToOpen.Has());
    EXPECT_TRUE(Map().Node(4)->IsUp());
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->GemCurrency(), gems + 7);
    EXPECT_TRUE(Me().Get<HeroMgr>().Find("HC012"));
    const auto distance = [] { return glm::distance(Map().GetObject().Position(), Map().Node(4)->Place()); };
    PressKey(Key::Back);
    ASSERT_TRUE(Reach("Crusader"));
    Run(1);
    EXPECT_NEAR(distance(), glm::length(Map().overview), 0.1f);
    const Animator& emptied = *Map().Node(3)->chest;
    const float lid = emptied.Now().time;
    Crusade().onCrusaderUpdate();
    Run(0.1);
    EXPECT_GE(emptied.Now().time, lid) << "it stays open";
}

TEST_F(CrusadeTest, WhoHasOpenedSomethingElseStaysThere)
{
    Begin([](Crusader& run) {
        run.chestToOpen = CrusaderChest{.round = 3, .rewards = {{.thing = GameGemCurrency, .count = 7}}};
    });
    ASSERT_TRUE(Enter());
    const int gems = PlayerMgr::GetLocalPlayer()->GemCurrency();
    const auto close = [] {
        if (GameUI::CurrentScreen() == "ChestOpen") PressKey(Key::Back);
        return GameUI::CurrentScreen() == "Crusader" && GameUI::IsIdle();
    };
    ASSERT_TRUE(Wait("what was in it", [] { return GameUI::CurrentScreen() == "ChestOpen" && GameUI::IsIdle(); }));
    server.Next({.on = "MSG_CRUSADER_OPEN_CHEST", .refuse = SYSTEM});
    ASSERT_TRUE(Wait("the map", close));
    Run(3);
    ASSERT_TRUE(Press("TocFight"));
    ASSERT_TRUE(Wait("the chest again", [] { return GameUI::CurrentScreen() == "ChestOpen" && GameUI::IsIdle(); }));
    ASSERT_TRUE(Wait("the map", close));
    ASSERT_TRUE(Press("TocRedeem"));
    ASSERT_TRUE(Reach("Store"));
    Run(4);
    EXPECT_EQ(GameUI::CurrentScreen(), "Store") << "and isn't led to the next round";
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->GemCurrency(), gems + 7);
}

// The next round opens by itself a moment after the map has been entered.
TEST_F(CrusadeTest, WhoGoesBackAtOnceReachesTheCity)
{
    Begin();
    ASSERT_TRUE(Enter());
    ASSERT_TRUE(Reach("Crusader"));
    server.Next({.on = "MSG_MANOR_ENTER_REQ", .delay = 2});
    PressKey(Key::Back);
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(CrusadeTest, AChestThatWasLeftCanBeOpenedAgain)
{
    Begin([](Crusader& run) {
        run.chestToOpen = CrusaderChest{.round = 3, .rewards = {{.thing = GameGemCurrency, .count = 7}}};
    });
    const auto isOpen = [] { return GameUI::CurrentScreen() == "ChestOpen" && GameUI::IsIdle(); };
    ASSERT_TRUE(EnterCity());
    SwitchIn(ContextNodeType::Campaign);
    ASSERT_TRUE(Reach("Campaign"));
    ASSERT_TRUE(SwitchIn(ContextNodeType::Crusader));
    ASSERT_TRUE(Wait("what was in it", isOpen));
    SwitchIn(ContextNodeType::Store, {key::Store = std::string("ChampionStore")});
    ASSERT_TRUE(Reach("Store"));
    PressKey(Key::Back);
    ASSERT_TRUE(Reach("Crusader"));
    ASSERT_TRUE(Press("TocFight"));
    ASSERT_TRUE(Wait("what was in it", isOpen));

    server.Next({.on = "MSG_CRUSADER_OPEN_CHEST", .delay = 2}); // the player leaves the map before the answer
    ASSERT_TRUE(Wait("the map", [] {
        if (GameUI::CurrentScreen() == "ChestOpen") PressKey(Key::Back);
        return GameUI::CurrentScreen() == "Crusader" && GameUI::IsIdle();
    }));
    ASSERT_TRUE(Press("TocBack"));
    ASSERT_TRUE(Reach("Campaign"));
    Run(3);
    ASSERT_TRUE(SwitchIn(ContextNodeType::Crusader));
    EXPECT_TRUE(Reach("BattleTocSetup"));
    EXPECT_FALSE(Kept().chestToOpen.Has());
}

// The last chest has been opened, but the server hasn't ended the run yet.
TEST_F(CrusadeTest, WithoutAnotherRoundTheMapStays)
{
    Begin([](Crusader& run) {
        run.allLevels.resize(4);
        run.level = 5;
        run.chestToOpen = CrusaderChest{.round = 4, .rewards = {{.thing = GameGemCurrency, .count = 7}}};
    });
    ASSERT_TRUE(Enter());
    ASSERT_TRUE(Wait("what was in it", [] { return GameUI::CurrentScreen() == "ChestOpen" && GameUI::IsIdle(); }));
    ASSERT_TRUE(Wait("the map", [] {
        if (GameUI::CurrentScreen() == "ChestOpen") PressKey(Key::Back);
        return GameUI::CurrentScreen() == "Crusader" && GameUI::IsIdle();
    }));
    Run(6);
    EXPECT_EQ(GameUI::CurrentScreen(), "Crusader");
}

TEST_F(CrusadeTest, ARuneIsSoldOutOfItsChest)
{
    const Rune rune{.id = 4711, .setSerial = 1, .slot = RUNE_SLOT_LEFT, .colorRank = 2, .star = 2};
    Begin([&](Crusader& run) {
        run.chestToOpen = CrusaderChest{
            .round = 3, .rewards = {{.thing = GameGemCurrency, .count = 7}, {.thing = GameRune, .count = 1, .rune = rune}}};
    });
    ASSERT_TRUE(Enter());
    ASSERT_TRUE(Wait("what was in it", [] { return GameUI::CurrentScreen() == "ChestOpen" && GameUI::IsIdle(); }));
    const int gold = PlayerMgr::GetLocalPlayer()->GetResource(ResGoldCurrency), worth = RuneMgr::GetSellPrice(2, 2);
    ASSERT_TRUE(Press("btnSell"));
    ASSERT_TRUE(Press("RuneSellConfirm"));
    ASSERT_TRUE(Wait("the buyer", [&] { return server.Count(MSG_ITEM_SELL_REQ) == 1; }));
    EXPECT_EQ(Kept().chestToOpen->rewards.size(), 1u) << "the gems are still there";
    ASSERT_TRUE(Wait("the fourth round", [] {
        if (GameUI::CurrentScreen() == "ChestOpen") PressKey(Key::Back);
        return GameUI::CurrentScreen() == "BattleTocSetup";
    }));
    EXPECT_FALSE(PlayerMgr::GetLocalPlayer()->GetRune(rune.id));
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->GetResource(ResGoldCurrency), gold + worth);
    server.With("player", [&](practice::Player& me) {
        EXPECT_EQ(me.Get<MSG_PLAYER_DATA_RSP>().resources[ResGoldCurrency], gold + worth);
    });
}

// Abilities that raise the maximum health also heal at the beginning of a fight.
TEST_F(CrusadeTest, RivalsAreAsWoundedAtTheNextTry)
{
    Begin([](Crusader& run) {
        for (CrusaderLevel& level : run.allLevels)
            for (MemHero& rival : level.levelHeros) {
                rival.colorRank = 8;
                rival.abilityLevels = {1, 30, 30, 30, 30};
            }
        run.levelState = {{.id = "HC001", .hpRate = 5000, .maxHp = 6000}};
    });
    ASSERT_TRUE(EnterCity());
    Configuration().Load("PvpTimer=1", "test"); // lost by the clock before the first blow
    ASSERT_TRUE(SwitchIn(ContextNodeType::Crusader));
    ASSERT_TRUE(Reach("BattleTocSetup"));
    ASSERT_TRUE(TakeSteps({{"BattleSetupConfirm", "BattleTocEditTeam"}, {"btnFight", "CombatDeploy"}, {"Begin"}}));
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport"; }, 30));
    const Crusader run = Kept();
    ASSERT_EQ(run.level, 4);
    const auto wounded = std::ranges::find(run.levelState, "HC001", &CrusaderHero::id);
    ASSERT_NE(wounded, run.levelState.end());
    const int most = wounded->maxHp;
    EXPECT_NEAR(most - most * (wounded->hpRate / 10'000.0), 3000, 5) << "of " << most;
}

TEST_F(CrusadeTest, WoundsAndEnergyStay)
{
    static std::vector<Happening> s_counted;
    s_counted.clear();
    OnHappened(GAME_EVENT_TYPE_TOC).Add(+[](const Happening& deed) { s_counted.push_back(deed); });
    Begin([](Crusader& run) {
        run.playerState = {{.id = "HC001", .hpRate = 2500, .maxHp = 20'000}, {.id = "HC003", .defeat = true, .maxHp = 1000}};
        run.levelState = {{.id = "HC001", .hpRate = 0, .defeat = true, .maxHp = 1000}};
        run.teamEnergy = 25;
    });
    ASSERT_TRUE(EnterCity());
    const CrusaderBattleSetupSnapshot place(4);
    ASSERT_TRUE(place.GetCampaignInfo());
    EXPECT_EQ(place.GetCampaignInfo()->armyHeros.size(), 1u);
    EXPECT_TRUE(place.GetCampaignInfo()->armyHeros.front().isEnemy) << "the colour of its health";
    EXPECT_FLOAT_EQ(place.GetCampaignInfo()->progress.value_or(0), 0.5f);
    EXPECT_FALSE(CrusaderBattleSetupSnapshot(5).GetCampaignInfo()->beaten.IsEmpty());
    EXPECT_EQ(GameScreenTocEditTeam::EnergyCount(), 2);

    const auto team = GameScreenTocEditTeam::Team();
    EXPECT_EQ(std::ranges::count(team->HeroIdList(), "HC003"), 0);
    EXPECT_FALSE(team->HeroSelected("HC003"));
    const auto cards = team->GetReserveHeros();
    const auto fallen = std::ranges::find(cards, "HC003", &UIBattlePlayerHeroInfo::id);
    ASSERT_NE(fallen, cards.end());
    EXPECT_EQ(fallen->status, HeroItemStatus::Dead);

    const HeardMusic heard;
    ASSERT_TRUE(SwitchIn(ContextNodeType::Crusader));
    ASSERT_TRUE(Reach("BattleTocSetup")) << "the map leads to the current round";
    EXPECT_EQ(heard.playing, "music_winter");
    ASSERT_TRUE(Press("BattleSetupConfirm"));
    ASSERT_TRUE(Reach("BattleTocEditTeam"));
    ASSERT_TRUE(Press("btnFight"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    Run(1);
    PressKey(Key::Back);
    ASSERT_TRUE(Reach("BattleTocEditTeam"));
    ASSERT_TRUE(Press("btnFight"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }));
    EXPECT_GE(EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy(), 25);
    bool isThere = false;
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_FRIEND && army->GetHero().info.id == "HC001") {
            isThere = true;
            EXPECT_LT(static_cast<float>(army->Health()), 0.6f * static_cast<float>(army->ICO_Stats.MaxHp()));
        }
    EXPECT_TRUE(isThere);
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport"; }, 200));
    ASSERT_EQ(s_counted.size(), 1u) << "by quests";
    EXPECT_TRUE(s_counted[0].won);
    EXPECT_EQ(s_counted[0].count, 4) << "the round that was fought";
    EXPECT_EQ(Kept().level, 5);
    EXPECT_EQ(Kept().chestToOpen->round, 4);
    EXPECT_TRUE(Kept().levelState.empty());
    EXPECT_EQ(Crusade().Round(), 5);

    ASSERT_TRUE(Wait(
        "the map",
        [] {
            if (GameUI::CurrentScreen() == "CombatReport") TapOnlyButton(OfSeveral::Main);
            return CrusaderVisualMgr::Current() && GameUI::CurrentScreen() == "ChestOpen";
        },
        60))
        << GameUI::CurrentScreen();

    const Crusader kept = Kept();
    server.With("player", [](practice::Player& me) { ++me.Change<MSG_PLAYER_DATA_RSP>().level; });
    ASSERT_TRUE(EnterCity()); // anew
    EXPECT_EQ(Crusade().State()->playerState.size(), kept.playerState.size());
    EXPECT_EQ(Crusade().Opponent(5)->levelHeros.front().level, 1) << "the run's opponents don't grow";
}

TEST_F(CrusadeTest, ASurvivorWithOnePointIsWoundedOnAllPagesAndInTheNextFight)
{
    constexpr const char *kOurs = "HC001", *kTheirs = "HC002";
    const auto grow = [](MemHero& hero) {
        hero.level = 60;
        hero.colorRank = 10;
        hero.star = 5;
    };
    server.With("player", [&](practice::Player& me) {
        for (MsgHeroInfo& hero : me.Change<MSG_PLAYER_DATA_RSP>().heroInfo) grow(hero.heroInfo.Make());
    });
    Begin([&](Crusader& run) { // as older runs were stored
        for (CrusaderLevel& level : run.allLevels)
            for (MemHero& rival : level.levelHeros) grow(rival);
        run.playerState = {{.id = kOurs, .hpRate = 0, .maxHp = 1'000'000}};
        run.levelState = {{.id = kTheirs, .hpRate = 0, .maxHp = 1'000'000}};
    });
    const auto isWounded = [](const auto& cards, const char* id) {
        const auto card = std::ranges::find(cards, id, &UIBattlePlayerHeroInfo::id);
        return card != cards.end() && card->status != HeroItemStatus::Dead && card->hpRate > 0 && card->hpRate < 0.01f;
    };
    ASSERT_TRUE(EnterCity());
    Configuration().Load("PvpTimer=1", "test"); // lost by the clock before the first blow
    for (const char* when : {"stored", "after a fight"}) {
        SCOPED_TRACE(when);
        EXPECT_TRUE(isWounded(GameScreenTocEditTeam::Team()->GetReserveHeros(), kOurs));
        EXPECT_TRUE(isWounded(GetRoundItems().at(3).heros, kTheirs));
        EXPECT_EQ(CrusaderBattleSetupSnapshot(4).GetCampaignInfo()->armyHeros.size(), 2u);

        SwitchTo(ContextNodeType::Crusader);
        ASSERT_TRUE(Reach("BattleTocSetup"));
        ASSERT_TRUE(TakeSteps({{"BattleSetupConfirm", "BattleTocEditTeam"}, {"btnFight", "CombatDeploy"}, {"Begin"}}));
        ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }));
        int wounded = 0;
        for (const Army* army : CombatObjMgr::GetAllArmies()) {
            EXPECT_GT(army->ICO_Stats.MaxHp(), 12'000);
            if (army->Health() <= army->ICO_Stats.MaxHp() / 10'000) ++wounded;
        }
        EXPECT_EQ(wounded, 2);
        ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport"; }, 30));
        for (const auto& hero : GetPlayerHeroes(Battle::Current(), CombatMgr::Instance().Result())) {
            EXPECT_FALSE(hero.isDead) << hero.id;
            EXPECT_GT(hero.expCurrent, 0) << hero.id;
        }
        ASSERT_TRUE(Press("Continue"));
        Run(1);
    }
}

TEST_F(CrusadeTest, OnlyASwipeTurnsToAnotherRoundNotATapThatRolls)
{
    Begin();
    ASSERT_TRUE(Enter());
    ASSERT_TRUE(Reach("BattleTocSetup")); // of the next round
    PressKey(Key::Back);
    ASSERT_TRUE(Reach("Crusader"));
    Run(1);
    ASSERT_EQ(Map().View(), 4);
    const Vec2 round(Camera::Main()->WorldToScreen(Map().Node(4)->GetObject().Position()));
    Swipe(round, round + Vec2(60, 0));
    EXPECT_EQ(Map().View(), 3);
    Run(1);
    Swipe(round, round - Vec2(60, 0));
    EXPECT_EQ(Map().View(), 4);
    Run(1);
    Swipe(round, round + Vec2(30, 0));
    EXPECT_TRUE(Reach("BattleTocSetup"));
}

TEST_F(CrusadeTest, OpensWithItsNode)
{
    ASSERT_TRUE(EnterCity());
    EXPECT_FALSE(CrusaderMgr::IsCrusaderEnable());
    Me().Get<CampaignRecords>().UpdateCampaignHistory({.name = "C3_E3_Normal", .score = 50});
    EXPECT_TRUE(CrusaderMgr::IsCrusaderEnable());
}

TEST_F(CrusadeTest, TiersOpenOneAfterTheOther)
{
    Begin([](Crusader& run) {
        run.clearTier = 2;
        run.raidTimesLimit = 1;
        run.allLevels.clear();
    });
    ASSERT_TRUE(EnterCity());
    const std::vector<UITocTierItemInfo> tiers = Crusade().Tiers();
    ASSERT_EQ(tiers.size(), 3u);
    EXPECT_TRUE(tiers[2].enable && tiers[2].firstLootEnable && !tiers[1].firstLootEnable);
    EXPECT_EQ(tiers[2].gemCost, 0) << "it began long ago";
    EXPECT_TRUE(Crusade().IsRaid());
    const int coins = PlayerMgr::GetLocalPlayer()->GetResource(ResTocCurrency);
    Crusade().Raid(1);
    ASSERT_TRUE(Wait("its chests", [&] { return PlayerMgr::GetLocalPlayer()->GetResource(ResTocCurrency) > coins; }));
    EXPECT_FALSE(Crusade().IsRaid()) << "once a day";
    Crusade().SelectTier(3);
    ASSERT_TRUE(Wait("the run", [] { return !Crusade().IsOpponentEmpty(); }));
    EXPECT_EQ(Kept().tier, 3);
    EXPECT_EQ(Kept().allLevels.size(), 6u);
    EXPECT_GT(Crusade().Tiers()[0].gemCost, 0) << "another one today";

    server.With("player", [](practice::Player& me) {
        Crusader& run = me.Change<MSG_PLAYER_DATA_RSP>().crusader.Make();
        run.level = 7; // won, but its last chest is still closed
        run.chestToOpen = CrusaderChest{.round = 6};
    });
    Crusade().UpdateState(Kept());
    EXPECT_EQ(Crusade().Tiers()[0].gemCost, 0) << "the server will ask for none";
    const int gems = PlayerMgr::GetLocalPlayer()->GemCurrency();
    Crusade().SelectTier(1);
    ASSERT_TRUE(Wait("the next run", [this] { return Kept().tier == 1; }));
    EXPECT_EQ(Kept().clearTier, 3);
    server.With("player", [&](practice::Player& me) { EXPECT_EQ(me.Get<MSG_PLAYER_DATA_RSP>().gemCurrency, gems); });
}

// A new run uses up what makes the day's sweep free.
TEST_F(CrusadeTest, TheFreeSweepIsntLostUnasked)
{
    const struct
    {
        const char* what;
        Crusader run;
        bool isAsked;
    } cases[] = {
        {"the day's first run", {.startTime = 1, .clearTier = 1, .raidTimesLimit = 1}, true},
        {"the free run after a new tier",
         {.startTime = practice::NowMilliseconds(), .freeSelect = 1, .clearTier = 1, .raidTimesLimit = 1},
         true},
        {"another free run is left", {.startTime = 1, .freeSelect = 1, .clearTier = 1, .raidTimesLimit = 1}, false},
        {"no beaten tier", {.startTime = 1, .raidTimesLimit = 1}, false},
        {"swept already",
         {.startTime = 1, .clearTier = 1, .raidTimesLimit = 1, .raidTimes = 1, .freeUpdateTime = practice::NowMilliseconds()},
         false},
    };
    Begin([](Crusader& run) { run = {.startTime = 1}; });
    ASSERT_TRUE(Enter());
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        Crusade().UpdateState(one.run);
        EXPECT_EQ(Crusade().EndsFreeSweep(), one.isAsked);
    }
    Crusade().UpdateState(cases[0].run);
    ASSERT_TRUE(Press("TocStart"));
    ASSERT_TRUE(Press("buttonNo"));
    Run(1);
    EXPECT_EQ(server.Count(MSG_CRUSADER_SELECT_TIER_REQ), 0);
}

TEST_F(CrusadeTest, WhoHurriesToTheFightFindsTheWholeMapAfterwards)
{
    Begin([](Crusader& run) { run.allLevels.clear(); });
    ASSERT_TRUE(Enter());
    ASSERT_TRUE(Press("TocStart"));
    ASSERT_TRUE(Press("TocFight")); // while the first rocks rise
    ASSERT_TRUE(Reach("BattleTocSetup"));
    PressKey(Key::Back);
    ASSERT_TRUE(Reach("Crusader"));
    Run(2);
    for (int round = 1; Map().Node(round); ++round) EXPECT_TRUE(Map().Node(round)->IsUp()) << round;
    EXPECT_EQ(GameUI::CurrentScreen(), "Crusader");
}

TEST(CrusadeLightTest, TiersGoUpAndDownThroughTheLights)
{
    std::vector<int> lights;
    for (int tier = 1; tier <= 7; ++tier) lights.push_back(CrusaderVisualMgr::GetSceneSetting(tier, 3));
    EXPECT_EQ(lights, (std::vector{0, 1, 2, 1, 0, 1, 2}));
}

} // namespace
} // namespace kelmor
