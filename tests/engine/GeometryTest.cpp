#include "engine/Geometry.h"
#include "engine/Color.h"
#include "engine/Random.h"

#include <gtest/gtest.h>
#include <set>

namespace kelmor
{
namespace
{
testing::AssertionResult Near(const Vec3& a, const Vec3& b, float most = 1e-4f)
{
    if (glm::length(a - b) <= most) return testing::AssertionSuccess();
    return testing::AssertionFailure() << a.x << " " << a.y << " " << a.z << " is not " << b.x << " " << b.y << " " << b.z;
}

TEST(Geometry, TurnsTheWayTheWorldDoes)
{
    EXPECT_TRUE(Near(TurnOf({0, 90, 0}) * kForward, kRight));
    EXPECT_TRUE(Near(TurnOf({90, 0, 0}) * kForward, -kUp));
    EXPECT_TRUE(Near(LookAlong({3, 0, 0}) * kForward, kRight));
    EXPECT_TRUE(Near(LookAlong({1, 1, 0}) * kRight, {0, 0, -1}));
    EXPECT_TRUE(Near(LookAlong({0, -2, 0}) * kForward, -kUp)) << "along the up direction, too";
    EXPECT_TRUE(Near(LookAlong({0, 2, 0}) * kForward, kUp));
    EXPECT_EQ(LookAlong(Vec3(0)), kNoTurn);
    EXPECT_TRUE(Near(ValidTurn(Quat(0, 0, 0, 0)) * kRight, kRight));
    for (const Vec3 angles : {Vec3(0, 0, 0), Vec3(20, 350, 30), Vec3(300, 10, 200), Vec3(90, 45, 0), Vec3(270, 100, 0)})
        EXPECT_TRUE(Near(AnglesOf(TurnOf(angles)), angles, 0.1f));
}

TEST(Geometry, MovesAndTurnsByALargestStep)
{
    EXPECT_EQ(MoveTowards(1.0f, 5.0f, 3.0f), 4.0f);
    EXPECT_EQ(MoveTowards(5.0f, 1.0f, 9.0f), 1.0f);
    EXPECT_TRUE(Near(MoveTowards(Vec3(0), Vec3(0, 3, 4), 2.5f), {0, 1.5f, 2}));
    EXPECT_TRUE(Near(MoveTowards(kUp, kUp, 0), kUp));
    const Quat quarter = TurnOf({0, 90, 0});
    EXPECT_NEAR(AngleBetween(TurnTowards(kNoTurn, quarter, 30), quarter), 60, 0.01);
    EXPECT_NEAR(AngleBetween(TurnTowards(kNoTurn, quarter, 100), quarter), 0, 0.01);
    EXPECT_EQ(Blend(2.0f, 4.0f, 1.5f), 4.0f);
    EXPECT_EQ(Direction(Vec3(0)), Vec3(0));
}

TEST(Geometry, SmoothsWithoutSwingingPast)
{
    float value = 0, speed = 0;
    Vec3 place(0), velocity(0);
    for (int frame = 0; frame < 60; ++frame) {
        const float before = value;
        value = Smooth(value, 10.0f, speed, 0.3f, 1 / 60.0f);
        place = Smooth(place, {0, 10, 0}, velocity, 0.3f, 1 / 60.0f);
        EXPECT_GE(value, before);
        EXPECT_LE(value, 10);
        EXPECT_NEAR(place.y, value, 1e-4);
        if (frame == 17) EXPECT_NEAR(value, 6.0, 1.0);
    }
    EXPECT_NEAR(value, 10, 0.15);

    float slow = 0, slowSpeed = 0;
    for (int frame = 0; frame < 60; ++frame) slow = Smooth(slow, 1000.0f, slowSpeed, 0.1f, 1 / 60.0f, 5.0f);
    EXPECT_LE(slow, 5.01f);
    const float still = Smooth(3.0f, 8.0f, slowSpeed = 0, 0.1f, 0.0f);
    EXPECT_EQ(still, 3.0f);
}

TEST(Random, IsSeededAndStaysWithinItsBounds)
{
    Random::Seed(7);
    const int first = Random::Whole(0, 1'000'000);
    Random::Seed(7);
    EXPECT_EQ(Random::Whole(0, 1'000'000), first);
    std::set<int> seen;
    for (int i = 0; i < 1000; ++i) {
        seen.insert(Random::Whole(-2, 2));
        const float real = Random::Real(-1, 1);
        EXPECT_TRUE(real >= -1 && real <= 1);
        EXPECT_NEAR(glm::length(Random::Direction()), 1, 1e-4);
    }
    EXPECT_EQ(seen, (std::set<int>{-2, -1, 0, 1}));
    EXPECT_EQ(Random::Whole(4, 4), 4);
    EXPECT_GE(Random::Whole(std::numeric_limits<int>::min(), std::numeric_limits<int>::max()), std::numeric_limits<int>::min());

    Random::Seed(7);
    const std::string guid = Random::Guid();
    EXPECT_EQ(guid.size(), 36u);
    EXPECT_EQ(guid.find_first_not_of("0123456789abcdef-"), guid.npos);
    Random::Seed(7);
    EXPECT_NE(Random::Guid(), guid);
}

TEST(Color, IsWrittenInHex)
{
    EXPECT_EQ(ParseColor("#FF0000"), (Color{1, 0, 0, 1}));
    EXPECT_EQ(ParseColor("00ff0033"), (Color{0, 1, 0, 0.2f}));
    EXPECT_FALSE(ParseColor("#F00"));
    EXPECT_FALSE(ParseColor("red"));
    EXPECT_EQ(ColorText({1, 0.5f, 0, 1}), "FF8000");
    EXPECT_EQ(ColorText({1, 2, -1, 0.5f}), "FFFF0080");
}
} // namespace
} // namespace kelmor
