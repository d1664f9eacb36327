#include "collection/heroes/HeroStats.h"

#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroPower.h"
#include "collection/heroes/HeroTables.h"
#include "collection/runes/RuneMgr.h"
#include "collection/runes/RunePower.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Commanders.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "engine/Find.h"

#include <cmath>
#include <map>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kRuneLimit{"RuneStatesAffectColorLimit", 0};
const Setting<float> kAutoChessBase{"AutoChessBaseParam", 1.414f};
const Setting<std::string> kMainAttributes{"RuneMainAttribute", "4,5,6,7,8,9,10,12,13,14,15,17,19"};

constexpr std::array<std::string_view, kHeroStats> kNames{"HealthGrowth",
                                                          "PhysicalPowerGrowth",
                                                          "MagicalPowerGrowth",
                                                          "PhysicalDefGrowth",
                                                          "MagicalDefGrowth",
                                                          "MagicalPenGrowth",
                                                          "PhysicalPenGrowth",
                                                          "LifeStealGrowth",
                                                          "Health",
                                                          "PhysicalDef",
                                                          "PhysicalPower",
                                                          "PhysicalPen",
                                                          "MagicalDef",
                                                          "MagicalPower",
                                                          "MagicalPen",
                                                          "AttackRange",
                                                          "EnergyGenerationRate",
                                                          "Speed",
                                                          "CriticalChance",
                                                          "CriticalBonus",
                                                          "BasicAttackDamage",
                                                          "BasicAttackDamageGrowth",
                                                          "BasicAttackCycleTime",
                                                          "LifeSteal",
                                                          "CooldownReduction",
                                                          "Resilience",
                                                          "ResilienceGrowth"};

HeroStatsEnum Stat(std::size_t place) { return static_cast<HeroStatsEnum>(place); }
std::size_t Place(HeroStatsEnum stat) { return static_cast<std::size_t>(stat); }

// ---- the catalogue

struct StatRow
{
    std::string name, type = "Float", growth, autoChessGrowth, inHeros, inColorDef, inCommanderDef, percentage;
    int serial = 0;
    float scale = 1;
};
void DescribeStat(Columns<StatRow>& column)
{
    column("Stats Name", &StatRow::name).Key();
    column("Type", &StatRow::type);
    column("Growth Name", &StatRow::growth);
    column("AutoChess Growth Name", &StatRow::autoChessGrowth);
    column("In Heros", &StatRow::inHeros);
    column("In ColorDef", &StatRow::inColorDef);
    column("In CommanderDef", &StatRow::inCommanderDef);
    column("Serial Number", &StatRow::serial);
    column("Force UI Percentage", &StatRow::percentage);
    column("Percentage Scale", &StatRow::scale);
}
SheetTable<StatRow> s_statRows{"HeroStatsInfo", &DescribeStat};

std::optional<HeroStatsEnum> Named(std::string_view name)
{
    const auto place = std::ranges::find(kNames, name);
    if (place == kNames.end()) return {};
    return Stat(static_cast<std::size_t>(place - kNames.begin()));
}

struct Catalogue
{
    std::array<HeroStatInfo, kHeroStats> stats;
    std::map<int, HeroStatsEnum> bySerial; // the last row counts

    Catalogue()
    {
        for (const StatRow& row : s_statRows) {
            const auto stat = Named(row.name);
            if (!stat || (!row.growth.empty() && !Named(row.growth))) {
                LogError("hero stats info load error :{}", row.name);
                continue;
            }
            stats[Place(*stat)] = {.name = row.name,
                                   .isInteger = row.type == "Integer",
                                   .growth = row.growth.empty() ? std::optional<HeroStatsEnum>() : Named(row.growth),
                                   .growsInAutoChess = !row.autoChessGrowth.empty(),
                                   .inHeros = SaysYes(row.inHeros),
                                   .inColorDef = SaysYes(row.inColorDef),
                                   .inCommanderDef = SaysYes(row.inCommanderDef),
                                   .serial = row.serial,
                                   .uiForcePercentage = SaysYes(row.percentage),
                                   .uiForceScale = row.scale};
            bySerial[row.serial] = *stat;
        }
    }
};
Session<Catalogue> s;

