#include "assets/LooseBundles.h"
#include "collection/heroes/HeroStats.h"
#include "collection/heroscreen/GameScreenHero.h"
#include "collection/heroscreen/HeroDialogs.h"
#include "collection/items/ItemDialogs.h"
#include "collection/troops/TroopSnapshot.h"
#include "collection/units/UnitTips.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/ui/UIFlaws.h"
#include "player/PlayerMgr.h"
#include "support/GameTest.h"
#include "tests/collection/Practised.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"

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
            player.Change<MSG_PLAYER_DATA_RSP>().campaignHistory = {{.name = "C1_E1_Normal", .score = 90}};
        });
        ASSERT_TRUE(EnterCity());
        ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
        ASSERT_TRUE(Reach("Hero"));
        screen = Object::Find("screen_hero")->Get<GameScreenHero>();
        Frame();
    }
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

TEST_F(HeroScreenTest, TheFingerDrawsTheNextHeroNearer)
{
    Open({});
    const std::string first = HeroSnapshot::Instance().Focused();
    UISelectItemListView& strip = *screen->selectItemListView;
    strip.Tell(OnDragStart_);
    strip.Tell(OnDrag_, Vec2(-150, 0));
    EXPECT_EQ(HeroSnapshot::Instance().Focused(), first); // not before it lifts
    strip.Tell(OnDragEnd_);
    Frame();
    EXPECT_EQ(HeroSnapshot::Instance().Focused(), strip.Records()[1].id);
    EXPECT_EQ(strip.Chosen(), strip.Records()[1].id);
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
    screen->panelEvolveup->skillIcon->Tell(OnPress_, true);
    EXPECT_TRUE(Tips::Shown());
    screen->panelEvolveup->skillIcon->Tell(OnPress_, false);
    Run(1);
    EXPECT_EQ(server.Count(MSG_HERO_IMPROVE_COLORRANK_REQ), 1);
    EXPECT_EQ(Hero("HC001").colorRank, 2);
}

TEST_F(HeroScreenTest, EquipmentCanBeMadeInTwoSteps)
{
    Open({Items("Shield_1", 24)});
    ::kelmor::Hero harl = *HeroSnapshot::Heroes().Find("HC001");
    harl.info.colorRank = 7;
    const auto status = [&] { return EquipmentOf(harl).front().status; };
    ASSERT_EQ(EquipmentOf(harl).front().itemId, "Shield_3");
    EXPECT_NE(status(), HeroEquipItemStatus::Craft);
    PlayerMgr::GetLocalPlayer()->ModItem("Shield_1", 1);
    EXPECT_EQ(status(), HeroEquipItemStatus::Craft);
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

// The list is sorted by power when the screen opens; a hero that is improved later keeps its position under the finger.
TEST_F(HeroScreenTest, NobodyMovesAwayUnderTheFinger)
{
    Open({Items("Elixir_Large", 50)});
    const auto& strip = screen->selectItemListView->Records();
    const auto before = strip;
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero(before.back().id));
    HeroSnapshot::Heroes().AddExp(before.back().id, 2000);
    Run(2);
    ASSERT_GT(strip.back().level, before.back().level) << "it has been filled anew";
    for (std::size_t i = 0; i < before.size(); ++i) EXPECT_EQ(strip[i].id, before[i].id);
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    Frame();
    EXPECT_EQ(strip.front().id, before.back().id);
}

