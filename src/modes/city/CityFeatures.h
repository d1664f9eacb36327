#pragma once

#include "proto/city.pb.h"

#include <string>

namespace kelmor
{

// What a feature tells the city about the building that it stands behind; all of it may be left out. Said once, when the
// program starts:
//     CityFeatures::Of(BUILDING_TOC) = {.isOpen = &CrusaderMgr::IsEnabled, .hasNews = &CrusaderMgr::HasNewTier};
// The building's place, name and level stand in the sheet "BuildingInfo".
struct CityFeature
{
    bool (*isOpen)() = nullptr;                     // opens the building by a rule of its own, besides the player's level
    void (*unlocked)() = nullptr;                   // the building has just opened: time to fetch what it will show
    void (*enter)(const std::string& bi) = nullptr; // instead of its usual place; `bi`: what it is counted under
    bool (*hasNews)() = nullptr;                    // something there waits for the player
    int (*levelObject)() = nullptr;                 // which of its looks it has now
};

struct CityFeatures
{
    static CityFeature& Of(proto::BuildingType type);

    // Not behind a building; null until their feature is there.
    inline static std::string (*s_promotionTheme)() = nullptr; // how the city looks while the shop has a sale
    inline static bool (*s_canSiege)() = nullptr;
    inline static bool (*s_canClaimIdleReward)() = nullptr; // marks the way to the battles
};

} // namespace kelmor
