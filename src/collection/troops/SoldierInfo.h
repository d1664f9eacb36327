#pragma once

#include "proto/collection.pb.h"

#include <string>
#include <string_view>

namespace kelmor
{

// The sheet "SoldierInfo": the basic soldiers of each kind, for the armoury.
//     model->Load(SoldierInfo::GetSoldierInfo(UnitType::ARCHER).troopModel);
struct SoldierInfo
{
    std::string ID, soldierNameTag, troopModel, iconName;
    int foodCost = 0;

    // If there is no such row, returns an empty one and logs a message.
    static const SoldierInfo& GetSoldierInfo(std::string_view id);
    static const SoldierInfo& GetSoldierInfo(proto::UnitType type);
};

} // namespace kelmor
