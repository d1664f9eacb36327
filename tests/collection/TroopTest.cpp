/*
 * Plays what a player does with troops, first through the managers and then on the real screens.
 * In the TroopTest cases Begin changes the practice server's data, logs in and loads the settings;
 * Troops, Troop and Leader read the client's state, and Kept reads the server's. A use or a sale
 * shows on the client at once, so checks before the next Run regard the client's own reckoning and
 * those after it what the server made of it. The GameTest cases at the end prepare a player on the
 * server, enter the city and press buttons.
 */
#include "collection/heroes/HeroMgr.h"
#include "collection/heroscreen/GameScreenHero.h"
#include "collection/troops/GameDialogReRoll.h"
#include "collection/troops/GameScreenTroopCouncil.h"
#include "collection/troops/GameScreenTroopOverride.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Favourites.h"
#include "collection/units/UseItem.h"
#include "core/Nodes.h"
#include "support/GameTest.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

TroopOverrideMgr& Troops() { return PlayerMgr::GetLocalPlayer()->Get<TroopOverrideMgr>(); }
// This is the live record and not a copy, so a test that compares before with after has to copy
// the value first. The index must exist, since the result of Find is used unchecked.
const TroopInfo& Troop(const char* index) { return Troops().Find(index)->info; }
const MemHero& Leader(const char* id) { return PlayerMgr::GetLocalPlayer()->Get<HeroMgr>().Find(id)->info; }

TEST_F(PlayerTest, ATroopsPowerIsRoundedToTheEvenSide)
{
    Configure({{"TROOP_POWER_PARAM_1", "10"}, {"TROOP_POWER_PARAM_2", "5"}});
    // The rows with a tacit of 50 fit steps of 5 percent on 450: 450, 472.5 and 495 for abilities
    // 1 to 3. The half in the middle becomes 472, its even neighbour, where rounding halves up
    // would give 473.
    const struct
    {
        int ability, tacit, power;
    } cases[] = {{3, 50, 495}, {3, 60, 595}, {3, 40, 495}, {2, 50, 472}, {1, 50, 450}};
    for (const auto& one : cases) EXPECT_EQ(TroopPowerCalc(10, 3, one.ability, one.tacit), one.power) << one.ability;
}

struct TroopTest : OnlinePlayerTest
{
    // The change works on the server's data before the log-in, so the client gets it with its
    // player data. Without a change the practice player stays as the server has it.
    void Begin(const std::function<void(std::vector<TroopInfo>& troops)>& change = {})
    {
        server.With("practice", [&](practice::Player& player) {
            if (change) change(player.Change<MSG_PLAYER_DATA_RSP>().troops);
        });
        LogIn("practice");
        Configuration().LoadGameConfig();
        PlayerMgr::Instance().UpdateLocalPlayer(); // what follows from the settings as well
        Run(0.5);
    }
    // One ItemUse makes all the steps, like a finger that stays down. The loop ends at the first
    // step that is refused, so times is only an upper limit and a test may ask for more than can
    // be used.
    static void Use(const char* item, const char* troop, int times)
    {
        ItemUse finger;
        while (times-- > 0 && finger.Step(item, UnitKind::Troop, troop)) {
        }
    }
    const MsgPlayerDataRsp& Kept()
    {
        server.With("practice", [this](practice::Player& player) { m_kept = player.Get<MSG_PLAYER_DATA_RSP>(); });
        return m_kept;
    }

private:
    MsgPlayerDataRsp m_kept;
};

TEST_F(TroopTest, ALockedTroopComesForItsStones)
{
    Begin();
    EXPECT_FALSE(Troops().SummonTroop("9"));
    Use("Wildcard_Troop", "9", 1);
    EXPECT_EQ(Troop("9").stoneValue, 14); // these stones only count for available troops
    Use("Stone_LynxGuard", "9", 9);
    EXPECT_EQ(Troop("9").stoneValue, 20); // no more than it needs
    EXPECT_EQ(Me().ItemCount("Stone_LynxGuard"), 2);
    ASSERT_TRUE(Troops().SummonTroop("9"));
    EXPECT_TRUE(Troop("9").unlock);
    EXPECT_EQ(Troop("9").stoneValue, 0);
    Run(1);
    EXPECT_EQ(server.Count(MSG_USE_WILDCARD_STONE_REQ), 1);
    EXPECT_EQ(server.Count(MSG_TROOP_SUMMON_REQ), 1);
    // The client asks for the whole player data again when the server refuses something. Two such
    // requests belong to a smooth run, so a third would betray that client and server disagree.
    EXPECT_EQ(server.Count(MSG_PLAYER_DATA_REQ), 2) << "something was refused";
    EXPECT_TRUE(Kept().troops.back().unlock);
}

