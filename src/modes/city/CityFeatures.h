#pragma once

#include "proto/city.pb.h"

#include <map>
#include <string>

namespace kelmor
{

class BuildingCtrl;
class ITask;

struct BuildingVisit
{
    std::string context; // for the statistics
    int tab = 0;         // the tab to open; 0: the screen decides
};

// The connection between a feature and its building in the city. All fields are optional. Set when the program starts:
//     CityFeatures::Of(BUILDING_DUNGEON) = {
//         .enter = [](const BuildingVisit& visit) { SwitchIn(ContextNodeType::RolList, {key::BI = visit.context}); },
//         .hasNews = &DungeonMgr::Notify};
// The sheet "BuildingInfo" defines the building's name and what unlocks it, the city's scene its position.
struct CityFeature
{
    // True: the building opens, whatever "BuildingInfo" asks for. The server must open it, too; otherwise it is locked again at
    // the next visit, and its opening is shown once more.
    bool (*isOpen)() = nullptr;
    void (*unlocked)() = nullptr;                        // the building has just opened: time to fetch what it will show
    void (*enter)(const BuildingVisit& visit) = nullptr; // instead of its usual place
    bool (*hasNews)() = nullptr; // something there waits for the player: a "!" over the building, and this effect
    const char* newsEffect = "fx_chest_free_hud";
    int (*levelObject)() = nullptr;                   // index of the building's current model
    void (*placed)(BuildingCtrl& building) = nullptr; // called when the city with this building has been loaded
};

struct CityFeatures
{
    static CityFeature& Of(proto::BuildingType type);
    static const std::map<proto::BuildingType, CityFeature>& All();

    // Functions of features without a building; null without the feature.
    inline static std::string (*s_promotionTheme)() = nullptr; // the city's look on a holiday or during a sale
    inline static std::string (*s_themeMusic)(const std::string& theme) = nullptr; // empty: the default music
    // Called before the city is loaded for the first time.
    inline static void (*s_celebrate)(const std::string& holiday) = nullptr;
    inline static ITask* (*s_walkers)() = nullptr; // the loading screen waits for them
    inline static bool (*s_canSiege)() = nullptr;
    inline static bool (*s_canClaimIdleReward)() = nullptr; // marks the way to the battles
};

} // namespace kelmor
