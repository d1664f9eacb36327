#include "engine/draw/Sprites.h"

#include "engine/Camera.h"
#include "engine/Particles.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Parallel.h"
#include "engine/draw/Raster.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <glm/gtc/quaternion.hpp>
#include <span>
#include <vector>

namespace kelmor
{
namespace
{
using Form = Particles::Form;

constexpr float kLongest = 0.08f; // half a shard's length in heights of the picture; longer ones fade, twice that is invisible

// A particle or a piece of a trail in the picture. Its own coordinates range from -1 to 1.
struct Sprite
{
    Form form;
    bool isBand; // a piece of a trail: opaque in the middle, thinner towards its edges
    Vec2 center;
    Vec2 acrossX, acrossY;    // change of its own coordinates per pixel to the right and downwards
    float top, bottom, reach; // in pixels; reach: half the width
    float sharpness;          // half the width in pixels
    float nearness;           // at the centre
    Vec2 nearer = Vec2(0);    // change per pixel if it lies on the ground; calculated from its own axes
    Vec3 color;               // 0 to 255, multiplied with the opacity
    float opacity, shine;
};

// The visible sprites, with values derived from their axes.
class SpriteList
{
public:
    SpriteList(const Rect& pixels, bool fadesAtEdges) : m_pixels(pixels), m_fadesAtEdges(fadesAtEdges) {}
    std::vector<Sprite> sprites;

protected:
    void Put(Sprite sprite, const Vec2& x, const Vec2& y, const Color& color)
    {
        const float area = x.x * y.y - x.y * y.x;
        const Vec2 reach = glm::abs(x) + glm::abs(y);
        if (std::abs(area) < 0.05f || sprite.center.x + reach.x < 0 || sprite.center.x - reach.x > m_pixels.width) return;
        sprite.top = sprite.center.y - reach.y;
        sprite.bottom = sprite.center.y + reach.y;
        if (sprite.bottom < 0 || sprite.top > m_pixels.height) return;
        sprite.reach = reach.x;
        sprite.acrossX = Vec2(y.y, -x.y) / area;
        sprite.acrossY = Vec2(-y.x, x.x) / area;
        sprite.sharpness = std::abs(area) / std::max(glm::length(x), glm::length(y));
        sprite.nearer = {glm::dot(sprite.acrossX, sprite.nearer), glm::dot(sprite.acrossY, sprite.nearer)};
        sprite.opacity = std::min(color.a, 1.0f) * (m_fadesAtEdges ? ShareInside(sprite.center, reach) : 1);
        if (sprite.opacity <= 0) return;
        sprite.color = Vec3(color.r, color.g, color.b) * (255 * sprite.opacity);
        sprites.push_back(sprite);
    }
    // Adds a sprite that becomes longer with its speed.
    void PutStretched(const Sprite& sprite, const Vec2& flight, float width, const Color& color)
    {
        const float length = glm::length(flight);
        const Vec2 along = length > 0.01f ? flight / length : Vec2(1, 0);
        Put(sprite, along * std::max(length, width), Vec2(-along.y, along.x) * width, color);
    }
    const Rect m_pixels;

private:
    // Returns 1 for a sprite inside the picture and 0 if a sixteenth of its size is outside.
    float ShareInside(const Vec2& center, const Vec2& reach) const
    {
        const Vec2 middle = m_pixels.Size() / 2.0f;
        const Vec2 outside = (glm::abs(center - middle) + reach - middle) / (2.0f * reach);
        return std::clamp(1 - 16 * std::max(outside.x, outside.y), 0.0f, 1.0f);
    }
    const bool m_fadesAtEdges;
};

class Gatherer : public SpriteList
{
public:
    Gatherer(const Camera& camera, const Raster& raster, const Rect& pixels)
        : SpriteList(pixels, camera.stage && camera.Target()), // nothing may reveal the edges of a model's picture
          m_camera(camera), m_raster(raster), m_scale(camera.Magnification() * pixels.height),
          m_toView(glm::conjugate(camera.GetObject().Rotation()))
    {}

