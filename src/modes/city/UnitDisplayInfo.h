#pragma once

#include "proto/collection.pb.h"

#include <string>

namespace kelmor
{

// What infantry, cavalry and the others are called, and their pictures.
struct ManorUnitMgr
{
    struct UnitDisplayInfo
    {
        proto::UnitType type = proto::UNIT_NONE;
        std::string displayNameTag, displayDescTag, imageName, iconName;
    };
    static void Init();
    static const UnitDisplayInfo& GetDisplayInfo(proto::UnitType type); // an empty one for what the sheet lacks
};

} // namespace kelmor
