#include "support/Bench.h"

#include "engine/GridPaths.h"
#include "engine/Random.h"

#include <algorithm>
#include <cmath>

using namespace kelmor;

namespace
{
constexpr int kArmies = 12, kFrames = 6000, kFramesBetween = 15; // 0.25 s

struct Load
{
    double average, longest; // seconds of a frame
};

// All armies walk in circles through each other, and search for a path across the field again and again.
Load WalkAbout()
{
    GridPaths field({.corner = {-50, 0, -50}, .width = 100, .depth = 100});
    std::vector<GridPaths::Obstacle> standing(kArmies);
    Load load{};
    for (int frame = 0; frame < kFrames; ++frame) {
        for (int i = 0; i < kArmies; ++i) {
            const float angle = static_cast<float>(i * frame) * 0.001f + static_cast<float>(i);
            standing[static_cast<std::size_t>(i)] = {.place = Vec3(std::cos(angle), 0, std::sin(angle)) *
                                                              (8.0f + 3.0f * static_cast<float>(i)),
                                                     .radius = 3.5f,
                                                     .exceptions = 1u << i};
        }
        const double before = Spent();
        field.SetObstacles(standing);
        for (int i = frame % kFramesBetween; i < kArmies; i += kFramesBetween) {
            const Vec3 from = standing[static_cast<std::size_t>(i)].place;
            Use(field.Find(from, -from, 1u << i));
        }
        const double spent = Spent() - before;
        load.average += spent / kFrames;
        load.longest = std::max(load.longest, spent);
    }
    return load;
}
} // namespace

int main()
{
    Load least{1, 1}; // other programs disturb some
    for (int i = 0; i < 5; ++i) {
        const Load load = WalkAbout();
        least = {std::min(least.average, load.average), std::min(least.longest, load.longest)};
    }
    Show("12 armies that look for a way every 0.25 s on 10,000 cells", least.average * 1e3, "ms a frame", AtMost(0.08));
    Show("the same: the longest frame", least.longest * 1e3, "ms", AtMost(1));

    GridPaths field({.corner = {-50, 0, -50}, .width = 100, .depth = 100});
    std::vector<Vec3> ends;
    for (int i = 0; i < 24; ++i) ends.emplace_back(Random::Real(-50, 50), 0, Random::Real(-50, 50));
    const auto [all] = Fastest([&] { Use(field.FindAll(Vec3(0), ends, 0)); });
    Show("24 ways from one place", all * 1e3, "ms", AtMost(1));
    return Verdict();
}
