#pragma once

namespace kelmor
{

// Proposes a higher or lower graphics quality if the device's performance suggests it. Asks only once on each device.
void OfferQualityLevel();

} // namespace kelmor
