#include "alliance/AllianceRights.h"
#include "engine/Find.h"
#include "proto/player.pb.h"
#include "server/Alliances.h"
#include "server/Battles.h"
#include "server/Handler.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/Wars.h"

#include <algorithm>

// Requests about alliance wars, and fights for their places.
namespace kelmor::practice
{

namespace
{

const ServerSetting<bool> kOpen{"AllianceWarEnable", false}, kCores{"EnableAllianceWarCodeNode", false};
const ServerSetting<int> kMembers{"AllianceWarActiveMemberRequire", 0}, kRetreat{"AllianceWarRetreatTime", 0},
    kLimit{"AllianceWarLimitTime", 0}, kBounty{"AllianceWarBountyBuffLevel", 10};

// Members that joined after the war began can't fight.
bool MayFight(const Player& player, const StandingWar& war)
{
    const StandingAlliance* alliance = AllianceOf(player);
    const AllianceSeat* seat = alliance ? FindSeat(*alliance, player.Id()) : nullptr;
    return seat && seat->since * std::int64_t{1000} <= war.detail->startTime;
}

bool IsFought(const StandingWar& war)
{
    return war.detail->state == AllianceWarInProcess && HoursOf(war).IsFought(NowMilliseconds());
}

// ---- records for clients; defences of others only with their visible data

AllianceWarNode PlaceFor(const Player& player, const StandingWar& war, AllianceWarNode place)
{
    if (place.state == AllianceWarCaptured && !IsShielded(place)) place.state = AllianceWarNodeOwned;
    if (place.defenderId == player.Id())
        place.defenderInfo.Make().towers = TowerListOf(war, place);
    else
        place.defenderInfo = {};
    std::erase_if(place.defenderInfoRecords, [&](const DefenderInfoRecord& one) { return one.userId != player.Id(); });
    place.ongoingBattle = static_cast<int>(std::ranges::count(war.attacks, place.node.Get(), &WarAttack::node));
    return place;
}

AllianceWarDetail DetailFor(const Player& player, const StandingWar& war)
{
    AllianceWarDetail detail = war.detail;
    for (AllianceWarNode& place : detail.nodes) place = PlaceFor(player, war, std::move(place));
    if (const StandingAlliance* alliance = AllianceOf(player)) detail.rating = RatingOf(*alliance);
    return detail;
}

const Handler<MSG_ALLIANCE_WAR_DETAIL_REQ> detail = [](Player& player) {
    const StandingWar* war = WarOf(player);
    if (!war) return player.Refuse(ALLIANCE_WAR_NOT_INPROCESS);
    player.Send<MSG_ALLIANCE_WAR_DETAIL_RSP>({.war = DetailFor(player, *war)});
};

void TellPlace(Player& player, const StandingWar& war, const AllianceWarNode& place, bool isRetreat = false)
{
    MsgAllianceWarNodeDetailRsp answer{.node = PlaceFor(player, war, place), .alliances = war.detail->alliances};
    if (isRetreat)
        player.Send<MSG_ALLIANCE_WAR_RETREAT_NODE_RSP>(std::move(answer));
    else
        player.Send<MSG_ALLIANCE_WAR_NODE_DETAIL_RSP>(std::move(answer));
}

const Handler<MSG_ALLIANCE_WAR_NODE_DETAIL_REQ> nodeDetail = [](Player& player, const MsgAllianceWarNodeDetailReq& request) {
    const StandingWar* war = WarOf(player);
    const AllianceWarNode* place = war ? FindPlace(*war, request.node) : nullptr;
    if (!place) return player.Refuse(ALLIANCE_WAR_NODE_NOT_EXIST);
    TellPlace(player, *war, *place);
};

// ---- from the hall

const Handler<MSG_ALLIANCE_WAR_INFO_REQ> info = [](Player& player) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    const StandingWar* war = WarOf(player);
    AllianceWarInfo told{.rating = RatingOf(*alliance), .allianceWarId = alliance->war, .state = AllianceWarNone};
    if (war) {
        told.state = war->detail->state;
        told.startTime = war->detail->startTime;
        told.alliances = war->detail->alliances;
        if (war->detail->state == AllianceWarFinished) told.guardTime = RestsUntil(player.World(), *alliance);
    }
    for (const StandingAlliance* other : WarOpponents(player))
        told.warOpponents.push_back({.allianceId = other->detail->allianceId,
                                     .name = other->detail->name,
                                     .logo = other->detail->logo,
                                     .rating = RatingOf(*other),
                                     .power = WarPowerOf(player, *other),
                                     .bonusTarget = BonusFor(*other) > 0});
    player.Send<MSG_ALLIANCE_WAR_INFO_RSP>(
        {.war = std::move(told),
         .canWar = kOpen && (!war || war->detail->state != AllianceWarInProcess || MayFight(player, *war))});
};

const Handler<MSG_ALLIANCE_WAR_START_REQ> start = [](Player& player, const MsgAllianceWarStartReq& request) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    if (!kOpen) return player.Refuse(ALLIANCE_WAR_NOT_OPEN);
    if (!May(PositionOf(player), AllianceDeed::DeclareWar)) return player.Refuse(ALLIANCE_NOT_ENOUGH_PERMISSION);
    if (static_cast<int>(alliance->seats.size()) < kMembers) return player.Refuse(ALLIANCE_WAR_NOT_ENOUGH_ACTIVE_MEMBER);
    if (IsAtWar(player.World(), *alliance)) return player.Refuse(ALLIANCE_WAR_INPROCESS);
    if (RestsUntil(player.World(), *alliance) > NowMilliseconds()) return player.Refuse(ALLIANCE_WAR_IN_CD);
    const std::vector<const StandingAlliance*> opponents = WarOpponents(player);
    if (std::ranges::none_of(opponents,
                             [&](const StandingAlliance* one) { return one->detail->allianceId == request.opponentId; }))
        return player.Refuse(ALLIANCE_WAR_OPPONENT_NOT_FOUND);
    const std::int64_t id = Declare(player, request.opponentId);
    player.Send<MSG_ALLIANCE_WAR_START_RSP>({.warId = id, .startTime = FindWar(player.World(), id)->detail->startTime});
};

