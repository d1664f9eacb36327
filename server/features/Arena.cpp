#include "collection/heroes/HeroRows.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "modes/arena/ArenaRows.h"
#include "proto/battle.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Battles.h"
#include "server/Calendar.h"
#include "server/Deeds.h"
#include "server/Fights.h"
#include "server/Handler.h"
#include "server/Mail.h"
#include "server/People.h"
#include "server/Random.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/features/Chess.h"
#include "server/features/Merchants.h"

// The arena: players attack the defences of others. Opponents and attackers are the player's own rivals. The rankings contain
// all players, and players can challenge each other there.
namespace kelmor::practice
{

namespace
{

const ServerSheet<PvpTiresInfo> tiers{"PvpTires", &DescribePvpTire, {.repeated = Repeated::Collect}};
const ServerSheet<PvpLeagueInfo> leagues{"PvpLeague", &DescribePvpLeague};
const ServerSheet<HeroDef> defs{"HeroDef", &DescribeHero};
const ServerSetting<std::string> kScene{"PvP Scene", ""}, kRefillCost{"PvpRefillCost", ""}, kOpensAfter{"PvpOpensAfter", ""};
const ServerSetting<int> kTicketMax{"PvpTicketMax", 0}, kChallengeCost{"PvpChallengeCost", 10}, kCoins{"PvpVictoryCoins", 10};

constexpr std::size_t kOffered = 5, kWeakOnes = 2, kKept = 20;
constexpr int kMostUnseen = 3;
constexpr std::string_view kWeakStreet = "Mill Street";

const MsgPlayerDataRsp& DataOf(const Player& player) { return player.Get<MSG_PLAYER_DATA_RSP>(); }

LeagueType LeagueOf(int rating)
{
    LeagueType league = LeagueBronze;
    for (const PvpLeagueInfo& row : leagues)
        if (rating >= row.ratingMin && row.league > league) league = row.league;
    return league;
}

// Changes the league as well, and tells the player both.
void SetRating(Player& player, int rating)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.rating = std::max(rating, 0);
    if (data.pvpLevel > 0) data.pvpLevel = LeagueOf(data.rating);
    MsgPlayerBehaviourInfoRsp& best = player.Change<MSG_PLAYER_BEHAVIOUR_INFO_RSP>();
    best.bestPvPRatingAttained = std::max<int>(best.bestPvPRatingAttained, data.rating);
    if (!FindResident(player))
        player.Send<MSG_PVP_LEVEL_CHANGED_NTY>({.pvpLevel = data.pvpLevel, .rating = data.rating, .pvpType = Pvp});
}

// How a fight changes the player's rating. A stronger opponent brings more and costs less. High ratings rise more slowly and
// fall faster: without this they would rise for ever, because the rivals keep up with the player.
int RatingFor(const Player& player, int own, int other, bool isWon)
{
    constexpr int kHigh = 2000, kMostLost = 60;
    const float harder = static_cast<float>(other) / static_cast<float>(std::max(own, 1)) - 1;
    const int even = static_cast<int>(harder * 80), high = std::max(DataOf(player).rating - kHigh, 0) / 100;
    return isWon ? std::max(std::clamp(15 + even, 4, 30) - high, 1) : -std::min(std::clamp(15 - even, 4, 30) + high, kMostLost);
}

// Raises the rating of a rival to what its strength is worth beside the player's.
void CatchUp(Player& rival, const Player& player)
{
    MsgPlayerDataRsp& data = rival.Change<MSG_PLAYER_DATA_RSP>();
    data.rating = std::max<int>({data.rating, DataOf(player).rating + (PercentOf(rival, player) - 97) * 8, 900});
    data.pvpLevel = LeagueOf(data.rating);
}

// A rival enters the arena when the player first meets it. From then on its rating changes by fights, and catches up in the
// evening: a rival that the player has overtaken stays behind for the day.
std::vector<Player*> RivalsOf(Player& player)
{
    std::vector<Player*> rivals = Rivals(player);
    for (Player* rival : rivals)
        if (DataOf(*rival).pvpLevel < LeagueBronze) CatchUp(*rival, player);
    return rivals;
}

std::vector<const Player*> Ranking(Player& player, LeagueType league)
{
    std::vector<const Player*> people;
    for (const Player* rival : RivalsOf(player)) people.push_back(rival);
    for (const Player* one : player.World().Everybody()) people.push_back(one);
    std::erase_if(people, [&](const Player* one) {
        const bool isOpen = DataOf(*one).pvpLevel > 0 || FindResident(*one);
        return !isOpen || LeagueOf(DataOf(*one).rating) != league;
    });
    std::ranges::stable_sort(people, std::greater(), [](const Player* one) { return DataOf(*one).rating.Get(); });
    return people;
}

// ---- opponents

CombatOpponentInfo CardOf(const Player& who, int cost)
{
    const MsgPlayerDataRsp& data = DataOf(who);
    CombatOpponentInfo card{.userId = who.Id(),
                            .name = data.name,
                            .level = data.level,
                            .rating = data.rating,
                            .cost = cost,
                            .portrait = data.portrait,
                            .portraitFrame = data.portraitFrame};
    if (!data.allianceName.empty()) card.allianceName = data.allianceName;
    const DefenderInfo defence = DefenceOf(who);
    for (const BattleHero& hero : DefendersOf(who, defence)) {
        HeroInfo& shown = card.heros.emplace_back(InfoOf(hero.memHero));
        shown.row = hero.row;
        shown.col = hero.column;
        card.power += shown.power;
    }
    if (const auto* troop = FindIn(data.troops, defence.defTroop, &TroopInfo::index)) card.troop = *troop;
    return card;
}

std::vector<CombatOpponentInfo>& OfferedTo(Player& player) { return player.Change<MSG_COMBAT_OPPONENT_LIST_RSP>().opponents; }

// Fills the list of opponents. Those that the player has just seen come last, and at least two are weak.
void Offer(Player& player, const std::vector<std::string>& seen = {})
{
    auto& offered = OfferedTo(player);
    std::vector<Player*> free = RivalsOf(player);
    // An account that was copied from another server holds cards of people who don't exist here.
    std::erase_if(offered, [&](const CombatOpponentInfo& card) { return !Contains(free, card.userId.Get(), &Player::Id); });
    const auto isWeak = [](const auto& who) { return who.allianceName == kWeakStreet; };
    std::erase_if(free, [&](const Player* rival) { return Contains(offered, rival->Id(), &CombatOpponentInfo::userId); });
    while (offered.size() < kOffered && !free.empty()) {
        const std::size_t weak = static_cast<std::size_t>(std::ranges::count_if(offered, isWeak));
        const bool needsWeak = kOffered - offered.size() + weak <= kWeakOnes;
        std::vector<Player*> fitting;
        for (const bool mayBeSeen : {false, true}) {
            if (!fitting.empty()) break;
            std::ranges::copy_if(free, std::back_inserter(fitting), [&](const Player* rival) {
                return (!needsWeak || isWeak(DataOf(*rival))) && (mayBeSeen || !Contains(seen, rival->Id()));
            });
        }
        if (fitting.empty()) fitting = free;
        Player* next = fitting[static_cast<std::size_t>(ServerRandom(0, static_cast<int>(fitting.size())))];
        std::erase(free, next);
        offered.push_back(CardOf(*next, 1));
    }
}

const Handler<MSG_COMBAT_OPPONENT_LIST_REQ> opponents = [](Player& player, const MsgCombatOpponentListReq& request) {
    if (DataOf(player).pvpLevel < LeagueBronze) return player.Refuse(PVP_LEVEL_TOO_LOW);
    std::vector<std::string> seen;
    if (!request.isGetCurrent) {
        const PvpLeagueInfo& league = leagues.Get(LeagueType(DataOf(player).pvpLevel.Get()));
        if (!player.Take({{.thing = GameGoldCurrency, .count = league.refreshCost}})) return player.Refuse(NOT_ENOUGH_GOLD);
        for (const CombatOpponentInfo& card : OfferedTo(player)) seen.push_back(card.userId);
        OfferedTo(player).clear();
    }
    Offer(player, seen);
    for (CombatOpponentInfo& card : OfferedTo(player)) card = CardOf(*player.Other(card.userId), card.cost); // as they are now
    player.Send<MSG_COMBAT_OPPONENT_LIST_RSP>(player.Get<MSG_COMBAT_OPPONENT_LIST_RSP>());
};

// A player who can be challenged from the ranking. Null if that player is in another league.
const Player* FindPeer(const Player& player, const std::string& id)
{
    const Player* other = player.Other(id);
    const bool isPeer = other && other != &player && LeagueOf(DataOf(*other).rating) == LeagueOf(DataOf(player).rating);
    return isPeer ? other : nullptr;
}

const Handler<MSG_COMBAT_PVP_CHALLENGE_OPPONENT_REQ> challenge = [](Player& player,
                                                                    const MsgCombatPvpChallengeOpponentReq& request) {
    const Player* other = FindPeer(player, request.userId);
    if (!other) return player.Refuse(PVP_OPPONENT_NOT_EXIST);
    player.Send<MSG_COMBAT_PVP_CHALLENGE_OPPONENT_RSP>({.opponent = CardOf(*other, kChallengeCost)});
};

const Handler<MSG_COMBAT_PVP_TEST_REQ> test = [](Player& player, const MsgCombatPvpTestReq& request) {
    const Player* other = player.Other(request.userId);
    if (player.Get<MSG_PLAYER_DATA_RSP>().pvpLevel < 1) return player.Refuse(PVP_LEVEL_TOO_LOW);
    if (!other) return player.Refuse(PVP_OPPONENT_NOT_EXIST);
    player.Send<MSG_COMBAT_PVP_TEST_RSP>({.defender = CardOf(*other, 0)});
};

// For developers: shows a defence without a fight.
const Handler<TEST_MSG_PVP_ROBOT_REQ> robot = [](Player& player, const MsgPvpRobotReq& request) {
    const Player* other = player.Other(request.userId);
    if (!other) return player.Refuse(PVP_OPPONENT_NOT_EXIST);
    CombatOpponentInfo card = CardOf(*other, 0);
    player.Send<TEST_MSG_PVP_ROBOT_RSP>({.power = card.power, .heroes = std::move(card.heros)});
};

// ---- tries

const Handler<MSG_PVP_REFILL_REQ> refill = [](Player& player, const MsgPvpRefillReq& request) {
    constexpr int kDay = 86'400;
    const ArenaGuest known = player.World().Get<ArenaGuest>(player.Id());
    int count = known.refilled / kDay == Now() / kDay ? known.refills.Get() : 0;
    if (!request.isQuery) {
        const std::string prices = kRefillCost;
        const auto price = Parse<int>(std::string_view(prices).substr(0, prices.find(';')));
        if (!price || *price < 1) return player.Refuse(SYSTEM); // none are sold
        player.Take({});                                        // adds the tickets that have been produced meanwhile
        const MsgPlayerDataRsp& data = DataOf(player);
        const int lacking = kTicketMax - (data.resources.size() > ResPvpTicket ? data.resources[ResPvpTicket] : 0);
        if (lacking < 1) return player.Refuse(SYSTEM);
        if (!player.Take({{.thing = GameGemCurrency, .count = *price}})) return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
        player.Give({{.thing = GamePvpTicket, .count = lacking}});
        ArenaGuest& guest = player.World().Change<ArenaGuest>(player.Id());
        guest.refills = ++count;
        guest.refilled = Now();
    }
    player.Send<MSG_PVP_REFILL_RSP>({.nowCount = count});
};

// ---- past fights

void Remember(std::vector<PvpBattleHistory>& list, PvpBattleHistory fight)
{
    list.insert(list.begin(), std::move(fight));
    if (list.size() > kKept) list.resize(kKept);
}

// The defender hears of the attack now, and finds the fight in the list of defences.
void RememberDefence(Player& player, PvpBattleHistory fight)
{
    MsgPlayerBehaviourInfoRsp& deeds = player.Change<MSG_PLAYER_BEHAVIOUR_INFO_RSP>();
    deeds.totalPvpDefend += 1;
    if (fight.common->result != CombatResult_Victory) deeds.pvpDefendVictory += 1;
    Remember(player.Change<MSG_COMBAT_BATTLE_LIST_RSP>().pvpDefendHistory, std::move(fight));
    player.Change<MSG_PLAYER_DATA_RSP>().isNotice = true;
    ArenaGuest& guest = player.World().Change<ArenaGuest>(player.Id());
    guest.unseen += 1;
    player.TellLater(MSG_COMBAT_BATTLE_LIST_REQ);
}

PvpBattleHistory* FindFight(Player& player, std::int64_t battleId)
{
    MsgCombatBattleListRsp& history = player.Change<MSG_COMBAT_BATTLE_LIST_RSP>();
    for (auto* list : {&history.pvpAttackHistory, &history.pvpDefendHistory})
        for (PvpBattleHistory& fight : *list)
            if (fight.common->battleId == battleId) return &fight;
    return nullptr;
}

const Handler<MSG_COMBAT_BATTLE_LIST_REQ> history = [](Player& player) {
    player.Send<MSG_COMBAT_BATTLE_LIST_RSP>(player.Get<MSG_COMBAT_BATTLE_LIST_RSP>());
};

const Handler<MSG_COMBAT_REPLAY_SUMMARY_REQ> summary = [](Player& player, const MsgCombatReplaySummaryReq& request) {
    Player* other = player.Other(request.userId);
    const PvpBattleHistory* fight = other ? FindFight(*other, request.battleId) : nullptr;
    if (!fight) fight = FindFight(player, request.battleId);
    if (!fight) return player.Refuse(BATTLE_INFO_NOT_EXIST);
    player.Send<MSG_COMBAT_REPLAY_SUMMARY_RSP>({.userId = request.userId, .pvpBattleHistory = *fight});
};

const Handler<MSG_PVP_HASLOOKED_REQ> looked = [](Player& player, const MsgPvpHasLookedReq&) {
    player.World().Change<ArenaGuest>(player.Id()).unseen = 0;
    player.Change<MSG_PLAYER_DATA_RSP>().isNotice = false;
};

const Handler<MSG_CHEAT_REPORT_REQ> report = [](Player& player, const MsgCheatReportReq& request) {
    PvpBattleHistory* fight = FindFight(player, request.battleId);
    if (!fight) return player.Refuse(BATTLE_NOT_EXIST);
    if (fight->hasReported) return player.Refuse(BATTLE_CHEAT_HAS_BEEN_REPORTED);
    fight->hasReported = true;
    player.Send(MSG_CHEAT_REPORT_RSP);
};

// ---- fights

bool IsTrial(const MsgCombatInitReq& request) { return request.opponentUserIndex.Has() && request.opponentUserIndex == -1; }

// The opponent of the request. Null if there is none; `trouble` says why.
const Player* OpponentOf(Player& player, const MsgCombatInitReq& request, ErrorCode& trouble)
{
    trouble = PVP_OPPONENT_NOT_EXIST;
    if (request.isPvpTest) return player.Other(request.challengeId);
    if (request.isChallenge) return FindPeer(player, request.challengeId);
    if (request.isRevenge) {
        const PvpBattleHistory* fight = FindFight(player, request.revengeBattleId);
        trouble = !fight ? PVP_REVENGE_BATTLE_NOT_FOUND : PVP_BATTLE_ALREADY_REVENGED;
        return fight && !fight->hasBeenRevenged ? player.Other(fight->revengeId) : nullptr;
    }
    const auto& offered = player.Get<MSG_COMBAT_OPPONENT_LIST_RSP>().opponents;
    const auto place = static_cast<std::size_t>(request.opponentUserIndex.Get());
    return request.opponentUserIndex.Has() && place < offered.size() ? player.Other(offered[place].userId) : nullptr;
}

std::vector<GameThingInfo> Cost(const Player& player, const MsgCombatInitRsp&)
{
    const MsgCombatInitReq& asked = player.Get<MSG_COMBAT_INIT_REQ>();
    if (IsTrial(asked) || asked.isPvpTest) return {};
    std::vector<GameThingInfo> cost{{.thing = GamePvpTicket, .count = 1}};
    if (asked.isChallenge) cost.push_back({.thing = GameGemCurrency, .count = kChallengeCost});
    return cost;
}

ErrorCode Begin(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const Player* other = &player; // in a practice fight, the player's own defence
    DefenderInfo defence = player.Get<MSG_SAVE_DEFENDER_TEAM_REQ>().defenders;
    if (!IsTrial(request)) {
        ErrorCode trouble = NONE;
        other = OpponentOf(player, request, trouble);
        if (!other) return trouble;
        if (DataOf(player).pvpLevel < LeagueBronze) return PVP_LEVEL_TOO_LOW;
        if (!request.isPvpTest && !player.Has({{.thing = GamePvpTicket, .count = 1}})) return PVP_NOT_ENOUGH_TICKET_TO_START;
        if (request.isChallenge && !player.Has({{.thing = GameGemCurrency, .count = kChallengeCost}}))
            return PVP_NOT_ENOUGH_GEM_TO_CHALLENGE;
        defence = DefenceOf(*other);
    }
    battle.configuredHeros = DefendersOf(*other, defence);
    if (battle.configuredHeros.empty()) return BATTLE_TEAM_NOT_EXIST;
    battle.scene = kScene.Get();
    battle.opponentUserId = other->Id();
    battle.opponentCmdHeroId = defence.teamCmdHeroId;
    if (request.isPvpTest) battle.isPvpTest = true;
    return NONE;
}

CombatPvpEndPlayerData EndOf(const Player& player, int power, int change)
{
    const MsgPlayerDataRsp& data = DataOf(player);
    return {.userName = data.name,
            .level = data.level,
            .ratingNty = CombatPvpRatingNty{.orgRating = data.rating, .ratingOffset = change},
            .power = power,
            .portrait = data.portrait,
            .portraitFrame = data.portraitFrame};
}

void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq&, MsgCombatEndRsp& answer)
{
    for (const BattleHero& defender : battle.configuredHeros) answer.enemyHeroes.push_back(defender.memHero);
    Player* other = player.Other(battle.opponentUserId);
    const MsgCombatInitReq asked = player.Get<MSG_COMBAT_INIT_REQ>();
    const int theirs = PowerOf(battle.configuredHeros);
    const bool isCounted = other && other != &player && !asked.isPvpTest;
    if (!isCounted) {
        if (other) answer.pvpOpponent = EndOf(*other, theirs, 0);
        if (asked.isPvpTest) answer.isPvpTestAll = true;
        return;
    }
    const int ours = PowerOf(battle.playerHeroes);
    const bool isWon = answer.result == CombatResult_Victory;
    const int change = RatingFor(player, ours, theirs, isWon);
    answer.pvpSelfMini = CombatPvpRatingNty{.orgRating = DataOf(player).rating, .ratingOffset = change};
    answer.pvpOpponent = EndOf(*other, theirs, -change);
    if (asked.isChallenge) answer.isPvpChallenge = true;
    if (isWon) answer.rewards = {{.thing = GamePvpCurrency, .count = kCoins}};

    PvpBattleHistory fight{.common = CommonBattleHistory{.battleId = battle.battleId,
                                                         .mode = BATTLE_MODE_SIEGE,
                                                         .result = answer.result,
                                                         .score = answer.score,
                                                         .endTime = NowMilliseconds()},
                           .opponentId = other->Id(),
                           .revengeId = "",
                           .ratingChanged = change,
                           .attacker = SideOf(player, ours, change),
                           .defender = SideOf(*other, theirs, -change),
                           .hasBeenRevenged = false,
                           .hasReported = false};
    if (asked.isRevenge)
        if (PvpBattleHistory* avenged = FindFight(player, asked.revengeBattleId)) avenged->hasBeenRevenged = true;
    if (IsPlayed(*other)) {
        PvpBattleHistory defence = fight;
        defence.opponentId = defence.revengeId = player.Id();
        defence.ratingChanged = -change;
        RememberDefence(*other, std::move(defence));
    }
    Remember(player.Change<MSG_COMBAT_BATTLE_LIST_RSP>().pvpAttackHistory, std::move(fight));

    MsgPlayerBehaviourInfoRsp& deeds = player.Change<MSG_PLAYER_BEHAVIOUR_INFO_RSP>();
    deeds.totalPvpAttack += 1;
    if (isWon) deeds.pvpAttackVictory += 1;
    SetRating(*other, DataOf(*other).rating - change);
    SetRating(player, DataOf(player).rating + change);
    const int rank = RankIn(Ranking(player, LeagueOf(DataOf(player).rating)), player), best = deeds.bestPvPRankAttained;
    // After a defeat, only the fall into a lower league can lead to a better rank.
    if (best < 1 || (isWon && rank < best)) deeds.bestPvPRankAttained = rank;
    answer.merchantNotice = isWon && Follow(player, "PvPTriggerMerchant");
    if (isWon) { // another one is offered instead
        std::erase_if(OfferedTo(player), [&](const CombatOpponentInfo& card) { return card.userId == other->Id(); });
        Offer(player);
    }
    Did(player, {.kind = GAME_EVENT_TYPE_PVPMATCH, .id = "attack", .won = isWon});
}

