#include "collection/abilities/AbilityRecords.h"

#include "collection/abilities/AbilityData.h"
#include "collection/abilities/AbilityLocalizationParser.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Commanders.h"
#include "engine/Localisation.h"
#include "engine/Text.h"
#include "engine/TextFormat.h"
#include "player/Player.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{

class StatsOf final : public IAbilityStats
{
public:
    explicit StatsOf(const Hero& hero) : m_hero(&hero) {}
    float GetStatValue(AbilityBaseStat stat) const override { return GetAbilityStat(m_hero->stats, stat); }
    float GetStatValueNoBuffs(AbilityBaseStat stat) const override { return GetStatValue(stat); }
    float BasicAttackCycleTime() const override { return m_hero->stats.Float(HeroStatsEnum::BasicAttackCycleTime); }
    float StarFactor() const override { return m_hero->starModifier; }

private:
    const Hero* m_hero;
};

struct Teller
{
    const IAbilityStats* stats = nullptr;
    float troopFactor = 1;

    std::string Line(const std::string& key, int level) const
    {
        std::string text = AbilityLocalizationParser::LocalizeAbilityData(key, level, stats, troopFactor);
        return text.empty() ? text : "[CCCCCC]" + text;
    }
    UIHeroAbilityInfo Tell(const AbilityData& data, int level, int next) const
    {
        return {.name = data.Name,
                .displayName = data.DisplayName,
                .level = level,
                .icon = data.Icon,
                .description = data.Description,
                .stats1 = Line(data.Stats1, level),
                .stats2 = Line(data.Stats2, next),
                .stats3 = Line(data.Stats3, level)};
    }
};

// An ability named in a sheet. Nothing if the cell is empty.
std::optional<UIHeroAbilityInfo> Granted(const std::string& ability, int level, const char* type, float troopFactor = 1)
{
    if (ability.empty()) return {};
    UIHeroAbilityInfo info = Teller{.troopFactor = troopFactor}.Tell(AbilityData::GetAbilityData(ability), level, level);
    info.abilityType = type;
    return info;
}

std::optional<UIHeroAbilityInfo> OfOffice(const CommanderTable& offices, std::string_view office, std::string_view heroId)
{
    const ResCommander* row = office.empty() ? nullptr : offices.GetCmdAbility(office, HeroTables::GetDefIdFromHeroId(heroId));
    return row ? Granted(row->ability, row->abilityLevel, "Commander") : std::nullopt;
}

// An ability from the hero's race, profession or office. It is listed after the hero's own abilities.
std::optional<UIHeroAbilityInfo> Shared(const Hero& hero, const std::string& ability, int level, float troopFactor)
{
    if (ability.empty()) return {};
    const StatsOf stats(hero);
    const AbilityData& data = AbilityData::GetAbilityData(ability);
    UIHeroAbilityInfo info = Teller{&stats, troopFactor}.Tell(data, level, level + 1);
    info.id = std::to_string(HERO_ABILITY_SLOT_NUMBER);
    info.energyCost = data.EnergyCost;
    return info;
}

// Empty: it can be raised.
const char* WhyNotUpgradable(const Hero& hero, int slot, int level)
{
    if (!HeroTables::GetAbilityLeveling(level + 1)) return "ERROR/ABILITY_REACH_MAX_LEVEL";
    if (slot == 0) return "ABILITY_SLOT==0";
    return level < hero.info.level ? "" : "ERROR/HERO_LEVEL_NOT_HIGH_ENOUGH";
}

std::string IconOfRace(std::string_view race)
{
    const auto people = HeroTables::GetHeroRaceInfo(race);
    return people ? people->Icon : std::string();
}

// The player's hero, or a new one if the player doesn't own this hero.
Hero OfPlayer(std::string_view id)
{
    const auto hero = Me().Get<HeroMgr>().Find(id);
    return hero ? *hero : MakeHero(HeroMgr::GetSummonedHeroInfo(id, HERO_STATE_INACTIVE));
}

} // namespace

UIHeroAbilityInfo CreatAbilityInfo(std::string_view ability, int level, float troopTacitValue)
{
    return Teller{.troopFactor = troopTacitValue}.Tell(AbilityData::GetAbilityData(ability), level, level + 1);
}