TEST_F(HeroScreenTest, NoElixirIsSpiltAtTheLimit)
{
    Open({Items("Elixir_Large", 5)});
    const std::string hero = HeroSnapshot::Instance().Focused();
    const ItemDef& large = *ItemMgr::GetInfo("Elixir_Large");
    const ItemUseRow& use = *ItemUses::Of(large, UnitKind::Hero);
    EXPECT_GT(use.room(large, hero), 0);
    HeroSnapshot::Heroes().AddExp(hero, HeroSnapshot::Heroes().RoomForExp(hero) - 10);
    EXPECT_EQ(use.room(large, hero), 0) << "it would bring no level";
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

TEST_F(HeroScreenTest, AFingerThatScrollsOrLeavesTheElixirUsesNoMore)
{
    Open({Items("Elixir_Small", 200)});
    const UIWidget* elixir = screen->statLess->expItemListView->items->Cell(0);
    const auto left = [] { return PlayerMgr::GetLocalPlayer()->ItemCount("Elixir_Small"); };
    const auto drag = [&](Vec2 by, double heldFor) {
        const Vec2 from = UITouch::PlaceOf(*std::ranges::find(UIView::All(), elixir, &UIView::Shown::widget)).value();
        Input::Press(0, from);
        Run(heldFor);
        for (int step = 1; step <= 20; ++step) {
            Input::Move(0, from + by * (static_cast<float>(step) / 20));
            Frame();
        }
        const int before = left();
        Run(1);
        EXPECT_EQ(left(), before);
        Input::Release(0);
        Run(0.5);
    };
    const int all = left();
    drag({0, 45}, 0);
    EXPECT_EQ(left(), all) << "it was only scrolled";
    drag({0, -200}, 0.7);
    EXPECT_LT(left(), all);
}

TEST_F(HeroScreenTest, AHandThatRestsBesideAnElixirDoesntUseThemUp)
{
    Open({Items("Elixir_Small", 200)});
    const UIWidget& elixir = *screen->statLess->expItemListView->items->Cell(0);
    const UIRoot& root = *UIRoot::Above(elixir.GetObject());
    const Box seen = UIView::VisibleBox(elixir);
    const auto usedAt = [&](Vec2 place) {
        const int before = Me().ItemCount("Elixir_Small");
        Input::Press(0, root.ToScreen(place));
        Run(1);
        const int used = before - Me().ItemCount("Elixir_Small");
        Input::Release(0);
        Run(1);
        return used;
    };
    EXPECT_EQ(usedAt({seen.right + 15, seen.Center().y}), 0);
    EXPECT_GT(usedAt({seen.Center().x, seen.bottom - 5}), 5) << "a thumb lands too low";

    Input::Press(0, root.ToScreen({seen.right + 15, seen.Center().y}));
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero(screen->selectItemListView->Records()[1].id));
    Run(1);
    const int before = Me().ItemCount("Elixir_Small");
    Input::Press(1, root.ToScreen(seen.Center()));
    Run(0.1);
    Input::Release(1);
    Input::Release(0);
    Run(1);
    EXPECT_EQ(before - Me().ItemCount("Elixir_Small"), 1) << "the first touch was no tap for this hero";
}

TEST_F(HeroScreenTest, BothThumbsCountOnAnElixir)
{
    Open({Items("Elixir_Small", 200)});
    const UIWidget& elixir = *screen->statLess->expItemListView->items->Cell(0);
    const Vec2 place = UIRoot::Above(elixir.GetObject())->ToScreen(UIView::VisibleBox(elixir).Center());
    const int before = Me().ItemCount("Elixir_Small");
    for (int taps = 0; taps < 10; taps += 2) {
        for (const int thumb : {0, 1}) Input::Press(thumb, place);
        Run(0.05);
        for (const int thumb : {0, 1}) Input::Release(thumb);
        Run(0.05);
    }
    EXPECT_EQ(before - Me().ItemCount("Elixir_Small"), 10);

    Input::Press(0, place);
    Run(1);
    const int poured = Me().ItemCount("Elixir_Small");
    Input::Press(1, place);
    Run(0.1);
    for (const int thumb : {1, 0}) Input::Release(thumb);
    Run(0.1);
    EXPECT_EQ(poured - Me().ItemCount("Elixir_Small"), 1) << "the thumb that held it hasn't tapped";
}

