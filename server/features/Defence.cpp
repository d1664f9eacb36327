#include "collection/towers/TowerRows.h"
#include "collection/troops/TroopIds.h"
#include "proto/collection.pb.h"
#include "proto/player.pb.h"
#include "server/Battles.h"
#include "server/Handler.h"
#include "server/Sheet.h"
#include "server/features/Heroes.h"

#include <set>

// Who defends a player, and the fight in which he tries them out. The account keeps those as they were asked for last.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ShootingTowerDef> towers{"ShootingTowerDef", &DescribeTower};

// Only whom he has, each once, and one in a cell.
const Handler<MSG_SAVE_DEFENDER_TEAM_REQ> save = [](Player& player, const MsgSaveDefenderTeamReq& request) {
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    std::set<std::pair<int, int>> cells;
    std::set<std::string_view> heroes;
    for (const ProxyDefHero& hero : request.defenders->heros) {
        const bool isHis = std::ranges::any_of(data.heroInfo, [&](const auto& own) { return own.heroInfo->id == hero.id; });
        if (!isHis || !heroes.emplace(hero.id).second || !cells.emplace(hero.row, hero.column).second)
            return player.Refuse(SYSTEM);
    }
    player.Change<MSG_SAVE_DEFENDER_TEAM_REQ>() = request;
    if (!request.isTest) data.defenders = request.defenders;
};

void Equip(BattleHero& hero, const Player& player)
{
    const TroopInfo* troop = FindTroop(player, TroopIdOf(*hero.memHero));
    if (!CanLead(troop)) return;
    hero.troopOverrideData = troop->type;
    hero.troopOverrideLevel = troop->level;
    hero.troopOverrideStar = troop->star;
    hero.troopRandomAbility = troop->abilityId;
    hero.troopLevelAbility = troop->levelAbility;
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
    const auto troop = std::ranges::find(troops, id, &TroopInfo::index);
    return troop == troops.end() ? nullptr : &*troop;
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
    return heroes;
}

} // namespace kelmor::practice
