#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "support/PlayerTest.h"

namespace kelmor
{

namespace
{

struct Listener : Component
{
    PLAIN_COMPONENT(Listener)
    int lists = 0, unlocked = 0, arrived = 0;
    void Created() override
    {
        On(HeroMgr::heroListChanged, &Listener::List);
        On(HeroMgr::onUnlockedHeroAdd, &Listener::Unlock);
        On(HeroMgr::getNewHero, &Listener::Arrive);
    }
    void List() { ++lists; }
    void Unlock(const Hero&) { ++unlocked; }
    void Arrive(const Hero&, const UIHeroSummonedInfo&) { ++arrived; }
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

} // namespace
} // namespace kelmor
