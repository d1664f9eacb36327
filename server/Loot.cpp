#include "server/Loot.h"

#include "collection/items/LootRows.h"
#include "server/Sheet.h"
#include "server/features/Runes.h"

namespace kelmor::practice
{

namespace
{

const ServerSheet<LootRow> loots{"LootInfo", &DescribeLoot, {.repeated = Repeated::Collect}};

constexpr int kDeepest = 8; // tables in tables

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

// A small generator of its own (splitmix64): the game's source of chance belongs to the game's thread.
std::uint64_t Loot::Chance(std::uint64_t below)
{
    std::uint64_t mixed = m_seed += 0x9E3779B97F4A7C15;
    mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9;
    mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
    return (mixed ^ mixed >> 31) % below;
}

void Loot::Roll(std::string_view name, int times)
{
    for (; times > 0; --times) {
        std::string table(name);
        for (int depth = 0; depth < kDeepest; ++depth) {
            const int total = Weight(table);
            if (total <= 0) break;
            auto left = static_cast<int>(Chance(static_cast<std::uint64_t>(total)));
            const LootRow* drop = nullptr;
            bool isTable = false;
            for (const LootRow* row : loots.FindAll(table)) {
                const int inner = Weight(row->name);
                drop = row;
                isTable = inner > 0;
                left -= isTable ? inner : row->weight;
                if (left < 0) break;
            }
            if (isTable) {
                table = drop->name;
                continue;
            }
            const int range = std::max(drop->countMax - drop->countMin, 0);
            const int count = drop->countMin + static_cast<int>(Chance(static_cast<std::uint64_t>(range) + 1));
            Add(drop->name, count);
            break;
        }
    }
}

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
