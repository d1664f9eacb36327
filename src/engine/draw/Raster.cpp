#include "engine/draw/Raster.h"

#include "engine/Renderer.h"
#include "engine/draw/Picture.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cmath>
#include <cstring>
#include <limits>
#include <thread>

namespace kelmor
{
namespace
{
constexpr int kSamples = 2;   // of a pixel, in each direction: edges are smooth
constexpr int kBandRows = 16; // drawn at once: they fit the processor's own memory
constexpr int kShadowSize = 1536;
constexpr int kTile = 8, kTiles = kShadowSize / kTile;
constexpr float kFarthest = 10000; // without perspective nearness is the distance to there

using Four = float __attribute__((vector_size(16)));
using FourBits = std::int32_t __attribute__((vector_size(16)));

template <class Vector, class Part>
Vector Load(const Part* from)
{
    Vector vector;
    std::memcpy(&vector, from, sizeof vector);
    return vector;
}
template <class Vector, class Part>
void Store(Part* to, const Vector& vector)
{
    std::memcpy(to, &vector, sizeof vector);
}

Vec3 Squared(const Color& color) { return {color.r * color.r, color.g * color.g, color.b * color.b}; }

// Shares out pieces of work until none is left.
template <class Work>
void InParallel(int pieces, const Work& work)
{
    std::atomic<int> next = 0;
    const auto help = [&] {
        for (int piece; (piece = next++) < pieces;) work(piece);
    };
    std::vector<std::jthread> helpers;
    for (unsigned i = 1; i < std::min(std::thread::hardware_concurrency(), 8u); ++i) helpers.emplace_back(help);
    help();
}

// Clouds of light and dark from 0 to 1 that join at their edges.
class Grain
{
public:
    static constexpr int kSize = 256;
    Grain()
    {
        for (int size = 8; size <= kSize; size *= 2)
            for (int y = 0; y < kSize; ++y)
                for (int x = 0; x < kSize; ++x)
                    At(x, y) += Wave(x, y, size) * 0.5f * std::pow(8.0f / static_cast<float>(size), 0.6f);
        const auto [low, high] = std::ranges::minmax(m_values);
        for (float& value : m_values) value = (value - low) / (high - low);
    }
    float operator()(float x, float y) const
    {
        x += 16 * kSize; // above 0, where cutting off is rounding down
        y += 16 * kSize;
        const int ix = static_cast<int>(x), iy = static_cast<int>(y);
        const float right = x - static_cast<float>(ix), bottom = y - static_cast<float>(iy);
        const float upper = At(ix, iy) + (At(ix + 1, iy) - At(ix, iy)) * right;
        const float lower = At(ix, iy + 1) + (At(ix + 1, iy + 1) - At(ix, iy + 1)) * right;
        return upper + (lower - upper) * bottom;
    }

private:
    float& At(int x, int y) { return m_values[static_cast<std::size_t>((y & (kSize - 1)) * kSize + (x & (kSize - 1)))]; }
    float At(int x, int y) const { return const_cast<Grain*>(this)->At(x, y); }
    static float Wave(int x, int y, int size)
    {
        const float step = static_cast<float>(kSize) / static_cast<float>(size);
        const float px = static_cast<float>(x) / step, py = static_cast<float>(y) / step;
        const int ix = static_cast<int>(px), iy = static_cast<int>(py);
        const auto smooth = [](float share) { return share * share * (3 - 2 * share); };
        const float fx = smooth(px - static_cast<float>(ix)), fy = smooth(py - static_cast<float>(iy));
        return std::lerp(
            std::lerp(Chance(ix % size, iy % size, size), Chance((ix + 1) % size, iy % size, size), fx),
            std::lerp(Chance(ix % size, (iy + 1) % size, size), Chance((ix + 1) % size, (iy + 1) % size, size), fx), fy);
    }
    std::vector<float> m_values = std::vector<float>(kSize * kSize);
};
const Grain& GrainOf()
{
    static const Grain grain;
    return grain;
}

// How dark the joints between stones are; from far away they run together.
float Joints(Vec2 place, float pixel)
{
    constexpr float kHeight = 0.85f, kLength = 1.9f, kWidth = 0.09f;
    const float width = std::max(kWidth, pixel * 1.2f), dark = 0.34f * kWidth / width;
    const auto isNear = [&](float along, float period) { // to one of the lines that follow each other
        const float rest = along - period * std::floor(along / period);
        return std::clamp(1.5f - std::min(rest, period - rest) / width, 0.0f, 1.0f);
    };
    const float course = std::floor(place.y / kHeight + 0.5f);
    return dark * std::max(isNear(place.y + kHeight / 2, kHeight), isNear(place.x + course * kLength * 0.37f, kLength));
}

// The pixels of one row whose middles lie within a convex outline.
template <class Points>
std::pair<int, int> Span(const Points& points, int count, float y, int width)
{
    float left = std::numeric_limits<float>::max(), right = std::numeric_limits<float>::lowest();
    for (int i = 0; i < count; ++i) {
        const Vec2 a = points[static_cast<std::size_t>(i)], b = points[static_cast<std::size_t>(i + 1 == count ? 0 : i + 1)];
        if ((a.y <= y) == (b.y <= y)) continue;
        const float x = a.x + (b.x - a.x) * ((y - a.y) / (b.y - a.y));
        left = std::min(left, x);
        right = std::max(right, x);
    }
    if (left > right) return {0, 0};
    return {static_cast<int>(std::ceil(std::clamp(left, 0.0f, static_cast<float>(width)) - 0.5f)),
            static_cast<int>(std::ceil(std::clamp(right, 0.0f, static_cast<float>(width)) - 0.5f))};
}
} // namespace

Raster::Raster(const Camera& camera, const Vec3& toSun, const Vec3& sunlight)
    : m_camera(camera), m_toSun(toSun), m_sunlight(sunlight), m_sky(Squared(SceneLook::Current().ambient)),
      m_earth(m_sky * Vec3(0.75f, 0.65f, 0.45f))
{
    const Rect pixels = camera.PixelRect();
    m_width = static_cast<int>(std::ceil(pixels.width));
    m_height = static_cast<int>(std::ceil(pixels.height));
    m_scale = camera.Magnification() * pixels.height;
    const Quat turn = camera.GetObject().Rotation();
    m_eye = camera.GetObject().Position();
    m_ahead = turn * Vec3(0, 0, 1);
    m_right = turn * Vec3(1, 0, 0);
    m_up = turn * Vec3(0, 1, 0);
    m_sunRight = glm::normalize(glm::cross(std::abs(toSun.y) > 0.99f ? Vec3(0, 0, 1) : Vec3(0, 1, 0), toSun));
    m_sunUp = glm::cross(toSun, m_sunRight);
}

void Raster::Add(std::span<const Vec3> corners, const Surface& surface)
{
    const Vec3 normal = glm::cross(corners[1] - corners[0], corners[2] - corners[0]);
    const float length = glm::length(normal);
    if (!(length > 0)) return;
    if (surface.castsShadow) AddShadow(corners);

    const bool isFlat = m_camera.isOrthographic;
    const Vec3 facing = normal / length;
    if (glm::dot(facing, isFlat ? m_ahead : corners[0] - m_eye) >= 0) return; // seen from behind

    // Cut where it comes too near.
    Seen seen{.flat = {}, .normal = facing, .kind = surface.kind, .receivesShadow = surface.receivesShadow};
    Flat& flat = seen.flat;
    const float nearest = std::max(m_camera.nearest, 0.01f);
    const Vec2 middle = Vec2(m_width, m_height) / 2.0f;
    const auto add = [&](const Vec3& point) {
        const float scale = m_scale / (isFlat ? 1 : point.z);
        const Vec2 pixel = (middle + Vec2(point.x, -point.y) * scale) * static_cast<float>(kSamples);
        flat.points[static_cast<std::size_t>(flat.count++)] = pixel;
        flat.top = flat.count == 1 ? pixel.y : std::min(flat.top, pixel.y);
        flat.bottom = flat.count == 1 ? pixel.y : std::max(flat.bottom, pixel.y);
    };
    std::array<Vec3, 4> view;
    for (std::size_t i = 0; i < corners.size(); ++i) view[i] = m_camera.ToView(corners[i]);
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vec3 &a = view[i], &b = view[(i + 1) % corners.size()];
        if (a.z >= nearest) add(a);
        if ((a.z >= nearest) != (b.z >= nearest)) add(a + (b - a) * ((nearest - a.z) / (b.z - a.z)));
    }
    if (flat.count < 3 || flat.bottom <= 0 || flat.top >= static_cast<float>(m_height * kSamples)) return;