TEST_F(TroopTest, WhoChangesHisTroopFeedsTheOneThatLeaves)
{
    Begin();
    const int food = Me().GetResource(ResFoodCurrency), power = Leader("HC001").power;
    TroopInfoProvider troops("HC001");
    EXPECT_EQ(troops.FilterTroops(), (std::vector<std::string>{"1", "3", "2"})); // the hero's own troop, then by stars
    troops.troopId = "3";
    const int promised = troops.PowerGain();
    // There is no answer yet: MayAssign has put a question to the player, and asked gets its value
    // from the press below.
    const Outcome<bool> asked = troops.MayAssign();
    const char* question = "TROOP/ASSIGN_ASK_TRUST"; // the troop that leaves trusts its hero more than a new one would
    ASSERT_TRUE(voice.Find(question));
    EXPECT_EQ(voice.Find(question)->Arguments(), (std::vector<std::string>{"15", "Harl", std::to_string(promised)}));
    EXPECT_TRUE(voice.Press(question));
    ASSERT_TRUE(asked.Get());
    troops.AssignTroop();
    ASSERT_TRUE(Wait("the troop", [] { return Leader("HC001").troopId == 3; }));
    EXPECT_EQ(Me().GetResource(ResFoodCurrency), food - 15);
    EXPECT_EQ(Troop("3").heroId, "HC001");
    EXPECT_EQ(Troop("1").heroId, "");
    EXPECT_EQ(Leader("HC001").troopPower, TroopOverrideMgr::PowerOf(Troop("3")));
    EXPECT_LT(promised, 0);
    EXPECT_EQ(Leader("HC001").power, power + promised);

    // The troop is released; troops of other heroes can't be assigned.
    EXPECT_TRUE(troops.IsAssignTroop());
    // With the chosen troop already at the hero's side, the same AssignTroop lets it go, and
    // PowerGain gives what the hero will lose by that. It has to be read before the call, while
    // the troop is still his.
    const int alone = Leader("HC001").power + troops.PowerGain();
    troops.AssignTroop();
    ASSERT_TRUE(Wait("him alone", [] { return Leader("HC001").troopId == 0; }));
    EXPECT_EQ(Leader("HC001").power, alone);
    EXPECT_EQ(Leader("HC001").troopPower, 0);
    troops = TroopInfoProvider("HC012");
    troops.troopId = "4";
    EXPECT_TRUE(troops.MayAssign().IsDone());
    EXPECT_THAT(voice.toasts, ElementsAre("TROOP/TROOP_ASSIGNED"));
}

TEST_F(TroopTest, AFullTroopTakesNothing)
{
    Begin([](std::vector<TroopInfo>& troops) {
        troops[2].level = 40; // as high as the player, and one short of the next level
        troops[2].exp = 2439;
        troops[3].level = 39;
    });
    // Guards the premise of the setup: with another level table 2439 might no longer be one short,
    // and the refusal below would prove nothing.
    ASSERT_EQ(TroopLevels().Need(40), 2440);
    const int elixirs = Me().ItemCount("Elixir_Large");
    Use("Elixir_Large", "2", 1);
    EXPECT_THAT(voice.toasts, ElementsAre("TROOP/TROOP_EXP_FULL"));
    EXPECT_EQ(Me().ItemCount("Elixir_Large"), elixirs);
    Use("Elixir_Large", "3", 9);
    EXPECT_EQ(Troop("3").level, 40);
    // Three of the nine elixirs are used. What level 39 needs is taken from their exp and the rest
    // counts towards the next level; the sum holds for a troop that began with no exp.
    const int exp = 3 * ItemMgr::GetInfo("Elixir_Large")->exp - TroopLevels().Need(39);
    EXPECT_EQ(Troop("3").exp, exp) << "most of a fourth one would have been lost";
    Run(1);
    EXPECT_EQ(server.Count(MSG_TROOP_UPGRADE_REQ), 1);
    EXPECT_EQ(Kept().troops[3].exp, exp);
}