    void Add(const Particles& emitter)
    {
        emitter.ForEach([&](const Particles::Seen& seen) {
            if (seen.color.a <= 0 || seen.size <= 0) return;
            const Vec3 view = m_camera.ToView(seen.place);
            if (view.z < m_camera.nearest) return;
            const float scale = Scale(view.z), turn = glm::radians(seen.turn);
            // Moves effects on a character in front of it.
            const float bias = emitter.isFlat ? view.z * 0.02f : seen.size + 0.8f;
            Sprite sprite{.form = emitter.form,
                          .isBand = false,
                          .center = Pixel(view),
                          .nearness = m_raster.NearnessOf(std::max(view.z - bias, 0.01f)),
                          .shine = emitter.shine};
            if (emitter.isFlat) {
                const Vec3 right = m_toView * Vec3(seen.size, 0, 0), ahead = m_toView * Vec3(0, 0, seen.size);
                const auto flat = [&](const Vec3& along) { // projects an axis on the ground
                    return (Vec2(along.x, -along.y) - Vec2(view.x, -view.y) * (along.z / view.z)) * scale;
                };
                sprite.nearer = -Vec2(right.z, ahead.z) / (m_camera.isOrthographic ? 1 : view.z * view.z);
                Put(sprite, flat(right), flat(ahead), seen.color);
            } else if (emitter.stretch > 0) {
                const Vec3 speed = m_toView * seen.speed;
                const Vec2 flight = Vec2(speed.x, -speed.y) * (scale * emitter.stretch / 2);
                // Rain close to the camera would hide the picture.
                const float length = glm::length(flight) / (kLongest * m_pixels.height);
                const float opacity = seen.color.a * std::clamp(2 - length, 0.0f, 1.0f);
                if (opacity > 0) PutStretched(sprite, flight, seen.size * scale, seen.color.WithAlpha(opacity));
            } else {
                const Vec2 x = Vec2(std::cos(turn), std::sin(turn)) * (seen.size * scale);
                Put(sprite, x, {-x.y, x.x}, seen.color);
            }
        });
    }

    void Add(const Trail& trail)
    {
        const std::vector<Trail::Edge>& edges = trail.Edges();
        for (std::size_t i = 1; i < edges.size(); ++i) {
            const Trail::Edge &before = edges[i - 1], &after = edges[i];
            const Vec3 a = m_camera.ToView((before.from + before.to) / 2.0f),
                       b = m_camera.ToView((after.from + after.to) / 2.0f);
            if (std::min(a.z, b.z) < m_camera.nearest) continue;
            const Vec2 from = Pixel(a), to = Pixel(b);
            const Vec3 edge = m_toView * (after.to - after.from) * (Scale(b.z) / 2);
            Vec2 along = (to - from) / 2.0f, side(edge.x, -edge.y);
            const float length = glm::length(along);
            if (length < 0.05f) continue;
            // A trail seen from its edge still needs a visible width.
            const Vec2 across = Vec2(-along.y, along.x) / length;
            const float width = std::max(std::abs(glm::dot(side, across)), glm::length(side) * 0.3f);
            Put({.form = Form::Disc,
                 .isBand = true,
                 .center = (from + to) / 2.0f,
                 .nearness = m_raster.NearnessOf(std::max((a.z + b.z) / 2 - 0.3f, 0.01f)),
                 .shine = trail.shine},
                along, across * width, trail.ColorAt(after.age));
        }
    }

private:
    float Scale(float distance) const { return m_camera.isOrthographic ? m_scale : m_scale / distance; }
    Vec2 Pixel(const Vec3& view) const { return m_pixels.Size() / 2.0f + Vec2(view.x, -view.y) * Scale(view.z); }

    const Camera& m_camera;
    const Raster& m_raster;
    const float m_scale;
    const Quat m_toView;
};

class FlatGatherer : public SpriteList
{
public:
    FlatGatherer(const Matrix& toPixels, const Rect& pixels)
        : SpriteList(pixels, false), m_toPixels(toPixels), m_scale(glm::length(Vec3(toPixels[1])))
    {}

