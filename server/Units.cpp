#include "server/Units.h"

#include "collection/heroes/HeroRows.h"
#include "collection/towers/TowerRows.h"
#include "collection/units/ProgressRows.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "proto/player.pb.h"
#include "server/Deeds.h"
#include "server/Sheet.h"
#include "server/features/Boosts.h"
#include "server/features/Heroes.h"
#include "server/features/Offers.h"
#include "server/features/Troops.h"

namespace kelmor::practice
{

namespace
{

const ServerSheet<HeroDef> heroes{"HeroDef", &DescribeHero};
const ServerSheet<HeroStarInfo> heroStars{"HeroStarInfo", &DescribeHeroStar};
const ServerSheet<ShootingTowerDef> towers{"ShootingTowerDef", &DescribeTower};
const ServerSheet<ResTowerRankExp> towerRanks{"TowerRankExp", &DescribeTowerRankExp};
const ServerSheet<TroopOverrideData> troops{"TroopUpgradeDef", &DescribeTroop};
const ServerSetting<std::string> kHeroStone{"WildCardHeroStone", ""}, kTowerStone{"WildCardUnitStone", ""};

// Adds a hero. A hero that the player already owns becomes stones that can be used for any hero.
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

// Builds a tower. Further ones of the same type raise its rank. At the highest rank they become stones for any tower.
GameThingInfo Build(Player& player, const ShootingTowerDef& tower, std::vector<TowerBlueprint>& changed)
{
    auto& owned = player.Change<MSG_PLAYER_DATA_RSP>().towerBlueprints;
    auto known = std::ranges::find(owned, tower.type, &TowerBlueprint::type);
    if (known == owned.end()) {
        known = owned.insert(owned.end(), {.type = tower.type, .star = 1, .level = 1, .exp = 0, .colorRank = 1});
    } else {
        const int needed = towerRanks.Get(known->colorRank.Get()).expToNext, exp = known->colorRankExp + 1;
        if (needed < 1)
            return {.thing = GameItem,
                    .count = heroStars.Get(heroes.Get(tower.heroDef).defaultStarRating).tokenConvert,
                    .key = kTowerStone.Get(),
                    .note = tower.type};
        const bool isHigher = exp >= needed;
        known->colorRankExp = isHigher ? exp - needed : exp;
        if (isHigher) known->colorRank += 1;
    }
    changed.push_back(*known);
    return {.thing = GameTower, .count = 1, .key = tower.type, .note = std::to_string(known->star)};
}

// Adds a portrait or a frame. Its key is its number.
void Unlock(Player& player, const GameThingInfo& thing)
{
    const bool isFrame = thing.thing == GamePortraitFrame;
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    PortraitFrameData& unlocked = (isFrame ? data.frames : data.icons).Make();
    const int number = Parse<int>(thing.key).value_or(0);
    if (number <= 0 || Contains(unlocked.unlockedFrames, number)) return;
    unlocked.unlockedFrames.push_back(number);
    PushEvent news{.type = isFrame ? PET_PORTRAIT_FRAME_CHANGED : PET_PORTRAIT_CHANGED};
    (isFrame ? news.portraitFrameDataUpdate : news.portraitDataUpdate) = unlocked;
    player.Send<MSG_PLAYER_PUSH_EVENT_NTY>({.pushEvents = {std::move(news)}});
}

} // namespace

bool Welcome(Player& player, GameThingInfo& thing, NewUnits& units)
{
    if (thing.thing == GamePortrait || thing.thing == GamePortraitFrame) return Unlock(player, thing), true;
    if (thing.thing == GamePlayerBuff) return Boost(player, thing.key, thing.count), true;
    if (thing.thing == GameHeroStone)
        thing = {.thing = GameItem, .count = thing.count, .key = "Stone_" + std::string(thing.key)};
    if (thing.thing == GameHeroRank) return RaiseRank(player, thing.key, thing.count), true;
    if (thing.thing == GameTroopStar) {
        if (const TroopInfo* troop = RaiseStar(player, thing.key, thing.count)) units.troops.push_back(*troop);
        return true;
    }
    const bool isUnit = thing.thing == GameHero || thing.thing == GameTower || thing.thing == GameTroop;
    if (!isUnit && thing.thing != GameItem) return false;
    const std::string name(thing.key);
    if (const ShootingTowerDef* tower = towers.Find(name)) // before heroes, because each tower also has a row there
        thing = Build(player, *tower, units.towers);
    else if (const HeroDef* hero = heroes.Find(name))
        thing = Join(player, *hero);
    else if (const TroopOverrideData* troop = troops.Find(name))
        thing = {.thing = GameTroop, .count = 1, .key = name, .troop = units.troops.emplace_back(Enlist(player, *troop))};
    else
        return false;
    if (thing.thing == GameTroop) OfferPowerUp(player, thing.troop->index);
    if (thing.thing == GameHero) Did(player, {.kind = GAME_EVENT_TYPE_ACQUIREHEROES, .id = name});
    return thing.thing != GameItem;
}

} // namespace kelmor::practice
