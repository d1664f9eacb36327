#pragma once

namespace kelmor
{

enum class OfSeveral
{
    None, // doesn't choose
    Main  // taps the main button
};

// For automatic runs: taps the only button that can be pressed, apart from those that lead back. Call it each frame; it checks
// twice a second.
void TapOnlyButton(OfSeveral ofSeveral = OfSeveral::None);

} // namespace kelmor
