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
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "net/Send.h"
#include "player/Player.h"
#include "proto/Record.h"

#include <algorithm>

// The player places the armies of a defence.
namespace kelmor
{
using namespace proto;

namespace
{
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

std::vector<ShootingTower> TowersOfThePlace()
{
    std::vector<ShootingTower> towers;
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_IsTower()) {
            const MemHero& who = army->GetHero().info;
            towers.push_back({.type = TowerMgr::TypeOf(who.id),
                              .level = who.level,
                              .x = army->DeployCell().y,
                              .y = army->DeployCell().x,
                              .star = who.star});
        }
    return towers;
}

int CellOf(const Opt<std::int32_t>& place) { return place.Has() ? place.Get() : -1; }

std::optional<MemHero> TowerOf(const BattlePlan& plan, const ShootingTower& tower)
{
    const auto blueprint = plan.Tower(Tower::GetUid(tower.type, tower.donatedOwner));
    const auto hero = blueprint ? CreateTempTowerHero(*blueprint) : std::nullopt;
    return hero ? std::optional(hero->info) : std::nullopt;
}

// ---- the arena's

DefenderInfo LoadArena(const std::string&) { return Me().defInfo; }
void KeepArena(const DefenderInfo& defenders)
{
    Me().defInfo = defenders;
    Send<MSG_SAVE_DEFENDER_TEAM_REQ>({.defenders = defenders, .isTest = false}, Ahead);
}
Task<bool> SaveArena(std::string, DefenderInfo defenders)
{
    KeepArena(defenders);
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

bool AreTowersFixed(const Battle& battle)
{
    const DefenceRules& rules = DefenceOf(battle);
    return battle.isDefence && rules.towers && !(rules.movesTowers && rules.movesTowers());
}

const DefenderInfo& CombatMgr::Defenders() const
{
    const Battle& battle = Battle::Current();
    const bool isMeant = m_draft && (battle.isTest ? m_draft->isTried : IsInDeploy() && battle.isDefence);
    return isMeant ? m_draft->defenders : Me().defInfo;
}

// Heroes that no longer exist are left out. If an old team has two heroes on one cell or one outside the field, they get free
// cells.
void CombatMgr::PlaceDefenders()
{
    const DefenderInfo& defenders = m_draft->defenders;
    const BattlePlan plan = DefenceOf(Battle::Current()).plan(m_draft->place);
    std::vector<BattleHero> heroes;
    const TroopInfo* troop = Me().Get<TroopOverrideMgr>().GetTroopInfo(defenders.defTroop);
    for (const ProxyDefHero& defender : defenders.heros) {
        auto hero = plan.Hero(defender.id);
        if (!hero) continue;
        heroes.push_back({.memHero = std::move(*hero),
                          .row = defender.row,
                          .column = defender.column,
                          .activeAbilityOff = defender.activeAbilityOff});
        Lead(heroes.back().memHero.Make(), troop);
    }
    const std::size_t count = heroes.size();
    if (defenders.tower.Has())
        if (const auto tower = TowerOf(plan, *defenders.tower))
            heroes.push_back({.memHero = *tower, .row = CellOf(defenders.tower->x), .column = CellOf(defenders.tower->y)});
    if (const auto towers = DefenceOf(Battle::Current()).towers)
        for (BattleHero& tower : towers(m_draft->place)) heroes.push_back(std::move(tower));
    DeployHelper::Arrange(heroes, count);
    m_entry.playerCmdHeroId = defenders.teamCmdHeroId;
    Battle::Current().playerHeroes = std::move(heroes);
}

void CombatMgr::DeployDefender(BattleMode kind, const std::string& place)
{
    if (!IsIdle()) return;
    Battle& battle = Battle::Enter();
    battle.mode = &ModeOf(kind);
    battle.isDefence = true;
    battle.place = place;
    battle.scene = Configuration().Get(DefenceOf(battle).ground);
    if (battle.scene.empty()) battle.scene = Configuration().Get(DefenceRules().ground);
    const bool goesOn = m_draft && m_draft->isTried && m_draft->mode == kind && m_draft->place == place;
    if (!goesOn) {
        const DefenceRules& rules = DefenceOf(battle);
        m_draft = Draft{.mode = kind, .place = place, .defenders = rules.load(place)};
        if (rules.suggest && m_draft->defenders.heros.empty()) m_draft->defenders = rules.suggest(place);
    }
    m_entry = {};
    PlaceDefenders();
    EnterField();
}

// Heroes that stay in the team keep their cells; new ones have none yet.
static DefenderInfo WithTeam(const DefenderInfo& before, const TeamBaseInfo& team, const std::string& towerUid,
                             const BattlePlan& plan)
{
    DefenderInfo defenders{.defTroop = team.troopId, .towers = before.towers, .teamCmdHeroId = team.teamCmdHeroId};
    for (const TeamHeroInfo& hero : team.heroes) {
        const auto* known = FindIn(before.heros, hero.HeroId, &ProxyDefHero::id);
        ProxyDefHero& next =
            defenders.heros.emplace_back(known ? *known : ProxyDefHero{.id = hero.HeroId, .row = -1, .column = -1});
        next.activeAbilityOff = hero.activeAbilityOff;
    }
    if (const auto tower = plan.Tower(towerUid)) {
        ShootingTower& next = defenders.tower.Make();
        next = {.type = tower->type, .level = tower->level, .star = tower->star};
        if (!tower->donateOwner.empty()) next.donatedOwner = tower->donateOwner;
        if (before.tower.Has()) {
            next.x = before.tower->x;
            next.y = before.tower->y;
        }
    }
    return defenders;
}

void SaveArenaDefence(const TeamBaseInfo& team, const std::string& towerUid)
{
    const BattlePlan plan = s_arena.plan({});
    DefenderInfo defenders = WithTeam(LoadArena({}), team, towerUid, plan);
    std::vector<BattleHero> places;
    for (const ProxyDefHero& hero : defenders.heros)
        places.push_back({.memHero = plan.Hero(hero.id).value_or(MemHero()), .row = hero.row, .column = hero.column});
    if (defenders.tower.Has()) {
        const ShootingTower& tower = *defenders.tower;
        places.push_back(
            {.memHero = TowerOf(plan, tower).value_or(MemHero()), .row = CellOf(tower.x), .column = CellOf(tower.y)});
    }
    DeployHelper::Arrange(places, defenders.heros.size());
    for (std::size_t i = 0; i < defenders.heros.size(); ++i) {
        defenders.heros[i].row = places[i].row;
        defenders.heros[i].column = places[i].column;
    }
    if (defenders.tower.Has()) {
        defenders.tower.Make().x = places.back().row;
        defenders.tower.Make().y = places.back().column;
    }
    KeepArena(defenders);
}

void CombatMgr::ReDeploy(const TeamBaseInfo& team, const std::string& towerUid)
{
    if (!m_draft || !IsInDeploy() || !Battle::Current().isDefence) return;
    NoteTheirCells();
    m_draft->defenders = WithTeam(m_draft->defenders, team, towerUid, DefenceOf(Battle::Current()).plan(m_draft->place));
    OnDeploying(false);
    CombatObjMgr::Clear();
    PlaceDefenders();
    for (BattleHero& hero : Battle::Current().playerHeroes) Install(hero, TEAM_FRIEND);
    OnDeploying(true);
}

void CombatMgr::NoteTheirCells()
{
    DefenderInfo& defenders = m_draft->defenders;
    defenders.defTroop = std::string(defenders.defTroop); // always written, also if they are empty
    defenders.teamCmdHeroId = std::string(defenders.teamCmdHeroId);
    std::erase_if(defenders.heros, [](ProxyDefHero& hero) {
        const Army* army = DefenderOf(hero.id);
        if (!army) return true;
        hero.row = army->DeployCell().y;
        hero.column = army->DeployCell().x;
        return false;
    });
    if (DefenceOf(Battle::Current()).towers) {
        if (!AreTowersFixed(Battle::Current())) defenders.towers = TowersOfThePlace();
        return;
    }
    const Army* army = defenders.tower.Has() ? DefendTower() : nullptr;
    if (!army) return;
    ShootingTower& tower = defenders.tower.Make();
    tower.x = army->DeployCell().y;
    tower.y = army->DeployCell().x;
    tower.level = army->GetHero().info.level;
    tower.star = army->GetHero().info.star;
}

void CombatMgr::NoteDefendersBefore()
{
    if (!m_draft || m_draft->before || !Battle::Current().isDefence) return;
    NoteTheirCells();
    m_draft->before = Write(m_draft->defenders);
}

bool CombatMgr::AreDefendersChanged()
{
    if (!m_draft || !Battle::Current().isDefence) return false;
    NoteTheirCells();
    return m_draft->before != Write(m_draft->defenders);
}

// Sends the defence to the server.
Task<bool> CombatMgr::SaveDefenderCfg(bool isTest)
{
    if (!m_draft || !Battle::Current().isDefence) co_return false;
    NoteTheirCells();
    m_draft->isTried = isTest;
    if (!isTest) {
        const std::string place = m_draft->place, saved = Write(m_draft->defenders);
        const bool isSaved = co_await DefenceOf(Battle::Current()).save(place, m_draft->defenders);
        if (isSaved && m_draft && m_draft->place == place) m_draft->before = saved;
        co_return isSaved;
    }
    Send<MSG_SAVE_DEFENDER_TEAM_REQ>({.defenders = m_draft->defenders, .isTest = true}, Ahead);
    co_return true;
}

Process CombatMgr::SaveDefendersInTime()
{
    if (!m_draft || !IsInDeploy() || !Battle::Current().isDefence) co_return;
    const bool isChanged = AreDefendersChanged();
    const DefenceRules& rules = DefenceOf(Battle::Current());
    const BattlePlan plan = rules.plan(m_draft->place);
    const auto isComplete = [&](const DefenderInfo& defenders) {
        return std::cmp_greater_equal(defenders.heros.size(), std::max(plan.least, 1));
    };
    if (!plan.until || !isComplete(m_draft->defenders)) co_return;
    const auto before = TryRead<DefenderInfo>(m_draft->before.value_or(""));
    if (!isChanged) {
        co_await DiscardDefenders();
    } else if (!before || !isComplete(*before)) { // nothing to bring back
        co_await SaveDefenderCfg();
    } else {
        m_draft->isSavedInTime = true;
        co_await rules.save(m_draft->place, m_draft->defenders);
    }
}

Process CombatMgr::DiscardDefenders()
{
    if (m_draft && Battle::Current().isDefence && std::exchange(m_draft->isSavedInTime, false))
        co_await DefenceOf(Battle::Current()).save(m_draft->place, Read<DefenderInfo>(*m_draft->before));
}

} // namespace kelmor