const Handler<MSG_ALLIANCE_WAR_LEADER_BOARD_REQ> ranking = [](Player& player) {
    MsgAllianceWarLeaderBoardRsp answer;
    for (const StandingAlliance* alliance : WarRanking(player))
        answer.allianceLeaderBoard.push_back({.name = alliance->detail->name,
                                              .logo = alliance->detail->logo,
                                              .rank = static_cast<int>(answer.allianceLeaderBoard.size()) + 1,
                                              .conquerPower = RatingOf(*alliance)});
    if (const StandingAlliance* own = AllianceOf(player)) answer.rating = RatingOf(*own);
    player.Send<MSG_ALLIANCE_WAR_LEADER_BOARD_RSP>(std::move(answer));
};

// ---- places and their defenders

// A hero can defend one place. Heroes beaten in a defence have to rest until the end of the war.
bool IsBusy(const StandingWar& war, const Player& player, std::string_view hero, std::string_view but)
{
    const auto stands = [&](const DefenderInfo& defence) { return Contains(defence.heros, hero, &ProxyDefHero::id); };
    return std::ranges::any_of(war.detail->nodes, [&](const AllianceWarNode& place) {
        return (place.node != but && place.defenderId == player.Id() && stands(*place.defenderInfo)) ||
               std::ranges::any_of(place.defenderInfoRecords, [&](const DefenderInfoRecord& one) {
                   return one.userId == player.Id() && stands(*one.defenerInfo);
               });
    });
}

