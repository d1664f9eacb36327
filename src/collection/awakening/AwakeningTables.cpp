#include "collection/awakening/AwakeningTables.h"

#include "collection/heroes/HeroTables.h"
#include "config/SheetTable.h"
#include "engine/Find.h"

namespace kelmor
{

namespace
{
SheetTable<ResAwakening> s_awakenings{"Awakening", &DescribeAwakening};
SheetTable<ResAwakeningInfo> s_types{
    "AwakeningInfo", &DescribeAwakeningInfo, {.tab = "AwakeningInfo", .repeated = Repeated::First}};
SheetTable<ResAwakeningTrial> s_trials{
    "AwakeningTrial", &DescribeAwakeningTrial, {.tab = "AwakeningTrial", .repeated = Repeated::Refuse}};

template <class Row, class Test>
const Row* First(const std::vector<Row>& rows, const Test& test)
{
    return FindIn(rows, test);
}
} // namespace

const std::vector<ResAwakening>& AwakeningRes() { return s_awakenings.Rows(); }

const ResAwakening* FindAwakening(std::string ResAwakening::* by, std::string_view value)
{
    return First(AwakeningRes(), [&](const ResAwakening& row) { return row.*by == value; });
}

const ResAwakening* GetAwakeningRes(std::string_view heroId, std::string_view type)
{
    return First(AwakeningRes(), [&](const ResAwakening& row) { return row.heroId == heroId && row.awakeningType == type; });
}

std::vector<const ResAwakening*> AwakeningsOf(std::string_view heroId)
{
    std::vector<const ResAwakening*> rows;
    for (const ResAwakening& row : AwakeningRes())
        if (row.heroId == heroId) rows.push_back(&row);
    return rows;
}

std::string GetAwakeningAbilityFromType(std::string_view type, std::string_view heroId)
{
    const std::string_view id = HeroTables::GetDefIdFromHeroId(heroId);
    const ResAwakening* row = First(AwakeningRes(), [&](const ResAwakening& one) {
        return one.awakeningType == type && (one.heroId == id || one.awakenBoss == id);
    });
    return row ? row->ability : std::string();
}

const std::vector<ResAwakeningInfo>& AwakeningInfoList() { return s_types.Rows(); }
const ResAwakeningInfo* GetAwakeningInfo(std::string_view type) { return s_types.Find(type); }
int GetAwakeningPower(std::string_view type) { return type.empty() ? 0 : s_types.Get(type).power; }

std::string GetAwakeningByRank(int colorRank)
{
    const ResAwakeningInfo* row =
        First(AwakeningInfoList(), [&](const ResAwakeningInfo& one) { return one.rank == colorRank; });
    return row ? row->awakeningType : std::string();
}

int GetAwakeningPriority(std::string_view type)
{
    const ResAwakeningInfo* row = GetAwakeningInfo(type);
    return row ? row->priority : -1;
}

std::string GetBestAwakeningType(const std::vector<std::string>& types)
{
    const auto best = std::ranges::max_element(types, {}, &GetAwakeningPriority);
    return best == types.end() || GetAwakeningPriority(*best) < 0 ? std::string() : *best;
}

std::string SelectedAwakening(const proto::MemHero& hero)
{
    const auto& all = hero.awakening->awakenings;
    if (all.empty()) return {};
    return hero.awakening->selected.Has() ? std::string(hero.awakening->selected) : all.front();
}

const ResAwakeningTrial* GetAwakeningTrialRes(std::string_view campaignId) { return s_trials.Find(campaignId); }

} // namespace kelmor
