#pragma once

#include "proto/city.pb.h"

#include <string>

namespace kelmor
{

class BuildingCtrl;
class ITask;

struct BuildingVisit
{
    std::string context; // what it is counted under
    int tab = 0;         // to be opened there; 0: its own choice
};

// What a feature tells the city about the building that it stands behind; all of it may be left out. Said once, when the
// program starts:
//     CityFeatures::Of(BUILDING_TOC) = {.isOpen = &CrusaderMgr::IsEnabled, .hasNews = &CrusaderMgr::HasNewTier};
// The building's place, name and level stand in the sheet "BuildingInfo".
struct CityFeature
{
    bool (*isOpen)() = nullptr;                          // opens the building by a rule of its own, besides the player's level
    void (*unlocked)() = nullptr;                        // the building has just opened: time to fetch what it will show
    void (*enter)(const BuildingVisit& visit) = nullptr; // instead of its usual place
    bool (*hasNews)() = nullptr;                         // something there waits for the player
    int (*levelObject)() = nullptr;                      // which of its looks it has now
    void (*placed)(BuildingCtrl& building) = nullptr;    // the city has loaded, and this building stands in it
};

struct CityFeatures
{
    static CityFeature& Of(proto::BuildingType type);

    // Not behind a building; null until their feature is there.
    inline static std::string (*s_promotionTheme)() = nullptr; // how the city looks on a holiday, or during a sale
    inline static std::string (*s_themeMusic)(const std::string& theme) = nullptr; // empty: the usual one
    inline static void (*s_celebrate)(const std::string& holiday) = nullptr;       // before the first city of a run loads
    inline static ITask* (*s_walkers)() = nullptr;                                 // the loading screen waits for them
    inline static bool (*s_canSiege)() = nullptr;
    inline static bool (*s_canClaimIdleReward)() = nullptr; // marks the way to the battles
};

} // namespace kelmor
