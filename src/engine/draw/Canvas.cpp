#include "engine/draw/Canvas.h"

#include "engine/draw/Parallel.h"

#include <algorithm>
#include <array>
#include <cairo.h>
#include <cmath>
#include <numbers>
#include <span>

namespace kelmor
{

namespace
{
constexpr float kDegree = std::numbers::pi_v<float> / 180;

// Blurs with three passes of a box filter, first along rows, then along columns. This looks like a Gaussian blur.
void Blur(std::vector<unsigned char>& alpha, int width, int height, int reach)
{
    if (reach < 1) return;
    std::vector<unsigned char> line(std::max(width, height));
    const auto pass = [&](unsigned char* first, int count, int step) {
        const int span = 2 * reach + 1;
        int sum = 0;
        for (int i = 0; i < std::min(reach, count); ++i) sum += first[i * step];
        for (int i = 0; i < count; ++i) {
            if (i + reach < count) sum += first[(i + reach) * step];
            if (i - reach - 1 >= 0) sum -= first[(i - reach - 1) * step];
            line[i] = static_cast<unsigned char>(sum / span);
        }
        for (int i = 0; i < count; ++i) first[i * step] = line[i];
    };
    for (int round = 0; round < 3; ++round) {
        for (int y = 0; y < height; ++y) pass(&alpha[std::size_t(y) * width], width, 1);
        for (int x = 0; x < width; ++x) pass(&alpha[x], height, width);
    }
}
using Bytes = std::uint8_t __attribute__((vector_size(16)));
using Words = std::uint16_t __attribute__((vector_size(32)));

// Puts pixels over others, multiplied with an alpha of up to 255.
void PutOver(std::uint32_t* to, const std::uint32_t* from, int count, int alpha)
{
    const auto multiply = [](Words& a, const Words& b) { // 255 means 1
        a = a * b + 128;
        a = (a + (a >> 8)) >> 8;
    };
    const Words share = Words{} + static_cast<std::uint16_t>(alpha);
    const auto put = [&](std::uint32_t* pixels, const std::uint32_t* others) {
        if ((others[0] | others[1] | others[2] | others[3]) == 0) return;
        if (alpha == 255 && (others[0] & others[1] & others[2] & others[3]) >> 24 == 255) {
            std::copy_n(others, 4, pixels);
            return;
        }
        Words own = __builtin_convertvector(Load<Bytes>(others), Words);
        if (alpha < 255) multiply(own, share);
        const Words opacity = __builtin_shufflevector(own, own, 3, 3, 3, 3, 7, 7, 7, 7, 11, 11, 11, 11, 15, 15, 15, 15);
        Words before = __builtin_convertvector(Load<Bytes>(pixels), Words);
        multiply(before, 255 - opacity);
        const Words sum = own + before; // above 255 where a glow adds light to a bright place
        Store(pixels, __builtin_convertvector(__builtin_elementwise_min(sum, Words{} + std::uint16_t{255}), Bytes));
    };
    for (; count >= 4; count -= 4, to += 4, from += 4) put(to, from);
    std::uint32_t pixels[4]{}, others[4]{};
    std::copy_n(to, count, pixels);
    std::copy_n(from, count, others);
    put(pixels, others);
    std::copy_n(pixels, count, to);
}

// Reads a row of pixels that lies across a picture. Each is blended from four neighbours; beyond its edges, the picture is
// transparent.
void ReadAcross(const Picture& picture, Vec2 from, Vec2 step, std::span<std::uint32_t> row)
{
    using Pair = std::uint8_t __attribute__((vector_size(8)));
    using PairWords = std::uint16_t __attribute__((vector_size(16)));
    const std::int64_t width = picture.Width(), height = picture.Height();
    const auto pair = [&](std::int64_t x, std::int64_t y) { // a pixel and the one on its right
        std::array<std::uint32_t, 2> both{};
        if (y >= 0 && y < height) {
            const std::uint32_t* pixels = picture.Row(static_cast<int>(y));
            if (x >= 0 && x + 1 < width) return __builtin_convertvector(Load<Pair>(pixels + x), PairWords);
            both = {x < 0 ? 0 : pixels[x], x + 1 < width ? pixels[x + 1] : 0};
        }
        return __builtin_convertvector(Load<Pair>(both.data()), PairWords);
    };
    const auto fixed = [](float number) { return std::llround(number * 65536.0); }; // 65536 means 1
    const std::int64_t right = fixed(step.x), down = fixed(step.y);
    std::int64_t x = fixed(from.x), y = fixed(from.y);
    for (std::uint32_t& pixel : row) {
        const std::int64_t column = x >> 16, line = y >> 16;
        const auto shareX = static_cast<std::uint16_t>(x >> 8 & 0xFF), shareY = static_cast<std::uint16_t>(y >> 8 & 0xFF);
        const auto restX = static_cast<std::uint16_t>(256 - shareX), restY = static_cast<std::uint16_t>(256 - shareY);
        x += right;
        y += down;
        pixel = 0;
        if (column < -1 || line < -1 || column >= width || line >= height) continue;
        PairWords mixed = (pair(column, line) * restY + pair(column, line + 1) * shareY) >> 8;
        mixed *= PairWords{restX, restX, restX, restX, shareX, shareX, shareX, shareX};
        mixed = (mixed + __builtin_shufflevector(mixed, mixed, 4, 5, 6, 7, 0, 1, 2, 3)) >> 8;
        const Pair bytes = __builtin_convertvector(mixed, Pair);
        pixel = Load<std::uint32_t>(&bytes);
    }
}

// The same for pixels that are all inside the picture. Two are calculated at once.
void ReadWithin(const Picture& picture, Vec2 from, Vec2 step, std::span<std::uint32_t> row)
{
    const auto fixed = [](float number) { return static_cast<std::int32_t>(std::lround(number * 65536.0f)); }; // 65536 means 1
    const std::int32_t right = fixed(step.x), down = fixed(step.y);
    std::int32_t x = fixed(from.x), y = fixed(from.y);
    const std::uint32_t* const first = picture.Row(0);
    const std::ptrdiff_t stride = picture.Row(1) - first;
    for (std::size_t i = 0; i < row.size(); i += 2) {
        const std::int32_t nextX = x + right, nextY = y + down;
        const std::uint32_t *a = first + (y >> 16) * stride + (x >> 16), *b = first + (nextY >> 16) * stride + (nextX >> 16);
        const auto both = [](const std::uint32_t* one, const std::uint32_t* other) {
            const std::array pairs{Load<std::uint64_t>(one), Load<std::uint64_t>(other)};
            return Load<Bytes>(pairs.data());
        };
        const auto share = [](std::int32_t place) { return static_cast<std::uint16_t>(place >> 8 & 0xFF); };
        const std::uint16_t p = share(y), q = share(nextY), r = share(x), s = share(nextX);
        const Words lower{p, p, p, p, p, p, p, p, q, q, q, q, q, q, q, q};
        Words mixed = (__builtin_convertvector(both(a, b), Words) * (256 - lower) +
                       __builtin_convertvector(both(a + stride, b + stride), Words) * lower) >>
                      8;
        const auto t = static_cast<std::uint16_t>(256 - r), u = static_cast<std::uint16_t>(256 - s);
        mixed *= Words{t, t, t, t, r, r, r, r, u, u, u, u, s, s, s, s};
        mixed = (mixed + __builtin_shufflevector(mixed, mixed, 4, 5, 6, 7, 0, 1, 2, 3, 12, 13, 14, 15, 8, 9, 10, 11)) >> 8;
        const Bytes bytes = __builtin_convertvector(mixed, Bytes);
        row[i] = Load<std::uint32_t>(&bytes);
        if (i + 1 < row.size()) row[i + 1] = Load<std::uint32_t>(reinterpret_cast<const char*>(&bytes) + 8);
        x = nextX + right;
        y = nextY + down;
    }
}

constexpr int kLarge = 200'000; // pixels; larger pictures are drawn by all processors

bool HasPlainClip(cairo_t* context)
{
    cairo_rectangle_list_t* clip = cairo_copy_clip_rectangle_list(context);
    const bool isPlain = clip->status == CAIRO_STATUS_SUCCESS && clip->num_rectangles == 1;
    cairo_rectangle_list_destroy(clip);
    return isPlain;
}
} // namespace

Shape& Shape::Add(Step step, std::initializer_list<Vec2> points)
{
    m_steps.push_back(step);
    m_points.insert(m_points.end(), points);
    return *this;
}

Shape& Shape::Arc(Vec2 center, float radius, float from, float to)
{
    return Add(Step::Arc, {center, {radius, 0}, {from * kDegree, to * kDegree}});
}

Shape& Shape::And(const Shape& other)
{
    m_steps.insert(m_steps.end(), other.m_steps.begin(), other.m_steps.end());
    m_points.insert(m_points.end(), other.m_points.begin(), other.m_points.end());
    return *this;
}

Shape Shape::Box(const Rect& rect, float radius)
{
    const float r = std::min({radius, rect.width / 2, rect.height / 2});
    if (r <= 0)
        return Polygon({{rect.x, rect.y}, {rect.Right(), rect.y}, {rect.Right(), rect.Bottom()}, {rect.x, rect.Bottom()}});
    Shape shape;
    shape.Arc({rect.Right() - r, rect.y + r}, r, -90, 0);
    shape.Arc({rect.Right() - r, rect.Bottom() - r}, r, 0, 90);
    shape.Arc({rect.x + r, rect.Bottom() - r}, r, 90, 180);
    shape.Arc({rect.x + r, rect.y + r}, r, 180, 270);
    return shape.Close();
}

Shape Shape::Oval(const Rect& rect)
{
    constexpr float kRound = 0.5523f; // length of the handles with which four curves approximate a circle
    const Vec2 c = rect.Center(), r = rect.Size() / 2.0f, k = r * kRound;
    Shape shape;
    shape.From({c.x, rect.y})
        .Curve({c.x + k.x, rect.y}, {rect.Right(), c.y - k.y}, {rect.Right(), c.y})
        .Curve({rect.Right(), c.y + k.y}, {c.x + k.x, rect.Bottom()}, {c.x, rect.Bottom()})
        .Curve({c.x - k.x, rect.Bottom()}, {rect.x, c.y + k.y}, {rect.x, c.y})
        .Curve({rect.x, c.y - k.y}, {c.x - k.x, rect.y}, {c.x, rect.y});
    return shape.Close();
}

Shape Shape::Polygon(std::span<const Vec2> corners)
{
    Shape shape;
    for (const Vec2& corner : corners) shape.Add(shape.m_steps.empty() ? Step::From : Step::To, {corner});
    return shape.Close();
}

Shape Shape::Star(Vec2 center, float radius, int points, float inner)
{
    std::vector<Vec2> corners;
    for (int i = 0; i < 2 * points; ++i) {
        const float angle = (180.0f * i / points - 90) * kDegree, reach = i % 2 ? radius * inner : radius;
        corners.push_back(center + Vec2{std::cos(angle), std::sin(angle)} * reach);
    }
    return Polygon(corners);
}

Canvas::Kept::Kept(Canvas& canvas) : m_context(canvas.m_context) { cairo_save(m_context); }
Canvas::Kept::~Kept() { cairo_restore(m_context); }

Canvas::Canvas(Picture& target, float scale) : m_context(cairo_create(target.Surface()))
{
    cairo_scale(m_context, scale, scale);
}
Canvas::~Canvas()
{
    Finish();
    cairo_destroy(m_context);
}

void Canvas::Move(Vec2 by) { cairo_translate(m_context, by.x, by.y); }
void Canvas::Scale(Vec2 by)
{
    // A scale of 0 would make cairo ignore everything that follows.
    const auto some = [](float share) { return std::abs(share) < 1e-4f ? 1e-4f : share; };
    cairo_scale(m_context, some(by.x), some(by.y));
}
void Canvas::Turn(float degrees) { cairo_rotate(m_context, degrees * kDegree); }

void Canvas::Transform(Vec2 x, Vec2 y, Vec2 origin)
{
    if (std::abs(x.x * y.y - x.y * y.x) < 1e-8f) return Scale({0, 0});
    const cairo_matrix_t matrix{x.x, x.y, y.x, y.y, origin.x, origin.y};
    cairo_transform(m_context, &matrix);
}

void Canvas::Clip(const Shape& shape)
{
    Trace(shape);
    cairo_clip(m_context);
}

void Canvas::Trace(const Shape& shape)
{
    cairo_new_path(m_context);
    const Vec2* point = shape.m_points.data();
    for (const Shape::Step step : shape.m_steps) {
        switch (step) {
        case Shape::Step::From:
            cairo_move_to(m_context, point[0].x, point[0].y);
            point += 1;
            break;
        case Shape::Step::To:
            cairo_line_to(m_context, point[0].x, point[0].y);
            point += 1;
            break;
        case Shape::Step::Curve:
            cairo_curve_to(m_context, point[0].x, point[0].y, point[1].x, point[1].y, point[2].x, point[2].y);
            point += 3;
            break;
        case Shape::Step::Arc:
            cairo_arc(m_context, point[0].x, point[0].y, point[1].x, point[2].x, point[2].y);
            point += 3;
            break;
        case Shape::Step::Close:
            cairo_close_path(m_context);
            break;
        }
    }
}

void Canvas::Use(const Paint& paint, const Rect& extent)
{
    Finish();
    const Color& first = paint.m_colors.front();
    if (paint.m_flow == Paint::Flow::None || paint.m_colors.size() < 2)
        return cairo_set_source_rgba(m_context, first.r, first.g, first.b, first.a);
    const Vec2 center = extent.Center();
    const float radius = std::max(extent.width, extent.height) / 2;
    const bool isRound = paint.m_flow == Paint::Flow::Outwards;
    cairo_pattern_t* pattern = isRound ? cairo_pattern_create_radial(center.x, center.y, 0, center.x, center.y, radius)
                                       : cairo_pattern_create_linear(0, extent.y, 0, extent.Bottom());
    for (std::size_t i = 0; i < paint.m_colors.size(); ++i) {
        const Color& color = paint.m_colors[i];
        const double place = static_cast<double>(i) / static_cast<double>(paint.m_colors.size() - 1);
        cairo_pattern_add_color_stop_rgba(pattern, place, color.r, color.g, color.b, color.a);
    }
    // Large round gradients are calculated for fewer pixels and stretched, because cairo needs a long time for each.
    constexpr int kSmall = 256;
    if (isRound && radius * PixelsPerUnit() > kSmall) {
        cairo_surface_t* small = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, kSmall, kSmall);
        cairo_t* context = cairo_create(small);
        cairo_scale(context, kSmall / extent.width, kSmall / extent.height);
        cairo_translate(context, -extent.x, -extent.y);
        cairo_set_source(context, pattern);
        cairo_paint(context);
        cairo_destroy(context);
        cairo_pattern_destroy(pattern);
        pattern = cairo_pattern_create_for_surface(small);
        cairo_surface_destroy(small);
        cairo_matrix_t matrix;
        cairo_matrix_init_scale(&matrix, kSmall / extent.width, kSmall / extent.height);
        cairo_matrix_translate(&matrix, -extent.x, -extent.y);
        cairo_pattern_set_matrix(pattern, &matrix);
        cairo_pattern_set_extend(pattern, CAIRO_EXTEND_PAD);
        cairo_pattern_set_filter(pattern, CAIRO_FILTER_BILINEAR);
    }
    cairo_set_source(m_context, pattern);
    cairo_pattern_destroy(pattern);
}