std::optional<UIHeroAbilityInfo> CreatAbilityInfo(const Hero& hero, int slot, bool incLevel, float troopFactor)
{
    const HeroDef* def = HeroTables::GetDef(hero.Id());
    const std::string name = def ? HeroTables::GetAbility(*def, slot, hero.SkinSlot()) : std::string();
    if (name.empty()) return {};

    const auto place = static_cast<std::size_t>(slot);
    const int level = place < hero.info.abilityLevels.size() ? hero.info.abilityLevels[place] : -1;
    const bool isChess = HeroTables::IsAutoChessHero(*def);
    const int step = !incLevel ? 0 : isChess ? 10 : 1;
    const int told = std::max(level, 1); // a locked ability is described with its first level

    const StatsOf stats(hero);
    const Teller teller{&stats, troopFactor};
    const AbilityData& data = AbilityData::GetAbilityData(name);
    UIHeroAbilityInfo info = teller.Tell(data, told, told + step);
    info.level = level;
    info.id = std::to_string(slot);
    info.abilityType = "Normal";
    info.isAutoChessHero = isChess;
    info.energyCost = data.EnergyCost;
    info.stats4 = teller.Line(data.Stats2, told);
    if (info.IsLocked()) {
        const HeroColorInfo& rank = HeroTables::GetHeroColorInfo(HeroTables::GetAbilityUnlockDef(slot).color);
        info.unlockInfo = Format(Localisation::Get("HERO/UNLOCK_AT"), Localisation::Get(rank.localTagRankName));
    }
    if (const HeroAbilityLevelingDef* next = HeroTables::GetAbilityLeveling(level + 1))
        info.cost = next->GetApCost(slot);
    else if (incLevel && !isChess)
        info.stats2.clear(); // there is no next level
    info.unupgradableInfo = WhyNotUpgradable(hero, slot, level);
    info.upgradable = info.unupgradableInfo.empty();
    return info;
}

static UIHeroAbilityInfo Awakened(std::string_view ability, const Hero& hero, float troopFactor)
{
    const StatsOf stats(hero);
    UIHeroAbilityInfo info = Teller{&stats, troopFactor}.Tell(AbilityData::GetAbilityData(ability), 1, 1);
    info.abilityType = "Awaken";
    return info;
}
UIHeroAbilityInfo CreateAwakeningAbilityInfo(std::string_view ability, const Hero& hero) { return Awakened(ability, hero, 1); }
UIHeroAbilityInfo CreateAwakeningAbilityInfo(std::string_view ability, std::string_view heroId)
{
    const Hero hero = OfPlayer(heroId);
    return Awakened(ability, hero, Me().Get<TroopOverrideMgr>().BondFactor(hero.info));
}
std::string GetAwakeningAbilityDetail(std::string_view ability, std::string_view heroId)
{
    const Hero hero = OfPlayer(heroId);
    const StatsOf stats(hero);
    const float troopFactor = Me().Get<TroopOverrideMgr>().BondFactor(hero.info);
    return Teller{&stats, troopFactor}.Line(AbilityData::GetAbilityData(ability).Detail, 1);
}

std::optional<UIHeroAbilityInfo> CreateSoloCmdAbilityInfo(const MemHero& hero)
{
    return OfOffice(MgrResSoloCommander, hero.commander->soloCmdId, hero.id);
}
std::optional<UIHeroAbilityInfo> CreateTeamCmdAbilityInfo(const MemHero& hero)
{
    return OfOffice(MgrResTeamCommander, hero.commander->teamCmdId, hero.id);
}

std::optional<UIHeroAbilityInfo> CreateEggAbilityInfo(const MemHero& hero, float troopFactor)
{
    const ResHeroEgg* egg = MgrResHeroEgg::GetResHeroEggById(hero.egg->selectId);
    return egg ? Granted(egg->ability, std::max(1, GetEggLevel(hero.egg->selectId, hero.egg->infos)), "Egg", troopFactor)
               : std::nullopt;
}

std::optional<UIHeroAbilityInfo> CreateSynerAbilityInfo(const Hero& hero, float troopFactor)
{
    const auto people = HeroTables::GetHeroRaceInfo(hero.race);
    return people ? Shared(hero, people->Ability, people->AbilityLevel, troopFactor) : std::nullopt;
}

