#pragma once

namespace kelmor
{

// The device could show a finer picture, or needs a plainer one: asks the player, once on each device.
void OfferQualityLevel();

} // namespace kelmor