TEST_F(HeroScreenTest, AHeldElixirCelebratesWhenTheFingerLifts)
{
    Open({Items("Elixir_Large", 50)});
    const int level = Hero("HC001").level;
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
    Frame();
    const auto& elixirs = screen->statLess->expItemListView->items;
    UIExpItem& elixir = *elixirs->Cell(static_cast<int>(elixirs->Count()) - 1); // the large ones come last
    elixir.Tell(OnPress_, true);
    Run(0.65);
    ASSERT_GT(Hero("HC001").level, level + 1);
    EXPECT_EQ(screen->statLess->labelLevel->GetText(), std::to_string(Hero("HC001").level)); // increases during the press
    EXPECT_FALSE(screen->panelEvolveup->IsActive());
    elixir.Tell(OnPress_, false);
    ASSERT_TRUE(screen->panelEvolveup->IsActive());
    const UIHeroStatChangedEntry& first = screen->panelEvolveup->statGrid->Records().front();
    EXPECT_EQ(first.oldValue, static_cast<float>(level));
    EXPECT_EQ(first.newValue, static_cast<float>(Hero("HC001").level));
}

TEST_F(HeroScreenTest, EnoughStonesWakeAStatue)
{
    Open({Items("Stone_HC012", 4), Items("Wildcard_Hero", 9)});
    UseLooseBundles(SourceFolder("data/bundles"));
    HeroSnapshot& heroes = HeroSnapshot::Instance();
    ASSERT_TRUE(heroes.SwitchToHero("HC012"));
    Frame();
    EXPECT_FALSE(heroes.CurrentHero().canSummon);
    ASSERT_TRUE(Press("tabSkill"));
    EXPECT_GT(screen->panelAbility->items->Count(), 0U); // can be read before the hero is called
    ASSERT_TRUE(Press("tabMain"));
    UIExpItem& wildcard = *screen->statLess->addProTrans->items->Cell(0);
    for (int hold = 0; hold < 2; ++hold) {
        wildcard.Tell(OnPress_, true);
        Run(1.5); // the hero uses no more than needed
        wildcard.Tell(OnPress_, false);
        wildcard.Tell(OnClick_);
        if (hold > 0) break;
        EXPECT_EQ(PlayerMgr::GetLocalPlayer()->ItemCount("Wildcard_Hero"), 9) << "it would fit others, too";
        ASSERT_TRUE(Press("buttonConfirm"));
        Frame();
        EXPECT_EQ(PlayerMgr::GetLocalPlayer()->ItemCount("Wildcard_Hero"), 8);
    }
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->ItemCount("Stone_HC012"), 10);
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->ItemCount("Wildcard_Hero"), 3);
    screen->btnSummon->Tell(OnClick_); // Press would wait until the dialog has faded in
    ASSERT_TRUE(Wait("the statue", [&] { return screen->heroModel->IsBursting(); }));
    ASSERT_TRUE(Wait("the hero", [&] { return !screen->heroModel->IsBursting(); }));
    EXPECT_FALSE(GameUI::IsAnyDialogOpened()) << "it would have covered the statue";
    ASSERT_TRUE(Wait("the greeting", [] { return GameUI::IsDialogOpened("HeroSummoned"); }));
    EXPECT_TRUE(heroes.CurrentHero().IsOwned());
    EXPECT_EQ(heroes.Focused(), "HC012");
    EXPECT_EQ(server.Count(MSG_USE_WILDCARD_STONE_REQ), 2);
    EXPECT_EQ(Hero("HC012").state, HERO_STATE_READY); // the server agrees
}

