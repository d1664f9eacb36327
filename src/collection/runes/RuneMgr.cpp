#include "collection/runes/RuneMgr.h"

#include "collection/heroes/HeroStats.h"
#include "config/SheetTable.h"

namespace kelmor
{

namespace
{
SheetTable<RuneStatsDef> s_stats{"RuneStatsDef", &DescribeRuneStat};
SheetTable<RuneSetDef> s_sets{"RuneSetDef", &DescribeRuneSet, {.repeated = Repeated::Refuse}};
SheetTable<RuneHeroPower> s_weights{"HeroRunePower", &DescribeRuneHeroPower};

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

float RuneMgr::GetHeroWeight(std::string_view statId, std::string_view specialization)
{
    const RuneHeroPower* row = s_weights.Find(statId);
    return row ? row->Of(specialization) : 1;
}

} // namespace kelmor
