#include "collection/runes/RuneViews.h"
#include "collection/spells/UISpellAbility.h"
#include "collection/units/Favourites.h"

#include "Brewery.h"

namespace kelmor
{
namespace
{

using State = UISpellInfo::State;

TEST(SpellRulesTest, TheIngredientsWorthLiftsTheLevels)
{
    const struct
    {
        int player, worth, highest;
        SpellLevels::Rules rules;
        SpellLevels levels;
    } cases[] = {{20, 50, 30, {}, {21, 23}},
                 {20, 50, 22, {}, {21, 22}},
                 {40, 50, 30, {}, {30, 30}},
                 {20, 0, 30, {}, {20, 20}},
                 {20, 50, 30, {.minDivisor = 6, .maxDivisor = 0}, {21, 20}}};
    for (const auto& one : cases)
        EXPECT_EQ(SpellLevels::Of(one.player, one.worth, one.highest, one.rules), one.levels)
            << one.worth << " " << one.highest;
}

TEST(SpellRulesTest, WhatIsLeftOfABrewingCostsItsShare)
{
    const ResSpellInfo spell{.brewTime = 60, .brewPrice = 100, .BrewPriceGrowPerLevel = 20, .completePrice = 100};
    EXPECT_EQ(spell.GetCompletePrice(20), 34);
    EXPECT_EQ(spell.GetCompletePrice(60), 100);
    EXPECT_EQ(spell.GetCompletePrice(0), 0);
    EXPECT_EQ(spell.GetBrewPrice(-1), 100);
    EXPECT_EQ(spell.GetBrewPrice(3), 160);
}

TEST(SpellRulesTest, ABrewIsPaidWithWhatItsSheetNames)
{
    const struct
    {
        const char* cell;
        GameThing thing;
    } cases[] = {{"", GameGoldCurrency},
                 {"GoldCurrency", GameGoldCurrency},
                 {"GameGoldCurrency", GameGoldCurrency},
                 {"ResFoodCurrency", GameFoodCurrency},
                 {"GemCurrency", GameGemCurrency},
                 {"nothing like that", GameGoldCurrency}};
    for (const auto& one : cases) {
        const GameThingInfo cost = BrewCost({.currency = one.cell, .brewPrice = 100}, 5, false);
        EXPECT_EQ(cost.thing, one.thing) << one.cell;
        EXPECT_EQ(cost.count, 100);
    }
    EXPECT_EQ(BrewCost({.currency = "Shard"}, 5, true).key, "Shard");
}

TEST_F(PlayerTest, APreviewShowsAndSoundsWhatTheFightDoes)
{
    EXPECT_EQ(UISpellAbility::EffectOf("Rain"), "fx_rain");
    EXPECT_EQ(UISpellAbility::SoundOf("Rain"), "battle_heal");
    EXPECT_EQ(UISpellAbility::EffectOf("nothing like that"), "");
}

struct SpellTest : PlayerTest
{
    SpellTest() { Load({.name = "Ansa", .level = 20}); }
    static SpellItemNetwork Spell(const char* book, bool isComplete, int leftTime, int level = 0)
    {
        return {.spellBookId = book, .isComplete = isComplete, .leftTime = leftTime, .level = level};
    }
    SpellInventory& stock = SpellsProvider::Stock();
};

TEST_F(SpellTest, TimeGoesOnAfterTheAnswer)
{
    stock.UpdateSpells(
        {.spellInventory = {Spell("Spell_Rain", true, 0, 20), Spell("Spell_Calm", false, 30), Spell("Spell_Rain", false, 0)},
         .spellPending = {Spell("Spell_Hail", false, 0)}});
    EXPECT_EQ(stock.BrewLeftTime(), 30 + 180); // what waits in the line isn't in a kettle
    EXPECT_EQ(stock.BrewTotalTime(), 180 + 60 + 180);
    EXPECT_EQ(stock.All()[2].state, State::Waiting); // 0 seconds are left, and yet it isn't ready
    Run(10);
    EXPECT_EQ(stock.BrewLeftTime(), 20 + 180);
    Run(21);
    EXPECT_TRUE(stock.All()[1].IsDone());
    EXPECT_EQ(stock.BrewLeftTime(), 180);
}

TEST_F(SpellTest, TheCastSpellIsUsedUpOnceAndNoOther)
{
    stock.UpdateSpells({.spellInventory = {Spell("Spell_Calm", false, 30), Spell("Spell_Rain", true, 0, 20),
                                           Spell("Spell_Hail", true, 0, 21), Spell("Spell_Hail", true, 0, 25)}});
    EXPECT_EQ(stock.PreUseSpell()->id, "Spell_Rain"); // nothing was chosen
    stock.SetPreUseSpell(stock.All()[3]);
    EXPECT_EQ(stock.PreUseSpell()->level, 25);
    // Where a spell isn't allowed, the next one is used.
    const auto mayUse = [](std::string_view id) { return id != "Spell_Hail"; };
    EXPECT_EQ(stock.PreUseSpell(mayUse)->id, "Spell_Rain");
    stock.Use();
    EXPECT_EQ(stock.PreUseSpell()->id, "Spell_Rain"); // for the next battle
    EXPECT_EQ(std::ranges::count_if(stock.All(), &UISpellInfo::IsReady), 2) << "nor is it offered again";
    const auto used = stock.TakeUsed();
    ASSERT_TRUE(used);
    EXPECT_EQ(used->request.index, 3);
    EXPECT_EQ(std::string(used->request.spellbook), "Spell_Hail");
    EXPECT_FALSE(stock.TakeUsed());
    stock.UpdateSpells({});
    stock.Use();
    EXPECT_FALSE(stock.TakeUsed()); // none was fired
}

TEST_F(SpellTest, ASpellThatGetsReadyDoesntReplaceTheOneShown)
{
    stock.UpdateSpells({.spellInventory = {Spell("Spell_Calm", false, 30), Spell("Spell_Hail", true, 0, 21)}});
    stock.Keep(*stock.PreUseSpell());
    stock.UpdateSpells({.spellInventory = {Spell("Spell_Calm", true, 0, 20), Spell("Spell_Hail", true, 0, 21)}});
    EXPECT_EQ(stock.PreUseSpell()->id, "Spell_Hail");
    stock.Use();
    EXPECT_EQ(stock.PreUseSpell()->id, "Spell_Calm");
}

TEST_F(SpellTest, FavouritesStandFirstAndArentDoubled)
{
    Load({.level = 20,
          .items = {
              {.name = "Spell_Calm", .number = 1}, {.name = "Spell_Hail", .number = 1}, {.name = "Spell_Rain", .number = 2}}});
    const auto order = [] {
        std::vector<std::string> ids;
        for (const UISpellBook& book : SpellsProvider::Instance().SpellBookList()) ids.push_back(book.itemDef->id);
        return ids;
    };
    EXPECT_THAT(order(), ElementsAre("Spell_Hail", "Spell_Rain", "Spell_Calm"));
    for (int i = 0; i < 2; ++i)
        Hear<MSG_FAVORITE_SPELL_RSP>({.spells = FavoriteSpellData{.spells = {"Spell_Calm", "", "Spell_Calm"}}});
    EXPECT_THAT(order(), ElementsAre("Spell_Calm", "Spell_Hail", "Spell_Rain"));
    FavoriteSpellMgr::All.Mark("Spell_Calm", false);
    EXPECT_THAT(order(), ElementsAre("Spell_Hail", "Spell_Rain", "Spell_Calm"));
}

// ---- with the server

TEST_F(BreweryTest, FiveFitAndTheSixthIsRefusedHere)
{
    Begin();
    const int thyme = Me().ItemCount("Ingredient_Thyme");
    for (int i = 0; i < 5; ++i) Brew("Spell_Calm");
    SpellInventory& stock = SpellsProvider::Stock();
    EXPECT_EQ(stock.Count(), 3);
    EXPECT_EQ(stock.PendingCount(), 2);
    EXPECT_THAT(voice.Boxes(), IsEmpty());
    Brew("Spell_Calm");
    EXPECT_THAT(voice.Boxes(), ElementsAre("SPELL/BREW_SPELL_FULL_CONTENT"));
    ASSERT_TRUE(Wait("the server's stock", [&] { return stock.All().front().levels.min > 0; }));
    Run(2);
    EXPECT_EQ(stock.Count(), 3);
    EXPECT_EQ(stock.PendingCount(), 2);
    EXPECT_EQ(std::ranges::count(stock.All(), State::Brewing, &UISpellInfo::state), 1);
    EXPECT_EQ(Me().ItemCount("Ingredient_Thyme"), thyme - 5);
}

TEST_F(BreweryTest, GemsFinishABrewAndABattleTakesIt)
{
    Begin();
    Brew("Spell_Calm");
    spells().CompleteSpell();
    ASSERT_TRUE(voice.Press("SPELL/CONFIRM_COMPLETE_SPELL_CONTENT"));
    SpellInventory& stock = SpellsProvider::Stock();
    ASSERT_TRUE(Wait("the spell", [&] { return stock.PreUseSpell(); }));
    EXPECT_GE(stock.PreUseSpell()->level, 40);
    stock.Use();
    spells().ConfirmUse();
    spells().ConfirmUse();
    ASSERT_TRUE(Wait("nothing left", [&] { return stock.All().empty(); }));
    Run(1);
    EXPECT_EQ(server.Count(MSG_SPELL_USE_REQ), 1);
}

TEST_F(BreweryTest, AHighRuneIsAskedForTwiceAndAFavouriteStays)
{
    server.With("practice", [](practice::Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().runes = {
            {.id = 901, .setSerial = 1, .slot = RUNE_SLOT_LEFT, .colorRank = 7, .star = 3}};
    });
    Begin();
    const auto brew = [] {
        spells().SetSacrifice("901");
        spells().CheckBrewItem("Spell_Calm");
    };
    FavoriteRuneMgr::Mark(901, true);
    EXPECT_FALSE(Contains(spells().OfferedSacrifices(), "901", &UISacrifice::Key));
    brew();
    EXPECT_TRUE(voice.Press("RUNE/CANNOT_CONSUME_CONTENT"));
    FavoriteRuneMgr::Mark(901, false);
    EXPECT_TRUE(Contains(spells().OfferedSacrifices(), "901", &UISacrifice::Key));
    spells().SetSacrifice("901");
    brew();
    ASSERT_TRUE(voice.Press("RUNE/BREW_HIGH_LEVEL_CONTENT"));
    Run(0.1);
    EXPECT_FALSE(Me().GetRune(901));
    const SpellInventory& stock = SpellsProvider::Stock();
    ASSERT_TRUE(Wait("the server's stock", [&] { return !stock.All().empty() && server.Count(MSG_SPELL_BREW_REQ) == 1; }));
    Run(1);
    EXPECT_EQ(stock.Count(), 1);
    server.With("practice", [](practice::Player& player) { EXPECT_TRUE(player.Get<MSG_PLAYER_DATA_RSP>().runes.empty()); });
}

TEST_F(BreweryTest, WhatIsRareIsAskedForTwice)
{
    server.With("practice", [](practice::Player& player) {
        player.Take({{.thing = GameItem, .count = 1, .key = "Ingredient_Starglass"}});
    });
    Begin();
    const int had = Me().ItemCount("Ingredient_Starglass");
    ASSERT_GE(had, 1);
    spells().SetSacrifice("Ingredient_Starglass");
    spells().CheckBrewItem("Spell_Calm");
    EXPECT_EQ(Me().ItemCount("Ingredient_Starglass"), had);
    ASSERT_TRUE(voice.Press("SPELL/BREW_RARE_CONTENT"));
    Run(0.1);
    EXPECT_EQ(Me().ItemCount("Ingredient_Starglass"), had - 1);
}

TEST_F(BreweryTest, WhatTheServerRefusesIsntThere)
{
    Begin();
    server.With("practice",
                [](practice::Player& player) { player.Take({{.thing = GameItem, .count = 40, .key = "Ingredient_Thyme"}}); });
    Brew("Spell_Rain");
    SpellInventory& stock = SpellsProvider::Stock();
    EXPECT_EQ(stock.Count(), 1); // the client believes that there is some thyme left
    ASSERT_TRUE(Wait("the truth", [&] { return stock.All().empty(); }));
}

// ---- by taps

TEST_F(CityBreweryTest, FromTheCityToAKettleAndIntoABattle)
{
    server.With("player", [](practice::Player& me) {
        me.Give({{.thing = GameItem, .count = 1, .key = "Spell_Hail"},
                 {.thing = GameItem, .count = 2, .key = "Ingredient_Thyme"},
                 {.thing = GameGemCurrency, .count = 500}});
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(BrewByTaps());
    SpellInventory& stock = SpellsProvider::Stock();
    ASSERT_TRUE(Press("btnComplete"));
    ASSERT_TRUE(Press("buttonConfirm"));
    ASSERT_TRUE(Wait("the spell", [&] { return stock.PreUseSpell() != nullptr; }));
    ASSERT_TRUE(Press("btnClose"));
    ASSERT_TRUE(Reach("Manor"));

    ASSERT_TRUE(Press("buttonBattle"));
    ASSERT_TRUE(Wait("the map", [] { return GameUI::CurrentScreen() == "Campaign" && GameUI::IsIdle(); }, 60));
    ASSERT_TRUE(Press("Fight"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Press("CombatSpell"));
    ASSERT_TRUE(Reach("CombatReport"));
    ASSERT_TRUE(Wait("an empty kettle", [&] { return stock.All().empty(); }));
    Run(2); // until the server has received it
    EXPECT_EQ(server.Count(MSG_SPELL_USE_REQ), 1);
    EXPECT_TRUE(stock.All().empty());
}

} // namespace
} // namespace kelmor
