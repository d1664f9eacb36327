#pragma once

#include "config/SheetColumns.h"
#include "config/SheetRows.h"
#include "proto/battle.pb.h"

#include <algorithm>
#include <array>
#include <string>
#include <string_view>
#include <vector>

// The realms: rules and enemies of the dungeons. Used by the client and by the server.
//     const RealmRow* realm = FindRealm<SheetTable>("goblins_1");         ServerSheet on the other side
//     std::vector<BattleHero> enemies = EnemiesIn(*realm, [](const std::string& encounter) { ... });
namespace kelmor
{

struct RealmCell // columns count from the player's first one towards the enemy
{
    int row = 0, column = 0;
};

struct RealmSlot // a possible cell for one of several goblins, with the possible directions
{
    int row = 0, column = 0;
    std::vector<proto::AbilityDeployTargetLoc> directions;
};

// One record for all kinds of realms. The sheets only contain the columns that their kind uses.
struct RealmRow
{
    std::string id;
    proto::RealmMode mode = proto::REALM_MODE_UNKNOWN;
    std::string scene;
    std::string shown;                   // the encounter shown before the fight
    std::vector<std::string> encounters; // the enemies
    std::vector<RealmCell> locations;    // the following places
    RealmCell end;                       // the place of escape
    int count = 0;                       // the number of equal goblins, each in its own slot
    std::vector<RealmSlot> slots;
    float initialDuration = 0, duration = 0; // seconds
    int durationMin = 0, durationMax = 0;    // seconds between two leaps, the last one excluded
    float activeDelay = 0;                   // seconds from a teleport to the ability
    int activeChance = 0;                    // the ability's probability in per cent
    std::string hitFx, hitSound, dropFx, dropSound;

