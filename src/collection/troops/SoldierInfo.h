#pragma once

#include "proto/collection.pb.h"

#include <string>
#include <string_view>

namespace kelmor
{

// The sheet "SoldierInfo": the plain soldiers of a kind, as the armoury shows them.
//     model->Load(SoldierInfo::GetSoldierInfo(UnitType::ARCHER).troopModel);
struct SoldierInfo
{
    std::string ID, soldierNameTag, troopModel, iconName;
    int foodCost = 0;

    // An empty row, and a line in the log, if there is none.
    static const SoldierInfo& GetSoldierInfo(std::string_view id);
    static const SoldierInfo& GetSoldierInfo(proto::UnitType type);
};

} // namespace kelmor