    // Every pixel's ray (x, y, 1) meets the face's plane: 1 / distance grows evenly over the picture.
    const Vec3 upright(glm::dot(facing, m_right), glm::dot(facing, m_up), glm::dot(facing, m_ahead));
    const float away = glm::dot(upright, view[0]);
    const Vec2 step = Vec2(upright.x, -upright.y) / (m_scale * static_cast<float>(kSamples));
    const float divisor = isFlat ? upright.z : away;
    if (std::abs(divisor) < 1e-7f) return;
    flat.nearness = Vec3(step, 0) / divisor;
    const float atMiddle = isFlat ? kFarthest - away / upright.z : upright.z / away;
    flat.nearness.z = atMiddle - glm::dot(Vec2(flat.nearness), middle * static_cast<float>(kSamples));

    const Vec3 own = Squared(surface.color);
    if (surface.kind == Surface::Kind::Shining) {
        seen.shade = own;
    } else {
        const float up = 0.5f + 0.5f * facing.y;
        seen.shade = own * (m_earth * (1 - up) + m_sky * up);
        seen.light = own * m_sunlight * std::max(0.0f, glm::dot(facing, m_toSun));
    }
    m_faces.push_back(seen);
}

// ---- shadows

void Raster::AddShadow(std::span<const Vec3> corners)
{
    Caster caster{.count = static_cast<int>(corners.size())};
    for (std::size_t i = 0; i < corners.size(); ++i)
        caster.corners[i] = {glm::dot(corners[i], m_sunRight), glm::dot(corners[i], m_sunUp), glm::dot(corners[i], m_toSun)};
    m_casters.push_back(caster);
}