    bool IsGathering() const // one goblin or several gather treasure
    {
        return mode == proto::REALM_MODE_GATHER || mode == proto::REALM_MODE_RANDOM_GATHER;
    }
};

namespace realms
{
inline void DescribeAny(Columns<RealmRow>& column, proto::RealmMode mode)
{
    column("ID", &RealmRow::id).Key();
    column->mode = mode;
}
inline void DescribeEncounter(Columns<RealmRow>& column)
{
    column("Scene", &RealmRow::scene);
    column("Encounter ID", &RealmRow::shown);
    column->encounters = {column->shown};
}
inline void DescribeLocations(Columns<RealmRow>& column)
{
    column.Numbered(1, 2, &RealmRow::locations, [](Columns<RealmCell>& cell) {
        cell("Row{}", &RealmCell::row);
        cell("Col{}", &RealmCell::column);
    });
}
inline void DescribeHits(Columns<RealmRow>& column)
{
    column("Hit FX", &RealmRow::hitFx);
    column("Hit Sound", &RealmRow::hitSound);
}
inline void DescribeDrops(Columns<RealmRow>& column)
{
    column("Drop FX", &RealmRow::dropFx);
    column("Drop Sound", &RealmRow::dropSound);
}

inline void DescribeGather(Columns<RealmRow>& column)
{
    DescribeAny(column, proto::REALM_MODE_GATHER);
    DescribeEncounter(column);
    DescribeLocations(column);
    column->end = {column.Get<int>("End Row"), column.Get<int>("End Col")};
    column("Initial Duration", &RealmRow::initialDuration);
    column("Duration", &RealmRow::duration);
    DescribeHits(column);
    DescribeDrops(column);
}
inline void DescribeTeleport(Columns<RealmRow>& column)
{
    DescribeAny(column, proto::REALM_MODE_TELEPORT);
    DescribeEncounter(column);
    DescribeLocations(column);
    column("DurationMin", &RealmRow::durationMin);
    column("DurationMax", &RealmRow::durationMax);
    column("Active Delay", &RealmRow::activeDelay);
    column("Active Chance", &RealmRow::activeChance);
    DescribeDrops(column);
}
inline void DescribeHealing(Columns<RealmRow>& column)
{
    DescribeAny(column, proto::REALM_MODE_HEALING);
    DescribeEncounter(column);
    DescribeDrops(column);
}
inline void DescribeAmbush(Columns<RealmRow>& column)
{
    DescribeAny(column, proto::REALM_MODE_AMBUSH);
    DescribeEncounter(column);
    column("DurationMin", &RealmRow::durationMin);
    column("DurationMax", &RealmRow::durationMax);
    column->encounters.clear(); // no enemies
}
inline void DescribeEscort(Columns<RealmRow>& column)
{
    DescribeAny(column, proto::REALM_MODE_ESCORT);
    column("Scene", &RealmRow::scene);
    column("Escort ID", &RealmRow::shown);
    column.Numbered(1, 5, "Encounter{}", &RealmRow::encounters, EmptyCells::LeftOut);
}

// "1_2_5": row 1, column 2, looks forwards or back; the last number has a bit for each direction.
inline bool ReadSlot(std::string_view text, RealmSlot& slot)
{
    std::array<int, 3> parts{};
    for (int& part : parts) {
        if (text.empty()) return false;
        const std::size_t end = std::min(text.find('_'), text.size());
        const auto number = Parse<int>(text.substr(0, end));
        if (!number) return false;
        part = *number;
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    slot = {.row = parts[0], .column = parts[1], .directions = {}};
    for (int bit = 0; bit < 4; ++bit)
        if (parts[2] >> bit & 1) slot.directions.push_back(static_cast<proto::AbilityDeployTargetLoc>(bit + 1));
    return true;
}
inline void DescribeRandomGather(Columns<RealmRow>& column)
{
    DescribeAny(column, proto::REALM_MODE_RANDOM_GATHER);
    DescribeEncounter(column);
    column->count = column.Get("Encounter Num", 1);
    column("Duration", &RealmRow::duration);
    std::string cell = column.Get<std::string>("Encounter Slots");
    for (std::string_view left = cell; !cell.empty();) {
        const std::size_t end = left.find(';');
        if (RealmSlot slot; ReadSlot(left.substr(0, end), slot))
            column->slots.push_back(std::move(slot));
        else
            LogError("Failed to parse encounter slot info \"{}\".", left.substr(0, end));
        if (end == left.npos) break;
        left.remove_prefix(end + 1);
    }
    DescribeHits(column);
}
} // namespace realms

// Null: no kind knows it. If several do, the first.
template <template <class> class Table>
const RealmRow* FindRealm(std::string_view id)
{
    using enum Repeated;
    static const std::array<Table<RealmRow>, 6> tables{
        Table<RealmRow>{"RealmGather", &realms::DescribeGather, {.tab = "Gather", .repeated = First}},
        Table<RealmRow>{"RealmTeleport", &realms::DescribeTeleport, {.tab = "Teleport", .repeated = First}},
        Table<RealmRow>{"RealmHealing", &realms::DescribeHealing, {.tab = "Healing", .repeated = First}},
        Table<RealmRow>{"RealmAmbush", &realms::DescribeAmbush, {.repeated = First}},
        Table<RealmRow>{"RealmEscort", &realms::DescribeEscort, {.tab = "Escort", .repeated = First}},
        Table<RealmRow>{"RealmRandomGather", &realms::DescribeRandomGather, {.tab = "RandomGather", .repeated = First}}};
    for (const auto& table : tables)
        if (const RealmRow* row = table.Find(std::string(id))) return row;
    return nullptr;
}

// The enemies in order, the realm's main enemy first. `unitsOf` returns the units of an encounter with their cells. The cells
// of several goblins are chosen when the fight begins.
template <class UnitsOf>
std::vector<proto::BattleHero> EnemiesIn(const RealmRow& realm, UnitsOf unitsOf)
{
    std::vector<proto::BattleHero> enemies;
    for (const std::string& encounter : realm.encounters) {
        const std::vector<proto::BattleHero> units = unitsOf(encounter);
        enemies.insert(enemies.end(), units.begin(), units.end());
    }
    if (realm.IsGathering() && enemies.size() > 1) {
        LogWarning("{} - encounter contains more than one hero: {}", realm.id, realm.shown);
        enemies.resize(1);
    }
    if (realm.mode != proto::REALM_MODE_RANDOM_GATHER || enemies.empty()) return enemies;
    proto::BattleHero goblin = enemies.front();
    goblin.row.Clear();
    goblin.column.Clear();
    enemies.assign(std::min(static_cast<std::size_t>(std::max(realm.count, 0)), realm.slots.size()), goblin);
    return enemies;
}

} // namespace kelmor
