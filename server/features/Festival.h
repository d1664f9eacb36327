#pragma once

#include "proto/event.pb.h"
#include "server/Player.h"

#include <optional>

namespace kelmor::practice
{

std::optional<SpecialEvent> FestivalNow(); // none: nobody is on the festival ground

} // namespace kelmor::practice