const Handler<MSG_ALLIANCE_WAR_SAVE_DEFENSE_TEAM_REQ> defend = [](Player& player,
                                                                  const MsgAllianceWarSaveDefenseTeamReq& request) {
    const StandingWar* known = WarOf(player);
    if (!known || !IsFought(*known)) return player.Refuse(ALLIANCE_WAR_NOT_INPROCESS);
    StandingWar& war = ChangeWar(player.World(), AllianceOf(player)->war);
    AllianceWarNode* place = FindPlace(war, request.node);
    if (!place) return player.Refuse(ALLIANCE_WAR_NODE_NOT_EXIST);
    if (place->defenderId != player.Id() || place->ownerId != player.Get<MSG_PLAYER_DATA_RSP>().allianceId)
        return player.Refuse(ALLIANCE_WAR_NODE_CAPTURED);
    if (!MayDefend(player, *request.defender, static_cast<std::size_t>(std::max(TierOf(*place).defenseHeroes, 0))))
        return player.Refuse(SYSTEM);
    if (std::ranges::any_of(request.defender->heros,
                            [&](const ProxyDefHero& hero) { return IsBusy(war, player, hero.id, request.node); }))
        return player.Refuse(ALLIANCE_WAR_HERO_USED_ALREADY);
    place->defenderInfo = request.defender;
    AllianceWarDefenderDetail& told = place->defenderDetail.Make();
    const TroopInfo* troop = FindTroop(player, request.defender->defTroop);
    told.troop = {};
    if (troop) told.troop = *troop;
    told.heroes.clear();
    told.power = 0;
    for (const BattleHero& hero : DefendersOf(player, *request.defender)) {
        HeroInfo& card = told.heroes.emplace_back(InfoOf(hero.memHero));
        card.row = hero.row;
        card.col = hero.column;
        told.power += card.power;
    }
    player.Send<MSG_ALLIANCE_WAR_SAVE_DEFENSE_TEAM_RSP>({.defender = request.defender, .node = request.node});
};

const Handler<MSG_ALLIANCE_WAR_RETREAT_NODE_REQ> retreat = [](Player& player, const MsgAllianceWarNodeDetailReq& request) {
    const StandingWar* known = WarOf(player);
    if (!known || !IsFought(*known)) return player.Refuse(ALLIANCE_WAR_NOT_INPROCESS);
    const AllianceWarNode* place = FindPlace(*known, request.node);
    if (!place || place->defenderId != player.Id()) return player.Refuse(ALLIANCE_WAR_NODE_NOT_EXIST);
    if (kRetreat >= kLimit || NowMilliseconds() < place->capturedTime + kRetreat * kWarMinute) return player.Refuse(SYSTEM);
    StandingWar& war = ChangeWar(player.World(), AllianceOf(player)->war);
    AllianceWarNode& left = *FindPlace(war, request.node);
    AnnouncePlace(war, left, player, "retreat");
    left.defenderId = "";
    left.defenderInfo = {};
    left.defenderDetail = {};
    TellPlace(player, war, left, true);
};

// The leader can choose one place in each war that gives double points.
const Handler<MSG_ALLIANCE_WAR_SET_CORE_NODE_REQ> core = [](Player& player, const MsgAllianceWarSetCoreNodeReq& request) {
    const StandingWar* known = WarOf(player);
    if (!kCores || !known || known->detail->state != AllianceWarInProcess) return player.Refuse(ALLIANCE_WAR_NOT_INPROCESS);
    if (PositionOf(player) != AlliancePosLeader) return player.Refuse(ALLIANCE_NOT_ENOUGH_PERMISSION);
    const std::int64_t own = player.Get<MSG_PLAYER_DATA_RSP>().allianceId;
    if (SideOf(*known, own)->coreNode < 1) return player.Refuse(ALLIANCE_WAR_CORE_NODE_FULL);
    StandingWar& war = ChangeWar(player.World(), AllianceOf(player)->war);
    AllianceWarNode* place = FindPlace(war, request.nodeId);
    if (!place || place->ownerId != own) return player.Refuse(ALLIANCE_WAR_NODE_NOT_EXIST);
    if (place->coreNode) return player.Refuse(ALLIANCE_WAR_NODE_IS_ALREADY);
    place->coreNode = true;
    place->pointGeneration += place->pointGeneration;
    for (AllianceWarAlliance& side : war.detail.Make().alliances)
        if (side.allianceId == own) side.coreNode -= 1;
    CountPlaces(war);
    AnnounceCore(war, *place, player);
    player.Send<MSG_ALLIANCE_WAR_SET_CORE_NODE_RSP>({.nodeId = request.nodeId, .detail = DetailFor(player, war)});
};

// ---- the fight for one

std::vector<GameThingInfo> CostOf(const AllianceWarNode& place)
{
    return {{.thing = GameWarToken, .count = TierOf(place).tokenCost}, {.thing = GameFoodCurrency, .count = place.foodCost}};
}
std::vector<GameThingInfo> Cost(const Player& player, const MsgCombatInitRsp&)
{
    const StandingWar* war = WarOf(player);
    const AllianceWarNode* place = war ? FindPlace(*war, player.Get<MSG_COMBAT_INIT_REQ>().warNode) : nullptr;
    return place ? CostOf(*place) : std::vector<GameThingInfo>();
}

