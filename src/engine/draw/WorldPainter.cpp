#include "engine/draw/WorldPainter.h"

#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/Geometry.h"
#include "engine/Renderer.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Emblem.h"
#include "engine/draw/Fonts.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/Solids.h"
#include "engine/draw/TextBlock.h"

#include <array>
#include <bit>
#include <cmath>
#include <unordered_map>

namespace kelmor
{

namespace
{
using Form = Renderer::Form;

// The camera's place and plain fields, as a number that is another one when any of them is.
std::uint64_t SettingsOf(const Camera& camera)
{
    std::uint64_t number = camera.GetObject().Moves();
    for (const float setting :
         {camera.fieldOfView, camera.orthographicSize, camera.depth, camera.background.r, camera.background.g,
          camera.background.b, static_cast<float>(camera.clear), static_cast<float>(camera.isOrthographic),
          camera.PixelRect().x, camera.PixelRect().y, camera.PixelRect().width, camera.PixelRect().height})
        number = number * 31 + std::bit_cast<std::uint32_t>(setting);
    const SceneLook& scene = SceneLook::Current();
    for (const float setting :
         {scene.fog ? scene.fogEnd : 0, scene.fogStart, scene.fogColor.r, scene.fogColor.g, scene.fogColor.b})
        number = number * 31 + std::bit_cast<std::uint32_t>(setting);
    return number * 31 + camera.layers;
}

// One drawing of the world by one camera.
class View
{
public:
    View(const Camera& camera, Canvas& canvas) : m_camera(camera), m_canvas(canvas), m_pixels(camera.PixelRect())
    {
        m_scale = camera.Magnification() * m_pixels.height;
        for (const Light* light : Light::All())
            if (light->kind == Light::Kind::Sun) m_sun = -(light->GetObject().Rotation() * kForward);
    }

    void Draw()
    {
        const float bottom =
            (m_camera.Target() ? m_camera.Target()->Size().y : static_cast<float>(Device::Facts().screenHeight));
        const auto kept = m_canvas.Keep();
        m_canvas.Clip(Rect{m_pixels.x, bottom - m_pixels.Bottom(), m_pixels.width, m_pixels.height});
        m_canvas.Move({m_pixels.x, bottom - m_pixels.Bottom()});
        Gather();
        DrawScenery();
        for (const Seen& seen : m_solids)
            if (seen.renderer->castsShadow && seen.renderer->GetLook().form != Form::Figure) DrawShadow(seen);
        for (const Seen& seen : m_solids) DrawSolid(seen);
        for (const Seen& seen : m_solids) DrawCaption(seen);
        DrawOverlay();
    }

private:
    struct Seen
    {
        const Renderer* renderer;
        float distance;
    };

    void Gather();
    void DrawScenery();
    void DrawBackground();
    void DrawGround(const Renderer& renderer);
    void DrawShadow(const Seen& seen);
    void DrawSolid(const Seen& seen);
    void DrawParts(const Renderer& renderer, const Color& color);
    void DrawBanner(const Renderer& renderer, const Vec2& foot, float height);
    void DrawPiece(const Seen& seen, const Color& color);
    void DrawCaption(const Seen& seen);
    void DrawOverlay();

    // Pixels of the camera's rectangle, y downwards, from a point in front of the camera.
    Vec2 Pixel(const Vec3& seen) const
    {
        const float scale = m_scale / (m_camera.isOrthographic ? 1 : seen.z);
        return {m_pixels.width / 2 + seen.x * scale, m_pixels.height / 2 - seen.y * scale};
    }
    float PixelsPerUnit(float distance) const
    {
        return m_scale / (m_camera.isOrthographic ? 1 : std::max(distance, m_camera.nearest));
    }
    // A flat piece of the world, cut where it comes too near; empty if all of it does.
    Shape Face(std::span<const Vec3> corners) const;
    void DrawFace(std::span<const Vec3> corners, const Paint& paint) { m_canvas.Fill(Face(corners), paint); }
    Color Shaded(const Color& color, const Vec3& normal) const
    {
        const float light = std::max(0.0f, glm::dot(normal, m_sun));
        return color.Mixed(kBlack, 0.45f * (1 - light)).Mixed(kWhite, 0.12f * light).WithAlpha(color.a);
    }
    Color Misty(const Color& color, float distance) const
    {
        const SceneLook& scene = SceneLook::Current();
        if (!scene.fog || scene.fogEnd <= scene.fogStart) return color;
        const float share = std::clamp((distance - scene.fogStart) / (scene.fogEnd - scene.fogStart), 0.0f, 1.0f);
        return color.Mixed(scene.fogColor, share).WithAlpha(color.a);
    }