TEST_F(TroopTest, AnAnswerTakesNothingFromUnderTheFinger)
{
    Begin();
    Use("Elixir_Small", "8", 1);
    ItemUse finger; // rests on the next ones while the answer to the first arrives
    for (int i = 0; i < 3; ++i) finger.Step("Elixir_Small", UnitKind::Troop, "8");
    // Use has ended its own ItemUse by now, but this finger lives on through Run. The answer to
    // the first elixir doesn't know of these three steps, so taking over its level and exp as they
    // are would set the troop back.
    const int level = Troop("8").level, exp = Troop("8").exp;
    Run(1);
    EXPECT_EQ(Troop("8").level, level);
    EXPECT_EQ(Troop("8").exp, exp);
}

TEST_F(TroopTest, TheHighestTrustNeedntBeTold)
{
    // The server tells no highest trust, neither in the troop nor in its tacitInfos, so the client
    // has to supply one by itself. With a highest of zero there would be no room for the bread
    // that takes 45 to 50.
    Begin([](std::vector<TroopInfo>& troops) {
        troops[1].tacitValue = 45;
        troops[1].tacitMaxValue.Clear();
        troops[1].tacitInfos.clear();
    });
    EXPECT_GT(GetTroopDetail(Troop("1")).tacitMaxValue, 0);
    Use("Bond_Bread", "1", 1);
    EXPECT_EQ(Troop("1").tacitValue, 50);
}

TEST_F(TroopTest, TrustGrowsWithTheOneWhomTheyFollow)
{
    Begin();
    Use("Bond_Bread", "2", 1);
    EXPECT_THAT(voice.toasts, ElementsAre("TROOP/TROOP_NOT_BIND_TO_HERO"));
    const int power = Leader("HC001").power;
    // The steps are 67, 72, 77 and 80: the fourth bread is cut at the highest trust, and the other
    // five stay in the bag.
    Use("Bond_Bread", "1", 9); // from 62 to 80, by 5
    EXPECT_EQ(Troop("1").tacitValue, 80);
    EXPECT_EQ(Me().ItemCount("Bond_Bread"), 16);
    EXPECT_GT(Leader("HC001").power, power);
    Use("Bond_MaxOath", "1", 1);
    EXPECT_EQ(Troop("1").tacitMaxValue, 90);
    Run(1);
    EXPECT_EQ(server.Count(MSG_TROOP_TACIT_UPGRADE_REQ), 2); // one for each kind of item
    EXPECT_EQ(Kept().troops[1].tacitInfos.front().tacitMaxValue, 90);
}

TEST_F(TroopTest, WhoIsLovedStaysAndWhatTheServerKeepsComesBack)
{
    Begin();
    FavoriteTroopMgr::All.Mark("2", true);
    // Marked twice on purpose: a mark is a state and not a count, so the single false further down
    // is enough to free the troop.
    FavoriteTroopMgr::All.Mark("2", true);
    EXPECT_FALSE(Troops().Sell(std::vector<std::string>{"3", "2"}));
    EXPECT_TRUE(Troops().Find("3")); // none of them
    FavoriteTroopMgr::All.Mark("2", false);
    EXPECT_TRUE(Troops().WhyKept("2").IsEmpty());
    Run(1);
    EXPECT_FALSE(FavoriteTroopMgr::HasFavoriteTroop("2"));

    server.With("practice", [](practice::Player& player) { // on the server it is assigned to another hero
        player.Change<MSG_PLAYER_DATA_RSP>().troops[3].heroId = "HC007";
    });
    const int stones = Me().ItemCount("Stone_Ironbeards");
    // The client doesn't know of the new hero, so it sells the troop at once and books 10 stones.
    // When the server refuses, both are undone: the troop is back and the stones are gone again.
    ASSERT_TRUE(Troops().Sell(std::vector<std::string>{"3"}));
    EXPECT_EQ(Me().ItemCount("Stone_Ironbeards"), stones + 10);
    ASSERT_TRUE(Wait("the truth", [] { return Troops().Find("3") != nullptr; }));
    EXPECT_EQ(Me().ItemCount("Stone_Ironbeards"), stones);
}