const BattleKind fights{
    {.mode = BATTLE_MODE_SIEGE, .team = BattleTeam_Pvp, .begin = &Begin, .cost = &Cost, .end = &End, .keepsCost = true}};

// ---- rankings

const Handler<MSG_PVP_LEADER_BOARD_REQ> board = [](Player& player, const MsgPvpLeaderBoardReq& request) {
    if (request.pvpType == AutoChess) return TellChessBoard(player, request);
    const LeagueType own = LeagueOf(DataOf(player).rating), league = LeagueType(request.leagueTypeValue.Get());
    MsgPvpLeaderBoardRsp answer{.pvpLevel = league, .rating = DataOf(player).rating, .ownPvpLevel = own, .pvpType = Pvp};
    const std::vector<const Player*> people = Ranking(player, league);
    for (const Player* one : people) {
        const MsgPlayerDataRsp& data = DataOf(*one);
        answer.pvpLeaderBoard.push_back({.userId = one->Id(),
                                         .name = data.name,
                                         .level = data.level,
                                         .rating = data.rating,
                                         .rank = static_cast<int>(answer.pvpLeaderBoard.size()) + 1,
                                         .icon = data.portrait,
                                         .frameIcon = data.portraitFrame});
        if (!data.allianceName.empty()) answer.pvpLeaderBoard.back().allianceName = data.allianceName;
    }
    answer.rank = RankIn(own == league ? people : Ranking(player, own), player);
    player.Send<MSG_PVP_LEADER_BOARD_RSP>(std::move(answer));
};

