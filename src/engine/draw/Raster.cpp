#include "engine/draw/Raster.h"

#include "engine/Fog.h"
#include "engine/Random.h"
#include "engine/Renderer.h"
#include "engine/draw/Parallel.h"
#include "engine/draw/Picture.h"
#include "engine/draw/Shadows.h"
#include "engine/draw/Tiles.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

namespace kelmor
{
namespace
{
constexpr int kBandRows = 16;      // rows of cells drawn at once; they fit into the processor's cache
constexpr float kFarthest = 10000; // for orthographic cameras, nearness is this minus the distance

Vec3 Squared(const Color& color) { return {color.r * color.r, color.g * color.g, color.b * color.b}; }

// A repeating texture of light and dark spots, with values from 0 to 1.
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
    Four operator()(Four x, Four y) const
    {
        x += 16 * kSize; // makes x positive, so that truncation rounds down
        y += 16 * kSize;
        const FourBits ix = __builtin_convertvector(x, FourBits), iy = __builtin_convertvector(y, FourBits);
        const Four right = x - __builtin_convertvector(ix, Four), bottom = y - __builtin_convertvector(iy, Four);
        const auto at = [&](int across, int down) {
            return Four{At(ix[0] + across, iy[0] + down), At(ix[1] + across, iy[1] + down), At(ix[2] + across, iy[2] + down),
                        At(ix[3] + across, iy[3] + down)};
        };
        const Four upper = at(0, 0) + (at(1, 0) - at(0, 0)) * right, lower = at(0, 1) + (at(1, 1) - at(0, 1)) * right;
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

// Returns the darkness of the joints between stones. They become invisible at a distance.
Four Joints(const Four& x, const Four& y, const Four& pixel)
{
    constexpr float kHeight = 0.85f, kLength = 1.9f, kWidth = 0.09f;
    const Four width = __builtin_elementwise_max(pixel * 1.2f, Four{} + kWidth), dark = 0.34f * kWidth / width;
    const auto isNear = [&](const Four& along, float period) { // whether a position is near one of the regularly spaced lines
        const Four rest = along - period * Floor(along / period);
        return Clamp(1.5f - __builtin_elementwise_min(rest, period - rest) / width, 0, 1);
    };
    const Four course = Floor(y / kHeight + 0.5f);
    return dark * __builtin_elementwise_max(isNear(y + kHeight / 2, kHeight), isNear(x + course * kLength * 0.37f, kLength));
}

const Vec3 kGlass(0.2f, 0.27f, 0.36f); // windows by day; squared, as m_sky

// Converts squared colour values to pixels.
FourBits Opaque(const FourVecs& colors)
{
    const auto bytes = [](const Four& squares) {
        return __builtin_convertvector(Clamp(__builtin_elementwise_sqrt(squares), 0, 1) * 255 + 0.5f, FourBits);
    };
    return bytes(colors.x) << 16 | bytes(colors.y) << 8 | bytes(colors.z) | static_cast<std::int32_t>(0xFF000000);
}

// Puts a colour over a pixel of which it covers one to four quarters.
void Blend(std::uint32_t& pixel, const Vec3& color, int covered)
{
    const auto over = static_cast<std::uint32_t>(Opaque(Spread(color))[0]);
    if (covered == 4) {
        pixel = over;
        return;
    }
    std::uint32_t mixed = 0;
    for (int shift = 0; shift < 32; shift += 8)
        mixed |= ((over >> shift & 0xFF) * static_cast<std::uint32_t>(covered) +
                  (pixel >> shift & 0xFF) * static_cast<std::uint32_t>(4 - covered) + 2) /
                     4
                 << shift;
    pixel = mixed;
}
} // namespace

Raster::Raster(const Camera& camera, const Vec3& toSun, const Vec3& sunlight, ShadowsOfAll shadows, Care care)
    : m_camera(camera), m_shadows(std::move(shadows)), m_toSun(toSun), m_sunlight(sunlight),
      m_sky(Squared(SceneLook::Of(camera).ambient)), m_earth(m_sky * Vec3(0.75f, 0.65f, 0.45f)),
      m_cell(care == Care::Moving ? 2 : 1), m_sharesColors(care == Care::Lively)
{
    const Rect pixels = camera.PixelRect();
    const Vec2 size = glm::ceil(pixels.Size());
    m_width = static_cast<int>(size.x + static_cast<float>(m_cell - 1)) / m_cell;
    m_height = static_cast<int>(size.y + static_cast<float>(m_cell - 1)) / m_cell;
    const float samples = 2 / static_cast<float>(m_cell); // per pixel in each direction
    m_middle = size / 2.0f * samples;
    m_pixelScale = camera.Magnification() * pixels.height;
    m_scale = m_pixelScale * samples;
    const Quat turn = camera.GetObject().Rotation();
    m_eye = camera.GetObject().Position();
    m_ahead = turn * Vec3(0, 0, 1);
    m_right = turn * Vec3(1, 0, 0);
    m_up = turn * Vec3(0, 1, 0);
    m_across = m_right / m_scale;
    m_down = -m_up / m_scale;
    m_corner = m_ahead - m_across * m_middle.x - m_down * m_middle.y;
    m_day = std::clamp((glm::dot(m_sky, Vec3(0.3f, 0.6f, 0.1f)) - 0.42f) * 20, 0.0f, 1.0f);
    const SceneLook scene = SceneLook::Of(camera);
    m_fog = Squared(scene.fogColor);
    m_fogStart = scene.fogStart;
    if (scene.fog && Fog::isAllowed && scene.fogEnd > scene.fogStart) m_fogGrowth = 1 / (scene.fogEnd - scene.fogStart);
}

void Raster::Add(std::vector<Seen>& faces, std::span<const Vec3> corners, const Surface& surface) const
{
    const Vec3 normal = glm::cross(corners[1] - corners[0], corners[2] - corners[0]);
    const float length = glm::length(normal);
    if (!(length > 0)) return;
    const bool isFlat = m_camera.isOrthographic;
    const Vec3 facing = normal / length;
    if (glm::dot(facing, isFlat ? m_ahead : corners[0] - m_eye) >= 0) return; // faces away from the camera

    // Cut off the part that is too near.
    Seen seen{.flat = {},
              .normal = facing,
              .solidity = surface.solidity,
              .kind = surface.kind,
              .receivesShadow = surface.receivesShadow};
    Flat& flat = seen.flat;
    const float nearest = std::max(m_camera.nearest, 0.01f);
    const auto add = [&](const Vec3& point) {
        const Vec2 sample = m_middle + Vec2(point.x, -point.y) * (m_scale / (isFlat ? 1 : point.z));
        flat.points[static_cast<std::size_t>(flat.count++)] = sample;
        flat.low = flat.count == 1 ? sample : glm::min(flat.low, sample);
        flat.high = flat.count == 1 ? sample : glm::max(flat.high, sample);
    };
    std::array<Vec3, 4> view;
    for (std::size_t i = 0; i < corners.size(); ++i) view[i] = m_camera.ToView(corners[i]);
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vec3 &a = view[i], &b = view[(i + 1) % corners.size()];
        if (a.z >= nearest) add(a);
        if ((a.z >= nearest) != (b.z >= nearest)) add(a + (b - a) * ((nearest - a.z) / (b.z - a.z)));
    }
    if (flat.count < 3 || !(flat.high.y > 0 && flat.low.y < static_cast<float>(m_height * 2)) ||
        !(flat.high.x > 0 && flat.low.x < static_cast<float>(m_width * 2)))
        return;