TEST_F(PractisedTest, OnlyScarceItemsThatFitOthersAreAskedAbout)
{
    struct Case
    {
        const char* item;
        UnitKind on;
        const char* unit;
        bool isAsked;
        const char* other = ""; // selected while the question is open
    };
    using enum UnitKind;
    for (const auto& [item, on, unit, isAsked, other] : {Case{"Elixir_Small", UnitKind::Hero, "HC002", false},
                                                         {"Wildcard_Hero", UnitKind::Hero, "HC002", true, "HC003"},
                                                         {"Elixir_Small", Troop, "2", false},
                                                         {"Stone_Pikemen", Troop, "2", false},
                                                         {"Wildcard_Troop", Troop, "2", true, "1"},
                                                         {"Bond_MaxOath", Troop, "1", true},
                                                         {"Plan_Small", UnitKind::Tower, "Kettle", false},
                                                         {"Stone_Kettle", UnitKind::Tower, "Kettle", false},
                                                         {"Cornerstone", UnitKind::Tower, "Kettle", true, "Watchtower"},
                                                         {"Wildcard_Unit", UnitKind::Tower, "Kettle", true}}) {
        SCOPED_TRACE(item);
        Me().ModItem(item, 10);
        const int before = Me().ItemCount(item);
        UIExpItemListView& list = Object::Make("list").Add<UIExpItemListView>();
        list.Show("", on, unit);
        const auto tap = [&] {
            list.Tell(Message<std::string>{"OnItemPress"}, std::string(item));
            list.Tell(OnItemClicked_, ItemThing(*ItemMgr::GetInfo(item), 1));
        };
        tap();
        if (*other) {
            list.Show("", on, other);
            EXPECT_TRUE(voice.Press("ITEM/FITS_OTHERS"));
            Frame();
            EXPECT_EQ(Me().ItemCount(item), before) << "the player was asked about another one";
            list.Show("", on, unit);
            tap();
        }
        EXPECT_EQ(Me().ItemCount(item), before - (isAsked ? 0 : 1));
        EXPECT_EQ(voice.Press("ITEM/FITS_OTHERS"), isAsked);
        Frame();
        EXPECT_EQ(Me().ItemCount(item), before - 1);
        tap();
        EXPECT_EQ(Me().ItemCount(item), before - 2);
        list.GetObject().DestroyNow();
    }
}

TEST_F(PlayerTest, ASmallChangeOfALargeStatIsShownAsADifference)
{
    auto& row = Object::Make("row", &root->GetObject()).Add<UIHeroStatLevelupItem>();
    for (const auto& [before, after, shownBefore, shownAfter] :
         {std::tuple(980.0f, 1004.0f, "980", "1K"), {11410.0f, 11434.0f, "", "+24"}, {11434.0f, 11410.0f, "", "-24"}}) {
        row.Show({.name = "Health", .oldValue = before, .newValue = after});
        EXPECT_EQ(row.labelValueOld->GetText(), shownBefore);
        EXPECT_EQ(row.labelValueNew->GetText(), shownAfter);
    }
}

TEST_F(HeroScreenTest, WhoeverLeavesAtOnceStillMeetsTheNewHero)
{
    Open({Items("Stone_HC012", 10)});
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC012"));
    Frame();
    screen->btnSummon->Tell(OnClick_);
    Run(0.3);
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Wait("the greeting", [] { return GameUI::IsDialogOpened("HeroSummoned"); }));
}

TEST_F(HeroScreenTest, AnAbilityIsRaisedAndShown)
{
    server.With("player", [](practice::Player& player) {
        for (MsgHeroInfo& hero : player.Change<MSG_PLAYER_DATA_RSP>().heroInfo) hero.heroInfo.Make().level = 5;
        player.Give({{.thing = GameAbilityCurrency, .count = 1000}});
    });
    Open({});
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
    ASSERT_TRUE(screen->GetObject().Get<TabManager>()->SwitchToTab("skill"));
    Frame();
    Frame();
    const std::string next = screen->panelAbility->infoPopup->labelNextStats->GetText();
    ASSERT_FALSE(next.empty());
    ASSERT_TRUE(screen->panelAbility->items->Cell(0));
    screen->panelAbility->items->Cell(0)->buttonUpgrade->Tell(OnClick_);
    Run(2);
    EXPECT_EQ(Hero("HC001").abilityLevels[1], 2);
    EXPECT_NE(screen->panelAbility->infoPopup->labelNextStats->GetText(), next);

    screen->panelAbility->infoPopup->buttonPreview->Tell(OnClick_);
    EXPECT_TRUE(screen->abilityWindow->IsActive());
    screen->abilityWindow->buttonClose->Tell(OnClick_);
    EXPECT_FALSE(screen->abilityWindow->IsPlaying());
}

