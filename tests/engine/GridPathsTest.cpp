#include "engine/GridPaths.h"
#include "engine/Geometry.h"
#include "engine/Random.h"

#include <gtest/gtest.h>
#include <set>

namespace kelmor
{
namespace
{
constexpr float kRadius = 3.5f;
constexpr Vec3 kFrom{-15, 0, 0.2f}, kTo{15, 0, 0.2f};

class GridPathsTest : public testing::Test
{
protected:
    GridPaths field{{.corner = {-20, 0, -20}, .width = 40, .depth = 40}};

    // The path may touch a corner.
    bool IsFree(const GridPaths::Way& way, std::uint32_t bits) const
    {
        const auto isFree = [&](const Vec3& place) {
            constexpr float kTouch = 0.001f;
            return field.IsWalkable(place + Vec3(kTouch, 0, kTouch), bits) ||
                   field.IsWalkable(place - Vec3(kTouch, 0, kTouch), bits) ||
                   field.IsWalkable(place + Vec3(kTouch, 0, -kTouch), bits) ||
                   field.IsWalkable(place - Vec3(kTouch, 0, -kTouch), bits);
        };
        for (std::size_t i = 1; i < way.points.size(); ++i)
            for (float share = 0; share <= 1; share += 0.02f)
                if (!isFree(way.points[i - 1] + (way.points[i] - way.points[i - 1]) * share)) return false;
        return true;
    }

    // A slow but simple search, to compare results.
    bool IsReachable(const Vec3& from, const Vec3& to, std::uint32_t bits) const
    {
        const auto cellOf = [](const Vec3& place) {
            return std::pair(static_cast<int>(std::floor(place.x)), static_cast<int>(std::floor(place.z)));
        };
        std::set<std::pair<int, int>> seen{cellOf(from)};
        for (std::vector open{cellOf(from)}; !open.empty();) {
            const auto [x, z] = open.back();
            open.pop_back();
            if (std::pair(x, z) == cellOf(to)) return true;
            for (const auto& next : {std::pair(x + 1, z), {x - 1, z}, {x, z + 1}, {x, z - 1}})
                if (field.IsWalkable({static_cast<float>(next.first) + 0.5f, 0, static_cast<float>(next.second) + 0.5f},
                                     bits) &&
                    seen.insert(next).second)
                    open.push_back(next);
        }
        return false;
    }
};

TEST_F(GridPathsTest, LeadsRoundWhoStandsThereButNotRoundWhomOneMayPass)
{
    const GridPaths::Obstacle a{.place = {-5, 0, 0}, .radius = kRadius, .exceptions = 1},
        b{.place = {5, 0, 0}, .radius = kRadius, .exceptions = 2},
        beside{.place = {0, 0, 0}, .radius = kRadius, .exceptions = 2};
    struct Case
    {
        std::vector<GridPaths::Obstacle> standing;
        std::uint32_t bits;
        bool isStraight;
    };
    for (const Case& one : {Case{{}, 0, true}, Case{{a}, 1, true}, Case{{a}, 2, false}, Case{{a, b}, 1, false},
                            Case{{a, b}, 3, true}, Case{{a, beside}, 3, false}, Case{{beside, b}, 2, true}}) {
        field.SetObstacles(one.standing);
        const auto way = field.Find(kFrom, kTo, one.bits);
        ASSERT_TRUE(way);
        EXPECT_EQ(way.points.size() == 2, one.isStraight) << one.standing.size() << " standing, bits " << one.bits;
        EXPECT_TRUE(IsFree(way, one.bits));
        EXPECT_LT(way.length, one.isStraight ? 30.01f : 33.0f);
    }
}

TEST_F(GridPathsTest, WhoIsPressedGetsOutAndNobodyGetsIn)
{
    field.SetObstacles(std::vector<GridPaths::Obstacle>{{.place = {0, 0, 0}, .radius = kRadius}});
    const auto out = field.Find({-1, 0, 2}, kTo, 1);
    ASSERT_GE(out.points.size(), 3u);
    EXPECT_TRUE(field.IsWalkable(out.points[1], 1));
    EXPECT_LT(glm::length(out.points[1] - out.points[0]), 3.5f) << "by a short way";
    EXPECT_LT(out.length, 19);
    EXPECT_FALSE(field.Find(kFrom, {-1, 0, 2}, 1));
    EXPECT_FALSE(field.Find(kFrom, {0, 0, 20.1f}, 1)) << "beside the field";
    EXPECT_FALSE(field.Find({0, 0, -20.1f}, kTo, 1));
}

TEST_F(GridPathsTest, FindsAWayExactlyIfThereIsOne)
{
    Random::Seed(3);
    const auto somewhere = [] { return Vec3(Random::Real(-19, 19), 0, Random::Real(-19, 19)); };
    int found = 0, missing = 0;
    for (int round = 0; round < 300; ++round) {
        std::vector<GridPaths::Obstacle> standing;
        for (int i = 0; i < 32; ++i)
            standing.push_back({.place = somewhere(), .radius = kRadius, .exceptions = 1u << Random::Whole(0, 4)});
        field.SetObstacles(standing);
        const Vec3 from = somewhere();
        const std::vector ends{somewhere(), somewhere(), somewhere()};
        if (!field.IsWalkable(from, 5)) continue;
        const auto ways = field.FindAll(from, ends, 5);
        for (std::size_t i = 0; i < ends.size(); ++i) {
            const auto way = field.Find(from, ends[i], 5);
            ASSERT_EQ(static_cast<bool>(way), IsReachable(from, ends[i], 5));
            ASSERT_EQ(static_cast<bool>(way), static_cast<bool>(ways[i]));
            ++(way ? found : missing);
            if (!way) continue;
            EXPECT_TRUE(IsFree(way, 5));
            EXPECT_TRUE(IsFree(ways[i], 5));
            EXPECT_EQ(way.points.back(), ends[i]);
            EXPECT_NEAR(way.length, ways[i].length, 0.1f * way.length + 1) << "one search for all is no worse";
        }
    }
    EXPECT_GT(found, 100);
    EXPECT_GT(missing, 100);
}

} // namespace
} // namespace kelmor