TEST_F(TroopTest, WhoeverDismissesSeveralKnowsHowManyAndWhatFor)
{
    Begin();
    const auto stones = [] { return Me().ItemCount("Stone_Ironbeards") + Me().ItemCount("Stone_Lancers"); };
    const int before = stones();
    TroopSnapshot::Instance().SellTroops({"3", "8"});
    const Text* question = voice.Find("TROOP/SELL_MULTI_TROOP_CONTENT");
    ASSERT_TRUE(question);
    const std::vector<std::string> told = question->Arguments();
    ASSERT_TRUE(voice.Press("TROOP/SELL_MULTI_TROOP_CONTENT"));
    Frame();
    EXPECT_THAT(told, ElementsAre("2", std::to_string(stones() - before)));
}

// The server's answer decides the assignment; other changes made since the request are kept.
TEST_F(TroopTest, ALateAnswerTakesBackNothingThatWasDoneMeanwhile)
{
    server.With("practice", [](practice::Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().heroInfo[0].heroInfo.Make().abilityLevels = {1, 10, 10, 10, -1};
    });
    Begin();
    TroopInfoProvider troops("HC001");
    troops.troopId = "1";
    // Holds this one answer back for a second, so what is done after 0.3 seconds falls between the
    // request and its answer.
    server.Next({.on = "MSG_TROOP_BINDIN_HERO_REQ", .delay = 1});
    troops.AssignTroop(); // they go home, and are fed
    Run(0.3);
    const int ability = Leader("HC001").abilityLevels[1];
    ASSERT_TRUE(PlayerMgr::GetLocalPlayer()->Get<HeroMgr>().UpgradeAbility("HC001", 1));
    Use("Stone_Pikemen", "1", 1);
    const int mana = Me().GetResource(ResAbilityCurrency), stones = Troop("1").stoneValue;
    ASSERT_TRUE(Wait("his farewell", [] { return Leader("HC001").troopId == 0; }));
    EXPECT_EQ(Troop("1").heroId, "");
    EXPECT_EQ(Leader("HC001").abilityLevels[1], ability + 1);
    EXPECT_EQ(Troop("1").stoneValue, stones);
    Run(3);
    EXPECT_EQ(Me().GetResource(ResAbilityCurrency), mana);
}

TEST_F(TroopTest, ANewDrillWaitsUntilItIsChosen)
{
    Begin();
    const int whistles = Me().ItemCount("TroopCatalyst");
    const std::string usual(Troop("2").levelAbility);
    // The draw costs a whistle but is only laid down in levelAbilityRoll. The drill in use changes
    // when ChooseAbility accepts the draw, which also empties the roll.
    Send<MSG_TROOP_ABILITY_ROLL_REQ>({.troopId = "2"});
    ASSERT_TRUE(Wait("the drill", [] { return !Troop("2").levelAbilityRoll.empty(); }));
    const std::string drawn(Troop("2").levelAbilityRoll);
    EXPECT_EQ(Me().ItemCount("TroopCatalyst"), whistles - 1);
    EXPECT_EQ(Troop("2").levelAbility, usual);
    Troops().ChooseAbility("2", true);
    Run(1);
    EXPECT_EQ(Troop("2").levelAbility, drawn);
    EXPECT_EQ(Kept().troops[2].levelAbility, drawn);
    EXPECT_TRUE(Kept().troops[2].levelAbilityRoll.empty());
}

TEST_F(TroopTest, ANewDrillIsAlwaysAnotherOne)
{
    Begin();
    // The gold is booked on both sides by hand, since Begin has already fetched the player data.
    // If just one side had it, the two would no longer agree on what the player can pay.
    Me().AddResource(ResGoldCurrency, 1'000'000);
    server.With("practice", [](practice::Player& player) { player.Give({{.thing = GameGoldCurrency, .count = 1'000'000}}); });
    // Each draw is accepted, so the next one is compared with a new drill. One draw could differ
    // by chance; twelve in a row make a repeat likely to show.
    for (int i = 0; i < 12; ++i) {
        const std::string before(Troop("2").levelAbility);
        Send<MSG_TROOP_ABILITY_ROLL_REQ>({.troopId = "2"});
        ASSERT_TRUE(Wait("the drill", [] { return !Troop("2").levelAbilityRoll.empty(); }));
        ASSERT_NE(Troop("2").levelAbilityRoll, before);
        Troops().ChooseAbility("2", true);
    }
}

