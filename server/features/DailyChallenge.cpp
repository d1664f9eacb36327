#include "config/ChatText.h"
#include "engine/Random.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Battles.h"
#include "server/Calendar.h"
#include "server/Challenges.h"
#include "server/Chat.h"
#include "server/Deeds.h"
#include "server/Fights.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Mail.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/World.h"

// One challenge a day, from midnight to midnight in the player's time zone. A helper who wins it gets half of the rewards.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResDailyChallenge> challenges{"DailyChallenge", &DescribeDailyChallenge};
const ServerSetting<std::string> kFrom{"DailyChallengeUnlock", ""};
const ServerSetting<int> kHelpFood{"DailyChallengeHelpCostFood", 20};
const ServerSetting<int> kScaleEnds{"DailyChallengeAbilityScaleLevelParam", 0};
const ServerSetting<float> kShare{"DailyChallengeShare", 0.5f};
constexpr int kOnTheWay = 120;             // seconds until a resident has come to help
constexpr const char* kFirstToAsk = "Kit"; // near the level of players who open the challenge

std::vector<BattleHero> EnemiesFor(const Player& owner, const ResDailyChallenge& row)
{
    const ChallengePlace place = row.Place();
    const std::size_t count = EnemiesOf(place.encounter, place.difficulty, {}, {}, true).size();
    return EnemiesOf(place.encounter, place.difficulty, AllAs(count, owner.Get<MSG_PLAYER_DATA_RSP>().level),
                     {.bossScale = row.abilityLevelScale, .scaleEnds = kScaleEnds, .fixedAbilities = true}, true);
}

DailyChallenge TodaysOf(const Player& owner, int at = Now())
{
    const Days days = DaysOf(owner, at);
    const auto& rows = challenges.Rows();
    const int start = static_cast<int>(days.Start());
    DailyChallenge today{.startTime = start,
                         .endTime = start + days.Left(),
                         .isDone = owner.World().Get<Dares>(owner.Id()).dailyDone >= days.Today(),
                         .startLeftSecond = 0,
                         .endLeftSecond = days.Left()};
    if (rows.empty()) return today;
    const ResDailyChallenge& row = rows[static_cast<std::size_t>(days.Today()) % rows.size()];
    const auto enemies = EnemiesFor(owner, row);
    today.challengeId = row.id;
    today.heros = AllAs(enemies.size(), owner.Get<MSG_PLAYER_DATA_RSP>().level);
    today.power = PowerOf(enemies);
    return today;
}

std::vector<GameThingInfo> RewardsOf(const DailyChallenge& challenge, float share)
{
    const ResDailyChallenge& row = challenges.Get(std::string(challenge.challengeId));
    Loot loot(static_cast<std::uint64_t>(challenge.startTime));
    loot.Roll(row.guarenteedLootTable);
    if (row.guarenteedRollScale > 1)
        for (GameThingInfo& thing : loot.things) thing.count = row.guarenteedRollScale;
    loot.Roll(row.lootTable);
    for (GameThingInfo& thing : PurseOf("DailyChallenge").For(challenge.power)) loot.things.push_back(std::move(thing));
    for (GameThingInfo& thing : loot.things) thing.count = ShareOf(thing.thing, thing.count, share);
    std::erase_if(loot.things, [](const GameThingInfo& thing) { return thing.count < 1; });
    return loot.things;
}

void Tell(Player& player)
{
    player.Send<MSG_DAILY_CHALLENGE_RSP>({.dailyChallenge = TodaysOf(player), .challengeUserId = player.Id()});
}

const AtEntry atEntry{[](Player& player) {
    if (HasWon(player, kFrom)) Tell(player);
}};
const Counter rises{[](Player& player, const Happening& deed) { // the enemies grow with the player
    if (deed.kind == GAME_EVENT_TYPE_PLAYERLEVEL && HasWon(player, kFrom)) player.TellLater(MSG_DAILY_CHALLENGE_REQ);
}};

const Handler<MSG_DAILY_CHALLENGE_REQ> show = [](Player& player, const MsgDailyChallengeReq& request) {
    const bool isOwn = request.userId.empty() || request.userId == player.Id();
    const Player* owner = isOwn ? &player : player.Other(request.userId);
    if (!owner || (isOwn && !HasWon(player, kFrom))) return player.Refuse(DAILY_CHALLENGE_NOT_EXIST);
    if (isOwn) return Tell(player);
    const DailyChallenge today = TodaysOf(*owner);
    if (today.startTime != request.startTime) return player.Refuse(DAILY_CHALLENGE_OUT_OF_TIME);
    if (today.challengeId != request.challengeId) return player.Refuse(DAILY_CHALLENGE_NOT_EXIST);
    if (today.isDone) return player.Refuse(DAILY_CHALLENGE_IS_DONE);
    player.Send<MSG_DAILY_CHALLENGE_RSP>(
        {.dailyChallenge = today, .challengeUserId = owner->Id(), .helpFoodCost = kHelpFood.Get()});
};

// ---- the fight

const Player& OwnerOf(const Player& player, const MsgCombatInitReq& request)
{
    const Player* owner = player.Other(std::string(request.dailyChallengePlayerId));
    return owner ? *owner : player;
}

std::vector<GameThingInfo> Cost(const Player& player, const MsgCombatInitRsp&)
{
    if (&OwnerOf(player, player.Get<MSG_COMBAT_INIT_REQ>()) == &player) return {};
    return {{.thing = GameFoodCurrency, .count = kHelpFood.Get()}};
}

