#include "server/features/Towers.h"

#include "collection/towers/TowerRows.h"
#include "collection/troops/TroopRows.h"
#include "collection/units/ProgressRows.h"
#include "engine/Find.h"
#include "proto/player.pb.h"
#include "server/Handler.h"
#include "server/Sheet.h"

// Upgrades of towers, by the same rules as in the client, and building new ones from stones.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ShootingTowerDef> defs{"ShootingTowerDef", &DescribeTower};
const ServerSheet<HeroDef> heroes{"HeroDef", &DescribeHero};
const ServerSheet<ItemDef> items{"ItemDef", &DescribeItem};
const ServerSheet<UnitExpRow> levels{"TowerExps", &DescribeUnitExp};
const ServerSheet<ResUnitStarExp> stars{"UnitStarExp", &DescribeUnitStar};
const ServerSheet<ResUnitPowerUps> powerUps{"UnitPowerUps", &DescribePowerUps};

const Ladder levelLadder{[](int level) {
    const UnitExpRow* row = levels.Find(level);
    return row ? row->exp : 0;
}};
const Ladder starLadder{[](int star) { return stars.Get(star).expToNext; }};

TowerBlueprint* Find(Player& player, std::string_view type)
{
    auto& towers = player.Change<MSG_PLAYER_DATA_RSP>().towerBlueprints;
    return FindIn(towers, type, &TowerBlueprint::type);
}

bool MakesGrow(const ItemDef& item, std::vector<std::string> ResUnitPowerUps::* how)
{
    return Contains(powerUps.Get(SUT_TOWER).*how, item.id);
}

int Total(int each, int count) { return static_cast<int>(std::min<std::int64_t>(std::int64_t{each} * count, 1'000'000'000)); }

const Handler<MSG_TOWER_UPGRADE_REQ> build = [](Player& player, const MsgTowerUpgradeReq& request) {
    const ItemDef& item = items.Get(request.itemId);
    const int count = request.itemCount;
    TowerBlueprint* tower = Find(player, request.type);
    if (!tower) return player.Refuse(TOWER_TYPE_NOT_EXIST);
    TowerBlueprint better = *tower;
    if (count < 1 || !MakesGrow(item, &ResUnitPowerUps::levelPowerUps) ||
        !GainExp(better, Total(item.exp, count), player.Get<MSG_PLAYER_DATA_RSP>().level, levelLadder))
        return player.Refuse(TOWER_EXP_CHECK_FAIL);
    if (!player.Take({{.thing = GameItem, .count = count, .key = item.id}})) return player.Refuse(NOT_ENOUGH_ITEM);
    player.Send<MSG_TOWER_UPGRADE_RSP>(
        {.type = better.type, .levelup = better.level > tower->level, .lv = better.level, .exp = better.exp});
    *tower = std::move(better);
};

const Handler<MSG_TOWER_ADD_STAR_REQ> addStar = [](Player& player, const MsgTowerStarEXReq& request) {
    const ItemDef& item = items.Get(request.itemId);
    const int count = request.itemCount; // 0: what it has is enough
    TowerBlueprint* tower = Find(player, request.type);
    if (!tower) return player.Refuse(TOWER_TYPE_NOT_EXIST);
    const bool isItsOwn = item.HeroId() == tower->type;
    TowerBlueprint better = *tower;
    if (count < 0 || (!isItsOwn && !MakesGrow(item, &ResUnitPowerUps::starRatingPowerUps)) ||
        !GainStarExp(better, Total(StarExpOf(item), count), starLadder))
        return player.Refuse(TOWER_EXP_CHECK_FAIL);
    if (!player.Take({{.thing = GameItem, .count = count, .key = item.id}})) return player.Refuse(NOT_ENOUGH_ITEM);
    player.Send<MSG_TOWER_ADD_STAR_RSP>(
        {.type = better.type, .levelup = better.star > tower->star, .star = better.star, .exp = better.starExp});
    *tower = std::move(better);
};

const Handler<MSG_SPELL_UNIT_UPDATE_REQ> tellAll = [](Player& player) {
    player.Send<MSG_SPELL_UNIT_UPDATE_RSP>({.towerBlueprints = player.Get<MSG_PLAYER_DATA_RSP>().towerBlueprints});
};

const Handler<MSG_UNIT_UNLOCK_REQ> summon = [](Player& player, const MsgUnitUnlockReq& request) {
    const ShootingTowerDef* def = defs.Find(request.unitId);
    if (!def || Find(player, def->type)) return player.Refuse(TOWER_TYPE_NOT_EXIST);
    const int star = heroes.Get(def->heroDef).defaultStarRating;
    if (!player.Take({{.thing = GameItem, .count = stars.Get(star).unlockStoneCount, .key = "Stone_" + def->type}}))
        return player.Refuse(NOT_ENOUGH_ITEM);
    const TowerBlueprint tower{.type = def->type, .star = star, .level = 1, .exp = 0, .colorRank = 1};
    player.Change<MSG_PLAYER_DATA_RSP>().towerBlueprints.push_back(tower);
    player.Send<MSG_UNIT_UNLOCK_RSP>({.towerBlueprints = {tower}});
};

} // namespace

bool TurnIntoTowerStones(Player& player, const MsgUseWildcardStoneReq& request)
{
    const ItemDef& item = items.Get(request.item);
    const TowerBlueprint* tower = Find(player, request.heroDefId);
    if (!tower || !MakesGrow(item, &ResUnitPowerUps::starRatingPowerUps)) return false;
    const GameThingInfo stones{.thing = GameItem, .count = request.count, .key = "Stone_" + std::string(tower->type)};
    const int room = stars.Get(tower->star).expToNext - tower->starExp - stones.count;
    if (stones.count < 1 || room < 0 || player.Has({{.thing = GameItem, .count = room + 1, .key = stones.key}}))
        player.Refuse(TOWER_EXP_CHECK_FAIL); // more experience than needed
    else if (!player.Take({{.thing = GameItem, .count = stones.count, .key = item.id}}))
        player.Refuse(NOT_ENOUGH_ITEM);
    else
        player.Give({stones});
    return true;
}

} // namespace kelmor::practice
