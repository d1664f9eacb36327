#include "collection/towers/TowerRows.h"
#include "collection/troops/TroopIds.h"
#include "engine/Find.h"
#include "proto/collection.pb.h"
#include "proto/player.pb.h"
#include "server/Battles.h"
#include "server/Handler.h"
#include "server/Sheet.h"
#include "server/features/Heroes.h"
#include "server/features/Troops.h"

#include <set>

// The heroes that defend a player in the arena, also those that the player only tries out.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ShootingTowerDef> towers{"ShootingTowerDef", &DescribeTower};

constexpr std::size_t kDefenders = 5;
const Handler<MSG_SAVE_DEFENDER_TEAM_REQ> save = [](Player& player, const MsgSaveDefenderTeamReq& request) {
    if (!MayDefend(player, *request.defenders, kDefenders)) return player.Refuse(SYSTEM);
    player.Change<MSG_SAVE_DEFENDER_TEAM_REQ>() = request; // for a practice fight against them
    if (!request.isTest) player.Change<MSG_PLAYER_DATA_RSP>().defenders = request.defenders;
};

void Equip(BattleHero& hero, const Player& player)
{
    const TroopInfo* troop = FindTroop(player, TroopIdOf(*hero.memHero));
    if (!CanLead(troop)) return;
    hero.troopOverrideData = troop->type;
    hero.troopOverrideLevel = troop->level;
    hero.troopOverrideStar = troop->star;
    hero.troopRandomAbility = troop->abilityId;
    hero.troopLevelAbility = LevelAbilityOf(*troop);
    hero.troopTacitParam = static_cast<float>(troop->tacitValue);
}

} // namespace

std::optional<BattleHero> TowerOf(const std::vector<TowerBlueprint>& all, const ShootingTower& tower)
{
    const auto owned = std::ranges::find_if(
        all, [&](const TowerBlueprint& one) { return one.type == tower.type && one.donateOwner == tower.donatedOwner; });
    const ShootingTowerDef* def = towers.Find(tower.type);
    if (owned == all.end() || !def) return {};
    const int level = owned->level;
    return BattleHero{.memHero = MemHero{.id = def->heroDef,
                                         .level = level,
                                         .colorRank = owned->colorRank,
                                         .star = owned->star,
                                         .abilityLevels = {level, level, 0, 0, 0},
                                         .state = HERO_STATE_READY},
                      .row = tower.x,
                      .column = tower.y};
}

const TroopInfo* FindTroop(const Player& player, std::string_view id)
{
    const auto& troops = player.Get<MSG_PLAYER_DATA_RSP>().troops;
    return FindIn(troops, id, &TroopInfo::index);
}

bool FitsField(const DefenderInfo& defenders, std::size_t most)
{
    std::set<std::pair<int, int>> cells;
    std::set<std::string_view> heroes;
    const auto takes = [&](int row, int column) { return IsOnField(row, column) && cells.emplace(row, column).second; };
    const bool hasTower = defenders.tower.Has() && !defenders.tower->type.empty();
    return defenders.heros.size() <= most && defenders.towers.size() <= kFieldRows * kFieldColumns &&
           (!hasTower || takes(defenders.tower->x, defenders.tower->y)) &&
           std::ranges::all_of(defenders.heros, [&](const ProxyDefHero& hero) {
               return heroes.emplace(hero.id).second && takes(hero.row, hero.column);
           });
}

bool MayDefend(const Player& player, const DefenderInfo& defenders, std::size_t most)
{
    return FitsField(defenders, most) &&
           std::ranges::all_of(defenders.heros, [&](const ProxyDefHero& hero) { return FindHero(player, hero.id); });
}

std::vector<BattleHero> DefendersOf(const Player& player, const DefenderInfo& defenders)
{
    std::vector<BattleHero> heroes;
    for (const ProxyDefHero& defender : defenders.heros) {
        const MemHero* owned = FindHero(player, defender.id);
        if (!owned) continue;
        BattleHero& hero = heroes.emplace_back(BattleHero{.memHero = *owned,
                                                          .row = defender.row,
                                                          .column = defender.column,
                                                          .activeAbilityOff = defender.activeAbilityOff,
                                                          .enableProfession = true});
        Lead(hero.memHero.Make(), FindTroop(player, defenders.defTroop));
        Equip(hero, player);
    }
    if (!heroes.empty() && defenders.tower.Has())
        if (auto tower = TowerOf(player.Get<MSG_PLAYER_DATA_RSP>().towerBlueprints, *defenders.tower))
            heroes.push_back(std::move(*tower));
    for (BattleHero& hero : heroes) { // accounts may hold older defences, outside the field where no attacker gets to them
        hero.row = std::clamp<int>(hero.row, 0, kFieldRows - 1);
        hero.column = std::clamp<int>(hero.column, 0, kFieldColumns - 1);
    }
    return heroes;
}

} // namespace kelmor::practice