// How near to the sun the first thing is that its rays meet.
void Raster::DrawShadows()
{
    if (m_casters.empty()) return;
    Vec3 low(std::numeric_limits<float>::max()), high(std::numeric_limits<float>::lowest());
    for (const Caster& caster : m_casters)
        for (int i = 0; i < caster.count; ++i) {
            low = glm::min(low, caster.corners[static_cast<std::size_t>(i)]);
            high = glm::max(high, caster.corners[static_cast<std::size_t>(i)]);
        }
    m_shadowCorner = low - Vec3(0.5f);
    m_shadowScale = kShadowSize / (std::max(high.x - low.x, high.y - low.y) + 1);
    m_shadows.assign(static_cast<std::size_t>(kShadowSize) * kShadowSize, std::numeric_limits<float>::lowest());

    constexpr int kRows = 48;
    InParallel(kShadowSize / kRows, [&](int piece) {
        const float from = static_cast<float>(piece * kRows), to = from + kRows;
        for (const Caster& caster : m_casters) {
            std::array<Vec2, 4> points;
            float top = to, bottom = from;
            for (int i = 0; i < caster.count; ++i) {
                const auto corner = static_cast<std::size_t>(i);
                points[corner] = Vec2(caster.corners[corner] - m_shadowCorner) * m_shadowScale;
                top = std::min(top, points[corner].y);
                bottom = std::max(bottom, points[corner].y);
            }
            if (top >= to || bottom <= from) continue;
            const Vec3 normal = glm::cross(caster.corners[1] - caster.corners[0], caster.corners[2] - caster.corners[0]);
            if (std::abs(normal.z) < 1e-6f) continue;
            const Vec2 slope = -Vec2(normal) / (normal.z * m_shadowScale);
            const float first = caster.corners[0].z - glm::dot(slope, points[0]);
            const int last = static_cast<int>(std::min(to, std::ceil(bottom)));
            for (int y = static_cast<int>(std::max(from, std::floor(top))); y < last; ++y) {
                const float middle = static_cast<float>(y) + 0.5f;
                const auto [left, right] = Span(points, caster.count, middle, kShadowSize);
                float* row = &m_shadows[static_cast<std::size_t>(y) * kShadowSize];
                for (int x = left; x < right; ++x)
                    row[x] = std::max(row[x], first + slope.x * (static_cast<float>(x) + 0.5f) + slope.y * middle);
            }
        }
    });
}

