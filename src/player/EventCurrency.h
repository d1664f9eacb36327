#pragma once

#include <string>

namespace kelmor
{

// The running event's own money is an item.
struct EventCurrency
{
    static std::string Item();                          // which one; empty: there is none
    inline static std::string (*s_ofEvent)() = nullptr; // of the event that runs; empty or none: the usual one
};

} // namespace kelmor