std::optional<UIHeroAbilityInfo> CreateProfessionAbilityInfo(const Hero& hero, float troopFactor)
{
    const HeroProfessionInfo* craft = HeroTables::GetHeroProfessionInfo(hero.profession);
    return craft ? Shared(hero, craft->Ability, HeroTables::GetProfessionAbilityLevel(hero.info.star), troopFactor)
                 : std::nullopt;
}

std::string GetAbilityStat1Local(std::string_view ability, int level)
{
    return AbilityLocalizationParser::LocalizeAbilityData(AbilityData::GetAbilityData(ability).Stats1, level);
}

std::string GetAbilityStat1LocalWithNoFormat(std::string_view ability, int level)
{
    std::string text = GetAbilityStat1Local(ability, level);
    for (const char* tag : {"[b]", "[/b]", "[FFFFFF]", "[CCCCCC]"}) text = ReplaceAll(text, tag, "");
    return text;
}

std::optional<UIHeroPreviewInfo> GetHeroPreviewInfo(std::string_view id, int star, std::span<const int> abilityLevels,
                                                    bool showAutoChessPower)
{
    const HeroDef* def = HeroTables::GetDef(id);
    if (!def) return {};

    std::optional<Hero> hero;
    const bool isChess = HeroTables::IsAutoChessHero(*def);
    ChessHero chess;
    if (isChess || showAutoChessPower) OnChessHeroAsked(id, chess);
    if (isChess)
        hero = std::move(chess.hero);
    else {
        hero = OfPlayer(id);
        auto& levels = hero->info.abilityLevels;
        levels.resize(std::max(levels.size(), abilityLevels.size() + 1), -1);
        std::ranges::copy(abilityLevels, levels.begin() + 1);
    }

    if (star < 1) star = def->defaultStarRating;
    UIHeroPreviewInfo info{.id = def->id,
                           .name = def->DisplayName,
                           .model = HeroTables::GetModel(*def, star, hero ? hero->SkinSlot() : 0),
                           .roleIcon = def->RoleIcon,
                           .story = def->Story,
                           .profession = def->Profession,
                           .description = def->Description,
                           .star = star,
                           .autoChessPower = showAutoChessPower ? chess.power : 0,
                           .iconRarity = def->RarityIcon,
                           .iconRace = IconOfRace(def->Race)};
    if (const ResCommander* office = MgrResSoloCommander.GetResCmdByHeroId(def->id)) info.soloCmdIcon = office->icon;
    if (const ResCommander* office = MgrResTeamCommander.GetResCmdByHeroId(def->id)) info.teamCmdIcon = office->icon;

    for (std::size_t slot = 1; hero && slot < def->ability.size(); ++slot) {
        auto ability = CreatAbilityInfo(*hero, static_cast<int>(slot), true);
        if (!ability) continue;
        ability->level = slot <= abilityLevels.size() ? abilityLevels[slot - 1] : 0;
        info.abilities.push_back(std::move(*ability));
    }
    for (const ResAwakeningInfo& type : AwakeningInfoList()) {
        const std::string ability = GetAwakeningAbilityFromType(type.awakeningType, def->id);
        if (!ability.empty()) info.abilities.push_back(CreateAwakeningAbilityInfo(ability, def->id));
    }
    return info;
}

std::optional<UIHeroPreviewInfo> GetTroopPreviewInfo(std::string_view id, int star)
{
    const TroopOverrideData& troop = GetTroopOverrideData(id);
    if (troop.Name.empty()) return {};

    UIHeroPreviewInfo info{.id = troop.Name,
                           .name = troop.LocTagName,
                           .model = troop.TroopMeleeModel,
                           .profession = troop.LocTagDesc,
                           .star = star < 1 ? troop.DefaultStarRating : star,
                           .iconRarity = troop.RarityIcon,
                           .iconRace = IconOfRace(troop.Race),
                           .useTroop = true};
    if (!troop.GameAbilityName.empty()) info.troopAbilityName = troop.GameAbilityName.front();
    if (!troop.GameAbilityDesc.empty())
        info.troopAbility =
            AbilityLocalizationParser::LocalizeAbilityData(troop.GameAbilityDesc.front(), troop.DefaultStarRating);
    if (!troop.LevelAbility.empty())
        info.troopLevelAbility = ReplaceAll(CreatAbilityInfo(troop.LevelAbility, 1).stats1, "[CCCCCC]", "[999999]");
    return info;
}

} // namespace kelmor