// For most points a look at the whole neighbourhood is enough.
void Raster::SumUpShadows()
{
    if (m_shadows.empty()) return;
    m_shadowRanges.resize(static_cast<std::size_t>(kTiles) * kTiles);
    InParallel(kTiles, [&](int tileY) {
        for (int tileX = 0; tileX < kTiles; ++tileX) {
            Vec2 range(std::numeric_limits<float>::max(), std::numeric_limits<float>::lowest());
            for (int y = tileY * kTile; y < std::min((tileY + 1) * kTile + 3, kShadowSize); ++y)
                for (int x = tileX * kTile; x < std::min((tileX + 1) * kTile + 3, kShadowSize); ++x) {
                    const float shadow = m_shadows[static_cast<std::size_t>(y * kShadowSize + x)];
                    range = {std::min(range.x, shadow), std::max(range.y, shadow)};
                }
            m_shadowRanges[static_cast<std::size_t>(tileY * kTiles + tileX)] = range;
        }
    });
}

float Raster::Sunlight(const Vec3& point) const
{
    if (m_shadows.empty()) return 1;
    const float height = glm::dot(point, m_toSun) + 1 / m_shadowScale; // a surface doesn't hide itself
    const float x = (glm::dot(point, m_sunRight) - m_shadowCorner.x) * m_shadowScale - 1.5f,
                y = (glm::dot(point, m_sunUp) - m_shadowCorner.y) * m_shadowScale - 1.5f;
    if (!(x >= 0 && y >= 0 && x < kShadowSize - 4 && y < kShadowSize - 4)) return 1;
    // Three by three of them, the outer ones by their shares: soft edges without steps.
    const int left = static_cast<int>(x), top = static_cast<int>(y);
    const Vec2 range = m_shadowRanges[static_cast<std::size_t>(top / kTile * kTiles + left / kTile)];
    if (range.y <= height) return 1;
    if (range.x > height) return 0;
    const float right = x - static_cast<float>(left), bottom = y - static_cast<float>(top);
    const Four across{1 - right, 1, 1, right}, down{1 - bottom, 1, 1, bottom};
    Four lit{};
    for (int i = 0; i < 4; ++i) {
        const Four nearest = Load<Four>(&m_shadows[static_cast<std::size_t>((top + i) * kShadowSize + left)]);
        const FourBits isLit = nearest <= height;
        lit += std::bit_cast<Four>(isLit & std::bit_cast<FourBits>(across)) * down[i];
    }
    return (lit[0] + lit[1] + lit[2] + lit[3]) / 9;
}

// ---- the picture

