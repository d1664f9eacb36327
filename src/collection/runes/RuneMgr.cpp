#include "collection/runes/RuneMgr.h"

#include "collection/heroes/HeroStats.h"
#include "config/SheetTable.h"
#include "engine/Find.h"

namespace kelmor
{

namespace
{
constexpr SheetRules kStars{.from = 1, .to = RUNE_MAX_STAR}, kRanks{.from = 1, .to = RUNE_MAX_COLORRANK};
SheetTable<RuneStatsDef> s_stats{"RuneStatsDef", &DescribeRuneStat, kStars};
SheetTable<RuneSetDef> s_sets{"RuneSetDef", &DescribeRuneSet, {.repeated = Repeated::Refuse}};
SheetTable<RuneHeroPower> s_weights{"HeroRunePower", &DescribeRuneHeroPower};
SheetTable<RuneStarCap> s_caps{"RuneStarCap", &DescribeRuneStarCap, kStars};
SheetTable<RuneBonusAttach> s_attaches{"RuneBonusAttach", &DescribeRuneBonusAttach, {.from = 1, .to = RUNE_MAX_ATTACH}};
SheetTable<RuneRankPrice> s_upgrades{"RuneUpgradeCost", &DescribeRuneUpgradeCost, kRanks};
SheetTable<RuneRankPrice> s_sales{"RuneSellStarBase", &DescribeRuneSellValue, kRanks};
SheetTable<RuneRemoveCost> s_removals{"RuneRemoveCost", &DescribeRuneRemoveCost, kStars};
SheetTable<RuneLoc> s_looks{"RuneLoc", &DescribeRuneLoc, kRanks};
SheetTable<RuneGenTemplate> s_templates{"RuneGen", &DescribeRuneGen};
SheetTable<ResRuneStatRoll> s_rolls{"RuneStatRoll", &DescribeRuneStatRoll, {.tab = "StatRoll", .repeated = Repeated::Collect}};

template <class Row>
const Row& Empty()
{
    static const Row none{};
    return none;
}
} // namespace

const RuneStatsDef& RuneMgr::GetStatsDef(int star, std::string_view id)
{
    if (const RuneStatsDef* row = s_stats.Find(star, id)) return *row;
    LogError("load not exist rune stat def:{}", id);
    return Empty<RuneStatsDef>();
}

const RuneStatsDef& RuneMgr::GetStatsDef(int star, int serial, bool isPercent)
{
    const auto stat = GetFlagSerial(serial);
    const std::string id = (stat ? std::string(StatName(*stat)) : std::to_string(serial)) + (isPercent ? "_%" : "");
    if (const RuneStatsDef* row = s_stats.Find(star, id)) return *row;
    LogWarning("load not exist rune stat def:{}", id);
    return Empty<RuneStatsDef>();
}

const RuneSetDef& RuneMgr::GetSetDef(std::string_view set)
{
    const auto row = std::ranges::find(s_sets.Rows(), set, &RuneSetDef::set);
    if (row != s_sets.end()) return *row;
    LogError("load not exist rune SET def:{}", set);
    return Empty<RuneSetDef>();
}

const RuneSetDef& RuneMgr::GetSetDef(int serial)
{
    if (const RuneSetDef* row = s_sets.Find(serial)) return *row;
    LogError("load not exist rune SET def: serial = {}", serial);
    return Empty<RuneSetDef>();
}

const std::vector<RuneSetDef>& RuneMgr::AllRuneSets() { return s_sets.Rows(); }

std::vector<std::pair<int, int>> RuneMgr::CountSets(std::span<const proto::Rune> runes)
{
    std::vector<std::pair<int, int>> sets;
    for (const proto::Rune& rune : runes) {
        auto* known = FindIn(sets, rune.setSerial, &std::pair<int, int>::first);
        ++(known ? *known : sets.emplace_back(rune.setSerial, 0)).second;
    }
    return sets;
}

const RuneGenTemplate* RuneMgr::GetRuneGenTemplate(std::string_view id) { return s_templates.Find(id); }
std::vector<const ResRuneStatRoll*> RuneMgr::GetStatRolls(std::string_view stat) { return s_rolls.FindAll(stat); }

int RuneMgr::GetRuneMaxColorRank(int star)
{
    const RuneStarCap* row = s_caps.Find(star);
    return row ? std::min(row->rankCap, RUNE_MAX_COLORRANK) : 1;
}
int RuneMgr::GetRuneUpgradeCostTo(int colorRank, int star)
{
    const RuneRankPrice* row = s_upgrades.Find(colorRank);
    return row ? row->Of(star) : 0;
}
int RuneMgr::GetSellPrice(int star, int colorRank)
{
    const RuneRankPrice* row = s_sales.Find(colorRank);
    return row ? row->Of(star) : 0;
}
int RuneMgr::GetRemoveCost(int star)
{
    const RuneRemoveCost* row = s_removals.Find(star);
    return row ? row->cost : 0;
}
int RuneMgr::GetColorRankFromAttach(int attach)
{
    const RuneBonusAttach* row = s_attaches.Find(attach);
    return row ? row->colorRank : 1;
}
const RuneLoc* RuneMgr::GetLoc(int colorRank) { return s_looks.Find(colorRank); }
const RuneLoc& RuneMgr::GetBindLoc()
{
    static const RuneLoc look{.colorRank = RUNE_MAX_COLORRANK, .frameRank = 7, .textColor = "FF8800FF"};
    return look;
}

float RuneMgr::GetHeroWeight(std::string_view statId, std::string_view specialization)
{
    const RuneHeroPower* row = s_weights.Find(statId);
    return row ? row->Of(specialization) : 1;
}

} // namespace kelmor
