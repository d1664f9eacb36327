#include "collection/heroscreen/GameScreenHero.h"
#include "collection/spells/GameScreenSpell.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/units/Favourites.h"
#include "core/Nodes.h"
#include "modes/city/UIBuildingHUD.h"
#include "net/PlayerMessage.h"
#include "server/Time.h"

#include "Brewery.h"
#include "engine/Find.h"

#include <random>

// The spells' stock, in the city and between two answers.
namespace kelmor
{
namespace
{
using State = UISpellInfo::State;

TEST_F(BreweryTest, FavouritesOutlastARestart)
{
    Begin();
    FavoriteSpellMgr::All.Mark("Spell_Calm", true);
    Run(1);
    LogIn("practice");
    spells().Refresh();
    Run(1);
    EXPECT_TRUE(FavoriteSpellMgr::HasFavoriteSpell("Spell_Calm"));
}

TEST_F(BreweryTest, WhatWaitsInTheLineCostsNothing)
{
    Begin();
    for (int i = 0; i < 5; ++i) Brew("Spell_Calm");
    Run(1);
    EXPECT_EQ(SpellsProvider::GetBrewTotalTime(), SpellsProvider::Stock().BrewLeftTime());
    EXPECT_EQ(SpellsProvider::GetCompletePrice(), 30);
}

TEST_F(BreweryTest, AnOldAnswerHidesNoBrew)
{
    Begin();
    server.Next({.on = "MSG_SPELL_REQ", .delay = 1});
    spells().Refresh(); // the screen opens, or a countdown ends
    Run(0.3);
    Brew("Spell_Calm");
    spells().Refresh();
    Run(5);
    EXPECT_EQ(SpellsProvider::Stock().Count(), 1);
}

// The data that a refusal reloads is older than the brew.
TEST_F(BreweryTest, ABrewedRuneStaysAwayWhenThePlayerIsReloaded)
{
    Begin();
    const int rune = Me().RuneBag().begin()->first;
    server.Next({.on = "MSG_PLAYER_DATA_REQ", .delay = 1});
    PlayerMessage::SendPlayerDataReq(-1);
    Run(0.3);
    spells().SetSacrifice(std::to_string(rune));
    spells().CheckBrewItem("Spell_Calm");
    voice.Press("RUNE/BREW_HIGH_LEVEL_CONTENT"); // if it is one
    Run(5);
    EXPECT_EQ(SpellsProvider::Stock().Count(), 1);
    EXPECT_FALSE(Me().GetRune(rune));
}

TEST_F(BreweryTest, AnAnswerWithoutItsRecordHidesNoSpells)
{
    Begin();
    Brew("Spell_Calm");
    Run(1);
    server.Next({.on = "MSG_SPELL_BREW_REQ", .bare = true});
    Brew("Spell_Rain");
    Run(3);
    EXPECT_EQ(SpellsProvider::Stock().Count(), 2);
}

TEST_F(BreweryTest, ASpellServesOneFight)
{
    Begin();
    Brew("Spell_Calm");
    spells().CompleteSpell();
    ASSERT_TRUE(voice.Press("SPELL/CONFIRM_COMPLETE_SPELL_CONTENT"));
    SpellInventory& stock = SpellsProvider::Stock();
    ASSERT_TRUE(Wait("the spell", [&] { return stock.PreUseSpell(); }));
    stock.Use();
    server.Next({.on = "MSG_SPELL_USE_REQ", .delay = 3});
    spells().ConfirmUse();
    Run(0.5);
    EXPECT_FALSE(stock.PreUseSpell());
}

TEST_F(BreweryTest, TwoSpellsCastAreTwoSpellsUsed)
{
    Begin();
    Brew("Spell_Calm");
    Brew("Spell_Rain");
    spells().CompleteSpell();
    ASSERT_TRUE(voice.Press("SPELL/CONFIRM_COMPLETE_SPELL_CONTENT"));
    SpellInventory& stock = SpellsProvider::Stock();
    ASSERT_TRUE(Wait("the spells", [&] { return std::ranges::count(stock.All(), State::Complete, &UISpellInfo::state) == 2; }));
    stock.Use(); // the end of this battle is refused
    stock.Use(); // the next one
    spells().ConfirmUse();
    Run(1);
    EXPECT_TRUE(stock.All().empty());
}

TEST_F(BreweryTest, TwoRefusedBrewsGiveBothIngredientsBack)
{
    Begin();
    const int thyme = Me().ItemCount("Ingredient_Thyme"), gold = Me().GetResource(ResGoldCurrency);
    server.With("practice", [&](practice::Player& player) { player.Take({{.thing = GameGoldCurrency, .count = gold}}); });
    Brew("Spell_Calm");
    Brew("Spell_Calm");
    Run(2);
    EXPECT_EQ(Me().ItemCount("Ingredient_Thyme"), thyme);
}

// Brews, fights, refusals and late answers as they come: in the end both sides have the same in the kettles, and the same
// herbs.
TEST_F(BreweryTest, AfterAWildEveningBothSidesCountTheSame)
{
    Begin();
    server.With("practice", [](practice::Player& player) {
        player.Give({{.thing = GameItem, .count = 200, .key = "Ingredient_Thyme"},
                     {.thing = GameGoldCurrency, .count = 100'000},
                     {.thing = GameGemCurrency, .count = 5000}});
    });
    constexpr const char* kRequests[]{"MSG_SPELL_BREW_REQ", "MSG_SPELL_USE_REQ", "MSG_SPELL_REMOVE_REQ",
                                      "MSG_SPELL_COMPLETE_REQ", "MSG_SPELL_REQ"};
    std::mt19937 chance(7);
    const auto roll = [&chance](std::size_t below) { return static_cast<std::size_t>(chance()) % below; };
    SpellInventory& stock = SpellsProvider::Stock();
    int brews = 0, casts = 0;
    for (int deed = 0; deed < 200; ++deed) {
        if (roll(3) == 0)
            server.Next({.on = kRequests[roll(5)], .delay = roll(2) ? 0.0 : 1.5, .refuse = roll(2) ? SYSTEM : NONE});
        switch (roll(6)) {
        case 0:
            spells().CompleteSpell();
            voice.Press("SPELL/CONFIRM_COMPLETE_SPELL_CONTENT");
            break;
        case 1:
            casts += stock.PreUseSpell() != nullptr;
            stock.Use();
            spells().ConfirmUse();
            break;
        case 2:
            if (stock.All().empty()) break;
            spells().RemoveSpellInfo(stock.All()[roll(stock.All().size())]);
            voice.Press("SPELL/REMOVE_CONTENT");
            break;
        default:
            brews += !stock.IsFull();
            Brew(roll(2) ? "Spell_Calm" : "Spell_Rain");
        }
        Run(0.4 * static_cast<double>(roll(3)));
    }
    server.Calm();
    Run(5);
    spells().Refresh();
    Run(2);
    EXPECT_GT(brews, 20);
    EXPECT_GT(casts, 5);
    std::vector<std::string> here, there;
    for (const UISpellInfo& spell : stock.All()) here.push_back(spell.id);
    int herbs = 0;
    server.With("practice", [&](practice::Player& player) {
        const MsgSpellRsp& told = player.Get<MSG_SPELL_RSP>();
        for (const auto* list : {&told.spellInventory, &told.spellPending})
            for (const SpellItemNetwork& spell : *list) there.emplace_back(spell.spellBookId);
        const auto& items = player.Get<MSG_PLAYER_DATA_RSP>().items;
        if (const auto* thyme = FindIn(items, "Ingredient_Thyme", &PropertyItem::name)) herbs = thyme->number;
    });
    EXPECT_EQ(here, there);
    EXPECT_EQ(Me().ItemCount("Ingredient_Thyme"), herbs);
}

// ---- by taps

struct CityStockTest : CityBreweryTest
{
    void Pass(int seconds) // on both sides
    {
        if (practice::s_saidTime == 0) practice::s_saidTime = practice::Now();
        for (; seconds > 0; --seconds) {
            ++practice::s_saidTime;
            Run(1);
        }
    }
    // Creates `count` spells that are brewing for a minute each.
    void Brewing(int count)
    {
        server.With("player", [count](practice::Player& me) {
            me.Give({{.thing = GameItem, .count = 1, .key = "Spell_Calm"}});
            for (int i = 0; i < count; ++i)
                me.Change<MSG_SPELL_RSP>().spellInventory.push_back(
                    {.spellBookId = "Spell_Calm", .isComplete = false, .leftTime = -1, .minLevel = 1, .maxLevel = 2});
        });
        ASSERT_TRUE(EnterCity());
        ASSERT_TRUE(Wait("the kettles", &IsBrewing));
    }
    static const UIBuildingHUD& Plate() { return *Brewery().GetBuildingHUD(); }
};

const std::vector<GameThingInfo> kForABrew{{.thing = GameItem, .count = 1, .key = "Spell_Hail"},
                                           {.thing = GameItem, .count = 1, .key = "Spell_Calm"},
                                           {.thing = GameItem, .count = 2, .key = "Ingredient_Thyme"},
                                           {.thing = GameGoldCurrency, .count = 5000}};

TEST_F(CityStockTest, WhatIsReadyComesAlongToTheFight)
{
    Brewing(1);
    Pass(70);
    ASSERT_TRUE(Press("buttonBattle"));
    ASSERT_TRUE(Wait("the map", [] { return GameUI::CurrentScreen() == "Campaign" && GameUI::IsIdle(); }, 60));
    ASSERT_TRUE(Press("Fight"));
    ASSERT_TRUE(Reach("BattlePveEditTeam"));
    Run(1);
    EXPECT_TRUE(PlayTest::Press("spellSelectBtn")) << "the chosen spell lies on the button";
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    Run(2);
    EXPECT_TRUE(SpellsProvider::Stock().PreUseSpell());
}

TEST_F(CityStockTest, TheCitysBarEnds)
{
    Brewing(3);
    Pass(220);
    EXPECT_FALSE(Plate().progressBar->GetObject().IsActiveSelf());
}

TEST_F(CityStockTest, AHeartLeavesTheBookOpen)
{
    server.With("player", [](practice::Player& me) { me.Give(kForABrew); });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(BrewByTaps());
    Run(1); // the server has said so as well
    const auto screen = Object::FindAll<GameScreenSpell>().front();
    screen->gridItems->Cell(1)->Tell(OnClick_);
    Run(0.3);
    ASSERT_TRUE(Press("btnCheckBox"));
    Run(0.5);
    EXPECT_TRUE(screen->btnCheckBox->IsActive());
}

TEST_F(CityStockTest, OnlyASpellInAKettleCanBeFinishedForGems)
{
    server.With("player", [](practice::Player& me) {
        me.Give(kForABrew);
        const SpellItemNetwork ready{.spellBookId = "Spell_Calm", .isComplete = true, .level = 1};
        const SpellItemNetwork waits{.spellBookId = "Spell_Hail", .leftTime = -1, .minLevel = 1, .maxLevel = 2};
        me.Change<MSG_SPELL_RSP>() = {.spellInventory = {ready, ready, waits}, .spellPending = {waits, ready}};
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(EnterBrewery());
    Run(1);
    const auto screen = Object::FindAll<GameScreenSpell>().front();
    const auto hasPrice = [&](UIInventorySpellInfo* spell) {
        spell->Tell(OnClick_);
        Frame();
        return screen->btnSingleComplete->IsActive();
    };
    EXPECT_TRUE(hasPrice(screen->completeItem->Cell(2)));
    EXPECT_FALSE(hasPrice(screen->pendingItem->Cell(0)));
    EXPECT_FALSE(hasPrice(screen->pendingItem->Cell(1)));
}

TEST_F(CityStockTest, TheFirstBrewIsSeenInTheCity)
{
    ASSERT_TRUE(EnterCity());
    server.With("player", [](practice::Player& me) { me.Give(kForABrew); });
    SpellsProvider::Instance().Refresh();
    ASSERT_TRUE(Wait("the book", [] { return SpellsProvider::HasSpellBook(); }));
    Run(3);
    ASSERT_TRUE(BrewByTaps());
    ASSERT_TRUE(Press("btnClose"));
    ASSERT_TRUE(Reach("Manor"));
    Run(2);
    EXPECT_TRUE(Plate().progressBar->GetObject().IsActiveSelf());
}

struct SoldTroopTest : GameTest
{};

TEST_F(SoldTroopTest, ASoldTroopIsntChosenStill)
{
    server.With("player", [](practice::Player& me) {
        auto& data = me.Change<MSG_PLAYER_DATA_RSP>();
        data.troops.at(1).unlock = true;
        data.troops.at(1).heroId = "HC001";
        data.heroInfo.at(0).heroInfo.Make().troopId = 1;
        data.troops.push_back({.type = "Ironbeards", .star = 3, .level = 1, .colorRank = 1, .index = "20", .unlock = true});
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(Press("tabTroops"));
    Run(0.5);
    const auto panel = Object::Find("screen_hero")->Get<GameScreenHero>()->troopOverride;
    panel->troopGrid->Cell(1)->Tell(OnClick_);
    Run(0.3);
    ASSERT_TRUE(TakeSteps({{"HeroTroop", "TroopOverride"}, {"btnSellTroop"}, {"buttonConfirm"}}));
    Run(2);
    ASSERT_TRUE(Reach("TroopOverride"));
    ASSERT_TRUE(TakeSteps({{"buttonReturn", "Hero"}}));
    Run(0.5);
    EXPECT_TRUE(panel->btnAssign->IsActive()) << panel->tip->GetText();
}

} // namespace
} // namespace kelmor
