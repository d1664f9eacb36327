/*
 * Turns hero, tower and troop records into the data that cards, tool-tips and stat lists show. The
 * hero cards all come from the CreateUIBattlePvePlayerHeroInfo that takes an id and a HeroLook: it
 * finds the definition and fills the common part through Dress, and its callers add what their own
 * record knows, such as place, ability level or power. For an unknown hero it returns an empty
 * optional, which callers must check before they add anything. Tool-tips start from the definition
 * and mix in the local player's hero, which is looked up through Me() on each call.
 */
#include "collection/units/HeroCards.h"

#include "collection/abilities/AbilityData.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "collection/towers/TowerMgr.h"
#include "collection/troops/TroopSnapshot.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/ProgressTables.h"
#include "config/Configurations.h"
#include "player/Player.h"
#include "ui/UIUtility.h"

#include <cmath>

namespace kelmor
{
using namespace proto;

static const Setting<bool> kEnableResilience{"EnableResilience", false};

// ---- cards

static void Dress(UIBattleHeroInfo& card, const HeroDef& def, int star, int skinSlot)
{
    // Works on the base struct, so cards and tool-tips share it. The star affects only the model
    // here; starRating is left to the caller.
    card.unitType = def.type;
    card.heroProfession = def.Profession;
    card.preamble = def.Preamble;
    card.heroIcon = HeroMgr::GetPortrait(def, skinSlot);
    card.roleIcon = def.RoleIcon;
    card.heroModel = HeroMgr::GetModel(def, star, skinSlot);
    card.torsoModel = HeroMgr::GetTorsoModel(def, skinSlot);
}

// Ability level, power, place and commander keep their defaults, as neither the id nor the look
// contains them.
std::optional<UIBattlePlayerHeroInfo> CreateUIBattlePvePlayerHeroInfo(HeroItemStatus status, std::string_view heroId,
                                                                      const HeroLook& look, float hpRate)
{
    const HeroDef* def = HeroMgr::GetDef(heroId);
    if (!def) return {};
    UIBattlePlayerHeroInfo card;
    Dress(card, *def, look.star, look.skinSlot);
    card.colorRank = look.color;
    card.starRating = look.star;
    card.level = look.level;
    card.awakeningType = look.awakeningType;
    // Derived from the colour rank, whereas awakeningType is the one the caller wants shown, so
    // the two can differ.
    card.bestAwakenType = GetAwakeningByRank(look.color);
    card.unitKey = TowerMgr::TypeOf(def->id);
    card.hpRate = hpRate;
    card.id = heroId;
    card.status = status;
    return card;
}

std::optional<UIBattlePlayerHeroInfo> CreateUIBattlePvePlayerHeroInfo(HeroItemStatus status, const MemHero& hero,
                                                                      bool isPlayerSelf, float hpRate)
{
    // The player's own hero shows the awakening that is selected, any other hero the best one it
    // has.
    const HeroLook look{.level = hero.level,
                        .star = hero.star,
                        .color = hero.colorRank,
                        .skinSlot = hero.skinSlot,
                        .awakeningType =
                            isPlayerSelf ? SelectedAwakening(hero) : GetBestAwakeningType(hero.awakening->awakenings)};
    auto card = CreateUIBattlePvePlayerHeroInfo(status, hero.id, look, hpRate);
    if (!card) return card;
    // Entry 1 is the active ability. A shorter list gives 0, which the tool-tip made from a card
    // takes as "not known".
    card->abilityLevel = hero.abilityLevels.size() > 1 ? hero.abilityLevels[1] : 0;
    card->power = hero.power;
    card->commander = hero.commander;
    return card;
}

std::optional<UIBattlePlayerHeroInfo> HeroCardOf(const HeroInfo& hero, HeroItemStatus status, float hpRate)
{
    auto card = CreateUIBattlePvePlayerHeroInfo(status, hero.id,
                                                {.level = hero.level,
                                                 .star = hero.star,
                                                 .color = hero.colorRank,
                                                 .skinSlot = hero.skinSlot,
                                                 .awakeningType = GetBestAwakeningType(hero.awakening->awakenings)},
                                                hpRate);
    if (!card) return card;
    card->row = hero.row;
    card->column = hero.col;
    card->abilityLevel = hero.mainAbilityLv;
    card->power = hero.power;
    return card;
}

std::optional<UIBattlePlayerHeroInfo> LentHeroCardOf(const HeroInfo& hero, HeroItemStatus status, float hpRate)
{
    auto card = HeroCardOf(hero, status, hpRate);
    const AwakeningData& own = *hero.awakening;
    // Replaces the best awakening that HeroCardOf has set. Without any awakenings the text is
    // empty, whatever `selected` holds; bestAwakenType stays as it was.
    if (card) card->awakeningType = own.awakenings.empty() ? std::string() : std::string(own.selected);
    return card;
}

std::vector<UIBattlePlayerHeroInfo> OwnGuards(const DefenderInfo& guards)
{
    std::vector<UIBattlePlayerHeroInfo> cards;
    // The power is a parameter because a tower's is calculated separately. It overwrites the one
    // that the card took from the hero record.
    const auto add = [&](const MemHero& hero, int row, int column, int power) {
        auto card = CreateUIBattlePvePlayerHeroInfo(HeroItemStatus::Common, hero, true);
        if (!card) return;
        card->row = row;
        card->column = column;
        card->power = power;
        cards.push_back(std::move(*card));
    };
    // Guards that the player doesn't own are skipped, so there can be fewer cards than entries in
    // `guards`.
    for (const ProxyDefHero& guard : guards.heros)
        if (const auto hero = Me().Get<HeroMgr>().Find(guard.id)) add(hero->info, guard.row, guard.column, hero->info.power);
    // The donated owner is part of the tower's uid, so the type alone wouldn't find the right
    // tower. The tower is shown as a temporary hero and comes last in the list.
    const ShootingTower& placed = *guards.tower;
    if (const auto tower = Me().Get<TowerMgr>().Find(Tower::GetUid(placed.type, placed.donatedOwner)))
        if (const auto hero = CreateTempTowerHero(tower->info))
            add(hero->info, placed.x, placed.y, TowerMgr::TowerPowerCalc(tower->info));
    return cards;
}

const Color& FrameColorOf(int rank, std::string_view awakeningType, std::string_view towerType)
{
    // A tower type without a definition, or a colour rank without a row, doesn't end the search:
    // the awakening and then the rank still decide.
    const ShootingTowerDef* tower = towerType.empty() ? nullptr : TowerMgr::GetDef(towerType);
    if (const ResUnitColorInfo* kind = tower ? GetUnitColor(tower->colorRank) : nullptr) return kind->FrameColor;
    if (const ResAwakeningInfo* awakened = GetAwakeningInfo(awakeningType)) return awakened->heroFrameColor;
    // Rank 0, the default of a card, uses the colour of rank 1.
    return HeroTables::GetHeroColorInfo(std::max(rank, 1)).FrameColor;
}

const Color& FrameColorOf(const MemHero& unit)
{
    return FrameColorOf(unit.colorRank, SelectedAwakening(unit), TowerMgr::TypeOf(unit.id));
}

// ---- tool-tips

static float EnergyPerMinute(const HeroStatsState& stats) { return stats.Float(HeroStatsEnum::EnergyRate) * 60 / 10; }

UIBattlePveHeroInfo CreateHeroTipsInfo(std::string_view heroId)
{
    UIBattlePveHeroInfo tip;
    const HeroDef* def = HeroMgr::GetDef(heroId);
    // The caller always gets a tip to show. For an unknown id it has only a unit type, and the
    // error goes to the log.
    if (!def) {
        tip.unitType = INFANTRY;
        LogError("SnapshotUtility.CreateHeroTipsInfo() hero's value is error!");
        return tip;
    }
    const auto hero = Me().Get<HeroMgr>().GetHero(heroId, true);
    Dress(tip, *def, 1, hero ? hero->SkinSlot() : 0);
    // Dress has used the skin of the player's hero for the portrait too. This sets the portrait
    // back to slot 0, while the models keep the skin.
    tip.heroIcon = HeroMgr::GetPortrait(*def, 0);
    tip.starRating = def->defaultStarRating;
    tip.level = 1;
    tip.name = def->DisplayName;
    tip.description = def->Description;
    // The base rate comes from the definition's stats, so the tip has a value for heroes the
    // player doesn't own.
    float energy = EnergyPerMinute(GetStatsDef(def->heroStatID));
    if (hero) {
        const MemHero& info = hero->info;
        tip.awakeningType = SelectedAwakening(info);
        tip.bestAwakenType = GetBestAwakeningType(info.awakening->awakenings);
        tip.power = info.power;
        // Recalculates the hero from its level, rank, stars and solo command, so that the
        // subtraction leaves only what else is in its stats. With 30 from the definition, 50 in
        // the hero's stats and 42 recalculated, the tip tells 30 + (50 - 42) = 38.
        const HeroStatsState own = GetHeroStats(info.id, info.level, info.colorRank, info.star, {}, info.commander->soloCmdId);
        energy += EnergyPerMinute(Minus(hero->stats, own));
    }
    tip.energyGrowsRate = UIUtility::StatsFormat(energy);
    // A hero without a name for this ability gets no ability in the tip. Otherwise the level is
    // the player's own, or 1 if there is none.
    if (const std::string name = HeroMgr::GetAbility(*def, 1, 0); !name.empty()) {
        const AbilityData& ability = AbilityData::GetAbilityData(name);
        tip.ability = {.abilityName = ability.DisplayName,
                       .abilityLevel = hero && hero->info.abilityLevels.size() > 1 ? hero->info.abilityLevels[1] : 1,
                       .abilityEnergyCost = ability.EnergyCost};
    }
    return tip;
}

UIBattlePveHeroInfo CreateHeroTipsInfo(const UIBattlePlayerHeroInfo& card)
{
    UIBattlePveHeroInfo tip = CreateHeroTipsInfo(card.id);
    // Copies just the part that both structs share, including the icon, stars and power. Name,
    // description, ability and energy rate stay as found by the id.
    static_cast<UIBattleHeroInfo&>(tip) = card;
    // Level 0 means that the card's maker didn't know it, so the level from the id's tip is kept.
    if (tip.ability && card.abilityLevel > 0) tip.ability->abilityLevel = card.abilityLevel;
    return tip;
}

UIBattlePveHeroInfo CreateTroopTipsInfo(std::string_view troopType)
{
    const TroopOverrideData& def = GetTroopOverrideData(troopType);
    UIBattlePveHeroInfo tip;
    // An empty name marks a type that isn't in the table. The tip then stays blank, and isTroop
    // stays false.
    if (def.Name.empty()) return tip;
    tip.name = def.LocTagName;
    tip.heroIcon = def.Portrait;
    tip.description = def.LocTagDesc;
    tip.roleIcon = def.RarityIcon;
    tip.heroProfession = def.LocTagRarityDesc;
    tip.level = 1;
    tip.power = TroopPowerCalc(1, def.DefaultStarRating);
    tip.starRating = def.DefaultStarRating;
    tip.isTroop = true;
    return tip;
}

// ---- power

int CalcLocalTeamPower(const std::vector<std::string>& heroes)
{
    int power = 0;
    // An id that is listed twice counts twice.
    for (const std::string& id : heroes)
        if (const auto hero = Me().Get<HeroMgr>().Find(id)) power += hero->info.power;
    return power;
}

int CalcLocalTeamPower(const std::vector<TeamHeroInfo>& heroes)
{
    std::vector<std::string> ids;
    for (const TeamHeroInfo& hero : heroes) ids.push_back(hero.HeroId);
    return CalcLocalTeamPower(ids);
}

int CalcLocalTroopPower(std::string_view troopType)
{
    const TroopInfo* troop = Me().Get<TroopOverrideMgr>().FindType(troopType);
    return troop ? TroopOverrideMgr::PowerOf(*troop) : 0;
}

// ---- troops and towers

std::optional<UIAuxiliaryItemDetailInfo> CreatAuxiliaryTipsInfo(std::string_view id, UnitType type, int abilityId)
{
    if (type == TROOP) {
        const TroopOverrideData& def = GetTroopOverrideData(id);
        const auto own = Me().Get<TroopOverrideMgr>().FindType(id);
        if (def.Name.empty()) return {};
        // A troop the player doesn't own is described by a temporary record at level 1 with the
        // default stars.
        UIAuxiliaryItemDetailInfo info =
            GetTroopDetail(own ? *own : TroopInfo{.type = def.Name, .star = def.DefaultStarRating, .level = 1});
        info.id = def.Name;
        info.abilityId = abilityId;
        return info;
    }
    // The ability id is used for troops only; towers ignore it.
    return type == TOWER ? Me().Get<TowerMgr>().GetAuxiliaryDetail(id) : std::nullopt;
}

// ---- stats

UIHeroStatEntry StatEntry(std::string name, float value, float more, UIValueType type)
{
    // The unit follows both numbers: 12 and 3 as seconds give "12s" and "+3s". When `more` is 0,
    // exValue stays empty.
    const char* unit = type == UIValueType::Seconds ? "s" : type == UIValueType::Percentage ? "%" : "";
    UIHeroStatEntry entry{.name = std::move(name), .value = UIUtility::StatsFormat(value) + unit};
    if (more != 0) entry.exValue = (more > 0 ? "+" : "-") + UIUtility::StatsFormat(more) + unit;
    return entry;
}

std::vector<UIHeroStatEntry> GetStatsList(const Hero& hero, bool tellsAttack)
{
    std::vector<UIHeroStatEntry> list;
    const HeroStatsState &all = hero.stats, &own = hero.statsNoBonus;
    // Shows the value without bonuses and, beside it, what the bonuses add. Both are scaled: a
    // base of 1.5 and a total of 2 with scale 100 give 150 and +50.
    const auto add = [&](const char* key, HeroStatsEnum stat, UIValueType type = UIValueType::Number, float scale = 1) {
        const float base = GetForceFloat(own, stat), total = GetForceFloat(all, stat);
        list.push_back(StatEntry(UIUtility::GetLocal(key), base * scale, (total - base) * scale, type));
    };
    // Tests the total rather than the base, so a stat that comes from bonuses alone is still
    // listed.
    const auto addIfAny = [&](const char* key, HeroStatsEnum stat, UIValueType type = UIValueType::Number, float scale = 1) {
        if (GetForceFloat(all, stat) > 0) add(key, stat, type, scale);
    };
    using enum HeroStatsEnum;
    // Base and difference are rounded separately, so their sum can miss the rounded total by one:
    // 10.4 and 12.8 give 10 and +2, though 12.8 rounds to 13.
    list.push_back(StatEntry(UIUtility::GetLocal("STATS/BASICDPS"), std::floor(DamagePerSecond(own) + 0.5f),
                             std::floor(DamagePerSecond(all) - DamagePerSecond(own) + 0.5f), UIValueType::Number));
    if (tellsAttack) {
        add("STATS/SYMBOL_BASIC_ATTACT", BasicAttackDamage);
        add("STATS/SYMBOL_BASIC_ATTACT_CYCLE", BasicAttackCycleTime, UIValueType::Seconds);
    }
    add("STATS/PHYSICALPOWER", PhysicalPower);
    add("STATS/MAGICALPOWER", MagicalPower);
    // Built by hand instead of with `add`, as the value is converted to a rate per minute. A gain
    // of up to 0.1 isn't shown, nor is a loss.
    const float energy = EnergyPerMinute(all) - EnergyPerMinute(own);
    list.push_back({.name = UIUtility::GetLocal("STATS/ENERGYRATE"),
                    .value = UIUtility::StatsFormat(EnergyPerMinute(own)),
                    .exValue = energy > 0.1f ? "+" + UIUtility::StatsFormat(energy) : std::string()});
    add("STATS/HEALTH", Health);
    addIfAny("STATS/PHYSICALPEN", PhysicalPen);
    addIfAny("STATS/MAGICALPEN", MagicalPen);
    // Both rows depend on the chance, so a critical bonus isn't listed while the chance is 0. Only
    // the bonus is multiplied by 100.
    if (all.Float(CriticalChance) > 0) {
        add("STATS/CRITICALCHANCE", CriticalChance, UIValueType::Percentage);
        add("STATS/CRITICALBONUS", CriticalBonus, UIValueType::Percentage, 100);
    }
    addIfAny("STATS/PHYSICALDEF", PhysicalDef);
    addIfAny("STATS/MAGICALDEF", MagicalDef);
    addIfAny("RUNE/ATTR_LIFESTEAL", LifeSteal, UIValueType::Percentage);
    addIfAny("RUNE/ATTR_COOLDOWNREDUCTION", CooldownReduction, UIValueType::Percentage);
    // Needs both the setting, which is off by default, and a total above 0.
    if (kEnableResilience) addIfAny("STATS/RESILIENCE", Resilience);
    return list;
}

} // namespace kelmor
