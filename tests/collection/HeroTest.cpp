#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/units/HeroCards.h"
#include "support/PlayerTest.h"

namespace kelmor
{

namespace
{

struct Listener : Component
{
    PLAIN_COMPONENT(Listener)
    int lists = 0, unlocked = 0, arrived = 0;
    std::vector<UIHeroPromotedInfo> offices;
    void Created() override
    {
        On(HeroMgr::heroListChanged, &Listener::List);
        On(HeroMgr::onUnlockedHeroAdd, &Listener::Unlock);
        On(HeroMgr::getNewHero, &Listener::Arrive);
        On(HeroMgr::heroCmdUnlocked, &Listener::TakeOffice);
    }
    void List() { ++lists; }
    void Unlock(const Hero&) { ++unlocked; }
    void Arrive(const Hero&, const UIHeroSummonedInfo&) { ++arrived; }
    void TakeOffice(const Hero&, const UIHeroPromotedInfo& info) { offices.push_back(info); }
};

struct HeroTest : PlayerTest
{
    HeroTest() { Configuration().LoadGameConfig(); }
    HeroMgr& heroes = Me().Get<HeroMgr>();
};

MsgHeroInfo Told(std::string id, HeroState state = HERO_STATE_READY, int power = 0)
{
    MemHero hero = NewHero(id, 1);
    hero.state = state;
    hero.power = power;
    return {.heroInfo = hero};
}

TEST_F(HeroTest, LoadingTellsOfEachHeroAndOfThoseWhoCanFight)
{
    auto& heard = Object::Make("listener").Add<Listener>();
    Load({.heroInfo = {Told("HC001"), Told("HC002"), Told("HC003", HERO_STATE_STATUE)}});
    EXPECT_EQ(heard.lists, 3);
    EXPECT_EQ(heard.unlocked, 2);
    EXPECT_EQ(heard.arrived, 0);
    EXPECT_FALSE(heroes.IsNew("HC001"));

    EXPECT_TRUE(heroes.Summon("HC003"));
    EXPECT_EQ(heard.unlocked, 3);
    EXPECT_EQ(heard.arrived, 1);
}

TEST_F(HeroTest, ChangesOfWhoIsntThereAreLeftOutAndTheOthersDone)
{
    Load({.heroInfo = {Told("HC001")}});
    MemHero nobody = NewHero("HC009", 1), harl = NewHero("HC001", 1);
    harl.troopId = 7;
    heroes.HeroBindinTroop({nobody, harl});
    EXPECT_EQ(heroes.Find("HC009"), nullptr);
    EXPECT_EQ(heroes.Find("HC001")->info.troopId, 7);
    Hear<MSG_HERO_COLORRANK_UPDATE_NTY>({.memHero = nobody});
    EXPECT_EQ(heroes.All().size(), 1u);

    Hear<MSG_HERO_POWER_CHANGED_NTY>({.infos = {{.id = "HC009", .power = 5}, {.id = "HC001", .power = 777}}});
    EXPECT_EQ(heroes.Find("HC001")->info.power, 777);
    heroes.AddExp("HC001", 10); // the power is calculated again
    EXPECT_NE(heroes.Find("HC001")->info.power, 777);
}

TEST_F(HeroTest, AnOfficeIsToldOnceHeHasIt)
{
    Load({.heroInfo = {Told("HC011")}});
    const auto& told = Object::Make("listener").Add<Listener>().offices;
    Hero torge = *heroes.Find("HC011");
    torge.info.commander.Make().teamCmdId = "Banner";
    heroes.UpdateHero(torge, HeroChange::UnlockCmdAbility);
    heroes.UpdateHero(torge, HeroChange::UnlockCmdAbility); // has it already
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0].newSkill->abilityType, "Commander");
}

TEST_F(HeroTest, QuestionsAboutThemAll)
{
    MsgHeroInfo high = Told("HC002", HERO_STATE_STATUE, 200);
    high.heroInfo.Make().star = 5;
    Load({.heroInfo = {Told("HC001", HERO_STATE_READY, 100), high, Told("HC003", HERO_STATE_READY, 301)}});
    EXPECT_EQ(heroes.GetAvgTopHeroLevel(), 200);
    EXPECT_EQ(heroes.GetTotalMaxPower(), 601);
    EXPECT_EQ(heroes.GetFilterHeros({"star:1", "level:1"}).size(), 2u); // a statue doesn't count
    EXPECT_EQ(heroes.GetFilterHeros({"star:2"}).size(), 0u);
    EXPECT_EQ(heroes.GetFilterHeros({"whatever"}).size(), 3u);
    EXPECT_EQ(heroes.GetHero("HC004"), nullptr);
    EXPECT_EQ(heroes.GetHero("HC004", true)->info.state, HERO_STATE_INACTIVE);
    EXPECT_EQ(heroes.Find("HC004"), nullptr);
}