namespace
{
Rect Extent(cairo_t* context)
{
    double left, top, right, bottom;
    cairo_path_extents(context, &left, &top, &right, &bottom);
    return Rect::Between({left, top}, {right, bottom});
}
} // namespace

void Canvas::Fill(const Shape& shape, const Paint& paint)
{
    Trace(shape);
    Use(paint, Extent(m_context));
    cairo_fill(m_context);
}

void Canvas::Outline(const Shape& shape, const Paint& paint, float width)
{
    Trace(shape);
    Use(paint, Extent(m_context));
    cairo_set_line_width(m_context, width);
    cairo_set_line_join(m_context, CAIRO_LINE_JOIN_ROUND);
    cairo_set_line_cap(m_context, CAIRO_LINE_CAP_ROUND);
    cairo_stroke(m_context);
}

void Canvas::Shadow(const Shape& shape, const Color& color, float softness)
{
    Finish();
    Trace(shape);
    const Rect extent = Extent(m_context).Grown(softness);
    const float scale = PixelsPerUnit();
    const int width = std::clamp(static_cast<int>(std::ceil(extent.width * scale)), 1, 4096);
    const int height = std::clamp(static_cast<int>(std::ceil(extent.height * scale)), 1, 4096);
    const int stride = cairo_format_stride_for_width(CAIRO_FORMAT_A8, width);
    std::vector<unsigned char> alpha(std::size_t(stride) * height);
    cairo_surface_t* surface = cairo_image_surface_create_for_data(alpha.data(), CAIRO_FORMAT_A8, width, height, stride);
    cairo_path_t* path = cairo_copy_path(m_context);
    cairo_t* context = cairo_create(surface);
    cairo_scale(context, scale, scale);
    cairo_translate(context, -extent.x, -extent.y);
    cairo_append_path(context, path);
    cairo_fill(context);
    cairo_destroy(context);
    cairo_path_destroy(path);
    cairo_surface_flush(surface);
    Blur(alpha, stride, height, static_cast<int>(softness * scale / 3));
    cairo_surface_mark_dirty(surface);

    const auto kept = Keep();
    cairo_new_path(m_context);
    cairo_translate(m_context, extent.x, extent.y);
    cairo_scale(m_context, 1 / scale, 1 / scale);
    cairo_set_source_rgba(m_context, color.r, color.g, color.b, color.a);
    cairo_mask_surface(m_context, surface, 0, 0);
    cairo_surface_destroy(surface);
}

