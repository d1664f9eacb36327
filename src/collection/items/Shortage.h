#pragma once

#include "engine/Event.h"
#include "player/Price.h"

#include <string>

namespace kelmor
{

// An item that the player lacks for an upgrade, with its price there.
struct ItemShortage
{
    std::string item;
    int missing = 0;
    Price price;
    Text title;
};
// Handled by the shop; without a handler, the player is told where the item can be found.
inline Event<const ItemShortage&> OnItemShort;

} // namespace kelmor
