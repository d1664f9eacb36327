#include "Sounds.h"

#include <cmath>
#include <gmock/gmock.h>
#include <numbers>

namespace sounds
{
namespace
{

// How loud the loudest tenth of a second is on a phone, in dB: its speaker plays hardly anything below 500 Hz.
double OnPhone(std::vector<float> samples)
{
    const double turn = 2 * std::numbers::pi * 500 / kRate, wide = std::sin(turn) / std::numbers::sqrt2, cut = std::cos(turn);
    for (int pass = 0; pass < 3; ++pass) { // each takes 12 dB from an octave lower
        double in1 = 0, in2 = 0, out1 = 0, out2 = 0;
        for (float& sample : samples) {
            const double in = sample;
            const double out = ((1 + cut) / 2 * (in - 2 * in1 + in2) + 2 * cut * out1 - (1 - wide) * out2) / (1 + wide);
            in2 = std::exchange(in1, in), out2 = std::exchange(out1, out);
            sample = static_cast<float>(out);
        }
    }
    const std::size_t tenth = kRate / 10;
    double power = 0, most = 0;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        power += samples[i] * samples[i];
        if (i >= tenth) power -= samples[i - tenth] * samples[i - tenth];
        most = std::max(most, power);
    }
    return 10 * std::log10(most / static_cast<double>(tenth));
}

TEST(ClipsTest, APhonesSpeakerPlaysThemAll)
{
    constexpr double kQuiet = -34;
    for (const Sound& sound : All()) {
        // Those behind other sounds may be low. Larger armies sound like small ones.
        const auto isLeftOut = testing::ContainsRegex("^music_|^ambience_|^footstep|_get_hit_|_medium|_large");
        if (!testing::Value(sound.name, isLeftOut)) EXPECT_GT(OnPhone(Make(sound).Left()), kQuiet) << sound.name;
    }
}

} // namespace
} // namespace sounds
