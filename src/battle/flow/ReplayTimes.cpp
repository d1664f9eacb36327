#include "battle/flow/ReplayTimes.h"

#include "config/KeyValueLoader.h"
#include "config/Session.h"

namespace kelmor
{

namespace
{
struct Loaded : ReplayTimes
{
    Loaded()
    {
        KeyValueLoader config;
        config.LoadData("TvConfig");
        const auto read = [&config](const char* key, double& time) { time = config.GetFloat(key, static_cast<float>(time)); };
        read("ReplayStartDelayTime", start);
        read("ReplayEndDelayTime", end);
        read("IntroScreenTime", intro);
        read("PreScreenTime", before);
        read("PostScreenTimeMin", after);
        const float speed = config.GetFloat("IntroAnimSpeed", introSpeed);
        if (speed > 0) introSpeed = speed; // otherwise the card would never fade
    }
};
Session<Loaded> s_times;
} // namespace

const ReplayTimes& ReplayTimes::Get() { return *s_times; }

} // namespace kelmor
