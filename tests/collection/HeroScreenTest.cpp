#include "collection/heroscreen/GameScreenHero.h"
#include "core/Nodes.h"
#include "player/PlayerMgr.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"

#include <gmock/gmock.h>

namespace kelmor
{

namespace
{

using namespace proto;

struct HeroScreenTest : GameTest
{
    void Open(const std::vector<GameThingInfo>& things)
    {
        server.With("player", [&](practice::Player& player) {
            player.Give(things);
            player.Change<MSG_PLAYER_DATA_RSP>().level = 20;
        });
        ASSERT_TRUE(EnterCity());
        ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
        ASSERT_TRUE(Reach("Hero"));
        screen = Object::Find("screen_hero")->Get<GameScreenHero>();
        Frame();
    }
    static GameThingInfo Items(const char* item, int count) { return {.thing = GameItem, .count = count, .key = item}; }
    static const MemHero& Hero(const char* id) { return HeroSnapshot::Heroes().Find(id)->info; }
    Ref<GameScreenHero> screen;
};

TEST_F(HeroScreenTest, ArrowsAndPortraitsLeadFromHeroToHero)
{
    Open({});
    std::set<std::string> names;
    for (int i = 0; i < 3; ++i) {
        names.insert(screen->labelHeroName->GetText());
        ASSERT_TRUE(Press("btnRightRotate"));
    }
    EXPECT_THAT(names, testing::UnorderedElementsAre("Harl", "Maren", "Tilo"));
    EXPECT_EQ(screen->labelHeroName->GetText(), "Harl"); // round the end
    ASSERT_TRUE(Press("btnLeftRotate"));
    EXPECT_NE(screen->labelHeroName->GetText(), "Harl");
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Manor"));
}

TEST_F(HeroScreenTest, AllEquipmentMakesANewRank)
{
    Open({Items("Shield_1", 1), Items("Mail_1", 1), Items("Helmet_1", 1), Items("Boots_1", 1)});
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
    Frame();
    for (int slot = 0; slot < 4; ++slot) {
        EXPECT_FALSE(screen->buttonPromote->IsActive());
        screen->statLess->equipments->Cell(slot)->Tell(OnClick_);
        Frame();
        Frame();
    }
    ASSERT_TRUE(Press("buttonPromote"));
    EXPECT_EQ(Hero("HC001").colorRank, 2);
    EXPECT_TRUE(screen->panelEvolveup->IsActive());
    EXPECT_EQ(screen->panelEvolveup->skillName->GetText(), "Stand Behind Me");
    Run(1);
    EXPECT_EQ(server.Count(MSG_HERO_IMPROVE_COLORRANK_REQ), 1);
    EXPECT_EQ(Hero("HC001").colorRank, 2);
}

TEST_F(HeroScreenTest, WhatTheServerRefusesIsTakenBack)
{
    Open({});
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
    PlayerMgr::GetLocalPlayer()->ModItem("Stone_HC001", 100); // only here
    Frame();
    ASSERT_TRUE(Press("buttonEvolve"));
    EXPECT_EQ(screen->starRating->Stars(), 2);
    ASSERT_TRUE(Wait("the truth", [&] { return screen->starRating->Stars() == 1; }));
}

TEST_F(HeroScreenTest, ARestingFingerFeedsOneElixirAfterTheOtherAndTellsOnce)
{
    Open({Items("Elixir_Small", 50)});
    const int before = PlayerMgr::GetLocalPlayer()->ItemCount("Elixir_Small");
    UIExpItem& elixir = *screen->statLess->expItemListView->items->Cell(0);
    elixir.Tell(OnPress_, true);
    Run(1);
    const int used = before - PlayerMgr::GetLocalPlayer()->ItemCount("Elixir_Small");
    EXPECT_NEAR(used, 11, 2);
    EXPECT_EQ(server.Count(MSG_HERO_EXP_REQ), 0);
    elixir.Tell(OnPress_, false);
    elixir.Tell(OnClick_);
    Run(1);
    EXPECT_EQ(server.Count(MSG_HERO_EXP_REQ), 1);
    EXPECT_EQ(before - PlayerMgr::GetLocalPlayer()->ItemCount("Elixir_Small"), used);
}

} // namespace
} // namespace kelmor
