#pragma once

#include <string>

namespace kelmor
{

// The currency of the current event, which is an item.
struct EventCurrency
{
    static std::string Item();                          // the item's id; empty if there is none
    inline static std::string (*s_ofEvent)() = nullptr; // the event's own currency; null or an empty result: the default one
};

} // namespace kelmor
