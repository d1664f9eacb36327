#pragma once

#include "config/SheetColumns.h"

namespace kelmor
{

// The sheet "LootInfo": one thing that a table may drop, or another table.
struct LootRow
{
    std::string table, name;
    int countMin = 0, countMax = 0;
    int weight = 0; // against the others of its table; a table weighs as much as its own rows
};

inline void DescribeLoot(Columns<LootRow>& column)
{
    column("Table", &LootRow::table).Needed().Key();
    column("Drop", &LootRow::name);
    column("Min", &LootRow::countMin);
    column("Max", &LootRow::countMax);
    column("Weight", &LootRow::weight);
}

} // namespace kelmor
