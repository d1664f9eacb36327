#pragma once

namespace kelmor
{

// For runs without a player: taps what waits for nothing but a tap, that is, the only button that can be pressed, ways out
// aside. Called each frame; twice a second it looks.
void TapOnlyButton();

} // namespace kelmor
