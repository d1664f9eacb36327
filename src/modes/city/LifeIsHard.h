#pragma once

#include "proto/city.pb.h"

namespace kelmor
{

// An easter egg: visiting the city's buildings in a certain order shows a message from the developers.
struct LifeIsHard
{
    static void Check(proto::BuildingType visited);
};

} // namespace kelmor
