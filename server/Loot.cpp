#include "server/Loot.h"

#include "collection/items/LootRows.h"
#include "server/Sheet.h"
#include "server/features/Runes.h"

#include <algorithm>
#include <numeric>

namespace kelmor::practice
{

namespace
{

const ServerSheet<LootRow> loots{"LootInfo", &DescribeLoot, {.repeated = Repeated::Collect}};

constexpr int kDeepest = 8; // levels of tables in tables

int Weight(std::string_view table, int depth = 0)
{
    int weight = 0;
    for (const LootRow* row : loots.FindAll(table)) {
        const int inner = depth < kDeepest ? Weight(row->name, depth + 1) : 0;
        weight += inner > 0 ? inner : std::max(row->weight, 0);
    }
    return weight;
}

} // namespace

// splitmix64. The game's generator may only be used by the game's thread.
std::uint64_t Loot::Chance(std::uint64_t below)
{
    std::uint64_t mixed = m_seed += 0x9E3779B97F4A7C15;
    mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9;
    mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
    return (mixed ^ mixed >> 31) % below;
}

void Loot::Roll(std::string_view table, int times)
{
    for (; times > 0; --times) Draw(table, {});
}

void Loot::Offer(std::string_view table, int choices)
{
    const auto isLikeAnother = [this] {
        const proto::GameThingInfo& last = things.back();
        return std::ranges::any_of(things.begin(), things.end() - 1, [&](const proto::GameThingInfo& one) {
            return one.thing == last.thing && one.thing != proto::GameRune && one.key.Get() == last.key.Get();
        });
    };
    constexpr int kTries = 8; // for each thing, because a small table may have too few different ones
    for (int left = choices * kTries; left > 0 && static_cast<int>(things.size()) < choices; --left) {
        Draw(table, {});
        if (!things.empty() && isLikeAnother()) things.pop_back();
    }
}

int Loot::Draw(std::string_view table, const std::vector<bool>& taken, int depth)
{
    const std::vector<const LootRow*> rows = loots.FindAll(table);
    std::vector<int> weights;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const int inner = Weight(rows[i]->name);
        weights.push_back(i < taken.size() && taken[i] ? 0 : inner > 0 ? inner : std::max(rows[i]->weight, 0));
    }
    const int total = std::accumulate(weights.begin(), weights.end(), 0);
    if (total <= 0 || depth >= kDeepest) return -1;
    auto left = static_cast<int>(Chance(static_cast<std::uint64_t>(total)));
    std::size_t place = 0;
    while (left >= weights[place]) left -= weights[place++];
    const LootRow& row = *rows[place];
    if (Weight(row.name) > 0) {
        Draw(row.name, {}, depth + 1);
    } else {
        const int range = std::max(row.countMax - row.countMin, 0);
        Add(row.name, row.countMin + static_cast<int>(Chance(static_cast<std::uint64_t>(range) + 1)));
    }
    return static_cast<int>(place);
}

std::size_t Loot::Size(std::string_view table) { return loots.FindAll(table).size(); }

void Loot::Add(proto::GameThing thing, int count)
{
    if (count > 0) things.push_back({.thing = thing, .count = count});
}

void Loot::Add(std::string_view drop, int count)
{
    const auto kind = GlobalConfig::ParseContainEnum<proto::GameThing>(drop);
    const auto chance = [this](int below) { return static_cast<int>(Chance(static_cast<std::uint64_t>(below))); };
    if (kind != proto::GameNone)
        Add(kind, count);
    else if (const auto rune = MakeRune(std::string(drop), chance))
        things.push_back({.thing = proto::GameRune, .count = 1, .rune = *rune});
    else if (count > 0)
        things.push_back({.thing = proto::GameItem, .count = count, .key = std::string(drop)});
}

} // namespace kelmor::practice