Vec3 Raster::Shade(const Seen& seen, float x, float y) const
{
    const float near = seen.flat.NearnessAt(x, y);
    const Vec2 across = (Vec2(x, y) / static_cast<float>(kSamples) - Vec2(m_width, m_height) / 2.0f) / m_scale;
    const Vec3 ray = m_right * across.x - m_up * across.y;
    const float distance = m_camera.isOrthographic ? kFarthest - near : 1 / near;
    const Vec3 point = m_camera.isOrthographic ? m_eye + ray + m_ahead * distance : m_eye + (ray + m_ahead) * distance;

    Vec3 color = seen.shade;
    if (seen.light != Vec3(0))
        color += seen.light * (seen.receivesShadow ? Sunlight(point + seen.normal * (2.5f / m_shadowScale)) : 1);
    const Grain& grain = GrainOf();
    const bool isMasonry = seen.kind == Surface::Kind::Masonry;
    if (isMasonry || seen.kind == Surface::Kind::Rough) {
        // Along the ground, or along the wall and upwards.
        const Vec2 place = std::abs(seen.normal.y) > 0.9f ? Vec2(point.x, point.z) : Vec2(point.x + point.z, point.y);
        color *= 0.74f + 0.32f * grain(place.x * 0.9f, place.y * 0.9f) + 0.2f * grain(place.x * 7, place.y * 7);
        if (isMasonry && std::abs(seen.normal.y) <= 0.9f) color *= 1 - Joints(place, distance / m_scale);
    } else if (seen.kind == Surface::Kind::Water) {
        const float waves = grain(point.x * 2.2f, point.z * 7), deep = grain(point.x * 0.7f + 90, point.z * 0.7f);
        const float flat = 1 + glm::normalize(point - m_eye).y; // 1 at the horizon, which it mirrors
        color = color * (0.8f + 0.4f * deep) + m_sky * (0.35f * flat * flat * flat);
        color += m_sunlight * (std::max(0.0f, waves - 0.72f) * 0.9f);
    }
    const SceneLook& scene = SceneLook::Current();
    if (scene.fog && scene.fogEnd > scene.fogStart) {
        const float share = std::clamp((distance - scene.fogStart) / (scene.fogEnd - scene.fogStart), 0.0f, 1.0f);
        color = glm::mix(color, Squared(scene.fogColor), share);
    }
    return color;
}

struct Raster::Band
{
    std::vector<float> nearness;
    std::vector<std::int32_t> faces; // -1: none
};