TEST_F(HeroTest, AskingForTeamsMakesNone)
{
    Load({.heroInfo = {Told("HC001", HERO_STATE_READY, 100), Told("HC002", HERO_STATE_READY, 50)},
          .battleTeam = {{.heroes = {{.heroId = "HC001"}, {.heroId = "HC002"}}, .type = BattleTeam_Pvp}}});
    EXPECT_EQ(heroes.GetMaxTeamPower(), 150);
    EXPECT_FALSE(heroes.GetTeam(BattleTeam_Crusader));
    EXPECT_EQ(heroes.FindTeam(BattleTeam_Crusader), nullptr);
    EXPECT_FALSE(heroes.GetTeam(BattleTeam_None));
}

TEST_F(HeroTest, TroopsHaveAPowerOfTheirOwn)
{
    Configuration().Load("TROOP_POWER_PARAM_1=2\nTROOP_POWER_PARAM_2=5\nDefaultTroopType=Plain\n", "test");
    Load({.troops = {{.type = "Riders", .star = 3, .level = 10, .index = "7", .tacitValue = 60},
                     {.type = "Plain", .star = 1, .level = 1, .index = "0"}}});
    EXPECT_EQ(CalcLocalTroopPower("Riders"), 199);
    EXPECT_EQ(CalcLocalTroopPower("Plain"), 0);
    EXPECT_EQ(CalcLocalTroopPower("Nobody"), 0);
    EXPECT_EQ(Me().Get<TroopOverrideMgr>().Of({.troopId = 7})->type, "Riders");
    EXPECT_EQ(Me().Get<TroopOverrideMgr>().Of({}), nullptr);
}

struct HeroOnlineTest : OnlinePlayerTest
{
    HeroMgr& Mine() { return Me().Get<HeroMgr>(); }
};

TEST_F(HeroOnlineTest, TheServerKeepsTheCellsOfATeam)
{
    LogIn();
    const auto edited = Mine().GetTeam(BattleTeam_Campaign);
    ASSERT_EQ(edited->heroes.front().HeroId, "HC001");
    Mine().UpdateBattleTeams(BattleTeam_Campaign, {.heroes = {{.HeroId = "HC002"}, {.HeroId = "HC001"}, {.HeroId = "HC003"}}});
    Mine().UpdateTeamDeploySettings(BattleTeam_Campaign, "HC002", {.x = 2, .y = 4});
    Mine().SaveTeamDeploySettings(BattleTeam_Campaign);
    Mine().UpdateBattleTeams(BattleTeam_Dungeon, {.heroes = {{.HeroId = "HC003"}}}, true, "7");
    Run(1);
    server.With("ansa", [](practice::Player& player) {
        const auto& teams = player.Get<MSG_PLAYER_DATA_RSP>().battleTeam;
        ASSERT_EQ(teams.size(), 2u);
        const auto& heroes = teams.front().heroes;
        EXPECT_EQ(heroes[0].heroId, "HC002");
        EXPECT_EQ(heroes[0].column, 2);
        EXPECT_EQ(heroes[0].row, 4);
        EXPECT_EQ(heroes[1].row, 2); // heroes that stay keep their cells
        EXPECT_FALSE(teams.front().secondaryType.Has());
        EXPECT_EQ(teams.back().secondaryType, "7");
        EXPECT_FALSE(teams.back().heroes[0].hasValidPos);
    });
}

TEST_F(HeroOnlineTest, ARankThatIsGivenUsesUpNoEquipment)
{
    server.With("ansa", [](practice::Player& player) {
        MemHero& hero = player.Change<MSG_PLAYER_DATA_RSP>().heroInfo.front().heroInfo.Make();
        hero.ingredients = {{.slot = 1, .item = "Shield_1"}, {.slot = 2, .item = "Mail_1"}};
        player.Give({{.thing = GameHeroRank, .count = 1, .key = hero.id}});
        EXPECT_EQ(hero.colorRank, 2);
        EXPECT_TRUE(hero.ingredients.empty());
        for (const char* piece : {"Shield_1", "Mail_1"})
            EXPECT_TRUE(player.Has({{.thing = GameItem, .count = 1, .key = piece}})) << piece;
    });
}

TEST_F(HeroOnlineTest, WhatTheServerDoesntAllowIsTakenBack)
{
    LogIn();
    const int star = Mine().Find("HC001")->info.star;
    Me().ModItem("Stone_HC001", 100); // only here
    ASSERT_TRUE(Mine().Evolve("HC001"));
    EXPECT_EQ(Mine().Find("HC001")->info.star, star + 1);
    ASSERT_TRUE(Wait("the truth", [&] { return Mine().Find("HC001") && Mine().Find("HC001")->info.star == star; }));
    EXPECT_EQ(Me().ItemCount("Stone_HC001"), 0);
}

} // namespace
} // namespace kelmor
