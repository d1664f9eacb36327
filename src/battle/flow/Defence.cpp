#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/army/Army.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/Defences.h"
#include "battle/flow/DeployArea.h"
#include "battle/flow/DeployHelper.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/towers/TowerMgr.h"
#include "collection/troops/TroopIds.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "config/Configurations.h"
#include "engine/Localisation.h"
#include "net/Send.h"
#include "player/PlayerMgr.h"

#include <algorithm>

// The player places those who defend him while he is away.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kScene{"PvP Scene", ""};

Army* DefenderOf(std::string_view hero)
{
    for (Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_FRIEND && army->ICO_HeroId() == hero) return army;
    return nullptr;
}
Army* DefendTower()
{
    for (Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_FRIEND && army->ICO_IsTower()) return army;
    return nullptr;
}

void StandsAt(ShootingTower& tower, DeployGridPosition cell)
{
    tower.x = cell.y;
    tower.y = cell.x;
}

std::optional<MemHero> TowerOf(const ShootingTower& tower)
{
    Player* player = PlayerMgr::GetLocalPlayer();
    const auto owned = player ? player->Get<TowerMgr>().Find(Tower::GetUid(tower.type, tower.donatedOwner)) : TowerMgr::Entry();
    const auto hero = owned ? CreateTempTowerHero(owned->info) : std::nullopt;
    return hero ? std::optional(hero->info) : std::nullopt;
}

// ---- the arena's

DefenderInfo LoadArena(const std::string&)
{
    const Player* player = PlayerMgr::GetLocalPlayer();
    return !player ? DefenderInfo() : player->testDefInfo ? *player->testDefInfo : player->defInfo;
}
Task<bool> SaveArena(std::string, DefenderInfo defenders)
{
    if (Player* player = PlayerMgr::GetLocalPlayer()) {
        player->defInfo = defenders;
        player->testDefInfo.reset();
    }
    Send<MSG_SAVE_DEFENDER_TEAM_REQ>({.defenders = defenders}, Ahead);
    co_return true;
}
const DefenceRules s_arena{
    .plan = [](const std::string&) { return BattlePlan{.mode = BATTLE_MODE_SIEGE, .team = BattleTeam_None}; },
    .load = &LoadArena,
    .save = &SaveArena,
    .canBeTried = true};
const BattleModeFeature s_battles{BATTLE_MODE_SIEGE, {.defence = &s_arena}};
} // namespace

const DefenceRules& DefenceOf(const Battle& battle)
{
    const DefenceRules* rules = battle.isDefence ? BattleModeFeature::Of(battle.mode->mode).defence : nullptr;
    return rules ? *rules : s_arena;
}

// Whoever is gone leaves his place free. Two of an old team on one cell, or one beside the field, get others.
std::vector<BattleHero> CombatMgr::DefendingHeroes() const
{
    std::vector<BattleHero> heroes;
    Player* player = PlayerMgr::GetLocalPlayer();
    if (!player) return heroes;
    const TroopInfo* troop = player->Get<TroopOverrideMgr>().GetTroopInfo(m_defenders.defTroop);
    for (const ProxyDefHero& defender : m_defenders.heros) {
        const auto hero = player->Get<HeroMgr>().Find(defender.id);
        if (!hero) continue;
        heroes.push_back({.memHero = hero->info,
                          .row = defender.row,
                          .column = defender.column,
                          .activeAbilityOff = defender.activeAbilityOff});
        Lead(heroes.back().memHero.Make(), troop);
    }
    if (m_defenders.tower.Has())
        if (const auto tower = TowerOf(*m_defenders.tower))
            heroes.push_back({.memHero = *tower,
                              .row = m_defenders.tower->x.Has() ? m_defenders.tower->x.Get() : -1,
                              .column = m_defenders.tower->y.Has() ? m_defenders.tower->y.Get() : -1});
    DeployHelper::Arrange(heroes, false);
    return heroes;
}

const DefenderInfo& CombatMgr::Defenders() const
{
    const Player* player = PlayerMgr::GetLocalPlayer();
    return player && !(IsInDeploy() && Battle::Current().isDefence) ? player->defInfo : m_defenders;
}

void CombatMgr::DeployDefender(BattleMode kind, const std::string& place)
{
    if (!PlayerMgr::GetLocalPlayer() || !IsIdle()) return;
    Battle& battle = Battle::Enter();
    battle.mode = &ModeOf(kind);
    battle.isDefence = true;
    battle.place = place;
    m_defenders = DefenceOf(battle).load(place);
    m_entry = {};
    m_entry.playerCmdHeroId = m_defenders.teamCmdHeroId;
    battle.scene = kScene;
    battle.playerHeroes = DefendingHeroes();
    EnterField();
}

void CombatMgr::ReDeploy(const TeamBaseInfo& team, const std::string& towerUid)
{
    Player* player = PlayerMgr::GetLocalPlayer();
    if (!player || !IsInDeploy() || !Battle::Current().isDefence) return;
    DefenderInfo next{.defTroop = team.troopId, .teamCmdHeroId = team.teamCmdHeroId};
    for (const TeamHeroInfo& hero : team.heroes) {
        const Army* army = DefenderOf(hero.HeroId);
        const DeployGridPosition cell = army ? army->DeployCell() : DeployGridPosition{-1, -1};
        next.heros.push_back({.id = hero.HeroId, .row = cell.y, .column = cell.x, .activeAbilityOff = hero.activeAbilityOff});
    }
    if (const auto tower = player->Get<TowerMgr>().Find(towerUid)) {
        next.tower = ShootingTower{.type = tower->info.type, .level = tower->info.level, .star = tower->info.star};
        if (tower->IsLent()) next.tower.Make().donatedOwner = tower->info.donateOwner;
        if (const Army* before = DefendTower()) StandsAt(next.tower.Make(), before->DeployCell());
    }
    m_defenders = std::move(next);
    OnDeploying(false);
    CombatObjMgr::Clear();
    m_entry.playerCmdHeroId = m_defenders.teamCmdHeroId;
    Battle& battle = Battle::Current();
    battle.playerHeroes = DefendingHeroes();
    for (BattleHero& hero : battle.playerHeroes) Install(hero, TEAM_FRIEND);
    OnDeploying(true);
}

// Where everybody stands now. The server tells it to attackers.
Task<bool> CombatMgr::SaveDefenderCfg(bool isTest)
{
    Player* player = PlayerMgr::GetLocalPlayer();
    if (!player || !Battle::Current().isDefence) co_return false;
    std::erase_if(m_defenders.heros, [](ProxyDefHero& hero) {
        const Army* army = DefenderOf(hero.id);
        if (!army) return true;
        hero.row = army->DeployCell().y;
        hero.column = army->DeployCell().x;
        return false;
    });
    if (const Army* tower = m_defenders.tower.Has() ? DefendTower() : nullptr) {
        ShootingTower& saved = m_defenders.tower.Make();
        StandsAt(saved, tower->DeployCell());
        saved.level = tower->GetHero().info.level;
        saved.star = tower->GetHero().info.star;
    }
    if (!isTest) co_return co_await DefenceOf(Battle::Current()).save(Battle::Current().place, m_defenders);
    player->testDefInfo = m_defenders;
    Send<MSG_SAVE_DEFENDER_TEAM_REQ>({.defenders = m_defenders, .isTest = true}, Ahead);
    co_return true;
}

} // namespace kelmor