void Canvas::Clear(const Color& color)
{
    Finish();
    const auto kept = Keep();
    cairo_set_operator(m_context, CAIRO_OPERATOR_SOURCE);
    cairo_set_source_rgba(m_context, color.r, color.g, color.b, color.a);
    cairo_paint(m_context);
}

void Canvas::Draw(const PictureRef& picture, const Rect& to, float alpha)
{
    if (!DrawTurned(picture, to, alpha)) Draw(*picture, to, alpha);
}

void Canvas::Draw(const Picture& picture, const Rect& to, float alpha)
{
    Draw(picture, {0, 0, static_cast<float>(picture.Width()), static_cast<float>(picture.Height())}, to, alpha);
}

// Draws a large picture that is turned, on all processors; cairo would take several times as long. Returns false for others.
bool Canvas::DrawTurned(const PictureRef& picture, const Rect& to, float alpha)
{
    if (picture->Width() * picture->Height() <= kLarge || to.IsEmpty() || alpha <= 0) return false;
    const auto kept = Keep();
    cairo_translate(m_context, to.x, to.y);
    cairo_scale(m_context, to.width / static_cast<float>(picture->Width()), to.height / static_cast<float>(picture->Height()));
    if (PixelsPerUnit() < 0.75f) return false; // would need more than four neighbours
    cairo_matrix_t place;
    cairo_get_matrix(m_context, &place);
    cairo_identity_matrix(m_context);
    if (std::abs(place.xy) < 1e-3 || !HasPlainClip(m_context)) return false;

    Vec2 low(place.x0, place.y0), high = low;
    for (const Vec2 corner : {Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {
        double x = corner.x * static_cast<float>(picture->Width()), y = corner.y * static_cast<float>(picture->Height());
        cairo_matrix_transform_point(&place, &x, &y);
        low = glm::min(low, Vec2(x, y));
        high = glm::max(high, Vec2(x, y));
    }
    const Rect pixels = Rect::Between(glm::floor(low) - 1.0f, glm::ceil(high) + 1.0f);
    cairo_matrix_invert(&place);
    const int share = static_cast<int>(std::clamp(alpha, 0.0f, 1.0f) * 255 + 0.5f);
    ChangeLater(pixels, [picture, place, corner = pixels.Position(), share](std::uint32_t* row, int left, int line, int count) {
        std::array<std::uint32_t, 32> read;
        const Vec2 step(place.xx, place.yx), size(picture->Width(), picture->Height());
        for (int done = 0; done < count; done += static_cast<int>(read.size())) {
            const int some = std::min(count - done, static_cast<int>(read.size()));
            double x = corner.x + static_cast<float>(left + done) + 0.5f, y = corner.y + static_cast<float>(line) + 0.5f;
            cairo_matrix_transform_point(&place, &x, &y);
            const Vec2 first = Vec2(x, y) - 0.5f, last = first + step * static_cast<float>(some);
            const Vec2 low = glm::min(first, last), high = glm::max(first, last);
            if (high.x < -1 || high.y < -1 || low.x > size.x || low.y > size.y) continue;
            const std::span pixels = std::span(read).first(static_cast<std::size_t>(some));
            if (low.x > 1 && low.y > 1 && high.x < size.x - 2 && high.y < size.y - 2)
                ReadWithin(*picture, first, step, pixels);
            else
                ReadAcross(*picture, first, step, pixels);
            PutOver(row + done, read.data(), some, share);
        }
    });
    return true;
}

void Canvas::Draw(const Picture& picture, const Rect& from, const Rect& to, float alpha)
{
    if (from.IsEmpty() || to.IsEmpty() || alpha <= 0) return;
    Finish();
    const auto kept = Keep();
    cairo_translate(m_context, to.x, to.y);
    cairo_rectangle(m_context, 0, 0, to.width, to.height);
    cairo_clip(m_context);
    cairo_scale(m_context, to.width / from.width, to.height / from.height);
    cairo_set_source_surface(m_context, picture.Surface(), -from.x, -from.y);
    cairo_pattern_t* pattern = cairo_get_source(m_context);
    cairo_pattern_set_extend(pattern, CAIRO_EXTEND_PAD); // otherwise the edges of stretched parts become transparent
    if (PixelsPerUnit() < 0.75f)
        cairo_pattern_set_filter(pattern, CAIRO_FILTER_GOOD);
    else
        cairo_pattern_set_filter(pattern, CAIRO_FILTER_BILINEAR);
    cairo_paint_with_alpha(m_context, alpha);
}

void Canvas::Copy(const PictureRef& picture, Vec2 corner, float alpha)
{
    cairo_matrix_t matrix;
    cairo_get_matrix(m_context, &matrix);
    double x = corner.x, y = corner.y;
    cairo_user_to_device(m_context, &x, &y);
    cairo_identity_matrix(m_context);
    x = std::round(x);
    y = std::round(y);
    if (HasPlainClip(m_context)) {
        const int share = static_cast<int>(std::clamp(alpha, 0.0f, 1.0f) * 255 + 0.5f);
        const Rect to{static_cast<float>(x), static_cast<float>(y), static_cast<float>(picture->Width()),
                      static_cast<float>(picture->Height())};
        ChangeLater(to, [picture, share](std::uint32_t* row, int left, int line, int count) {
            PutOver(row, picture->Row(line) + left, count, share);
        });
        cairo_set_matrix(m_context, &matrix);
        return;
    }
    Finish();
    cairo_set_source_surface(m_context, picture->Surface(), x, y);
    if (alpha < 1)
        cairo_paint_with_alpha(m_context, alpha);
    else {
        cairo_rectangle(m_context, x, y, picture->Width(), picture->Height());
        cairo_fill(m_context);
    }
    cairo_set_matrix(m_context, &matrix);
}

void Canvas::DrawFramed(const Picture& picture, const Vec4& border, const Rect& to)
{
    const float width = static_cast<float>(picture.Width()), height = static_cast<float>(picture.Height());
    // If the border is larger than the target, it is scaled down.
    const float fit =
        std::min({1.0f, to.width / std::max(1.0f, border.x + border.z), to.height / std::max(1.0f, border.y + border.w)});
    const float fromX[] = {0, border.x, width - border.z, width}, fromY[] = {0, border.y, height - border.w, height};
    const float toX[] = {to.x, to.x + border.x * fit, to.Right() - border.z * fit, to.Right()};
    const float toY[] = {to.y, to.y + border.y * fit, to.Bottom() - border.w * fit, to.Bottom()};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            Draw(picture, Rect::Between({fromX[column], fromY[row]}, {fromX[column + 1], fromY[row + 1]}),
                 Rect::Between({toX[column], toY[row]}, {toX[column + 1], toY[row + 1]}));
}

void Canvas::BeginFaded()
{
    Finish();
    cairo_push_group(m_context);
}

void Canvas::EndFaded(Vec2 clear, Vec2 whole)
{
    Finish();
    cairo_pop_group_to_source(m_context);
    cairo_pattern_t* mask = cairo_pattern_create_linear(clear.x, clear.y, whole.x, whole.y);
    cairo_pattern_add_color_stop_rgba(mask, 0, 0, 0, 0, 0);
    cairo_pattern_add_color_stop_rgba(mask, 1, 0, 0, 0, 1);
    cairo_mask(m_context, mask);
    cairo_pattern_destroy(mask);
}

void Canvas::Change(const Rect& rect, Row row)
{
    ChangeLater(rect, std::move(row));
    Finish();
}

void Canvas::ChangeLater(const Rect& rect, Row row)
{
    double left, top, right, bottom; // edges of the clip
    cairo_clip_extents(m_context, &left, &top, &right, &bottom);
    cairo_user_to_device(m_context, &left, &top);
    cairo_user_to_device(m_context, &right, &bottom);
    double x = rect.x, y = rect.y;
    cairo_user_to_device(m_context, &x, &y);
    cairo_surface_t* surface = cairo_get_group_target(m_context);
    if (cairo_surface_get_type(surface) != CAIRO_SURFACE_TYPE_IMAGE) return;
    double offsetX, offsetY; // a group's surface only covers the clip
    cairo_surface_get_device_offset(surface, &offsetX, &offsetY);
    const Vec2 offset(offsetX, offsetY), corner = glm::round(Vec2(x, y) + offset);
    const Vec2 from = glm::max(glm::max(corner, glm::round(Vec2(left, top) + offset)), Vec2(0));
    const Vec2 to = glm::min(glm::min(corner + glm::ceil(rect.Size()), glm::round(Vec2(right, bottom) + offset)),
                             Vec2(cairo_image_surface_get_width(surface), cairo_image_surface_get_height(surface)));
    if (from.x >= to.x || from.y >= to.y) return;
    static const auto nothing = std::make_shared<const std::vector<Rect>>();
    m_later.push_back({static_cast<int>(from.x), static_cast<int>(from.y), static_cast<int>(to.x), static_cast<int>(to.y),
                       static_cast<int>(corner.x), static_cast<int>(corner.y),
                       surface == cairo_get_target(m_context) ? m_covered : nothing, std::move(row)});
}

void Canvas::Finish()
{
    if (m_later.empty()) return;
    const std::vector<Later> changes = std::exchange(m_later, {});
    cairo_surface_t* surface = cairo_get_group_target(m_context);
    cairo_surface_flush(surface);
    unsigned char* data = cairo_image_surface_get_data(surface);
    const std::ptrdiff_t stride = cairo_image_surface_get_stride(surface);
    constexpr int kRows = 16; // rows in one piece of work
    int first = changes[0].top, last = changes[0].bottom, pixels = 0;
    for (const Later& change : changes) {
        first = std::min(first, change.top);
        last = std::max(last, change.bottom);
        pixels += (change.right - change.left) * (change.bottom - change.top);
    }
    const auto make = [&](const Later& change, int line) {
        auto* const row = reinterpret_cast<std::uint32_t*>(data + line * stride);
        for (int at = change.left; at < change.right;) {
            int after = change.right; // of the visible part that begins here
            for (const Rect& part : *change.covered) {
                if (static_cast<float>(line) < part.y || static_cast<float>(line + 1) > part.Bottom()) continue;
                const int left = static_cast<int>(std::ceil(part.x)), right = static_cast<int>(part.Right());
                if (left > at)
                    after = std::min(after, left);
                else if (right > at)
                    at = after = std::min(right, change.right);
            }
            if (at < after) change.row(row + at, at - change.x, line - change.y, after - at);
            at = after;
        }
    };
    const auto work = [&](int piece) {
        const int begin = first + piece * kRows;
        for (const Later& change : changes)
            for (int line = std::max(begin, change.top); line < std::min(begin + kRows, change.bottom); ++line)
                make(change, line);
    };
    const int pieces = (last - first + kRows - 1) / kRows;
    if (pixels > kLarge)
        InParallel(pieces, work);
    else
        for (int piece = 0; piece < pieces; ++piece) work(piece);
    cairo_surface_mark_dirty(surface);
}

float Canvas::PixelsPerUnit() const
{
    cairo_matrix_t matrix;
    cairo_get_matrix(m_context, &matrix);
    return static_cast<float>(std::sqrt(std::abs(matrix.xx * matrix.yy - matrix.xy * matrix.yx)));
}

} // namespace kelmor