TEST_F(TroopTest, StonesOfASoldTroopCallItsKindAgain)
{
    server.With("practice",
                [](practice::Player& player) { player.Give({{.thing = GameItem, .count = 20, .key = "Stone_Ironbeards"}}); });
    Begin([](std::vector<TroopInfo>& troops) { troops[3].stoneValue = 6; });
    const int stones = Me().ItemCount("Stone_Ironbeards");
    ASSERT_TRUE(Troops().Sell(std::vector<std::string>{"3"})); // the only Ironbeards
    EXPECT_EQ(Me().ItemCount("Stone_Ironbeards"), stones + 10 + 6) << "with those given for the next star";
    // With the last of its kind gone, a locked troop of that kind appears under a new number, and
    // stones can call it again. The numbers so far end with 9, hence 10 here and 11 after the
    // second sale.
    ASSERT_TRUE(Wait("their kind", [] { return Troops().Find("10") != nullptr; }));
    EXPECT_EQ(Troop("10").type, "Ironbeards");
    EXPECT_FALSE(Troop("10").unlock);
    EXPECT_FALSE(Troops().TroopNotice()) << "nobody has joined yet";
    Use("Stone_Ironbeards", "10", 50);
    ASSERT_TRUE(Troops().SummonTroop("10"));
    EXPECT_EQ(Troop("10").abilityId, 1);
    Run(1);

    ASSERT_TRUE(Troops().Sell(std::vector<std::string>{"10"}));
    ASSERT_TRUE(Wait("their kind", [] { return Troops().Find("11") != nullptr; })) << "numbers aren't used again";
    const int left = Me().ItemCount("Stone_Ironbeards");
    // Has to be counted before UpdateLocalPlayer, which asks for the player data itself.
    EXPECT_EQ(server.Count(MSG_PLAYER_DATA_REQ), 2) << "something was refused";
    // Puts the server's data in place of the client's reckoning. If the two had drifted apart, the
    // number of stones would change here.
    PlayerMgr::Instance().UpdateLocalPlayer();
    Run(1);
    EXPECT_EQ(Me().ItemCount("Stone_Ironbeards"), left);
    EXPECT_EQ(Troops().GetAll().size(), 10u);
}

// ---- played

