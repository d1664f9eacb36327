#include "battle/EncounterRows.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "modes/tournament/TournamentRows.h"
#include "proto/battle.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Battles.h"
#include "server/Calendar.h"
#include "server/Chat.h"
#include "server/Deeds.h"
#include "server/Fights.h"
#include "server/Handler.h"
#include "server/Mail.h"
#include "server/People.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"

#include <algorithm>

// The tournament: eight players with the same heroes, three rounds. A step ends as soon as the player is ready, because the
// others always are. Each player has a separate tournament, stored as MSG_TOURNAMENT_UPDATE_RSP without the seconds left.
// Nothing runs between two requests: each request first carries out the steps whose time has passed.
namespace kelmor::practice
{

namespace
{

using Tournament = MsgTournamentUpdateRsp;

const ServerSheet<HeroDef> defs{"HeroDef", &DescribeHero};
const ServerSheet<ResAwakening> awakenings{"Awakening", &DescribeAwakening};
const ServerSheet<ResAwakeningInfo> kinds{"AwakeningInfo", &DescribeAwakeningInfo};
const ServerSheet<ShootingTowerDef> towerDefs{"ShootingTowerDef", &DescribeTower};
const ServerSheet<ResTournamentReward> prizes{"TournamentRewards", &DescribeTournamentReward, {.repeated = Repeated::First}};
const ServerSheet<ResTournamentCost> costs{"TournamentCosts", &DescribeTournamentCost, {.repeated = Repeated::First}};
const ServerSetting<int> kLevel{"TournamentLevelLimit", 0}, kHeroes{"TournamentFieldParticipantMaxHeroesCount", 12},
    kDefenceScore{"TournamentTeamDefenseScore", 2}, kClosing{"TournamentClosingSeconds", 60},
    kBanning{"TournamentBanSeconds", 60}, kDeploying{"TournamentDeploySeconds", 240}, kFighting{"TournamentBattleSeconds", 420};
const ServerSetting<std::string> kScene{"Tournament Scene", ""};

constexpr std::size_t kPlayers = 8, kTeam = 5, kBans = 2;
constexpr int kStays = 300;    // seconds from the end to the next tournament
constexpr int kLooksBack = 15; // seconds from the player's last attack to the end of the round

const FromSheets<std::vector<MemHero>> copies{[] {
    std::vector<MemHero> heroes = StandardHeroes(defs.Rows(), awakenings.Rows(), kinds.Rows());
    for (MemHero& hero : heroes) hero.power = PowerOf(hero);
    return heroes;
}};

Tournament& TournamentOf(Player& player) { return player.Change<MSG_TOURNAMENT_UPDATE_RSP>(); }

// ---- participants

std::string_view IdOf(const TournamentHero& hero) { return hero.hero->id; }
bool MayFight(const TournamentHero& hero) { return !hero.ban; }

TournamentParticipant Enter(const Player& who, std::vector<TournamentApplySelectedHero> chosen)
{
    const MsgPlayerDataRsp& data = who.Get<MSG_PLAYER_DATA_RSP>();
    TournamentParticipant one{.userId = who.Id(),
                              .protrait = data.portrait,
                              .protraitFrame = data.portraitFrame,
                              .level = data.level,
                              .name = data.name,
                              .allianceName = data.allianceName};
    std::vector<int> powers;
    for (const TournamentApplySelectedHero& hero : chosen) {
        const auto* copy = FindIn(*copies, hero.heroId, &MemHero::id);
        if (!copy) continue;
        TournamentHero& lent = one.heroes.emplace_back(TournamentHero{.ban = false, .hero = *copy});
        const auto& types = copy->awakening->awakenings;
        if (Contains(types, hero.awakeningType)) lent.hero.Make().awakening.Make().selected = hero.awakeningType;
        powers.push_back(copy->power);
    }
    std::ranges::sort(powers, std::greater());
    for (std::size_t i = 0; i < std::min(powers.size(), kTeam); ++i) one.power += powers[i];
    for (const TowerBlueprint& tower : StandardTowers(towerDefs.Rows())) one.towers.push_back({.info = tower});
    return one;
}

// A resident brings the usual defenders, and fills up with others.
TournamentParticipant Enter(const Player& resident)
{
    std::vector<TournamentApplySelectedHero> chosen;
    const auto add = [&](std::string_view id) {
        const bool isNew = !Contains(chosen, id, &TournamentApplySelectedHero::heroId);
        if (isNew && std::cmp_less(chosen.size(), kHeroes.Get())) chosen.push_back({.heroId = std::string(id)});
    };
    for (const ProxyDefHero& hero : DefenceOf(resident).heros) add(hero.id);
    for (const MemHero& hero : *copies) add(hero.id);
    return Enter(resident, std::move(chosen));
}

// ---- rounds

int LengthOf(TournamentSquadPhase step)
{
    return step == TSP_BAN ? kBanning : step == TSP_DEPLOY ? kDeploying : step == TSP_BATTLE ? kFighting : 0;
}

TournamentParticipant* Find(TournamentSquad& squad, std::string_view userId)
{
    return FindIn(squad.participants, userId, &TournamentParticipant::userId);
}

// The latest match of this player.
TournamentSquad* SquadOf(Tournament& tournament, std::string_view userId)
{
    auto& squads = tournament.field.Make().squads;
    const auto last = std::find_if(squads.rbegin(), squads.rend(), [&](auto& squad) { return Find(squad, userId); });
    return last == squads.rend() ? nullptr : &*last;
}

struct Match
{
    TournamentSquad* squad = nullptr;
    TournamentParticipant *own = nullptr, *other = nullptr;
    bool IsIn(TournamentSquadPhase step) const { return squad && squad->squadPhase == step; }
};
Match MatchOf(Tournament& tournament, std::string_view userId)
{
    Match match{.squad = SquadOf(tournament, userId)};
    if (!match.squad) return match;
    match.own = Find(*match.squad, userId);
    for (TournamentParticipant& one : match.squad->participants)
        if (&one != match.own) match.other = &one;
    return match;
}

void Pair(Tournament& tournament, TournamentFieldPhase round, std::vector<TournamentParticipant> players, int now)
{
    auto& squads = tournament.field.Make().squads;
    tournament.field.Make().phase = round;
    for (std::size_t i = 0; i + 1 < players.size(); i += 2)
        squads.push_back({.startTime = now * 1000LL,
                          .pos = static_cast<int>(i / 2) + 1,
                          .fieldPhase = round,
                          .squadPhase = TSP_BAN,
                          .participants = {std::move(players[i]), std::move(players[i + 1])}});
}

void Begin(Player& player, Tournament& tournament, int now)
{
    std::vector<const Player*> people;
    for (const Player* one : player.World().Everybody())
        if (FindResident(*one)) people.push_back(one);
    // Seven others each time. The first match is against the weakest.
    std::ranges::sort(people, {}, [&](const Player* one) { return Chance(now, NumberOf(*one)); });
    people.resize(std::min(people.size(), kPlayers - 1));
    std::ranges::sort(people, {}, [](const Player* one) { return one->Get<MSG_PLAYER_DATA_RSP>().level; });
    std::vector<TournamentParticipant> players{tournament.person};
    for (const Player* one : people) players.push_back(Enter(*one));
    for (std::size_t i = 0; i < players.size(); ++i) {
        players[i].pos = static_cast<int>(i) + 1;
        players[i].fieldKey = std::to_string(tournament.startTime);
    }
    tournament.phase = TGP_MATCH;
    tournament.participantsCount = static_cast<int>(players.size());
    tournament.field = TournamentField{.startTime = now * 1000LL};
    Pair(tournament, TFP_QUARTER, std::move(players), now);
}

// ---- defences

TournamentTeam* TeamAt(std::vector<TournamentTeam>& teams, int pos) { return FindIn(teams, pos, &TournamentTeam::pos); }

// In the resident's usual formation, so that the player can learn its weak point. The next hero replaces a banned one.
void LayOut(const Player& resident, TournamentParticipant& side)
{
    const DefenderInfo usual = DefenceOf(resident);
    std::vector<const TournamentHero*> free;
    for (const TournamentHero& hero : side.heroes)
        if (MayFight(hero)) free.push_back(&hero);
    side.defenses.clear();
    for (const int pos : {1, 2}) {
        TournamentTeam team{.pos = pos, .state = TTS_DEFENDING};
        DefenderInfo& placed = team.defenderTeam.Make();
        for (const ProxyDefHero& cell : usual.heros) {
            if (free.empty()) break;
            placed.heros.push_back({.id = std::string(IdOf(*free.front())), .row = cell.row, .column = cell.column});
            team.power += free.front()->hero->power;
            free.erase(free.begin());
        }
        side.defenses.push_back(std::move(team));
    }
}

std::vector<BattleHero> Standing(const TournamentParticipant& side, const DefenderInfo& placed)
{
    std::vector<BattleHero> heroes;
    for (const ProxyDefHero& defender : placed.heros) {
        const auto* hero = FindIn(side.heroes, defender.id, &IdOf);
        if (!hero || !MayFight(*hero)) continue;
        heroes.push_back({.memHero = hero->hero,
                          .row = defender.row,
                          .column = defender.column,
                          .activeAbilityOff = defender.activeAbilityOff,
                          .enableProfession = true});
    }
    std::vector<TowerBlueprint> towers;
    for (const TournamentTower& tower : side.towers) towers.push_back(tower.info);
    if (!heroes.empty() && placed.tower.Has())
        if (auto tower = TowerOf(towers, *placed.tower)) heroes.push_back(std::move(*tower));
    return heroes;
}

// ---- fights

// Each beaten hero is a point for the other side. A hero can attack once in a match.
struct Fight
{
    std::int64_t id = 0;
    int pos = 0, seconds = 0;
    bool isWon = false; // by the attacker
    std::vector<std::string> attackers, beaten, fallen;
};
void Count(Tournament& tournament, const TournamentSquad& squad, TournamentParticipant& by, TournamentParticipant& on,
           const Fight& fight)
{
    const auto count = [](const TournamentParticipant& side, const std::vector<std::string>& dead) {
        return static_cast<int>(
            std::ranges::count_if(side.heroes, [&](const TournamentHero& hero) { return Contains(dead, IdOf(hero)); }));
    };
    const int beaten = count(on, fight.beaten), fallen = count(by, fight.fallen);
    by.score += beaten;
    on.score += fallen;
    by.attackers.push_back(
        {.pos = fight.pos, .state = fight.isWon ? TTS_SUCCESS : TTS_DEFEATED, .usedHeroes = fight.attackers});
    if (TournamentTeam* team = TeamAt(on.defenses, fight.pos)) {
        team->state = fight.isWon ? TTS_DEFEATED : TTS_SUCCESS;
        for (TournamentHero& hero : on.heroes) // not the attackers: they may stand in another defence, which has held
            if (Contains(fight.beaten, IdOf(hero))) hero.isDeath = true;
    }
    tournament.field.Make().battles.push_back({.battleId = fight.id,
                                               .phase = squad.fieldPhase,
                                               .duration = fight.seconds,
                                               .attackId = by.userId,
                                               .defendId = on.userId,
                                               .attackKill = beaten,
                                               .defendKill = fallen});
}

std::vector<std::string> FallenOf(const MsgCombatEndReq& report, Team side)
{
    std::vector<std::string> ids;
    for (const CombatHeroStatus& status : report.heroStatus)
        if (status.ownedBy == side && status.hp <= 0) ids.emplace_back(status.heroId);
    return ids;
}

// A defence that was never placed counts as lost.
void TakeEmptyPlace(Tournament& tournament, const Match& match, int pos)
{
    Fight fight{.pos = pos, .isWon = true};
    for (const TournamentHero& hero : match.own->heroes)
        if (MayFight(hero) && fight.beaten.size() < kTeam) fight.beaten.emplace_back(IdOf(hero));
    Count(tournament, *match.squad, *match.other, *match.own, fight);
}

// The opponent attacks, with the heroes that haven't attacked yet. The fight is calculated, and the player can watch it.
void AttackOn(Player& player, Tournament& tournament, int pos)
{
    const Match match = MatchOf(tournament, player.Id());
    const TournamentTeam* defence = TeamAt(match.own->defenses, pos);
    if (TeamAt(match.other->attackers, pos)) return;
    if (!defence) return TakeEmptyPlace(tournament, match, pos);
    MsgCombatInitRsp battle{.mode = BATTLE_MODE_TOURNAMENT,
                            .opponentUserId = player.Id(),
                            .scene = kScene.Get(),
                            .configuredHeros = Standing(*match.own, *defence->defenderTeam)};
    Fight fight{.pos = pos};
    for (const TournamentHero& hero : match.other->heroes) {
        const bool isUsed = std::ranges::any_of(
            match.other->attackers, [&](const TournamentTeam& team) { return Contains(team.usedHeroes, IdOf(hero)); });
        if (!MayFight(hero) || isUsed || fight.attackers.size() == kTeam) continue;
        fight.attackers.emplace_back(IdOf(hero));
        battle.playerHeroes.push_back(hero.hero);
    }
    if (battle.configuredHeros.empty() || fight.attackers.empty()) return;
    const auto end = FightOut(player, std::move(battle));
    if (!end) return;
    fight.id = end->battleId;
    fight.seconds = static_cast<int>(end->duration);
    fight.isWon = end->result == CombatResult_Victory;
    fight.beaten = FallenOf(*end, TEAM_ENEMY);
    fight.fallen = FallenOf(*end, TEAM_FRIEND);
    Count(tournament, *match.squad, *match.other, *match.own, fight);
}

// ---- progress

TournamentTitle TitleOf(int wins) { return wins == 0 ? TRT_NONE : TournamentTitle(TRT_QUARTER + wins - 1); }

std::vector<GameThingInfo> PrizeOf(int wins)
{
    const ResTournamentReward* row = wins > 0 ? prizes.Find(TitleOf(wins)) : nullptr;
    return row ? InfosOf(row->rewards) : std::vector<GameThingInfo>();
}

void Finish(Tournament& tournament, std::string_view userId, int now)
{
    int wins = 0;
    TournamentFieldPhase last = TFP_QUARTER;
    for (TournamentSquad& squad : tournament.field.Make().squads)
        if (const TournamentParticipant* own = Find(squad, userId)) {
            wins += own->rank == 1;
            last = squad.fieldPhase;
        }
    tournament.field.Make().phase = TFP_END;
    tournament.field.Make().records.push_back({.userId = std::string(userId),
                                               .rank = static_cast<int>(kPlayers) >> wins,
                                               .finalRewards = PrizeOf(wins),
                                               .final = true,
                                               .phase = last});
    tournament.endTime = (now + kStays) * 1000LL;
}

// Matches without the player aren't fought: the level and chance decide.
void Decide(TournamentSquad& squad, int now)
{
    TournamentParticipant &one = squad.participants[0], &other = squad.participants[1];
    const bool isFirst = Beats(1000 + one.level, 1000 + other.level, Chance(now, squad.pos + squad.fieldPhase * 10));
    for (TournamentParticipant* side : {&one, &other}) {
        const bool isWon = (side == &one) == isFirst;
        side->rank = isWon ? 1 : 2;
        side->score = (isWon ? 9 : 4) + static_cast<int>(Chance(now, side->pos) * 4);
    }
    squad.squadPhase = TSP_END;
}

void EndRound(Player& player, Tournament& tournament, int now)
{
    for (const int pos : {1, 2}) AttackOn(player, tournament, pos);
    const Match match = MatchOf(tournament, player.Id());
    for (const auto& [side, foe] : {std::pair{match.own, match.other}, {match.other, match.own}})
        for (const TournamentTeam& defence : side->defenses)
            if (!defence.defenderTeam->heros.empty() && !TeamAt(foe->attackers, defence.pos)) side->score += kDefenceScore;
    const bool isWon = !match.own->isGiveUp && match.own->score > 0 && match.own->score >= match.other->score;
    match.own->rank = isWon ? 1 : 2;
    match.other->rank = isWon ? 2 : 1;
    match.squad->squadPhase = TSP_END;

    // The other matches end at the same time. If the player is out, all later rounds are decided as well.
    for (TournamentFieldPhase round = match.squad->fieldPhase;; round = TournamentFieldPhase(round + 1)) {
        std::vector<TournamentParticipant> next;
        for (TournamentSquad& squad : tournament.field.Make().squads) {
            if (squad.fieldPhase != round) continue;
            if (squad.squadPhase != TSP_END) Decide(squad, now);
            const auto* winner = FindIn(squad.participants, 1, &TournamentParticipant::rank);
            next.push_back(*winner);
            next.back().rank = 0;
            next.back().score = 0;
            next.back().defenses.clear();
            next.back().attackers.clear();
            next.back().deployReady = next.back().setupReady = false;
            for (TournamentHero& hero : next.back().heroes) hero.ban = hero.isDeath = false;
        }
        if (round == TFP_FINAL) break;
        Pair(tournament, TournamentFieldPhase(round + 1), std::move(next), now);
        if (isWon) return;
    }
    Finish(tournament, player.Id(), now);
}

// Bans two of the player's strongest heroes.
void BanTwo(TournamentParticipant& side, int now)
{
    std::vector<TournamentHero*> feared;
    for (TournamentHero& hero : side.heroes) feared.push_back(&hero);
    std::ranges::stable_sort(feared, std::greater(), [&](const TournamentHero* hero) {
        return hero->hero->power * (1 + Chance(now, static_cast<int>(hero - side.heroes.data())));
    });
    for (std::size_t i = 0; i < std::min(feared.size(), kBans); ++i) feared[i]->ban = true;
}

void NextStep(Player& player, Tournament& tournament, int now)
{
    const Match match = MatchOf(tournament, player.Id());
    match.squad->startTime = now * 1000LL;
    if (match.IsIn(TSP_BAN)) {
        BanTwo(*match.own, now);
        match.other->setupReady = match.own->setupReady = true;
        match.squad->squadPhase = TSP_DEPLOY;
    } else if (match.IsIn(TSP_DEPLOY)) {
        if (const Player* resident = player.Other(match.other->userId)) LayOut(*resident, *match.other);
        match.other->deployReady = match.own->deployReady = true;
        match.squad->squadPhase = TSP_BATTLE;
    } else {
        EndRound(player, tournament, now);
    }
}

// Carries out all steps whose time has passed, each for the moment at which it was due.
Tournament& Live(Player& player)
{
    Tournament& tournament = TournamentOf(player);
    const int now = Now();
    if (tournament.endTime > 0 && now >= tournament.endTime / 1000) {
        std::vector<GameThingInfo> left;
        for (const TournamentRewardsRecord& record : tournament.field->records)
            left.insert(left.end(), record.finalRewards.begin(), record.finalRewards.end());
        tournament = {};
        if (!left.empty())
            Post(player, {.title = "MAIL/TOURNAMENT_PRIZE", .text = "MAIL/TOURNAMENT_PRIZE_TEXT", .attachments = left});
    }
    const auto today = Running("Tournament");
    const bool isMissed =
        tournament.phase == TGP_APPLY && !tournament.person.Has() && now >= tournament.startTime / 1000 + tournament.applyTime;
    if (isMissed) tournament = {};
    if (tournament.phase == TGP_NONE) {
        if (!today || player.Get<MSG_PLAYER_DATA_RSP>().level < kLevel) return tournament;
        tournament = {.startTime = (now - 1) * 1000LL,
                      .phase = TGP_APPLY,
                      .participantsCount = static_cast<int>(kPlayers) - 1,
                      .applyTime = today->end - now + 1};
        for (const MemHero& hero : *copies)
            if (!defs.Get(hero.id).inCitadel) tournament.freeHeroes.push_back(hero.id);
    }
    const auto closes = static_cast<int>(tournament.startTime / 1000) + tournament.applyTime;
    if (tournament.phase == TGP_APPLY && tournament.person.Has() && now >= closes) Begin(player, tournament, closes);
    while (tournament.phase == TGP_MATCH) {
        const Match match = MatchOf(tournament, player.Id());
        const int length = LengthOf(match.squad->squadPhase), start = static_cast<int>(match.squad->startTime / 1000);
        if (length == 0 || now < start + length) break;
        NextStep(player, tournament, start + length);
    }
    if (tournament.endTime > 0 && now >= tournament.endTime / 1000) return Live(player); // so that today's can begin
    return tournament;
}

// ---- answers

int SecondsLeft(const Match& match, TournamentSquadPhase step)
{
    return match.IsIn(step) ? static_cast<int>(match.squad->startTime / 1000) + LengthOf(step) - Now() : 0;
}

// Fills the four fields that five answers share.
template <class Answer>
Answer With(Player& player, Tournament& tournament, Answer answer = {})
{
    const Match match = MatchOf(tournament, player.Id());
    answer.field = tournament.field;
    answer.banTime = SecondsLeft(match, TSP_BAN);
    answer.depolyTime = SecondsLeft(match, TSP_DEPLOY);
    answer.battleTime = SecondsLeft(match, TSP_BATTLE);
    return answer;
}

const Handler<MSG_TOURNAMENT_UPDATE_REQ> update = [](Player& player) {
    Tournament& tournament = Live(player);
    player.Send<MSG_TOURNAMENT_UPDATE_RSP>(With(player, tournament, tournament));
};

ErrorCode Trouble(const Tournament& tournament)
{
    if (tournament.phase == TGP_NONE) return TOURNAMENT_NOT_EXIST;
    if (!tournament.person.Has()) return TOURNAMENT_PLAYER_NOT_EXIST;
    if (tournament.phase == TGP_APPLY) return TOURNAMENT_FIELD_NOT_EXIST;
    return tournament.field->phase == TFP_END ? TOURNAMENT_ALREADY_END : NONE;
}

const Handler<MSG_TOURNAMENT_FIELD_DETAIL_REQ> detail = [](Player& player) {
    Tournament& tournament = Live(player);
    if (const ErrorCode trouble = Trouble(tournament); trouble != NONE && trouble != TOURNAMENT_ALREADY_END)
        return player.Refuse(trouble);
    player.Send<MSG_TOURNAMENT_FIELD_DETAIL_RSP>(With<MsgTournamentFieldDetailRsp>(player, tournament));
};

const Handler<MSG_TOURNAMENT_APPLY_REQ> apply = [](Player& player, const MsgTournamentApplyReq& request) {
    Tournament& tournament = Live(player);
    if (tournament.phase == TGP_NONE) return player.Refuse(TOURNAMENT_NOT_EXIST);
    if (tournament.phase != TGP_APPLY) return player.Refuse(TOURNAMENT_JOIN_ACCESS_CLOSED);
    TournamentParticipant person = Enter(player, request.heroes);
    std::vector<std::string_view> ids;
    for (const TournamentHero& hero : person.heroes) ids.push_back(IdOf(hero));
    std::ranges::sort(ids);
    const bool isNew = !tournament.person.Has();
    const std::vector<GameThingInfo> fee = // changing the choice is free
        isNew ? InfosOf(costs.Get(TCT_APPLY).things) : std::vector<GameThingInfo>();
    const bool isValid = std::cmp_equal(ids.size(), kHeroes.Get()) && std::ranges::adjacent_find(ids) == ids.end();
    if (!isValid || !player.Take(fee)) {
        MsgTournamentApplyRsp refused{.result = false, .participantsCount = tournament.participantsCount};
        if (!isNew) refused.person = tournament.person;
        return static_cast<void>(player.Send<MSG_TOURNAMENT_APPLY_RSP>(std::move(refused)));
    }
    if (isNew) {
        tournament.participantsCount = static_cast<int>(kPlayers);
        tournament.applyTime = Now() + kClosing - static_cast<int>(tournament.startTime / 1000);
    }
    tournament.person = person;
    player.Send<MSG_TOURNAMENT_APPLY_RSP>(
        {.result = true, .person = std::move(person), .participantsCount = tournament.participantsCount});
};

const Handler<MSG_TOURNAMENT_BAN_REQ> ban = [](Player& player, const MsgTournamentBanReq& request) {
    Tournament& tournament = Live(player);
    if (const ErrorCode trouble = Trouble(tournament); trouble != NONE) return player.Refuse(trouble);
    if (const Match match = MatchOf(tournament, player.Id()); match.IsIn(TSP_BAN)) {
        std::size_t count = 0;
        for (TournamentHero& hero : match.other->heroes)
            if (count < kBans && Contains(request.heroes, IdOf(hero))) {
                hero.ban = true;
                ++count;
            }
        NextStep(player, tournament, Now());
    }
    player.Send<MSG_TOURNAMENT_BAN_RSP>(With<MsgTournamentBanRsp>(player, tournament));
};

// A defence needs five heroes that aren't banned and aren't part of the other defence.
bool MayStand(const TournamentParticipant& side, const MsgTournamentDefenderTeamReq& request)
{
    const auto& heroes = request.defender->heros;
    const auto isFree = [&](const ProxyDefHero& defender) {
        const auto* hero = FindIn(side.heroes, defender.id, &IdOf);
        const bool isElsewhere = std::ranges::any_of(side.defenses, [&](const TournamentTeam& team) {
            return team.pos != request.slot && Contains(team.defenderTeam->heros, defender.id, &ProxyDefHero::id);
        });
        return hero && MayFight(*hero) && !isElsewhere;
    };
    return (request.slot == 1 || request.slot == 2) && heroes.size() == kTeam && FitsField(*request.defender, kTeam) &&
           std::ranges::all_of(heroes, isFree);
}

const Handler<MSG_TOURNAMENT_DEFENDER_TEAM_REQ> defend = [](Player& player, const MsgTournamentDefenderTeamReq& request) {
    Tournament& tournament = Live(player);
    if (const ErrorCode trouble = Trouble(tournament); trouble != NONE) return player.Refuse(trouble);
    const Match match = MatchOf(tournament, player.Id());
    if (!match.IsIn(TSP_DEPLOY)) return player.Refuse(BATTLE_STARTED);
    if (!MayStand(*match.own, request)) return player.Refuse(SYSTEM);
    TournamentTeam* team = TeamAt(match.own->defenses, request.slot);
    if (!team) team = &match.own->defenses.emplace_back(TournamentTeam{.pos = request.slot});
    team->state = TTS_DEFENDING;
    team->defenderTeam = request.defender;
    team->power = PowerOf(Standing(*match.own, *request.defender));
    player.Send<MSG_TOURNAMENT_DEFENDER_TEAM_RSP>(With<MsgTournamentDefenderTeamRsp>(player, tournament));
};

const Handler<MSG_TOURNAMENT_DEPLOY_REQ> deploy = [](Player& player) {
    Tournament& tournament = Live(player);
    if (const ErrorCode trouble = Trouble(tournament); trouble != NONE) return player.Refuse(trouble);
    const Match match = MatchOf(tournament, player.Id());
    if (match.IsIn(TSP_DEPLOY) && match.own->defenses.size() == 2) NextStep(player, tournament, Now());
    player.Send<MSG_TOURNAMENT_DEPLOY_RSP>(With<MsgTournamentDeployRsp>(player, tournament));
};

const Handler<MSG_TOURNAMENT_RETREAT_REQ> retreat = [](Player& player) {
    Tournament& tournament = Live(player);
    if (Trouble(tournament) != NONE) return;
    MatchOf(tournament, player.Id()).own->isGiveUp = true;
    EndRound(player, tournament, Now());
};

const Handler<MSG_TOURNAMENT_REWARD_REQ> reward = [](Player& player) {
    Tournament& tournament = Live(player);
    std::vector<GameThingInfo> things;
    for (TournamentRewardsRecord& record : tournament.field.Make().records)
        if (record.userId == player.Id()) things = std::exchange(record.finalRewards, {});
    const bool isPaid = !things.empty();
    auto& answer = player.Send<MSG_TOURNAMENT_REWARD_RSP>({.result = isPaid});
    if (isPaid) answer.rewards = player.Give(std::move(things));
};

// ---- the player's attacks

std::vector<MemHero> TeamFor(const Player& player, const MsgCombatInitReq&)
{
    std::vector<MemHero> heroes;
    Tournament tournament = player.Get<MSG_TOURNAMENT_UPDATE_RSP>();
    const Match match = MatchOf(tournament, player.Id());
    const auto& teams = player.Get<MSG_PLAYER_DATA_RSP>().battleTeam;
    const auto* team = FindIn(teams, BattleTeam_Tournament, &MemBattleTeam::type);
    if (!match.own || !team) return heroes;
    for (const BattleTeamHero& member : team->heroes) {
        const auto* hero = FindIn(match.own->heroes, member.heroId, &IdOf);
        const bool isUsed = std::ranges::any_of(
            match.own->attackers, [&](const TournamentTeam& attack) { return Contains(attack.usedHeroes, member.heroId); });
        if (hero && MayFight(*hero) && !isUsed && heroes.size() < kTeam) heroes.push_back(hero->hero);
    }
    return heroes;
}

ErrorCode Gone(Player& player, const MsgCombatInitReq& request)
{
    Tournament& tournament = Live(player);
    if (const ErrorCode trouble = Trouble(tournament); trouble != NONE) return trouble;
    const Match match = MatchOf(tournament, player.Id());
    const bool isOn = match.IsIn(TSP_BATTLE) && match.squad->fieldPhase == request.tournamentPhase &&
                      TeamAt(match.other->defenses, request.tournamentPos) &&
                      !TeamAt(match.own->attackers, request.tournamentPos);
    return isOn ? NONE : TOURNAMENT_OPPONENT_NOT_EXIST;
}

ErrorCode Begin(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const Match match = MatchOf(TournamentOf(player), player.Id());
    const TournamentTeam* defence = TeamAt(match.other->defenses, request.tournamentPos);
    battle.scene = kScene.Get();
    battle.opponentUserId = match.other->userId;
    battle.configuredHeros = Standing(*match.other, *defence->defenderTeam);
    return battle.configuredHeros.empty() ? TOURNAMENT_OPPONENT_NOT_EXIST : NONE;
}

// A fight that ends after its round doesn't count.
void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report, MsgCombatEndRsp& answer)
{
    for (const BattleHero& defender : battle.configuredHeros) answer.enemyHeroes.push_back(defender.memHero);
    const MsgCombatInitReq& asked = player.Get<MSG_COMBAT_INIT_REQ>();
    if (Gone(player, asked) != NONE) return;
    Tournament& tournament = TournamentOf(player);
    const Match match = MatchOf(tournament, player.Id());
    if (match.other->userId != battle.opponentUserId) return;
    Fight fight{.id = battle.battleId,
                .pos = asked.tournamentPos,
                .seconds = static_cast<int>(report.duration),
                .isWon = answer.result == CombatResult_Victory,
                .beaten = FallenOf(report, TEAM_ENEMY)};
    for (const MemHero& hero : battle.playerHeroes) fight.attackers.emplace_back(hero.id);
    if (answer.result == CombatResult_Retreat) // retreating heroes count as beaten
        fight.fallen = fight.attackers;
    else
        for (const auto& hero : answer.deadHeroes) fight.fallen.emplace_back(hero);
    Count(tournament, *match.squad, *match.own, *match.other, fight);
    // The player has no attack left: the round ends soon, with time to see the result.
    const int left = static_cast<int>(match.squad->startTime / 1000) + kFighting - Now();
    if (match.own->attackers.size() == 2 && left > kLooksBack)
        match.squad->startTime = (Now() - kFighting + kLooksBack) * 1000LL;
}

const BattleKind fights{
    {.mode = BATTLE_MODE_TOURNAMENT, .heroes = &TeamFor, .gone = &Gone, .begin = &Begin, .end = &End, .canEndEarly = true}};

// ---- news

const InCalendar day{
    "Tournament", {.begin = [](World& world, const Occasion& today) {
        Chat::Announce(Chat::Everybody(world),
                       ContructData("global_tournament",
                                    {"trigger", std::to_string(today.start * 1000LL), std::to_string(today.end * 1000LL),
                                     std::to_string(today.end - today.start), std::to_string(int(TGP_APPLY)), "7", "false"}));
    }}};

const Counter invitation{[](Player& player, const Happening& deed) {
    if (deed.kind != GAME_EVENT_TYPE_PLAYERLEVEL || player.Get<MSG_PLAYER_DATA_RSP>().level < kLevel || kLevel < 1) return;
    if (player.World().Get<TournamentGuest>(player.Id()).isInvited) return;
    player.World().Change<TournamentGuest>(player.Id()).isInvited = true;
    PostFrom("Torvald", player, {.title = "MAIL/TOURNAMENT", .text = "MAIL/TOURNAMENT_TEXT"});
    player.TellLater(MSG_TOURNAMENT_UPDATE_REQ); // there may be one today
}};

} // namespace

} // namespace kelmor::practice