ErrorCode Gone(Player& player, const MsgCombatInitReq& request)
{
    const DailyChallenge today = TodaysOf(OwnerOf(player, request));
    if (today.challengeId != request.dailyChallengeId) return DAILY_CHALLENGE_OUT_OF_TIME;
    return today.isDone ? DAILY_CHALLENGE_IS_DONE : NONE;
}

ErrorCode Begin(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const Player& owner = OwnerOf(player, request);
    const ResDailyChallenge& row = challenges.Get(std::string(request.dailyChallengeId));
    if (&owner != &player && !player.Has({{.thing = GameFoodCurrency, .count = kHelpFood.Get()}})) return NOT_ENOUGH_FOOD;
    battle.challengeId = row.id;
    battle.scene = "battle/Meadows";
    battle.configuredHeros = EnemiesFor(owner, row);
    return battle.configuredHeros.empty() ? INCOMPLETE_CONFIG : NONE;
}

void Master(Player& owner, int at = Now())
{
    auto& done = owner.World().Change<Dares>(owner.Id()).dailyDone;
    done = std::max<int>(done, DaysOf(owner, at).Today());
}

void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq&, MsgCombatEndRsp& answer)
{
    const Player& owner = OwnerOf(player, player.Get<MSG_COMBAT_INIT_REQ>());
    const MsgPlayerDataRsp& card = owner.Get<MSG_PLAYER_DATA_RSP>();
    answer.challengeId = battle.challengeId;
    answer.challengeOwnerId = owner.Id();
    answer.challengeOwnerName = card.name;
    answer.challengeOwnerLevel = card.level;
    const DailyChallenge today = TodaysOf(owner, BeganAt(player)); // or yesterday's
    if (answer.result != CombatResult_Victory) return;
    if (today.isDone || today.challengeId != battle.challengeId) { // another helper was quicker
        answer.rewards = PaidFor(player);
        return;
    }
    const bool isOwn = &owner == &player;
    answer.rewards = RewardsOf(today, isOwn ? 1 : kShare.Get());
    Player& master = *player.World().Find(owner.Id());
    Master(master, BeganAt(player));
    Did(player, {.kind = GAME_EVENT_TYPE_DAILYCHALLENGE, .id = std::string(battle.challengeId), .count = 1});
    if (isOwn) return Tell(player);
    if (!IsPlayed(master)) return;
    Post(master,
         SignedBy(player,
                  {.title = "MAIL/CHALLENGE_WON", .text = "MAIL/CHALLENGE_WON_TEXT", .attachments = RewardsOf(today, 1)}));
    master.TellLater(MSG_DAILY_CHALLENGE_REQ);
}
const BattleKind fight{{.mode = BATTLE_MODE_DAILY_CHALLENGE,
                        .team = BattleTeam_DailyChallenge,
                        .gone = &Gone,
                        .begin = &Begin,
                        .cost = &Cost,
                        .end = &End}};

// ---- help

const Handler<MSG_DAILY_CHALLENGE_HELP_REQ> help = [](Player& player) {
    if (HasWon(player, kFrom) && !TodaysOf(player).isDone) player.World().Change<Dares>(player.Id()).helpAsked = Now();
};

void Help(World& world, const Occasion&)
{
    std::vector<Player*> friends, asking;
    for (Player* one : world.Everybody()) {
        if (!IsPlayed(*one)) {
            friends.push_back(one);
        } else if (const int asked = world.Get<Dares>(one->Id()).helpAsked; asked > 0 && Now() >= asked + kOnTheWay) {
            asking.push_back(one);
        }
    }
    for (Player* player : asking) {
        world.Change<Dares>(player->Id()).helpAsked = 0;
        const DailyChallenge today = TodaysOf(*player);
        if (friends.empty() || today.isDone) continue;
        const auto choice = static_cast<std::size_t>(Chance(Now(), 1) * static_cast<float>(friends.size()));
        const Player& who = *friends[choice % friends.size()];
        const bool isWon = Beats(TeamPowerOf(who), today.power, Chance(Now(), 2));
        if (isWon) Master(*player);
        Post(*player, SignedBy(who, {.title = isWon ? "MAIL/CHALLENGE_WON" : "MAIL/CHALLENGE_LOST",
                                     .text = isWon ? "MAIL/CHALLENGE_WON_TEXT" : "MAIL/CHALLENGE_LOST_TEXT",
                                     .attachments = isWon ? RewardsOf(today, 1) : std::vector<GameThingInfo>()}));
        player->TellLater(MSG_DAILY_CHALLENGE_REQ);
    }
}
const InCalendar helpers{"Helpers", {.step = &Help}};

// When the feature opens, a resident asks the player for help.
const Counter first{[](Player& player, const Happening& deed) {
    if (deed.kind != GAME_EVENT_TYPE_CAMPAIGN || deed.id != kFrom.Get() || deed.count < 1) return;
    Tell(player);
    const Player* who = player.World().FindByName(kFirstToAsk);
    if (!who) return;
    const DailyChallenge theirs = TodaysOf(*who);
    Chat::Say(
        Chat::Everybody(player.World()), *who,
        ContructData("daily_challenge", {std::string(theirs.challengeId), std::to_string(theirs.startTime),
                                         std::to_string(who->Get<MSG_PLAYER_DATA_RSP>().level), std::to_string(theirs.power)}));
}};

} // namespace

} // namespace kelmor::practice