void Raster::DrawBand(Picture& picture, Band& band, int from, int to)
{
    const int width = m_width * kSamples;
    band.nearness.assign(static_cast<std::size_t>(width) * kBandRows * kSamples, 0);
    band.faces.assign(band.nearness.size(), -1);
    const float top = static_cast<float>(from * kSamples), bottom = static_cast<float>(to * kSamples);
    for (std::size_t i = 0; i < m_faces.size(); ++i) {
        const Flat& flat = m_faces[i].flat;
        if (flat.top >= bottom || flat.bottom <= top) continue;
        const int last = static_cast<int>(std::min(bottom, std::ceil(flat.bottom)));
        for (int y = static_cast<int>(std::max(top, std::floor(flat.top))); y < last; ++y) {
            const float middle = static_cast<float>(y) + 0.5f;
            const auto [left, right] = Span(flat.points, flat.count, middle, width);
            const auto row = static_cast<std::size_t>(y - from * kSamples) * static_cast<std::size_t>(width);
            float* nearness = &band.nearness[row];
            std::int32_t* faces = &band.faces[row];
            const auto face = static_cast<std::int32_t>(i);
            const float first = flat.NearnessAt(0.5f, middle), step = flat.nearness.x;
            int x = left;
            Four near = first + step * (static_cast<float>(x) + Four{0, 1, 2, 3});
            for (; x + 4 <= right; x += 4, near += 4 * step) {
                const Four before = Load<Four>(nearness + x);
                const FourBits isNearer = near > before;
                Store(nearness + x, isNearer ? near : before);
                Store(faces + x, isNearer ? FourBits{} + face : Load<FourBits>(faces + x));
            }
            for (int k = 0; x < right; ++x, ++k)
                if (near[k] > nearness[x]) {
                    nearness[x] = near[k];
                    faces[x] = face;
                }
        }
    }

    static_assert(kSamples == 2);
    for (int y = from; y < to; ++y) {
        std::uint32_t* pixels = picture.Row(y);
        float* nearness = &m_nearness[static_cast<std::size_t>(y) * static_cast<std::size_t>(m_width)];
        const auto row = static_cast<std::size_t>((y - from) * kSamples) * static_cast<std::size_t>(width);
        for (int x = 0; x < m_width; ++x) {
            const std::size_t first = row + static_cast<std::size_t>(x * kSamples),
                              second = first + static_cast<std::size_t>(width);
            const std::array faces{band.faces[first], band.faces[first + 1], band.faces[second], band.faces[second + 1]};
            nearness[x] = band.nearness[first];
            const auto shade = [&](std::int32_t face, float across, float down) {
                return Shade(m_faces[static_cast<std::size_t>(face)], static_cast<float>(x * kSamples) + across,
                             static_cast<float>(y * kSamples) + down);
            };
            constexpr int kAll = kSamples * kSamples;
            Vec3 sum(0);
            int covered = 0;
            if (faces[0] == faces[1] && faces[0] == faces[2] && faces[0] == faces[3]) { // one look is enough
                if (faces[0] < 0) continue;
                covered = kAll;
                sum = shade(faces[0], 1, 1) * static_cast<float>(kAll);
            } else {
                std::array<Vec3, kAll> colors;
                for (std::size_t i = 0; i < kAll; ++i) {
                    if (faces[i] < 0) continue;
                    ++covered;
                    const auto same = static_cast<std::size_t>(std::ranges::find(faces, faces[i]) - faces.begin());
                    colors[i] = same < i ? colors[same]
                                         : shade(faces[i], static_cast<float>(i % kSamples) + 0.5f,
                                                 static_cast<float>(i / kSamples) + 0.5f);
                    sum += colors[i];
                }
            }
            if (!covered) continue;
            const float alpha = static_cast<float>(covered) / kAll;
            Four color = __builtin_elementwise_sqrt(Four{sum.b, sum.g, sum.r, 0} / static_cast<float>(covered));
            color[3] = 1;
            color = __builtin_elementwise_min(color, Four{1, 1, 1, 1}) * (alpha * 255) + 0.5f;
            if (covered < kAll)
                for (int i = 0; i < 4; ++i) color[i] += static_cast<float>(pixels[x] >> (i * 8) & 0xFF) * (1 - alpha);
            const FourBits bytes = __builtin_convertvector(color, FourBits) << FourBits{0, 8, 16, 24};
            pixels[x] = static_cast<std::uint32_t>(bytes[0] | bytes[1] | bytes[2] | bytes[3]);
        }
    }
}

void Raster::Draw(Picture& picture)
{
    DrawShadows();
    SumUpShadows();
    GrainOf();
    m_nearness.assign(static_cast<std::size_t>(m_width) * static_cast<std::size_t>(m_height), 0);
    InParallel((m_height + kBandRows - 1) / kBandRows, [&](int piece) {
        thread_local Band band;
        DrawBand(picture, band, piece * kBandRows, std::min((piece + 1) * kBandRows, m_height));
    });
}

bool Raster::IsHidden(int x, int y, float distance) const
{
    if (x < 0 || y < 0 || x >= m_width || y >= m_height) return true;
    const float near =
        m_nearness[static_cast<std::size_t>(y) * static_cast<std::size_t>(m_width) + static_cast<std::size_t>(x)];
    return near > (m_camera.isOrthographic ? kFarthest - distance : 1 / distance);
}

} // namespace kelmor
