#include "collection/heroes/HeroRows.h"
#include "collection/items/ChestRows.h"
#include "collection/items/ItemRows.h"
#include "collection/towers/TowerRows.h"
#include "collection/units/ProgressRows.h"
#include "proto/player.pb.h"
#include "proto/shop.pb.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/features/Troops.h"

// Chests: what is in them, their keys, and when one opens for nothing.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResChestInfo> chests{"ChestInfo", &DescribeChest};
const ServerSheet<HeroDef> heroes{"HeroDef", &DescribeHero};
const ServerSheet<HeroStarInfo> heroStars{"HeroStarInfo", &DescribeHeroStar};
const ServerSheet<ShootingTowerDef> towers{"ShootingTowerDef", &DescribeTower};
const ServerSheet<ResTowerRankExp> towerRanks{"TowerRankExp", &DescribeTowerRankExp};
const ServerSheet<TroopOverrideData> troops{"TroopUpgradeDef", &DescribeTroop};
const ServerSetting<std::string> kFirstLoot{"FirstChestLoot", ""}, kSecondLoot{"SecondChestLoot", ""},
    kHeroStone{"WildCardHeroStone", ""};

// What only the server has to know of a chest.
struct Content
{
    std::string id, loot, best; // best: one of ten that are opened together
    int freeHours = 0;          // until the next one that opens for nothing; 0: never
};
const ServerSheet<Content> contents{"ChestInfo", [](Columns<Content>& column) {
                                        column("ID", &Content::id).Key();
                                        column("Loot Table", &Content::loot);
                                        column("Loot Table Ten", &Content::best);
                                        column("Free Hours", &Content::freeHours);
                                    }};

Opt<std::int64_t>& NextFree(FreeChestSnapshot& free, std::string_view chest)
{
    return chest == "Gold" ? free.nextFreeGolden : chest == "Silver" ? free.nextFreeSilver : free.nextFreeBronze;
}

// A hero joins; one who is there already sends stones that count as anybody's.
GameThingInfo Join(Player& player, const HeroDef& hero)
{
    auto& owned = player.Change<MSG_PLAYER_DATA_RSP>().heroInfo;
    if (std::ranges::any_of(owned, [&](const MsgHeroInfo& one) { return one.heroInfo->id == hero.id; }))
        return {.thing = GameItem,
                .count = heroStars.Get(hero.defaultStarRating).tokenConvert,
                .key = kHeroStone.Get(),
                .note = hero.id};
    owned.push_back({.heroInfo = NewHero(hero.id, hero.defaultStarRating)});
    return {.thing = GameHero, .count = 1, .key = hero.id};
}

// The first one is built, all others make it better.
GameThingInfo Build(Player& player, const ShootingTowerDef& tower, std::vector<TowerBlueprint>& changed)
{
    auto& owned = player.Change<MSG_PLAYER_DATA_RSP>().towerBlueprints;
    auto known = std::ranges::find(owned, tower.type, &TowerBlueprint::type);
    if (known == owned.end()) {
        known = owned.insert(owned.end(), {.type = tower.type, .star = 1, .level = 1, .exp = 0, .colorRank = 1});
    } else {
        const int needed = towerRanks.Get(known->colorRank.Get()).expToNext, exp = known->colorRankExp + 1;
        const bool isHigher = needed > 0 && exp >= needed;
        known->colorRankExp = isHigher ? exp - needed : exp;
        if (isHigher) known->colorRank = known->colorRank + 1;
    }
    changed.push_back(*known);
    return {.thing = GameTower, .count = 1, .key = tower.type, .note = std::to_string(known->star)};
}

const Handler<MSG_OPEN_CHEST_REQ> open = [](Player& player, const MsgOpenChestReq& request) {
    const ResChestInfo* chest = chests.Find(request.chest);
    const Content& content = contents.Get(request.chest);
    const int count = request.number;
    if (!chest || count < 1 || count > 10) return player.Refuse(CHEST_NOT_EXIST);
    const int level = player.Get<MSG_PLAYER_DATA_RSP>().level;
    if (level < chest->playerLvMin || level > chest->playerLvMax) return player.Refuse(CHEST_PLAYER_LEVEL_OUT_OF_RANGE);
    if (request.isFree) {
        const std::int64_t now = NowMilliseconds();
        auto& next = NextFree(player.Change<MSG_PLAYER_DATA_RSP>().freeChest.Make(), chest->id);
        if (count != 1 || content.freeHours < 1 || next > now) return player.Refuse(CHEST_FREE_CHANCE_NULL);
        next = now + std::int64_t{content.freeHours} * 3'600'000;
    } else if (!chest->keyItemId.empty() && !player.Take({{.thing = GameItem, .count = count, .key = chest->keyItemId}})) {
        return player.Refuse(CHEST_KEY_NOT_ENOUGH);
    }

    auto& opened = player.Change<MSG_PLAYER_BEHAVIOUR_INFO_RSP>().chestsOpened;
    Loot loot(std::hash<std::string>()(player.Id()) + static_cast<std::uint64_t>(opened));
    if (opened == 0) loot.Roll(kFirstLoot.Get());
    if (opened < 2 && opened + count > 1) loot.Roll(kSecondLoot.Get());
    loot.Roll(content.loot, count == 10 ? 9 : count);
    if (count == 10) loot.Roll(content.best);
    opened += count;

    std::vector<GameThingInfo> bag;
    std::vector<TowerBlueprint> changed;
    std::vector<TroopInfo> joined;
    for (GameThingInfo& thing : loot.things) {
        const std::string name(thing.key);
        if (const ShootingTowerDef* tower = towers.Find(name)) // first: somebody stands for it among the heroes as well
            thing = Build(player, *tower, changed);
        else if (const HeroDef* hero = thing.thing == GameItem ? heroes.Find(name) : nullptr)
            thing = Join(player, *hero);
        else if (const TroopOverrideData* troop = troops.Find(name))
            thing = {.thing = GameTroop, .count = 1, .key = name, .troop = joined.emplace_back(Enlist(player, *troop))};
        if (thing.thing != GameHero && thing.thing != GameTower && thing.thing != GameTroop) bag.push_back(thing);
    }
    player.Surprise(bag);
    player.Send<MSG_OPEN_CHEST_RSP>(
        {.rewards = std::move(loot.things), .freeChest = player.Get<MSG_PLAYER_DATA_RSP>().freeChest});
    if (!changed.empty()) player.Send<MSG_TOWER_UPDATE_RSP>({.updates = std::move(changed)});
    if (!joined.empty()) player.Send<MSG_TROOP_UPDATE_RSP>({.updates = std::move(joined)});
};

const Handler<MSG_CHEST_KEY_PURCHASE> buyKeys = [](Player& player, const MsgChestKeyPurchaseReq& request) {
    const ResChestInfo* chest = chests.Find(request.chest);
    const int count = request.number;
    if (!chest || chest->keyItemId.empty() || count < 1 || count > 1000) return player.Refuse(CHEST_NOT_EXIST);
    if (!player.Take({{.thing = GameGemCurrency, .count = count * chest->keyValue}}))
        return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    player.Give({{.thing = GameItem, .count = count, .key = chest->keyItemId}});
};

} // namespace

} // namespace kelmor::practice