    void Add(const Particles& emitter)
    {
        constexpr float kFlat = 0.3f; // ratio of height to width of a ring on the ground
        emitter.ForEach([&](const Particles::Seen& seen) {
            if (seen.color.a <= 0 || seen.size <= 0) return;
            const Sprite sprite{.form = emitter.form,
                                .isBand = false,
                                .center = Vec2(m_toPixels * Vec4(seen.place, 1)),
                                .shine = emitter.shine};
            const float turn = glm::radians(seen.turn), size = seen.size * m_scale;
            const Vec2 x = Vec2(std::cos(turn), std::sin(turn)) * size;
            if (emitter.isFlat)
                Put(sprite, {size, 0}, {0, size * kFlat}, seen.color);
            else if (emitter.stretch > 0)
                PutStretched(sprite, Vec2(m_toPixels * Vec4(seen.speed, 0)) * (emitter.stretch / 2), size, seen.color);
            else
                Put(sprite, x, {-x.y, x.x}, seen.color);
        });
    }

private:
    const Matrix m_toPixels;
    const float m_scale;
};

// Returns the opacity at four points, given in the sprite's own coordinates.
Four Cover(const Sprite& sprite, const Four& x, const Four& y)
{
    const auto size = [](const Four& value) { return __builtin_elementwise_abs(value); };
    const auto inside = [&](const Four& distance) { return Clamp((1 - distance) * sprite.sharpness + 0.5f, 0, 1); };
    if (sprite.isBand) return Clamp((1 - size(x)) * 1000 + 1, 0, 1) * Clamp((1 - size(y)) * 2, 0, 1);
    const Four away = __builtin_elementwise_sqrt(x * x + y * y);
    switch (sprite.form) {
    case Form::Shard:
        return inside(size(x) + size(y));
    case Form::Disc:
        return inside(away);
    case Form::Glow: {
        const Four left = Clamp(1 - away, 0, 1);
        return left * left * (3 - 2 * left);
    }
    case Form::Ring:
        return inside(away) * Clamp((away - 0.86f) * sprite.sharpness + 0.5f, 0, 1);
    case Form::Star: {
        const Four root = __builtin_elementwise_sqrt(size(x)) + __builtin_elementwise_sqrt(size(y));
        return Clamp((1 - root) * sprite.sharpness + 0.5f, 0, 1);
    }
    case Form::Dome: {
        const Four square = away * away;
        return inside(away) * (0.16f + 0.84f * square * square * square);
    }
    }
    return Four{};
}

// Adds colour to a pixel: blue, green and red, and the share that remains of what is behind.
void Mix(std::uint32_t& pixel, const Four& color)
{
    using Bytes = std::uint8_t __attribute__((vector_size(4)));
    const Four before = __builtin_convertvector(std::bit_cast<Bytes>(pixel), Four);
    const Four mixed = before * color[3] + Four{color[0], color[1], color[2], 255 * (1 - color[3])} + 0.5f;
    pixel =
        std::bit_cast<std::uint32_t>(__builtin_convertvector(__builtin_convertvector(Clamp(mixed, 0, 255), FourBits), Bytes));
}

// Without a raster nothing hides the sprite.
void PaintRow(const Sprite& sprite, const Raster* raster, std::uint32_t* pixels, int first, int count, int y)
{
    const float middle = static_cast<float>(y) + 0.5f - sprite.center.y;
    const int from = std::max(first, static_cast<int>(sprite.center.x - sprite.reach));
    const int to = std::min(first + count, static_cast<int>(std::ceil(sprite.center.x + sprite.reach)));
    const float kept = 1 - sprite.shine;
    for (int x = from; x < to; x += 4) {
        const Four right = static_cast<float>(x) - sprite.center.x + Four{0.5f, 1.5f, 2.5f, 3.5f};
        Four cover = Cover(sprite, right * sprite.acrossX.x + middle * sprite.acrossY.x,
                           right * sprite.acrossX.y + middle * sprite.acrossY.y);
        cover = cover <= 0.004f ? Four{} : cover;
        if (__builtin_reduce_max(cover) <= 0) continue;
        if (raster) {
            const Four own = sprite.nearness + right * sprite.nearer.x + middle * sprite.nearer.y;
            cover = raster->Nearness(x, y) > own ? Four{} : cover;
        }
        const Four left = 1 - cover * (sprite.opacity * kept);
        MixFour(pixels + (x - first), to - x, left,
                {sprite.color.b * cover, sprite.color.g * cover, sprite.color.r * cover, 255 * (1 - left)});
    }
}

// Large soft sprites, such as mist. Their colours are calculated for every eighth pixel in each direction and blended between,
// which takes a fraction of the time and looks the same.
class Haze
{
public:
    static bool Takes(const Sprite& sprite) { return sprite.form == Form::Glow && !sprite.isBand && sprite.sharpness > 60; }