    const Camera& m_camera;
    Canvas& m_canvas;
    const Rect m_pixels;
    float m_scale;                                          // pixels of one unit at distance 1
    Vec3 m_sun = glm::normalize(Vec3(0.35f, 0.85f, -0.4f)); // where the light comes from
    std::vector<Seen> m_grounds, m_solids;
};

constexpr Color kGrass = Color::Hex(0x6E9150), kSkyTop = Color::Hex(0x3F6FB0), kSkyLow = Color::Hex(0xC9DCEB);

void View::Gather()
{
    for (const Renderer* renderer : Renderer::All()) {
        const Renderer::Look& look = renderer->GetLook();
        if (look.form == Form::Nothing || !(m_camera.layers >> renderer->GetObject().Layer() & 1)) continue;
        const Bounds bounds = renderer->GetBounds();
        const Vec3 seen = m_camera.ToView(bounds.center);
        const float reach = glm::length(bounds.size) / 2;
        if (seen.z + reach < m_camera.nearest || seen.z - reach > m_camera.farthest) continue;
        if (look.form == Form::Ground || look.form == Form::Disc) {
            m_grounds.push_back({renderer, seen.z});
            continue;
        }
        if (seen.z < m_camera.nearest) continue;
        const Vec2 pixel = Pixel(seen);
        const float size = reach * PixelsPerUnit(seen.z) + 40; // its name reaches beyond it
        if (size < 41 || pixel.x + size < 0 || pixel.y + size < 0 || pixel.x - size > m_pixels.width ||
            pixel.y - size > m_pixels.height)
            continue;
        m_solids.push_back({renderer, seen.z});
    }
    // Higher ground lies on the lower; the farther solid is drawn first.
    std::stable_sort(m_grounds.begin(), m_grounds.end(), [](const Seen& a, const Seen& b) {
        return a.renderer->GetObject().Position().y < b.renderer->GetObject().Position().y;
    });
    std::stable_sort(m_solids.begin(), m_solids.end(), [](const Seen& a, const Seen& b) { return a.distance > b.distance; });
}

// Everything but the solids; kept while neither the camera nor the ground moves.
void View::DrawScenery()
{
    struct Kept
    {
        Ref<Camera> camera;
        std::uint64_t key = 0;
        std::unique_ptr<Picture> picture;
    };
    static Kept kept;
    const auto draw = [this] {
        DrawBackground();
        for (const Seen& seen : m_grounds) DrawGround(*seen.renderer);
    };
    const bool coversAll = m_camera.clear == Camera::Clear::Sky || m_camera.clear == Camera::Clear::Plain;
    if (!coversAll || m_camera.Target()) {
        draw();
        return;
    }
    std::uint64_t key = SettingsOf(m_camera);
    for (const Seen& seen : m_grounds) {
        const Color color = seen.renderer->MainColor();
        for (const float part : {color.r, color.g, color.b, color.a}) key = key * 31 + std::bit_cast<std::uint32_t>(part);
        key = key * 31 + seen.renderer->GetObject().Moves();
    }
    if (kept.camera != &m_camera || kept.key != key) {
        kept = {const_cast<Camera*>(&m_camera), key, nullptr};
        draw(); // it may be moving: a picture is worth its while only for the next frame
        return;
    }
    if (!kept.picture) {
        kept.picture = std::make_unique<Picture>(static_cast<int>(std::ceil(m_pixels.width)),
                                                 static_cast<int>(std::ceil(m_pixels.height)));
        Canvas canvas(*kept.picture);
        View inner(m_camera, canvas);
        inner.m_grounds = m_grounds;
        inner.DrawBackground();
        for (const Seen& seen : inner.m_grounds) inner.DrawGround(*seen.renderer);
    }
    m_canvas.Copy(*kept.picture, {0, 0});
}

void View::DrawBackground()
{
    const Rect all{0, 0, m_pixels.width, m_pixels.height};
    if (m_camera.clear == Camera::Clear::Plain) {
        const auto kept = m_canvas.Keep();
        m_canvas.Clear(m_camera.background);
    }
    if (m_camera.clear != Camera::Clear::Sky) return;
    // Where the eye meets the horizon.
    Vec3 ahead = m_camera.GetObject().Rotation() * kForward;
    ahead.y = 0;
    float horizon = ahead == Vec3(0) ? 0 : all.height;
    if (const Vec3 seen = m_camera.ToView(m_camera.GetObject().Position() + Direction(ahead) * 1000.0f);
        ahead != Vec3(0) && seen.z > 0)
        horizon = std::clamp(Pixel(seen).y, 0.0f, all.height);
    const SceneLook& scene = SceneLook::Current();
    const Color haze = scene.fog ? scene.fogColor : kSkyLow;
    m_canvas.Fill(Rect{0, 0, all.width, horizon + 1}, Paint::Down({kSkyTop, kSkyTop.Mixed(haze, 0.6f), haze}));
    m_canvas.Fill(Rect{0, horizon, all.width, all.height - horizon},
                  Paint::Down({haze.Mixed(Color::Hex(0x4D6B44), 0.5f), Color::Hex(0x4D6B44), Color::Hex(0x3A5236)}));
}

Shape View::Face(std::span<const Vec3> corners) const
{
    const float nearest = std::max(m_camera.nearest, 0.01f);
    std::array<Vec2, 16> points;
    std::size_t count = 0;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vec3 a = m_camera.ToView(corners[i]), b = m_camera.ToView(corners[(i + 1) % corners.size()]);
        if (a.z >= nearest) points[count++] = Pixel(a);
        if ((a.z >= nearest) != (b.z >= nearest)) points[count++] = Pixel(a + (b - a) * ((nearest - a.z) / (b.z - a.z)));
    }
    return count < 3 ? Shape() : Shape::Polygon({points.data(), count});
}

void View::DrawGround(const Renderer& renderer)
{
    const Matrix& place = renderer.GetObject().ToWorld();
    const Vec3 half = renderer.GetLook().size / 2.0f;
    const auto at = [&](float x, float z) { return Vec3(place * Vec4(x, 0, z, 1)); };
    const Color tint = renderer.MainColor();
    const Color color = tint == kWhite ? kGrass : tint;
    if (renderer.GetLook().form == Form::Disc) {
        std::array<Vec3, 14> round;
        for (std::size_t i = 0; i < round.size(); ++i) {
            const float angle = 6.2831853f * static_cast<float>(i) / static_cast<float>(round.size());
            round[i] = at(std::sin(angle) * half.x, std::cos(angle) * half.z);
        }
        return DrawFace(round, Paint::Down({color.Mixed(kWhite, 0.1f), color, color.Mixed(kBlack, 0.08f)}));
    }
    const std::array corners{at(-half.x, -half.z), at(-half.x, half.z), at(half.x, half.z), at(half.x, -half.z)};
    if (tint != kWhite) return DrawFace(corners, Paint::Down({color.Mixed(kWhite, 0.06f), color}));
    DrawFace(corners, Paint::Down({Misty(color.Mixed(kSkyLow, 0.3f), 200), color, color.Mixed(kBlack, 0.15f)}));
    // A faint chequer tells distances.
    const float widest = std::max(half.x, half.z) * 2;
    float step = 5;
    while (widest / step > 40) step *= 2;
    Shape tiles;
    int row = 0;
    for (float z = -half.z; z < half.z; z += step, ++row)
        for (float x = -half.x + (row % 2 ? step : 0); x < half.x; x += 2 * step) {
            const float right = std::min(x + step, half.x), far = std::min(z + step, half.z);
            const std::array tile{at(x, z), at(x, far), at(right, far), at(right, z)};
            tiles.And(Face(tile));
        }
    m_canvas.Fill(tiles, kBlack.WithAlpha(0.05f));
}

void View::DrawShadow(const Seen& seen)
{
    const SceneLook& scene = SceneLook::Current();
    if (seen.distance > scene.shadowDistance) return;
    const Vec3 foot = m_camera.ToView(seen.renderer->GetObject().Position());
    if (foot.z < m_camera.nearest) return;
    const Vec3 size = seen.renderer->GetBounds().size;
    const float scale = PixelsPerUnit(foot.z);
    const float slant = std::abs((m_camera.GetObject().Rotation() * kForward).y); // how flat a circle on the ground looks
    const Vec2 extent = Vec2(size.x * 1.25f, size.z * 1.25f * std::max(slant, 0.15f)) * scale;
    m_canvas.Fill(Shape::Oval(Rect::Around(Pixel(foot) + Vec2(extent.x * 0.08f, 0), extent)), kBlack.WithAlpha(0.22f));
}

void View::DrawParts(const Renderer& renderer, const Color& color)
{
    const Matrix& place = renderer.GetObject().ToWorld();
    const Vec3 eye = m_camera.GetObject().Position(), ahead = m_camera.GetObject().Rotation() * kForward;
    std::vector<std::pair<float, const SolidPart*>> parts;
    for (const SolidPart& part : PartsOf(renderer.GetLook(), color))
        parts.emplace_back(glm::dot(Vec3(place * Vec4(part.center, 1)) - eye, ahead), &part);
    std::stable_sort(parts.begin(), parts.end(), [](const auto& a, const auto& b) {
        return a.second->storey != b.second->storey ? a.second->storey < b.second->storey : a.first > b.first;
    });
    for (const auto& [distance, part] : parts)
        for (const SolidFace& face : part->faces) {
            std::array<Vec3, 4> corners;
            for (std::size_t i = 0; i < 4; ++i) corners[i] = Vec3(place * Vec4(face.corners[i], 1));
            const Vec3 normal = Direction(glm::cross(corners[1] - corners[0], corners[2] - corners[0]));
            if (glm::dot(normal, m_camera.isOrthographic ? ahead : corners[0] - eye) >= 0) continue; // seen from behind
            const Color shaded = Misty(face.isLit ? face.color : Shaded(face.color, normal), distance);
            const Shape shape = Face({corners.data(), static_cast<std::size_t>(face.count)});
            m_canvas.Fill(shape, shaded);
            if (!face.isLit) m_canvas.Outline(shape, shaded, 0.8f); // no light between neighbours
        }
}

void View::DrawBanner(const Renderer& renderer, const Vec2& foot, float height)
{
    const Renderer::Look& look = renderer.GetLook();
    const Color cloth = look.trim == kWhite ? Color::Hex(0xC23B3B) : look.trim;
    const float width = height * 0.42f, pole = std::max(1.0f, height * 0.05f);
    m_canvas.Fill(Rect{foot.x - pole / 2, foot.y - height, pole, height}, Color::Hex(0x6B4A2E));
    const Vec2 top = foot - Vec2(0, height * 0.97f);
    m_canvas.Fill(Shape()
                      .From(top)
                      .Curve(top + Vec2(width * 0.4f, -height * 0.07f), top + Vec2(width * 0.6f, height * 0.09f),
                             top + Vec2(width, height * 0.02f))
                      .To(top + Vec2(width * 0.78f, height * 0.17f))
                      .To(top + Vec2(width, height * 0.33f))
                      .Curve(top + Vec2(width * 0.6f, height * 0.4f), top + Vec2(width * 0.4f, height * 0.24f),
                             top + Vec2(0, height * 0.31f))
                      .Close(),
                  Paint::Down({cloth.Mixed(kWhite, 0.2f), cloth, cloth.Mixed(kBlack, 0.2f)}));
}

// Pictures that stand upright and are the same from all sides are made once for each size.
struct PieceKey
{
    std::string emblem;
    std::uint32_t color;
    int height;
    bool operator==(const PieceKey&) const = default;
};
struct PieceHash
{
    std::size_t operator()(const PieceKey& key) const
    {
        return std::hash<std::string>()(key.emblem) ^ (key.color * 0x9E3779B1u) ^ (static_cast<std::size_t>(key.height) << 32);
    }
};

PictureRef PaintPiece(const PieceKey& key, const Color& color)
{
    const float height = static_cast<float>(key.height), width = height * 0.62f;
    const auto picture = std::make_shared<Picture>(static_cast<int>(std::ceil(width)), key.height);
    Canvas canvas(*picture);
    canvas.Scale(Vec2(height / 100));
    // 62 wide, 100 high: a base, a cloak, and a head or a portrait.
    const Color dark = color.Mixed(kBlack, 0.45f);
    canvas.Fill(Shape::Oval({8, 84, 54, 16}), kBlack.WithAlpha(0.25f));
    canvas.Fill(Shape::Oval({7, 82, 48, 17}), dark);
    canvas.Fill(Shape::Oval({7, 78, 48, 16}), Paint::Down({color.Mixed(kWhite, 0.25f), color}));
    canvas.Fill(Shape()
                    .From({23, 40})
                    .Curve({20, 62}, {14, 74}, {12, 85})
                    .Curve({20, 92}, {42, 92}, {50, 85})
                    .Curve({48, 74}, {42, 62}, {39, 40})
                    .Close(),
                Paint::Down({color.Mixed(kWhite, 0.2f), dark}));
    if (key.emblem.empty()) {
        canvas.Fill(Shape::Oval({18, 14, 26, 30}), Color::Hex(0xE6BE94));
        canvas.Clip(Rect{0, 0, 62, 27});
        canvas.Fill(Shape::Oval({16, 11, 30, 34}), Paint::Down({Color::Hex(0xEEF2F8), Color::Hex(0x8C99AE)}));
    } else {
        const Rect disc{8, 2, 46, 46};
        canvas.Fill(Shape::Oval(disc), Paint::Down({theme::kGold, theme::kGoldDeep}));
        canvas.Clip(Shape::Oval(disc.Grown(-3)));
        canvas.Fill(disc, dark);
        PaintEmblem(canvas, key.emblem, disc.Grown(-2));
    }
    return picture;
}

void View::DrawPiece(const Seen& seen, const Color& color)
{
    static std::unordered_map<PieceKey, PictureRef, PieceHash> pieces;
    const Vec3 foot = m_camera.ToView(seen.renderer->GetObject().Position());
    if (foot.z < m_camera.nearest) return;
    const float height = seen.renderer->GetBounds().size.y * PixelsPerUnit(foot.z);
    if (height < 2) return;
    // Sizes in steps of a twentieth: nobody sees the difference, and most are there already.
    const int step = static_cast<int>(std::round(std::log(height) * 20));
    const int rounded = std::clamp(static_cast<int>(std::lround(std::exp(static_cast<float>(step) / 20))), 2, 2000);
    const auto byte = [](float share) { return static_cast<std::uint32_t>(std::clamp(share, 0.0f, 1.0f) * 255); };
    const PieceKey key{seen.renderer->GetLook().emblem, byte(color.r) << 16 | byte(color.g) << 8 | byte(color.b), rounded};
    if (pieces.size() > 600) pieces.clear();
    PictureRef& picture = pieces[key];
    if (!picture) picture = PaintPiece(key, color);
    const Vec2 at = Pixel(foot) - Vec2(static_cast<float>(picture->Width()) / 2, static_cast<float>(rounded) * 0.9f);
    m_canvas.Copy(*picture, at, color.a);
}

void View::DrawSolid(const Seen& seen)
{
    const Renderer& renderer = *seen.renderer;
    const Renderer::Look& look = renderer.GetLook();
    const Color tint = renderer.MainColor();
    const float scale = PixelsPerUnit(seen.distance);
    const Bounds bounds = renderer.GetBounds();
    const Vec2 center = Pixel(m_camera.ToView(bounds.center));
    switch (look.form) {
    case Form::Figure:
        return DrawPiece(seen, tint == kWhite ? Color::Hex(0x6E84AE) : tint);
    case Form::Banner:
        return DrawBanner(renderer, Pixel(m_camera.ToView(renderer.GetObject().Position())), bounds.size.y * scale);
    case Form::Ball: {
        const Color color = Misty(tint, seen.distance);
        const Rect disc = Rect::Around(center, Vec2(bounds.size.y * scale));
        m_canvas.Fill(Shape::Oval(disc), Paint::Down({color.Mixed(kWhite, 0.35f), color, color.Mixed(kBlack, 0.4f)}));
        break;
    }
    case Form::Tree: {
        const Vec2 foot = Pixel(m_camera.ToView(renderer.GetObject().Position()));
        const float height = bounds.size.y * scale, width = std::min(bounds.size.x * scale, height);
        const Color leaves = Misty(tint == kWhite ? Color::Hex(0x3F7A43) : tint, seen.distance);
        m_canvas.Fill(Rect{foot.x - width * 0.06f, foot.y - height * 0.3f, width * 0.12f, height * 0.3f}, Color::Hex(0x6B4A2E));
        for (int i = 0; i < 3; ++i) {
            const float low = foot.y - height * (0.2f + 0.22f * static_cast<float>(i)),
                        half = width * (0.5f - 0.11f * static_cast<float>(i));
            m_canvas.Fill(Shape::Polygon({{foot.x - half, low}, {foot.x, low - height * 0.36f}, {foot.x + half, low}}),
                          Paint::Down({leaves.Mixed(kWhite, 0.15f), leaves.Mixed(kBlack, 0.25f)}));
        }
        break;
    }
    case Form::Oak: {
        const Vec2 foot = Pixel(m_camera.ToView(renderer.GetObject().Position()));
        const float height = bounds.size.y * scale, width = std::min(bounds.size.x * scale, height);
        const Color leaves = Misty(tint == kWhite ? Color::Hex(0x5F9440) : tint, seen.distance);
        m_canvas.Fill(Rect{foot.x - width * 0.07f, foot.y - height * 0.4f, width * 0.14f, height * 0.4f}, Color::Hex(0x6B4A2E));
        const auto crown = [&](float x, float y, float size, const Color& color) {
            m_canvas.Fill(Shape::Oval(Rect::Around(foot + Vec2(x * width, -y * height), Vec2(size * width))), color);
        };
        crown(-0.22f, 0.48f, 0.56f, leaves.Mixed(kBlack, 0.2f));
        crown(0.22f, 0.5f, 0.56f, leaves.Mixed(kBlack, 0.12f));
        crown(0, 0.68f, 0.68f, leaves);
        crown(-0.08f, 0.76f, 0.36f, leaves.Mixed(kWhite, 0.14f));
        break;
    }
    case Form::Ground:
    case Form::Disc:
    case Form::Nothing:
        return;
    default:
        DrawParts(renderer, tint);
    }
    if (!look.emblem.empty()) {
        const float side = std::clamp(std::min(bounds.size.x, bounds.size.y) * scale * 0.5f, 12.0f, 90.0f);
        PaintEmblem(m_canvas, look.emblem, Rect::Around(center, Vec2(side)));
    }
}

PictureRef Caption(const std::string& text, float unit)
{
    static std::unordered_map<std::string, PictureRef> captions;
    static std::pair<float, int> madeFor;
    if (const std::pair now{unit, Fonts::Edition()}; now != madeFor || captions.size() > 300) {
        madeFor = now;
        captions.clear();
    }
    PictureRef& caption = captions[text];
    if (!caption) {
        const TextBlock block(
            text,
            {.size = theme::kSmallSize * unit, .bold = true, .effect = TextEffect::Outline, .effectDistance = Vec2(2 * unit)},
            {.plain = true});
        const float edge = 4 * unit;
        const Vec2 size = glm::ceil(block.Size() + Vec2(2 * edge));
        const auto picture = std::make_shared<Picture>(static_cast<int>(size.x), static_cast<int>(size.y));
        Canvas canvas(*picture);
        block.Draw(canvas, Vec2(edge));
        caption = picture;
    }
    return caption;
}

void View::DrawCaption(const Seen& seen)
{
    const Renderer::Look& look = seen.renderer->GetLook();
    if (look.caption.empty()) return;
    const Bounds bounds = seen.renderer->GetBounds();
    const Vec3 top = m_camera.ToView(bounds.center + Vec3(0, bounds.size.y / 2, 0));
    if (top.z < m_camera.nearest) return;
    const PictureRef text = Caption(look.caption, m_pixels.height / 1080);
    m_canvas.Copy(*text, Pixel(top) - Vec2(text->Width() / 2, text->Height()));
}

void View::DrawOverlay()
{
    const auto* overlay = m_camera.GetObject().Get<ScreenOverlay>();
    if (!overlay || !overlay->IsActive() || overlay->strength <= 0) return;
    const float strength = std::min(overlay->strength, 1.0f);
    const Rect all{0, 0, m_pixels.width, m_pixels.height};
    // Multiplying goes from white, which changes nothing, to the colour.
    const Color color = overlay->blend == ScreenOverlay::Blend::Multiply
                            ? kWhite.Mixed(overlay->color, strength)
                            : overlay->color.WithAlpha(overlay->color.a * strength);
    static constexpr std::array kModes{Canvas::Blend::Over, Canvas::Blend::Add, Canvas::Blend::Multiply, Canvas::Blend::Screen};
    m_canvas.Fill(all, color, kModes[static_cast<std::size_t>(overlay->blend)]);
}
} // namespace

void WorldPainter::Draw(const Camera& camera, Canvas& canvas)
{
    if (!camera.PixelRect().IsEmpty()) View(camera, canvas).Draw();
}

std::uint64_t WorldPainter::Changes(const Camera& camera)
{
    std::uint64_t changes = Renderer::Looks();
    static const int ui = LayerNumber("UI");
    for (int layer = 0; layer < 32; ++layer)
        if (layer != ui && camera.layers >> layer & 1) changes += Object::MovesOnLayer(layer);
    if (const auto* overlay = camera.GetObject().Get<ScreenOverlay>())
        changes = changes * 31 + std::bit_cast<std::uint32_t>(overlay->IsActive() ? overlay->strength : 0.0f);
    return changes * 31 + SettingsOf(camera);
}

} // namespace kelmor
