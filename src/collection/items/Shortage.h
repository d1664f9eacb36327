#pragma once

#include "engine/Event.h"
#include "player/Price.h"

#include <string>

namespace kelmor
{

// An item that is missing where the player stands, and what one of them costs there.
struct ItemShortage
{
    std::string item;
    int missing = 0;
    Price price;
    Text title;
};
inline Event<const ItemShortage&> OnItemShort; // whoever sells it listens; until then one is told where it is found

} // namespace kelmor
