#pragma once

namespace kelmor
{

// How a movement spends its time. Layouts and settings name these by number, so their order is fixed.
enum class Ease
{
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InSine,
    OutSine,
    InOutSine,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    Linear,
    Spring,
    InBounce,
    OutBounce,
    InOutBounce,
    InBack,
    OutBack,
    InOutBack,
    InElastic,
    OutElastic,
    InOutElastic,
    Punch // away and back to where it began
};

// The share of the way at a share of the time: 0 at 0 and exactly 1 at 1, but for Punch. Between them some leave these bounds.
float EaseAt(Ease ease, float time);

} // namespace kelmor