// Sends the daily rewards to all players in the arena, every evening.
void Reward(World& world, const Occasion& today)
{
    constexpr int kDay = 86'400, kThursday = 4; // 1970 began on one
    const std::vector<Occasion> evenings = Unpaid(world, today);
    const int count = static_cast<int>(evenings.size());
    for (Player* player : PlayersOf(world)) {
        if (DataOf(*player).pvpLevel < 1) continue;
        const LeagueType league = LeagueOf(DataOf(*player).rating);
        const int rank = RankIn(Ranking(*player, league), *player);
        for (const PvpTiresInfo* tier : tiers.FindAll(league)) {
            if (!tier->Holds(rank)) continue;
            std::vector<GameThingInfo> things;
            if (tier->gemCurrency > 0) things.push_back({.thing = GameGemCurrency, .count = tier->gemCurrency * count});
            if (tier->pvpPoint > 0) things.push_back({.thing = GamePvpCurrency, .count = tier->pvpPoint * count});
            for (const Occasion& evening : evenings) {
                const auto weekday = static_cast<std::size_t>((evening.start / kDay + kThursday) % 7);
                const PvpDayReward& day = tier->itemRewards.at(weekday);
                if (day.count < 1) continue;
                if (auto* same = FindIn(things, day.item, &GameThingInfo::key))
                    same->count += day.count;
                else
                    things.push_back({.thing = GameItem, .count = day.count, .key = day.item});
            }
            Post(*player, {.senderId = std::to_string(GAMEADMIN_PVP),
                           .title = "MAIL/ARENA_REWARD",
                           .text = "MAIL/ARENA_REWARD_TEXT",
                           .attachments = things});
            break;
        }
        for (Player* rival : RivalsOf(*player)) CatchUp(*rival, *player);
    }
}
const InCalendar rewards{"ArenaRewards", {.begin = &Reward}};

