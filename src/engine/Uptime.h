#pragma once

#include "engine/Calendar.h"

namespace kelmor
{

// Seconds since the device was started, including those that it slept. Setting the device's clock doesn't change them.
double Uptime();

// For tests: sets the device's clock as its user can do. WallClock::Follow lets the time pass instead.
void SetClock(DateTime time);

} // namespace kelmor