TEST_F(HeroScreenTest, AHeldPlusStopsWhenTheOtherHandChoosesAnotherHero)
{
    server.With("player", [](practice::Player& player) {
        for (MsgHeroInfo& hero : player.Change<MSG_PLAYER_DATA_RSP>().heroInfo) hero.heroInfo.Make().level = 60;
    });
    Open({{.thing = GameAbilityCurrency, .count = 100000}});
    ASSERT_TRUE(screen->GetObject().Get<TabManager>()->SwitchToTab("skill"));
    Run(0.5);
    const auto placeOf = [](const UIWidget* widget) {
        return UITouch::PlaceOf(*std::ranges::find(UIView::All(), widget, &UIView::Shown::widget)).value();
    };
    const auto mana = [] { return PlayerMgr::GetLocalPlayer()->GetResource(ResAbilityCurrency); };
    for (const float drag : {0.0f, 150.0f}) { // taps the last portrait, then drags the strip to the one before
        const std::string hero = HeroSnapshot::Instance().Focused();
        const int all = mana();
        Input::Press(0, placeOf(screen->panelAbility->items->Cell(0)->buttonUpgrade.Get()));
        Run(0.8);
        const int left = mana();
        EXPECT_LT(left, all);
        const Vec2 portrait = placeOf(screen->selectItemListView->Cell(2));
        Input::Press(1, portrait);
        Input::Move(1, portrait + Vec2(drag, 0));
        Input::Release(1);
        Frame();
        EXPECT_NE(HeroSnapshot::Instance().Focused(), hero);
        ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero(screen->selectItemListView->Records()[1].id)); // and one more
        Run(1);
        Input::Release(0);
        Run(0.5);
        EXPECT_EQ(mana(), left);
    }
}

TEST_F(HeroScreenTest, ALongAbilityCanBeReadInItsToolTip)
{
    Open({});
    UIHeroAbilityInfo ability = HeroSnapshot::Instance().Abilities().back();
    ability.stats1 = "Below 30% health, a shield against 515 damage rises for 10 seconds, once a battle.";
    ability.stats2.clear();
    Tips::Show(UIProfessionAbility{ability, false}, screen->GetObject());
    Run(0.5);
    EXPECT_THAT(FindFlaws(), testing::Each(testing::Not(testing::HasSubstr("UIProfessionTips"))));
    EXPECT_FALSE(dynamic_cast<UIProfessionTips&>(*Tips::Shown()).labelNext->IsActive()) << "it has no next level";
}

TEST_F(HeroScreenTest, TheStatsNameWhatTheSoldiersCanDo)
{
    server.With("player", [](practice::Player& player) {
        MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
        TroopInfo& pikemen = data.troops.at(1);
        pikemen.unlock = true;
        pikemen.level = 10;
        pikemen.abilityId = 1;
        pikemen.tacitValue = 150; // twice the usual effect
        pikemen.heroId = "HC001";
        for (MsgHeroInfo& hero : data.heroInfo)
            if (hero.heroInfo->id == "HC001") hero.heroInfo.Make().troopId = 1;
    });
    Open({});
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
    ASSERT_TRUE(screen->GetObject().Get<TabManager>()->SwitchToTab("stats"));
    Frame();
    const UITroopItemDetailInfo pikemen = *GetAuxiliaryDetail("1");
    EXPECT_THAT(screen->statMore->labelTroop->GetText(),
                testing::AllOf(testing::HasSubstr(pikemen.mainStats), testing::HasSubstr(pikemen.randomSkill.stats1)));
}

