#pragma once

#include "config/Configurations.h"

namespace kelmor
{

// How long the effect of a tapped button lasts. In seconds.
inline const Setting<float> kButtonFxDelay{"ButtonFxDelay", 0};

// Calls the method after the button's effect. A second tap has no effect meanwhile.
//     void UIHudButton::Press() { AfterButtonEffect(*this, &Self::Open); }
template <class Owner>
void AfterButtonEffect(Owner& owner, void (Owner::*open)())
{
    if (kButtonFxDelay <= 0) return (owner.*open)(); // a notice that opens in the next frame would refuse the way
    if (!owner.IsPending(open)) owner.Later(kButtonFxDelay, open);
}

} // namespace kelmor
