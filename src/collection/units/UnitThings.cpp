#include "collection/heroes/HeroMgr.h"
#include "collection/towers/TowerMgr.h"
#include "collection/troops/TroopSnapshot.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/HeroCards.h"
#include "collection/units/ProgressTables.h"
#include "core/Game.h"
#include "engine/Numbers.h"
#include "player/Player.h"
#include "ui/Press.h"
#include "ui/Things.h"

// The appearance of heroes, towers and troops in lists of things.
namespace kelmor
{
using namespace proto;

namespace
{
void LookLike(Thing& thing, const HeroDef& def)
{
    thing.name = def.DisplayName;
    thing.icon = HeroMgr::GetPortrait(def, 0);
    thing.unitType = def.type;
}

void LookOfHero(Thing& thing, const GameThingInfo&)
{
    const HeroDef* def = HeroMgr::GetDef(thing.id);
    if (!def) return;
    LookLike(thing, *def);
    thing.itemType = UIItemType::Hero;
    thing.heroStar = def->defaultStarRating;
}

void LookOfTower(Thing& thing, const GameThingInfo& info)
{
    thing.itemType = UIItemType::Hero;
    thing.unitType = TOWER;
    thing.frameColor = FrameColorOf(0, {}, thing.id);
    thing.cornerIcon = "icon_gear";
    const auto star = Parse<int>(info.note);
    if (!star) return;
    thing.heroStar = *star;
    const ShootingTowerDef* tower = TowerMgr::GetDef(thing.id);
    if (const HeroDef* def = tower ? HeroMgr::GetDef(tower->heroDef) : nullptr) LookLike(thing, *def);
    thing.unitType = TOWER;
}

void LookOfTroop(Thing& thing, const GameThingInfo& info)
{
    if (info.troop.Has()) thing.id = info.troop->type; // else they are for sale
    if (thing.id.empty()) return;
    const TroopOverrideData& def = GetTroopOverrideData(thing.id);
    if (info.troop->abilityId > 0) { // it has been drawn already
        TroopInfo troop = *info.troop;
        troop.star = std::max<int>(troop.star, def.DefaultStarRating);
        troop.level = std::max<int>(troop.level, 1);
        thing.detail = std::make_shared<TroopDetail>(std::move(troop));
    }
    thing.name = def.LocTagName;
    thing.icon = def.Portrait;
    thing.itemType = UIItemType::Hero;
    thing.unitType = TROOP;
    thing.heroStar = std::max(def.DefaultStarRating, 1);
    thing.colorRank = thing.heroStar + 1;
}

// A star for any soldiers, or for certain ones of the player: then `id` is their index.
void LookOfTroopStar(Thing& thing, const GameThingInfo&)
{
    const TroopInfo* troop = Me().Get<TroopOverrideMgr>().GetTroopInfo(thing.id);
    const std::string portrait = troop ? GetTroopOverrideData(troop->type).Portrait : std::string();
    thing.name = "GAMETHING/TROOP_STAR_UP";
    thing.itemType = UIItemType::TroopUpStar;
    thing.icon = portrait.empty() ? "icon_troop_soulstone" : portrait;
}

Text TipOfTroop(const Thing& thing)
{
    return Text("TROOP/SOLDIERS_DESC", {Text(GetTroopOverrideData(thing.id).LocTagDesc).Shown()});
}

Tip ExplainHero(const Thing& thing) { return HeroMgr::GetDef(thing.id) ? Tip(CreateHeroTipsInfo(thing.id)) : Tip(); }
Tip ExplainTower(const Thing& thing)
{
    const auto tower = CreatAuxiliaryTipsInfo(thing.id, TOWER);
    return tower ? Tip(*tower) : Tip();
}

// For a random unit, which the server chooses later.
template <UnitType kind, auto find>
void GeneratorLook(Thing& thing, const GameThingInfo&)
{
    const auto* row = find(thing.id);
    thing.itemType = UIItemType::Hero;
    thing.unitType = kind;
    thing.heroStar = row ? row->star : 1;
    if (!row) return;
    thing.name = row->locTag;
    thing.icon = row->icon;
}
} // namespace

const Feature unitThings = [](Game& game) {
    game.things.Add(GameHero, {.look = &LookOfHero, .explain = &ExplainHero});
    game.things.Add(GameTower, {.look = &LookOfTower, .explain = &ExplainTower});
    game.things.Add(GameTroop, {.look = &LookOfTroop, .tip = &TipOfTroop});
    game.things.Add(GameTroopStar, {.look = &LookOfTroopStar});
    game.things.Add(GameTowerGen, {.look = &GeneratorLook<TOWER, &GetTowerGen>});
    game.things.Add(GameTroopGen, {.look = &GeneratorLook<TROOP, &GetTroopGen>});
};

} // namespace kelmor
