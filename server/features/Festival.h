#pragma once

#include "proto/event.pb.h"
#include "server/Player.h"

#include <optional>

namespace kelmor::practice
{

std::optional<SpecialEvent> FestivalFor(const Player& player); // none: no festival, or the ground is still locked

} // namespace kelmor::practice