TEST_F(GameTest, ANewPlayersFirstSoldiersFollowHisHero)
{
    server.With("player", [](practice::Player& me) {
        me.Change<MSG_PLAYER_DATA_RSP>().campaignHistory = {{.name = "C1_E4_Normal", .score = 100, .playCount = 1}};
        me.Give({{.thing = GameItem, .count = 30, .key = "Stone_Pikemen"}});
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(Press("tabTroops"));
    ASSERT_TRUE(Press("HeroTroop"));
    ASSERT_TRUE(Reach("TroopOverride"));
    const auto screen = Object::Find("screen_troopoverride")->Get<GameScreenTroopOverride>();
    Run(0.2);
    ASSERT_TRUE(screen->growth->stones->items->Cell(0));
    UIExpItem& stone = *screen->growth->stones->items->Cell(0);
    stone.Tell(OnPress_, true);
    Run(1);
    stone.Tell(OnPress_, false);
    ASSERT_TRUE(Press("HeroSummon"));
    Run(2);
    // The list may be filled anew after the summoning, so the cell is awaited and looked up again
    // instead of using the old reference.
    ASSERT_TRUE(Wait("the stones", [&] { return screen->growth->stones->items->Cell(0); }));
    screen->growth->stones->items->Cell(0)->Tell(OnPress_, true);
    Run(1.5);
    screen->growth->stones->items->Cell(0)->Tell(OnPress_, false);
    ASSERT_TRUE(Press("buttonEvolve"));
    EXPECT_EQ(Troops().GetTroopInfo("1")->star, 3);
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Hero"));
    const auto panel = Object::Find("screen_hero")->Get<GameScreenHero>()->troopOverride;
    ASSERT_TRUE(panel->IsActive()); // where the player left it
    panel->troopGrid->Cell(0)->Tell(OnClick_);
    Run(0.2);
    panel->iconRarity->Tell(OnPress_, true);
    EXPECT_TRUE(Tips::Shown());
    panel->iconRarity->Tell(OnPress_, false);
    ASSERT_TRUE(Press("TroopAssign"));
    panel->btnAssign->Tell(OnClick_); // a second tap
    ASSERT_TRUE(Wait("the soldiers", [] { return Leader("HC001").troopId == 1; }));
    EXPECT_EQ(server.Count(MSG_TROOP_BINDIN_HERO_REQ), 1);
    BattleHero fighter{.memHero = Leader("HC001")};
    Troops().FollowHero(fighter);
    EXPECT_EQ(fighter.troopOverrideData, "Pikemen");

    // A troop doesn't rise above its player, so the player's level goes up first to leave room for
    // the 3000 exp.
    PlayerMgr::GetLocalPlayer()->SetLevel(20);
    Run(1);
    Troops().AddExp("1", 3000);
    Run(1);
    const auto told = Object::Find("screen_hero")->Get<GameScreenHero>()->panelEvolveup;
    ASSERT_TRUE(told->IsActive());
    EXPECT_TRUE(told->skillStatsNew->IsActive()) << "what the new levels have brought";
    EXPECT_NE(told->skillStatsNew->GetText(), told->skillStatsOld->GetText());
}

TEST_F(GameTest, ADialogThatFadesTakesNoTouch)
{
    server.With("player", [](practice::Player& me) {
        me.Change<MSG_PLAYER_DATA_RSP>().troops.at(1).unlock = true;
        me.Give({{.thing = GameGoldCurrency, .count = 50000}});
    });
    ASSERT_TRUE(EnterCity());
    OpenAbilityRollDialog("1");
    ASSERT_TRUE(Press("btnRoll"));
    // The fading dialog may have locked the button already. Then there is no second tap to make,
    // and otherwise the tap must come to nothing; one request is right in both cases.
    if (CanPress("btnRoll")) PlayTest::Press("btnRoll"); // a second tap
    Run(1);
    EXPECT_EQ(server.Count(MSG_TROOP_ABILITY_ROLL_REQ), 1);
}

// The question looks the same for each, so a second pair of taps must not reach the best one.
TEST_F(GameTest, ADismissalSelectsTheNeighbour)
{
    server.With("player", [](practice::Player& me) {
        auto& troops = me.Change<MSG_PLAYER_DATA_RSP>().troops;
        for (const int level : {9, 3, 2, 1})
            troops.push_back({.type = "Lancers",
                              .star = 2,
                              .level = level,
                              .colorRank = 1,
                              .index = "2" + std::to_string(level),
                              .unlock = true});
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::TroopCouncil));
    ASSERT_TRUE(Reach("TroopCouncil"));
    const auto screen = Object::Find("screen_troopcouncil")->Get<GameScreenTroopCouncil>();
    // The choice moves to the next one down. 21 is the last, so there it falls back to the one
    // before, which is 29 once 23 and 22 are gone.
    for (const auto& [dismissed, next] : {std::pair{"23", "22"}, {"22", "21"}, {"21", "29"}}) {
        screen->Tell(SelectItem_, std::string(dismissed));
        ASSERT_TRUE(Press("btnSellTroop"));
        ASSERT_TRUE(Press("buttonConfirm"));
        ASSERT_TRUE(Wait("the stones", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
        ASSERT_TRUE(Reach("TroopCouncil"));
        EXPECT_EQ(screen->troopGrid->Chosen(), next);
    }
}

TEST_F(GameTest, WhoHasNoSoldiersOfTheirOwnFindsAnEmptyScreen)
{
    server.With("player", [](practice::Player& me) { me.Change<MSG_PLAYER_DATA_RSP>().troops.resize(1); });
    ASSERT_TRUE(EnterCity());
    EXPECT_TRUE(Troops().FindType("Pikemen")) << "a kind that was lost is there again after a log-in";
    // The log-in has just filled in the kinds that were missing, so the list is emptied by hand;
    // otherwise the screen would have something to show.
    Troops().Load({});
    ASSERT_TRUE(SwitchIn(ContextNodeType::TroopOverride));
    ASSERT_TRUE(Reach("TroopOverride"));
    EXPECT_TRUE(Object::Find("screen_troopoverride")->Get<GameScreenTroopOverride>()->labelEmpty->IsActive());
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Manor"));
}

} // namespace
} // namespace kelmor
