#include "collection/heroes/HeroMgr.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroStats.h"
#include "collection/towers/TowerMgr.h"
#include "core/Happenings.h"
#include "ui/Dialog.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"

#include <numeric>

namespace kelmor
{
using namespace proto;

// ---- questions

std::vector<HeroMgr::Entry> HeroMgr::ReadyHeroes() const
{
    std::vector<Entry> ready;
    std::ranges::copy_if(All(), std::back_inserter(ready), [](const Entry& hero) { return hero->IsReady(); });
    return ready;
}

MemHero HeroMgr::GetSummonedHeroInfo(std::string_view id, HeroState state)
{
    const HeroDef* def = GetDef(id);
    MemHero hero = NewHero(id, def ? def->defaultStarRating : 1);
    hero.state = state;
    hero.power = EvaluateHeroPower(hero);
    return hero;
}

HeroMgr::Entry HeroMgr::GetHero(std::string_view id, bool create) const
{
    if (const Entry known = Find(id)) return known;
    if (IsHeroTower(id)) {
        const ShootingTower& standing = *m_player->defInfo.tower;
        const auto tower = m_player->Get<TowerMgr>().Find(Tower::GetUid(standing.type, standing.donatedOwner));
        const auto hero = tower ? CreateTempTowerHero(tower->info) : std::nullopt;
        return hero ? std::make_shared<const Hero>(*hero) : nullptr;
    }
    if (!create || !DefExists(id)) return nullptr;
    MemHero hero = GetSummonedHeroInfo(id, HERO_STATE_INACTIVE);
    hero.abilityLevels = {0, -1, -1, -1, -1, -1};
    hero.power = 0;
    return std::make_shared<const Hero>(MakeHero(std::move(hero)));
}

int HeroMgr::GetTotalMaxPower() const
{
    return std::accumulate(All().begin(), All().end(), 0, [](int sum, const Entry& hero) { return sum + hero->info.power; });
}

template <class Member>
static int Highest(const std::vector<HeroMgr::Entry>& heroes, Member member)
{
    int highest = 0;
    for (const HeroMgr::Entry& hero : heroes) highest = std::max<int>(highest, hero->info.*member);
    return highest;
}
int HeroMgr::GetMaxHeroPower() const { return Highest(All(), &MemHero::power); }
int HeroMgr::GetMaxHeroLevel() const { return Highest(All(), &MemHero::level); }

int HeroMgr::GetMaxTeamPower() const
{
    int highest = 0;
    for (int type = BattleTeam_None + 1; type < BattleTeam_Max; ++type) {
        const BattleTeamSettings* team = FindTeam(static_cast<BattleTeamType>(type));
        if (!team) continue;
        int power = 0;
        for (const BattleTeamHeroSettings& member : team->heroes)
            if (const Entry hero = Find(member.id)) power += hero->info.power;
        highest = std::max(highest, power);
    }
    return highest;
}

int HeroMgr::GetAvgTopHeroLevel() const
{
    std::vector<int> powers;
    for (const Entry& hero : All()) powers.push_back(hero->info.power);
    std::ranges::sort(powers, std::greater());
    powers.resize(std::min<std::size_t>(powers.size(), 10));
    return powers.empty() ? 0 : std::accumulate(powers.begin(), powers.end(), 0) / static_cast<int>(powers.size());
}

int HeroMgr::GetReadyHeroCount(int defaultStar) const
{
    return static_cast<int>(std::ranges::count_if(All(), [&](const Entry& hero) {
        const HeroDef* def = GetDef(hero->Id());
        return hero->IsReady() && def && def->defaultStarRating == defaultStar;
    }));
}

std::vector<HeroMgr::Entry> HeroMgr::GetPlayerDefaultStarHeros(int star) const
{
    std::vector<Entry> found;
    for (const Entry& hero : All())
        if (const HeroDef* def = GetDef(hero->Id()); def && def->defaultStarRating >= star) found.push_back(hero);
    return found;
}

bool HeroMgr::FilterHeroFormula(const Hero& hero, const std::vector<std::string>& terms)
{
    return std::ranges::all_of(terms, [&](const std::string& term) {
        const std::vector<std::string> pieces = Split(term, ':');
        if (pieces.size() < 2) return true;
        const auto least = Parse<int>(pieces[1]);
        const std::string key = ToLower(pieces[0]);
        const int value = key == "star"    ? hero.info.star
                          : key == "color" ? hero.info.colorRank
                          : key == "level" ? hero.info.level
                                           : std::numeric_limits<int>::max();
        return least && value >= *least && hero.IsReady();
    });
}

std::vector<HeroMgr::Entry> HeroMgr::GetFilterHeros(const std::vector<std::string>& terms) const
{
    std::vector<Entry> found;
    std::ranges::copy_if(All(), std::back_inserter(found), [&](const Entry& hero) { return FilterHeroFormula(*hero, terms); });
    return found;
}

// ---- what others have changed

void HeroMgr::Load(std::vector<MsgHeroInfo> heroes)
{
    std::vector<Hero> all;
    for (MsgHeroInfo& hero : heroes) all.push_back({.info = std::move(hero.heroInfo.Make())});
    m_heroes.Replace(std::move(all), HeroChange::Loaded);
}

void HeroMgr::AddHero(Hero hero, HeroChange why)
{
    const Entry known = Find(hero.Id());
    if (!known) return m_heroes.Put(std::move(hero), why);
    LogError("give hero id ={}, but already exist.", hero.Id());
    Heroes::OnChanged(known, known, why); // so that the upgrade is shown anyway
}

void HeroMgr::UpdateHero(Hero hero, HeroChange why)
{
    if (!Find(hero.Id()))
        return LogWarning("Nobody here is the hero {}; his change ({}) is left out", hero.Id(), EnumName(why));
    m_heroes.Put(std::move(hero), why);
}

void HeroMgr::UpdateHeroPower(const std::vector<HeroPowerInfo>& infos)
{
    for (const HeroPowerInfo& info : infos)
        if (const Entry hero = Find(info.id); hero && hero->info.power != info.power) {
            Hero stronger = *hero;
            stronger.info.power = info.power;
            m_heroes.Put(std::move(stronger), HeroChange::Power);
        }
    heroPowerChanged(infos);
}

void HeroMgr::HeroBindinTroop(const std::vector<MemHero>& heroes)
{
    std::vector<HeroPowerInfo> powers;
    for (const MemHero& told : heroes) {
        UpdateHero(told, HeroChange::BindinTroop, &MemHero::troopId, &MemHero::troopPower, &MemHero::troopTacitValue);
        if (const Entry hero = Find(told.id)) powers.push_back({.id = told.id, .power = hero->info.power});
    }
    heroPowerChanged(powers);
}

void HeroMgr::HeroAwakening(std::string_view id, MemHero hero, std::string awakeningType)
{
    const HeroDef* def = GetDef(id);
    const Entry before = Find(id);
    if (!def || !before) return LogWarning("Nobody here is the hero {}, who has awakened", id);
    UIHeroSummonedInfo info{.id = def->id,
                            .name = def->DisplayName,
                            .quality = 1,
                            .unitType = def->type,
                            .model = GetModel(*def, 1, hero.skinSlot),
                            .star = hero.star,
                            .isAwakening = true};
    info.awakeningType = awakeningType.empty() ? GetBestAwakeningType(hero.awakening->awakenings) : std::move(awakeningType);
    info.oldHero = before->info;
    UpdateHero({.info = std::move(hero)}, HeroChange::AwakeningLevelUp);
    info.newHero = Find(id)->info; // with the troop, which the server's record doesn't contain
    Happened({.kind = GAME_EVENT_TYPE_AWAKENINGHEROS, .id = info.id, .detail = info.awakeningType});
    ShowDialog("HeroAwakenedEx", std::move(info), "screen_awakening_trial");
}

// ---- events

std::vector<UIHeroStatChangedEntry> Changes(const HeroStatsState& before, const HeroStatsState& after)
{
    std::vector<UIHeroStatChangedEntry> changes;
    for (std::size_t i = 0; i < kHeroStats; ++i) {
        const auto stat = static_cast<HeroStatsEnum>(i);
        if (!StatInfo(stat).isInteger || after.Int(stat) <= before.Int(stat)) continue;
        const std::string_view name = StatName(stat);
        changes.push_back({.name = UIUtility::GetLocal("STATS/" + ToUpper(name)),
                           .oldValue = static_cast<float>(before.Int(stat)),
                           .newValue = static_cast<float>(after.Int(stat)),
                           .valueType = name.find("Pen") != name.npos ? UIValueType::Percentage : UIValueType::Number});
    }
    changes.push_back({.name = UIUtility::GetLocal("STATS/BASICDPS"),
                       .oldValue = std::trunc(DamagePerSecond(before)),
                       .newValue = std::trunc(DamagePerSecond(after))});
    return changes;
}

namespace
{

template <class Info>
Info Told(const Hero& before, const Hero& after)
{
    const HeroDef* def = HeroMgr::GetDef(after.Id());
    Info info;
    info.id = after.Id();
    info.name = def ? def->DisplayName : std::string();
    info.stats = Changes(before.stats, after.stats);
    return info;
}

UIHeroSummonedInfo Arrival(const Hero& hero)
{
    UIHeroSummonedInfo info;
    info.id = hero.info.id;
    info.quality = hero.info.colorRank;
    info.star = hero.info.star;
    info.statue = hero.info.state == HERO_STATE_STATUE;
    if (const HeroDef* def = HeroMgr::GetDef(hero.Id())) {
        info.name = def->DisplayName;
        info.unitType = def->type;
        info.model = HeroMgr::GetModel(*def, hero.info.star, hero.SkinSlot());
        info.awakeningType = GetBestAwakeningType(hero.info.awakening->awakenings);
        info.iconRarity = def->RarityIcon;
        info.locTagRarityDesc = def->LocTagRarityDesc;
    }
    return info;
}

// The first ability that this rank has opened.
std::optional<UIHeroAbilityInfo> NewSkill(const Hero& hero)
{
    for (int slot = 1; slot < static_cast<int>(hero.info.abilityLevels.size()) && slot < HERO_ABILITY_SLOT_NUMBER; ++slot)
        if (hero.info.abilityLevels[static_cast<std::size_t>(slot)] == 1 &&
            HeroMgr::GetAbilityUnlockDef(slot).color == hero.info.colorRank)
            return CreatAbilityInfo(hero, slot, true);
    return {};
}

// Shows the player a new office.
void TellOfOffice(const Hero& before, const Hero& after)
{
    const CommanderData &had = *before.info.commander, &has = *after.info.commander;
    const bool isSolo = !has.soloCmdId.empty() && had.soloCmdId.empty();
    if (!isSolo && (has.teamCmdId.empty() || !had.teamCmdId.empty())) return;
    auto info = Told<UIHeroPromotedInfo>(before, after);
    info.stats.clear(); // the office adds power but no stats
    if (after.info.power > before.info.power)
        info.stats.push_back({.name = UIUtility::GetLocal("HERO/POWER"),
                              .oldValue = static_cast<float>(before.info.power),
                              .newValue = static_cast<float>(after.info.power)});
    info.newSkill = isSolo ? CreateSoloCmdAbilityInfo(after.info) : CreateTeamCmdAbilityInfo(after.info);
    info.disablePress = info.hide = true;
    HeroMgr::heroCmdUnlocked(after, info);
    if (!info.newSkill) return;
    CenterMessage({.title = Text("COMMANDER/CMD_UNLOCK_TITLE", {Text(info.newSkill->displayName).Shown()}),
                   .content = isSolo ? "COMMANDER/CMD_TIP_1" : "COMMANDER/CMD_TIP_2",
                   .icon = info.newSkill->icon});
}

} // namespace

void HeroMgr::Announce(const Entry& before, const Entry& after, HeroChange why)
{
    switch (why) {
    case HeroChange::NewHero:
        getNewHero(*after, Arrival(*after));
        heroListChanged();
        break;
    case HeroChange::Loaded:
    case HeroChange::Removed:
        heroListChanged();
        break;
    case HeroChange::LevelUp: {
        auto info = Told<UIHeroLevelUpInfo>(*before, *after);
        info.levelOld = before->info.level;
        info.levelNew = after->info.level;
        heroLevelUp(*after, info);
        break;
    }
    case HeroChange::ImproveRarity: {
        auto info = Told<UIHeroEvolvedInfo>(*before, *after);
        info.starOld = before->info.star;
        info.starNew = after->info.star;
        info.powerOld = before->info.power;
        info.powerNew = after->info.power;
        heroEvolved(*after, info);
        break;
    }
    case HeroChange::ImproveQuality: {
        auto info = Told<UIHeroPromotedInfo>(*before, *after);
        info.colorRankOld = before->info.colorRank;
        info.colorRankNew = after->info.colorRank;
        info.newSkill = NewSkill(*after);
        heroPromoted(*after, info);
        break;
    }
    case HeroChange::UnlockCmdAbility:
        TellOfOffice(*before, *after);
        break;
    case HeroChange::UseEquip:
        Happened({.kind = GAME_EVENT_TYPE_EQUIPHEROITEM});
        heroEquip(*after, after->info.ingredients.back());
        break;
    case HeroChange::AbilityLeveling:
        heroAbilityLevelUp();
        Happened({.kind = GAME_EVENT_TYPE_HEROSKILL});
        break;
    default:
        break;
    }
    if (after && after->IsReady() && !(before && before->IsReady())) onUnlockedHeroAdd(*after);
}

} // namespace kelmor
