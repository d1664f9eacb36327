#include "battle/team/FortressEditTeam.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/Defences.h"
#include "collection/towers/TowerMgr.h"
#include "collection/units/UnitOrder.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/Lessons.h"
#include "net/CombatMessage.h"
#include "player/Player.h"
#include "ui/GameUI.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kTowers{"PvpTowerEnable", false};
const Setting<int> kTowerLevel{"TowerUnlockLv", 0}; // 0: towers aren't mentioned before they are unlocked

TeamBaseInfo TeamOf(const DefenderInfo& defenders)
{
    TeamBaseInfo team{.troopId = defenders.defTroop, .teamCmdHeroId = defenders.teamCmdHeroId};
    for (const ProxyDefHero& hero : defenders.heros)
        team.heroes.push_back({.HeroId = hero.id, .activeAbilityOff = hero.activeAbilityOff});
    return team;
}
} // namespace

// Players can't place towers where the place has its own.
static bool HasOwnTowers() { return DefenceOf(Battle::Current()).towers != nullptr; }

bool FortressEditTeamSnapshot::HasUnlockedTowers() { return kTowers && Lessons::IsDone("TowerUnlock"); }
// In a siege, the building alone decides how many towers it has room for.
bool FortressEditTeamSnapshot::canDeployTower()
{
    const BattleModeRow* mode = Battle::Current().mode;
    const bool isSiege = mode && mode->mode == BATTLE_MODE_CITY_SIEGE;
    return !HasOwnTowers() && (isSiege || HasUnlockedTowers());
}

FortressEditTeamSnapshot::FortressEditTeamSnapshot()
    : BattleEditTeamBasicSnapshot(DefenceOf(Battle::Current()).plan(Battle::Current().place),
                                  TeamOf(CombatMgr::Instance().Defenders()))
{
    const ShootingTower& tower = *CombatMgr::Instance().Defenders().tower;
    m_editTowerType = m_initTowerId = Tower::GetUid(tower.type, tower.donatedOwner);
    titleValue = "EDITTEAM/DEFENCE_TITLE";
    enemiesPower = 0; // the attackers are unknown
}

bool FortressEditTeamSnapshot::HasTowers() const
{
    if (m_plan.towers) return !GetAuxiliaryList(TOWER).empty();
    return canDeployTower() || (kTowers && kTowerLevel > 0);
}
void FortressEditTeamSnapshot::NoticeTowerLock() const
{
    if (HasOwnTowers())
        Toast("ALLIANCEWAR/TOWER_LOCK_NOTICE", MessageType::Warning);
    else if (!m_plan.towers && !canDeployTower())
        Toast(Text("PVP/TOWER_LOCK_NOTICE", {std::to_string(kTowerLevel.Get())}), MessageType::Warning);
    else if (!m_plan.towers && m_plan.Bars(UnitKind::Tower, {})) // the building has no room for any
        Toast("SIEGE/TOWER_LOCKED", MessageType::Warning);
}

int FortressEditTeamSnapshot::Power() const
{
    const auto tower = m_plan.Tower(m_editTowerType);
    return BattleEditTeamBasicSnapshot::Power() + (tower ? TowerMgr::TowerPowerCalc(*tower) : 0);
}

std::vector<UIAuxiliaryItemBaseInfo> FortressEditTeamSnapshot::GetAuxiliaryList(UnitType type) const
{
    if (type != TOWER) return BattleEditTeamBasicSnapshot::GetAuxiliaryList(type);
    if (!(m_plan.towers || canDeployTower())) return {};
    std::vector<UIAuxiliaryItemBaseInfo> towers;
    if (!m_plan.towers) towers = Me().Get<TowerMgr>().GetAuxiliaryList();
    for (const TowerBlueprint& lent : m_plan.towers ? m_plan.towers() : std::vector<TowerBlueprint>())
        if (const auto tower = Me().Get<TowerMgr>().GetTowerDetail(lent)) towers.push_back(*tower);
    if (m_plan.towers) towers = Ordered(std::move(towers), &OrderOf::Tower);
    for (UIAuxiliaryItemBaseInfo& tower : towers) {
        tower.deployed = tower.id == m_editTowerType;
        tower.invalid |= m_plan.Bars(UnitKind::Tower, tower.id);
    }
    return towers;
}

