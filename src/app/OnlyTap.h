#pragma once

namespace kelmor
{

enum class OfSeveral
{
    None, // somebody has to choose
    Main  // the one that the screen is about
};

// For runs without a player: taps what waits for nothing but a tap, that is, the only button that can be pressed, ways out
// aside. Called each frame; twice a second it looks.
void TapOnlyButton(OfSeveral ofSeveral = OfSeveral::None);

} // namespace kelmor
