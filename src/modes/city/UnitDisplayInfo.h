#pragma once

#include "proto/collection.pb.h"

#include <string>

namespace kelmor
{

// Names and pictures of the unit types, such as infantry.
struct ManorUnitMgr
{
    struct UnitDisplayInfo
    {
        proto::UnitType type = proto::UNIT_NONE;
        std::string displayNameTag, displayDescTag, imageName, iconName;
    };
    static void Init();
    static const UnitDisplayInfo& GetDisplayInfo(proto::UnitType type); // empty if the sheet has no such row
};

} // namespace kelmor
