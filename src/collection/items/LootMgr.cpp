#include "collection/items/LootMgr.h"

#include "collection/items/ItemDef.h"
#include "collection/runes/RuneMgr.h"
#include "collection/towers/TowerMgr.h"
#include "collection/units/ProgressTables.h"
#include "config/SheetTable.h"
#include "engine/Find.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

namespace
{
SheetTable<LootRow> s_loot{"LootInfo", &DescribeLoot, {.repeated = Repeated::Collect}};
constexpr std::int64_t kCertain = 10'000;

// Calculated once for each loot table.
struct Table
{
    std::vector<const LootRow*> drops; // including those of nested tables
    std::int64_t weight = 0;
    TextMap<std::int64_t> chances;
};
struct Tables
{
    TextMap<Table> known;
    const Table& Find(std::string_view name)
    {
        if (const auto found = known.find(name); found != known.end()) return found->second;
        Table table;
        std::vector<std::string_view> open;
        AddDrops(name, table.drops, open);
        std::vector<std::string_view> counted{name};
        table.weight = WeightOf(name, counted);
        AddChances(name, kCertain, table.chances, open);
        return known.emplace(name, std::move(table)).first->second;
    }

private:
    static void AddDrops(std::string_view name, std::vector<const LootRow*>& drops, std::vector<std::string_view>& open)
    {
        if (Contains(open, name)) return;
        open.push_back(name);
        for (const LootRow* row : s_loot.FindAll(name))
            if (s_loot.Find(row->name))
                AddDrops(row->name, drops, open);
            else
                drops.push_back(row);
        open.pop_back();
    }

    // The sum of all weights, including those of nested tables. Each nested table counts once.
    static std::int64_t WeightOf(std::string_view name, std::vector<std::string_view>& counted)
    {
        std::int64_t weight = 0;
        for (const LootRow* row : s_loot.FindAll(name)) {
            if (!s_loot.Find(row->name)) {
                weight += row->weight;
            } else if (!Contains(counted, row->name)) {
                counted.push_back(row->name);
                weight += WeightOf(row->name, counted);
            }
        }
        return weight;
    }

    // `share` is the chance of the table itself. A nested table has the weight of all its rows, as when the server draws.
    static void AddChances(std::string_view name, std::int64_t share, TextMap<std::int64_t>& chances,
                           std::vector<std::string_view>& open)
    {
        open.push_back(name);
        const std::vector<const LootRow*> rows = s_loot.FindAll(name);
        const auto weightOf = [&open](const LootRow* row) -> std::int64_t {
            if (!s_loot.Find(row->name)) return row->weight;
            std::vector<std::string_view> counted = open;
            if (Contains(counted, row->name)) return 0; // it would contain itself
            counted.push_back(row->name);
            return WeightOf(row->name, counted);
        };
        std::int64_t weight = 0;
        for (const LootRow* row : rows) weight += weightOf(row);
        if (weight < 1 && !rows.empty()) LogError("Total weight error when GetLootDropRatio!");
        for (const LootRow* row : rows) {
            const std::int64_t chance = weight > 0 ? share * weightOf(row) / weight : 0;
            if (!s_loot.Find(row->name))
                chances[row->name] += chance;
            else if (chance > 0)
                AddChances(row->name, chance, chances, open);
        }
        open.pop_back();
    }
};
Session<Tables> s_tables;
} // namespace

std::vector<const LootRow*> LootMgr::GetPossibleLootItems(std::string_view table) { return s_tables->Find(table).drops; }

std::vector<const LootRow*> LootMgr::GetPossibleLootItemsWithoutNest(std::string_view table)
{
    std::vector<const LootRow*> drops;
    for (const LootRow* row : s_tables->Find(table).drops)
        if (!Contains(drops, row->name, &LootRow::name)) drops.push_back(row);
    return drops;
}

std::vector<const LootRow*> LootMgr::RowsOf(std::string_view table) { return s_loot.FindAll(table); }

int LootMgr::GetLootTotalWeight(std::string_view table) { return static_cast<int>(s_tables->Find(table).weight); }

int LootMgr::GetLootDropRatio(std::string_view table, std::string_view drop)
{
    if (!s_loot.Find(table)) return 0;
    const auto& chances = s_tables->Find(table).chances;
    const auto chance = chances.find(drop);
    return chance == chances.end() ? 0 : static_cast<int>(chance->second);
}

// For a random tower or rune, returns all possible ones.
static std::vector<Thing> ThingsFrom(const LootRow& row)
{
    if (const auto kind = GlobalConfig::ParseContainEnum<GameThing>(row.name); kind != GameNone)
        return {ThingOf(kind, row.countMax)};
    std::vector<Thing> things;
    if (ItemMgr::GetInfo(row.name)) {
        things.push_back(ThingOf(GameItem, row.countMax, row.name));
    } else if (const ResTowerGen* gen = GetTowerGen(row.name)) {
        for (const std::string& tower : gen->towers)
            things.push_back(
                ThingOf({.thing = GameTower, .count = row.countMin, .key = tower, .note = std::to_string(gen->star)}));
    } else if (const RuneGenTemplate* rune = RuneMgr::GetRuneGenTemplate(row.name)) {
        for (const std::string& set : rune->sets) {
            Thing& thing = things.emplace_back(ThingOf(GameRune, row.countMax, row.name));
            thing.name = RuneMgr::GetSetDef(set).name;
            thing.icon = RuneMgr::GetSetDef(set).iconStr;
        }
    } else if (const auto thing = GameThingGen(row.countMax, row.name)) {
        things.push_back(ThingOf(*thing));
    }
    return things;
}

std::vector<Thing> LootMgr::GetCombatRewardsFromLoots(std::string_view table, bool withoutCounts)
{
    std::vector<Thing> things;
    for (const LootRow* row : GetPossibleLootItemsWithoutNest(table))
        for (Thing& thing : ThingsFrom(*row)) {
            thing.dropRate = GetLootDropRatio(table, row->name);
            if (withoutCounts) thing.count = 0;
            things.push_back(std::move(thing));
        }
    return things;
}

void LootMgr::AddPossible(std::vector<Thing>& loots, std::string_view table)
{
    for (Thing& thing : GetCombatRewardsFromLoots(table, true)) {
        auto* known = FindIn(loots, thing.Key(), &Thing::Key);
        if (!known)
            loots.push_back(std::move(thing));
        else
            known->dropRate += thing.dropRate;
    }
}

} // namespace kelmor
