#pragma once

#include "proto/collection.pb.h"

#include <vector>

namespace kelmor
{

// What a hero's complete sets of runes let him do in battle.
std::vector<proto::AbilityInfo> RuneAbilitiesOf(const proto::MemHero& hero);

} // namespace kelmor