// ---- attacks on the player

void AttackOn(Player& player, const Occasion& now)
{
    const std::vector<Player*> rivals = RivalsOf(player);
    if (rivals.empty()) return;
    const auto chosen = static_cast<std::size_t>(Chance(now.number, NumberOf(player)) * static_cast<float>(rivals.size()));
    Player& rival = *rivals[chosen % rivals.size()];
    const DefenderInfo placed = DefenceOf(rival), defence = DataOf(player).defenders;
    MsgCombatInitRsp battle{.mode = BATTLE_MODE_SIEGE,
                            .opponentUserId = player.Id(),
                            .scene = kScene.Get(),
                            .configuredHeros = DefendersOf(player, defence),
                            .opponentCmdHeroId = defence.teamCmdHeroId};
    if (battle.configuredHeros.empty()) return;
    for (const BattleHero& hero : DefendersOf(rival, placed)) battle.playerHeroes.push_back(hero.memHero);
    const int theirs = PowerOf(DefendersOf(rival, placed)), ours = PowerOf(battle.configuredHeros);
    const auto end = FightOut(player, std::move(battle));
    if (!end) return;
    const bool isLost = end->result == CombatResult_Victory; // for the attacker
    const int change = RatingFor(player, ours, theirs, !isLost);
    RememberDefence(player, {.common = CommonBattleHistory{.battleId = end->battleId,
                                                           .mode = BATTLE_MODE_SIEGE,
                                                           .result = isLost ? CombatResult_Victory : CombatResult_Defeat,
                                                           .score = end->score,
                                                           .endTime = NowMilliseconds()},
                             .opponentId = rival.Id(),
                             .revengeId = rival.Id(),
                             .ratingChanged = change,
                             .attacker = SideOf(rival, theirs, -change),
                             .defender = SideOf(player, ours, change),
                             .hasBeenRevenged = false,
                             .hasReported = false});
    rival.Change<MSG_PLAYER_DATA_RSP>().rating = std::max(DataOf(rival).rating - change, 0);
    SetRating(player, DataOf(player).rating + change);
}

