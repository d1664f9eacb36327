#include "engine/Easing.h"

#include "engine/Find.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace kelmor
{
namespace
{
constexpr float kPi = std::numbers::pi_v<float>;

float Bounce(float left)
{
    // Four bounces, each half as long as the one before. `left` falls from 1 at the start to 0 at the end.
    constexpr struct
    {
        float end, middle, height;
    } kFalls[] = {{1, 0, 0}, {2, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}, {2.75f, 2.625f, 0.984375f}};
    const float time = 2.75f * (1 - left);
    const auto* fall = FindIn(kFalls, [time](const auto& candidate) { return time <= candidate.end; });
    return 1 - ((time - fall->middle) * (time - fall->middle) + fall->height);
}

// The "in" variant. "Out" and "in-out" mirror it.
float In(int family, float t)
{
    constexpr float kBack = 1.70158f; // goes back by a tenth
    switch (family) {
    case 0:
    case 1:
    case 2:
    case 3:
        return std::pow(t, static_cast<float>(family + 2));
    case 4:
        return 1 - std::cos(t * kPi / 2);
    case 5:
        return t > 0 ? std::exp2(10 * (t - 1)) : 0;
    case 6:
        return 1 - std::sqrt(1 - t * t);
    case 7:
        return Bounce(t);
    case 8:
        return t * t * ((kBack + 1) * t - kBack);
    default:
        return t > 0 ? -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * kPi / 0.3f) : 0;
    }
}
} // namespace

float EaseAt(Ease ease, float time)
{
    const float t = std::clamp(time, 0.0f, 1.0f);
    if (t == 1) return ease == Ease::Punch ? 0.0f : 1.0f;
    switch (ease) {
    case Ease::Linear:
        return t;
    case Ease::Spring:
        return 1 - std::cos(t * 3.5f * kPi) * (1 - t) * (1 - t);
    case Ease::Punch:
        return std::sin(t * 6 * kPi) * std::exp2(-5 * t) * (1 - t);
    default:
        break;
    }
    const int number = static_cast<int>(ease) - (ease >= Ease::InBounce ? 2 : 0); // without Linear and Spring
    const int family = number / 3;
    switch (number % 3) {
    case 0:
        return In(family, t);
    case 1:
        return 1 - In(family, 1 - t);
    default:
        return t < 0.5f ? In(family, 2 * t) / 2 : 1 - In(family, 2 - 2 * t) / 2;
    }
}

} // namespace kelmor
