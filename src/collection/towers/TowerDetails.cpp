#include "collection/abilities/AbilityRecords.h"
#include "collection/heroes/HeroTables.h"
#include "collection/items/ItemDef.h"
#include "collection/towers/TowerMgr.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/HeroCards.h"
#include "collection/units/ProgressTables.h"
#include "collection/units/UnitOrder.h"

// Towers as screens show them.
namespace kelmor
{
using namespace proto;

namespace
{
const HeroDef* WhoStandsFor(const ShootingTowerDef& def)
{
    const HeroDef* who = HeroTables::GetDef(def.heroDef);
    return who && who->inCitadel ? who : nullptr;
}

TowerBlueprint AsItBegins(const ShootingTowerDef& def)
{
    const HeroDef* who = HeroTables::GetDef(def.heroDef);
    return {.type = def.type, .star = who ? who->defaultStarRating : 1, .level = 1, .exp = 0, .colorRank = 1};
}

enum Slot
{
    Basic,
    Special
};
UIHeroAbilityInfo AbilityOf(TowerBlueprint tower, Slot slot, int levelsMore, int starsMore, bool tellsNext)
{
    tower.level += levelsMore;
    tower.star += starsMore;
    const auto hero = CreateTempTowerHero(tower);
    return (hero ? CreatAbilityInfo(*hero, slot, tellsNext) : std::nullopt).value_or(UIHeroAbilityInfo());
}

// Empty if there is none or it has no effect.
std::string NextStarOf(const TowerBlueprint& tower, Slot slot)
{
    const std::string next = tower.star < HERO_MAX_STAR ? AbilityOf(tower, slot, 0, 1, true).stats4 : std::string();
    return next == AbilityOf(tower, slot, 0, 0, true).stats4 ? std::string() : next;
}

void TellAbilities(UIAuxiliaryItemDetailInfo& info, const TowerBlueprint& tower)
{
    info.specialSkill = AbilityOf(tower, Special, 0, 0, true);
    info.abilityDesc = info.specialSkill.stats1;
    info.abilityDescNextLevel = info.specialSkill.stats2;
    info.abilityDescNextStar = NextStarOf(tower, Special);

    info.basicSkill = AbilityOf(tower, Basic, 0, 0, true);
    info.descTag = info.basicSkill.description;
    info.mainStats = info.basicSkill.stats1;
    info.mainStatsNextLevel = AbilityOf(tower, Basic, 1, 0, false).stats2;
    info.mainStatsNextStar = NextStarOf(tower, Basic);
}
} // namespace

UIAuxiliaryItemBaseInfo TowerMgr::ItemOf(const Tower& tower, const ShootingTowerDef& def, const HeroDef& who) const
{
    return {.id = tower.uid,
            .level = tower.info.level,
            .starRating = tower.info.star,
            .colorRank = tower.info.colorRank,
            .icon = HeroTables::GetPortrait(who, 0),
            .type = def.type,
            .dotNotice = IsNew(tower.uid),
            .rarity = def.colorRank};
}

std::vector<UIAuxiliaryItemBaseInfo> TowerMgr::GetAuxiliaryList() const
{
    std::vector<UIAuxiliaryItemBaseInfo> towers;
    for (const Entry& tower : All()) {
        const ShootingTowerDef* def = GetDef(tower->info.type);
        if (const HeroDef* who = def ? WhoStandsFor(*def) : nullptr) towers.push_back(ItemOf(*tower, *def, *who));
    }
    return Ordered(std::move(towers), &OrderOf::Tower);
}

std::vector<UIAuxiliaryItemBaseInfo> TowerMgr::GetItemList() const
{
    std::vector<UIAuxiliaryItemBaseInfo> towers;
    for (const ShootingTowerDef& def : AllDefs()) {
        const HeroDef* who = WhoStandsFor(def);
        const Entry tower = Find(def.type);
        if (!who || (!tower && Stones(def.type) < 1)) continue;
        towers.push_back(ItemOf(tower ? *tower : Tower(AsItBegins(def)), def, *who));
        towers.back().invalid = !tower;
        towers.back().canUnLock = !tower && Stones(def.type) >= GetUnlockStoneCount(who->defaultStarRating);
    }
    return Ordered(std::move(towers), &OrderOf::Tower);
}

std::optional<UIAuxiliaryItemDetailInfo> TowerMgr::GetAuxiliaryDetail(std::string_view uid) const
{
    const std::string type = TypeOf(uid);
    const Entry tower = Find(type.empty() ? uid : type);
    const ShootingTowerDef* def = tower ? nullptr : GetDef(type.empty() ? uid : type);
    auto info = tower ? GetTowerDetail(tower->info) : def ? GetTowerDetail(AsItBegins(*def)) : std::nullopt;
    if (!info) return info;
    const ShootingTower& defends = *m_player->defInfo.tower;
    info->deployed = tower && Tower::GetUid(defends.type, defends.donatedOwner) == tower->uid;
    info->invalid = !tower;
    return info;
}

std::optional<UIAuxiliaryItemDetailInfo> TowerMgr::GetTowerDetail(const TowerBlueprint& tower) const
{
    const ShootingTowerDef* def = GetDef(tower.type);
    if (!def) return {};
    const ResUnitStarExp* star = GetUnitStar(tower.star);
    UIAuxiliaryItemDetailInfo info;
    info.id = Tower::GetUid(tower.type, tower.donateOwner);
    info.type = def->type;
    info.level = tower.level;
    info.starRating = tower.star;
    info.colorRank = tower.colorRank;
    info.rarity = def->colorRank;
    info.curExp = tower.exp;
    info.maxExp = TowerLevels().Need(tower.level);
    info.rankExp = tower.colorRankExp;
    info.rankMaxExp = TowerRankExpToNext(tower.colorRank);
    info.starExp = tower.starExp + Stones(tower.type);
    info.starMaxExp = star ? star->expToNext : 0;
    info.power = TowerPowerCalc(tower);
    const HeroDef* who = HeroTables::GetDef(def->heroDef);
    if (!who) return info;
    info.name = who->DisplayName;
    info.icon = HeroTables::GetPortrait(*who, 0);
    info.model = HeroTables::GetModel(*who, tower.star, 0);
    info.torsoModel = HeroTables::GetTorsoModel(*who, 0);
    TellAbilities(info, tower);
    return info;
}

std::vector<UIHeroStatEntry> TowerMgr::GetAuxiliaryItemStats(std::string_view uid) const
{
    const Entry tower = Find(uid);
    auto hero = tower ? CreateTempTowerHero(tower->info) : std::nullopt;
    if (!hero) return {};
    hero->statsNoBonus = hero->stats; // towers wear no runes: one number for each stat
    return GetStatsList(*hero, false);
}

} // namespace kelmor