// ---- sheets with a column for each stat

struct StatsRow
{
    std::string id;
    HeroStatsState stats;
};

template <class Row>
void ReadStats(Columns<Row>& column, HeroStatsState Row::* to, bool HeroStatInfo::* isIn)
{
    HeroStatsState& stats = (*column).*to;
    for (std::size_t i = 0; i < kHeroStats; ++i) {
        const HeroStatInfo& info = s->stats[i];
        if (!(info.*isIn)) continue;
        if (info.isInteger)
            stats.Set(Stat(i), column.template Get<int>(info.name));
        else
            stats.Set(Stat(i), column.template Get<float>(info.name));
    }
}

SheetTable<StatsRow> s_heroes{"HeroStatsDef", [](Columns<StatsRow>& column) {
                                  column("Identifier", &StatsRow::id).Key();
                                  ReadStats(column, &StatsRow::stats, &HeroStatInfo::inHeros);
                              }};
SheetTable<StatsRow> s_commanders{"HeroCommanderStats",
                                  [](Columns<StatsRow>& column) {
                                      column("Index", &StatsRow::id).Key();
                                      ReadStats(column, &StatsRow::stats, &HeroStatInfo::inCommanderDef);
                                  },
                                  {.repeated = Repeated::First}};
SheetTable<HeroColorRank> s_ranks{"HeroColorDef", [](Columns<HeroColorRank>& column) {
                                      DescribeColorNeeds(column);
                                      ReadStats(column, &HeroColorRank::bonus, &HeroStatInfo::inColorDef);
                                  }};

// The sum of the bonuses of ranks 1 to n, for each group of heroes with the same ranks.
struct RankSums
{
    struct Sums
    {
        std::array<HeroStatsState, COLOR_RANK_MAX> sum;
        std::array<bool, COLOR_RANK_MAX> exists{};
    };
    TextMap<Sums> byIndex;

    RankSums()
    {
        for (const HeroColorRank& row : s_ranks) {
            Sums& sums = byIndex[row.index];
            const auto rank = static_cast<std::size_t>(row.colorRank);
            sums.exists[rank] = true;
            if (rank > 0) sums.sum[rank] = row.bonus;
        }
        for (auto& [index, sums] : byIndex)
            for (std::size_t rank = 1; rank < COLOR_RANK_MAX; ++rank) sums.sum[rank] = sums.sum[rank - 1] + sums.sum[rank];
    }
    const HeroStatsState* Find(std::string_view index, int rank) const
    {
        const auto sums = byIndex.find(index);
        const bool exists =
            sums != byIndex.end() && rank >= 0 && rank < COLOR_RANK_MAX && sums->second.exists[static_cast<std::size_t>(rank)];
        return exists ? &sums->second.sum[static_cast<std::size_t>(rank)] : nullptr;
    }
};
Session<RankSums> s_rankSums;

} // namespace

const HeroStatInfo& StatInfo(HeroStatsEnum stat) { return s->stats[Place(stat)]; }
std::string_view StatName(HeroStatsEnum stat) { return kNames[Place(stat)]; }

std::optional<HeroStatsEnum> GetFlag(std::string_view name)
{
    const auto stat = Named(name);
    return stat && !StatInfo(*stat).name.empty() ? stat : std::nullopt;
}

std::optional<HeroStatsEnum> GetFlagSerial(int serial)
{
    const auto stat = s->bySerial.find(serial);
    return stat == s->bySerial.end() ? std::nullopt : std::optional(stat->second);
}

std::vector<std::string> GetAttributeValues()
{
    std::vector<std::string> names;
    for (const std::string& piece : Split(kMainAttributes.Get(), ',')) {
        const auto serial = Parse<int>(piece);
        if (!serial) LogError("failde to get attribute serial index");
        const auto stat = serial.value_or(0) != 0 ? GetFlagSerial(*serial) : std::nullopt;
        if (stat && !Contains(names, StatName(*stat))) names.emplace_back(StatName(*stat));
    }
    if (names.empty()) LogError("can not get attributeSerial, something wrong here");
    return names;
}

