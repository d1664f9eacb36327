#pragma once

#include "config/SheetColumns.h"
#include "proto/city.pb.h"

namespace kelmor
{

// The sheet "BuildingInfo": one row for each rating of a building. Texts are keys.
struct ResBuildingInfo
{
    proto::BuildingType type = proto::BUILDING_NONE;
    int rating = 0;
    int playerLevel = 0; // the level that unlocks it; below 1: no level does
    std::string pveReq;  // a campaign node that must also be finished
    std::string name, cityName, description;
    std::string unlockDescription, unlockNoticeContent, unlockNoticeTitle; // {0} is the player's level
    std::string icon;
    std::string prefab, ruinsPrefab;
    std::string item; // shown among the rewards of the level that unlocks it
};

inline void DescribeBuilding(Columns<ResBuildingInfo>& column)
{
    column("Building Type", &ResBuildingInfo::type, Match::Contains).Key().Needed();
    column("Rating", &ResBuildingInfo::rating).Key();
    column("PlayerLevel", &ResBuildingInfo::playerLevel);
    column("PveRequire", &ResBuildingInfo::pveReq);
    column("LocTagName", &ResBuildingInfo::name);
    column("LocTagCityName", &ResBuildingInfo::cityName);
    column("LocTagDesc", &ResBuildingInfo::description);
    column("LocTagUnlockDesc", &ResBuildingInfo::unlockDescription);
    column("LocTagUnlockNoticeContent", &ResBuildingInfo::unlockNoticeContent);
    column("LocTagUnlockNoticeTitle", &ResBuildingInfo::unlockNoticeTitle);
    column("Icon", &ResBuildingInfo::icon);
    column("prefab", &ResBuildingInfo::prefab);
    column("RuinsPrefab", &ResBuildingInfo::ruinsPrefab);
    column("Item", &ResBuildingInfo::item);
}

} // namespace kelmor
