#include "engine/Find.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Battles.h"
#include "server/Calendar.h"
#include "server/Challenges.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Mail.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/World.h"

// The special challenge, on every third day. It becomes harder with each victory. Tiers that the player has won on an earlier
// day can be swept.
namespace kelmor::practice
{

namespace
{

constexpr const char *kName = "SpecialChallenge", *kId = "SC1";
const ServerSheet<ResSpecialChallenge> challenges{"SpecialChallenge", &DescribeSpecialChallenge, {.repeated = Repeated::First}};
const ServerSheet<ResSpecialChallengeTier> tiers{"SpecialChallengeTier", &DescribeSpecialTier, {.repeated = Repeated::First}};
const ServerSheet<ResSpecialChallengeRankReward> rankRewards{
    "SpecialChallengeRankReward", &DescribeSpecialRankReward, {.repeated = Repeated::Collect}};
const ServerSetting<std::string> kFrom{"SpecialChallengeUnlock", ""};
const ServerSetting<int> kFood{"SpecialChallengeFood", 8}, kSweepFood{"SpecialChallengeSweepFood", 5};
const ServerSetting<int> kScaleEnds{"DailyChallengeAbilityScaleLevelParam", 0};
constexpr int kLevelsATier = 2;

// Another day begins with the first tier.
Dares StateOf(const Player& player, const Occasion& now)
{
    Dares state = player.World().Get<Dares>(player.Id());
    if (state.specialBegan == now.start) return state;
    state.specialBest = std::max<int>(state.specialBest, state.specialWon);
    state.specialWon = state.specialSwept = 0;
    state.specialBegan = now.start;
    return state;
}

const ResSpecialChallengeTier& TierOf(const Dares& state)
{
    const auto isKnown = [](const std::string& tier) { return tiers.Find(tier) != nullptr; };
    return tiers.Get(challenges.Get(kId).TierAfter(state.specialWon, isKnown));
}
// Only the level grows from tier to tier, because the ranking compares with residents whose tiers are fixed.
std::vector<DailyChallengeHeroDifference> StrengthOf(const Player& player, const Dares& state, std::size_t enemies)
{
    const int level = player.Get<MSG_PLAYER_DATA_RSP>().level;
    return AllAs(enemies, level + kLevelsATier * (state.specialWon - 1), level);
}

std::vector<BattleHero> EnemiesFor(const Player& player, const Dares& state)
{
    const ResSpecialChallengeTier& tier = TierOf(state);
    const ChallengePlace place = tier.Place();
    const std::size_t count = EnemiesOf(place.encounter, place.difficulty).size();
    return EnemiesOf(place.encounter, place.difficulty, StrengthOf(player, state, count),
                     {.bossScale = tier.abilityLevelScale, .scaleEnds = kScaleEnds, .levelFactor = tier.abilityLevelAdjust});
}

std::vector<GameThingInfo> RewardsOf(const std::vector<BattleHero>& enemies)
{
    return PurseOf("SpecialChallenge").For(PowerOf(enemies));
}

SpecialChallengeNetwork Told(const Player& player, const Occasion& now)
{
    const Dares state = StateOf(player, now);
    const auto enemies = EnemiesFor(player, state);
    return {.id = kId,
            .heros = StrengthOf(player, state, enemies.size()),
            .leftTime = now.end - Now(),
            .normalFightCount = state.specialWon,
            .normalVictoryCount = state.specialWon,
            .foodCostNormal = int(kFood),
            .normalReward = RewardsOf(enemies),
            .canRaidTier = state.specialBest,
            .curRaidTier = state.specialSwept,
            .raidFoodCost = int(kSweepFood)};
}

void Tell(Player& player)
{
    if (const auto now = Running(kName); now && HasWon(player, kFrom))
        player.Send<MSG_SPECIAL_CHALLENGE_RSP>({.challenge = Told(player, *now)});
}
const AtEntry atEntry{&Tell};
const Handler<MSG_SPECIAL_CHALLENGE_REQ> show = &Tell;
const Handler<MSG_SPECIAL_CHALLENGE_REFRESH_REQ> refresh = [](Player& player) {
    const auto now = Running(kName);
    if (!now || !HasWon(player, kFrom)) return player.Refuse(DAILY_CHALLENGE_OUT_OF_TIME);
    player.Send(MSG_SPECIAL_CHALLENGE_REFRESH_RSP).body.Make().Make(BodyOf<MSG_SPECIAL_CHALLENGE_REFRESH_RSP>::kField) =
        RecordOf<MSG_SPECIAL_CHALLENGE_REFRESH_RSP>{.challenge = Told(player, *now)};
};
void TellAll(World& world, const Occasion&) { world.Tell(MSG_SPECIAL_CHALLENGE_REQ); }
const Counter changes{[](Player& player, const Happening& deed) { // it opens, or its enemies grow with the player
    if (deed.kind == GAME_EVENT_TYPE_PLAYERLEVEL || (deed.kind == GAME_EVENT_TYPE_CAMPAIGN && deed.id == kFrom.Get()))
        player.TellLater(MSG_SPECIAL_CHALLENGE_REQ);
}};

// The row with the first rank that isn't before the player's.
void PayTheBest(World& world, const Occasion& now)
{
    int place = 0;
    for (const SpecialPlace& one : SpecialRanking(world)) {
        const bool isPlayed = !FindResident(*one.who);
        if (isPlayed && world.Get<Dares>(one.who->Id()).specialBegan != now.start)
            continue; // the player didn't take part this time
        ++place;
        if (!isPlayed) continue;
        const auto& rows = rankRewards.Rows();
        const auto* row = FindIn(rows, [&](const ResSpecialChallengeRankReward& reward) {
            return reward.challengeId == kId && place <= reward.rank;
        });
        if (!row) continue;
        Post(*one.who, {.title = "MAIL/SPECIAL_CHALLENGE",
                        .text = "MAIL/SPECIAL_CHALLENGE_TEXT#" + std::to_string(place),
                        .attachments = InfosOf(row->rewards)});
    }
}
const InCalendar days{kName, {.begin = &TellAll, .end = &PayTheBest}};

// `battle`: none if it was swept.
void Advance(Player& player, const Occasion& now, std::int64_t battle = 0, int seconds = 0)
{
    Dares state = StateOf(player, now);
    state.specialWon += 1;
    if (battle == 0) state.specialSwept += 1;
    state.specialBattle = battle;
    state.specialTime = seconds;
    player.World().Change<Dares>(player.Id()) = state;
}

const Handler<MSG_SPECIAL_CHALLENGE_RAID_REQ> sweep = [](Player& player) {
    const auto now = Running(kName);
    if (!now || !HasWon(player, kFrom)) return player.Refuse(DAILY_CHALLENGE_OUT_OF_TIME);
    const Dares state = StateOf(player, *now);
    if (state.specialWon >= state.specialBest) return player.Refuse(DAILY_CHALLENGE_NOT_EXIST);
    if (!player.Take({{.thing = GameFoodCurrency, .count = int(kSweepFood)}})) return player.Refuse(NOT_ENOUGH_FOOD);
    Loot loot(static_cast<std::uint64_t>(Now()));
    loot.things = RewardsOf(EnemiesFor(player, state));
    loot.Roll(TierOf(state).lootTable);
    Advance(player, *now);
    auto& answer = player.Send<MSG_SPECIAL_CHALLENGE_RAID_RSP>({.challenge = Told(player, *now)});
    answer.challenge.Make().raidRewards = player.Give(std::move(loot.things));
};

std::vector<GameThingInfo> Cost(const Player&, const MsgCombatInitRsp&)
{
    return {{.thing = GameFoodCurrency, .count = int(kFood)}};
}

ErrorCode Gone(Player& player, const MsgCombatInitReq& request)
{
    const bool isOpen = Running(kName) && request.dailyChallengeId == kId && HasWon(player, kFrom);
    return isOpen ? NONE : DAILY_CHALLENGE_OUT_OF_TIME;
}

ErrorCode Begin(Player& player, const MsgCombatInitReq&, MsgCombatInitRsp& battle)
{
    if (!player.Has(Cost(player, battle))) return NOT_ENOUGH_FOOD;
    const Dares state = StateOf(player, *Running(kName));
    battle.challengeId = TierOf(state).id;
    battle.scene = "battle/Mines";
    battle.configuredHeros = EnemiesFor(player, state);
    return battle.configuredHeros.empty() ? INCOMPLETE_CONFIG : NONE;
}

void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report, MsgCombatEndRsp& answer)
{
    answer.challengeId = battle.challengeId;
    answer.difficulty = CHALLENGE_NORMAL;
    if (answer.result != CombatResult_Victory) return;
    const auto now = Running(kName, BeganAt(player));
    const ResSpecialChallengeTier* tier = now ? &TierOf(StateOf(player, *now)) : nullptr;
    if (!tier || tier->id != battle.challengeId) { // the player has swept this tier meanwhile
        answer.rewards = PaidFor(player);
        return;
    }
    Loot loot(static_cast<std::uint64_t>(battle.battleId));
    loot.things = RewardsOf(battle.configuredHeros);
    loot.Roll(tier->lootTable);
    answer.rewards = std::move(loot.things);
    Advance(player, *now, battle.battleId, report.duration);
    player.TellLater(MSG_SPECIAL_CHALLENGE_REQ); // behind the answer: that is still about this tier
}
const BattleKind fight{{.mode = BATTLE_MODE_SPECIAL_CHALLENGE,
                        .team = BattleTeam_SpecialChallenge,
                        .gone = &Gone,
                        .begin = &Begin,
                        .cost = &Cost,
                        .end = &End}};

} // namespace

} // namespace kelmor::practice