TEST_F(HeroScreenTest, AnAbilityFillsTheScreenIfThePlayerWishes)
{
    Open({});
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
    ASSERT_TRUE(screen->GetObject().Get<TabManager>()->SwitchToTab("skill"));
    Frame();
    UIAbilityWindow& window = *screen->abilityWindow;
    const auto watch = [&] { screen->panelAbility->infoPopup->buttonPreview->Tell(OnClick_); };
    watch();
    const Vec2 usual = window.uiTexture->Size();
    window.buttonFullscreen->Tell(OnClick_);
    const UIRoot& root = *UIRoot::Above(window.GetObject());
    EXPECT_EQ(window.frame->Size(), Vec2(root.ActiveWidth(), root.ActiveHeight()));
    EXPECT_EQ(window.GetObject().Position(), root.GetObject().Position());
    window.Vanish();
    watch(); // the choice is remembered
    EXPECT_EQ(window.frame->Width(), root.ActiveWidth());
    window.buttonFullscreen->Tell(OnClick_);
    EXPECT_EQ(window.uiTexture->Size(), usual);
}

TEST_F(HeroScreenTest, ADotTellsThatTheManaSuffices)
{
    server.With("player", [](practice::Player& player) {
        for (MsgHeroInfo& hero : player.Change<MSG_PLAYER_DATA_RSP>().heroInfo) hero.heroInfo.Make().level = 2;
    });
    Open({});
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
    Player& me = *PlayerMgr::GetLocalPlayer();
    const auto price = HeroMgr::GetAbilityPrice(*HeroSnapshot::Heroes().Find("HC001"), 1);
    ASSERT_TRUE(price);
    for (const int mana : {price->amount - 1, price->amount}) {
        me.AddResource(ResAbilityCurrency, mana - me.GetResource(ResAbilityCurrency));
        Notices::Touch("HeroAbility");
        EXPECT_EQ(Notices::Has("HeroAbility"), mana == price->amount);
    }
    ASSERT_TRUE(HeroSnapshot::Instance().UpgradeAbility(1));
    me.AddResource(ResAbilityCurrency, 1000);
    Notices::Touch("HeroAbility");
    EXPECT_FALSE(Notices::Has("HeroAbility")); // the hero's level is too low
}

TEST_F(HeroScreenTest, ALookIsTriedOnAndOnlyOnesOwnIsWorn)
{
    Open({});
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
    Frame();
    ASSERT_TRUE(Press("buttonHeroSkin"));
    Tips::Show(Things::Of(GameItem).explain(ThingOf(GameItem, 1, "Skin_HarlGold")), screen->GetObject());
    EXPECT_TRUE(dynamic_cast<UIPopHeroSkinTips*>(Tips::Shown())); // in person
    Tips::Hide();
    screen->Tell(HeroSkinSlotSelected_, 1);
    ASSERT_TRUE(Press("buttonSkinConfirm"));
    EXPECT_EQ(Hero("HC001").skinSlot, 0);
    server.With("player", [](practice::Player& player) { player.Give({Items("Skin_HarlGold", 1)}); });
    PlayerMgr::GetLocalPlayer()->ModItem("Skin_HarlGold", 1);
    screen->Tell(HeroSkinSlotSelected_, 1);
    ASSERT_TRUE(Press("buttonSkinConfirm"));
    EXPECT_EQ(Hero("HC001").skinSlot, 1);
    EXPECT_TRUE(screen->selectItemListView->IsActive());
}

TEST_F(HeroScreenTest, AnOfficeIsTakenForItsItems)
{
    server.With("player", [](practice::Player& player) {
        for (MsgHeroInfo& hero : player.Change<MSG_PLAYER_DATA_RSP>().heroInfo) hero.heroInfo.Make().star = 2;
    });
    Open({Items("GateKey", 10)});
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
    const int power = Hero("HC001").power;
    for (int tap = 0; tap < 2; ++tap) ASSERT_TRUE(HeroSnapshot::Instance().UnlockCommander(true));
    ASSERT_TRUE(Wait("the office", [] { return Hero("HC001").commander->soloCmdId == "GateWatch"; }));
    EXPECT_GT(Hero("HC001").power, power);
    const auto health = [](std::string_view office) {
        return GetHeroStats("HC001", 1, 1, 2, {}, office).Int(HeroStatsEnum::Health);
    };
    EXPECT_EQ(health("GateWatch"), health("") + 1500);
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->ItemCount("GateKey"), 0);
    EXPECT_FALSE(HeroSnapshot::Instance().UnlockCommander(true));
    EXPECT_EQ(server.Count(MSG_UNLOCK_SOLO_CMD_REQ), 1);
}