void LoadHeroStats()
{
    s_statRows.Load();
    *s = Catalogue();
    s_heroes.Load();
    s_ranks.Load();
    *s_rankSums = RankSums();
    s_commanders.Load();
}

const HeroColorRank* FindColorRank(std::string_view index, int rank) { return s_ranks.Find(index, rank); }

// ---- sets

float GetForceFloat(const HeroStatsState& stats, HeroStatsEnum stat)
{
    return StatInfo(stat).isInteger ? static_cast<float>(stats.Int(stat)) : stats.Float(stat);
}

float DamagePerSecond(const HeroStatsState& stats)
{
    const float cycle = stats.Float(HeroStatsEnum::BasicAttackCycleTime);
    return cycle > 0 ? stats.Float(HeroStatsEnum::BasicAttackDamage) / cycle : 0;
}

HeroStatsState operator+(HeroStatsState stats, const HeroStatsState& more)
{
    for (std::size_t i = 0; i < kHeroStats; ++i) {
        stats.stats[i].valueInt += more.stats[i].valueInt;
        stats.stats[i].valueFloat += more.stats[i].valueFloat;
    }
    return stats;
}

HeroStatsState Minus(HeroStatsState stats, const HeroStatsState& less)
{
    for (std::size_t i = 0; i < kHeroStats; ++i) {
        stats.stats[i].valueInt = std::max(stats.stats[i].valueInt - less.stats[i].valueInt, 0);
        stats.stats[i].valueFloat = std::max(stats.stats[i].valueFloat - less.stats[i].valueFloat, 0.0f);
    }
    return stats;
}

HeroStatsState GetStatsDef(std::string_view statId)
{
    if (const StatsRow* row = s_heroes.Find(statId)) return row->stats;
    LogError("HeroMgr - Could not find Stats Def Info for: {}", statId);
    return {};
}

// ---- stats

namespace
{

int Up(float value) { return static_cast<int>(std::ceil(value)); }

void Grow(HeroStatsState& stats, const HeroStatsState& base, const HeroStatsState* commander, float levels)
{
    for (std::size_t i = 0; i < kHeroStats; ++i) {
        const HeroStatInfo& info = s->stats[i];
        if (!info.growth) continue;
        const HeroStatsEnum stat = Stat(i);
        const float growth = levels * base.Float(*info.growth);
        if (info.isInteger)
            stats.Set(stat, Up(growth + static_cast<float>(base.Int(stat)) +
                               (commander ? static_cast<float>(commander->Int(stat)) : 0.0f)));
        else
            stats.Set(stat, (commander ? commander->Float(stat) : 0.0f) + (growth + base.Float(stat)));
    }
}

void GrowInAutoChess(HeroStatsState& stats, int star)
{
    const double factor = std::pow(static_cast<double>(kAutoChessBase), star - 1);
    for (std::size_t i = 0; i < kHeroStats; ++i) {
        if (!s->stats[i].growsInAutoChess) continue;
        if (s->stats[i].isInteger)
            stats.Set(Stat(i), static_cast<int>(factor * stats.Int(Stat(i))));
        else
            stats.Set(Stat(i), stats.Float(Stat(i)) * static_cast<float>(factor));
    }
}

// Percentages wait until all flat numbers are in. They are few, and keep their order.
class RuneSum
{
public:
    explicit RuneSum(HeroStatsState& stats) : m_stats(stats), m_before(stats) {}

    void Add(const RuneStatsDef& def, float value)
    {
        const auto stat = GetFlag(def.keyName);
        if (!stat) return;
        if (def.isPercent) return AddPercent(*stat, value);
        if (StatInfo(*stat).isInteger)
            m_stats.Set(*stat, Up(static_cast<float>(m_stats.Int(*stat)) + value));
        else
            m_stats.Set(*stat, m_stats.Float(*stat) + value);
    }

