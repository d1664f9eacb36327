#include "battle/team/FortressEditTeam.h"

#include "battle/flow/CombatMgr.h"
#include "collection/heroes/HeroTables.h"
#include "collection/towers/TowerMgr.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/Lessons.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kTowers{"PvpTowerEnable", false};
const Setting<int> kTowerLevel{"TowerUnlockLv", 0}; // 0: nobody is told of towers before they open

TowerMgr::Entry OwnTower(std::string_view uid)
{
    Player* player = PlayerMgr::GetLocalPlayer();
    return player && !uid.empty() ? player->Get<TowerMgr>().Find(uid) : nullptr;
}

UIAuxiliaryItemDetailInfo DetailOf(const Tower& tower)
{
    UIAuxiliaryItemDetailInfo info;
    info.id = info.type = tower.info.type;
    info.level = tower.info.level;
    info.starRating = tower.info.star;
    info.colorRank = tower.info.colorRank;
    info.power = TowerMgr::TowerPowerCalc(tower.info.level, tower.info.star, tower.info.colorRank);
    const ShootingTowerDef* def = TowerMgr::GetDef(info.type);
    if (const HeroDef* hero = def ? HeroTables::GetDef(def->heroDef) : nullptr) {
        info.name = hero->DisplayName;
        info.icon = HeroTables::GetPortrait(*hero, 0);
        info.model = HeroTables::GetModel(*hero, info.starRating, 0);
    }
    return info;
}

TeamBaseInfo TeamOf(const DefenderInfo& defenders)
{
    TeamBaseInfo team{.troopId = defenders.defTroop, .teamCmdHeroId = defenders.teamCmdHeroId};
    for (const ProxyDefHero& hero : defenders.heros)
        team.heroes.push_back({.HeroId = hero.id, .activeAbilityOff = hero.activeAbilityOff});
    return team;
}
} // namespace

bool FortressEditTeamSnapshot::canDeployTower() { return kTowers && Lessons::IsDone("TowerUnlock"); }

FortressEditTeamSnapshot::FortressEditTeamSnapshot()
    : BattleEditTeamBasicSnapshot({.mode = BATTLE_MODE_SIEGE, .team = BattleTeam_None},
                                  TeamOf(CombatMgr::Instance().Defenders()))
{
    m_editTowerType = m_initTowerId = std::string(CombatMgr::Instance().Defenders().tower->type);
    titleValue = "EDITTEAM/DEFENCE_TITLE";
}

bool FortressEditTeamSnapshot::HasTowers() const
{
    return canDeployTower() ? !GetAuxiliaryList(TOWER).empty() : kTowers && kTowerLevel > 0;
}
void FortressEditTeamSnapshot::NoticeTowerLock() const
{
    if (!canDeployTower()) Toast(Text("PVP/TOWER_LOCK_NOTICE", {std::to_string(kTowerLevel.Get())}), MessageType::Warning);
}

int FortressEditTeamSnapshot::Power() const
{
    const auto tower = OwnTower(m_editTowerType);
    return BattleEditTeamBasicSnapshot::Power() + (tower ? DetailOf(*tower).power : 0);
}

std::vector<UIAuxiliaryItemBaseInfo> FortressEditTeamSnapshot::GetAuxiliaryList(UnitType type) const
{
    if (type != TOWER) return BattleEditTeamBasicSnapshot::GetAuxiliaryList(type);
    std::vector<UIAuxiliaryItemBaseInfo> towers;
    Player* player = PlayerMgr::GetLocalPlayer();
    if (!player || !canDeployTower()) return towers;
    for (const TowerMgr::Entry& tower : player->Get<TowerMgr>().All()) {
        towers.push_back(DetailOf(*tower));
        towers.back().deployed = towers.back().id == m_editTowerType;
    }
    return towers;
}

std::optional<UIAuxiliaryItemDetailInfo> FortressEditTeamSnapshot::GetAuxiliaryDetail(const std::string& id,
                                                                                      UnitType type) const
{
    if (type != TOWER) return BattleEditTeamBasicSnapshot::GetAuxiliaryDetail(id, type);
    const auto tower = OwnTower(id);
    return tower ? std::optional(DetailOf(*tower)) : std::nullopt;
}

bool FortressEditTeamSnapshot::DeployTower(const std::string& type)
{
    const bool isNone = type.empty() || type == m_editTowerType;
    if (!isNone && !OwnTower(type)) return false;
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
    if (m_team.empty()) {
        Notice({}, "ERROR/EMPTY_PVP_HERO_TEAM", {.yes = "OKAY"});
        return false;
    }
    CombatMgr::Instance().ReDeploy(Team(), m_editTowerType);
    return TurnBack();
}

// To the field; if nobody stands there, away from it: it would only ask for a team again.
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

} // namespace kelmor