void Attack(World& world, const Occasion& now)
{
    for (Player* player : PlayersOf(world))
        if (DataOf(*player).pvpLevel > 0 && world.Get<ArenaGuest>(player->Id()).unseen < kMostUnseen) AttackOn(*player, now);
}
const InCalendar attacks{"Arena", {.begin = &Attack}};

// ---- when a player gets access

void Open(Player& player)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    if (data.pvpLevel > 0) return;
    data.pvpLevel = LeagueBronze;
    if (data.defenders->heros.empty()) {
        constexpr std::array kRows{2, 1, 3, 0, 4};
        std::array<std::size_t, 2> used{}; // in each column
        for (const std::string& hero : BestFive(player)) {
            const std::size_t column = defs.Get(hero).type == ARCHER ? 1 : 0; // shooters and healers stand behind the others
            data.defenders.Make().heros.push_back(
                {.id = hero, .row = kRows[used[column]++], .column = static_cast<int>(column)});
        }
        player.Send<MSG_DEFENDER_TEAM_NTY>({.defenders = data.defenders});
    }
    SetRating(player, data.rating);
    Post(player, {.sender = "Vigga", .icon = "portrait_vigga", .title = "MAIL/ARENA_OPENS", .text = "MAIL/ARENA_OPENS_TEXT"});
}