    void Finish()
    {
        for (const auto& [stat, percent] : m_percents) {
            const float share = percent / 100;
            if (stat == HeroStatsEnum::BasicAttackCycleTime)
                m_stats.Set(stat, m_stats.Float(stat) + m_stats.Float(stat) * share);
            else if (StatInfo(stat).isInteger)
                m_stats.Set(stat, Up(share * static_cast<float>(m_before.Int(stat)) + static_cast<float>(m_stats.Int(stat))));
            else
                m_stats.Set(stat, m_stats.Float(stat) + share * m_before.Float(stat));
        }
    }

private:
    void AddPercent(HeroStatsEnum stat, float value)
    {
        auto* known = FindIn(m_percents, stat, &std::pair<HeroStatsEnum, float>::first);
        if (!known) {
            m_percents.emplace_back(stat, value);
        } else if (stat == HeroStatsEnum::BasicAttackCycleTime) { // adds the attack speeds, not the times
            const float speed = 1 / (1 + value / 100) + 1 / (1 + known->second / 100) - 1;
            known->second = (1 / speed - 1) * 100;
        } else {
            known->second += value;
        }
    }

    HeroStatsState& m_stats;
    const HeroStatsState m_before;
    std::vector<std::pair<HeroStatsEnum, float>> m_percents;
};

int Times(int count, const RuneSetDef& set) { return set.bonusRequire > 0 ? count / set.bonusRequire : 0; }

void AddRunes(HeroStatsState& stats, std::span<const Rune> runes)
{
    RuneSum sum(stats);
    for (const Rune& rune : runes)
        for (const RuneAttr& attribute : rune.attrs) {
            if (attribute.index > rune.attach) continue;
            const RuneStatsDef& def = RuneMgr::GetStatsDef(rune.star, attribute.attrSerial, attribute.isPercent);
            sum.Add(def, def.step * static_cast<float>(attribute.qty));
        }
    for (const auto& [serial, count] : RuneMgr::CountSets(runes)) {
        const RuneSetDef& set = RuneMgr::GetSetDef(serial);
        if (const int times = Times(count, set); times >= 1 && !set.isAbility)
            sum.Add(RuneMgr::GetStatsDef(1, set.setBonus), set.bonus * static_cast<float>(times));
    }
    sum.Finish();
}

} // namespace

HeroStatsState GetHeroStats(std::string_view id, int level, int color, int star, std::span<const Rune> runes,
                            std::string_view scCmdId)
{
    HeroStatsState stats;
    const auto fail = [&](const auto&... why) {
        LogError("{}{}", why...);
        return stats;
    };
    const HeroDef* def = HeroTables::GetDef(id);
    if (!def) return fail("hero def read error : not found ", id);
    const HeroStarInfo* stars = HeroTables::GetStar(star);
    if (!stars) return fail("star out of range.", star);
    const StatsRow* base = s_heroes.Find(def->heroStatID);
    if (!base) return fail("hero def does not exist for: ", def->heroStatID);
    stats = base->stats;

    if (HeroTables::IsAutoChessHero(*def)) {
        GrowInAutoChess(stats, star);
    } else {
        const StatsRow* commander =
            scCmdId.empty() ? nullptr : s_commanders.Find(fmt::format("{}_{}_Promotion", def->id, scCmdId));
        Grow(stats, base->stats, commander ? &commander->stats : nullptr, stars->growthModifier * static_cast<float>(level));
    }

    // Rune percentages are based on ranks up to the limit. The bonuses of higher ranks are added afterwards.
    const int limited = std::min<int>(color, kRuneLimit);
    const std::string& ranks = def->heroColorPromotionID;
    const HeroStatsState* below = s_rankSums->Find(ranks, limited);
    if (!below) return fail("color rank not exist ", fmt::format("{} in {}", ranks, limited));
    stats = stats + *below;
    if (!runes.empty()) AddRunes(stats, runes);
    if (limited < color) {
        const HeroStatsState* all = s_rankSums->Find(ranks, color);
        if (!all) return fail("hero colorRank rank read error : lack ", fmt::format("{} in rank {}", ranks, color));
        stats = stats + Minus(*all, *below);
    }
    return stats;
}

