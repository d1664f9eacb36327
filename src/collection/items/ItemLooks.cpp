#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroTables.h"
#include "collection/items/ItemsSnapshot.h"
#include "collection/spells/SpellTables.h"
#include "collection/towers/TowerMgr.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Commanders.h"
#include "collection/units/UnitTips.h"
#include "core/Game.h"
#include "proto/collection.pb.h"

// The looks and tool-tips of items that belong to a hero or another item.
namespace kelmor
{
using namespace proto;

namespace
{
std::string PortraitOf(std::string_view hero)
{
    const HeroDef* def = HeroTables::GetDef(hero);
    return def ? HeroTables::GetPortrait(*def, 0) : "";
}

// Shows the hero's portrait in a frame for the kind of item.
void Frame(Thing& thing, UIItemType type, std::string frame, std::string portrait)
{
    thing.itemType = type;
    thing.frameIcon = std::move(frame);
    if (!portrait.empty()) thing.icon = std::move(portrait);
}

void LookOfStone(Thing& thing, const ItemDef& item)
{
    thing.itemType = UIItemType::Stone;
    const std::string_view unit = item.HeroId();
    const ShootingTowerDef* tower = TowerMgr::GetDef(unit);
    if (const HeroDef* hero = HeroTables::GetDef(tower ? tower->heroDef : unit)) {
        thing.icon = HeroTables::GetPortrait(*hero, 0);
        thing.heroStar = hero->defaultStarRating;
        thing.unitType = hero->type;
    } else if (const TroopOverrideData& troop = GetTroopOverrideData(unit); !tower && !troop.Name.empty()) {
        thing.icon = troop.Portrait;
        thing.heroStar = troop.DefaultStarRating;
        thing.unitType = TROOP;
    }
    if (thing.unitType == TROOP)
        thing.cornerIcon = "icon_troop_soulstone";
    else if (thing.cornerIcon.empty())
        thing.cornerIcon = "icon_resource_soulstone";
}

void LookOfSpell(Thing& thing, const ItemDef& item)
{
    const ResSpellInfo* spell = MgrResSpellInfo::GetSpellInfo(item.id);
    Frame(thing, UIItemType::Spell, spell ? spell->spellFrame : "", {});
    thing.isHideFrame = false;
}

void LookOfScroll(Thing& thing, const ItemDef& item)
{
    const ResAwakening* row = FindAwakening(&ResAwakening::awakeningScroll, item.id);
    Frame(thing, UIItemType::Scroll, item.icon, row ? PortraitOf(row->heroId) : "");
}

void LookOfShard(Thing& thing, const ItemDef& item)
{
    const ResAwakening* row = FindAwakening(&ResAwakening::awakeninScrollShard, item.id);
    const ResAwakeningInfo* kind = row ? GetAwakeningInfo(row->awakeningType) : nullptr;
    Frame(thing, UIItemType::Shard, kind ? kind->shardFrame : "", row ? PortraitOf(row->heroId) : "");
}

// The tool-tip with the hero's portrait in that frame.
Tip TipOfPortrait(const Thing& thing, const ItemDef& item)
{
    const UIInventoryItemDetail detail = *ItemsSnapshot::GetInventoryItemDetail(item.id);
    return UIAwakeningShardDetail{.id = item.id,
                                  .name = thing.name.Shown(),
                                  .iconHero = thing.icon,
                                  .iconFrame = thing.frameIcon,
                                  .desc = detail.longDescription.Shown(),
                                  .colorRank = item.colorRank,
                                  .value = detail.price.amount,
                                  .currency = detail.price.Icon()};
}
Tip TipOfScroll(const Thing& thing, const ItemDef& item)
{
    return UIAwakeningScrollDetail{.id = item.id,
                                   .name = item.name,
                                   .iconHero = thing.icon,
                                   .iconFrame = thing.frameIcon,
                                   .desc = ItemsSnapshot::GetInventoryItemDetail(item.id)->longDescription.Shown()};
}
} // namespace

const Feature itemLooks = [](Game& game) {
    game.itemKinds.Add("Stone", {.look = &LookOfStone});
    game.itemKinds.Add("Spell", {.look = &LookOfSpell});
    game.itemKinds.Add("AwakenScroll", {.look = &LookOfScroll, .tip = &TipOfScroll});
    game.itemKinds.Add("Shard", {.look = &LookOfShard, .tip = &TipOfPortrait});
    game.itemKinds.Add("Skin", {.look = [](Thing& thing, const ItemDef&) { thing.itemType = UIItemType::HeroSkin; }});
    game.itemKinds.Add("Key", {.look = [](Thing& thing, const ItemDef&) { thing.itemType = UIItemType::Common; }});
    game.itemKinds.Add("SoloCmd", {.look =
                                       [](Thing& thing, const ItemDef& item) {
                                           Frame(thing, UIItemType::SoloCmd, item.icon,
                                                 MgrResSoloCommander.GetHeroIconByItemId(item.id));
                                       },
                                   .tip = &TipOfPortrait});
    game.itemKinds.Add("TeamCmd", {.look =
                                       [](Thing& thing, const ItemDef& item) {
                                           Frame(thing, UIItemType::TeamCmd, item.icon,
                                                 MgrResTeamCommander.GetHeroIconByItemId(item.id));
                                       },
                                   .tip = &TipOfPortrait});
};

} // namespace kelmor