    Haze(std::span<const Sprite> sprites, std::shared_ptr<const Raster> raster, int width, int height)
        : m_raster(std::move(raster)), m_columns((width / kStep + 8) / 4 * 4), m_rows(height / kStep + 2),
          m_places(static_cast<std::size_t>(m_columns) * static_cast<std::size_t>(m_rows))
    {
        InParallel(m_rows, [&](int row) { Fill(sprites, row); });
    }

    void Paint(std::uint32_t* pixels, int first, int y, int count) const
    {
        const float down = static_cast<float>(y % kStep) / kStep;
        const Place* upper = &At(0, y / kStep);
        const Place* lower = upper + m_columns;
        for (int x = first; x < first + count;) {
            const int column = x / kStep, after = std::min((column + 1) * kStep, first + count);
            const std::array places{&upper[column], &upper[column + 1], &lower[column], &lower[column + 1]};
            if (std::ranges::all_of(places, [](const Place* place) { return !place->isMisty; })) {
                x = after;
                continue;
            }
            const Four near{places[0]->nearness, places[1]->nearness, places[2]->nearness, places[3]->nearness};
            // Where all is on about the same surface, the mist changes evenly.
            constexpr float kAlike = 0.015f;
            const float nearest = __builtin_reduce_max(near), farthest = __builtin_reduce_min(near);
            bool isEven = nearest - farthest < kAlike * nearest;
            for (int i = x; isEven && i < after; i += 4) {
                const Four own = m_raster->Nearness(i, y);
                isEven =
                    __builtin_reduce_max(own) < farthest * (1 + kAlike) && __builtin_reduce_min(own) > nearest * (1 - kAlike);
            }
            if (isEven) {
                const Four left = places[0]->mist + (places[2]->mist - places[0]->mist) * down,
                           right = places[1]->mist + (places[3]->mist - places[1]->mist) * down;
                for (; x < after; ++x) Mix(pixels[x - first], left + (right - left) * (static_cast<float>(x % kStep) / kStep));
                continue;
            }
            for (; x < after; ++x) {
                const float right = static_cast<float>(x % kStep) / kStep;
                Four weights{(1 - right) * (1 - down), right * (1 - down), (1 - right) * down, right * down};
                // Places on the same surface as the pixel count more, so that the haze ends at the outlines of what is before
                // it.
                const float own = m_raster->Nearness(x, y)[0];
                const Four apart = __builtin_elementwise_abs(near - own) / (own + 1e-6f);
                weights = (weights + 0.01f) / (apart * apart + 1e-3f);
                weights /= weights[0] + weights[1] + weights[2] + weights[3];
                Mix(pixels[x - first], places[0]->mist * weights[0] + places[1]->mist * weights[1] +
                                           places[2]->mist * weights[2] + places[3]->mist * weights[3]);
            }
        }
    }

private:
    static constexpr int kStep = 8; // pixels
    struct Place
    {
        Four mist{0, 0, 0, 1}; // blue, green and red to add, and what remains of the colour behind
        float nearness = 0;
        bool isMisty = false;
    };
    const Place& At(int column, int row) const { return m_places[static_cast<std::size_t>(row * m_columns + column)]; }

