#pragma once

#include "config/SheetRows.h"

#include <string>

namespace kelmor
{

// A look that the player can give his city: the item that brings it, and what the city is called then.
struct ResCityThemeItem
{
    std::string cityName, itemId, cityMusic;
};

inline void DescribeCityTheme(Columns<ResCityThemeItem>& column)
{
    column("City Name", &ResCityThemeItem::cityName);
    column("Item Id", &ResCityThemeItem::itemId).Key();
    column("City Music", &ResCityThemeItem::cityMusic);
}

} // namespace kelmor