HeroStatsState GetHeroStats(const MemHero& hero)
{
    return GetHeroStats(hero.id, hero.level, hero.colorRank, hero.star, hero.runes, hero.commander->soloCmdId);
}

HeroStatsState GetHeroStatsNoBonus(const MemHero& hero)
{
    return GetHeroStats(hero.id, hero.level, std::min<int>(hero.colorRank, kRuneLimit), hero.star, {},
                        hero.commander->soloCmdId);
}

std::vector<std::pair<int, int>> GetHeroRuneAbilityInfo(const MemHero& hero)
{
    std::vector<std::pair<int, int>> complete;
    for (const auto& [serial, count] : RuneMgr::CountSets(hero.runes)) {
        const RuneSetDef& set = RuneMgr::GetSetDef(serial);
        if (const int times = Times(count, set); times > 0 && set.isAbility) complete.emplace_back(serial, times);
    }
    return complete;
}

// ---- power

namespace
{

float RuneFactorOf(std::string_view heroId, std::span<const Rune> runes)
{
    return RuneFactor(
        runes,
        [](const Rune& rune, const RuneAttr& attribute) -> const std::string& {
            return RuneMgr::GetStatsDef(rune.star, attribute.attrSerial, attribute.isPercent).id;
        },
        [](int serial) -> const RuneSetDef& { return RuneMgr::GetSetDef(serial); },
        [&](std::string_view id) { return heroId.empty() ? 1.0f : static_cast<float>(HeroTables::GetScale(heroId, id)); });
}

constexpr float kTroopShare = 0.2f; // of a hero's power that the strongest troop adds
float EvaluateTroopPower(int troopPower)
{
    const int strongest = TroopPowerCalc(50, 5);
    return strongest > 0 ? static_cast<float>(troopPower) * kTroopShare / static_cast<float>(strongest) : 0;
}

} // namespace

int EvaluateHeroPower(const PowerOf& hero)
{
    const auto more = static_cast<float>(GetAwakeningPower(hero.awakeningType)) + static_cast<float>(hero.more);
    float power = PlainHeroPower(hero.level, hero.star, hero.colorRank, hero.abilitys, more);
    if (const HeroDef* def = hero.heroId.empty() ? nullptr : HeroTables::GetDef(hero.heroId))
        power *= 1 + std::max(0.0f, static_cast<float>(def->defaultStarRating - 2) * 0.06f);
    if (!hero.runes.empty()) power *= RuneFactorOf(hero.heroId, hero.runes);
    return static_cast<int>(std::nearbyint(power));
}

int EvaluateHeroPower(const MemHero& hero, bool setAwkaneingTypeByColorRank)
{
    std::string awakening;
    if (hero.awakening.Has())
        awakening = GetBestAwakeningType(hero.awakening->awakenings);
    else if (setAwkaneingTypeByColorRank)
        awakening = GetAwakeningByRank(hero.colorRank);
    const std::span<const std::int32_t> levels(hero.abilityLevels);
    const auto own = levels.subspan(std::min<std::size_t>(levels.size(), 1));
    const int more = MgrResSoloCommander.GetPowerById(hero.commander->soloCmdId) +
                     MgrResHeroEgg::GetPowerById(hero.egg->selectId, GetEggLevel(hero.egg->selectId, hero.egg->infos));
    const int power = EvaluateHeroPower({.level = hero.level,
                                         .star = hero.star,
                                         .colorRank = hero.colorRank,
                                         .runes = hero.runes,
                                         .abilitys = own.first(std::min<std::size_t>(own.size(), 4)),
                                         .awakeningType = awakening,
                                         .heroId = hero.id,
                                         .more = more});
    return power + static_cast<int>(EvaluateTroopPower(hero.troopPower) * static_cast<float>(power));
}

int EvaluateHeroPower(const HeroInfo& hero)
{
    return EvaluateHeroPower(
        {.level = hero.level,
         .star = hero.star,
         .colorRank = hero.colorRank,
         .awakeningType = hero.awakening.Has() ? GetBestAwakeningType(hero.awakening->awakenings) : std::string(),
         .heroId = hero.id});
}

} // namespace kelmor
