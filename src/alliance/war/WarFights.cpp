#include "alliance/war/AllianceWarMgr.h"

#include "alliance/war/WarMap.h"
#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/Ways.h"
#include "battle/flow/Defences.h"
#include "battle/team/EditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "net/CombatMessage.h"
#include "player/Player.h"

// Attacks and defences of the places in a war.
namespace kelmor
{
using namespace proto;

namespace
{
// Empty: the place can still be attacked, or defended by the player.
Text WhyGone(const std::string& node, bool isDefence)
{
    const AllianceWarMgr& wars = AllianceWarMgr::Instance();
    if (!wars.War()) return {}; // the server decides
    if (!wars.IsFought()) return ErrorText(ALLIANCE_WAR_NOT_INPROCESS);
    const auto place = wars.GetNodeDetail(node, false);
    return place && (isDefence ? place->IsOwner : place->CanAttack()) ? Text() : ErrorText(ALLIANCE_WAR_NODE_CAPTURED);
}

BattlePlan AttackPlan()
{
    const AllianceWarMgr& wars = AllianceWarMgr::Instance();
    const std::string node = wars.AttackingNode();
    const AllianceWarNode* place = wars.GetNodeData(node);
    const auto detail = wars.GetNodeDetail(node, false);
    return {.mode = BATTLE_MODE_ALLIANCE_WAR,
            .team = BattleTeam_War,
            .slots = detail ? AllianceWarMgr::TierOf(detail->nodeLevel).attackHeroes : 5,
            .ifEmpty = "ERROR/BATTLE_TEAM_NOT_EXIST",
            .mayFight = [](UnitKind kind, std::string_view id) { return !AllianceWarMgr::Instance().IsPlaced(kind, id); },
            .cost = [cost = detail ? detail->warTokenCost : 0] { return Price{GameWarToken, cost}; },
            .until = wars.FightEnds(),
            .closed = ErrorText(ALLIANCE_WAR_NOT_INPROCESS),
            .gone = [node] { return WhyGone(node, false); },
            .send =
                [node, defender = place ? std::string(place->defenderId) : std::string()](std::string_view commander) {
                    CombatMessage::SendAllianceCampaignCombatInitReq(node, defender, commander);
                }};
}

BattlePlan DefencePlan(const std::string& node)
{
    const auto detail = AllianceWarMgr::Instance().GetNodeDetail(node, false);
    return {
        .mode = BATTLE_MODE_ALLIANCE_WAR,
        .team = BattleTeam_None,
        .slots = detail ? AllianceWarMgr::TierOf(detail->nodeLevel).defenseHeroes : 5,
        .mayFight = [node](UnitKind kind, std::string_view id) { return !AllianceWarMgr::Instance().IsPlaced(kind, id, node); },
        .gone = [node] { return WhyGone(node, true); }};
}
// The team that has taken the place stays there, unless the player changes it.
DefenderInfo TeamThatTook(const std::string& node)
{
    const AllianceWarMgr& wars = AllianceWarMgr::Instance();
    const BattleTeamSettings* team = Me().Get<HeroMgr>().FindTeam(BattleTeam_War);
    if (!team || node != wars.AttackingNode()) return {};
    DefenderInfo defence{.teamCmdHeroId = team->teamCmdHeroId};
    const auto room = static_cast<std::size_t>(DefencePlan(node).slots);
    for (const BattleTeamHeroSettings& hero : team->heroes) {
        if (defence.heros.size() == room) break;
        if (wars.IsPlaced(UnitKind::Hero, hero.id, node)) continue;
        const DeployGridPosition cell = hero.hasValidPos ? hero.deployPos : DeployGridPosition{-1, -1}; // -1: any free one
        defence.heros.push_back({.id = hero.id, .row = cell.y, .column = cell.x, .activeAbilityOff = false});
    }
    return defence;
}
DefenderInfo LoadDefence(const std::string& node)
{
    const AllianceWarNode* place = AllianceWarMgr::Instance().GetNodeData(node);
    return place ? *place->defenderInfo : DefenderInfo();
}
Task<bool> SaveDefence(std::string node, DefenderInfo defenders)
{
    if (!AllianceWarMgr::Instance().Hours().IsFought(KUtility::NowMilliSec())) {
        Toast("ERROR/ALLIANCE_WAR_NOT_INPROCESS", MessageType::Warning);
        co_return false;
    }
    const Answer answer =
        co_await Send<MSG_ALLIANCE_WAR_SAVE_DEFENSE_TEAM_REQ>({.node = node, .defender = std::move(defenders)});
    co_return static_cast<bool>(answer);
}
const DefenceRules s_defence{
    .plan = &DefencePlan,
    .load = &LoadDefence,
    .suggest = &TeamThatTook,
    .save = &SaveDefence,
    .ground = "War Scene",
    .hint = "DEFENCE/THEY_STAY",
    .towers = [](const std::string& node) { return AllianceWarMgr::Instance().GetExDefenderHeroes(node); },
    .movesTowers = &AllianceWarMgr::MayMoveTowers};

// After taking a place, the player can leave defenders there, unless it has been lost again while the report was open.
BattleWay WayOfWar(const Battle&, const MsgCombatEndRsp& end)
{
    if (!end.firstTimeVictory) return {.to = ContextNodeType::AllianceWarMap};
    if (const Text gone = WhyGone(AllianceWarMgr::Instance().AttackingNode(), true); !gone.IsEmpty())
        return {.to = ContextNodeType::AllianceWarMap, .warning = gone};
    return {.to = ContextNodeType::AllianceWarMap,
            .then = ContextNodeType::DefendDeploy,
            .with = {key::Defence = BATTLE_MODE_ALLIANCE_WAR, key::DefendedPlace = AllianceWarMgr::Instance().AttackingNode()}};
}
Deadline WarEnd(const Battle&) { return AllianceWarMgr::Instance().FightEnds(); }
std::string TitleOfWar(const Battle&) { return Text("ALLIANCE/WAR").Shown(); }
std::string PlaceInChat(const Battle& battle)
{
    const AllianceWarMgr& wars = AllianceWarMgr::Instance();
    const auto detail = wars.GetNodeDetail(wars.AttackingNode(), false);
    if (!detail) return TitleOfWar(battle);
    return Text("ALLIANCEWAR/PLACE_IN_CHAT", {Text("ALLIANCE/WAR_NODE_" + std::to_string(detail->nodeLevel)).Shown()}).Shown();
}

const BattleModeFeature s_battles{BATTLE_MODE_ALLIANCE_WAR,
                                  {.title = &TitleOfWar,
                                   .apply =
                                       [](const Battle&, const MsgCombatEndRsp& end) {
                                           if (end.firstTimeVictory) AllianceWarMgr::Instance().TakeAttackedPlace();
                                       },
                                   .defence = &s_defence,
                                   .deployUntil = &WarEnd,
                                   .sharedAs = &PlaceInChat,
                                   .picture = &ShowTakenPlace,
                                   .way = &WayOfWar}};
} // namespace

std::shared_ptr<BattleEditTeamBasicSnapshot> AllianceWarMgr::Team()
{
    if (Instance().AttackingNode().empty()) return nullptr;
    const BattlePlan plan = AttackPlan();
    TeamBaseInfo team = BattleEditTeamBasicSnapshot::LastTeam(plan.team);
    const auto room = static_cast<std::ptrdiff_t>(std::max(plan.slots, 0));
    if (const std::ptrdiff_t more = std::ssize(team.heroes) - room; more > 0) // the last ones stay
        team.heroes.erase(team.heroes.begin(), team.heroes.begin() + more);
    return std::make_shared<BattleEditTeamBasicSnapshot>(plan, std::move(team));
}

} // namespace kelmor
