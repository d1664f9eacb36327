#include "collection/heroscreen/GameScreenHero.h"
#include "collection/items/GameScreenInventory.h"
#include "collection/runes/RuneDialogs.h"
#include "collection/runes/RunePresets.h"
#include "collection/runes/RuneSnapshot.h"
#include "core/Nodes.h"
#include "player/PlayerMgr.h"
#include "support/GameTest.h"

#include <gmock/gmock.h>

namespace kelmor
{

namespace
{

using namespace proto;

struct RuneScreenTest : GameTest
{
    static GameThingInfo Of(int id, RuneSlot slot, int rank)
    {
        const RuneAttr health{.index = 0, .attrSerial = 4, .qty = 4 * rank, .isPercent = false};
        const RuneAttr armour{.index = 1, .attrSerial = 5, .qty = 4, .isPercent = false};
        return {
            .thing = GameRune,
            .count = 1,
            .rune = Rune{
                .id = id, .setSerial = 2, .slot = slot, .colorRank = rank, .star = 5, .attrs = {health, armour}, .attach = 1}};
    }
    void Begin(const std::vector<GameThingInfo>& things)
    {
        ASSERT_TRUE(EnterCity());
        server.With("player", [&](practice::Player& player) { player.Give(things); });
        FetchPushes();
    }
    static const std::vector<Rune>& Worn() { return HeroSnapshot::Heroes().Find("HC001")->info.runes; }
};

TEST_F(RuneScreenTest, OneFromTheBagIsWornWithTwoTapsAndAnotherSoldWithTwo)
{
    Begin({Of(501, RUNE_SLOT_LEFT, 1), Of(502, RUNE_SLOT_LEFT, 2)});
    ASSERT_TRUE(SwitchIn(ContextNodeType::ItemManage));
    ASSERT_TRUE(Reach("Inventory"));
    ASSERT_TRUE(Press("tabRunes"));
    ASSERT_TRUE(Press("btnUse")); // of the newest
    ASSERT_TRUE(Reach("Hero"));
    const auto* screen = Object::Find("screen_hero")->Get<GameScreenHero>();
    EXPECT_EQ(screen->panelRunes->runeInfo->statGrid->Records().front().name, "Health") << "seen before";
    ASSERT_TRUE(Press("btnUse"));
    ASSERT_EQ(Worn().size(), 1u);
    EXPECT_EQ(Worn()[0].id, 502);

    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Inventory"));
    ASSERT_TRUE(Press("tabRunes"));
    ASSERT_TRUE(Press("btnSell"));
    Run(0.5);
    const auto* question = Object::Find("dialog_runesell")->Get<UIRuneSellConfirmPanel>();
    EXPECT_GE(UIView::VisibleBox(*question->sellItemName).bottom, UIView::VisibleBox(*question->items->Cell(0)).top);
    ASSERT_TRUE(Press("btnConfirm"));
    EXPECT_THAT(PlayerMgr::GetLocalPlayer()->RuneBag(), testing::IsEmpty());
}

TEST_F(RuneScreenTest, WhatTheServerDoesntBuyLiesInTheBagAgain)
{
    Begin({Of(501, RUNE_SLOT_LEFT, 1), Of(502, RUNE_SLOT_LEFT, 2)});
    ASSERT_TRUE(SwitchIn(ContextNodeType::ItemManage));
    ASSERT_TRUE(Reach("Inventory"));
    ASSERT_TRUE(Press("tabRunes"));
    server.Next({.on = "MSG_ITEM_SELL_REQ", .refuse = SYSTEM});
    ASSERT_TRUE(Press("btnSell"));
    ASSERT_TRUE(Press("btnConfirm"));
    const UIInventoryRunes& runes = *Object::Find("screen_inventory")->Get<GameScreenInventory>()->runes;
    Frame();
    EXPECT_EQ(runes.gridItems->Count(), 1u);
    EXPECT_TRUE(Wait("the other one", [&] { return runes.gridItems->Count() == 2; }));
}

TEST_F(RuneScreenTest, ABoundRuneInTheBagCanLoseItsHeartAndNoHiddenOneIsSold)
{
    GameThingInfo bound = Of(501, RUNE_SLOT_LEFT, 13);
    bound.rune.Make().soulBind = "HC002";
    Begin({bound, Of(502, RUNE_SLOT_LEFT, 1)});
    ASSERT_TRUE(SwitchIn(ContextNodeType::ItemManage));
    ASSERT_TRUE(Reach("Inventory"));
    ASSERT_TRUE(Press("tabRunes"));
    UIInventoryRunes& runes = *Object::Find("screen_inventory")->Get<GameScreenInventory>()->runes;
    runes.Choose(501);
    EXPECT_TRUE(runes.runePanel->btnCheckBox->IsActive());
    ASSERT_TRUE(Press("btnSelect"));
    EXPECT_TRUE(runes.btnMutiSell->IsActive());
    ASSERT_TRUE(Press("buttonToggleSort"));
    EXPECT_FALSE(runes.btnMutiSell->IsActive());
}

TEST_F(RuneScreenTest, ATapOnOneBehindAllItemsLeadsToItsTab)
{
    std::vector<GameThingInfo> many;
    for (int id = 501; id <= 580; ++id) many.push_back(Of(id, RUNE_SLOT_LEFT, 1));
    Begin(many);
    ASSERT_TRUE(SwitchIn(ContextNodeType::ItemManage));
    ASSERT_TRUE(Reach("Inventory"));
    const auto* screen = Object::Find("screen_inventory")->Get<GameScreenInventory>();
    const UIInventoryRunes& runes = *screen->runes;
    const auto isSeen = [&](int id) { return runes.gridItems->Cell(id - 501) != nullptr; };
    Frame();
    screen->gridItems->Cell(1)->GetObject().Tell(OnClick_); // the last item
    PlayerMgr::GetLocalPlayer()->ModItem(screen->Selected(), -PlayerMgr::GetLocalPlayer()->ItemCount(screen->Selected()));
    Frame();
    EXPECT_TRUE(screen->infoPanel->IsActive()) << "of the item before, not of a rune";
    const int last = static_cast<int>(screen->gridItems->Count()) - 1, one = screen->gridItems->Records().back().rune;
    screen->gridItems->ScrollTo(last);
    Frame();
    screen->gridItems->Cell(last)->GetObject().Tell(OnClick_);
    Frame();
    ASSERT_TRUE(runes.IsActive());
    EXPECT_EQ(runes.gridItems->Chosen(), std::to_string(one));
    EXPECT_TRUE(isSeen(one));
    EXPECT_FALSE(isSeen(501));
}

TEST_F(RuneScreenTest, APlayersSecondChestHoldsOne)
{
    server.With("player", [&](practice::Player& player) {
        player.Give({{.thing = GameItem, .count = 1, .key = "ChestSilverKey"}});
        player.Change<MSG_PLAYER_BEHAVIOUR_INFO_RSP>().chestsOpened = 1;
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::ChestRoom));
    ASSERT_TRUE(Reach("Chest"));
    Run(0.5);
    ASSERT_TRUE(Press("buttonOpen"));
    ASSERT_TRUE(Reach("ChestOpen"));
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Chest"));
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(Press("tabRunes"));
    ASSERT_TRUE(Press("btnUse"));
    EXPECT_EQ(Worn().size(), 1u);
}

TEST_F(RuneScreenTest, WhatIsTakenOffComesBackIntoTheOpenList)
{
    Begin({Of(501, RUNE_SLOT_LEFT, 2), Of(502, RUNE_SLOT_LEFT, 1), {.thing = GameGoldCurrency, .count = 10000}});
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect, {key::forceToTab = HeroSnapshot::kRunesTab}));
    ASSERT_TRUE(Reach("Hero"));
    const auto* screen = Object::Find("screen_hero")->Get<GameScreenHero>();
    const UIHeroRunesPanel& panel = *screen->panelRunes;
    ASSERT_TRUE(Press("btnUse"));
    EXPECT_EQ(panel.gridRunes->Count(), 1u);
    EXPECT_TRUE(panel.slotItems->Records()[0].worn);

