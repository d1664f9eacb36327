/*
 * Plays crusade rounds against the practice server with the messages a client would send, while
 * FightOut works out each battle inside the test. Train, Run and Fight all work on ansa's stored
 * player record, and tests prepare their situations by editing that record between requests. A
 * tier has to be selected before Run or Fight, because that request fills the crusade both of them
 * read. Fight stores a team, asks for the battle, starts it, reports its end and opens the chest,
 * in that order.
 */
#include "AnsaTest.h"
#include "collection/heroes/HeroRows.h"
#include "engine/Find.h"
#include "proto/battle.pb.h"
#include "proto/battle_log.pb.h"
#include "proto/event.pb.h"
#include "proto/practice.pb.h"
#include "server/Fights.h"
#include "server/Sheet.h"
#include "server/World.h"

#include <fmt/format.h>

// A crusade against the player's rivals, fought by the game's rules.
namespace kelmor::practice
{

namespace
{

const ServerSheet<HeroAbilityUnlockDef> slots{"AbilityUnlock", &DescribeAbilityUnlock};

class CrusadeServerTest : public AnsaTest
{
protected:
    CrusadeServerTest() : AnsaTest({}) {}

    // Replaces the whole roster with HC001 to HC012, all equally strong. The crusade's record of
    // wounds is kept apart from the roster and isn't touched here.
    void Train(int level, int star, int rank)
    {
        server.With("ansa", [&](Player& player) {
            auto& heroes = player.Change<MSG_PLAYER_DATA_RSP>().heroInfo;
            heroes.clear();
            for (int i = 1; i <= 12; ++i) {
                MemHero hero = NewHero(fmt::format("HC{:03}", i), star);
                hero.level = level;
                while (hero.colorRank < rank) Promote(hero, slots);
                // Runs after the promotions, so an ability that they raise above zero is included.
                // Abilities at zero stay there: at level 12, levels 1, 1, 0, 0 become 12, 12, 0,
                // 0.
                for (std::int32_t& ability : hero.abilityLevels) ability = ability > 0 ? level : 0;
                heroes.push_back({.heroInfo = std::move(hero)});
            }
        });
    }
    // Returns a copy, so a caller can hold the state from before a round while the server moves
    // on.
    Crusader Run()
    {
        Crusader run;
        server.With("ansa", [&](Player& player) { run = *player.Get<MSG_PLAYER_DATA_RSP>().crusader; });
        return run;
    }
    // Fights the next round with the five fittest, and opens its chest. False: all have fallen.
    bool Fight(Client& ansa)
    {
        const Crusader run = Run();
        // A hero the crusade has no entry for ranks at 10,000, and a fallen one at 0 whatever its
        // hpRate says.
        const auto health = [&](const MsgHeroInfo& hero) {
            const auto* state = FindIn(run.playerState, hero.heroInfo->id, &CrusaderHero::id);
            return !state ? 10'000 : state->defeat ? 0 : int(state->hpRate);
        };
        server.With("ansa", [&](Player& player) {
            MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
            std::vector<MsgHeroInfo> heroes = data.heroInfo;
            // The sort is stable, so equals keep their roster order: in a fresh crusade HC001 to
            // HC005 go first.
            std::ranges::stable_sort(heroes, std::greater(), health);
            MemBattleTeam team{.type = BattleTeam_Crusader};
            for (const MsgHeroInfo& hero : heroes)
                if (team.heroes.size() < 5 && health(hero) > 0) team.heroes.push_back({.heroId = hero.heroInfo->id});
            // The request below names only the mode, so the team must be stored before it is sent.
            // This drops all other saved teams.
            data.battleTeam = {team};
        });
        const auto battle = Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(ansa, {.mode = BATTLE_MODE_CRUSADER});
        if (battle.battleId < 1) return false;
        Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>(ansa, {.battleId = battle.battleId});
        std::optional<MsgCombatEndReq> end;
        server.With("ansa", [&](Player& player) { end = FightOut(player, battle); });
        if (!end) return false;
        end->battleId = battle.battleId;
        const auto told = Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(ansa, std::move(*end));
        // A lost round still returns true, since the caller may try again with the heroes left.
        // The chest then keeps what the last victory put there.
        if (told.result != CombatResult_Victory) return true;
        chest = told.crusader->chestToOpen->rewards;
        ansa.Send(ansa.Request<MSG_CRUSADER_OPEN_CHEST>({.round = told.crusader->chestToOpen->round}));
        return true;
    }
    std::vector<GameThingInfo> chest; // of the last round that was won
};

TEST_F(CrusadeServerTest, TwelveHeroesReachTheEndOfTheFirstTier)
{
    struct Case
    {
        const char* when;
        int level, star, rank;
    };
    for (const Case& one : {Case{"young", 12, 1, 2}, {"grown", 50, 4, 8}}) {
        SCOPED_TRACE(one.when);
        Train(one.level, one.star, one.rank);
        // Both cases share one player, so the second would otherwise go on from the tier that the
        // first has cleared.
        server.With("ansa", [](Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().crusader = {}; });
        Client ansa = Enter("ansa");
        ansa.Send(ansa.Request<MSG_CRUSADER_SELECT_TIER_REQ>({.tier = 1}));
        ASSERT_EQ(Run().allLevels.size(), 6u);
        // Fight does the work in the condition. The loop ends with the tier cleared or with no
        // battle to be had, and the check below tells the two apart.
        while (Run().clearTier < 1 && Fight(ansa)) {
        }
        EXPECT_EQ(Run().clearTier, 1) << "fallen in round " << Run().level;
    }
}

TEST_F(CrusadeServerTest, OpponentsStoredWithoutPlacesStandInOneColumn)
{
    Train(50, 4, 8);
    Client ansa = Enter("ansa");
    ansa.Send(ansa.Request<MSG_CRUSADER_SELECT_TIER_REQ>({.tier = 1}));
    // Has to come after the tier is selected, or there would be no levels to clear.
    server.With("ansa", [](Player& player) {
        for (CrusaderLevel& level : player.Change<MSG_PLAYER_DATA_RSP>().crusader.Make().allLevels) level.levelDefHeros.clear();
    });
    ASSERT_TRUE(Fight(ansa));
    server.With("ansa", [](Player& player) {
        // The server keeps its last battle answer in the player's record, so it can still be read
        // after the fight has ended.
        const auto& opponents = player.Get<MSG_COMBAT_INIT_RSP>().configuredHeros;
        ASSERT_FALSE(opponents.empty());
        for (std::size_t i = 0; i < opponents.size(); ++i) EXPECT_EQ(opponents[i].row, static_cast<int>(i));
    });
}

TEST_F(CrusadeServerTest, ADayOfPlentyFillsItsChests)
{
    Train(50, 4, 8);
    Client ansa = Enter("ansa");
    ansa.Send(ansa.Request<MSG_CRUSADER_SELECT_TIER_REQ>({.tier = 1}));
    const Crusader fresh = Run();
    // Indexed by isBlessed: the plain day's gold first, the blessed day's second.
    std::array<int, 2> gold{};
    for (const bool isBlessed : {false, true}) {
        server.With("ansa", [&](Player& player) { // the same round in a battle of the same number
            player.Change<MSG_PLAYER_DATA_RSP>().crusader = fresh;
            player.Change<MSG_COMBAT_REPLAY_REQ>() = {};
            player.Change<MSG_COMBAT_INIT_RSP>() = {};
            if (isBlessed) player.World().Change<DaysGifts>(player.Id()).blessed = Now();
        });
        ASSERT_TRUE(Fight(ansa));
        for (const GameThingInfo& thing : chest)
            if (thing.thing == GameGoldCurrency) gold.at(isBlessed) += thing.count;
    }
    // Gold here also shows that the first round was won, as the chest is empty until a victory.
    EXPECT_GT(gold[0], 0);
    // Half as much again, with room for rounding: 1001 plain gold gives 3003 / 2 = 1501, and 1499
    // to 1503 would pass.
    EXPECT_NEAR(gold[1], gold[0] * 3 / 2, 2);
}

} // namespace

} // namespace kelmor::practice