struct SearchTest : HeroScreenTest
{
    void Open(int rank)
    {
        server.With("player", [&](practice::Player& player) {
            for (MsgHeroInfo& hero : player.Change<MSG_PLAYER_DATA_RSP>().heroInfo) hero.heroInfo.Make().colorRank = rank;
        });
        HeroScreenTest::Open({});
        ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
        Frame();
        screen->statLess->equipments->Cell(0)->Tell(OnClick_);
        Run(0.5);
    }
};

TEST_F(SearchTest, WhoeverLookedForAnItemFindsThePlacesAgain)
{
    Open(1);
    ASSERT_TRUE(screen->heroRelicFromPanel->IsActive());
    ASSERT_TRUE(Press("buttonLink"));
    ASSERT_TRUE(Reach("BattlePveSetup"));
    EXPECT_TRUE(Press("btnBack"));
    ASSERT_TRUE(Reach("Hero"));
    Run(0.5);
    EXPECT_TRUE(screen->heroRelicFromPanel->IsActive());

    ASSERT_TRUE(Press("buttonLink"));
    ASSERT_TRUE(Reach("BattlePveSetup"));
    ASSERT_TRUE(SwitchTo(ContextNodeType::Manor)); // home another way: the search is over
    // Reach would start the fight: its button is the only one while the city is awaited.
    ASSERT_TRUE(Wait("the city", [] { return GameUI::CurrentScreen() == "Manor" && LevelMgr::Instance().IsFinished(); }, 60));
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    Run(0.5);
    EXPECT_FALSE(screen->heroRelicFromPanel->IsActive());
}

TEST_F(GameTest, ThePlacesOpenAgainAfterTheShopAndAfterAVisit)
{
    settings["UserName"] = "practice";
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::ItemManage));
    ASSERT_TRUE(Reach("Inventory"));
    ShowItemInfo("Shield_1");
    const auto areShown = [] { return GameUI::CurrentScreen() == "Inventory" && GameUI::IsDialogOpened("InventoryInfo"); };
    ASSERT_TRUE(Wait("the places", areShown));
    Run(1); // until the dialog has faded in
    Object& costs = Object::FindAll<GameDialogInventoryItemInfo>().front()->sweepPanel->GetObject();
    costs.Children().front()->Get<UIResourceIndicator>()->Tell(OnClick_);
    ASSERT_TRUE(Wait("the shop", [] { return Shows("Emporium"); })); // Reach would close the places first
    ASSERT_TRUE(Press("EmporiumBack"));
    ASSERT_TRUE(Wait("the places", areShown));

    ASSERT_TRUE(Press("buttonLink"));
    ASSERT_TRUE(Reach("BattlePveSetup"));
    ASSERT_TRUE(Press("btnBack"));
    ASSERT_TRUE(Wait("the places", areShown));
}

TEST_F(SearchTest, AndWhatItShallBeMadeInto)
{
    Open(4);
    ASSERT_TRUE(GameUI::IsDialogOpened("InventoryCraft"));
    ASSERT_TRUE(Press("buttonCraft")); // there is nothing to make it of
    ASSERT_TRUE(Wait("the places", [] { return GameUI::IsDialogOpened("InventoryInfo"); }));
    ASSERT_TRUE(Press("buttonLink"));
    ASSERT_TRUE(Reach("BattlePveSetup"));
    EXPECT_FALSE(GameUI::IsDialogOpened("InventoryCraft"));
    ASSERT_TRUE(Press("btnBack"));
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(Wait("the recipe", [] { return GameUI::IsDialogOpened("InventoryCraft"); }));
}

} // namespace
} // namespace kelmor
