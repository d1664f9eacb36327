#include "engine/draw/Shadows.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>

namespace kelmor
{
namespace
{
constexpr int kTile = 8;
constexpr int kRows = 48; // rows drawn at once; a multiple of the tile size
} // namespace

std::pair<int, int> PixelsWithin(std::span<const Vec2> outline, float y, int width)
{
    float left = std::numeric_limits<float>::max(), right = std::numeric_limits<float>::lowest();
    Vec2 a = outline.back();
    for (const Vec2& b : outline) {
        if ((a.y <= y) != (b.y <= y)) {
            const float x = a.x + (b.x - a.x) * ((y - a.y) / (b.y - a.y));
            left = std::min(left, x);
            right = std::max(right, x);
        }
        a = b;
    }
    if (left > right) return {0, 0};
    const auto after = [&](float x) { return static_cast<int>(std::clamp(x, 0.0f, static_cast<float>(width)) + 0.5f); };
    return {after(left), after(right)};
}

Shadows::Shadows(const Vec3& toSun, int size)
    : m_size(size), m_toSun(toSun),
      m_right(glm::normalize(glm::cross(std::abs(toSun.y) > 0.99f ? Vec3(0, 0, 1) : Vec3(0, 1, 0), toSun))),
      m_up(glm::cross(toSun, m_right))
{}

void Shadows::Add(std::vector<Caster>& casters, std::span<const Vec3> corners) const
{
    if (glm::dot(glm::cross(corners[1] - corners[0], corners[2] - corners[0]), m_toSun) <= 0) return;
    Caster caster{.corners = {}, .count = static_cast<int>(corners.size()), .top = 0, .bottom = 0};
    for (std::size_t i = 0; i < corners.size(); ++i)
        caster.corners[i] = {glm::dot(corners[i], m_right), glm::dot(corners[i], m_up), glm::dot(corners[i], m_toSun)};
    casters.push_back(caster);
}

// Calculates the area that contains all objects and their positions in the map.
void Shadows::Measure()
{
    Vec3 low(std::numeric_limits<float>::max()), high(std::numeric_limits<float>::lowest());
    for (const std::vector<Caster>& casters : *m_casters)
        for (const Caster& caster : casters)
            for (int i = 0; i < caster.count; ++i) {
                low = glm::min(low, caster.corners[static_cast<std::size_t>(i)]);
                high = glm::max(high, caster.corners[static_cast<std::size_t>(i)]);
            }
    m_isEmpty = low.x > high.x;
    if (m_isEmpty) return;
    m_corner = low - Vec3(0.5f);
    m_scale = static_cast<float>(m_size) / (std::max(high.x - low.x, high.y - low.y) + 1);
    for (std::vector<Caster>& casters : *m_casters)
        for (Caster& caster : casters)
            for (int i = 0; i < caster.count; ++i) {
                Vec3& corner = caster.corners[static_cast<std::size_t>(i)];
                corner = {(corner.x - m_corner.x) * m_scale, (corner.y - m_corner.y) * m_scale, corner.z};
                caster.top = i == 0 ? corner.y : std::min(caster.top, corner.y);
                caster.bottom = i == 0 ? corner.y : std::max(caster.bottom, corner.y);
            }
}

void Shadows::Draw()
{
    Measure();
    if (m_isEmpty) return;
    m_nearness->resize(static_cast<std::size_t>(m_size) * static_cast<std::size_t>(m_size));
    InParallel((m_size + kRows - 1) / kRows, [&](int piece) {
        const int first = piece * kRows, after = std::min(first + kRows, m_size);
        std::fill(m_nearness->begin() + std::ptrdiff_t{first} * m_size, m_nearness->begin() + std::ptrdiff_t{after} * m_size,
                  std::numeric_limits<float>::lowest());
        const float from = static_cast<float>(first), to = static_cast<float>(after);
        for (const std::vector<Caster>& casters : *m_casters)
            for (const Caster& caster : casters) {
                if (caster.top >= to || caster.bottom <= from) continue;
                const Vec3 normal = glm::cross(caster.corners[1] - caster.corners[0], caster.corners[2] - caster.corners[0]);
                if (std::abs(normal.z) < 1e-6f) continue;
                const Vec2 slope = -Vec2(normal) / normal.z;
                const float atCorner = caster.corners[0].z - glm::dot(slope, Vec2(caster.corners[0]));
                std::array<Vec2, 4> points;
                for (std::size_t i = 0; i < points.size(); ++i) points[i] = Vec2(caster.corners[i]);
                const int last = static_cast<int>(std::min(to, std::ceil(caster.bottom)));
                for (int y = static_cast<int>(std::max(from, std::floor(caster.top))); y < last; ++y) {
                    const float middle = static_cast<float>(y) + 0.5f;
                    const auto [left, right] =
                        PixelsWithin({points.data(), static_cast<std::size_t>(caster.count)}, middle, m_size);
                    float* row = &(*m_nearness)[static_cast<std::size_t>(y) * static_cast<std::size_t>(m_size)];
                    for (int x = left; x < right; ++x)
                        row[x] = std::max(row[x], atCorner + slope.x * (static_cast<float>(x) + 0.5f) + slope.y * middle);
                }
            }
    });
    const int tiles = m_size / kTile;
    m_ranges->resize(static_cast<std::size_t>(tiles) * static_cast<std::size_t>(tiles));
    InParallel(tiles, [&](int tileY) { SumUp(tileY); });
}

// Calculates the range of depth around each tile. For most points, this range is enough to know whether they are in the sun.
void Shadows::SumUp(int tileY)
{
    const int tiles = m_size / kTile;
    // First for each group of four columns, then across three groups.
    const int top = tileY * kTile, bottom = std::min(top + kTile + 3, m_size);
    struct Range
    {
        Four low, high;
    };
    const auto group = [&](int x) {
        Range range{Four{} + std::numeric_limits<float>::max(), Four{} + std::numeric_limits<float>::lowest()};
        if (x >= m_size) return range;
        for (int y = top; y < bottom; ++y) {
            const Four nearness = Load<Four>(&(*m_nearness)[static_cast<std::size_t>(y * m_size + x)]);
            range = {__builtin_elementwise_min(range.low, nearness), __builtin_elementwise_max(range.high, nearness)};
        }
        return range;
    };
    Range first = group(0);
    for (int tileX = 0; tileX < tiles; ++tileX) {
        const Range second = group(tileX * kTile + 4), third = group((tileX + 1) * kTile);
        const Four low = __builtin_elementwise_min(first.low, second.low),
                   high = __builtin_elementwise_max(first.high, second.high);
        (*m_ranges)[static_cast<std::size_t>(tileY * tiles + tileX)] = {
            std::min({__builtin_reduce_min(low), third.low[0], third.low[1], third.low[2]}),
            std::max({__builtin_reduce_max(high), third.high[0], third.high[1], third.high[2]})};
        first = third;
    }
}

const Vec2& Shadows::RangeAt(int x, int y) const
{
    const auto tile = [](int cell) { return static_cast<unsigned>(cell) / kTile; };
    return (*m_ranges)[tile(y) * tile(m_size) + tile(x)];
}

Four Shadows::Sunlight(const FourVecs& points, const Vec3& normal) const
{
    if (m_isEmpty) return Four{} + 1;
    // Offset, so that a surface casts no shadow on itself.
    const Four x = points.x * m_scale + (normal.x * 2.5f - m_corner.x * m_scale - 1.5f),
               y = points.y * m_scale + (normal.y * 2.5f - m_corner.y * m_scale - 1.5f),
               height = points.z + (normal.z * 2.5f + 1) / m_scale;
    const float last = static_cast<float>(m_size - 4);
    if (__builtin_reduce_and((x >= 0) & (y >= 0) & (x < last) & (y < last))) {
        const FourBits left = __builtin_convertvector(x, FourBits), top = __builtin_convertvector(y, FourBits);
        const auto range = [&](int i) { return RangeAt(left[i], top[i]); };
        const Vec2 a = range(0), b = range(1), c = range(2), d = range(3);
        const FourBits isLit = Four{a.y, b.y, c.y, d.y} <= height;
        if (__builtin_reduce_and(isLit)) return Four{} + 1;
        if (__builtin_reduce_and(isLit | (Four{a.x, b.x, c.x, d.x} > height))) return isLit ? Four{} + 1 : Four{};
    }
    const auto at = [&](int i) { return SunlightAt(x[i], y[i], height[i]); };
    return {at(0), at(1), at(2), at(3)};
}

float Shadows::SunlightAt(float x, float y, float height) const
{
    const float last = static_cast<float>(m_size - 4);
    if (!(x >= 0 && y >= 0 && x < last && y < last)) return 1;
    // Averages 3 x 3 cells, the outer ones in part, for soft edges.
    const int left = static_cast<int>(x), top = static_cast<int>(y);
    const Vec2& range = RangeAt(left, top);
    if (range.y <= height) return 1;
    if (range.x > height) return 0;
    const float right = x - static_cast<float>(left), bottom = y - static_cast<float>(top);
    const Four across{1 - right, 1, 1, right}, down{1 - bottom, 1, 1, bottom};
    Four lit{};
    for (int i = 0; i < 4; ++i) {
        const Four nearest = Load<Four>(&(*m_nearness)[static_cast<std::size_t>((top + i) * m_size + left)]);
        const FourBits isLit = nearest <= height;
        lit += std::bit_cast<Four>(isLit & std::bit_cast<FourBits>(across)) * down[i];
    }
    return (lit[0] + lit[1] + lit[2] + lit[3]) / 9;
}

} // namespace kelmor