std::optional<UIAuxiliaryItemDetailInfo> FortressEditTeamSnapshot::GetAuxiliaryDetail(const std::string& id,
                                                                                      UnitType type) const
{
    if (type != TOWER) return BattleEditTeamBasicSnapshot::GetAuxiliaryDetail(id, type);
    const auto tower = m_plan.Tower(id);
    if (!tower) return {};
    const TowerMgr& towers = Me().Get<TowerMgr>();
    return m_plan.towers ? towers.GetTowerDetail(*tower) : towers.GetAuxiliaryDetail(id);
}

bool FortressEditTeamSnapshot::DeployTower(const std::string& type)
{
    const bool isNone = type.empty() || type == m_editTowerType;
    if (!isNone && (!m_plan.Tower(type) || m_plan.Bars(UnitKind::Tower, type))) return false;
    m_editTowerType = isNone ? std::string() : type;
    onHeroSelectedChanged(type, !isNone);
    return true;
}

void FortressEditTeamSnapshot::ResetTeam()
{
    BattleEditTeamBasicSnapshot::ResetTeam();
    m_editTowerType = m_initTowerId;
}

bool FortressEditTeamSnapshot::TurnForward()
{
    if (!IsComplete()) {
        Notice({}, Text(m_plan.ifEmpty.empty() ? "ERROR/EMPTY_PVP_HERO_TEAM" : m_plan.ifEmpty), {.yes = "OKAY"});
        return false;
    }
    if (CombatMgr::Instance().IsInDeploy())
        CombatMgr::Instance().ReDeploy(Team(), m_editTowerType);
    else
        SaveArenaDefence(Team(), m_editTowerType);
    return TurnBack();
}

// Returns to the field; if it is empty, leaves it, because it would only open this screen again.
bool FortressEditTeamSnapshot::TurnBack()
{
    CombatMgr& battles = CombatMgr::Instance();
    if (!battles.IsInDeploy()) return BattleEditTeamBasicSnapshot::TurnBack();
    if (battles.Defenders().heros.empty())
        battles.AbortDeploy();
    else
        GameUI::SwitchWhenIdle("DefenderDeploy", battles);
    return true;
}

bool FortressEditTeamSnapshot::LeaveIfGone()
{
    const bool isOnlyLate = m_plan.until.HasPassed() && (!m_plan.gone || m_plan.gone().IsEmpty());
    return isOnlyLate && IsComplete() ? TurnForward() : BattleEditTeamBasicSnapshot::LeaveIfGone();
}

// The player stays on this screen.
void FortressEditTeamSnapshot::AppPaused()
{
    CombatMgr& battles = CombatMgr::Instance();
    if (!Until() || !IsComplete() || !battles.IsInDeploy()) return;
    battles.ReDeploy(Team(), m_editTowerType);
    battles.SaveDefendersInTime();
}

int PowerOfDefence() { return FortressEditTeamSnapshot().Power(); }

// ---- tried out

TestDefenderPvpBattleEditTeamSnapshot::TestDefenderPvpBattleEditTeamSnapshot()
    : BattleEditTeamBasicSnapshot({.mode = BATTLE_MODE_SIEGE,
                                   .team = BattleTeam_Pvp,
                                   .ifEmpty = "ERROR/EMPTY_PVP_HERO_TEAM",
                                   .send =
                                       [](std::string_view commander) {
                                           constexpr int kOneself = -1;
                                           CombatMessage::SendPvpCombatInitReq(kOneself, commander);
                                       }},
                                  LastTeam(BattleTeam_Pvp))
{
    enemiesPower = PowerOfDefence();
}

bool TestDefenderPvpBattleEditTeamSnapshot::TurnBack()
{
    if (!CombatMgr::Instance().IsInDeploy()) return BattleEditTeamBasicSnapshot::TurnBack();
    GameUI::SwitchWhenIdle("DefenderDeploy", CombatMgr::Instance());
    return true;
}

} // namespace kelmor
