#pragma once

namespace kelmor
{

// Easing functions. Layouts and settings refer to them by number, so their order must not change.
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
    Punch // moves away and returns to the start
};

// Returns the progress at a fraction of the time: 0 at 0 and exactly 1 at 1, except for Punch. Some functions leave this range
// in between.
float EaseAt(Ease ease, float time);

} // namespace kelmor
