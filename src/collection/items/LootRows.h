#pragma once

#include "config/SheetColumns.h"

namespace kelmor
{

// The sheet "LootInfo": a thing that a table can drop, or a nested table.
struct LootRow
{
    std::string table, name;
    int countMin = 0, countMax = 0;
    int weight = 0; // relative to the table's other rows; a nested table has the sum of its own rows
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
