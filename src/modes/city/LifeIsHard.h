#pragma once

#include "proto/city.pb.h"

namespace kelmor
{

// Whoever visits the city's houses in one certain order finds a word from those who built them.
struct LifeIsHard
{
    static void Check(proto::BuildingType visited);
};

} // namespace kelmor