    // The ray of each sample is (x, y, 1). Where it meets the face's plane, 1 / distance is a linear function of x and y.
    const Vec3 upright(glm::dot(facing, m_right), glm::dot(facing, m_up), glm::dot(facing, m_ahead));
    const float away = glm::dot(upright, view[0]);
    const float divisor = isFlat ? upright.z : away;
    if (std::abs(divisor) < 1e-7f) return;
    flat.nearness = Vec3(upright.x, -upright.y, 0) / (m_scale * divisor);
    const float atMiddle = isFlat ? kFarthest - away / upright.z : upright.z / away;
    flat.nearness.z = atMiddle - glm::dot(Vec2(flat.nearness), m_middle);

    const Vec3 own = Squared(surface.color);
    if (surface.kind == Surface::Kind::Window) {
        seen.shade = glm::mix(own, kGlass * m_sky, m_day);
    } else {
        const float up = 0.5f + 0.5f * facing.y;
        seen.shade = own * (m_earth * (1 - up) + m_sky * up);
        seen.light = own * m_sunlight * std::max(0.0f, glm::dot(facing, m_toSun));
    }
    faces.push_back(seen);
}

// Calculates the colour at four points of a face.
FourVecs Raster::Shade(const Seen& seen, const Four& x, const Four& y) const
{
    const Four near = seen.flat.NearnessAt(x, y);
    const FourVecs ray = Spread(m_corner) + Spread(m_across) * x + Spread(m_down) * y;
    const Four distance = m_camera.isOrthographic ? kFarthest - near : 1 / near;
    const FourVecs point = Spread(m_eye) + (m_camera.isOrthographic ? ray + Spread(m_ahead) * (distance - 1) : ray * distance);

    FourVecs color = Spread(seen.shade);
    if (seen.light != Vec3(0)) {
        Four lit = Four{} + 1;
        const Shadows* any = m_shadows[m_shadows[0] ? 0 : 1].get();
        if (any && seen.receivesShadow) {
            const FourVecs fromSun = any->FromSun(point);
            const Vec3 normal = any->FromSun(seen.normal);
            for (const auto& shadows : m_shadows)
                if (shadows) lit = __builtin_elementwise_min(lit, shadows->Sunlight(fromSun, normal));
        }
        color += Spread(seen.light) * lit;
    }
    const Grain& grain = GrainOf();
    const bool isMasonry = seen.kind == Surface::Kind::Masonry;
    if (isMasonry || seen.kind == Surface::Kind::Rough) {
        // The pattern follows the ground, or the wall's width and height.
        const bool isGround = std::abs(seen.normal.y) > 0.9f;
        const Four along = isGround ? point.x : point.x + point.z, up = isGround ? point.z : point.y;
        color *= 0.74f + 0.32f * grain(along * 0.9f, up * 0.9f) + 0.2f * grain(along * 7, up * 7);
        if (isMasonry && !isGround) color *= 1 - Joints(along, up, distance / m_pixelScale);
    } else if (seen.kind == Surface::Kind::Water) {
        const Four waves = grain(point.x * 2.2f, point.z * 7), deep = grain(point.x * 0.7f + 90, point.z * 0.7f);
        const FourVecs away = point - Spread(m_eye);
        const Four length = __builtin_elementwise_sqrt(away.x * away.x + away.y * away.y + away.z * away.z);
        const Four flat = 1 + away.y / length; // 1 at the horizon, which the water reflects
        color = color * (0.8f + 0.4f * deep) + Spread(m_sky) * (0.35f * flat * flat * flat);
        color += Spread(m_sunlight) * (__builtin_elementwise_max(waves - 0.72f, Four{}) * 0.9f);
    }
    return color + (Spread(m_fog) - color) * Clamp((distance - m_fogStart) * m_fogGrowth, 0, 1);
}

// The visible face for each sample in a band of rows.
struct Raster::Band
{
    std::vector<float> nearness;
    std::vector<std::int32_t> faces; // index of the face; -1: none
    struct Shared                    // the colour of a face in two by two cells
    {
        std::int32_t face = -1, place = 0;
        Vec3 color{0};
    };
    std::array<Shared, 256> shared; // a few of them; others replace them
};

void Raster::SortIntoBands()
{
    m_bands->resize(static_cast<std::size_t>((m_height + kBandRows - 1) / kBandRows));
    for (std::vector<std::int32_t>& band : *m_bands) band.clear();
    const float last = static_cast<float>(m_bands->size()) - 1;
    for (std::size_t piece = 0; piece < m_faces->size(); ++piece)
        for (std::size_t i = 0; i < (*m_faces)[piece].size(); ++i) {
            const Flat& flat = (*m_faces)[piece][i].flat;
            const auto band = [&](float sample) {
                return static_cast<std::size_t>(std::clamp(sample / (2 * kBandRows), 0.0f, last));
            };
            for (std::size_t at = band(flat.low.y); at <= band(flat.high.y); ++at)
                (*m_bands)[at].push_back(static_cast<std::int32_t>(piece << kPieceShift | i));
        }
}

void Raster::FindFaces(Band& band, const Part& part) const
{
    const int width = m_width * 2, from = part.top, to = part.bottom;
    band.nearness.resize(static_cast<std::size_t>(width) * kBandRows * 2 + 4);
    band.faces.resize(band.nearness.size());
    for (int row = 0; row < (to - from) * 2; ++row) {
        std::fill_n(band.nearness.begin() + row * width + part.left * 2, (part.right - part.left) * 2, 0.0f);
        std::fill_n(band.faces.begin() + row * width + part.left * 2, (part.right - part.left) * 2, -1);
    }
    const float top = static_cast<float>(from * 2), bottom = static_cast<float>(to * 2);
    const float left = static_cast<float>(part.left * 2), right = static_cast<float>(part.right * 2);
    for (const std::int32_t face : (*m_bands)[static_cast<std::size_t>(from / kBandRows)]) {
        const Seen& seen = Face(face);
        const Flat& flat = seen.flat;
        if (flat.high.x <= left || flat.low.x >= right) continue;
        const int last = static_cast<int>(std::min(bottom, std::ceil(flat.high.y)));
        for (int y = static_cast<int>(std::max(top, std::floor(flat.low.y))); y < last; ++y) {
            const float middle = static_cast<float>(y) + 0.5f;
            auto [x, after] = PixelsWithin({flat.points.data(), static_cast<std::size_t>(flat.count)}, middle, width);
            x = std::max(x, part.left * 2);
            after = std::min(after, part.right * 2);
            if (x >= after) continue;
            const auto row = static_cast<std::size_t>(y - from * 2) * static_cast<std::size_t>(width);
            float* nearness = &band.nearness[row];
            std::int32_t* faces = &band.faces[row];
            if (seen.solidity < 1) {
                for (; x < after; ++x) {
                    const float own = flat.NearnessAt(Four{} + (static_cast<float>(x) + 0.5f), Four{} + middle)[0];
                    if (own <= nearness[x] || Chance(x / 2, y / 2) > seen.solidity) continue;
                    nearness[x] = own;
                    faces[x] = face;
                }
                continue;
            }
            const float step = flat.nearness.x;
            Four near = flat.NearnessAt(static_cast<float>(x) + Four{0.5f, 1.5f, 2.5f, 3.5f}, Four{} + middle);
            for (; x < after; x += 4, near += 4 * step) {
                const Four before = Load<Four>(nearness + x);
                const FourBits isNearer = (near > before) & (FourBits{0, 1, 2, 3} < after - x);
                Store(nearness + x, isNearer ? near : before);
                Store(faces + x, isNearer ? FourBits{} + face : Load<FourBits>(faces + x));
            }
        }
    }
}

void Raster::Paint(Picture& picture, Band& band, const Part& part)
{
    const int width = m_width * 2, from = part.top, to = part.bottom;
    for (int y = from; y < to; ++y) {
        const std::int32_t* faces = &band.faces[static_cast<std::size_t>((y - from) * 2 * width)];
        const float* near = &band.nearness[static_cast<std::size_t>((y - from) * 2 * width)];
        float* nearness = &(*m_nearness)[static_cast<std::size_t>(y * m_width)];
        for (int x = part.left; x < part.right; ++x) nearness[x] = near[x * 2];

        const auto samples = [&](int x) {
            return FourBits{faces[x * 2], faces[x * 2 + 1], faces[x * 2 + width], faces[x * 2 + width + 1]};
        };
        // Returns the face that fills a whole cell, or -1.
        const auto whole = [&](int x) {
            const std::int32_t *upper = faces + x * 2, *lower = upper + width;
            return upper[0] == upper[1] && upper[0] == lower[0] && upper[0] == lower[1] ? upper[0] : -1;
        };
        // The face that fills two by two cells, or -1.
        const bool hasFours = m_sharesColors && (y | 1) < to;
        const std::int32_t* fours = &band.faces[static_cast<std::size_t>(((y & ~1) - from) * 2 * width)];
        const auto four = [&](int x) {
            if (!hasFours || x % 2 != 0 || x + 1 >= part.right) return -1;
            const std::int32_t* first = fours + x * 2;
            FourBits isSame = Load<FourBits>(first) == *first;
            for (int row = 1; row < 4; ++row) isSame &= Load<FourBits>(first + row * width) == *first;
            return __builtin_reduce_and(isSame) ? *first : -1;
        };
        for (int x = part.left; x < part.right;) {
            if (const std::int32_t shared = four(x); shared >= 0) {
                int count = 1;
                while (count < 4 && four(x + 2 * count) == shared) ++count;
                if (y % 2 == 0) PaintFours(picture, Face(shared), x, y, count);
                x += 2 * count;
                continue;
            }
            if (m_sharesColors) {
                PaintShared(picture, band, x, y, samples(x));
                ++x;
                continue;
            }
            const std::int32_t face = whole(x);
            if (face < 0) {
                PaintEdge(picture, x, y, samples(x));
                ++x;
                continue;
            }
            int count = 1; // of cells that one sample is enough for, four at once
            while (count < 4 && x + count < part.right && whole(x + count) == face && four(x + count) < 0) ++count;
            const Four place = __builtin_elementwise_min(Four{0, 1, 2, 3}, Four{} + static_cast<float>(count - 1));
            const FourBits pixels =
                Opaque(Shade(Face(face), 2 * (static_cast<float>(x) + place) + 1, Four{} + static_cast<float>(y * 2 + 1)));
            PutRow(picture, x, y, pixels, count);
            x += count;
        }
    }
}

// A colour for each two by two pixels, up to four of them side by side.
void Raster::PaintFours(Picture& picture, const Seen& seen, int x, int y, int count) const
{
    const Four place = __builtin_elementwise_min(Four{0, 1, 2, 3}, Four{} + static_cast<float>(count - 1));
    const FourBits pixels =
        Opaque(Shade(seen, 4 * place + static_cast<float>(2 * x + 2), Four{} + static_cast<float>(2 * y + 2)));
    for (int row = y; row < y + 2; ++row)
        for (int i = 0; i < count; ++i) std::fill_n(picture.Row(row) + x + 2 * i, 2, static_cast<std::uint32_t>(pixels[i]));
}

// If a cell is larger than one pixel, a part of it may be outside the picture.
void Raster::Put(Picture& picture, int x, int y, int sample, std::int32_t pixel) const
{
    const int column = x * m_cell + sample % 2, row = y * m_cell + sample / 2;
    if (column < picture.Width() && row < picture.Height()) picture.Row(row)[column] = static_cast<std::uint32_t>(pixel);
}

// Fills up to four cells side by side.
void Raster::PutRow(Picture& picture, int x, int y, const FourBits& pixels, int count) const
{
    if (m_cell == 1) {
        std::memcpy(picture.Row(y) + x, &pixels, static_cast<std::size_t>(count) * sizeof(std::uint32_t));
        return;
    }
    const auto doubled = __builtin_shufflevector(pixels, pixels, 0, 0, 1, 1, 2, 2, 3, 3);
    const int some = std::min(2 * count, picture.Width() - 2 * x);
    for (int row = 2 * y; row < std::min(2 * y + 2, picture.Height()); ++row)
        std::memcpy(picture.Row(row) + 2 * x, &doubled, static_cast<std::size_t>(some) * sizeof(std::uint32_t));
}

// Draws a cell beside an edge. Each face has one colour in two by two cells.
void Raster::PaintShared(Picture& picture, Band& band, int x, int y, const FourBits& faces) const
{
    Vec3 sum(0);
    int covered = 0;
    const int place = (y / 2) << 16 | x / 2;
    for (int i = 0; i < 4; ++i) {
        const std::int32_t face = faces[i];
        if (face < 0) continue;
        ++covered;
        Band::Shared& shared = band.shared[(static_cast<std::size_t>(face) * 31 + static_cast<std::size_t>(place % 65521) * 7) %
                                           band.shared.size()];
        if (shared.face != face || shared.place != place) {
            const FourVecs color = Shade(Face(face), Four{} + static_cast<float>(x * 2 + i % 2) + 0.5f,
                                         Four{} + static_cast<float>(y * 2 + i / 2) + 0.5f);
            shared = {face, place, {color.x[0], color.y[0], color.z[0]}};
        }
        sum += shared.color;
    }
    if (covered > 0) Blend(picture.Row(y)[x], sum / static_cast<float>(covered), covered);
}

// Draws a cell with several faces.
void Raster::PaintEdge(Picture& picture, int x, int y, const FourBits& faces) const
{
    const Four across = static_cast<float>(x * 2) + Four{0.5f, 1.5f, 0.5f, 1.5f},
               down = static_cast<float>(y * 2) + Four{0.5f, 0.5f, 1.5f, 1.5f};
    FourVecs colors = Spread(Vec3(0));
    int covered = 0;
    for (int i = 0; i < 4; ++i) {
        const std::int32_t face = faces[i];
        if (face < 0) continue;
        ++covered;
        if ((i > 0 && faces[0] == face) || (i > 1 && faces[1] == face) || (i > 2 && faces[2] == face)) continue;
        const FourBits isOwn = faces == face;
        const FourVecs own = Shade(Face(face), isOwn ? across : Four{} + across[i], isOwn ? down : Four{} + down[i]);
        colors = {isOwn ? own.x : colors.x, isOwn ? own.y : colors.y, isOwn ? own.z : colors.z};
    }
    if (covered == 0) return;
    if (m_cell == 2) {
        const FourBits pixels = Opaque(colors);
        for (int i = 0; i < 4; ++i)
            if (faces[i] >= 0) Put(picture, x, y, i, pixels[i]);
        return;
    }
    // The mean of the samples. Where some have no face, the background is blended in.
    const auto mean = [&](const Four& part) {
        return Four{} + (part[0] + part[1] + part[2] + part[3]) / static_cast<float>(covered);
    };
    Blend(picture.Row(y)[x], {mean(colors.x)[0], mean(colors.y)[0], mean(colors.z)[0]}, covered);
}

void Raster::DrawBand(Picture& picture, std::span<const std::uint32_t> background, Band& band, const Part& part)
{
    FindFaces(band, part);
    band.shared.fill({});
    const int left = part.left * m_cell, right = std::min(part.right * m_cell, picture.Width());
    for (int y = part.top * m_cell; y < std::min({part.bottom * m_cell, picture.Height(), static_cast<int>(background.size())});
         ++y)
        std::fill(picture.Row(y) + left, picture.Row(y) + right, background[static_cast<std::size_t>(y)]);
    Paint(picture, band, part);
}

// Takes over what the other one knows about the parts that aren't drawn now.
void Raster::Continue(Raster& before)
{
    std::swap(*m_nearness, *before.m_nearness);
    if (m_cell == before.m_cell) return;
    const std::vector<float> others = *m_nearness;
    m_nearness->resize(static_cast<std::size_t>(m_width) * static_cast<std::size_t>(m_height));
    for (int y = 0; y < m_height; ++y)
        for (int x = 0; x < m_width; ++x)
            (*m_nearness)[static_cast<std::size_t>(y * m_width + x)] =
                others[static_cast<std::size_t>(y * m_cell / before.m_cell * before.m_width + x * m_cell / before.m_cell)];
}

void Raster::Draw(Picture& picture, std::span<const std::uint32_t> background, const Tiles& tiles, Raster* before)
{
    GrainOf();
    if (before)
        Continue(*before);
    else
        m_nearness->resize(static_cast<std::size_t>(m_width) * static_cast<std::size_t>(m_height));
    SortIntoBands();
    const int size = Tiles::kSize / m_cell;
    InParallel(static_cast<int>(m_bands->size()), [&](int piece) {
        thread_local Band band;
        const int from = piece * kBandRows, to = std::min(from + kBandRows, m_height);
        for (int top = from; top < to; top += size)
            tiles.VisitRow(top / size, [&](int first, int after) {
                DrawBand(picture, background, band,
                         {first * size, top, std::min(after * size, m_width), std::min(top + size, to)});
            });
    });
}

bool Raster::IsHidden(int x, int y, float distance) const
{
    x /= m_cell;
    y /= m_cell;
    if (x < 0 || y < 0 || x >= m_width || y >= m_height) return true;
    const float near =
        (*m_nearness)[static_cast<std::size_t>(y) * static_cast<std::size_t>(m_width) + static_cast<std::size_t>(x)];
    return near > NearnessOf(distance);
}

bool Raster::IsBetween(const Rect& pixels, float nearest, float farthest) const
{
    constexpr int kStep = 8; // pixels
    const int step = kStep / m_cell;
    const auto cell = [&](float at, int last) {
        return static_cast<int>(std::clamp(at / static_cast<float>(m_cell), 0.0f, static_cast<float>(last)));
    };
    const float low = NearnessOf(farthest), high = NearnessOf(nearest);
    const int right = cell(pixels.Right(), m_width), bottom = cell(pixels.Bottom(), m_height);
    for (int y = cell(pixels.y, m_height); y < bottom; y += step)
        for (int x = cell(pixels.x, m_width); x < right; x += step) {
            const float near = (*m_nearness)[static_cast<std::size_t>(y * m_width + x)];
            if (near >= low && near <= high) return true;
        }
    return false;
}

float Raster::NearnessOf(float distance) const { return m_camera.isOrthographic ? kFarthest - distance : 1 / distance; }

Four Raster::NearnessOfCells(int x, int y) const
{
    const float* row = &(*m_nearness)[static_cast<std::size_t>(std::min(y / m_cell, m_height - 1) * m_width)];
    const auto at = [&](int column) { return row[std::min(column / m_cell, m_width - 1)]; };
    return {at(x), at(x + 1), at(x + 2), at(x + 3)};
}

} // namespace kelmor
