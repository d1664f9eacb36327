#pragma once

#include "proto/collection.pb.h"

#include <vector>

namespace kelmor
{

// The abilities that a hero gets from complete rune sets.
std::vector<proto::AbilityInfo> RuneAbilitiesOf(const proto::MemHero& hero);

} // namespace kelmor