bool IsTaken(const Player& player, const AllianceWarNode& place)
{
    return IsShielded(place) || place.ownerId == player.Get<MSG_PLAYER_DATA_RSP>().allianceId;
}

ErrorCode Gone(Player& player, const MsgCombatInitReq& request)
{
    const StandingWar* war = WarOf(player);
    if (!war || !IsFought(*war)) return ALLIANCE_WAR_NOT_INPROCESS;
    if (!MayFight(player, *war)) return ALLIANCE_NOT_ENOUGH_PERMISSION;
    const AllianceWarNode* place = FindPlace(*war, request.warNode);
    return !place ? ALLIANCE_WAR_NODE_NOT_EXIST : IsTaken(player, *place) ? ALLIANCE_WAR_NODE_CAPTURED : NONE;
}

ErrorCode Begin(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const StandingWar& war = *WarOf(player);
    const AllianceWarNode& place = *FindPlace(war, request.warNode);
    if (!player.Has({CostOf(place).front()})) return NOT_ENOUGH_WAR_TOKEN;
    if (!player.Has(CostOf(place))) return NOT_ENOUGH_FOOD;
    if (std::ranges::any_of(battle.playerHeroes, [&](const MemHero& hero) { return IsBusy(war, player, hero.id, {}); }))
        return ALLIANCE_WAR_HERO_USED_ALREADY;
    battle.scene = TierOf(place).scene;
    battle.opponentUserId = place.defenderId;
    battle.configuredHeros = WhoStandsAt(player.World(), war, place);
    battle.opponentCmdHeroId = place.defenderInfo->teamCmdHeroId;
    auto& attacks = ChangeWar(player.World(), AllianceOf(player)->war).attacks;
    // An attack that the player has left.
    std::erase_if(attacks, [&](const WarAttack& attack) { return attack.userId == player.Id(); });
    attacks.push_back({.userId = player.Id(), .node = request.warNode, .battleId = battle.battleId, .since = Now()});
    return NONE;
}

void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report, MsgCombatEndRsp& answer)
{
    for (const BattleHero& defender : battle.configuredHeros) answer.enemyHeroes.push_back(defender.memHero);
    const StandingWar* known = WarOf(player);
    // The war has ended, the player has changed sides, or an ally was quicker: a victory costs as little as a defeat.
    if (Gone(player, player.Get<MSG_COMBAT_INIT_REQ>()) != NONE) answer.rewards = PaidFor(player);
    if (!known || !IsFought(*known) || !MayFight(player, *known)) return;
    const std::string node(player.Get<MSG_COMBAT_INIT_REQ>().warNode);
    StandingWar& war = ChangeWar(player.World(), AllianceOf(player)->war);
    std::erase_if(war.attacks, [&](const WarAttack& attack) { return attack.userId == player.Id(); });
    // Who runs away or closes the game takes no part. For a closed game, the server reports a defeat without fighters.
    const bool hasFought = answer.result != CombatResult_Retreat && !report.heroStatus.empty();
    if (AllianceSeat* seat = SeatOf(player); hasFought && seat && !seat->service.empty()) seat->service.back().attacks += 1;
    AllianceWarNode* place = FindPlace(war, node);
    if (!place || IsTaken(player, *place)) return;
    if (answer.result != CombatResult_Victory) return Hold(war, *place, player.World());
    const bool hadBounty = place->bounty;
    Take(war, *place, player);
    answer.firstTimeVictory = true;
    answer.allianceWarResult =
        MsgAllianceWarResultRsp{.victoryPoint = place->capturePoint, .victoryPointGeneration = place->pointGeneration};
    if (hadBounty) answer.rewards.push_back({.thing = GameAllianceCurrency, .count = kBounty});
}

const BattleKind fight{
    {.mode = BATTLE_MODE_ALLIANCE_WAR, .team = BattleTeam_War, .gone = &Gone, .begin = &Begin, .cost = &Cost, .end = &End}};

} // namespace

} // namespace kelmor::practice