    void Fill(std::span<const Sprite> sprites, int row)
    {
        Place* places = &m_places[static_cast<std::size_t>(row * m_columns)];
        const int y = row * kStep;
        for (int column = 0; column < m_columns; ++column) places[column].nearness = m_raster->Nearness(column * kStep, y)[0];
        const float at = static_cast<float>(y) + 0.5f;
        for (const Sprite& sprite : sprites) {
            if (sprite.top > at || sprite.bottom < at) continue;
            const int from = std::max(0, static_cast<int>((sprite.center.x - sprite.reach) / kStep));
            const int to = std::min(m_columns, static_cast<int>((sprite.center.x + sprite.reach) / kStep) + 1);
            const float middle = at - sprite.center.y;
            for (int column = from; column < to; column += 4) {
                const Four right = static_cast<float>(column * kStep) - sprite.center.x +
                                   (Four{0, 1, 2, 3} * static_cast<float>(kStep) + 0.5f);
                const Four cover = Cover(sprite, right * sprite.acrossX.x + middle * sprite.acrossY.x,
                                         right * sprite.acrossX.y + middle * sprite.acrossY.y);
                const Four own = sprite.nearness + right * sprite.nearer.x + middle * sprite.nearer.y;
                for (int i = 0; i < 4 && column + i < to; ++i) {
                    Place& place = places[column + i];
                    if (cover[i] <= 0.004f || place.nearness > own[i]) continue;
                    const float left = 1 - cover[i] * sprite.opacity * (1 - sprite.shine);
                    place.isMisty = true;
                    place.mist = place.mist * left + Four{sprite.color.b, sprite.color.g, sprite.color.r, 0} * cover[i];
                }
            }
        }
    }

    const std::shared_ptr<const Raster> m_raster;
    const int m_columns, m_rows;
    std::vector<Place> m_places;
};

void PaintAll(const std::vector<Sprite>& sprites, std::shared_ptr<const Raster> raster, Canvas& canvas, const Rect& pixels)
{
    if (sprites.empty()) return;
    constexpr int kRows = 16;
    // The sprites in each band of rows.
    std::vector<std::vector<Sprite>> bands(static_cast<std::size_t>(pixels.height) / kRows + 2);
    const auto band = [&](float y) {
        return static_cast<std::size_t>(std::clamp(y / kRows, 0.0f, static_cast<float>(bands.size() - 1)));
    };
    for (const Sprite& sprite : sprites)
        for (std::size_t at = band(sprite.top); at <= band(sprite.bottom); ++at) bands[at].push_back(sprite);
    canvas.ChangeLater(pixels,
                       [bands = std::move(bands), raster = std::move(raster)](std::uint32_t* row, int x, int y, int count) {
                           const auto at = static_cast<float>(y);
                           for (const Sprite& sprite : bands[static_cast<std::size_t>(y / kRows)])
                               if (sprite.top < at + 1 && sprite.bottom > at) PaintRow(sprite, raster.get(), row, x, count, y);
                       });
}
} // namespace

void DrawSprites(const Camera& camera, const std::shared_ptr<const Raster>& raster, Canvas& canvas, const Rect& pixels)
{
    static const int ui = LayerNumber("UI"); // the interface draws its own effects
    const auto isSeen = [&](const Component& one) {
        const int layer = one.GetObject().Layer();
        return layer != ui && camera.layers >> layer & 1 && (!camera.stage || one.GetObject().IsBelow(*camera.stage));
    };
    Gatherer gatherer(camera, *raster, pixels);
    for (const Particles* emitter : Particles::All())
        if (emitter->Count() > 0 && isSeen(*emitter)) gatherer.Add(*emitter);
    for (const Trail* trail : Trail::All())
        if (trail->Count() > 1 && isSeen(*trail)) gatherer.Add(*trail);
    std::ranges::stable_sort(gatherer.sprites, {}, &Sprite::nearness); // from far to near
    const Rect whole{0, 0, pixels.width, pixels.height};
    const auto sharp = std::ranges::stable_partition(gatherer.sprites, &Haze::Takes);
    const std::span soft(gatherer.sprites.begin(), sharp.begin());
    if (!soft.empty()) {
        const auto haze = std::make_shared<const Haze>(soft, raster, static_cast<int>(std::ceil(pixels.width)),
                                                       static_cast<int>(std::ceil(pixels.height)));
        canvas.ChangeLater(whole, [haze](std::uint32_t* row, int x, int y, int count) { haze->Paint(row, x, y, count); });
        gatherer.sprites.erase(gatherer.sprites.begin(), sharp.begin());
    }
    PaintAll(gatherer.sprites, raster, canvas, whole);
}

void DrawSprites(std::span<Particles* const> emitters, const Matrix& toPixels, Canvas& canvas, const Rect& pixels)
{
    FlatGatherer gatherer(toPixels, pixels);
    for (const Particles* emitter : emitters) gatherer.Add(*emitter);
    PaintAll(gatherer.sprites, nullptr, canvas, pixels);
}

} // namespace kelmor
