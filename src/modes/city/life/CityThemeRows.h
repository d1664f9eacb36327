#pragma once

#include "config/SheetRows.h"

#include <string>

namespace kelmor
{

// A theme for the player's city: its item, and the city's name with it.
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