    ASSERT_TRUE(Press("btnRemove"));
    ASSERT_TRUE(Press("buttonConfirm")); // it costs gold
    Frame();
    EXPECT_FALSE(panel.slotItems->Records()[0].worn);
    EXPECT_EQ(panel.gridRunes->Count(), 2u);
    ASSERT_TRUE(screen->panelEvolveup->IsActive());
    std::vector<std::string> fell;
    for (const UIHeroStatChangedEntry& stat : screen->panelEvolveup->statGrid->Records())
        if (stat.changedValue() < 0) fell.push_back(stat.name);
    EXPECT_THAT(fell, testing::ElementsAre("Health", "Armour"));
    ASSERT_TRUE(Press("btnRightRotate"));
    Frame();
    EXPECT_FALSE(screen->panelEvolveup->IsActive()) << "another hero has lost nothing";
}

TEST_F(RuneScreenTest, OnlyThePlayersOwnHeroesPutThemOn)
{
    Begin({Of(501, RUNE_SLOT_LEFT, 1), {.thing = GameItem, .count = 2, .key = "Stone_HC009"}});
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC009"));
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Manor"));
    UIHeroRunesPanel::Open(501);
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(Press("btnUse"));
    EXPECT_EQ(Worn().size(), 1u);
}

TEST_F(RuneScreenTest, OneThatIsBoundToSomebodyElseChangesOverForATicketThatIsAskedFor)
{
    GameThingInfo bound = Of(501, RUNE_SLOT_LEFT, 13);
    bound.rune.Make().soulBind = "HC002";
    Begin({bound, {.thing = GameItem, .count = 1, .key = "BindRuneLoadTicket"}});
    UIHeroRunesPanel::Open(501);
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(Press("btnUse"));
    EXPECT_THAT(Worn(), testing::IsEmpty());
    ASSERT_TRUE(Press("buttonConfirm"));
    EXPECT_EQ(Worn().size(), 1u);
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->ItemCount("BindRuneLoadTicket"), 0);
}