const Counter opens{[](Player& player, const Happening& deed) {
    if (deed.kind == GAME_EVENT_TYPE_CAMPAIGN && deed.id == kOpensAfter.Get()) Open(player);
}};

// From a certain level on, towers can defend the player. The first one is a gift; the lesson "TowerGain" records it.
const ServerSetting<int> kTowerLevel{"TowerUnlockLv", 0};
const ServerSetting<std::string> kTowerReward{"TowerUnlockReward", ""};
const Counter towers{[](Player& player, const Happening& deed) {
    const std::string tower = kTowerReward;
    if (deed.kind != GAME_EVENT_TYPE_PLAYERLEVEL || deed.level < kTowerLevel || tower.empty()) return;
    auto& lessons = player.Change<MSG_TUTORIAL_LESSON_UPDATE>().lessonList;
    const auto isDone = [&](const char* lesson) { return Contains(lessons, lesson, &MsgLessonInfo::lessonName); };
    if (isDone("TowerGain")) return;
    for (const char* lesson : {"TowerUnlock", "TowerGain"}) {
        if (isDone(lesson)) continue;
        lessons.push_back({.lessonName = lesson, .lessonComplete = true, .lessonEnabled = true});
        player.Send<MSG_TUTORIAL_LESSON_UPDATE>({.lessonList = {lessons.back()}}); // one each: the client announces "TowerGain"
    }
    // The client announces a stone to a player who has this tower and has improved it.
    const auto* own = FindIn(DataOf(player).towerBlueprints, tower, &TowerBlueprint::type);
    if (own && (own->star > 1 || own->level > 1 || own->exp > 0))
        player.Give({{.thing = GameItem, .count = 1, .key = "Stone_" + tower}});
    else
        player.Give({{.thing = GameTower, .count = 1, .key = tower}});
}};

} // namespace

} // namespace kelmor::practice