TEST_F(RuneScreenTest, ASavedSetIsTakenOverFromAnotherHero)
{
    Begin({Of(501, RUNE_SLOT_LEFT, 1), Of(502, RUNE_SLOT_RIGHT, 1), Of(503, RUNE_SLOT_MIDDLE, 1)});
    RuneSnapshot& runes = RuneSnapshot::Mine();
    ASSERT_TRUE(runes.EquipRune(RUNE_SLOT_LEFT, 501, "HC001") && runes.EquipRune(RUNE_SLOT_RIGHT, 502, "HC001"));
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect, {key::forceToTab = HeroSnapshot::kRunesTab}));
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(Press("btnRunePreset"));
    ASSERT_TRUE(Press("btnSave"));
    Run(1);
    const auto* sets = Object::Find("dialog_runepreset")->Get<GameDialogRunePreset>();
    EXPECT_EQ(sets->runePresetGrid->Cell(0)->slotItems->Records()[2].rune.id, 502) << "the place between them is free";
    ASSERT_TRUE(Press("btnClose"));

    ASSERT_TRUE(Press("btnRightRotate"));
    ASSERT_TRUE(runes.EquipRune(RUNE_SLOT_MIDDLE, 503, "HC002"));
    ASSERT_TRUE(Press("btnRunePreset"));
    ASSERT_TRUE(Press("btnLoad"));
    ASSERT_TRUE(Press("buttonNo"));
    Run(1);
    EXPECT_EQ(Worn().size(), 2u) << "the other hero keeps them";
    ASSERT_TRUE(Press("btnLoad"));
    ASSERT_TRUE(Press("buttonConfirm")); // the dialog closes at once; the answer is applied later
    EXPECT_EQ(Worn().size(), 2u);
    Run(1);
    EXPECT_THAT(Worn(), testing::IsEmpty());
    EXPECT_EQ(HeroSnapshot::Heroes().Find("HC002")->info.runes.size(), 2u) << "these and no others";
    EXPECT_TRUE(PlayerMgr::GetLocalPlayer()->GetRune(503));
    server.With("player", [](practice::Player& player) {
        EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().runes.size(), 1u) << "the server thinks so, too";
    });
}

} // namespace
} // namespace kelmor
